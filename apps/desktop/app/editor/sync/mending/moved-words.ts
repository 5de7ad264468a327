// A move of a tab, slide, paragraph or row travels as its deletion and its insertion elsewhere, letter by letter. What others
// were doing in it meanwhile is done again where the element stands now: their words go there, and what they had taken
// away, or joined, doesn't come back.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { elementAt, ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { isPartOf } from '#shared/text/is-part-of.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { LETTER } from '#shared/text/words.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import type { Changes } from './changed-places.ts';
import { cellAround, placeOfCell } from './left-in-rows.ts';

/** The shared text in its order, with what was taken out of it as far as that is still known. */
export interface TextRun {
  text: string;
  isGone: boolean;
}

/** What was written in a moved element, tags included: where it stood, where it stands, and where it belongs in the new text. */
export interface LeftBehind {
  was: number;
  is: number;
  length: number;
  belongsAt: number;
  /** How much of what stands before that place goes: the end of a paragraph to which somebody has joined these words. */
  replaces: number;
  /** What somebody had taken away in front of the words. */
  removed: string;
  /** The same stands in its place: whoever has moved the element had seen it, or has worked out the same. */
  isThere?: boolean;
}

export interface AfterMoves {
  left: LeftBehind[];
  /** What somebody had taken away, and whoever moved the element hadn't seen gone. */
  back: { is: number; length: number }[];
}

/**
 * `changes` have led from the text `before`, which consists of `runs`, to the one of `now`. `isRemoved` tells of an element, as it stands
 * there now, whether this person has taken away all of that, where the runs know nothing of it any more.
 */
export function afterMoves(
  before: string,
  now: string,
  changes: Changes,
  runs: readonly TextRun[] = [{ text: before, isGone: false }],
  isRemoved: (id: string, markup: string) => boolean = () => false,
): AfterMoves {
  const [kept, gone, arrived] = stretchesOf(before, changes);
  const isGone = (at: number) => within(gone, at, at + 1).length > 0;
  const after: AfterMoves = { left: [], back: [] };
  // Whoever sorts a long sheet moves thousands of rows: none of them is to cost a look through the page.
  const known = placed(runs);
  let placeOf: ReadonlyMap<string, number> | null = null;
  let joined: ReadonlyMap<string, number> | null = null;
  /** What has moved with other changes in it. */
  const changed: Moved[] = [];
  for (const { is, length } of arrived) {
    let passed = 0;
    for (const { 0: mark, 1: id, index } of now.slice(is, is + length).matchAll(ID_IN_TAG)) {
      placeOf ??= placesOfIds(before);
      const place = placeOf.get(mark);
      const joinedAt = place === undefined ? (joined ??= placesOfJoined(known)).get(mark) : undefined;
      if (index < passed) continue;
      const start = now.lastIndexOf('<', is + index);
      if ((place ?? joinedAt) === undefined) {
        // Whoever moved what holds it hadn't seen it go.
        const isInMoved = changed.some(({ to, moved }) => to <= start && start < to + moved.length);
        const back = isInMoved ? elementAt(now, start) : null;
        if (!back || !isRemoved(id!, back)) continue;
        after.back.push({ is: start, length: back.length });
        passed = start - is + back.length;
        continue;
      }
      const element = elementAt(now, start);
      if (!element) continue;
      const isWhole = start + element.length <= is + length;
      const whole = isWhole ? element : now.slice(start, is + length);
      // Where only a border between two paragraphs has come, the element has not.
      if (!isWhole && !BEGUN_PARAGRAPH.test(whole)) continue;
      const from = joinedAt ?? before.lastIndexOf('<', place);
      const old =
        joinedAt === undefined ? wholeElement(before, from, isGone) : joinedPart(before, from, whole, isGone);
      // Its end may be missing where it has got into another one. In its old place, that has gone, too.
      if (!old || (!isWhole && !isGone(from + old.length - 1))) continue;
      passed = start - is + whole.length;
      const to = joinedAt === undefined ? start : start + whole.indexOf('>') + 1;
      const moved = whole.slice(to - start);
      const end = from + old.length;
      const pieces = piecesOf(known, within(gone, from, end), end);
      const exact = placesIn(moved, pieces);
      if (!exact) {
        changed.push({ from, end, to, moved, pieces });
        // Most of what stands in it may have moved as it was. The cells of a row are known by their places.
        if (!/^<tr\b/i.test(whole)) passed = start - is + whole.indexOf('>');
        continue;
      }
      const backAt = (at: number) => {
        const last = at && exact[at - 1]! + pieces[at - 1]!.text.length;
        return { is: to + last, length: exact[at]! - last };
      };
      const atEnd = pieces.length - 1;
      for (let at = 1; at < atEnd; at++) {
        const back = backAt(at);
        if (back.length > 0 && !standsBelow(now, back)) after.back.push(back);
      }
      for (const run of within(kept, from, end).flatMap((one) => partedWhereJoined(known, one))) {
        const next = pieces.findIndex(({ was }) => was > run.was);
        after.left.push({
          ...run,
          belongsAt: to + exact[next]!,
          replaces: next === atEnd ? backAt(next).length : 0,
          removed: isGone(end - 1) ? '' : removedAt(known, run.was),
        });
      }
    }
  }
  // Of several that are changed, the nearest one around the words counts.
  for (const { from, end, to, moved, pieces } of changed.sort((a, b) => a.end - a.from - b.end + b.from)) {
    let places: number[] | null = null;
    for (const run of within(kept, from, end)) {
      const last = run.was + run.length;
      if (after.left.some(({ was, length }) => was < last && run.was < was + length)) continue;
      const isThere = stoodThere(before, { from, end }, run, moved);
      const next = pieces.findIndex(({ was }) => was > run.was);
      places ??= placesAbout(moved, pieces);
      const beside = besideTag(now, to + places[next]!);
      const belongsAt = LETTER.test(before[run.was - 1] ?? '') ? beside : beside - begunBefore(now, beside);
      after.left.push({
        ...run,
        belongsAt,
        replaces: 0,
        removed: isGone(end - 1) ? '' : removedAt(known, run.was),
        isThere,
      });
    }
  }
  return after;
}

