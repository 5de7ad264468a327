/**
 * Where three versions of a long text differ. Two people in a book write in different chapters: each place is merged by
 * itself, and the thousands of paragraphs between them that are the same for all are only handed on.
 */
import { type Block, joinBlocks } from './blocks.ts';

/** A part of all three versions, from a block to the one before another. */
export interface Part {
  base: string;
  mine: string;
  theirs: string;
  isSame: boolean;
}

/**
 * The versions cut into parts, in their order. Null when that would take apart what belongs together: when blocks stand in
 * another order, when both have brought the same one, or when words went from one place to another.
 */
export function partsOf(
  base: readonly Block[],
  mine: readonly Block[],
  theirs: readonly Block[],
): Part[] | null {
  const runs = sameRuns(base, mine, theirs);
  if (!runs) return null;
  const parts: Part[] = [];
  const add = (from: Places, to: Places, isSame: boolean) => {
    if (!isSame && from.every((at, i) => at === to[i])) return;
    const cut = (blocks: readonly Block[], i: number) => joinBlocks(blocks.slice(from[i], to[i]));
    const shared = isSame ? cut(base, 0) : null;
    parts.push({
      base: shared ?? cut(base, 0),
      mine: shared ?? cut(mine, 1),
      theirs: shared ?? cut(theirs, 2),
      isSame,
    });
  };
  let done: Places = [0, 0, 0];
  for (const { start, length } of runs) {
    const end = start.map((at) => at + length) as unknown as Places;
    add(done, start, false);
    add(start, end, true);
    done = end;
  }
  add(done, [base.length, mine.length, theirs.length], false);
  return goesBetween(parts) ? null : parts;
}

/**
 * How many blocks at both ends of a text are the same in two others, letter by letter, and how long they are. The one
 * beside the first difference isn't counted.
 */
export function sameEnds(blocks: readonly Block[], text: string, ...others: readonly string[]) {
  const start = Math.min(...others.map((other) => sameStart(text, other)));
  const end = Math.min(...others.map((other) => sameEnd(text, other, start)));
  const within = (some: readonly Block[], most: number) => {
    let [count, length] = [0, 0];
    while (count < some.length && length + some[count]!.markup.length <= most)
      length += some[count++]!.markup.length;
    if (count) length -= some[--count]!.markup.length;
    return { blocks: count, length };
  };
  return { head: within(blocks, start), tail: within(blocks.toReversed(), end) };
}

/** Compared in pieces, which the browser does much faster than letter by letter. */
const STEP = 1024;

function sameStart(one: string, other: string): number {
  const most = Math.min(one.length, other.length);
  let at = 0;
  while (at + STEP <= most && one.slice(at, at + STEP) === other.slice(at, at + STEP)) at += STEP;
  while (at < most && one[at] === other[at]) at++;
  return at;
}

/** What is the same from the start on is not told twice. */
function sameEnd(one: string, other: string, start: number): number {
  const most = Math.min(one.length, other.length) - start;
  const piece = (text: string, back: number) => text.slice(text.length - back - STEP, text.length - back);
  let back = 0;
  while (back + STEP <= most && piece(one, back) === piece(other, back)) back += STEP;
  while (back < most && one[one.length - 1 - back] === other[other.length - 1 - back]) back++;
  return back;
}

/** A place in each of the three versions. */
type Places = readonly [base: number, mine: number, theirs: number];

/** So many blocks must be the same between two places. */
const APART = 8;

/** Runs of blocks that are the same in all three. The blocks right beside a place that differs stay with it. */
function sameRuns(base: readonly Block[], mine: readonly Block[], theirs: readonly Block[]) {
  const [placesHere, placesThere] = [placesById(mine), placesById(theirs)];
  if (!placesHere || !placesThere || !placesById(base)) return null;
  const runs: { start: Places; length: number }[] = [];
  let last: [number, number] = [-1, -1];
  let shared = 0;
  let run: { start: Places; length: number } | null = null;
  for (const [at, { id, markup }] of base.entries()) {
    const [here, there] = [placesHere.get(id), placesThere.get(id)];
    if ((here ?? Infinity) < last[0] || (there ?? Infinity) < last[1]) return null;
    last = [here ?? last[0], there ?? last[1]];
    if (here !== undefined && there !== undefined) shared++;
    const isSame =
      here !== undefined &&
      there !== undefined &&
      mine[here]!.markup === markup &&
      theirs[there]!.markup === markup;
    const goesOn = run !== null && run.start[1] + run.length === here && run.start[2] + run.length === there;
    if (isSame && goesOn) run!.length++;
    else {
      run = isSame ? { start: [at, here, there], length: 1 } : null;
      if (run) runs.push(run);
    }
  }
  const inBoth = mine.filter(({ id }) => placesThere.has(id)).length;
  if (inBoth > shared) return null;
  return runs
    .filter(({ length }) => length >= APART)
    .map(({ start, length }) => {
      const isFirst = start.every((at) => at === 0);
      const isLast = [base, mine, theirs].every((blocks, i) => start[i]! + length === blocks.length);
      const skipped = isFirst ? 0 : 1;
      return {
        start: start.map((at) => at + skipped) as unknown as Places,
        length: length - skipped - (isLast ? 0 : 1),
      };
    });
}

/** Null when two blocks have one id. */
function placesById(blocks: readonly Block[]): Map<string, number> | null {
  const places = new Map(blocks.map(({ id }, at) => [id, at]));
  return places.size === blocks.length ? places : null;
}

/** Whether either has taken a word or an element out of one part and put it into another. */
function goesBetween(parts: readonly Part[]): boolean {
  const differing = parts.filter(({ isSame }) => !isSame);
  return (['mine', 'theirs'] as const).some((side) => {
    const [gone, come] = [new Map<string, number>(), new Map<string, number>()];
    for (const [at, part] of differing.entries()) {
      const [before, now] = [namesIn(part.base), namesIn(part[side])];
      for (const name of before) if (!now.has(name)) gone.set(name, gone.has(name) ? SEVERAL : at);
      for (const name of now) if (!before.has(name)) come.set(name, come.has(name) ? SEVERAL : at);
    }
    return [...gone].some(([name, at]) => come.has(name) && (at === SEVERAL || come.get(name) !== at));
  });
}

const SEVERAL = -1;

/** Words and ids alike. */
function namesIn(markup: string): Set<string> {
  return new Set(markup.match(/[\p{L}\p{M}\p{N}_-]+/gu));
}
