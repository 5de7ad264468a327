// The smallest edit between two long texts that are nearly the same. Most of them is compared in large pieces, which
// takes a browser a small part of the time that it takes letter by letter.
import { computeMinimalEdit, type TextSplice } from './text-merge.ts';

const LARGEST_PIECE = 2 ** 16;
const SMALLEST_PIECE = 2 ** 6;

/** As `computeMinimalEdit`. */
export function smallestEdit(prev: string, next: string): TextSplice | null {
  if (prev === next) return null;
  const most = Math.min(prev.length, next.length);
  let start = sameLength(most, (from, to) => prev.slice(from, to) === next.slice(from, to));
  // To the very letter: of what could be read as new in several places, the last counts.
  while (start < most && prev.charCodeAt(start) === next.charCodeAt(start)) start++;
  if (/[\ud800-\udbff]/.test(prev[start - 1] ?? '')) start--;
  const fromEnd = (text: string, from: number, to: number) => text.slice(text.length - to, text.length - from);
  const tail = sameLength(most - start, (from, to) => fromEnd(prev, from, to) === fromEnd(next, from, to));
  const edit = computeMinimalEdit(prev.slice(start, prev.length - tail), next.slice(start, next.length - tail));
  return edit && { ...edit, index: edit.index + start };
}

/** How much is surely the same, a little less than all that is: no character is cut in two. */
function sameLength(most: number, isSame: (from: number, to: number) => boolean): number {
  let length = 0;
  for (let piece = LARGEST_PIECE; piece >= SMALLEST_PIECE; piece /= 2) {
    while (length + piece <= most && isSame(length, length + piece)) length += piece;
  }
  return Math.max(0, length - 2);
}
