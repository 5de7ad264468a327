// The order of the answers in their table: by when they came, by what stands in one of its columns, or with equal ones together.
import { toText } from '#shared/responses/answer-values.ts';
import { SUBMITTED_COL_ID } from '#shared/responses/routes.ts';
import type { ResponseRow } from './pipeline.ts';
import { rememberedFor } from './shaped-rows.ts';

const texts = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** `rows` come newest first, and so do equal ones. Those without a value come last in both directions. */
export function orderedRows(
  rows: readonly ResponseRow[],
  column: string | null,
  direction: 'asc' | 'desc',
): readonly ResponseRow[] {
  return rememberedFor(rows, `order ${direction} ${column}`, () => {
    if (!column || column === SUBMITTED_COL_ID) return direction === 'asc' ? rows.toReversed() : rows;
    const values = rows.map((row) => valueIn(row, column));
    const places = placesOf(values, direction);
    return rows
      .map((row, at) => ({ row, place: places.get(values[at]!)! }))
      .sort((a, b) => a.place - b.place)
      .map(({ row }) => row);
  });
}

/** Rows with the same value come together, those without one last; beside them how many each value has. */
export function groupedBy(
  field: string,
  rows: readonly ResponseRow[],
): { rows: readonly ResponseRow[]; groups: Record<string, number> } {
  return rememberedFor(rows, `groups ${field}`, () => {
    const byValue = Map.groupBy(rows, (row) => valueIn(row, field));
    const places = placesOf([...byValue.keys()], 'asc');
    const groups = [...byValue].sort(([a], [b]) => places.get(a)! - places.get(b)!);
    return {
      rows: groups.flatMap(([, members]) => members),
      // An answer may be called "__proto__".
      groups: Object.fromEntries(groups.map(([value, members]) => [value, members.length])),
    };
  });
}

function valueIn({ data }: ResponseRow, field: string): string {
  return Object.hasOwn(data, field) ? toText(data[field]) : '';
}

function roughly(value: string): string {
  return value
    .slice(0, 80)
    .toLowerCase()
    .replace(/\d+/g, (digits) => digits.padStart(12, '0'));
}

/** Many answers are alike, so that only the different ones are compared. Numbers stand before words. */
export function placesOf(values: readonly string[], direction: 'asc' | 'desc'): Map<string, number> {
  const different = [...new Set(values)]
    .filter((value) => value.trim() !== '')
    .map((value) => ({ value, number: Number(value), rough: roughly(value) }));
  const sign = direction === 'asc' ? 1 : -1;
  // The collator is slow, and has little to do where most stand in order.
  different.sort((a, b) => (a.rough === b.rough ? 0 : a.rough < b.rough ? -sign : sign));
  different.sort((a, b) => {
    const isWord = Number(Number.isNaN(a.number)) - Number(Number.isNaN(b.number));
    return sign * (isWord || (Number.isNaN(a.number) ? texts.compare(a.value, b.value) : a.number - b.number));
  });
  const places = new Map<string, number>();
  let last: (typeof different)[number] | undefined;
  for (const one of different) {
    const isAlike =
      last &&
      (last.number === one.number ||
        (Number.isNaN(last.number) && Number.isNaN(one.number) && texts.compare(last.value, one.value) === 0));
    places.set(one.value, isAlike ? places.get(last!.value)! : places.size);
    last = one;
  }
  for (const value of values) if (!places.has(value)) places.set(value, Number.POSITIVE_INFINITY);
  return places;
}
