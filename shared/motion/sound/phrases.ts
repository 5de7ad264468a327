// Narration as it is spoken: phrase by phrase, so that a picture can change with any of them, and with the pauses that
// somebody has written between the lines ("[pause 2]").
import { oneLine } from '../../text/one-line.ts';
import { sentencesOf } from '../../text/sentences.ts';

export type NarrationPiece = { text: string } | { pause: number };

/** In characters: shorter phrases join their neighbour, longer ones are cut. */
const MIN = 24;
const MAX = 220;

export function splitPhrases(narration: string): NarrationPiece[] {
  return narration
    .split(/[\r\n]+/)
    .map((line) => oneLine(line))
    .filter(Boolean)
    .flatMap((line): NarrationPiece[] => {
      const pause = /^\[pause +(\d+(?:\.\d+)?)\]$/i.exec(line)?.[1];
      if (pause) return [{ pause: Math.min(5, Math.max(1, Number(pause))) }];
      return joinShort(sentencesOf(line).flatMap(cutLong)).map((text) => ({ text }));
    });
}

export function cutLong(sentence: string): string[] {
  const pieces: string[] = [];
  let rest = sentence;
  while (rest.length > MAX) {
    const end = cutIn(rest.slice(0, MAX));
    pieces.push(rest.slice(0, end).trim());
    rest = rest.slice(end).trim();
  }
  return [...pieces, rest].filter(Boolean);
}

const SEPARATORS = [', ', '; ', ': ', ' — ', '، ', '，', '、'];

function cutIn(text: string): number {
  const separator = Math.max(...SEPARATORS.map((mark) => text.lastIndexOf(mark)));
  if (separator >= MAX / 3) return separator + 1;
  const blank = text.lastIndexOf(' ');
  return blank > 0 ? blank + 1 : MAX - 1;
}

function joinShort(pieces: readonly string[]): string[] {
  const phrases: string[] = [];
  for (const piece of pieces) {
    const last = phrases.at(-1);
    if (last !== undefined && last.length < MIN && fits(last, piece))
      phrases[phrases.length - 1] = joined(last, piece);
    else phrases.push(piece);
  }
  const [before, last] = phrases.slice(-2);
  if (before !== undefined && last !== undefined && last.length < MIN && fits(before, last)) {
    phrases.splice(-2, 2, joined(before, last));
  }
  return phrases;
}

function fits(one: string, other: string): boolean {
  return one.length + 1 + other.length <= MAX;
}

/** Languages that write without blanks get none. */
function joined(one: string, other: string): string {
  return /[\u3040-\u30ff\u3400-\u9fff\u3000-\u303f\uff00-\uffef]$/.test(one) ? one + other : `${one} ${other}`;
}
