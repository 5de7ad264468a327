/**
 * A line of a free page is edited by itself. When it goes into a list, or comes out of one, another element takes its place:
 * the person goes on writing there.
 */
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import { editingElement } from '../session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';

/** `line` is open, or just stands there. The change is one undo step. */
export function changeListedLine(label: string, line: Element, change: () => void): void {
  const around = (line.closest('ul, ol') ?? line).parentElement;
  if (!around) return;
  const wasOpen = editingElement === line;
  // What was typed is a step of its own, and the element that goes is not taken for emptied.
  stopTextEditing();
  const before = around.outerHTML;
  change();
  if (around.outerHTML !== before) {
    pushElementReplace(around, before, around.outerHTML, label);
    sendContentChanged(buildCssSelector(around));
  }
  const next = elementOf(getSelection()?.anchorNode)?.closest<HTMLElement>(LINES);
  if (!wasOpen || !next || !around.contains(next)) return;
  withSelectionPreserved(() => {
    startTextEditing(next, { keepCaret: true });
    next.focus({ preventScroll: true });
  });
}

const LINES = 'li, p, h1, h2, h3, h4, h5, h6, blockquote';
