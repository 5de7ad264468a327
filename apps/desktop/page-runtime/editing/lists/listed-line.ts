/**
 * A line of a free page is edited by itself. When it goes into a list, or comes out of one, another element takes its place:
 * the person goes on writing there.
 */

import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { lowestCommonAncestor } from '../../core/multi-selection/multi-edit.ts';
import { aroundLists } from '../../core/operations/around-lists.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushFormatChange } from '../../core/operations/record-edit.ts';
import { sendReorderContentChanged } from '../../core/operations/report-reorder.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import { editingElement } from '../session/editing-state.ts';
import { isBlank } from '../session/text-hosts.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';

/** One of the lines is open, or they just stand there. The change is one undo step. */
export function changeListedLines(label: string, lines: readonly Element[], change: () => void): void {
  const line = lines.find((each) => each.contains(editingElement)) ?? lines[0]!;
  const around = lines.map(aroundLists).reduce((a, b) => lowestCommonAncestor(a, b) ?? document.body);
  const wasOpen = editingElement !== null && line.contains(editingElement);
  const wasSelected = selectedElement === line;
  const id = getElementId(line);
  // What was typed is a step of its own, and the element that goes is not taken for emptied.
  stopTextEditing();
  const before = around.innerHTML;
  change();
  if (around.innerHTML !== before) {
    pushFormatChange(around, stripTransientEditorChrome(before), undefined, label);
    sendReorderContentChanged(around, before);
  }
  if (!wasOpen) {
    const [now] = wasSelected && id ? liveElementsByIds([id]) : [];
    if (now && now !== line) selectElementForEdit(now);
    return;
  }
  const [made] = id ? liveElementsByIds([id]) : [];
  // From a line without words, the caret doesn't come along.
  if (made?.matches(LINES) && isBlank(made)) getSelection()?.collapse(made, 0);
  const next = elementOf(getSelection()?.anchorNode)?.closest<HTMLElement>(LINES);
  if (!next || !around.contains(next)) return;
  withSelectionPreserved(() => {
    startTextEditing(next, { keepCaret: true });
    writeAt(next);
  });
}

const LINES = 'li, p, h1, h2, h3, h4, h5, h6, blockquote';
