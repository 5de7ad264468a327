// The one line of a document by which its person knows it again.
import { cutWhole } from '../../text/cut-whole.ts';
import { oneLine } from '../../text/one-line.ts';

export type Span = [start: number, end: number];

/** Where nothing says which passages are telling. */
const FIRST_CHARS = 600;
const MOST_CHARS = 160;
const FEWEST_WORDS = 3;

export interface SalientSource {
  name: string;
  text: string;
  /** The telling ones first. */
  passages?: readonly Span[] | undefined;
}

/** Empty when all that it says is its own name. */
export function firstSalient({ name, text, passages = [] }: SalientSource): string {
  const stem = oneLine(
    name
      .replace(/\.[^.]*$/, '')
      .toLowerCase()
      .replace(/[_-]+/g, ' '),
  );
  const spans = passages.length > 0 ? passages : ([[0, FIRST_CHARS]] as const);
  for (const [start, end] of spans) {
    const line = oneLine(text.slice(start, end));
    if (wordsIn(line) >= FEWEST_WORDS && line.toLowerCase() !== stem) return shownLine(line);
  }
  return '';
}

/** Of two letters at least. */
export function wordsIn(text: string): number {
  return text.split(' ').filter((word) => /\p{L}{2}/u.test(word)).length;
}

/** As much of it as a card has room for, in whole words. */
export function shownLine(text: string): string {
  const line = oneLine(text.toWellFormed());
  if (line.length <= MOST_CHARS) return line;
  const cut = cutWhole(line, MOST_CHARS - 1);
  return `${cut.replace(/(?<=.{80})\s+\S*$/su, '')}…`;
}
