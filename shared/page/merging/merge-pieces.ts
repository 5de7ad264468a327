// Brings the changes of two versions together where they stand. The texts are compared block by block, and where both changed the same
// blocks, word by word. Element ids count in the comparison only where all three have them, for a file from outside may have none; the
// result keeps those of `mine`. Nor does what a formula shows, which nobody has written: the page's frame works it out again.
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { mendBlocks } from '#shared/page/mend-blocks.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';
import { type ChangedRegion, growth, takeRegion } from '#shared/text/changed-regions.ts';
import type { TakeBack } from '#shared/text/markup-merge.ts';
import { goesOn } from '#shared/text/text-merge.ts';
import { changedPieces, type PieceChange } from '#shared/text/text-pieces.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import type { Texts } from './both.ts';
import { BLOCKS, differingBlocks } from './differing-blocks.ts';

interface Versions {
  base: string;
  mine: string;
  theirs: string;
}

/**
 * What stands where both changed the same words: nothing at all, or those of `theirs`, and with `takeBack` beside them what `mine` has
 * written among those of `base`: `theirs` is how it was before these. Few pages need that function, so whoever does brings it.
 */
export type Otherwise = 'null' | 'theirs' | TakeBack;

export function mergePieces(all: Texts, otherwise: Otherwise): string | null {
  const [from, tail] = differingBlocks(all);
  const [base, mine, theirs] = all.map((text) => text.slice(from, text.length - tail)) as Texts;
  const texts = { base, mine, theirs };
  const merged = merge(texts, blockByBlock(idsOfAll(texts)), otherwise);
  return merged === null ? null : all[0].slice(0, from) + merged + all[0].slice(all[0].length - tail);
}

/** How the texts are cut and compared, and what is tried where both sides changed the same pieces. */
interface Grain {
  cut(markup: string): string[];
  compared(piece: string): string;
  /** Changes that only touch are one, so that no word ends up outside the block that it was written in. */
  touchingIsShared(oldPieces: string): boolean;
  finer: Grain | null;
  cutsTags?: true;
  holdsBlocks?: true;
}

/** Before each block, and before the end of a block that holds blocks, of which the last can be a picture. */
const BLOCK_BEGINS = new RegExp(
  `(?=<(?:${BLOCKS})\\b)|(?=</(?:${BLOCKS})\\b)(?<=(?:</(?:${BLOCKS})\\s*|<(?:img|hr)\\b[^<>]*)>\\s*)`,
  'i',
);

const TAGS_AND_WORDS = /<[/!a-z][^<>]*>|\s+|[^\s<>]*>|<?[^\s<>]+|</gi;
const wordsOf = (markup: string): string[] => markup.match(TAGS_AND_WORDS) ?? [];

/** `known` are the ids that count. */
function blockByBlock(known: ReadonlySet<string>): Grain {
  const withKnownIds = (markup: string) => markup.replace(IDS, (id) => (known.has(id) ? id : ''));
  /** For two who have changed one tag, or a tag and the word behind it. */
  const withPartsOfTags: Grain = {
    cut: (markup) => wordsOf(markup).flatMap((piece) => piece.split(/(?<=\S)(?=\s)/)),
    compared: withKnownIds,
    touchingIsShared: (oldPieces) => oldPieces.includes('<'),
    finer: null,
    cutsTags: true,
  };
  const wordByWord: Grain = {
    ...withPartsOfTags,
    // Tags, words, and the space between them. What is put beside a space must not get into a tag.
    cut: wordsOf,
    finer: withPartsOfTags,
    cutsTags: undefined,
  };
  return {
    cut: (markup) => (markup === '' ? [] : markup.split(BLOCK_BEGINS)),
    compared: (block) => withoutResult(withKnownIds(block)).trim(),
    touchingIsShared: () => false,
    finer: wordByWord,
    holdsBlocks: true,
  };
}

const IDS = new RegExp(`(?<!\\s)\\s+(?:${ELEMENT_ID_ATTRS.join('|')})\\s*=\\s*(?:"[^"]*"|'[^']*')`, 'g');

