// Puts the lines of a printed text together again. A line was broken because the next word didn't fit any more: where it
// would have, the writer began anew.
import type { PdfLine } from './pdf-lines.ts';
import { type Column, firstWordWidth } from './text-columns.ts';

/** Lines that belong together. */
export interface Passage {
  lines: PdfLine[];
  /** More than the distance of two lines lies before it. */
  isApart: boolean;
}

export interface TextMeasures {
  /** The size of the text, and the least of a heading. */
  body: number;
  heading: number;
  column(line: PdfLine): Column;
}

export interface ListMark {
  /** With the space behind it. */
  length: number;
  isPoint: boolean;
  number?: number;
  /** The number is written as one: "c)". */
  isLetter?: boolean;
}

/** A larger distance than the usual one by this much is that of two paragraphs. */
const PARAGRAPH_GAP = 1.25;
const USUAL_PITCH = 1.4;
const MARK = /^\s*(?:([•◦▪▫‣●○■□·–*-])|(\d{1,3})[.)]|([a-z])\))\s+(?=\S)/;

/** What stands before an item of a list; null before any other line. */
export function listMark({ text }: PdfLine): ListMark | null {
  const [whole, point, digits, letter] = MARK.exec(text) ?? [];
  if (whole === undefined) return null;
  if (point) return { length: whole.length, isPoint: true };
  if (digits) return { length: whole.length, isPoint: false, number: Number(digits) };
  return { length: whole.length, isPoint: false, number: letter!.charCodeAt(0) - 96, isLetter: true };
}

export function passagesOf(lines: readonly PdfLine[], measures: TextMeasures): Passage[] {
  const widest = usualPitch(lines, measures.body) * PARAGRAPH_GAP;
  const passages: Passage[] = [];
  let before: PdfLine | undefined;
  for (const line of lines) {
    const passage = passages.at(-1);
    // On another page or in another column nobody knows how far they were apart.
    const isBelow = before !== undefined && before.page === line.page && before.y > line.y;
    const isFar = isBelow && (before!.y - line.y) / line.size > widest;
    if (passage && before && !isFar && goesOn(passage.lines, before, line, isBelow, measures)) {
      passage.lines.push(line);
    } else {
      const isApart = isBelow ? isFar : !before || Math.abs(before.x - line.x) > 1;
      passages.push({ lines: [line], isApart });
    }
    before = line;
  }
  return passages;
}

/** How far two lines of the text lie apart, as a multiple of its size. */
function usualPitch(lines: readonly PdfLine[], body: number): number {
  const counts = new Map<number, number>();
  for (const [at, line] of lines.entries()) {
    const before = lines[at - 1];
    if (before?.page !== line.page || Math.abs(line.size - body) > 0.5) continue;
    const pitch = Math.round(((before.y - line.y) / line.size) * 20) / 20;
    if (pitch > 0.9 && pitch < 2.2) counts.set(pitch, (counts.get(pitch) ?? 0) + 1);
  }
  const [usual] = [...counts].toSorted(([, a], [, b]) => b - a)[0] ?? [USUAL_PITCH];
  return usual;
}

function goesOn(
  lines: readonly PdfLine[],
  before: PdfLine,
  line: PdfLine,
  isBelow: boolean,
  { heading, column }: TextMeasures,
): boolean {
  if (Math.abs(before.size - line.size) > 0.6) return false;
  // The lines of a heading may have been made equally long.
  if (line.size >= heading) return isBelow && Math.abs(before.x - line.x) < line.size * 20;

  const { left, right } = column(before);
  const text = line.text.trim();
  const isFull = before.end + firstWordWidth(line) > right - line.size / 4;
  const isMidSentence = /^\p{Ll}/u.test(text) && !/[.!?:;]["”’)]?$/.test(before.text.trim());
  const isNearlyFull = before.end - left > 0.7 * (right - left);
  if (!isFull && !(isMidSentence && isNearlyFull)) return false;

  const isMarked = listMark(lines[0]!) !== null;
  if (listMark(line) && (isMarked || !isMidSentence)) return false;
  if (!isBelow) return true;
  // Below a mark the text stands further in, and below the first line of a paragraph it may stand further out.
  const inwards = line.x - before.x;
  const step = line.size / 4;
  if (inwards > step) return lines.length === 1 && isMarked;
  return inwards > -step || (lines.length === 1 && !isMarked);
}
