// The order of the answers in their table: by when they came, by what stands in one of its columns, or with equal ones together.
import { toText } from '#shared/responses/answer-values.ts';
import { numberReader } from '#shared/responses/query-conditions.ts';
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
    const last = places.size;
    // A row's place and its number in one figure: those are sorted many times faster than objects.
    const keys = Float64Array.from(
      values,
      (value, at) => Math.min(places.get(value)!, last) * rows.length + at,
    );
    return Array.from(keys.sort(), (key) => rows[key % rows.length]!);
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
    .replaceAll('\0', ' ')
    .replace(/\d+/g, (digits) => digits.padStart(12, '0'));
}

/** Many answers are alike, so that only the different ones are compared. Numbers stand before words. */
export function placesOf(values: readonly string[], direction: 'asc' | 'desc'): Map<string, number> {
  const different = [...new Set(values)].filter((value) => value.trim() !== '');
  const read = numberReader(different);
  const numberOf = new Map(different.map((value) => [value, read(value)]));
  const isWord = (value: string) => Number.isNaN(numberOf.get(value));
  const numbers = different.filter((value) => !isWord(value));
  numbers.sort((a, b) => numberOf.get(a)! - numberOf.get(b)!);
  // The collator is slow, and has little to do where most stand in order.
  const words = different
    .filter(isWord)
    .map((value) => `${roughly(value)}\0${value}`)
    .sort()
    .map((both) => both.slice(both.indexOf('\0') + 1));
  /** Neighbours have been compared by the time that all are sorted. */
  const alike = new Set<string>();
  words.sort((a, b) => {
    const order = texts.compare(a, b);
    if (order === 0) alike.add(a).add(b);
    return order;
  });
  const ordered = [...numbers, ...words];
  if (direction === 'desc') ordered.reverse();
  const places = new Map<string, number>();
  let last = '';
  for (const value of ordered) {
    const isAlike = isWord(value)
      ? alike.has(value) && alike.has(last) && texts.compare(last, value) === 0
      : places.size > 0 && numberOf.get(last) === numberOf.get(value);
    places.set(value, isAlike ? places.get(last)! : places.size);
    last = value;
  }
  for (const value of values) if (!places.has(value)) places.set(value, Number.POSITIVE_INFINITY);
  return places;
}
