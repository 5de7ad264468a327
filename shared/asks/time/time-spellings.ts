// The time words whose misspellings are read, and that `scripts/ask-data.ts` compares common words with.

/** Words that speak of time wherever they stand. */
export const LONE: readonly string[] =
  'yesterday today tonight tomorrow recently january february september october november december wednesday thursday saturday weekend christmas thanksgiving halloween'.split(
    ' ',
  );

/** Words that do so after "in", "last" and the like, or before a year. */
export const CUED: readonly string[] =
  'march april june july august monday tuesday friday sunday spring summer autumn winter easter morning afternoon evening'.split(
    ' ',
  );

export const UNITS: readonly string[] =
  'week weeks month months year years day days quarter quarters weekend night hour hours minute minutes'.split(
    ' ',
  );

/** How many mistakes a word may have to be read as one of these. */
export function mistakesIn(word: string): number {
  return word.length >= 7 ? 2 : 1;
}