/** In a row, two cells may hold the same: only its own tells of a word. */
function stoodThere(
  before: string,
  { from, end }: Pick<Moved, 'from' | 'end'>,
  { was, length }: Stretch,
  moved: string,
): boolean {
  const last = was + length;
  const around = before.slice(Math.max(from, was - BESIDE), Math.min(end, last + BESIDE));
  const cell = isInTag(before, was) ? null : cellAround(before, was);
  const place = cell ? placeOfCell(moved, cell) : -1;
  if (!moved.includes(around) || place < 0) return moved.includes(around);
  const [old, now] = [wordsFrom(before, before.lastIndexOf('>', was - 1)), wordsFrom(moved, place)];
  return old === now || (now.length > length && now.includes(around.replace(/^.*>|<.*$/gs, '')));
}

/** What stands behind the tag that a place lies in. */
function wordsFrom(text: string, place: number): string {
  const start = text.indexOf('>', place) + 1;
  return text.slice(start, text.indexOf('<', start));
}

const BEGUN_PARAGRAPH = /^<p[\s>][^<>]*>[^<>]*[^<>\s]/i;

interface Moved {
  from: number;
  end: number;
  to: number;
  moved: string;
  pieces: readonly Piece[];
}

/** How much of a word stands right in front of a place. */
function begunBefore(text: string, at: number): number {
  let length = 0;
  while (LETTER.test(text[at - length - 1] ?? '')) length++;
  return length;
}

/** The same place, or the one behind the tag that it lies in, or in front of an end tag. */
function besideTag(text: string, at: number): number {
  if (!isInTag(text, at)) return at;
  const start = text.lastIndexOf('<', at - 1);
  return text[start + 1] === '/' ? start : text.indexOf('>', at) + 1;
}

/** Letters that were left in the middle of words, and where these stand now. */
export interface LeftAmongWords {
  is: number;
  length: number;
  belongsAt: number;
}

/**
 * Whoever has joined a paragraph to one that a colleague was moving takes its words there, and a third may be writing among them: these
 * words come without the tags of an element. Answers what the changes have left of them in the old place.
 */
export function leftAmongWords(before: string, now: string, changes: Changes): LeftAmongWords[] {
  const [kept, gone, arrived] = stretchesOf(before, changes);
  // In a sheet, a value belongs in its cell, and to none of the words around it.
  if (!gone.length || !arrived.length || isOfSheet(before)) return [];
  const goneTo = new Map(gone.map((one) => [one.was + one.length, one]));
  const goneFrom = new Map(gone.map((one) => [one.was, one]));
  // Whoever replaces a word everywhere changes thousands of places, and hardly any of them has arrived elsewhere.
  const all = arrived.map((one) => now.slice(one.is, one.is + one.length)).join('\0');
  const longest = arrived.reduce((most, { length }) => Math.max(most, length), 0);
  return kept.flatMap((run) => {
    const { was, is } = run;
    const first = goneTo.get(was);
    if (!first || isInTag(before, was)) return [];
    const written = before.slice(was, was + run.length);
    const next = written.includes('<') ? undefined : goneFrom.get(was + run.length);
    const { length } = next ? written : restOfWord(before, was);
    if (!length) return [];
    const head = before.slice(Math.max(first.was, before.lastIndexOf('<', was - 1)), was);
    const around = head + (next ? before.slice(next.was, next.was + Math.min(next.length, FAR)) : '');
    if (!around.includes(ELEMENT_ID_ATTR) && around.replace(/<[^<>]*>|\s/g, '').length < ENOUGH) return [];
    if (around.length > longest || !all.includes(around)) return [];
    // They have come back around it, and what reads the same elsewhere is a copy.
    if (now.endsWith(head, is)) return [];
    const there = arrived.find(
      ({ is: at, length: long }) => long >= around.length && now.slice(at, at + long).includes(around),
    );
    return there ? [{ is, length, belongsAt: now.indexOf(around, there.is) + head.length }] : [];
  });
}

