/**
 * Puts two people's changes of one piece of markup together, letter by letter: what either took away is gone, and what
 * either wrote stands once, where it was written. Where one joins two paragraphs, the other's words move along with
 * them; what one has deleted as a whole stays as long as the other wrote in it.
 */
import { mendBlocks } from '../page/mend-blocks.ts';
import type { KeptLetters } from './kept-letters.ts';
import { type Change, changesBeside, changesOf } from './markup-changes.ts';
import {
  cutAt,
  cutPiece,
  elementsOf,
  holdsParagraph,
  isSpace,
  PIECE,
  PIECE_OR_GAP,
  type Pieces,
  partsOfWords,
  piecesOf,
  WORD,
} from './markup-pieces.ts';
import {
  allPlaced,
  besideGoing,
  besideWritten,
  type Edit,
  isAtCaret,
  lettersOf,
  withOtherWords,
} from './placed-edits.ts';
import { areWordsApart, type IsWriting, LETTER, runTogether } from './words.ts';
import { leavingWords } from './words-gone-on.ts';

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

export type TakeBack = typeof takeBack;

function merge(
  base: string,
  mine: string,
  theirs: string,
  {
    caret,
    isWriting,
    onlyTags,
    letters: known,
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
  const edits = (changes: Change[], areWriting?: IsWriting) => {
    const letters = lettersOf(from, changes);
    return allPlaced(caret < 0 ? letters : withOtherWords(letters, base, caret, areWriting), base, caret);
  };
  const original = edits(toMine);
  const caretAt = isWriting && caret >= 0 ? placeBefore(caret, original) : -1;
  const word = caretAt < 1 ? -1 : from.starts.findLastIndex((start) => start < caretAt);
  let now = piecesOf(theirs, parts, pattern);
  const letters = known && (word < 0 ? known : withWordWhole(known, from, word, now));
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
    // Of the word that is being written, its author may have put back the beginning.
    const same = word >= 0 && WORD.test(from.list[word]!) ? now.list.indexOf(from.list[word]!) : -1;
    now = cutAt(
      now,
      letters.flatMap(({ is, length }) => [is, is + length]),
      same,
    );
    from = cut;
  }
  // What is taken back is looked for first, also where others' words have met with it since.
  const own = onlyTags ? toMine.find(({ from, to }) => from < to)?.from : word;
  const toTheirs = letters ? changesOf(from, now, letters) : changesBeside(from, now, own ?? -1);
  if (!toTheirs) return null;
  const elements = elementsOf(from);
  if (!elements) return null;
  const mineKept = keptWhole(from, elements, toMine, toTheirs, onlyTags);
  const place = caretAt < 0 ? -1 : from.starts.findLastIndex((start) => start <= caretAt);
  const writing = place < 0 ? [] : [{ from: place, to: place, insert: ['.'], at: caret }];
  // What is only taken back brings nothing to life again.
  const kept = onlyTags ? toTheirs : keptWhole(from, elements, toTheirs, [...toMine, ...writing]);
  const theirsKept = written < 0 ? kept : keptWord(from, kept, written, caretAt - from.starts[written]!);
  const others = lettersOf(from, withoutGoneTags(elements, theirsKept, mineKept), onlyTags);
  const theirOwn = letters
    ? withOtherWords(others, base, -1, (place) => place === caretAt)
    : allPlaced(others, base, -1, onlyTags ? besideGoing(original) : undefined);
  const theirPlaces = new Set(
    theirOwn.flatMap(({ start, end, insert }) => (start === end && insert ? start : [])),
  );
  const myOwn = edits(withoutGoneTags(elements, mineKept, theirsKept), (place) => theirPlaces.has(place));
  // What is taken back is no word that somebody replaces.
  const my = onlyTags
    ? myOwn
    : myOwn.flatMap((edit) => (isAtCaret(edit, caret) ? leavingWords(base, [edit], theirOwn) : [edit]));
  const their = onlyTags ? theirOwn : leavingWords(base, theirOwn, myOwn, caretAt);
  if (onlyTags && my.some((own) => their.some((other) => isRewritten(own, other, base)))) return null;
  const changed = onlyTags ? besideWritten(my, their, base) : withCaret(caret, my, original);
  const composed = withoutHeldLines(compose(base, changed, their, { onlyTags, isWriting }), base, [
    mine,
    theirs,
  ]);
  const isWhole = (html: string) => {
    const pieces = piecesOf(html.replace(CARET, ''));
    const elements = elementsOf(pieces);
    return elements !== null && !elements.some((element) => holdsParagraph(pieces, element));
  };
  const html = isWhole(composed) ? composed : mended(composed);
  if (html !== composed && !isWhole(html)) return null;
  return { html: html.replace(CARET, ''), caret: caret < 0 ? -1 : placeInText(html, html.indexOf(CARET)) };
}

/**
 * Of the word that is being written, only the end was left, and its author has put back the beginning. Another one may read alike: the
 * letters that are still there tell which it is.
 */
