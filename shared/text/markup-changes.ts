// What became of the pieces of some markup in a later version of it: read as a person would, in whole words and elements.
import { ELEMENT_ID_ATTR } from '../page/element-id.ts';
import { ID_IN_TAG } from '../page/mend-blocks.ts';
import type { KeptLetters } from './kept-letters.ts';
import { depthOf, isSpace, MOST_PIECES, type Pieces, WORD } from './markup-pieces.ts';
import { computeMinimalEdit } from './text-merge.ts';
import { longestCommon } from './text-merge-words.ts';

/** The pieces `from` to `to` became others, which stand in the new text as `insert`. */
export interface Change {
  from: number;
  to: number;
  insert: string[];
  /** Where `insert` begins in the new text. */
  at: number;
}

export function changesOf(from: Pieces, now: Pieces, kept?: readonly KeptLetters[]): Change[] | null {
  const old = from.list;
  const known = withoutOtherLines(old, now.list, '');
  const next = withoutOtherLines(now.list, old, NEW);
  const shorter = kept ? 0 : Math.min(old.length, next.length);
  let start = 0;
  while (start < shorter && known[start] === next[start]) start++;
  let tail = 0;
  while (tail < shorter - start && known.at(-1 - tail) === next.at(-1 - tail)) tail++;
  const [oldEnd, nextEnd] = [old.length - tail, next.length - tail];
  if (oldEnd - start > MOST_PIECES || nextEnd - start > MOST_PIECES) return null;
  const pairs = kept
    ? pairsBetween(known, next, knownPieces(from, now, kept))
    : samePieces(known.slice(start, oldEnd), next.slice(start, nextEnd));
  if (!pairs) return null;
  const changes: Change[] = [];
  let [i, j] = [start, start];
  for (const [x, y] of [...pairs, [oldEnd - start, nextEnd - start] as const]) {
    const [oldAt, nextAt] = [x + start, y + start];
    if (oldAt > i || nextAt > j) {
      const change = { from: i, to: oldAt, insert: now.list.slice(j, nextAt), at: now.starts[j]! };
      changes.push(asWholeElement(old, change, changes.at(-1)?.to ?? 0));
    }
    [i, j] = [oldAt + 1, nextAt + 1];
  }
  return together(changes, old, now.list, now.starts);
}

/** An empty line that is gone has left nothing: what holds another one open is no part of it. Nor is a new one what is left of another. */
function withoutOtherLines(old: string[], next: string[], mark: string): string[] {
  let there: Set<string> | null = null;
  const gone = old.flatMap((piece, at) => {
    const isLine = piece.startsWith('<br') && LINE_END.test(old[at + 1] ?? '');
    const id = isLine ? ID_MARK.exec(old[at - 1] ?? '')?.[0] : undefined;
    if (!id) return [];
    there ??= new Set(next.join('').match(ID_IN_TAG));
    return there.has(id) ? [] : [at - 1, at, at + 1];
  });
  if (!gone.length) return old;
  const known = [...old];
  for (const at of gone) known[at] = mark;
  return known;
}

/**
 * Others may have left nothing but the `word` that is being written, and it can stand in their text for any that begins alike.
 * It is the same as long as that leaves no less of the others.
 */
export function changesBeside(from: Pieces, now: Pieces, word: number): Change[] | null {
  const changes = changesOf(from, now);
  const written = from.list[word] ?? '';
  const place = now.list.indexOf(written);
  const isGone = changes?.some((change) => change.from <= word && word < change.to);
  if (!changes || !isGone || !WORD.test(written) || place < 0 || now.list.includes(written, place + 1))
    return changes;
  const before = changesOf(part(from, 0, word), part(now, 0, place));
  const after = changesOf(part(from, word), part(now, place));
  if (!before || !after) return changes;
  const behind = after.map((change) => ({ ...change, from: change.from + word, to: change.to + word }));
  const newIn = (some: Change[]) => some.reduce((sum, { insert }) => sum + insert.length, 0);
  return newIn([...before, ...behind]) <= newIn(changes) ? [...before, ...behind] : changes;
}

function part({ list, starts }: Pieces, from: number, to = list.length): Pieces {
  return { list: list.slice(from, to), starts: starts.slice(from, to + 1) };
}

/** The pieces of which all letters are still there. */
function knownPieces(from: Pieces, now: Pieces, kept: readonly KeptLetters[]): [number, number][] {
  const places = new Map(now.starts.map((start, place) => [start, place]));
  const pairs: [number, number][] = [];
  let run = 0;
  for (const [at, piece] of from.list.entries()) {
    const start = from.starts[at]!;
    while (run < kept.length && kept[run]!.was + kept[run]!.length <= start) run++;
    const { was, is, length } = kept[run] ?? { was: Infinity, is: 0, length: 0 };
    const place = start < was || start + piece.length > was + length ? undefined : places.get(start - was + is);
    if (place !== undefined && now.list[place] === piece) pairs.push([at, place]);
  }
  return pairs;
}

/** These, and whole words that read the same between them: somebody may have put them back. */
function pairsBetween(old: string[], next: string[], known: readonly [number, number][]) {
  const pairs: [number, number][] = [];
  let [i, j] = [0, 0];
  for (const [at, place] of [...known, [old.length, next.length] as const]) {
    const between = i < at && j < place ? samePieces(old.slice(i, at), next.slice(j, place)) : [];
    if (!between) return null;
    for (const [x, y] of between)
      if (wordAround(old, x + i) === wordAround(next, y + j)) pairs.push([x + i, y + j]);
    if (at < old.length) pairs.push([at, place]);
    [i, j] = [at + 1, place + 1];
  }
  return pairs;
}

