// What an edit has written into the cells of a sheet counts as if a person had typed it there. A formatted amount has its number beside
// it: with the old one, the cell would show the old amount again.

import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { formatOn, type GridFormat } from '#shared/sheets/formats/grid-format.ts';
import { partsOfSerial } from '#shared/sheets/formula/date-serials.ts';
import { withEnglishMonth } from '#shared/sheets/formula/month-names.ts';
import { cellsAround, newMoment } from '#shared/sheets/formula/new-moments.ts';
import {
  numberWithComma,
  parseNumericText,
  readerAmong,
  withMinus,
  withoutCurrency,
} from '#shared/sheets/formula/numeric-text.ts';
import { inTableSigns } from '#shared/sheets/formula/table-signs.ts';
import { momentOf, writtenMoment } from '#shared/sheets/formula/written-days.ts';
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { Element } from '../source/page-tree.ts';
import { PatchableHtml } from '../source/patchable-html.ts';
import { elementChildren, languageAt, tableRows, treeGridIO } from './tree-grid.ts';

export function takeNewCellTexts(before: string, after: string): string {
  if (before === after || !after.includes(GRID_ATTRS.grid)) return after;
  const [earlier, page] = [new PatchableHtml(before), new PatchableHtml(after)];
  const known = new Map(
    gridsOf(earlier).flatMap(({ cells }) => cells.map(([key, cell]) => [key, held(earlier, cell)] as const)),
  );
  const textsOf = new Map<string, Set<string>>();
  for (const { text, number } of known.values())
    if (number !== null) textsOf.set(number, (textsOf.get(number) ?? new Set<string>()).add(text));
  for (const { table, cells } of gridsOf(page)) {
    const locale = gridLocaleForLang(languageAt(table));
    const all = cells.map(([, cell, col]) => ({ col, ...held(page, cell) }));
    const read = readerAmong(
      all.flatMap(({ text, number }) => (number === null ? text : [])),
      locale,
    );
    const booked = new Set(
      all.flatMap(({ col, text, number }) => (Number(number) < 0 && /^[^\d]*\(/.test(text) ? col : [])),
    );
    /** "(1,300)" is below zero where others of its column are written so. */
    const inTheBooks = (text: string, col: number) => {
      const amount = withoutCurrency(withMinus(text));
      return withMinus(text) === text || !booked.has(col) ? null : (read(amount) ?? parseNumericText(amount));
    };
    const told = new Set<number>();
    const formatAt = formatReader(page, table);
    const momentIn = momentReader(page, table, cells, formatAt);
    for (const [key, cell, col] of cells) {
      const was = known.get(key);
      const { text, number, formula } = held(page, cell);
      const written = formula ?? (isWrittenFormula(text) && text !== was?.text ? text : null);
      // The page may be in another language now.
      const meant = written && inTableSigns(written, locale);
      if (meant && meant !== formula) page.setAttr(cell, GRID_ATTRS.formula, meant);
      if (text === was?.text || formula !== null) continue;
      if (number === null) {
        if (written !== null) continue;
        const amount = read(withoutCurrency(text));
        if (amount !== null) told.add(col);
        const counts = amount ?? inTheBooks(text, col) ?? momentIn(cell, col);
        if (counts !== null) page.setAttr(cell, GRID_ATTRS.value, String(counts));
        continue;
      }
      // The edit may have brought the new number, too. In a copy of another row, it is that of the old text.
      const texts = textsOf.get(number);
      const old = number === was?.number ? was.text : texts?.values().next().value;
      if (old === undefined || (number !== was?.number && texts?.has(text))) continue;
      if (written === null && number !== was?.number && isShownFiner(text, old, Number(number))) continue;
      const typed = written === null ? (numberIn(text, old, Number(number)) ?? inTheBooks(text, col)) : null;
      if (typed === null) page.removeAttr(cell, GRID_ATTRS.value);
      else page.setAttr(cell, GRID_ATTRS.value, String(typed));
    }
    if (locale.decimal === '.') continue;
    // "1.200" has no number beside it where it was written before the page's language counted. It says what those below it say.
    for (const [, cell, col] of cells) {
      const { text, number, formula } = held(page, cell);
      const amount = told.has(col) && number === null && formula === null ? read(withoutCurrency(text)) : null;
      if (amount !== null) page.setAttr(cell, GRID_ATTRS.value, String(amount));
    }
  }
  return page.serialize();
}

/** The format that a cell is shown by: its own, else its column's. */
function formatReader(page: PatchableHtml, table: Element) {
  const io = treeGridIO(page);
  return (cell: Element, col: number): GridFormat | null => {
    const column = io.col(table, col);
    return formatOn(io, cell) ?? (column && formatOn(io, column));
  };
}

/** Reads a day in a new row of a list, which has its number then, as if it was typed there. */
function momentReader(
  page: PatchableHtml,
  table: Element,
  cells: readonly SheetCell[],
  formatAt: ReturnType<typeof formatReader>,
) {
  let columns: Map<number, Element[]> | undefined;
  return (cell: Element, col: number): number | null => {
    const text = withEnglishMonth(page.text(cell).trim(), languageAt(table));
    if (momentOf(text, 'day', true) === null) return null;
    columns ??= new Map(
      Array.from(
        Map.groupBy(cells, ([, , its]) => its),
        ([its, all]) => [its, all.map(([, each]) => each)],
      ),
    );
    const below = columns.get(col)!;
    return newMoment(text, {
      kind: formatAt(cell, col)?.kind,
      near: cellsAround(below.indexOf(cell), (row) => {
        const other = below[row];
        return other ? [page.text(other).trim(), page.attr(other, GRID_ATTRS.value)] : null;
      }),
      order: gridLocaleForLang(languageAt(table)).dayOrder ?? 'month',
    });
  };
}

type SheetCell = [key: string, cell: Element, col: number];

interface HeldByCell {
  text: string;
  number: string | null;
  formula: string | null;
}

function held(page: PatchableHtml, cell: Element): HeldByCell {
  const [number, formula] = [GRID_ATTRS.value, GRID_ATTRS.formula].map((name) => page.attr(cell, name)) as [
    string | null,
    string | null,
  ];
  return { text: page.text(cell).trim(), number, formula };
}

/** With their cells by their ids, or else by their places. */
function gridsOf(page: PatchableHtml): { table: Element; cells: SheetCell[] }[] {
  return page.all(`table[${GRID_ATTRS.grid}]`).map((table, at) => ({
    table,
    cells: tableRows(table).flatMap((row, r) =>
      elementChildren(row)
        .filter(({ name }) => name === 'td' || name === 'th')
        .map((cell, c) => [page.attr(cell, ELEMENT_ID_ATTR) ?? `${at} ${r} ${c}`, cell, c]),
    ),
  }));
}

/**
 * Whether the text is the number that stands elsewhere as `old`, only shown with more of its digits, or as a month: 1234.567 is
 * "$1,235" there and "$1,234.57" here.
 */
function isShownFiner(text: string, old: string, number: number): boolean {
  const [shown, before] = [numberIn(text, old, number), numberIn(old, old, number)];
  if (shown === null) {
    if (!(Math.abs(number) <= LAST_DAY)) return false;
    const { d } = partsOfSerial(Math.floor(number));
    return writtenMoment(`${d} ${text}`, []) === number;
  }
  const [off, offBefore] = [shown, before ?? Number.NaN].map((one) => Math.abs(one - number)) as [
    number,
    number,
  ];
  return (
    off < offBefore &&
    DIGITS.some((digits) => Number(shown.toFixed(digits)) === shown && off <= HALF / 10 ** digits)
  );
}

/** 31 December 9999. Larger numbers are amounts. */
const LAST_DAY = 2_958_465;
const DIGITS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10];
/** Such as 1.005, which is shown as 1.01, and is a little less in a computer. */
const HALF = 0.5 + 1e-6;

/** Written as the old text was, which stood there for that number. */
function numberIn(shown: string, before: string, number: number): number | null {
  const [text, old] = number < 0 ? [withMinus(shown), withMinus(before)] : [shown, before];
  const typed = withoutCurrency(text);
  const [withCommas, withPoints] = [numberWithComma(typed), parseNumericText(typed)];
  // A translation writes it as the other language does.
  if (withCommas === number || withPoints === number) return number;
  const amount = (numberWithComma(old) === number ? withCommas : null) ?? withPoints;
  if (amount === null) return writtenMoment(text, [[old, String(number)]]);
  return old.endsWith('%') && !text.endsWith('%') ? amount / 100 : amount;
}
