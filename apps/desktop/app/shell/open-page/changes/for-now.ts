import type { EditOp } from '#shared/page/edit-operation.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { flyHash } from '#shared/text/content-hash.ts';
import type { CopiedPage } from './page-copy.ts';
export class FrameDocSeq {
  latest = 0;
  next() {
    return { seq: ++this.latest, ack: null };
  }
}
export function landNow(page: CopiedPage, op: EditOp): boolean {
  const doc = page.copy.source.current?.doc;
  const el = doc?.querySelector(selectorForElementId(op.elementId ?? ""));
  const html = (op as { newOuterHTML?: string }).newOuterHTML;
  if (!doc || !el || !html) {
    console.warn('FOR-NOW not landed', op.type, op.elementId, Boolean(el));
    return false;
  }
  const t = doc.createElement('template');
  t.innerHTML = html;
  el.replaceWith(t.content);
  void flyHash;
  return true;
}