/** Words are cut where another one is a part of them. */
function wordAround(list: string[], at: number): string {
  if (!WORD.test(list[at]!)) return '';
  let [from, to] = [at, at + 1];
  while (WORD.test(list[from - 1] ?? '')) from--;
  while (WORD.test(list[to] ?? '')) to++;
  return list.slice(from, to).join('');
}

/** The places of what both have. An element is the same as the one with its id, though others say the same. */
function samePieces(old: string[], next: string[]): [number, number][] | null {
  const idOf = (piece: string) => ID.exec(piece)?.[1];
  const places = new Map<string | undefined, number>();
  for (const [place, piece] of next.entries()) if (idOf(piece)) places.set(idOf(piece), place);
  const pairs: [number, number][] = [];
  let [i, j] = [0, 0];
  const compareUpTo = (at: number, place: number) => {
    const between = commonPieces(old.slice(i, at), next.slice(j, place));
    for (const [x, y] of between ?? []) pairs.push([x + i, y + j]);
    [i, j] = [at, place];
    return between !== null;
  };
  for (const [at, piece] of old.entries()) {
    const place = places.get(idOf(piece));
    if (place === undefined) continue;
    // They stand in another order.
    if (place < j) return commonPieces(old, next);
    if (!compareUpTo(at, place)) return null;
  }
  return compareUpTo(old.length, next.length) ? pairs : null;
}

/** Space is the same only where it stands between the same words or tags. By itself it would tie one paragraph to another. */
function commonPieces(old: string[], next: string[]): [number, number][] | null {
  const placesIn = (list: string[]) => list.flatMap((piece, at) => (isSpace(piece) ? [] : [at]));
  const [here, there] = [placesIn(old), placesIn(next)];
  const said = longestCommon(
    here.map((at) => old[at]!),
    there.map((at) => next[at]!),
  );
  if (!said) return null;
  const pairs: [number, number][] = [];
  let [i, j] = [0, 0];
  const ends = [...said.map(([x, y]) => [here[x]!, there[y]!] as const), [old.length, next.length] as const];
  for (const [at, place] of ends) {
    const between = i < at && j < place ? longestCommon(old.slice(i, at), next.slice(j, place)) : [];
    if (!between) return null;
    for (const [x, y] of between) pairs.push([x + i, y + j]);
    if (at < old.length) pairs.push([at, place]);
    [i, j] = [at + 1, place + 1];
  }
  return pairs;
}

const ID = new RegExp(`^<[^>]* ${ELEMENT_ID_ATTR}="([^"]*)"`);

/** Stands in the place of what is new, and is nowhere else. */
const NEW = '\0';

const LINE_END = /^<\/(?:p|li|h[1-6])>/;
const ID_MARK = new RegExp(`(?<=^<(?:p|li|h[1-6])\\b[^>]*) ${ELEMENT_ID_ATTR}="[^"]*"`);

/**
 * "noone is" became "no one is": the space may be found again behind "one", and two changes made of one. Where it can be
 * read as words that only came or only went, it is.
 */
function together(changes: Change[], old: string[], next: string[], starts: number[]): Change[] {
  const done: Change[] = [];
  for (const change of changes) {
    const last = done.at(-1);
    const between = last ? old.slice(last.to, change.from) : [];
    if (last && between.every((piece) => /^\s$/.test(piece))) {
      const first = starts.indexOf(last.at);
      const insert = next.slice(first, first + last.insert.length + between.length + change.insert.length);
      const edit = computeMinimalEdit(old.slice(last.from, change.to).join(''), insert.join(''));
      if (edit && (!edit.deleteCount || !edit.insert)) {
        done[done.length - 1] = { from: last.from, to: change.to, insert, at: last.at };
        continue;
      }
    }
    done.push(change);
  }
  return done;
}

/**
 * "<p>a</p><p>b</p>" without its end can be read as having lost "</p><p>b" and as having lost "<p>b</p>". Whole elements
 * are meant, where there are any.
 */
function asWholeElement(old: string[], change: Change, floor: number): Change {
  const isRemoval = change.insert.length === 0;
  if (!isRemoval && change.from !== change.to) return change;
  const moved = isRemoval ? old.slice(change.from, change.to) : [...change.insert];
  if (!moved.some((piece) => piece.startsWith('<')) || isBalanced(moved)) return change;
  let { from, at } = change;
  const length = change.to - change.from;
  const end = () => (isRemoval ? from + length : from);
  const result = () => ({ from, to: end(), insert: isRemoval ? [] : moved, at });
  for (let steps = 0; steps < moved.length && old[end()] === moved[0]; steps++) {
    at += moved[0]!.length;
    moved.push(moved.shift()!);
    from++;
    if (isBalanced(moved)) return result();
  }
  for (let steps = 0; steps < 2 * moved.length && from > floor && old[from - 1] === moved.at(-1); steps++) {
    at -= moved.at(-1)!.length;
    moved.unshift(moved.pop()!);
    from--;
    if (isBalanced(moved)) return result();
  }
  return change;
}

function isBalanced(pieces: string[]): boolean {
  let depth = 0;
  for (const piece of pieces) {
    depth += depthOf(piece);
    if (depth < 0) return false;
  }
  return depth === 0;
}
