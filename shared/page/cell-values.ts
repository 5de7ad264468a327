// What a cell of a sheet holds is one thing. Where two people put another value in its place, one of both stands there in the end:
// put together letter by letter, the "2" that became "982" here and "1416" there would be "98 1416".
import { GRID_ATTRS } from '../sheets/grid-attrs.ts';
import { computeMinimalEdit, type TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { SHEET_TAB } from './format/page-kind.ts';
import { ID_IN_TAG } from './mend-blocks.ts';

/** A value that takes the place of another one, as the splice that puts it there. */
export interface CellValue extends TextSplice {
  /** It was worked out, and nobody has typed it. */
  isResult: boolean;
}

/**
 * The cells of a sheet that hold another value in `next`, from its end to its start. None where rows or cells have come, gone or moved.
 * Whoever writes on in a text that stands there puts in no other value.
 */
export function valuesBetween(prev: string, next: string): CellValue[] {
  const edit = computeMinimalEdit(prev, next);
  if (!edit || !isInSheet(prev, edit.index)) return [];
  const from = cellStart(prev, edit.index - '<td'.length);
  CELL_END.lastIndex = Math.max(from, edit.index + edit.deleteCount - '</td'.length);
  const to = CELL_END.test(prev) ? CELL_END.lastIndex : prev.length;
  const [before, after] = [prev.slice(from, to), next.slice(from, to + next.length - prev.length)];
  const [old, now] = [before.split(ROW_END), after.split(ROW_END)];
  if (old.length !== now.length) return [];
  const values: CellValue[] = [];
  let start = from;
  for (const [at, row] of old.entries()) {
    const inRow = row === now[at] ? [] : valuesInRow(row, now[at]!);
    if (!inRow) return [];
    for (const value of inRow) values.push({ ...value, index: start + value.index });
    start += row.length + ROW_END.length;
  }
  return values.reverse();
}

const ROW_END = '</tr>';

/** Null where it has other cells by now. */
function valuesInRow(row: string, next: string): CellValue[] | null {
  const [old, now] = [cellsIn(row), cellsIn(next)];
  if (old.length !== now.length || idsIn(row) !== idsIn(next)) return null;
  return old.flatMap(({ index, words, holder, isFormula }, at): CellValue[] => {
    const { words: insert, ...will } = now[at]!;
    if (words === null || !insert || holder !== will.holder) return [];
    // The same number can be a result now, or no longer.
    if (insert === words && isFormula === will.isFormula) return [];
    if (!isFormula && !will.isFormula && isWrittenOn(words, insert)) return [];
    return [{ index, deleteCount: words.length, insert, isResult: will.isFormula }];
  });
}

/** For each value that was put into `prev`, what puts it into a text that others have changed, if that has the cell. */
export function valuesBeside(
  text: string,
  prev: string,
  values: readonly CellValue[],
): Map<CellValue, CellValue> {
  const marks = values.map(({ index }) => markOf(prev, index));
  const wanted = new Set(marks.map((mark) => mark?.id));
  const places = new Map<string, number>();
  for (const { 0: id, index } of text.matchAll(ID_IN_TAG))
    if (wanted.has(id) && !places.has(id)) places.set(id, index);
  const there = new Map<CellValue, CellValue>();
  for (const [at, value] of values.entries()) {
    const mark = marks[at];
    const place = places.get(mark?.id ?? '');
    const cell = place === undefined ? undefined : cellFrom(text, text.lastIndexOf('<', place), mark!.inRow);
    if (cell && cell.words !== null)
      there.set(value, { ...value, index: cell.index, deleteCount: cell.words.length });
  }
  return there;
}

/** Takes the formula out of the cell whose value begins there. Null where there is none, or no cell. */
export function withoutFormula(text: string, index: number): TextSplice | null {
  const start = cellStart(text, index);
  const [cell] = cellsIn(text, start, 1);
  const formula = cell?.index === index ? FORMULA.exec(cell.tag) : null;
  return formula ? { index: start + formula.index, deleteCount: formula[0].length, insert: '' } : null;
}

const FORMULA = new RegExp(` ${GRID_ATTRS.formula}="[^"]*"`);

/**
 * What two people have made of one text, and that text itself. A cell to which both have given another value holds the same in all three:
 * the value of the first, unless that was only worked out and the other one typed. `plain` takes out of it what only the first text
 * may hold.
 */
export function withValuesOfBoth(
  base: string,
  one: string,
  other: string,
  plain: (words: string) => string = (words) => words,
): [base: string, one: string, other: string] {
  [one, other] = intoMergedCells(base, one, other, plain);
  [other, one] = intoMergedCells(base, other, one, plain);
  const texts = [base, one, other];
  const [known, mine, theirs] = texts.map(namedCells) as [NamedCells, NamedCells, NamedCells];
  const splices: [TextSplice[], TextSplice[], TextSplice[]] = [[], [], []];
  for (const [id, cell] of mine) {
    const [was, there] = [known.get(id), theirs.get(id)];
    const words = plain(cell.words);
    if (!was || !there || isSame(was, { ...cell, words }) || isSame(was, there)) continue;
    if (!cell.isFormula && !was.isFormula && isWrittenOn(was.words, words)) continue;
    const isTheirs = words === was.words || (there.words !== was.words && cell.isFormula && !there.isFormula);
    // Of a tag that only one has changed, it is that one's.
    const start = startOf(
      startOf(cell) === startOf(was) || (isTheirs && startOf(there) !== startOf(was)) ? there : cell,
    );
    for (const [at, one] of [was, cell, there].entries()) {
      const own = at === 1 ? cell.words : words;
      const length = startOf(one).length;
      const insert = start + (isTheirs ? there.words : own);
      splices[at]!.push({ index: one.index - length, deleteCount: length + one.words.length, insert });
    }
  }
  const fromEnd = (some: TextSplice[]) => some.sort((a, b) => b.index - a.index);
  return texts.map((text, at) => withSplices(text, fromEnd(splices[at]!))) as [string, string, string];
}

/**
 * Who has made `merged` of the text may have merged cells in it. What `other` holds anew in these goes where their words went, as if it had
 * been there before.
 */
function intoMergedCells(
  base: string,
  merged: string,
  other: string,
  plain: (words: string) => string,
): [merged: string, other: string] {
  if (String(merged.match(SPAN)) === String(base.match(SPAN))) return [merged, other];
  const [known, mine, theirs] = [base, merged, other].map(namedCells) as [NamedCells, NamedCells, NamedCells];
  const [into, back]: [TextSplice[], TextSplice[]] = [[], []];
  const done = new Set<string>();
  for (const [id, cell] of mine) {
    const was = known.get(id);
    if (!was || spansOf(cell.tag) === spansOf(was.tag) || !MERGED.test(cell.tag)) continue;
    let left = plain(cell.words);
    const words: string[] = [];
    let hasWritten = false;
    // Cells may also have gone with a row or column: what stands there is none of its words.
    let room = cellsCovered(cell.tag);
    for (const [part, old] of known) {
      if (room <= 0) break;
      if (old.index < was.index) continue;
      const there = theirs.get(part);
      const isWritten =
        there !== undefined && plain(there.words) !== old.words && spansOf(there.tag) === spansOf(old.tag);
      // They may have been merged with what is new in them.
      const isThere =
        isWritten && plain(there.words).trim() !== '' && left.startsWith(plain(there.words).trim());
      const held = (isThere ? there : old).words.trim();
      if ((part !== id && mine.has(part)) || done.has(part) || !left.startsWith(held)) continue;
      done.add(part);
      room -= cellsCovered(old.tag);
      left = left.slice(held.length).trimStart();
      words.push(isWritten ? plain(there.words).trim() : held);
      if (!isWritten) continue;
      hasWritten = true;
      const start = startOf(there).length;
      const insert = startOf(old) + old.words;
      back.push({ index: there.index - start, deleteCount: start + there.words.length, insert });
    }
    if (!hasWritten) continue;
    const start = startOf(cell);
    const marks = Array.from(cell.words).filter((letter) => !plain(letter));
    const insert = start.replace(OF_VALUE, '') + [...words, left].filter(Boolean).join(' ') + marks.join('');
    into.push({ index: cell.index - start.length, deleteCount: start.length + cell.words.length, insert });
  }
  const fromEnd = (some: TextSplice[]) => some.sort((a, b) => b.index - a.index);
  return [withSplices(merged, fromEnd(into)), withSplices(other, fromEnd(back))];
}

const SPAN = / (?:col|row)span="\d+"/gi;
const MERGED = /<t[dh]\b[^<>]*? (?:col|row)span="(?!1")/i;
const OF_VALUE = new RegExp(` (?:${GRID_ATTRS.formula}|${GRID_ATTRS.value})="[^"]*"`, 'g');

