/**
 * Puts two people's changes of one piece of markup together, letter by letter: what either took away is gone, and what
 * either wrote stands once, where it was written. Where one joins two paragraphs, the other's words move along with
 * them; what one has deleted as a whole stays as long as the other wrote in it.
 */
import { ELEMENT_ID_ATTR } from '../page/element-id.ts';
import { VOID_ELEMENTS } from '../page/markup-tags.ts';
import { ID_IN_TAG, mendBlocks } from '../page/mend-blocks.ts';
import type { KeptLetters } from './kept-letters.ts';
import { areWordsApart, runTogether } from './run-together.ts';
import { computeMinimalEdit, type TextSplice } from './text-merge.ts';
import { longestCommon } from './text-merge-words.ts';

export interface MergedMarkup {
  html: string;
  /** Where the caret is now. */
  caret: number;
}

/**
 * `base` is what both started from. `caret` is a place in `mine`, or -1; while `isWriting`, what holds it counts as written
 * in. `kept` are the letters of `base` that stand in `theirs`, when that is known: "s" and "s s" don't tell which is new. Null when
 * the changes don't fit together, or when comparing them would take too long.
 */
export function mergeMarkup(
  base: string,
  mine: string,
  theirs: string,
  caret = -1,
  isWriting = false,
  kept?: readonly KeptLetters[],
): MergedMarkup | null {
  return merge(base, mine, theirs, { caret, isWriting, onlyTags: false, letters: kept });
}

/**
 * What stands there `now`, without what I wrote when I made `written` of `before`. Of an element that I made, as much stays
 * as holds what others have written in it since. Null as above, and when others have changed the very words.
 */
export function takeBack(written: string, before: string, now: string): string | null {
  return merge(written, before, now, { caret: -1, isWriting: false, onlyTags: true })?.html ?? null;
}

/** The words and tags of both texts, in the order of both. Null when comparing them would take too long. */
export function commonMarkup(one: string, other: string): string | null {
  const parts = partsOfWords(one, other);
  const [mine, theirs] = [piecesOf(one, parts).list, piecesOf(other, parts).list];
  if (mine.length > MOST_PIECES || theirs.length > MOST_PIECES) return null;
  const placesIn = (list: string[]) => list.flatMap((piece, at) => (isSpace(piece) ? [] : [at]));
  const [here, there] = [placesIn(mine), placesIn(theirs)];
  const [told, toldThere] = [withStarts(mine), withStarts(theirs)];
  const pairs = longestCommon(
    here.map((at) => told[at]!),
    there.map((at) => toldThere[at]!),
  );
  let common = '';
  let [i, j] = [0, 0];
  for (const [x, y] of pairs ?? []) {
    const [at, otherAt] = [here[x]!, there[y]!];
    const gaps = [mine.slice(i, at), theirs.slice(j, otherAt)] as const;
    common += wordBegun(...gaps);
    // Between new words of both, each keeps its own space.
    if (gaps.every((gap) => gap.some(isSpace)) && gaps.some((gap) => gap.every(isSpace)))
      common += gaps[0]!.find(isSpace)!;
    common += mine[at]!;
    [i, j] = [at + 1, otherAt + 1];
  }
  return pairs && common;
}

/** One has seen less of a word than the other: both know that much of it. Empty where they have different words. */
function wordBegun(one: readonly string[], other: readonly string[]): string {
  const [words, others] = [one, other].map((gap) => gap.filter((piece) => !isSpace(piece))) as [
    string[],
    string[],
  ];
  const isOneEach = [words, others].every(([word, ...more]) => word && WORD.test(word) && !more.length);
  const edit = isOneEach ? computeMinimalEdit(words[0]!, others[0]!) : null;
  if (!edit || (edit.deleteCount && edit.insert) || words[0]!.length < 2 || others[0]!.length < 2) return '';
  return (edit.insert ? one : other).join('');
}

/** An end tag is the same as another one only if their elements begin alike. */
function withStarts(list: readonly string[]): string[] {
  const open: string[] = [];
  return list.map((piece) => {
    const depth = depthOf(piece);
    if (depth > 0) open.push(piece);
    return depth < 0 ? piece + (open.pop() ?? '') : piece;
  });
}

