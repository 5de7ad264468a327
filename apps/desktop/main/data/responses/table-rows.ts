// The answers of a page as its table lists them, and the table's columns.

import { ASSESSMENT_ENTRY_CONTRACT, GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { type ResponseColumn, responsesSchemaFrom } from '#shared/responses/columns.ts';
import type { PageDataset } from '#shared/responses/page-forms.ts';
import {
  matchesQuery,
  type NumberReader,
  numberReader,
  type ResponsesQuery,
} from '#shared/responses/query-conditions.ts';
import { type FieldLabels, withFieldLabels } from './field-labels.ts';
import type { ResponseRow } from './pipeline.ts';
import { type DateRange, newestFirst, rememberedFor, shapedRowsOf } from './shaped-rows.ts';

/** A dataset with the names of its declared fields. */
export interface PageSet extends PageDataset {
  fields: string[];
  /** Where its form stands, as a relative path. */
  page?: string;
  pageText?: string;
  /** It was taken out of the page before anybody had answered. */
  isGone?: boolean;
  /** What that calls them now. */
  labels?: FieldLabels;
}

const SAMPLES = 200;

/** Every stored answer, the newest first. */
export function envelope(sets: readonly PageSet[], range: DateRange): readonly ResponseRow[] {
  return together(sets.map((set) => shapedRowsOf(set).rows(range)));
}

/** What was saved of one entry again and again is one row, where the page has nothing but plain forms. */
export function viewRows(
  sets: readonly PageSet[],
  range: DateRange,
  query?: ResponsesQuery | null,
): readonly ResponseRow[] {
  const isPlain = sets.every(({ contract }) => contract === GENERIC_ENTRY_CONTRACT);
  const rows = isPlain ? together(sets.map((set) => shapedRowsOf(set).entries(range))) : envelope(sets, range);
  if (!query?.conditions.length) return rows;
  const question = `query ${JSON.stringify(query)}`;
  return rememberedFor(rows, question, () => {
    const readers = new Map<string, NumberReader>();
    const readerOf = (field: string) => {
      const reader = readers.get(field) ?? numberReader(rows.map(({ data }) => data[field]));
      readers.set(field, reader);
      return reader;
    };
    return rows.filter(({ data }) => matchesQuery(data, query, readerOf));
  });
}

/** `samples`: how many of the newest answers are looked at. */
export function schemaFields(sets: readonly PageSet[], samples = SAMPLES): ResponseColumn[] {
  const contracts = new Set(sets.map(({ contract }) => contract));
  const answers = viewRows(sets, {})
    .slice(0, samples)
    .map(({ data }) => data);
  const recorded = [...new Set(sets.flatMap(fieldsOf))];
  const columns = responsesSchemaFrom(answers, recorded, contracts.size === 1 ? [...contracts][0] : undefined);
  return withFieldLabels(
    columns ?? [],
    sets.flatMap(({ labels = [] }) => labels),
  );
}

/** Quizzes declare no fields: those that somebody has added to one are known by their labels. */
function fieldsOf({ contract, fields, labels }: PageSet): string[] {
  return contract === ASSESSMENT_ENTRY_CONTRACT && labels ? [...fields, ...labels.keys()] : fields;
}

function together(lists: readonly (readonly ResponseRow[])[]): readonly ResponseRow[] {
  return lists.length === 1 ? lists[0]! : lists.flat().sort(newestFirst);
}