function withWordWhole(kept: readonly KeptLetters[], from: Pieces, word: number, now: Pieces): KeptLetters[] {
  const [start, letters] = [from.starts[word]!, from.list[word]!];
  return kept.map((run) => {
    const missing = run.was - start;
    const isBack =
      missing > 0 && missing < letters.length && now.list[now.starts.indexOf(run.is - missing)] === letters;
    return isBack ? { was: start, is: run.is - missing, length: run.length + missing } : run;
  });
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
  const written = withoutGoneTags(elements, others, own);
  let changes = own;
  for (const [first, last] of elements) {
    const writes = written.some(
      ({ from: at, to, insert }) => first < at && to <= last && insert.some((piece) => /\S/.test(piece)),
    );
    if (!writes || !isGone(first) || !isGone(last)) continue;
    const isWords = (piece: string) => !piece.startsWith('<') && !isSpace(piece);
    // Words that are still there have only moved into the paragraph before.
    if (from.list.slice(first, last).some((piece, at) => isWords(piece) && !isGone(first + at))) continue;
    // Of a tab, only that comes back in which the other wrote.
    const isOnlyAround = onlyTags || HOLDER.test(from.list[first]!);
    changes = isOnlyAround ? spared(spared(changes, first, first), last, last) : spared(changes, first, last);
    for (const tag of tagsBeside(from, elements, [first, last], isGone)) changes = spared(changes, tag, tag);
  }
  return changes;
}

/** What stands on both sides of an element that stays was to become one line: each part keeps the tags of its own. */
function tagsBeside(
  { list }: Pieces,
  elements: [number, number][],
  [first, last]: [number, number],
  isGone: (at: number) => boolean,
): number[] {
  const stays = (at: number) => !isGone(at) && !isSpace(list[at]!);
  let [from, to] = [first, last];
  while (from > 0 && !stays(from - 1)) from--;
  while (to < list.length - 1 && !stays(to + 1)) to++;
  return elements.flatMap(([start, end]) => {
    if (start < from && from <= end && end < first) return [end];
    return last < start && start <= to && to < end ? [start] : [];
  });
}

/**
 * One side's changes without those that are only about the tags of elements that the other has taken away. Tags that became others would
 * stand around nothing, or around what comes next. And whoever has parted the words of a line has none of their own there.
 */