/** How many columns and rows a cell with this tag covers, as it is written: browsers read "100%", too. */
export function spansOf(tag: string): string {
  return SPANS.map((name) => tag.match(` ${name}="([^"]*)"`)?.[1] ?? '1').join();
}

/** Whether a cell of a page covers as many as one with this tag. */
export function coversAsMany(cell: { getAttribute(name: string): string | null }, tag: string): boolean {
  return spansOf(tag) === SPANS.map((name) => cell.getAttribute(name) ?? '1').join();
}

const SPANS = ['colspan', 'rowspan'];

function cellsCovered(tag: string): number {
  return spansOf(tag)
    .split(',')
    .reduce((covered, span) => covered * (Number.parseInt(span, 10) || 1), 1);
}

function isSame(one: Cell, other: Cell): boolean {
  return one.words === other.words && startOf(one) === startOf(other);
}

function startOf({ tag, holder }: Cell): string {
  return tag + holder;
}

interface Cell {
  tag: string;
  /** Where its words begin. */
  index: number;
  /** Null where it holds more than words. */
  words: string | null;
  /** What makes all of them bold or red. */
  holder: string;
  isFormula: boolean;
}

const TAG = /<t[dh](?=[\s>])(?:"[^"]*"|[^<>"])*>/gi;
const CELL_END = /<\/t[dh]>/gi;
const WORDS = /^((?:<[a-z](?:"[^"]*"|[^<>"])*>)*)([^<>]*)(?:<\/[a-z]+>)*$/i;

