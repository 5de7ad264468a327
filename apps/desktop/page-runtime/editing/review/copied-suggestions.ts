/** A copy of suggested words is a suggestion of its own: whoever decides on one leaves the other alone. */
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { generateVeskaruneId } from '../../core/identity/element-ids.ts';

/** For content that comes into the page. Marks of one suggestion stay together, and one that was cut out of the page is still itself. */
export function partFromOriginals(content: ParentNode): void {
  const renewed = new Map<string, string>();
  for (const mark of content.querySelectorAll(`[${SUGGESTION_ATTRS.id}]`)) {
    const id = mark.getAttribute(SUGGESTION_ATTRS.id)!;
    if (!document.querySelector(`[${SUGGESTION_ATTRS.id}="${CSS.escape(id)}"]`)) continue;
    const own = renewed.get(id) ?? generateVeskaruneId();
    renewed.set(id, own);
    mark.setAttribute(SUGGESTION_ATTRS.id, own);
  }
}

/** For a place outside of documents, where nobody could decide on them: new words are simply there, and the others struck. */
export function settleMarks(content: ParentNode): void {
  for (const mark of content.querySelectorAll(`[${SUGGESTION_ATTRS.id}]`)) {
    if (mark.localName !== 'del') {
      mark.replaceWith(...mark.childNodes);
      continue;
    }
    const struck = mark.ownerDocument.createElement('s');
    struck.append(...mark.childNodes);
    mark.replaceWith(struck);
  }
}
