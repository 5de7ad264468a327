// Where things stand in a folded text, and which words are beside them.
import { placeOf } from '../names.ts';

export interface Place {
  start: number;
  end: number;
}

/** "Share … with Ben" is read over so many letters. */
export const LEAD_MAX = 100;

const LONGEST_WORD = 30;

export function placesOf(text: string, words: string): Place[] {
  const places: Place[] = [];
  if (words === '') return places;
  for (let start = placeOf(text, words); start >= 0; start = placeOf(text, words, start + words.length)) {
    places.push({ start, end: start + words.length });
  }
  return places;
}

/** The text, as long as it was, with a sign in place of what stands there. */
export function covered(text: string, { start, end }: Place, sign: string): string {
  return text.slice(0, start) + sign.repeat(end - start) + text.slice(end);
}

/** Empty where a sign stands between them. */
export function wordBefore(text: string, place: number): string {
  const before = text.slice(Math.max(0, place - LONGEST_WORD), place).trimEnd();
  return before.split(/[^a-z0-9'-]/).at(-1)!;
}

export function wordAfter(text: string, place: number): string {
  return /^\s+([a-z0-9'-]+)/.exec(text.slice(place, place + LONGEST_WORD))?.[1] ?? '';
}