function isSpace(piece: string): boolean {
  return /^(?:\s|&nbsp;)/.test(piece);
}

function merge(
  base: string,
  mine: string,
  theirs: string,
  {
    caret,
    isWriting,
    onlyTags,
    letters,
  }: {
    caret: number;
    isWriting: boolean;
    onlyTags: boolean;
    letters?: readonly KeptLetters[] | undefined;
  },
): MergedMarkup | null {
  const parts = partsOfWords(base, mine, theirs);
  const pattern = onlyTags ? PIECE : PIECE_OR_GAP;
  let from = piecesOf(base, parts, pattern);
  let toMine = changesOf(from, piecesOf(mine, parts, pattern));
  if (!toMine) return null;
  const edits = (own: Change[], caret: number, apart = false) =>
    allPlaced(lettersOf(from, own, apart), base, caret);
  const original = edits(toMine, caret);
  const caretAt = isWriting && caret >= 0 ? placeBefore(caret, original) : -1;
  const word = caretAt < 1 ? -1 : from.starts.findLastIndex((start) => start < caretAt);
  let now = piecesOf(theirs, parts, pattern);
  if (word >= 0 && (isBegunBefore(from, now, word, caretAt) || hasLeftBegun(from, letters, word, caretAt))) {
    from = cutPiece(from, word, caretAt);
    toMine = changesOf(from, piecesOf(mine, parts, pattern)) ?? toMine;
  }
  let written = word;
  if (letters) {
    const places = letters.flatMap(({ was, length }) => [was, was + length]);
    const cut = cutAt(from, places, word);
    const placeOf = new Map(cut.starts.map((start, place) => [start, place]));
    const placeIn = (at: number) => placeOf.get(from.starts[at]!)!;
    toMine = toMine.map((change) => ({ ...change, from: placeIn(change.from), to: placeIn(change.to) }));
    if (word >= 0) written = placeIn(word);
    now = cutAt(
      now,
      letters.flatMap(({ is, length }) => [is, is + length]),
    );
    from = cut;
  }
  // What is taken back is looked for first, also where others' words have met with it since.
  const own = onlyTags ? toMine.find(({ from, to }) => from < to)?.from : word;
  const toTheirs = letters ? changesOf(from, now, letters) : changesBeside(from, now, own ?? -1);
  if (!toTheirs) return null;
  const elements = elementsOf(from);
  if (!elements) return null;
  const my = edits(keptWhole(from, elements, toMine, toTheirs, onlyTags), caret);
  const place = caretAt < 0 ? -1 : from.starts.findLastIndex((start) => start <= caretAt);
  const writing = place < 0 ? [] : [{ from: place, to: place, insert: ['.'], at: caret }];
  // What is only taken back brings nothing to life again.
  const kept = onlyTags ? toTheirs : keptWhole(from, elements, toTheirs, [...toMine, ...writing]);
  const others = written < 0 ? kept : keptWord(from, kept, written, caretAt - from.starts[written]!);
  const their = letters ? lettersOf(from, others) : edits(others, -1, onlyTags);
  if (onlyTags && my.some((own) => their.some((other) => isRewritten(own, other, base)))) return null;
  const composed = withoutHeldLines(compose(base, withCaret(caret, my, original), their), base, [mine, theirs]);
  const isWhole = (html: string) => {
    const pieces = piecesOf(html.replace(CARET, ''));
    const elements = elementsOf(pieces);
    return elements !== null && !elements.some((element) => holdsParagraph(pieces, element));
  };
  const html = isWhole(composed) ? composed : mended(composed);
  if (html !== composed && !isWhole(html)) return null;
  return { html: html.replace(CARET, ''), caret: caret < 0 ? -1 : placeInText(html, html.indexOf(CARET)) };
}

/** I have begun a word right in front of one that others have taken away: of both together, they have left what I had written. */
function isBegunBefore({ list, starts }: Pieces, now: Pieces, word: number, caretAt: number): boolean {
  const both = list[word] ?? '';
  const begun = both.slice(0, caretAt - starts[word]!);
  return WORD.test(both) && begun !== both && now.list.includes(begun) && !now.list.includes(both);
}

