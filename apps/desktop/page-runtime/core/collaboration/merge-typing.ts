/**
 * Puts what was typed in an element into a newer version of it. The whole element is tried as one edit first; when
 * that finds no certain place, because both sides wrote in several, their letters are put together. Where it isn't known
 * exactly what both started from, each block is merged on its own.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { placedAlike, rowsOnce, type Texts, tablesInOrder } from '#shared/page/merging/both.ts';
import { withTagsOfBoth } from '#shared/page/merging/tags-of-both.ts';
import { hasMoved } from '#shared/page/moved-elements.ts';
import { stepsToJoinTwins } from '#shared/page/twin-blocks.ts';
import { GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';
import { type KeptLetters, keptWithin } from '#shared/text/kept-letters.ts';
import { mergeMarkup } from '#shared/text/markup-merge.ts';
import { computeMinimalEdit, mergeLocalTyping, type TextSplice } from '#shared/text/text-merge.ts';
import { mergeWordEdit, mergeWords } from '#shared/text/text-merge-words.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { CARET_MARK, differingStretch } from '../operations/inner-markup.ts';
import { type Block, blocksOf, joinBlocks } from './blocks.ts';
import { partsOf, sameEnds } from './differing-parts.ts';
import { followedPieces } from './followed-markup.ts';

/**
 * `local` may hold `CARET_MARK`. `exact` says that `base` is all that both sides started from; otherwise `remote` may
 * hold a part of what was typed already, and what stands on both sides is taken once. `kept` are the letters of `base` that
 * `remote` still has, when that is known. Null when nothing fits.
 */
export function mergeTyping(
  base: string,
  local: string,
  remote: string,
  exact: boolean,
  isWriting = false,
  kept?: readonly KeptLetters[],
): string | null {
  const carried = textEditing.withCarried(base, local, remote);
  if (carried) return mergeTyping(...carried, exact, isWriting);
  const marked = exact ? withNumbersMarked(base, local, remote) : base;
  if (marked !== base) return mergeTyping(marked, local, remote, exact, isWriting);
  const apart = exact ? mergeParts(base, local, remote, isWriting, kept) : null;
  const merged = apart ?? (kept ? mergeKnown(base, local, remote, isWriting, kept) : null);
  const texts = exact && merged === null ? arrangedAlike(base, local, remote) : [base, local, remote];
  const html = openAtCaret(local, merged ?? mergeWhole(texts[0]!, texts[1]!, texts[2]!, exact, isWriting));
  if (!html?.includes('<tr')) return html && exact ? withTwinsJoined(html, texts) : html;
  const areColumnsKnown = exact && html.length <= MOST_WIDENED;
  return areColumnsKnown ? tablesInOrder(html, [base, local, remote]) : rowsOnce(html, remote);
}

/**
 * Others have taken all words out of the line in which the caret stands. Without a break it would have no height, and the next letter would
 * land in the line below. A title of a slide that has always been empty needs none: its style gives it its height.
 */
function openAtCaret(local: string, html: string | null): string | null {
  const at = html === null || caretInEmptyLine(local) >= 0 ? -1 : caretInEmptyLine(html);
  return at < 0 ? html : `${html!.slice(0, at + 1)}<br>${html!.slice(at + 1)}`;
}

/** Where the caret stands in a line that holds nothing, not even a break; below zero when it doesn't. */
function caretInEmptyLine(html: string): number {
  const at = html.indexOf(CARET_MARK);
  const isAlone =
    html.startsWith(`${CARET_MARK}</`, at) && EMPTY_LINE.test(html.slice(html.lastIndexOf('<', at), at));
  return isAlone ? at : -1;
}

const EMPTY_LINE = /^<(?:p|h[1-6]|li|blockquote|pre)\b[^<>]*>$/;

/**
 * In a sheet that another program has made, each window marks the numbers with its first change. Beside a column that somebody has taken
 * out, two such marks would make two cells of one. Answers `base` with those of `local`, where `remote` has some, too.
 */