function merge(texts: Versions, grain: Grain, otherwise: Otherwise): string | null {
  const base = piecesOf(texts.base, grain);
  const mine = piecesOf(texts.mine, grain);
  const theirs = piecesOf(texts.theirs, grain);
  const changes = {
    mine: wholeChanges(base, mine),
    theirs: wholeChanges(base, theirs),
  };
  let merged = '';
  let at = 0;
  let myAt = 0;
  let theirAt = 0;
  while (changes.mine.length > 0 || changes.theirs.length > 0) {
    const region = takeRegion(changes, (from, to) => grain.touchingIsShared(base.text(from, to)));
    const unchanged = region.from - at;
    merged += mine.text(myAt, myAt + unchanged);
    myAt += unchanged;
    theirAt += unchanged;
    const length = region.to - region.from;
    const myEnd = myAt + length + growth(region.mine);
    const theirEnd = theirAt + length + growth(region.theirs);
    const texts = {
      base: base.text(region.from, region.to),
      mine: mine.text(myAt, myEnd),
      theirs: theirs.text(theirAt, theirEnd),
    };
    const settled = settle(region, grain, texts, otherwise);
    if (settled === null) return null;
    merged += settled;
    at = region.to;
    myAt = myEnd;
    theirAt = theirEnd;
  }
  return merged + mine.text(myAt, mine.count);
}

interface Pieces {
  count: number;
  compared: string[];
  text(from: number, to: number): string;
}

function piecesOf(page: string, { cut, compared }: Grain): Pieces {
  const pieces = cut(page);
  return {
    count: pieces.length,
    compared: pieces.map(compared),
    text: (from, to) => pieces.slice(from, to).join(''),
  };
}

function settle(region: ChangedRegion, grain: Grain, texts: Versions, otherwise: Otherwise): string | null {
  if (region.theirs.length === 0) return texts.mine;
  if (region.mine.length === 0) return texts.theirs;
  const { base, mine, theirs } = texts;
  const added = addedBesideGone(region, grain, texts);
  if (added !== null) return added;
  const beside = writtenBesideTag(base, mine, theirs) ?? writtenBesideTag(base, theirs, mine);
  if (beside !== null) return beside;
  // Piece by piece: of a formula, only the tag counts, and not all that stands behind it.
  const [my, their] = [mine, theirs].map((text) => grain.cut(text).map(grain.compared).join(''));
  if (my === their) return mine;
  if (goesOn(texts.base, texts.theirs, texts.mine)) return texts.mine;
  if (goesOn(texts.base, texts.mine, texts.theirs)) return texts.theirs;
  // A paragraph may end now where only a space was.
  if (texts.base.trim() === '') return bothAdded(texts.mine, texts.theirs, grain);
  const isTakenBack = typeof otherwise === 'function';
  const apart = isTakenBack && grain.holdsBlocks ? withOwnBeside(region, texts, grain) : mine;
  if (apart !== mine) return merge({ ...texts, mine: apart }, grain, otherwise);
  const left = isTakenBack ? leftOf(region, texts, grain, otherwise) : null;
  if (left !== null) return left;
  const merged =
    grain.finer && merge(texts, grain.finer, LOOKS.test(base) ? withoutWords(otherwise) : otherwise);
  const isCut = merged !== null && (grain.finer?.cutsTags ? cutsTag : lacksTag)(merged, texts);
  if (merged === null || isCut) {
    if (otherwise === 'null') return null;
    return isTakenBack && hasOwnWords(texts) ? withOwnKept(texts, grain) : theirs;
  }
  return grain.holdsBlocks ? withOwnEnds(merged, texts) : merged;
}

/** `mine`, where whoever has put a paragraph of their own in the place of another has put it behind that. */
function withOwnBeside(
  { from: start, mine: changes }: ChangedRegion,
  { base, mine }: Versions,
  grain: Grain,
): string {
  const [old, now] = [grain.cut(base), grain.cut(mine)];
  const known = new Set<string>(base.match(IDS));
  const isNew = (piece: string) => piece.match(IDS)?.every((id) => !known.has(id)) === true;
  let [at, nowAt] = [start, 0];
  let apart = '';
  for (const { from, to, newFrom, newTo } of changes) {
    const ownAt = nowAt + from - at;
    apart += now.slice(nowAt, ownAt).join('');
    [at, nowAt] = [to, ownAt + newTo - newFrom];
    const [gone, own] = [old.slice(from - start, to - start).join(''), now.slice(ownAt, nowAt)];
    const isBeside = own.length > 0 && own.every(isNew) && !mine.includes(gone);
    const areWhole = isBeside && [gone, own.join('')].every((markup) => wholesIn(markup, grain.cut));
    apart += (areWhole ? gone : '') + own.join('');
  }
  return apart + now.slice(nowAt).join('');
}