/** The same where the letters are known, and others had seen only the first ones that I had written. */
function hasLeftBegun(
  { list, starts }: Pieces,
  kept: readonly KeptLetters[] | undefined,
  word: number,
  caretAt: number,
): boolean {
  const [start, end] = [starts[word]!, starts[word + 1]!];
  const isThere = (from: number, to: number) =>
    kept!.some(({ was, length }) => was < to && from < was + length);
  return Boolean(
    kept && caretAt < end && WORD.test(list[word]!) && isThere(start, caretAt) && !isThere(caretAt, end),
  );
}

/** Its words are cut at these places, which are in their order, but for one of them. */
function cutAt({ list, starts }: Pieces, places: readonly number[], whole = -1): Pieces {
  const cut: Pieces = { list: [], starts: [] };
  let next = 0;
  for (const [at, piece] of list.entries()) {
    let start = starts[at]!;
    const end = start + piece.length;
    for (; next < places.length && places[next]! < end; next++) {
      const place = places[next]!;
      if (place <= start || at === whole || !WORD.test(piece)) continue;
      cut.list.push(piece.slice(start - end, place - end));
      cut.starts.push(start);
      start = place;
    }
    cut.list.push(piece.slice(start - end || 0));
    cut.starts.push(start);
  }
  cut.starts.push(starts.at(-1)!);
  return cut;
}

function cutPiece({ list, starts }: Pieces, piece: number, place: number): Pieces {
  const length = place - starts[piece]!;
  const both = list[piece]!;
  return {
    list: list.toSpliced(piece, 1, both.slice(0, length), both.slice(length)),
    starts: starts.toSpliced(piece + 1, 0, place),
  };
}

/** A text as its tags, character references, words and all other characters, each with the place where it begins. */
interface Pieces {
  list: string[];
  starts: number[];
}

/** The pieces `from` to `to` became others, which stand in the new text as `insert`. */
interface Change {
  from: number;
  to: number;
  insert: string[];
  /** Where `insert` begins in the new text. */
  at: number;
}

/** The same in letters of the old text. */
interface Edit {
  start: number;
  end: number;
  insert: string;
  at: number;
}

const PIECE = /<!--.*?-->|<[^>]*>|&#?\w+;|[\p{L}\p{M}\p{N}_]+|./gsu;
/** All space between two tags is one piece: blank lines and set-in ones would say more than a word. */
const PIECE_OR_GAP = new RegExp(`(?<=>)\\s+(?=<)|${PIECE.source}`, PIECE.flags);

/** More pieces than this are not compared one by one. */
const MOST_PIECES = 40_000;

/** Words are cut around these `parts`. */
function piecesOf(text: string, parts: readonly string[] = [], pattern = PIECE): Pieces {
  const pieces: Pieces = { list: [], starts: [] };
  for (const { 0: match, index } of text.matchAll(pattern)) {
    let at = index;
    for (const piece of parts.length && WORD.test(match) ? cutAround(match, parts) : [match]) {
      pieces.list.push(piece);
      pieces.starts.push(at);
      at += piece.length;
    }
  }
  pieces.starts.push(text.length);
  return pieces;
}

const WORD = /^[\p{L}\p{M}\p{N}_]+$/u;

function cutAround(word: string, parts: readonly string[]): string[] {
  const part = parts.find((one) => word.includes(one));
  if (!part || part === word) return [word];
  const at = word.indexOf(part);
  const rest = [word.slice(0, at), word.slice(at + part.length)] as const;
  const [before, after] = rest.map((side) => (side ? cutAround(side, parts) : [])) as [string[], string[]];
  return [...before, part, ...after];
}

/**
 * Two words become one when paragraphs are joined or when somebody begins to write right before a word, and one becomes
 * two: these are the words that stand whole in one text and within a word in another, the longest first.
 */
