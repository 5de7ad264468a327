// Files that were sent together stand in one row, where the first of them stood.
import { asSent } from '../../model/arrived-files.ts';
import type { ArrivalItem, GiftInItem, ThreadItem } from './thread.ts';

type Part = ArrivalItem | GiftInItem;

export function foldGiftSets(items: readonly ThreadItem[]): ThreadItem[] {
  const sets = Map.groupBy(
    items.flatMap((item) => (setOf(item) ? [item as Part] : [])),
    (item) => setOf(item)!,
  );
  const isTold = new Set<string>();
  return items.flatMap((item): ThreadItem[] => {
    const key = setOf(item);
    const set = key ? sets.get(key)! : [];
    if (!key || set.length < 2) return [item];
    if (isTold.has(key)) return [];
    isTold.add(key);
    const parts = set.map(({ ask, target }) => ({ ask, target })).sort((a, b) => asSent(a.ask, b.ask));
    return [{ ...(item as Part), key, parts }];
  });
}

/** Of those that have come, and of those that are coming. Whatever was stopped is told of by itself. */
function setOf(item: ThreadItem): string | null {
  const isPart = (item.type === 'arrival' && item.gift) || (item.type === 'gift-in' && item.stage === 'coming');
  const { batchId } = isPart ? (item as Part).ask : {};
  return batchId ? `set:${batchId}:${item.type}` : null;
}