function withNumbersMarked(base: string, local: string, remote: string): string {
  if (!remote.includes(NUMBER) || !local.includes(NUMBER)) return base;
  // Those that are left may have their marks from whoever has taken the column out.
  const [wide, left] = [base, remote].map(
    (html) => html.slice(0, html.indexOf('</tr')).match(CELL_TAG)?.length,
  );
  if (base.includes(NUMBER) && wide === left) return base;
  const rows = new Map(Array.from(local.matchAll(ROW), ([row, id]) => [id!, row.match(CELL_TAG) ?? []]));
  return base.replace(ROW, (row, id: string) => {
    const tags = rows.get(id) ?? [];
    let at = 0;
    const marked = row.replace(CELL_TAG, (tag) => {
      const now = tags[at++];
      return now?.replace(NUMBER, '') === tag ? now : tag;
    });
    return at === tags.length ? marked : row;
  });
}

const NUMBER = ` ${GRID_NUM_ATTR}=""`;
const ROW = new RegExp(`<tr\\b[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)".*?</tr>`, 'gs');
const CELL_TAG = /<t[dh]\b[^<>]*>/g;

/** As long is a sheet of thirty thousand rows, and this takes a fifth of a second there. */
const MOST_WIDENED = 5_000_000;

/** Each place by itself. Null when the changes belong together, or one of them finds no place. */
function mergeParts(
  base: string,
  local: string,
  remote: string,
  isWriting: boolean,
  kept?: readonly KeptLetters[],
): string | null {
  const blocks = blocksOf(base);
  const { head, tail } = sameEnds(blocks, base, local, remote);
  const [from, mine, theirs] = [base, local, remote].map((html) =>
    html.slice(head.length, html.length - tail.length),
  );
  const parts = partsOf(
    blocks.slice(head.blocks, blocks.length - tail.blocks),
    blocksOf(mine!),
    blocksOf(theirs!),
  );
  if (!parts || (parts.length < 2 && from === base)) return null;
  let places: [was: number, is: number] = [head.length, head.length];
  const merged = parts.map(({ base, mine, theirs, isSame }) => {
    const there = kept && !isSame ? keptWithin(kept, places, [base, theirs]) : undefined;
    places = [places[0] + base.length, places[1] + theirs.length];
    if (isSame || mine === base) return theirs;
    if (theirs === base) return mine;
    const known = there ? mergeKnown(base, mine, theirs, isWriting, there) : null;
    return known ?? mergeWhole(...arrangedAlike(base, mine, theirs), true, isWriting);
  });
  if (merged.includes(null)) return null;
  return base.slice(0, head.length) + merged.join('') + base.slice(base.length - tail.length);
}

/** By the letters that are still there. Null where elements have been moved. */
function mergeKnown(
  base: string,
  mine: string,
  theirs: string,
  isWriting: boolean,
  kept: readonly KeptLetters[],
): string | null {
  if (theirs.length > MOST_KNOWN || theirs.includes('<tr')) return null;
  if ([mine, theirs].some((text) => hasMoved(base, text))) return null;
  return mergeMarked(base, withKnownIds(base, mine, theirs), theirs, isWriting, kept);
}

/** A longer text that isn't merged place by place is compared more quickly in other ways. */
const MOST_KNOWN = 50_000;

/** Both sides have put back what a third had deleted. */
function withTwinsJoined(html: string, texts: readonly string[]): string {
  const steps = stepsToJoinTwins(html);
  if (!steps.length || texts.some((text) => stepsToJoinTwins(text).length > 0)) return html;
  return steps.reduce(withSplices, html);
}

/** What either has moved isn't gone for the other, who may have written in it. */
function arrangedAlike(base: string, local: string, remote: string): Texts {
  // An empty cell with the caret in it is as empty as any.
  const mine = withKnownIds(base, local, remote).replaceAll(EMPTY_CELL, '></td>');
  return withTagsOfBoth(placedAlike([base, mine, remote], unmarked), true);
}

/**
 * A picture in a line has no id until somebody needs one, and each window gives it another. That is no change of the person's, and
 * beside somebody else's it would make two pictures of one.
 */
function withKnownIds(base: string, local: string, remote: string): string {
  const own = new Set(local.match(IN_LINE));
  const gone = (base.match(IN_LINE) ?? []).filter((tag) => !own.has(tag));
  if (!gone.length) return local;
  /** By how they read without their ids. */
  const known = Map.groupBy(gone, (tag) => tag.replace(ID_IN_TAG, ''));
  const before = new Set(base.match(IN_LINE));
  const theirs = new Set(remote.match(IN_LINE));
  return local.replace(IN_LINE, (tag) => {
    const bare = tag.replace(ID_IN_TAG, '');
    const [first] = known.get(bare) ?? [];
    const isOurs = !first || before.has(tag) || (tag !== bare && theirs.has(first));
    return isOurs ? tag : known.get(bare)!.shift()!;
  });
}

