// The answers of a page as its table lists them, and the table's columns.

import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { type ResponseColumn, responsesSchemaFrom } from '#shared/responses/columns.ts';
import type { PageDataset } from '#shared/responses/page-forms.ts';
import { cellText, matchesQuery, type ResponsesQuery } from '#shared/responses/query-conditions.ts';
import type { ResponseRow } from './pipeline.ts';
import { collapseGenericRows, unnestGenericFormData } from './revisions.ts';

/** A dataset with the names of its declared fields. */
export interface PageSet extends PageDataset {
  fields: string[];
}

/** Milliseconds; both ends belong to it. */
export interface DateRange {
  from?: number;
  to?: number;
}

const SAMPLES = 200;

/** Every stored answer, the newest first. */
export function envelope(
  sets: readonly PageSet[],
  { from = -Infinity, to = Infinity }: DateRange,
): ResponseRow[] {
  return sets
    .flatMap(({ id: datasetId, rows }) =>
      rows.map(({ id, at, data }) => ({
        ...{ id, data: data ?? {}, isTest: false, submitterUserId: null, submitterUserDisplayName: null },
        ...{ submitterCookieId: null, createdAt: new Date(Number(at) || 0), datasetId },
      })),
    )
    .filter(({ createdAt }) => createdAt.getTime() >= from && createdAt.getTime() <= to)
    .sort(newestFirst);
}

/** What was saved of one entry again and again is one row, where the page has nothing but plain forms. */
export function viewRows(
  sets: readonly PageSet[],
  range: DateRange,
  query?: ResponsesQuery | null,
): ResponseRow[] {
  const rows = envelope(sets, range);
  const isPlain = sets.length > 0 && sets.every(({ contract }) => contract === GENERIC_ENTRY_CONTRACT);
  const shown = isPlain ? mergedRows(rows) : rows;
  return query ? shown.filter(({ data }) => matchesQuery(data, query)) : shown;
}

/** `samples`: how many of the newest answers are looked at. */
export function schemaFields(sets: readonly PageSet[], samples = SAMPLES): ResponseColumn[] {
  const contracts = new Set(sets.map(({ contract }) => contract));
  const answers = viewRows(sets, {})
    .slice(0, samples)
    .map(({ data }) => data);
  const recorded = [...new Set(sets.flatMap(({ fields }) => fields))];
  return responsesSchemaFrom(answers, recorded, contracts.size === 1 ? [...contracts][0] : undefined) ?? [];
}

/** Rows with the same value of a field come together, those without one last; beside them how many each value has. */
export function groupedBy(
  field: string,
  rows: readonly ResponseRow[],
): { rows: ResponseRow[]; groups: Record<string, number> } {
  const byValue = Map.groupBy(rows, ({ data }) =>
    cellText(Object.hasOwn(data, field) ? data[field] : undefined),
  );
  const groups = [...byValue].sort(
    ([a], [b]) => Number(!a) - Number(!b) || a.localeCompare(b, undefined, { numeric: true }),
  );
  return {
    rows: groups.flatMap(([, members]) => members),
    groups: Object.fromEntries(groups.map(([value, members]) => [value, members.length])),
  };
}

function mergedRows(rows: readonly ResponseRow[]): ResponseRow[] {
  const isEntry = ({ data }: ResponseRow) => typeof data.entryId === 'string' && data.entryId !== '';
  const single = rows.filter((row) => !isEntry(row));
  return [
    ...collapseGenericRows(rows.filter(isEntry)),
    ...single.map((row) => ({ ...row, data: unnestGenericFormData(row.data) })),
  ].sort(newestFirst);
}

function newestFirst(a: ResponseRow, b: ResponseRow): number {
  return b.createdAt.getTime() - a.createdAt.getTime();
}
