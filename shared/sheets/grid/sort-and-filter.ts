// The order in which a sort puts the rows of a grid, and the rows that a filter hides. Both are kept on the table as text:
// "2:desc" for a sort, "1:red,blue" for a filter.
import { parseNumericText } from '../formula/numeric-text.ts';
import type { GridLocale } from '../formula/values.ts';
import { daysOfColumn } from '../formula/written-days.ts';
import type { GridModel } from './grid-model.ts';

export interface GridSort {
  col: number;
  dir: 'asc' | 'desc';
}

export interface GridFilter {
  col: number;
  /** The values that stay; the empty text for blank cells. */
  keep: string[];
}

/** Which rows of a table are data. */
export interface RowZones {
  headerRows?: number;
  footerRows?: number;
  notData?: ReadonlySet<number>;
}

export function formatGridSort({ col, dir }: GridSort): string {
  return `${col}:${dir === 'desc' ? 'desc' : 'asc'}`;
}

/** Blanks alone are written as a lone comma, since nothing behind the colon keeps nothing. */
export function formatGridFilter({ col, keep }: GridFilter): string {
  return `${col}:${keep.length && keep.every((value) => value === '') ? ',' : keep.join(',')}`;
}

export function parseGridFilter(text: string | null): GridFilter | null {
  const [, col, rest = ''] = /^\s*(\d+):(.*)$/s.exec(text ?? '') ?? [];
  if (!col) return null;
  const values = rest.trim() === '' ? [] : rest.split(',').map((value) => value.trim());
  return { col: Number(col), keep: [...new Set(values)] };
}

/** Numbers before texts, blanks behind everything. */
export function compareGridCells(a: string, b: string, locale: GridLocale): number {
  const [one, other] = [a.trim(), b.trim()];
  if (!one || !other) return Number(!one) - Number(!other);
  const [x, y] = [parseNumericText(one), parseNumericText(other)];
  if (x !== null && y !== null) return x - y;
  if (x !== null || y !== null) return x !== null ? -1 : 1;
  return collatorOf(locale).compare(one, other);
}

/** The old index of each row in its new place. */
export function gridSortOrder(model: GridModel, { col, dir }: GridSort, zones: RowZones = {}): number[] {
  const { before, data, notData, after } = zonesOf(model, zones);
  const texts = new Map(data.map((row) => [row, model.text[row]?.[col] ?? '']));
  const dayIn = daysOfColumn([...texts.values()], model.locale.lang);
  const cells = data.map((row) => {
    const text = texts.get(row)!;
    const day = dayIn(text);
    return { row, text, day, value: day === null ? text : String(day) };
  });
  const sorted = cells.sort((a, b) => {
    let order = compareGridCells(a.value, b.value, model.locale);
    // Of one day, the times behind it decide.
    if (order === 0 && a.day !== null && b.day !== null) order = compareGridCells(a.text, b.text, model.locale);
    return dir === 'desc' && a.text.trim() && b.text.trim() ? -order : order;
  });
  return [...before, ...sorted.map(({ row }) => row), ...notData, ...after];
}

/**
 * The rows to sort for somebody who stands in that row: those between two totals, or two empty rows. A total that went along with others, or
 * had other rows put above it, would add up something else; and below an empty row stands another list, or a note.
 */
export function blockToSort(
  { headerRows = 1, footerRows = 0, notData = new Set() }: RowZones,
  row: number,
  rows: number,
  isEmpty: (row: number) => boolean = () => false,
): Required<Pick<RowZones, 'headerRows' | 'footerRows'>> {
  const end = rows - footerRows;
  const isBetween = (at: number) => notData.has(at) || isEmpty(at);
  let from = Math.max(headerRows, Math.min(row, end - 1));
  while (from > headerRows && isBetween(from)) from--;
  while (from < end && isEmpty(from)) from++;
  let to = from;
  while (to < end && !isBetween(to)) to++;
  while (from > headerRows && !isBetween(from - 1)) from--;
  return { headerRows: from, footerRows: rows - to };
}

export function gridFilterHidden(
  model: GridModel,
  { col, keep }: GridFilter,
  zones: RowZones = {},
): Set<number> {
  const kept = new Set(keep);
  return new Set(
    zonesOf(model, zones).data.filter((row) => !kept.has(filterValue(model.text[row]?.[col] ?? ''))),
  );
}

/** What a filter knows a cell by. Commas part its values: an amount with one is known by its number. */
export function filterValue(text: string): string {
  const value = text.trim();
  return (value.includes(',') ? parseNumericText(value)?.toString() : null) ?? value;
}

/** What a filter of the column can keep, in the order in which it comes first. */
export function distinctColumnValues(model: GridModel, col: number, zones: RowZones = {}): string[] {
  return [...new Set(zonesOf(model, zones).data.map((row) => filterValue(model.text[row]?.[col] ?? '')))];
}

function zonesOf({ text }: GridModel, { headerRows = 1, footerRows = 0, notData = new Set() }: RowZones) {
  const rows = text.map((_, row) => row);
  const head = Math.min(headerRows, rows.length);
  const foot = Math.max(head, rows.length - footerRows);
  const body = rows.slice(head, foot);
  return {
    before: rows.slice(0, head),
    data: body.filter((row) => !notData.has(row)),
    notData: body.filter((row) => notData.has(row)),
    after: rows.slice(foot),
  };
}

const collators = new Map<string, Intl.Collator>();

function collatorOf({ decimal }: GridLocale): Intl.Collator {
  const lang = decimal === ',' ? 'de-DE' : 'en-US';
  let collator = collators.get(lang);
  if (!collator) {
    collator = new Intl.Collator(lang, { numeric: true, sensitivity: 'base' });
    collators.set(lang, collator);
  }
  return collator;
}
