// Marks the words of an ask in a line, whatever their accents: "cafe" in "Café Menu".
import { fold } from '#shared/text/fold.ts';

/** From a position up to, but not including, another one. */
export type MatchRange = [start: number, end: number];

export interface MarkedPiece {
  s: string;
  on: boolean;
}

const MARKS = /\p{M}/gu;
const SHORTEST = 3;
/** Two of these signs are a whole word. */
const DENSE = /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]{2}$/u;

/** `date`: the last part of the line. Who asks for the minutes doesn't mean "11 minutes ago". */
export function matchRanges(line: string, ask: string, date = ''): MatchRange[] {
  const end = date ? line.lastIndexOf(date) : -1;
  if (end >= 0) return matchRanges(line.slice(0, end), ask);
  const words = new Set(
    bare(ask)
      .split(/[^\p{L}\p{N}]+/u)
      .filter((word) => word.length >= SHORTEST || DENSE.test(word)),
  );
  if (words.size === 0 || !line) return [];
  const { text, from } = foldedLine(line);
  const found: MatchRange[] = [];
  for (const word of words) {
    for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + word.length)) {
      const last = from[at + word.length - 1];
      found.push([from[at]!, last === undefined ? line.length : withMarks(line, last + 1)]);
    }
  }
  return merged(found.sort(([a], [b]) => a - b));
}

export function splitMarked(line: string, ranges: readonly MatchRange[]): MarkedPiece[] {
  const pieces: MarkedPiece[] = [];
  let done = 0;
  const add = (to: number, on: boolean): void => {
    if (to > done) pieces.push({ s: line.slice(done, to), on });
    done = Math.max(done, to);
  };
  for (const [start, end] of ranges) {
    add(Math.min(start, line.length), false);
    add(Math.min(end, line.length), true);
  }
  add(line.length, false);
  return pieces;
}

/** With the place in the line from which each of its units came. */
function foldedLine(line: string): { text: string; from: number[] } {
  let text = '';
  const from: number[] = [];
  for (let at = 0; at < line.length; at++) {
    for (const unit of bare(line[at]!)) {
      text += unit;
      from.push(at);
    }
  }
  return { text, from };
}

function bare(text: string): string {
  return fold(text.normalize('NFC')).normalize('NFD').replace(MARKS, '').toLowerCase();
}

/** A letter and its loose accents belong together. */
function withMarks(line: string, end: number): number {
  let at = end;
  while (at < line.length && /\p{M}/u.test(line[at]!)) at++;
  return at;
}

function merged(ranges: readonly MatchRange[]): MatchRange[] {
  const all: MatchRange[] = [];
  for (const [start, end] of ranges) {
    const last = all.at(-1);
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else all.push([start, end]);
  }
  return all;
}