/** `theirs` with what `mine` has written among the words of `base`. Null where that can be told of smaller pieces, or of none. */
function leftOf(
  region: ChangedRegion,
  texts: Versions,
  { finer, holdsBlocks }: Grain,
  takeBack: TakeBack,
): string | null {
  const { base, mine, theirs } = texts;
  // Of a paragraph that is gone, the words that differ would come back alone.
  const isGone = ({ from, to, newFrom, newTo }: PieceChange) => to - from > newTo - newFrom;
  if (mine.trim() === '' || (holdsBlocks && region.mine.some(isGone))) return null;
  const isApart = finer && (!holdsBlocks || merge(texts, finer, 'null') !== null);
  const left = isApart || LOOKS.test(base) ? null : takeBack(base, theirs, mine);
  return left !== null && !lacksTag(left, texts) && isOfWholeNumbers(left, texts) ? left : null;
}

/**
 * `mine` has other words in the place of those that are to go: they stay. Where there is more than one block, the others are as in `theirs`.
 * Null where only larger pieces tell which these are.
 */
function withOwnKept({ base, mine, theirs }: Versions, { cut, compared, holdsBlocks }: Grain): string | null {
  if (!holdsBlocks) return base.includes('<') ? null : mine;
  const [old, now, left] = [cut(base), cut(mine), cut(theirs)];
  const known = new Set(old.map(compared));
  const isOwn = (block: string) => !known.has(compared(block)) && hasOwnWords({ base, mine: block, theirs });
  const own = now.filter(isOwn);
  if (old.length < 2 || !own.every((block) => wholesIn(block, ANY_TAG))) return mine;
  const areAlike = now.length === left.length;
  for (const block of own) {
    const [id] = block.match(IDS) ?? [];
    const same = id ? left.findIndex((other) => other.includes(id)) : -1;
    const at = same < 0 && areAlike ? now.indexOf(block) : same;
    if (at < 0 || own.includes(left[at]!)) left.push(block);
    else left[at] = block;
  }
  return left.join('');
}

/** Whether `mine` has words that neither of the others has. */
function hasOwnWords({ base, mine, theirs }: Versions): boolean {
  const [old, own, their] = [base, mine, theirs].map(
    (markup) => new Set(markup.replace(/<[^<>]*>|&nbsp;/g, ' ').match(/\S+/g)),
  );
  return !own!.isSubsetOf(old!.union(their!));
}

/** Of 25 and 9, which one has made of 2 and the other had before it, nobody wants 95. */
function isOfWholeNumbers(left: string, { mine, theirs }: Versions): boolean {
  const numbersIn = (markup: string) => markup.replace(/<[^<>]*>/g, ' ').match(/\d+(?:[.,]\d+)*/g) ?? [];
  const known = new Set([mine, theirs].flatMap(numbersIn));
  return numbersIn(left).every((number) => known.has(number));
}

/** What these hold are no words. */
const LOOKS = /<(?:style|script)\b/i;

function withoutWords(otherwise: Otherwise): Otherwise {
  return typeof otherwise === 'function' ? 'theirs' : otherwise;
}

/** One has made a heading of a paragraph that the other has parted: the heading ends before the new paragraph, which ends as one. */
function withOwnEnds(merged: string, { base, mine, theirs }: Versions): string {
  // The last block counts as a whole one when another begins behind it.
  const mend = (text: string) =>
    mendBlocks(`${text}<hr>`).filter(({ index, deleteCount }) =>
      /^(?:<\/?(?:p|h[1-6])\b|$)/i.test(text.slice(index, index + deleteCount)),
    );
  const splices = mend(merged);
  const isOld = splices.length > 0 && [base, mine, theirs].some((text) => mend(text).length > 0);
  return isOld ? merged : withSplices(merged, splices);
}

