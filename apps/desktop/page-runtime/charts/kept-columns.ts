/**
 * A table can come anew with other columns, as when Vyr has changed it, or when that is taken back. Nobody tells its charts: they know
 * their columns by the headings.
 */
import { CHART_RANGES, chartRangeColumn } from '#shared/charts/table/markers.ts';
import type { LineEdit } from '#shared/sheets/formula/adjust-references.ts';
import { getOrAssignElementId } from '../core/identity/element-ids.ts';
import { addressMapOf, invalidateGridRows } from '../sheets/cells/table-views.ts';

/** What each chart named when it was last looked at, and the headings of its table then. */
const known = new Map<string, { ranges: string; headings: readonly string[] }>();

/** `headings` are those of its table now. */
export function noteColumns(figure: Element, headings: readonly string[]): void {
  // With an undo, a column of its own may come back to its place.
  if (hasLostOwn(figure, editsSince(figure, headings))) return;
  known.set(getOrAssignElementId(figure), { ranges: rangesOf(figure), headings });
}

/** For a chart that has just come. */
export function learnColumns(figure: Element, table: HTMLTableElement): void {
  if (!known.has(getOrAssignElementId(figure))) noteColumns(figure, headingsOf(table));
}

/**
 * The columns that have come and gone without a word to the chart. None when one of its own has gone: the chart shows what stands there
 * until that is back.
 */
export function untoldColumns(figure: Element, headings: readonly string[]): LineEdit[] {
  const edits = editsSince(figure, headings);
  return hasLostOwn(figure, edits) ? [] : edits;
}

export function headingsOf(table: HTMLTableElement): string[] {
  invalidateGridRows(table);
  const rows = addressMapOf(table).at.slice(0, table.tHead?.rows.length || 1);
  return (rows[0] ?? []).map((_, col) => rows.map((row) => row[col]?.textContent?.trim()).join('\n'));
}

function editsSince(figure: Element, headings: readonly string[]): LineEdit[] {
  const before = known.get(getOrAssignElementId(figure));
  // Whoever has changed what the chart names has seen the new columns.
  return before?.ranges === rangesOf(figure) ? editsByHeadings(before.headings, headings) : [];
}

/** What makes the second row of headings of the first; nothing when columns have come and gone, or have other names. */
export function editsByHeadings(before: readonly string[], after: readonly string[]): LineEdit[] {
  const hasMore = after.length > before.length;
  const [few, many] = hasMore ? [before, after] : [after, before];
  const others: number[] = [];
  for (const [at, heading] of many.entries()) if (heading !== few[at - others.length]) others.push(at);
  if (others.length !== many.length - few.length) return [];
  if (hasMore) return others.map((index) => ({ kind: 'insertCol', index }));
  return others.reverse().map((index) => ({ kind: 'deleteCol', index }));
}

function hasLostOwn(figure: Element, edits: readonly LineEdit[]): boolean {
  const ranges = CHART_RANGES.flatMap((name) => figure.getAttribute(name)?.split(',') ?? []);
  const own = ranges.map((range) => chartRangeColumn(range));
  return edits.some(({ kind, index }) => kind === 'deleteCol' && own.includes(index));
}

/** Without the rows: a chart shows all of them. */
function rangesOf(figure: Element): string {
  return CHART_RANGES.map((name) => figure.getAttribute(name)?.replace(/\d+(?=[:,]|$)/g, '')).join();
}
