// The order of the curated list, and the pages that staff name for it.
import { isUuid } from '#shared/text/uuid.ts';

/** With one item a step further on. Where that leads out of the list, the order stays. */
export function moveItem<Item>(items: readonly Item[], at: number, step: -1 | 1): Item[] {
  const to = at + step;
  const next = [...items];
  if (at in items && to in items) [next[at], next[to]] = [items[to]!, items[at]!];
  return next;
}

/** Whether a text names one page, by its address or its id, and isn't words to look for. */
export function looksLikePageRef(text: string): boolean {
  const named = text.trim();
  return /^https?:\/\//i.test(named) || isUuid(named) || /^c[a-z\d]{20,30}$/.test(named);
}
