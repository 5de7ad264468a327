import { smallestEdit } from './smallest-edit.ts';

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

type Versions = readonly [before: string, now: string];

/** The same of both versions of a page in another spelling, as far as their bodies begin alike. */
export function keptInSpelling(
  kept: readonly KeptLetters[],
  versions: Versions,
  spelled: Versions,
): KeptLetters[] {
  const [was, is] = versions.map((text, at) => {
    const [start, there] = [text, spelled[at]!].map(startOfBody) as [number, number];
    const body = text.slice(start);
    const same = smallestEdit(body, spelled[at]!.slice(there))?.index ?? body.length;
    return { start, there, body: body.slice(0, same) };
  }) as [SpelledBody, SpelledBody];
  return keptWithin(kept, [was.start, is.start], [was.body, is.body]).map((run) => ({
    ...run,
    was: run.was + was.there,
    is: run.is + is.there,
  }));
}

interface SpelledBody {
  start: number;
  there: number;
  body: string;
}

function startOfBody(page: string): number {
  const tag = page.indexOf('<body');
  return tag < 0 ? 0 : page.indexOf('>', tag) + 1;
}
