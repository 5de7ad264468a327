/**
 * The person typed in an element and left it while a newer version of the page was on its way. The shell has dropped
 * those reports, so the words are put into the newer version before it is shown, and reported again.
 */
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { putInner } from '../operations/put-inner.ts';
import type { FindByKey, KeyOf } from './element-keys.ts';
import { cleanInner } from './kept-typing.ts';
import { mergeTyping } from './merge-typing.ts';
import { hostKnown, unheardElements } from './report-stamp.ts';

export interface LeftTyping {
  key: string;
  /** What the incoming page held there when it came. */
  remoteInner: string;
}

/** Changes `incoming`, and answers where. The element that is being typed in is kept by itself. */
export function carryLeftTyping(
  editing: Element | null,
  incoming: Document,
  keyOf: KeyOf,
  find: FindByKey,
  meta: FrameDocMeta,
): LeftTyping[] {
  const carried: LeftTyping[] = [];
  const merging = editing ? [editing] : [];
  for (const el of unheardElements(meta?.ack)) {
    // Words in an element that stands in another would be put in twice.
    if (!el.isConnected || merging.some((other) => other.contains(el) || el.contains(other))) continue;
    const key = keyOf(el);
    const counterpart = key && find(incoming, key);
    const known = hostKnown(el, meta?.ack);
    if (!key || !counterpart || !known) continue;
    const remoteInner = cleanInner(counterpart);
    const merged = mergeTyping(known.inner, cleanInner(el), remoteInner, known.exact);
    if (merged === null || merged === remoteInner) continue;
    putInner(counterpart, merged);
    merging.push(el);
    carried.push({ key, remoteInner });
  }
  return carried;
}
