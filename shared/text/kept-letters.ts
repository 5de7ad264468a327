import { isInTag } from '../page/mend-blocks.ts';
import { computeMinimalEdit } from './text-merge.ts';
import { changedPieces } from './text-pieces.ts';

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

export type Versions = readonly [before: string, now: string];

/** The same of both versions of a page in another spelling, as far as their bodies say the same. */
export function keptInSpelling(
  kept: readonly KeptLetters[],
  versions: Versions,
  spelled: Versions,
): KeptLetters[] {
  const [starts, places] = [startsOfBodies(versions), startsOfBodies(spelled)];
  const bodies = behind(versions, starts);
  const known = keptRespelled(keptWithin(kept, starts, bodies), bodies, behind(spelled, places));
  return known.map((run) => ({ ...run, was: run.was + places[0], is: run.is + places[1] }));
}

type Places = readonly [before: number, now: number];

function startsOfBodies([before, now]: Versions): Places {
  return [startOfBody(before), startOfBody(now)];
}

function behind([before, now]: Versions, places: Places): Versions {
  return [before.slice(places[0]), now.slice(places[1])];
}

/** The same of two parts of the versions, as browsers write them. */
export function keptRespelled(
  kept: readonly KeptLetters[],
  versions: Versions,
  spelled: Versions,
): KeptLetters[] {
  const turned = ({ was, is, length }: KeptLetters) => ({ was: is, is: was, length });
  const now = through(kept, sameLetters(versions[1], spelled[1]));
  return through(now.map(turned), sameLetters(versions[0], spelled[0])).map(turned);
}

/** Where the letters of the newer version are in a third one, which has these of them. */
function through(kept: readonly KeptLetters[], there: readonly KeptLetters[]): KeptLetters[] {
  return kept.flatMap(({ was, is, length }) =>
    there.flatMap((run) => {
      const start = Math.max(is, run.was);
      const end = Math.min(is + length, run.was + run.length);
      return start < end ? [{ was: was + start - is, is: run.is + start - run.was, length: end - start }] : [];
    }),
  );
}

function sameLetters(text: string, spelled: string): KeptLetters[] {
  const edit = computeMinimalEdit(text, spelled);
  if (!edit) return [{ was: 0, is: 0, length: text.length }];
  // Both begin and end alike, perhaps in the middle of a tag.
  const start = isInTag(text, edit.index) ? text.lastIndexOf('<', edit.index - 1) : edit.index;
  const last = edit.index + edit.deleteCount;
  const end = isInTag(text, last) ? text.indexOf('>', last) + 1 : last;
  const there = end + spelled.length - text.length;
  const isShort = end + there - 2 * start < MOST_COMPARED;
  const between = isShort ? samePieces(text.slice(start, end), spelled.slice(start, there)) : [];
  return [
    { was: 0, is: 0, length: start },
    ...between.map(({ was, is, length }) => ({ was: was + start, is: is + start, length })),
    { was: end, is: there, length: text.length - end },
  ];
}

/** Its words stay the same and in their order, whatever becomes of the tags. */
function samePieces(text: string, spelled: string): KeptLetters[] {
  const piecesOf = (markup: string): string[] => markup.match(PIECE) ?? [];
  const [old, now] = [piecesOf(text), piecesOf(spelled)];
  const runs: KeptLetters[] = [];
  let [was, is, from] = [0, 0, 0];
  for (const change of [
    ...changedPieces(old, now),
    { from: old.length, to: 0, newFrom: now.length, newTo: 0 },
  ]) {
    const { length } = old.slice(from, change.from).join('');
    if (length > 0) runs.push({ was, is, length });
    was += length + old.slice(change.from, change.to).join('').length;
    is += length + now.slice(change.newFrom, change.newTo).join('').length;
    from = change.to;
  }
  return runs;
}

const PIECE = /<[^<>]*>|[^<]+|</g;
const MOST_COMPARED = 20_000;

function startOfBody(page: string): number {
  const tag = page.indexOf('<body');
  return tag < 0 ? 0 : page.indexOf('>', tag) + 1;
}