const IN_LINE = /<(?:img|video|audio|canvas|iframe|input|i|span)\b[^<>]*>/g;

const EMPTY_CELL = `>${CARET_MARK}</td>`;

function mergeWhole(
  base: string,
  local: string,
  remote: string,
  exact: boolean,
  isWriting = false,
): string | null {
  const [known, mine] = withoutHoused(base, local, remote);
  if (known !== base) return mergeWhole(known, mine, remote, exact, isWriting);
  // What was only added finds its place quickly, also in a book.
  const edit = computeMinimalEdit(base, local);
  const isAdded = exact && !edit?.deleteCount;
  // Without the paragraph that it was written in, the words beside it would be those of another.
  const isHomeless = edit !== null && !remote.includes(idBefore(base, edit.index));
  const asOneEdit = isAdded && !isHomeless ? mergeWordEdit(base, local, remote) : null;
  if (asOneEdit !== null && isWhole(asOneEdit) && isAtHome(edit, local, remote, asOneEdit)) return asOneEdit;
  const together = exact ? mergeLetters(base, local, remote, isWriting) : null;
  if (together !== null) return together;
  const byBlocks = mergeBlocks(base, local, remote, (...block) => mergeBlock(...block, exact));
  if (byBlocks !== null && isWhole(byBlocks)) return byBlocks;
  return isHomeless ? null : mergeLocalTyping(base, unmarked(local), remote);
}

/**
 * Words between two paragraphs are on their way into one. Where others have taken them there, they aren't brought back for having been
 * seen.
 */
function withoutHoused(base: string, local: string, remote: string): [base: string, local: string] {
  const loose = BEHIND_PARAGRAPH.test(base) && base.match(LOOSE);
  if (!loose) return [base, local];
  const [here, there] = [local.match(LOOSE), remote.match(LOOSE)];
  return loose
    .filter((words) => here?.includes(words) && !there?.includes(words))
    .reduce(
      (texts, words) =>
        texts.map((text) => text.replace(LOOSE, (found) => (found === words ? '' : found))) as [string, string],
      [base, local] as [string, string],
    );
}

const BEHIND_PARAGRAPH = /<\/(?:p|h[1-6])>\s*[^<\s]/;
const LOOSE = /(?<=<\/(?:p|h[1-6])>\s*)[^<\s](?:[^<]*[^<\s])?(?=\s*<(?:p|h[1-6])[\s>])/g;

/**
 * Where somebody has changed the very line, the same words may stand in the one beside it. And where they have parted it, its end
 * is that of other words.
 */
function isAtHome(edit: TextSplice | null, local: string, remote: string, merged: string): boolean {
  const landed = computeMinimalEdit(remote, merged);
  if (!edit || !landed) return true;
  if (idBefore(local, edit.index) !== idBefore(merged, landed.index)) return false;
  const next = wordFrom(local, edit);
  return (
    lettersBefore(local, edit) === lettersBefore(merged, landed) ||
    (next !== '' && next === wordFrom(merged, landed))
  );
}

function lettersBefore(text: string, { index }: TextSplice): string {
  return /[^<>\s;]*$/.exec(text.slice(Math.max(0, index - LONGEST_WORD), index))![0];
}

function wordFrom(text: string, { index, insert }: TextSplice): string {
  const end = index + insert.length;
  return /^\s*[^<>\s&]*/.exec(text.slice(end, end + LONGEST_WORD))![0].trim();
}

const LONGEST_WORD = 100;

/** What is drawn is no text: each shape and line is taken whole, and ours where both have changed it. */
export function mergeDrawing(base: string, local: string, remote: string): string {
  return mergeBlocks(base, local, remote, (was, mine, theirs) => (mine === was ? theirs : mine))!;
}

/** The id of the last element that begins before a place; empty when none does. */
function idBefore(html: string, index: number): string {
  const at = html.lastIndexOf(ID_START, index);
  return at < 0 ? '' : html.slice(at, html.indexOf('"', at + ID_START.length) + 1);
}

const ID_START = ` ${ELEMENT_ID_ATTR}="`;

/**
 * The element's blocks that hold something else than the markup does, or null when the two have different blocks and
 * only the whole tells the difference.
 */
