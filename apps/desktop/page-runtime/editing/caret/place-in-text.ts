/** Where in the text a block goes that is inserted at a place. */
import { FOOTNOTE_ATTR, FOOTNOTE_NOTE_ATTR } from '#shared/documents/document-markup.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';

/** No block fits into a footnote: it goes below the line with the mark, which is answered then. */
export function placeInText(start: Node | null): Node | null {
  const key = elementOf(start)?.closest(`[${FOOTNOTE_NOTE_ATTR}]`)?.getAttribute(FOOTNOTE_NOTE_ATTR);
  return (key && document.querySelector(`sup[${FOOTNOTE_ATTR}="${CSS.escape(key)}"]`)) || start;
}