function partsOfWords(...texts: string[]): string[] {
  const words = texts.map((text) => new Set(text.replace(/<[^>]*>|&#?\w+;/g, ' ').match(WORDS)));
  const all = new Set(words.flatMap((some) => [...some]));
  const differing = [...all].filter((word) => !words.every((some) => some.has(word)));
  if (differing.length > MOST_DIFFERING) return [];
  const inOthers = differing.filter(
    (part) => part.length > 1 && differing.some((word) => word !== part && word.includes(part)),
  );
  // Both have joined the same two: what stood apart before is cut there for all.
  const parts = inOthers.filter((part) => !isMadeOf(part, inOthers));
  const shared = differing.flatMap((word) => sharedParts(word, parts));
  const apart = parts.filter((part) => !shared.some((one) => part.includes(one)));
  return [...apart, ...shared].sort((a, b) => b.length - a.length);
}

/** Whether it is several of them, one behind the other. */
function isMadeOf(word: string, parts: readonly string[]): boolean {
  const ends = new Set([0]);
  // Grows as it is gone through. Each place once: there are very many ways to cut a line of underscores.
  for (const end of ends)
    for (const part of parts) if (part !== word && word.startsWith(part, end)) ends.add(end + part.length);
  return ends.has(word.length);
}

/** Three words in one: of "onetwo" and "twothree", "onetwothree" holds neither whole beside the other, but "two" between them. */
function sharedParts(word: string, parts: readonly string[]): string[] {
  const inside = parts.filter((part) => part !== word && word.includes(part));
  return inside.flatMap((one) => {
    const [start, end] = [word.indexOf(one), word.indexOf(one) + one.length];
    return inside
      .map((other) => ({ from: word.indexOf(other, start + 1), length: other.length }))
      .filter(({ from, length }) => from > start && from < end - 1 && from + length > end)
      .map(({ from }) => word.slice(from, end));
  });
}

const WORDS = /[\p{L}\p{M}\p{N}_]+/gu;
const MOST_DIFFERING = 100;

function changesOf(from: Pieces, now: Pieces, kept?: readonly KeptLetters[]): Change[] | null {
  const [old, next] = [from.list, now.list];
  const known = withoutGoneLines(old, next);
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
      const change = { from: i, to: oldAt, insert: next.slice(j, nextAt), at: now.starts[j]! };
      changes.push(asWholeElement(old, change, changes.at(-1)?.to ?? 0));
    }
    [i, j] = [oldAt + 1, nextAt + 1];
  }
  return together(changes, old, next, now.starts);
}

/** An empty line that is gone has left nothing: what holds another one open is no part of it. */
function withoutGoneLines(old: string[], next: string[]): string[] {
  let there: Set<string> | null = null;
  const gone = old.flatMap((piece, at) => {
    const isLine = piece.startsWith('<br') && old[at + 1] === '</p>';
    const mark = isLine ? ID_MARK.exec(old[at - 1] ?? '')?.[0] : undefined;
    if (!mark) return [];
    there ??= new Set(next.join('').match(ID_IN_TAG));
    return there.has(mark) ? [] : [at - 1, at, at + 1];
  });
  if (!gone.length) return old;
  const known = [...old];
  for (const at of gone) known[at] = '';
  return known;
}

/**
 * Others may have left nothing but the `word` that is being written, and it can stand in their text for any that begins alike.
 * It is the same as long as that leaves no less of the others.
 */
function changesBeside(from: Pieces, now: Pieces, word: number): Change[] | null {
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

/** These, and what reads the same between them: somebody may have put it back. */
function pairsBetween(old: string[], next: string[], known: readonly [number, number][]) {
  const pairs: [number, number][] = [];
  let [i, j] = [0, 0];
  for (const [at, place] of [...known, [old.length, next.length] as const]) {
    const between = i < at && j < place ? samePieces(old.slice(i, at), next.slice(j, place)) : [];
    if (!between) return null;
    for (const [x, y] of between) pairs.push([x + i, y + j]);
    if (at < old.length) pairs.push([at, place]);
    [i, j] = [at + 1, place + 1];
  }
  return pairs;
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
const ID_MARK = new RegExp(`(?<=^<p\\b[^>]*) ${ELEMENT_ID_ATTR}="[^"]*"`);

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

function depthOf(piece: string): number {
  if (piece.startsWith('</')) return -1;
  const name = /^<([a-z][^\s/>]*)/i.exec(piece)?.[1];
  return name && !VOID_ELEMENTS.has(name.toLowerCase()) ? 1 : 0;
}

/** The first and last piece of each element; null when a tag has no partner. */
function elementsOf({ list }: Pieces): [from: number, to: number][] | null {
  const open: number[] = [];
  const elements: [number, number][] = [];
  for (const [at, piece] of list.entries()) {
    const depth = depthOf(piece);
    if (depth > 0) open.push(at);
    if (depth >= 0) continue;
    const name = piece.slice(2, -1).trim().toLowerCase();
    const begins = (start: number | undefined) =>
      start !== undefined && new RegExp(`^<${name}[\\s/>]`, 'i').test(list[start]!);
    while (open.length && !begins(open.at(-1)) && endsByItself(list[open.at(-1)!]!)) open.pop();
    if (!begins(open.at(-1))) return null;
    elements.push([open.pop()!, at]);
  }
  return open.every((start) => endsByItself(list[start]!)) ? elements.reverse() : null;
}

/**
 * Of a paragraph in another one browsers make two, and leave the words behind it without any: somebody has parted a paragraph at the
 * very break that somebody else takes away.
 */
function holdsParagraph({ list }: Pieces, [first, last]: [from: number, to: number]): boolean {
  return endsByItself(list[first]!) && list.slice(first + 1, last).some(endsByItself);
}

/** A paragraph needs no end tag. */
function endsByItself(tag: string): boolean {
  return /^<p[\s>]/i.test(tag);
}

function isRewritten(own: Edit, other: Edit, base: string): boolean {
  // What only holds a line open is nobody's word.
  const removed = base.slice(other.start, other.end).replace(/\s|&nbsp;|<br[^>]*>/g, '');
  return removed !== '' && other.insert !== '' && other.start < own.end && own.start < other.end;
}

/** One side's changes without the removal of elements in which the other has written. */
function keptWhole(
  from: Pieces,
  elements: [number, number][],
  own: Change[],
  others: Change[],
  onlyTags = false,
): Change[] {
  const isGone = (at: number) => own.some((change) => change.from <= at && at < change.to);
  let changes = own;
  for (const [first, last] of elements) {
    const writes = others.some(
      ({ from: at, to, insert }) => first < at && to <= last && insert.some((piece) => /\S/.test(piece)),
    );
    if (!writes || !isGone(first) || !isGone(last)) continue;
    const isWords = (piece: string) => !piece.startsWith('<') && /\S/.test(piece);
    // Words that are still there have only moved into the paragraph before.
    if (from.list.slice(first, last).some((piece, at) => isWords(piece) && !isGone(first + at))) continue;
    // Of a tab, only that comes back in which the other wrote.
    const isOnlyAround = onlyTags || HOLDER.test(from.list[first]!);
    changes = isOnlyAround ? spared(spared(changes, first, first), last, last) : spared(changes, first, last);
  }
  return changes;
}

const HOLDER = /^<(?:article|body|div|main|ol|section|ul)[\s>]/i;

/** The changes without the removal of these pieces. */
function spared(changes: Change[], first: number, last: number): Change[] {
  return changes.flatMap((change) => {
    if (change.to <= first || change.from > last) return [change];
    const start = Math.min(change.from, first);
    const parts = [
      { ...change, from: start, to: first },
      { ...change, from: last + 1, to: change.to, insert: [] },
    ];
    return parts.filter(({ from, to, insert }) => from < to || insert.length);
  });
}

/** The word that is just being written stays, also when others have deleted the part of it that they saw. */
function keptWord({ list }: Pieces, changes: Change[], word: number, caret: number): Change[] {
  const letters = list[word] ?? '';
  const hasMoved = (part: string, from: Change) =>
    changes.some((change) => change !== from && change.insert.includes(part));
  if (!/^[\p{L}\p{M}\p{N}_]+$/u.test(letters)) return changes;
  return changes.flatMap((change) => {
    const isElsewhere = change.from > word || change.to <= word;
    // What they wrote themselves is another matter, and so is a paragraph that they split in the middle of the word.
    const left = change.insert.join('');
    // Nor have they touched it when only another word is gone, in front of which it was begun.
    const isBegun = left !== '' && left === letters.slice(0, caret);
    const isElse = isBegun || !letters.includes(left) || hasMoved(letters.replace(left, ''), change);
    if (isElsewhere || isElse) return [change];
    const [from, to] = withSpaceAround(list, change, word);
    return [
      { ...change, to: from, insert: [] },
      { ...change, from: to, insert: [] },
    ].filter(({ from, to }) => from < to);
  });
}

/** The word's pieces, with the space that keeps it apart from what is left on both sides of the change. */
function withSpaceAround(list: string[], { from, to }: Change, word: number): [from: number, to: number] {
  const isOpen = (piece = '<') => !isSpace(piece) && !piece.startsWith('<');
  const isApart = word > from && isSpace(list[word - 1]!) && isOpen(list[from - 1]);
  const isBefore = word + 1 < to && isSpace(list[word + 1]!) && WORD.test(list[to] ?? '');
  return [isApart ? word - 1 : word, isBefore ? word + 2 : word + 1];
}

/**
 * Within a word, only the letters that differ are changed. Where whole words must be told `apart`, one that has hardly any letter of
 * those before it is another one.
 */
function lettersOf({ list, starts }: Pieces, changes: Change[], apart = false): Edit[] {
  return changes.flatMap(({ from, to, insert, at }) => {
    const [old, now] = [list.slice(from, to).join(''), insert.join('')];
    // Only cut elsewhere.
    if (old === now) return [];
    const whole = { start: starts[from]!, end: starts[to]!, insert: now, at };
    const kept = placeOfKept(old, now);
    if (kept > 0) {
      const end = whole.start + kept;
      return [
        { ...whole, end, insert: '' },
        { ...whole, start: end + now.length, insert: '', at: at + now.length },
      ];
    }
    const edit = old && now ? computeMinimalEdit(old, now) : null;
    const isOther = apart && edit !== null && edit.deleteCount > 0 && isAnotherWord(now, edit);
    const isCut = (text: string, place: number) => /<[^>]*$|&#?\w*$/.test(text.slice(0, place));
    if (!edit || isOther || isCut(old, edit.index) || isCut(old, edit.index + edit.deleteCount)) return whole;
    if (isCut(now, edit.index + edit.insert.length)) return whole;
    const start = whole.start + edit.index;
    return { start, end: start + edit.deleteCount, insert: edit.insert, at: at + edit.index };
  });
}

/** Hardly any letter of the first word, or of the last one, has stood there before. */
function isAnotherWord(now: string, { index, insert }: TextSplice): boolean {
  const [[first], [last]] = [/^[\p{L}\p{M}\p{N}_]*/u.exec(now)!, /[\p{L}\p{M}\p{N}_]*$/u.exec(now)!] as const;
  const end = now.length - index - insert.length;
  return (index > 0 && index * 2 < first.length) || (end > 0 && end * 2 < last.length);
}

/** " cat and dog" became "c": of all that is gone, the beginning of a word is left. Otherwise it isn't found, and answers -1. */
function placeOfKept(old: string, now: string): number {
  if (!WORD.test(now)) return -1;
  const place = old.indexOf(now);
  const isCertain = place >= 0 && place === old.lastIndexOf(now) && !WORD.test(old[place - 1] ?? ' ');
  return isCertain && !/<[^>]*$|&#?\w*$/.test(old.slice(0, place)) ? place : -1;
}

/** Each between its neighbours: what one takes away is no place for another. */
function allPlaced(edits: Edit[], base: string, caret: number): Edit[] {
  const done: Edit[] = [];
  for (const [at, edit] of edits.entries()) {
    const within = { from: done.at(-1)?.end ?? 0, to: edits[at + 1]?.start ?? base.length };
    done.push(placed(edit, base, caret, within));
  }
  return done;
}

/**
 * "say. so" became "say. no. so": " no." may be new, ". no", or "no. ". What was typed last ends at the caret; else the
 * place is meant at which the fewest words are cut.
 */
function placed(edit: Edit, base: string, caret: number, within: { from: number; to: number }): Edit {
  if (edit.start !== edit.end) return edit.insert ? edit : placedRemoval(edit, base, within);
  if (!edit.insert) return edit;
  let best = edit;
  let bestCuts = cutsOf(edit, base, caret);
  const tryFrom = (step: (from: Edit) => Edit | null) => {
    let now = step(edit);
    for (let steps = 1; now && steps <= Math.max(edit.insert.length, LONGEST_ALIKE); steps++) {
      const cuts = cutsOf(now, base, caret);
      if (cuts < bestCuts) [best, bestCuts] = [now, cuts];
      now = step(now);
    }
  };
  tryFrom(({ start, insert, at }) => {
    const letter = insert.at(-1)!;
    if (start <= within.from || base[start - 1] !== letter || /[<>&;]/.test(letter)) return null;
    return { start: start - 1, end: start - 1, insert: letter + insert.slice(0, -1), at: at - 1 };
  });
  tryFrom(({ start, insert, at }) => {
    const letter = insert[0]!;
    if (start >= within.to || base[start] !== letter || /[<>&;]/.test(letter)) return null;
    return { start: start + 1, end: start + 1, insert: insert.slice(1) + letter, at: at + 1 };
  });
  return best;
}

/** "bbay" became "bay": the first letter went or the second. Likewise, the fewest words are cut. */
function placedRemoval(edit: Edit, base: string, within: { from: number; to: number }): Edit {
  const cuts = ({ start, end }: Edit) =>
    Number(cutsWord(lastOf(base, start), firstOf(base, start))) +
    Number(cutsWord(lastOf(base, end), firstOf(base, end)));
  const moved = ({ start, end, at }: Edit, by: number) => ({
    start: start + by,
    end: end + by,
    insert: '',
    at: at + by,
  });
  const isSame = (one: number, other: number) => base[one] === base[other] && !/[<>&;]/.test(base[one]!);
  let best = edit;
  let now = edit;
  while (now.start > within.from && isSame(now.start - 1, now.end - 1)) {
    now = moved(now, -1);
    if (cuts(now) < cuts(best)) best = now;
  }
  now = edit;
  while (now.end < within.to && isSame(now.start, now.end)) {
    now = moved(now, 1);
    if (cuts(now) < cuts(best)) best = now;
  }
  return best;
}

/** Of "so so so", somebody may have written any. */
const LONGEST_ALIKE = 100;

function cutsWord(before = ' ', after = ' '): boolean {
  return !/[\s<>]/.test(before + after);
}

function cutsOf({ start, insert, at }: Edit, base: string, caret: number): number {
  const end = at + insert.length;
  if (end === caret) return -1;
  const cuts =
    Number(cutsWord(lastOf(base, start), firstOf(insert))) +
    Number(cutsWord(lastOf(insert), firstOf(base, start)));
  // A space can have been put behind it.
  return at < caret && caret < end ? cuts - 0.5 : cuts;
}

/** The character in front of a place. A space that doesn't break is as good as any. */
function lastOf(text: string, end = text.length): string | undefined {
  return text.endsWith('&nbsp;', end) ? ' ' : text[end - 1];
}

function firstOf(text: string, start = 0): string | undefined {
  return text.startsWith('&nbsp;', start) ? ' ' : text[start];
}

/**
 * What I wrote stands before what the others wrote in the same place: it follows what I wrote it behind. Words that both have
 * begun there stay apart.
 */
function compose(base: string, my: Edit[], their: Edit[]): string {
  const all = [...my, ...their];
  const places = [...new Set([0, base.length, ...all.flatMap(({ start, end }) => [start, end])])];
  places.sort((a, b) => a - b);
  const writtenAt = (edits: Edit[], place: number) =>
    edits
      .filter(({ start }) => start === place)
      .map(({ insert }) => insert)
      .join('');
  let html = '';
  for (const [index, place] of places.entries()) {
    const [mine, theirs] = [writtenAt(my, place), writtenAt(their, place)];
    const written = mine.replace(CARET, '');
    // Two people may begin with the same letter, and whoever is still writing goes on behind their own.
    const isBegun = BEGUN_WORD.test(mine);
    const areOne = runTogether(written, theirs) && areWordsApart(html, written);
    // Whoever goes on in a word does so in front of a break that is made behind it.
    const goesOn = written.startsWith('<') && /^\p{L}|^\p{N}/u.test(theirs) && LETTER_AT_END.test(html);
    if (goesOn) html += theirs + mine;
    else if (theirs === written && !isBegun) html += mine;
    else html += mine + (areOne ? ' ' : '') + theirs;
    if (!all.some(({ start, end }) => start <= place && place < end))
      html += base.slice(place, places[index + 1]);
  }
  return html;
}

/** One has emptied a line, and a break holds it open. With the other's words it needs none, and they would begin in a second line. */
function withoutHeldLines(html: string, base: string, sides: readonly string[]): string {
  return html.replace(HELD_LINE, (line, start: string, tag: string, caret: string) => {
    const held = `${start}${tag}`;
    const isHeld = (side: string) => (start ? side.includes(`${held}</`) : side === held);
    return isHeld(base) || !sides.some(isHeld) ? line : start + caret;
  });
}

/** Stands for the caret while the texts are put together. */
const CARET = '\u0091';
const HELD_LINE = new RegExp(
  `(^|<(?:p|h[1-6]|li|blockquote)(?:\\s[^<>]*)?>)(<br(?:\\s[^<>]*)?>)(${CARET}?)(?=[^<>${CARET}])`,
  'gi',
);
const BEGUN_WORD = new RegExp(`^(?:\\s|&nbsp;)*[\\p{L}\\p{M}\\p{N}_]+${CARET}(?:\\s|&nbsp;)*$`, 'u');
const LETTER_AT_END = /[\p{L}\p{N}]$/u;

/** The caret follows the letter that it stands behind. */
function withCaret(caret: number, edits: Edit[], original: Edit[]): Edit[] {
  if (caret < 0) return edits;
  const around = edits.findIndex(({ insert, at }) => at < caret && caret <= at + insert.length);
  if (around >= 0) {
    const { insert, at } = edits[around]!;
    const marked = insert.slice(0, caret - at) + CARET + insert.slice(caret - at);
    return edits.with(around, { ...edits[around]!, insert: marked });
  }
  const place = placeBefore(caret, original);
  const next = edits.findIndex(({ start }) => start > place);
  return edits.toSpliced(next < 0 ? edits.length : next, 0, {
    start: place,
    end: place,
    insert: CARET,
    at: caret,
  });
}

/** Where the caret was in the old text. */
function placeBefore(caret: number, edits: Edit[]): number {
  const around = edits.find(({ insert, at }) => at < caret && caret < at + insert.length);
  if (around) return around.start;
  const before = edits.findLast(({ insert, at }) => at + insert.length <= caret);
  return before ? before.end + caret - before.at - before.insert.length : caret;
}

/** Both have changed the tags between two paragraphs. */
function mended(html: string): string {
  const whole = mendBlocks(html).reduce(
    (text, { index, deleteCount, insert }) => text.slice(0, index) + insert + text.slice(index + deleteCount),
    html,
  );
  return whole.replace(PARAGRAPH_WITHOUT_END, '$&</p>');
}

const PARAGRAPH_WITHOUT_END = /<p(?=[\s>])(?:(?!<\/?p[\s>]).)*(?=<p[\s>])/gs;

/** Between two paragraphs nothing can be written: the place at the end of the one before is meant. */
function placeInText(html: string, caret: number): number {
  let at = caret;
  while (at >= 0) {
    const before = html.slice(0, at);
    const end = /<\/(?:p|h[1-6]|li|blockquote|pre|td|th|ul|ol|div|section|figure)>\s*$/i.exec(before);
    if (!end) return at;
    at = end.index;
  }
  return at;
}