function cellsIn(text: string, start = 0, most = Number.POSITIVE_INFINITY): Cell[] {
  const cells: Cell[] = [];
  TAG.lastIndex = start;
  for (let tag = TAG.exec(text); tag; tag = cells.length < most ? TAG.exec(text) : null) {
    const from = tag.index + tag[0].length;
    CELL_END.lastIndex = from;
    const end = CELL_END.exec(text)?.index;
    const [, holder = '', words = null] = WORDS.exec(text.slice(from, end)) ?? [];
    const isFormula = tag[0].includes(` ${GRID_ATTRS.formula}=`);
    cells.push({ tag: tag[0], index: from + holder.length, words, holder, isFormula });
  }
  return cells;
}

type NamedCells = ReadonlyMap<string, Cell & { words: string }>;

/** Those of a long sheet have no ids: they are known by their places, as long as nobody has put in a column. */
function namedCells(text: string): NamedCells {
  const cells = new Map<string, Cell & { words: string }>();
  let start = 0;
  for (const row of text.split(/(?=<tr[\s>])/i)) {
    const rowId = row.slice(0, row.indexOf('>')).match(ID_IN_TAG)?.[0];
    const all = cellsIn(row);
    for (const [at, { words, ...cell }] of all.entries()) {
      const id = cell.tag.match(ID_IN_TAG)?.[0] ?? (rowId && `${rowId} ${at} of ${all.length}`);
      if (id && words !== null && !cells.has(id)) cells.set(id, { ...cell, index: start + cell.index, words });
    }
    start += row.length;
  }
  return cells;
}

/** A cell by its own id, or, in a long sheet, by that of its row and its place there. */
function markOf(text: string, words: number): { id: string; inRow: number } | null {
  const start = cellStart(text, words);
  const own = cellsIn(text, start, 1)[0]?.tag.match(ID_IN_TAG)?.[0];
  if (own) return { id: own, inRow: 0 };
  const row = text.lastIndexOf('<tr', start);
  const id = row < 0 ? null : text.slice(row, text.indexOf('>', row)).match(ID_IN_TAG)?.[0];
  return id ? { id, inRow: cellsIn(text.slice(row, start)).length } : null;
}

/** `start` is where the cell begins, or its row. */
function cellFrom(text: string, start: number, inRow: number): Cell | undefined {
  const cell = cellsIn(text, start, inRow + 1)[inRow];
  const rowEnd = text.indexOf('</tr', start);
  return cell && (rowEnd < 0 || cell.index < rowEnd) ? cell : undefined;
}

/** The last cell that begins before a place, or else the table. */
function cellStart(text: string, at: number): number {
  let start = text.lastIndexOf('<t', at);
  while (start > 0 && !/^<t(?:[dh]|able)/i.test(text.slice(start, start + 6)))
    start = text.lastIndexOf('<t', start - 1);
  return Math.max(0, start);
}

function idsIn(text: string): string {
  return (text.match(ID_IN_TAG) ?? []).join();
}

/** In the tables of a document, each letter is shared as it is typed. */
function isInSheet(text: string, at: number): boolean {
  // To be asked of each letter in a book.
  if (/<\/?(?:p|h[1-6]|li|div)\b(?!.*<\/?t[dhr]\b)/is.test(text.slice(Math.max(0, at - NEAR), at)))
    return false;
  const table = text.lastIndexOf('<table', at);
  if (table < 0 || !text.slice(table, text.indexOf('>', table)).includes(` ${GRID_ATTRS.grid}=`)) return false;
  return text.lastIndexOf(SHEET_TAB, table) > text.lastIndexOf(' data-lx-doc-tab', table);
}

const NEAR = 200;

/** Words have come, gone or become others beside some that stay. Numbers don't: each is another value. */
function isWrittenOn(was: string, now: string): boolean {
  const words = new Set(now.split(/\s+/));
  const [kept, gone] = [true, false].map((isKept) =>
    was.split(/\s+/).filter((word) => words.has(word) === isKept),
  );
  return kept!.some((word) => /\p{L}{2}/u.test(word)) && !gone!.some((word) => /\d/.test(word));
}
