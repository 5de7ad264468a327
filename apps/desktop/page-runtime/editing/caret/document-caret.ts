/** Where the caret stands when nobody has put it anywhere: in a document that opens, and in a page that is new. */

import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR } from '#shared/documents/document-markup.ts';
import { RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor, DOC_TAB, isBlank } from '../session/text-hosts.ts';
import { startTextEditing } from '../session/text-session.ts';
import { firstLineIn } from './line-at-caret.ts';

/** Marks where the first caret of a new page belongs. */
export const START_ATTR = `${RUNTIME_ATTR_PREFIX}start`;

/** Opens the tab on stage for the keyboard, and gives it a caret when it has none. */
export function ensureDocumentCaret(): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || __EDITOR_READONLY) return;
  try {
    const tab =
      document.querySelector<HTMLElement>(`${DOC_TAB}[data-lxp-on-stage]`) ??
      document.querySelector<HTMLElement>(DOC_TAB);
    if (!tab?.isContentEditable) return;
    const selection = getSelection();
    const hasCaret = Boolean(
      selection?.rangeCount && tab.contains(selection.getRangeAt(0).commonAncestorContainer),
    );
    const start = hasCaret
      ? null
      : (emptyPlaceholders(tab).find((el) => !el.closest(RUNNING)) ?? firstLineOf(tab));
    if (!tab.contains(document.activeElement)) writeAt(tab);
    if (start) selection?.collapse(start, 0);
  } catch {
    // The next press in the text gives it a caret.
  }
}

/** Starts writing where a freshly made page says, or in its first empty line. */
export function placeInitialCaret(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  try {
    const marked = document.querySelector<HTMLElement>(`[${START_ATTR}]`);
    const start = marked ?? emptyPlaceholders(document).find((el) => !el.closest('[data-lumivex-slide]'));
    if (!start) return;
    marked?.removeAttribute(START_ATTR);
    if (editingElement) return;
    const host = caretContextFor(start)?.container ?? start;
    startTextEditing(host, { quiet: true });
    if (host.isContentEditable) getSelection()?.collapse(start, 0);
  } catch {
    // The page opens without a caret.
  }
}

/** What stands in the header of every page is written there on purpose only. */
const RUNNING = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`;

function firstLineOf(tab: Element): Element | null {
  const first = [...tab.children].find((el) => !el.matches(RUNNING) && !isOverlayElement(el));
  return first ? firstLineIn(first) : null;
}

function emptyPlaceholders(root: ParentNode): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>('[data-lx-placeholder]')].filter(isBlank);
}
