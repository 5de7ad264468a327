// What a page's body says to a reader, as one text. Two bodies with the same signature differ only in scripts, in what
// the editor put on them and in white space.
import { EDITING_CLASS, isEditorStateAttr, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

export function authoredBodySignature(body: Element): string {
  return collapsed(authoredCopy(body).innerHTML);
}

/** The same for one element, its own tag included. */
export function authoredSignature(el: Element): string {
  return collapsed(authoredCopy(el).outerHTML);
}

function authoredCopy(el: Element): Element {
  const copy = el.cloneNode(true) as Element;
  for (const gone of copy.querySelectorAll(`script,[${OVERLAY_ATTR}]`)) gone.remove();
  stripEditorState(copy);
  for (const inner of copy.querySelectorAll('*')) stripEditorState(inner);
  return copy;
}

function collapsed(markup: string): string {
  return markup.replace(/[ \t\n\r\f]+/g, ' ').trim();
}

function stripEditorState(el: Element): void {
  for (const name of el.getAttributeNames()) if (isEditorStateAttr(name)) el.removeAttribute(name);
  if (!el.classList.contains(EDITING_CLASS)) return;
  el.classList.remove(EDITING_CLASS);
  if (!el.classList.length) el.removeAttribute('class');
}