/** One has put in whole blocks beside others that the other has taken away. */
function addedBesideGone(region: ChangedRegion, grain: Grain, { base, mine, theirs }: Versions): string | null {
  const isAdding = (changes: PieceChange[]) => changes.every(({ from, to }) => from === to);
  const isGone = (text: string, now: string) => text.trim() !== '' && now.trim() === '';
  const isMine = isAdding(region.mine) && isGone(base, theirs);
  if (!grain.holdsBlocks || !(isMine || (isAdding(region.theirs) && isGone(base, mine)))) return null;
  const [pieces, gone] = [grain.cut(isMine ? mine : theirs), grain.cut(base)];
  const changes = isMine ? region.mine : region.theirs;
  // A cell that was put into a row, or a point into a list, can't stand where these were.
  if (!changes.every(({ from }) => wholesIn(gone.slice(0, from - region.from).join(''), grain.cut)))
    return null;
  let before = 0;
  const added = changes.map(({ from, newFrom, newTo }) => {
    const at = from - region.from + before;
    before += newTo - newFrom;
    return pieces.slice(at, at + newTo - newFrom).join('');
  });
  // Of two empty cells, only their ids tell which one is new: without it, the row would be a cell short.
  const known = new Set(grain.cut(base).map(grain.compared));
  if (/^<t[dh]\b/i.test(base) && added.flatMap(grain.cut).some((cell) => known.has(grain.compared(cell)))) {
    const ids = pieces.map((cell) => cell.match(IDS)?.[0]);
    return ids.every((id) => id !== undefined)
      ? pieces.filter((_, at) => !base.includes(ids[at]!)).join('')
      : null;
  }
  return [base, ...added].every((markup) => wholesIn(markup, grain.cut)) ? added.join('') : null;
}

function cutsTag(merged: string, { mine, theirs }: Versions): boolean {
  // A style sheet or a script may hold ends of tags that have no beginning.
  const looseEnds = (markup: string) => markup.replace(/<[^<>]*>/g, '').split('>').length - 1;
  return /<[^<>]*(?:<|$)/.test(merged) || looseEnds(merged) > looseEnds(mine) + looseEnds(theirs);
}

/** An element has lost its beginning or its end, or has got another. */
function lacksTag(merged: string, { base, mine, theirs }: Versions): boolean {
  const [both, old, my, their] = [merged, base, mine, theirs].map(openIn);
  const of = (open: ReadonlyMap<string, number> | undefined, name: string) => open?.get(name) ?? 0;
  return [both, old, my, their].some((open) =>
    open!.keys().some((name) => {
      const [now, here, there] = [of(both, name), of(my, name), of(their, name)];
      return now !== here && now !== there && now !== here + there - of(old, name);
    }),
  );
}

/** By their names: how many more elements begin than end. */
function openIn(markup: string): ReadonlyMap<string, number> {
  const open = new Map<string, number>();
  for (const [, slash, tag] of markup.matchAll(TAG)) {
    const name = tag!.toLowerCase();
    if (!VOID_ELEMENTS.has(name)) open.set(name, (open.get(name) ?? 0) + (slash ? -1 : 1));
  }
  return open;
}

/**
 * Both put something new in the same place: all of it stays, what one has written behind what the other has. Only how both begin or end
 * stands once, and what is the same by its id, or where one has all that the other has.
 */
function bothAdded(mine: string, theirs: string, grain: Grain): string {
  const [[myLine, myRest], [theirLine, theirRest]] = [lineAndRest(mine), lineAndRest(theirs)];
  // Whoever has gone on in a new paragraph or row has left the old one to the other.
  if ((myRest || theirRest) && [myLine, theirLine].every((line) => line.trim() && wholesIn(line, ANY_TAG)))
    return bothAdded(myLine, theirLine, grain) + bothRests(myRest, theirRest, grain);
  const [my, their] = [wholesOf(mine, grain), wholesOf(theirs, grain)];
  const known = new Set(theirs.match(IDS));
  const differing = changedPieces(my.compared, their.compared);
  const isWithin =
    differing.every(({ from, to }) => from === to) ||
    differing.every(({ newFrom, newTo }) => newFrom === newTo);
  const changes: PieceChange[] = [];
  for (const change of differing) {
    const last = changes.at(-1);
    // A word or an empty line that both happen to have written in between would mix their sentences.
    const isApart =
      !last ||
      isWithin ||
      my
        .text(last.to, change.from)
        .match(IDS)
        ?.some((id) => known.has(id));
    if (isApart) changes.push({ ...change });
    else Object.assign(last, { to: change.to, newTo: change.newTo });
  }
  if (changes.length === 1 && !isWithin && !grain.holdsBlocks)
    changes.push(withSentences(changes.pop()!, my, their));
  let added = '';
  let at = 0;
  for (const { from, to, newFrom, newTo } of changes) {
    const both = [my.text(from, to), their.text(newFrom, newTo)] as const;
    const isTurned = isLookBeside(...both);
    added = inSuccession(added + my.text(at, from), ...(isTurned ? both.toReversed() : both));
    at = to;
  }
  return added + my.text(at, my.count);
}