/** Several people may have written there: each takes the words that are theirs. */
export function wordsApart(now: string, run: LeftBehind): LeftBehind[] {
  const text = now.slice(run.is, run.is + run.length);
  const words = text.includes('<') ? [] : [...text.matchAll(WORD)];
  if (words.length < 2) return [run];
  return words.map(({ 0: { length }, index }) => ({
    ...run,
    was: run.was + index,
    is: run.is + index,
    length,
  }));
}

/** With the space behind it, and the first with what stands before it. */
const WORD = /(?:^(?:\s|&nbsp;)+)?(?:(?!&nbsp;)\S)+(?:\s|&nbsp;)*/g;

/**
 * Somebody may just have parted it: whoever has moved it has taken along what now stands in the next one. Where no end of it has
 * gone, it was joined to the next one instead, and those behind that are none of it.
 */
function wholeElement(text: string, start: number, isGone: (at: number) => boolean): string | null {
  const first = isGone(start) ? elementAt(text, start) : null;
  if (!first) return null;
  let end = start + first.length;
  while (!isGone(end - 1)) {
    const next = elementAt(text, end);
    if (!next || isGone(end)) return first;
    end += next.length;
  }
  return text.slice(start, end);
}

/**
 * Somebody has joined the moved element to the one before it: only its start tag was gone. Answers its words, which stand there, with the
 * end that has gone along with them.
 */
function joinedPart(
  text: string,
  start: number,
  moved: string,
  isGone: (at: number) => boolean,
): string | null {
  const [end = ''] = /<\/[^<>]*>$/.exec(moved) ?? [];
  const at = end ? text.indexOf(end, start) : -1;
  return at >= 0 && isGone(at) ? text.slice(start, at + end.length) : null;
}

/** Where the words begin of paragraphs whose start tag alone was taken away, by their ids. */
function placesOfJoined(runs: readonly PlacedRun[]): ReadonlyMap<string, number> {
  const places = new Map<string, number>();
  let removed = '';
  for (const [at, { text, isGone, was }] of runs.entries()) {
    if (isGone) removed += text;
    if (isGone && runs[at + 1]?.isGone) continue;
    const [tag] = /<[^<>]*>$/.exec(removed) ?? [];
    const [mark] = tag?.match(ID_IN_TAG) ?? [];
    if (isGone && mark) places.set(mark, was);
    removed = '';
  }
  return places;
}

/** With the space behind it; empty where a word begins. */
function restOfWord(text: string, at: number): string {
  const [rest = ''] = LETTERS.exec(text.slice(at, at + LONGEST_WORD)) ?? [];
  return LETTERS.test(text[at - 1] ?? '') ? rest : '';
}

const LETTERS = /^[\p{L}\p{M}\p{N}]+(?:\s|&nbsp;)*/u;
const LONGEST_WORD = 100;

/** So many letters tell words from others, and no more have to be compared. */
const ENOUGH = 4;
const FAR = 40;

/** So many letters on both sides tell a place from others in which the same is written. */
const BESIDE = 6;

/** It was only taken elsewhere. Of two such twins everybody keeps the first, so this one must stay. */
function standsBelow(now: string, { is, length }: { is: number; length: number }): boolean {
  const end = is + length;
  return Array.from(now.slice(is, end).matchAll(ID_IN_TAG)).some(([mark]) => now.includes(mark, end));
}

/** What the moved element held for everybody. */
interface Piece {
  was: number;
  text: string;
  /** What stood in front of it before somebody took it away. */
  removed: string;
}

interface PlacedRun extends TextRun {
  /** Where it begins, and where the next one does. */
  was: number;
  end: number;
}

function placed(runs: readonly TextRun[]): PlacedRun[] {
  let end = 0;
  return runs.map(({ text, isGone }) => {
    const was = end;
    if (!isGone) end += text.length;
    return { text, isGone, was, end };
  });
}

