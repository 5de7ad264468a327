// A number only counts with words near it that say what it is.

/** A match in a text. */
export interface Found {
  0: string;
  index: number;
}

/** Whether the pattern matches within so many characters before and after what was found. */
export function isNear(
  text: string,
  { 0: found, index }: Found,
  [before, after]: readonly [before: number, after: number],
  pattern: RegExp,
): boolean {
  return pattern.test(text.slice(Math.max(0, index - before), index + found.length + after));
}

/** Whether the pattern matches in the characters before what was found. */
export function isBefore(
  text: string,
  { index }: Pick<Found, 'index'>,
  before: number,
  pattern: RegExp,
): boolean {
  return pattern.test(text.slice(Math.max(0, index - before), index));
}