/** What belongs to the paragraph or row that had begun before, and what stands behind its end. */
function lineAndRest(markup: string): [line: string, rest: string] {
  let depth = 0;
  for (const { 1: slash, 2: name, index } of markup.matchAll(TAG)) {
    if (VOID_ELEMENTS.has(name!.toLowerCase()) || !IS_BLOCK.test(name!)) continue;
    depth += slash ? -1 : 1;
    if (depth < 0) return index > 0 ? [markup.slice(0, index), markup.slice(index)] : [markup, ''];
  }
  return [markup, ''];
}

const IS_BLOCK = new RegExp(`^(?:${BLOCKS})$`, 'i');

function bothRests(mine: string, theirs: string, grain: Grain): string {
  // Rows that both have made are put together once all of them stand there.
  if (mine !== theirs && [mine, theirs].every((rest) => /^<\/tr\b/i.test(rest))) return mine + theirs;
  const [my, their] = [mine, theirs].map((rest) => new Set(rest.match(IDS)));
  const areApart = my!.size > 0 && their!.size > 0 && my!.isDisjointFrom(their!);
  return !mine || !theirs || areApart ? mine + theirs : bothAdded(mine, theirs, grain);
}

function withoutTags(markup: string): string {
  return markup.replace(/<[^<>]*>/g, '');
}

/** Two sentences that happen to begin or end alike stay whole. One that both have, and have changed in its middle, stands once. */
function withSentences(change: PieceChange, my: Pieces, their: Pieces): PieceChange {
  const { from, to, newFrom, newTo } = change;
  const endsSentence = (text: string) => ENDS_SENTENCE.test(withoutTags(text));
  const endsAt = (at: number) => endsSentence(my.text(at - 1, at));
  let begin = from;
  while (begin > 0 && !endsAt(begin)) begin--;
  while (begin < from && my.text(begin, begin + 1).trim() === '') begin++;
  let end = to;
  const isOpen = [my.text(from, to), their.text(newFrom, newTo)].some((text) => !endsSentence(text));
  if (isOpen)
    do end++;
    while (end < my.count && !endsAt(end));
  end = Math.min(end, my.count);
  const whole = { from: begin, to: end, newFrom: newFrom - (from - begin), newTo: newTo + (end - to) };
  const [mine, theirs] = [my.text(begin, end), their.text(whole.newFrom, whole.newTo)];
  const alike = [my.text(begin, from), my.text(to, end)];
  const isSame = alike.every(Boolean) && 2 * alike.join('').length > Math.min(mine.length, theirs.length);
  const areSentences = [mine, theirs].every((text) => endsSentence(text) && wholesIn(text, ANY_TAG));
  return areSentences && !isSame ? whole : change;
}

