// What a page's body says to a reader, as one text. Two bodies with the same signature differ only in scripts, in what
// the editor put on them and in white space.
import { EDITING_CLASS, isEditorStateAttr, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

export function authoredBodySignature(body: Element): string {
  const copy = body.cloneNode(true) as Element;
  for (const el of copy.querySelectorAll(`script,[${OVERLAY_ATTR}]`)) el.remove();
  stripEditorState(copy);
  for (const el of copy.querySelectorAll('*')) stripEditorState(el);
  return copy.innerHTML.replace(/[ \t\n\r\f]+/g, ' ').trim();
}

function stripEditorState(el: Element): void {
  for (const name of el.getAttributeNames()) if (isEditorStateAttr(name)) el.removeAttribute(name);
  if (!el.classList.contains(EDITING_CLASS)) return;
  el.classList.remove(EDITING_CLASS);
  if (!el.classList.length) el.removeAttribute('class');
}