function withoutGoneTags(elements: [number, number][], own: Change[], others: Change[]): Change[] {
  const isTag = (piece: string) => piece.startsWith('<');
  const areTags = own.filter(
    ({ insert }) => insert.length && insert.every((piece) => isTag(piece) || isSpace(piece)),
  );
  if (!areTags.length) return own;
  const isGone = (at: number) => others.some(({ from, to }) => from <= at && at < to);
  const gone = elements.filter(([first, last]) => isGone(first) && isGone(last));
  const tags = new Set(gone.flat());
  return own.flatMap((change) => {
    const { from, to, insert } = change;
    if (!areTags.includes(change)) return [change];
    if (from === to) {
      const isParted = insert.some((piece) => LINE_END.test(piece));
      return isParted && gone.some(([first, last]) => first + 1 < from && from < last) ? [] : [change];
    }
    const areOthers = insert.length === to - from && insert.every(isTag);
    return areOthers ? [{ ...change, insert: insert.filter((_, place) => !tags.has(from + place)) }] : [change];
  });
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
  if (!WORD.test(letters)) return changes;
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
 * What I wrote stands before what the others wrote in the same place: it follows what I wrote it behind. Words that both have
 * begun there stay apart.
 */
function compose(
  base: string,
  my: Edit[],
  their: Edit[],
  { onlyTags: isBack, isWriting }: { onlyTags: boolean; isWriting: boolean },
): string {
  const all = [...my, ...their];
  const places = [...new Set([0, base.length, ...all.flatMap(({ start, end }) => [start, end])])];
  places.sort((a, b) => a - b);
  const writtenAt = (edits: Edit[], place: number) =>
    edits
      .filter(({ start }) => start === place)
      .map(({ insert }) => insert)
      .join('');
  let html = '';
  /** Up to there, the base is told. */
  let told = 0;
  /** A space before it may have gone by both, and neither wanted one word there. */
  const add = (text: string, place: number, isWritten: boolean) => {
    const hasSpace = () => /\s|&nbsp;/.test(base.slice(told, place).replace(/<[^<>]*>/g, ''));
    const isMeant = () => !isWritten && all.some((edit) => edit.start <= told && place <= edit.end);
    if (isBack && runTogether(html, text) && hasSpace() && !isMeant()) html += ' ';
    html += text;
    if (text) told = place;
  };
  for (const [index, place] of places.entries()) {
    const [mine, theirs] = [writtenAt(my, place), writtenAt(their, place)];
    const written = mine.replace(CARET, '');
    // Two people may begin with the same letter, and whoever is still writing goes on behind their own.
    const isBegun = BEGUN_WORD.test(mine);
    // Whoever writes right in front of a word sees to the space themselves, whatever stands there now in its place.
    const isInFront = isReplacedBy(their, place) && /[\p{L}\p{N}]/u.test(base[place] ?? '');
    const areOne = !isInFront && runTogether(written, theirs) && areWordsApart(html, written);
    // Whoever goes on in a word, or ends it with a comma, does so in front of what is begun behind it, also if that is only a caret by now.
    const isLater = written
      ? closeness(theirs) > closeness(written) - (isBack ? 1 : 0)
      : mine !== '' && !isWriting;
    // Whoever types right in front of a word goes on behind their own letters, and others in that word.
    const isInWord = /^[^<>]+$/.test(written) && LETTER.test(base[place] ?? '');
    // Where words are taken back, a comma may have gone with them.
    const goesOn =
      isLater &&
      !isInFront &&
      closeness(theirs) > (isBack ? 1 : 0) &&
      LETTER_AT_END.test(html) &&
      !(isWriting && (isInWord || comesAround(base, their, place, theirs)));
    // What stands in the place of some letters follows what was written in front of these.
    const isBehind = written !== '' && theirs !== '' && isReplacedBy(my, place) && !isReplacedBy(their, place);
    // Who has parted the line behind the word leaves the first part to whoever writes there.
    const end = goesOn && !isBack ? theirs.search(LINE_END) : -1;
    if (goesOn) html += end < 0 ? theirs + mine : theirs.slice(0, end) + mine + theirs.slice(end);
    else if (theirs === written && !isBegun) add(mine, place, true);
    else if (isBehind) add(theirs + mine, place, true);
    else add(mine + (areOne ? ' ' : '') + theirs, place, true);
    if (all.some(({ start, end }) => start <= place && place < end)) continue;
    add(base.slice(place, places[index + 1]), place, false);
    told = places[index + 1] ?? base.length;
  }
  return html;
}

/**
 * Others have put words around all that was left of a line: these stood there before, and go on in no word. No line begins with a space by
 * itself, and nobody types several words at once, in front of what was left or `behind` it.
 */
function comesAround(base: string, edits: Edit[], place: number, behind: string): boolean {
  const isInFront = ({ start, end, insert }: Edit) => {
    const rest = base.slice(start, place);
    const areSeveral = /\s/.test(insert.trim() + behind);
    const isApart = /^(?:\s|&nbsp;)/.test(rest) || (areSeveral && /(?:\s|&nbsp;)$/.test(insert));
    return (
      end < place && base[start - 1] === '>' && isApart && !/[<>]/.test(insert + rest) && LETTER.test(insert)
    );
  };
  return base[place] === '<' && edits.some(isInFront);
}

function isReplacedBy(edits: Edit[], place: number): boolean {
  return edits.some(({ start, end, insert }) => start === place && place < end && insert !== '');
}

/** How closely it belongs to a word that it stands behind: letters go on in it, and spaces and tags end it. */
function closeness(text: string): number {
  return /^[\p{L}\p{M}\p{N}]/u.test(text) ? 2 : /^(?!&nbsp;)[^\s<]/.test(text) ? 1 : 0;
}

/**
 * One has emptied a line, and a break holds it open. With the other's words it needs none, and whatever they write next would stand in a
 * second line.
 */
function withoutHeldLines(html: string, base: string, sides: readonly string[]): string {
  const [known, held] = [[base], sides].map(
    (texts) => new Set(texts.flatMap((text) => text.match(EMPTY_LINE) ?? [])),
  );
  return html.replace(HELD_LINE, (line, start: string, before: string, tag: string, behind = '', next = '') => {
    const empty = `${start}${tag}`;
    // Lines without ids read alike: a break between the words of another one is meant.
    const isHeld = start
      ? held!.has(empty) && !known!.has(empty) && html.indexOf(start) === html.lastIndexOf(start)
      : base !== empty && sides.includes(empty);
    const isBehind = HAS_WORDS.test(before);
    // Between words with a break behind them, somebody has begun another line.
    const hasWords = isBehind ? !next : behind.replace(CARET, '') !== '';
    return hasWords && isHeld ? start + before + behind : line;
  });
}

const EMPTY_LINE = /<(?:p|h[1-6]|li|blockquote)(?:\s[^<>]*)?><br(?:\s[^<>]*)?>(?=<\/)/gi;

/** Stands for the caret while the texts are put together. */
const CARET = '\u0091';

/** With the words on both sides of the break, and the next break. */
const HELD_LINE =
  /(^|<(?:p|h[1-6]|li|blockquote)(?:\s[^<>]*)?>)([^<>]*)(<br(?:\s[^<>]*)?>)(?:([^<>]+)(?=(<br[\s/>])?)|(?=<\/|$))/gi;
const HAS_WORDS = new RegExp(`[^\\s${CARET}]`);

const BEGUN_WORD = new RegExp(`^(?:\\s|&nbsp;)*[\\p{L}\\p{M}\\p{N}_]+${CARET}(?:\\s|&nbsp;)*$`, 'u');

const LETTER_AT_END = /[\p{L}\p{N}]$/u;
const LINE_END = /<\/(?:p|h[1-6]|li)>/i;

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
