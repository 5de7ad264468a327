/** Shows where the columns of a section are while the pointer or the caret is in it. */
import { BREAK_ATTR, COLUMN_RULE_ATTR, COLUMNS_ATTR, DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';

export function installColumnGuides(): void {
  chromeStyle('lx-column-guides-css', 'doc-column-guides-css', LOOK);
  document.addEventListener('selectionchange', () => {
    // Selection events can come in bursts. While a frame is waiting, further ones are dropped, and
    // nothing is lost because the selection is read when the frame runs.
    if (frame) return;
    frame = requestAnimationFrame(() => {
      frame = 0;
      markColumnsHere(document);
    });
  });
}

/** Marks the column section that holds the start of the selection, and no other. */
export function markColumnsHere(doc: Document): void {
  const selection = doc.getSelection();
  // Without a range there is no start, so the loop below clears the existing marks.
  const start = selection?.rangeCount ? elementOf(selection.getRangeAt(0).startContainer) : null;
  const section = start?.closest(`[${DOC_TAB_ATTR}] [${COLUMNS_ATTR}]`) ?? null;
  for (const marked of doc.querySelectorAll(`[${HERE_ATTR}]`)) {
    // The attribute is written only where it differs, so moving the caret within one section
    // leaves the DOM untouched.
    if (marked !== section) marked.removeAttribute(HERE_ATTR);
  }
  if (section && !section.hasAttribute(HERE_ATTR)) section.setAttribute(HERE_ATTR, '');
}

const HERE_ATTR = 'data-lxp-cols-here';
/**
 * LOOK is built from this text when the module loads, so both constants must stay above it.
 */
const SECTION = `[${DOC_TAB_ATTR}] [${COLUMNS_ATTR}]`;

const LOOK = `
${SECTION}:is(:hover, [${HERE_ATTR}]) {
  border-radius: 2px;
  background: rgba(60, 64, 67, .035);
  box-shadow: 0 0 0 8px rgba(60, 64, 67, .035);
}
${SECTION}[${HERE_ATTR}] {
  background: rgba(60, 64, 67, .06);
  box-shadow: 0 0 0 8px rgba(60, 64, 67, .06);
}
${SECTION}:is(:hover, [${HERE_ATTR}]):not([${COLUMN_RULE_ATTR}]) { column-rule: 1px dashed #bdc1c6; }
${SECTION} > hr[${BREAK_ATTR}="column"] { height: 0; margin: 0; border-top: 0; }
${SECTION} > hr[${BREAK_ATTR}="column"]::after { content: none; }`;

/**
 * The id of the waiting frame, or 0 for none; the browser never hands out 0 as an id.
 */
let frame = 0;
