/**
 * Letters that stand in two versions of a text: the very same ones, not others that read alike. `was` is where they begin in the older
 * version, `is` in the newer.
 */
export interface KeptLetters {
  was: number;
  is: number;
  length: number;
}

/** Of two parts of the versions that begin there: what both still have. */
export function keptWithin(
  kept: readonly KeptLetters[],
  [was, is]: readonly [was: number, is: number],
  [before, now]: readonly [before: string, now: string],
): KeptLetters[] {
  return kept.flatMap((run) => {
    const start = Math.max(0, was - run.was, is - run.is);
    const end = Math.min(run.length, was + before.length - run.was, is + now.length - run.is);
    return start < end ? [{ was: run.was + start - was, is: run.is + start - is, length: end - start }] : [];
  });
}