export function differingBlocks(el: Element, inner: string): Element[] | null {
  const pieces = followedPieces(el);
  const { start, end, from, to } = differingStretch(pieces, inner);
  const here = pieces.slice(start, end).filter(({ markup }) => markup.trim());
  const there = blocksOf(inner.slice(from, to)).filter(({ markup }) => markup.trim());
  const blocks = here.map(({ node }) => node).filter((node) => node instanceof Element);
  const areSame =
    here.length === there.length && blocks.every((block, i) => elementIdOf(block) === there[i]!.id);
  return areSame && blocks.length === here.length ? blocks : null;
}

/** Only the stretch is compared in which the three have other blocks. */
function mergeLetters(base: string, local: string, remote: string, isWriting: boolean): string | null {
  const [from, mine, theirs] = [base, local, remote].map(blocksOf) as [Block[], Block[], Block[]];
  const isSame = (at: (blocks: Block[]) => Block | undefined) =>
    at(from) !== undefined && at(from)!.markup === at(mine)?.markup && at(from)!.markup === at(theirs)?.markup;
  let start = 0;
  while (isSame((blocks) => blocks[start])) start++;
  let tail = 0;
  const shortest = Math.min(from.length, mine.length, theirs.length);
  while (start + tail < shortest && isSame((blocks) => blocks.at(-1 - tail))) tail++;
  const stretch = (blocks: Block[]) => joinBlocks(blocks.slice(start, blocks.length - tail));
  const merged = mergeMarked(stretch(from), stretch(mine), stretch(theirs), isWriting);
  if (merged === null) return null;
  return joinBlocks(from.slice(0, start)) + merged + (tail ? joinBlocks(from.slice(-tail)) : '');
}

function mergeMarked(
  base: string,
  mine: string,
  theirs: string,
  isWriting: boolean,
  kept?: readonly KeptLetters[],
): string | null {
  const isInWords = isWriting && !HAS_PARTED.test(mine);
  const merged = mergeMarkup(base, unmarked(mine), theirs, mine.indexOf(CARET_MARK), isInWords, kept);
  if (!merged) return null;
  const { html, caret } = merged;
  return caret < 0 ? html : html.slice(0, caret) + CARET_MARK + html.slice(caret);
}

/** Whoever has just pressed Enter among somebody's words has written nothing there yet. */
const HAS_PARTED = new RegExp(`<(?:p|h[1-6]|li|blockquote)\\b[^<>]*>(?:<\\w[^<>]*>)*${CARET_MARK}[^<\\s]`);

/**
 * The newer version gives the order. A block that one side took away while the other wrote in it stays; one that only
 * one side knows stands after the block that it follows there.
 */
function mergeBlocks(
  base: string,
  local: string,
  remote: string,
  merge: (was: string | undefined, mine: string, theirs: string) => string | null,
): string | null {
  const before = new Map(blocksOf(base).map(({ id, markup }) => [id, markup]));
  const mine = blocksOf(local);
  const myBlocks = new Map(mine.map(({ id, markup }) => [id, markup]));
  const merged: Block[] = [];
  for (const { id, markup } of blocksOf(remote)) {
    const [was, now] = [before.get(id), myBlocks.get(id)];
    if (now !== undefined) {
      const both = merge(was, now, markup);
      if (both === null) return null;
      merged.push({ id, markup: both });
    } else if (was === undefined || was !== markup) merged.push({ id, markup });
  }
  let after = -1;
  for (const { id, markup } of mine) {
    const at = merged.findIndex((block) => block.id === id);
    if (at >= 0) after = at;
    else if (before.get(id) !== unmarked(markup)) merged.splice(++after, 0, { id, markup });
  }
  return joinBlocks(merged);
}

function mergeBlock(was: string | undefined, mine: string, theirs: string, exact: boolean): string | null {
  // Both sides have a block that was not there before: it came from here, and has been typed in since.
  if (was === undefined || theirs === was || theirs === unmarked(mine)) return mine;
  const asOneEdit = exact ? mergeWordEdit(was, mine, theirs) : null;
  return asOneEdit !== null && isWhole(asOneEdit) ? asOneEdit : mergeWords(was, mine, theirs, !exact);
}

/** Markup whose caret mark has landed inside a tag was put together wrongly. */
function isWhole(html: string): boolean {
  const at = html.indexOf(CARET_MARK);
  return at < 0 || html.lastIndexOf('<', at) <= html.lastIndexOf('>', at);
}

function unmarked(html: string): string {
  return html.replaceAll(CARET_MARK, '');
}
