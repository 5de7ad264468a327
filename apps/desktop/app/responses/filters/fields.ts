// What one can ask of a column, by what it holds.
import type { ResponseColumn } from '#shared/responses/columns.ts';
import type { QueryCondition, QueryOperator } from '#shared/responses/query-conditions.ts';
import type { ResponsesAnalytics } from '#shared/responses/routes.ts';
import type { Translate } from '../../core/words/translate.ts';
import { columnLabel, isNumeric, type ResponseColumnMeta } from '../table/column-facts.ts';

export type FilterKind = 'enum' | 'text' | 'number';

export interface FilterField {
  name: string;
  label: string;
  kind: FilterKind;
  /** Values to choose from. */
  options: readonly string[];
}

/** A condition as its chip shows it. */
export interface ChipCondition extends QueryCondition {
  id: string;
  fieldLabel: string;
  kind: FilterKind;
}

/**
 * The order is the order of the menu. The first entry is highlighted when the step begins, so
 * Enter alone picks is_any_of for an enum, contains for a text and eq for a number.
 */
export const OPERATORS: Record<FilterKind, readonly QueryOperator[]> = {
  enum: ['is_any_of', 'is', 'is_not', 'contains', 'empty', 'not_empty'],
  text: ['contains', 'not_contains', 'is', 'is_not', 'starts', 'ends', 'empty', 'not_empty'],
  number: ['eq', 'neq', 'gt', 'gte', 'lt', 'lte', 'between', 'not_between', 'empty', 'not_empty'],
};

/**
 * Both limits are inclusive: eight values of forty characters still make a list, while a ninth
 * value or one longer text leaves the column with no options at all.
 */
const MOST_OPTIONS = 8;
const LONGEST_OPTION = 40;

/**
 * Takes any text, so that chips and drafts can ask without narrowing the type first.
 */
export function needsValue(op: string): boolean {
  return op !== 'empty' && op !== 'not_empty';
}

/**
 * A numeric column is a number whatever its filterKind says.
 */
export function filterFieldOf({ name }: Pick<ResponseColumn, 'name'>, meta: ResponseColumnMeta): FilterField {
  const { label, options, numeric, filterKind } = meta;
  return { name, label, options, kind: numeric ? 'number' : filterKind };
}

/** All columns, with the answers that come again and again. `before`: what was known before the answers were narrowed. */
export function fieldsOf(
  columns: readonly ResponseColumn[],
  figures: ResponsesAnalytics['fields'],
  before: readonly FilterField[],
  t: Translate,
): FilterField[] {
  return columns
    .filter(({ hidden }) => !hidden)
    .map((column): FilterField => {
      // Narrowed answers may lack values that were there before. The earlier options are merged
      // in, so a filter on one value doesn't take the others off the menu.
      const known = before.find(({ name }) => name === column.name)?.options ?? [];
      const given = figures.find(({ name }) => name === column.name)?.distribution ?? [];
      const all = [...new Set([...known, ...given.map(({ value }) => value)])];
      const isFew =
        column.renderType !== 'multi' &&
        all.length <= MOST_OPTIONS &&
        all.every((value) => value.length <= LONGEST_OPTION);
      // Numeric collation puts "2" before "10". Sorting in place is fine, as the array was made
      // just above.
      const options = isFew ? all.sort((a, b) => a.localeCompare(b, undefined, { numeric: true })) : [];
      // Being numeric comes first: a column of few numbers keeps its options but gets the
      // operators for numbers.
      const kind = isNumeric(column) ? 'number' : options.length ? 'enum' : 'text';
      return { name: column.name, label: columnLabel(column, t), kind, options };
    });
}