/** The last one is empty and stands for the end. */
function piecesOf(runs: readonly PlacedRun[], gone: readonly Stretch[], end: number): Piece[] {
  const pieces: Piece[] = [];
  let removed = '';
  const first = firstWhere(runs, (run) => run.end > (gone[0]?.was ?? end));
  for (let at = first; at < runs.length && runs[at]!.was < end; at++) {
    const { text, isGone, was: start, end: next } = runs[at]!;
    if (isGone) {
      if (pieces.length > 0) removed += text;
      continue;
    }
    for (const { was, length } of within(gone, start, next)) {
      pieces.push({ was, text: text.slice(was - start, was - start + length), removed });
      removed = '';
    }
  }
  return [...pieces, { was: end, text: '', removed }];
}

/** Somebody may have joined a paragraph to what they were just writing: its words are known by the tag that stood before them. */
function partedWhereJoined(runs: readonly PlacedRun[], { was, is, length }: Stretch): Stretch[] {
  const parts: Stretch[] = [];
  let start = was;
  for (let at = firstWhere(runs, (run) => run.was > was); (runs[at]?.was ?? Infinity) < was + length; at++) {
    const { was: place, isGone } = runs[at]!;
    if (!isGone || place === start || !BORDER.test(removedAt(runs, place))) continue;
    parts.push({ was: start, is: is + start - was, length: place - start });
    start = place;
  }
  return [...parts, { was: start, is: is + start - was, length: was + length - start }];
}

/** The end of one and the start of another. */
const BORDER = new RegExp(`</[^<>]*>\\s*<[^<>/]*${ID_IN_TAG.source}[^<>]*>$`);

function removedAt(runs: readonly PlacedRun[], place: number): string {
  let removed = '';
  for (let at = firstWhere(runs, ({ was }) => was >= place); runs[at]?.was === place; at++)
    if (runs[at]!.isGone) removed += runs[at]!.text;
  return removed;
}

/** Where the first of each id stands in a text. */
export function placesOfIds(text: string): ReadonlyMap<string, number> {
  const places = new Map<string, number>();
  for (const { 0: mark, index } of text.matchAll(ID_IN_TAG)) if (!places.has(mark)) places.set(mark, index);
  return places;
}

/** Where each piece begins in the moved element, which may hold some of what was removed between them; null if it holds more. */
function placesIn(moved: string, pieces: readonly Piece[]): number[] | null {
  const places = [-1];
  for (let steps = 0; steps < MOST_STEPS && places.length > 0; steps++) {
    const at = places.length - 1;
    const { text, removed } = pieces[at]!;
    const last = at && places[at - 1]! + pieces[at - 1]!.text.length;
    let place = Math.max(last, places[at]! + 1);
    while (place - last <= removed.length && !moved.startsWith(text, place)) place++;
    if (place - last > removed.length || !isPartOf(moved.slice(last, place), removed)) {
      places.pop();
      continue;
    }
    places[at] = place;
    if (at < pieces.length - 1) places.push(-1);
    else if (place + text.length === moved.length) return places;
  }
  return null;
}

const MOST_STEPS = 100_000;

/** The same for an element that was changed in the same moment. */
function placesAbout(moved: string, pieces: readonly Piece[]): number[] {
  const edit = computeMinimalEdit(pieces.map(({ text }) => text).join(''), moved);
  let offset = 0;
  return pieces.map(({ text }) => {
    const place = offset + (edit && edit.index < offset ? edit.insert.length - edit.deleteCount : 0);
    offset += text.length;
    return place;
  });
}

interface Stretch {
  was: number;
  is: number;
  length: number;
}

/** What of them lies between two places of the old text. */
function within(stretches: readonly Stretch[], from: number, end: number): Stretch[] {
  const parts: Stretch[] = [];
  const first = firstWhere(stretches, ({ was, length }) => was + length > from);
  for (let at = first; at < stretches.length && stretches[at]!.was < end; at++) {
    const { was, is, length } = stretches[at]!;
    const start = Math.max(was, from);
    const rest = Math.min(was + length, end) - start;
    if (rest > 0) parts.push({ was: start, is: is + start - was, length: rest });
  }
  return parts;
}

function stretchesOf(before: string, changes: Changes): [kept: Stretch[], gone: Stretch[], arrived: Stretch[]] {
  const [kept, gone, come]: [Stretch[], Stretch[], Stretch[]] = [[], [], []];
  let end = { was: 0, is: 0 };
  for (const { was, is, removed, arrived } of changes) {
    if (was > end.was) kept.push({ ...end, length: was - end.was });
    if (removed) gone.push({ was, is, length: removed.length });
    if (arrived) come.push({ was, is, length: arrived.length });
    end = { was: was + removed.length, is: is + arrived.length };
  }
  if (end.was < before.length) kept.push({ ...end, length: before.length - end.was });
  return [kept, gone, come];
}
