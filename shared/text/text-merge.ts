/**
 * Puts a person's edit into a text that changed under them. An edit is one splice, and it finds its place in
 * the changed text by a stretch of its surroundings that occurs there exactly once. Offsets are UTF-16 code
 * units; a splice never cuts a surrogate pair.
 */

/** Removes `deleteCount` units at `index` and puts `insert` in their place. */
export interface TextSplice {
  index: number;
  deleteCount: number;
  insert: string;
}

/** Lengths of the surroundings that are tried, shortest first. */
export const ANCHORS: readonly number[] = [12, 24, 48, 96, 192, 384];

/** The smallest splice that turns `prev` into `next`, or null when they are equal. */
export function computeMinimalEdit(prev: string, next: string): TextSplice | null {
  if (prev === next) return null;
  const shorter = Math.min(prev.length, next.length);
  let start = sameLength(shorter, (from, to) => prev.slice(from, to) === next.slice(from, to));
  while (start < shorter && prev.charCodeAt(start) === next.charCodeAt(start)) start++;
  if (cutsPair(prev, start)) start--;
  const fromEnd = (text: string, from: number, to: number) => text.slice(text.length - to, text.length - from);
  const tail = sameLength(shorter - start, (from, to) => fromEnd(prev, from, to) === fromEnd(next, from, to));
  let endPrev = prev.length - tail;
  let endNext = next.length - tail;
  while (endPrev > start && endNext > start && prev.charCodeAt(endPrev - 1) === next.charCodeAt(endNext - 1)) {
    endPrev--;
    endNext--;
  }
  if (endPrev > start && cutsPair(prev, endPrev)) {
    endPrev++;
    endNext++;
  }
  return { index: start, deleteCount: endPrev - start, insert: next.slice(start, endNext) };
}

const LARGEST_PIECE = 2 ** 16;
const SMALLEST_PIECE = 2 ** 6;

/** How much is surely the same. In large pieces, long texts are compared in a small part of the time that it takes letter by letter. */
function sameLength(most: number, isSame: (from: number, to: number) => boolean): number {
  let length = 0;
  for (let piece = LARGEST_PIECE; piece >= SMALLEST_PIECE; piece /= 2) {
    while (length + piece <= most && isSame(length, length + piece)) length += piece;
  }
  return length;
}

/** `edit`, made on `base`, moved to where it belongs in `target`; null when no place is certain. */
export function rebaseEdit(base: string, target: string, edit: TextSplice): TextSplice | null {
  if (base === target) return edit;
  const { index, deleteCount } = edit;
  if (index < 0 || deleteCount < 0 || index + deleteCount > base.length) return null;
  const end = index + deleteCount;
  const removed = base.slice(index, end);
  const byLeft = uniquePlace(target, (span) => {
    const before = base.slice(Math.max(0, index - span), index);
    return before && { needle: before + removed, lead: before.length };
  });
  const place =
    byLeft ??
    uniquePlace(target, (span) => {
      const after = base.slice(end, end + span);
      return after && { needle: removed + after, lead: 0 };
    });
  return place === null ? null : { ...edit, index: place };
}

/** True when `rebased` would delete words in `target` that the author of `edit` never saw. */
export function deletesUnseenText(
  base: string,
  target: string,
  edit: TextSplice,
  rebased: TextSplice,
): boolean {
  if (rebased.deleteCount === 0) return false;
  const seen = base.slice(edit.index, edit.index + edit.deleteCount);
  return target.slice(rebased.index, rebased.index + rebased.deleteCount) !== seen;
}

/** Where `needle` starts in `hay`, overlapping places included, at most `limit` of them. */
export function occurrences(hay: string, needle: string, limit = 3): number[] {
  const found: number[] = [];
  if (!needle) return found;
  for (let at = hay.indexOf(needle); at !== -1 && found.length < limit; at = hay.indexOf(needle, at + 1)) {
    found.push(at);
  }
  return found;
}

/** What was written first is whole in the later text: the file held the beginning of it, perhaps half a word. */
export function goesOn(base: string, first: string, later: string): boolean {
  return isOnlyAddedTo(base, first) && isOnlyAddedTo(first, later);
}

/** `remote` with everything that was typed between `base` and `local`, or null when that has no certain place. */
export function mergeLocalTyping(base: string, local: string, remote: string): string | null {
  if (local === base) return remote;
  if (remote === base) return local;
  const mine = computeMinimalEdit(base, local);
  const there = mine && rebaseEdit(base, remote, mine);
  if (!mine || !there || deletesUnseenText(base, remote, mine, there)) return null;
  return remote.slice(0, there.index) + there.insert + remote.slice(there.index + there.deleteCount);
}

export function isOnlyAddedTo(before: string, after: string): boolean {
  return computeMinimalEdit(before, after)?.deleteCount === 0;
}

function cutsPair(text: string, at: number): boolean {
  if (at <= 0 || at >= text.length) return false;
  const before = text.charCodeAt(at - 1);
  const after = text.charCodeAt(at);
  return before >= 0xd800 && before <= 0xdbff && after >= 0xdc00 && after <= 0xdfff;
}

/** Tries ever longer surroundings until one occurs exactly once; a missing one cannot match when longer. */
function uniquePlace(
  target: string,
  surroundings: (span: number) => { needle: string; lead: number } | '',
): number | null {
  for (const span of ANCHORS) {
    const around = surroundings(span);
    if (!around) return null;
    const places = occurrences(target, around.needle);
    if (places.length === 0) return null;
    if (places.length === 1) return places[0]! + around.lead;
  }
  return null;
}
