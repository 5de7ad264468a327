// The phone's own search: which items fit the words and the filters. Words count where they begin alike, and every letter
// counts without its marks.
import type { PhoneAskWire, PhoneHit } from '../../../teammate/phone/native/photo-records.ts';
import type { LibraryItem } from './items.ts';

/**
 * Filters, scores, sorts and only then cuts to `max`, so that the cut keeps the best hits and not
 * the first ones in the library. `hitOf` answers null for no match, which `flatMap` drops.
 */
export function findIn(
  items: readonly LibraryItem[],
  text: string,
  wire: PhoneAskWire,
  max: number,
): PhoneHit[] {
  const words = folded(text);
  const hits = items.filter((item) => passes(item, wire)).flatMap((item) => hitOf(item, words) ?? []);
  return sorted(hits, wire.sort, words.length > 0).slice(0, max);
}

function hitOf(item: LibraryItem, words: readonly string[]): PhoneHit | null {
  const places: [why: string, texts: readonly string[]][] = [
    ['seen', item.seen],
    ['text', item.text],
    ['said', item.said],
    ['place', item.place ? [item.place] : []],
  ];
  const why = new Set<string>();
  // Counts words, not places: a word both seen and said adds two reasons but only one here.
  let found = 0;
  for (const word of words) {
    const there = places.filter(([, texts]) => folded(texts.join(' ')).some((known) => isAlike(known, word)));
    for (const [reason] of there) why.add(reason);
    if (there.length > 0) found++;
  }
  // One matching word is enough. Of "beach unicorn" one in two is found, so a beach gets the score
  // 0.5; with no words everything stays, with score 1 and no reasons.
  if (words.length > 0 && found === 0) return null;
  const { id, kind, takenAt, screenshot, duration, atS } = item;
  return {
    id,
    kind,
    takenAt,
    screenshot,
    why: [...why],
    score: words.length > 0 ? found / words.length : 1,
    ...(duration !== undefined && { duration }),
    ...(why.has('said') && atS !== undefined && { atS }),
  };
}

function passes({ kind, screenshot, takenAt, duration }: LibraryItem, wire: PhoneAskWire): boolean {
  const { kinds, months, windows, dur } = wire;
  // A screenshot counts as a kind of its own, so asking for photos leaves it out. For `kinds`,
  // `months` and `windows` alike, an absent list filters nothing and an empty one lets nothing
  // through.
  if (kinds && !kinds.includes(screenshot ? 'screenshot' : kind)) return false;
  // `getMonth` counts from 0 and the wire from 1. Undated items fail here, as they do for
  // `windows`, whose two ends both count as inside.
  if (months && (takenAt === null || !months.includes(new Date(takenAt).getMonth() + 1))) return false;
  if (windows && !windows.some(([from, to]) => takenAt !== null && takenAt >= from && takenAt <= to))
    return false;
  if (!dur) return true;
  // A missing bound becomes infinite. Both bounds are strict, so `gt: 3` leaves out a film of
  // exactly 3 seconds, and items without a duration fail.
  const { gt = Number.NEGATIVE_INFINITY, lt = Number.POSITIVE_INFINITY } = dur;
  return duration !== undefined && duration > gt && duration < lt;
}

function sorted(hits: PhoneHit[], sort: PhoneAskWire['sort'], hasWords: boolean): PhoneHit[] {
  const newest = (a: PhoneHit, b: PhoneHit) => (b.takenAt ?? 0) - (a.takenAt ?? 0);
  if (sort === 'newest') return hits.sort(newest);
  if (sort === 'oldest') return hits.sort((a, b) => (a.takenAt ?? Infinity) - (b.takenAt ?? Infinity));
  if (sort === 'longest') return hits.sort((a, b) => (b.duration ?? -1) - (a.duration ?? -1));
  if (sort === 'shortest') return hits.sort((a, b) => (a.duration ?? Infinity) - (b.duration ?? Infinity));
  // Equal scores fall back to the newest first; without words the date alone decides.
  return hits.sort((a, b) => (hasWords ? b.score - a.score : 0) || newest(a, b));
}

/**
 * Short words must match whole: "bea" finds "beach", but "be" does not. The last case lets a
 * longer form find its stem, as "beaches" does "beach".
 */
function isAlike(known: string, word: string): boolean {
  return (
    known === word ||
    (word.length > 2 && known.startsWith(word)) ||
    (known.length > 3 && word.startsWith(known))
  );
}

function folded(text: string): string[] {
  // NFD splits a letter from its marks, which are then removed. "đ" has no such split and is
  // replaced by hand, so "bãi biển" becomes "bai" and "bien".
  const plain = text.normalize('NFD').replace(/\p{M}/gu, '').replace(/đ/gi, 'd');
  return plain.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
}