const ENDS_SENTENCE = /[.!?…。！？।؟۔]["'”’»)\]]*\s*$/;

/** One has ended a paragraph right beside words to which the other has given a look, as bold ones have: only these get it. */
function isLookBeside(mine: string, theirs: string): boolean {
  return (PARTS.test(mine) && ENDS_LOOK.test(theirs)) || (BEGINS_LOOK.test(mine) && PARTS.test(theirs));
}

const PARTS = new RegExp(`</(?:${BLOCKS})\\b`, 'i');
const ENDS_LOOK = new RegExp(`^(?:</(?!(?:${BLOCKS})\\b)[^<>]*>)+\\s*$`, 'i');
const BEGINS_LOOK = new RegExp(`^\\s*(?:<(?!/|(?:${BLOCKS}|br)\\b)[^<>]*>)+$`, 'i');

/** One has made a heading or a point of a paragraph, in which the other has written at its beginning or end. */
function writtenBesideTag(tag: string, tags: string, written: string): string | null {
  if (!/^<[^<>]+>$/.test(tag) || !/^(?:<[^<>]+>)+$/.test(tags)) return null;
  const words = written.split(tag);
  return words.length === 2 && !/[<>]/.test(words.join('')) ? words.join(tags) : null;
}

/** "</li><li>new" in front of an end is "<li>new</li>" behind it. */
function wholeChanges(base: Pieces, now: Pieces): PieceChange[] {
  const changes = changedPieces(base.compared, now.compared);
  return changes.map((change, at) => {
    const { from, to, newFrom, newTo } = change;
    const next = changes[at + 1]?.from ?? base.count + 1;
    const isAdded = from === to;
    const room = isAdded ? Math.min(newTo - newFrom, next - from) : newFrom === newTo ? next - to : 0;
    for (let by = 0; by < Math.min(room, MOST_TURNED); by++) {
      const markup = isAdded ? now.text(newFrom + by, newTo + by) : base.text(from + by, to + by);
      if (markup.length > LONGEST_TURNED) break;
      if (wholesIn(markup, ANY_TAG))
        return { from: from + by, to: to + by, newFrom: newFrom + by, newTo: newTo + by };
      const [old, same] = isAdded ? [from, newFrom] : [from, to];
      if (base.compared[old + by] !== (isAdded ? now : base).compared[same + by]) break;
    }
    return change;
  });
}

/** A row can end with as many empty cells as the one before it. */
const MOST_TURNED = 200;
const LONGEST_TURNED = 50_000;

/** Pieces that belong together as one element, such as the cells of a row: those of two must not get into one. */
function wholesOf(markup: string, grain: Grain): Pieces {
  const wholes = wholesIn(markup, grain.cut);
  if (!wholes) return piecesOf(markup, grain);
  return {
    count: wholes.length,
    compared: wholes.map(grain.compared),
    text: (from, to) => wholes.slice(from, to).join(''),
  };
}

/** Null where an element begins or ends that isn't whole there. */
function wholesIn(markup: string, cut: Grain['cut']): string[] | null {
  const wholes: string[] = [];
  let depth = 0;
  for (const piece of cut(markup)) {
    if (depth > 0) wholes[wholes.length - 1] += piece;
    else wholes.push(piece);
    for (const [, slash, name] of piece.matchAll(TAG)) {
      if (!VOID_ELEMENTS.has(name!.toLowerCase())) depth += slash ? -1 : 1;
      if (depth < 0) return null;
    }
  }
  return depth > 0 ? null : wholes;
}

const TAG = /<(\/?)([a-z][^\s/>]*)[^<>]*>/gi;
const ANY_TAG = (markup: string) => (markup === '' ? [] : markup.split(/(?=<)/));

/** Words that meet for the first time need a space between them. */
function inSuccession(...texts: string[]): string {
  return texts.reduce((before, next) =>
    /[^\s>]$/.test(before) && /^[^\s<]/.test(next) ? `${before} ${next}` : before + next,
  );
}

const FORMULA_CELL = new RegExp(`^<t[dh]\\b[^<>]*\\s${GRID_ATTRS.formula}=[^<>]*>`, 'i');
const RESULT = new RegExp(
  `\\s(?:${[GRID_ATTRS.value, GRID_ATTRS.error, GRID_NUM_ATTR].join('|')})(?:="[^"]*")?(?=[\\s>])`,
  'g',
);

function withoutResult(block: string): string {
  const [tag] = FORMULA_CELL.exec(block) ?? [];
  return tag?.replace(RESULT, '') ?? block;
}

/**
 * A new row or paragraph isn't the one that it was put in front of, and must not get its id: of two rows with one id, only one would stay. So
 * what all three versions know counts.
 */
function idsOfAll({ base, mine, theirs }: Versions): ReadonlySet<string> {
  const idsIn = (text: string) => new Set(text.match(IDS));
  return idsIn(base).intersection(idsIn(mine)).intersection(idsIn(theirs));
}
