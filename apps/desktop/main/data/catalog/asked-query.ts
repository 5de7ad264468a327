// A model states its question loosely: "Total(amount)", "region is north", "month(Day)". Here it becomes one that the engine
// understands, or an error that tells how to ask. Nothing that it says is passed over, or its answer would be another question's.

import type {
  DatasetExpression,
  DatasetFilter,
  DatasetMeasure,
  DatasetQuery,
} from '#shared/responses/dataset-query.ts';
import { isRecord } from '#shared/values/is-record.ts';
import type { ProfiledColumn } from '../engine/profile.ts';
import { aggExpr, columnsByName, GRAN_UNITS, PLAIN_NUMBER, resolveSortColumn } from '../engine/statement.ts';
import { conditionsOf } from './written-conditions.ts';

/** Its message is for the model. */
export class AskedWrongly extends Error {
  override name = 'AskedWrongly';
}

/**
 * Keys are stored as `plain` leaves them, and looked up the same way: "Count Distinct",
 * "count_distinct" and "count-distinct" all become "countdistinct".
 */
const MODES = synonyms({
  count: 'count number',
  'count-unique': 'count-unique count_unique count_distinct distinct unique',
  sum: 'sum total',
  avg: 'avg average mean',
  min: 'min minimum lowest',
  max: 'max maximum highest',
});
/**
 * Signs pass through `plain` unchanged, and "is not" finds "isnot". `not-in` is known here but is
 * turned into other filters by `filtersOf`.
 */
const OPS = synonyms({
  equals: 'equals equal = == is eq',
  'not-equals': 'not-equals != <> isnot ne',
  gt: '> gt',
  gte: '>= gte',
  lt: '< lt',
  lte: '<= lte',
  contains: 'contains',
  'starts-with': 'starts-with startswith',
  in: 'in',
  'not-in': 'notin',
  between: 'between',
});
const UNITS = [...GRAN_UNITS].join('|');
/**
 * "month(Day)" and "month of Day" give the unit first and then the column. The closing bracket may
 * be missing.
 */
const UNIT_FIRST = new RegExp(`^(${UNITS})\\s*(?:\\(|of\\b)\\s*(.+?)\\s*\\)?$`, 'i');
/**
 * The other way round: "Day by month", "Day per month", "Day: month" or "Day (month)".
 */
const UNIT_LAST = new RegExp(`^(.+?)\\s*(?:\\bby|\\bper|[:(])\\s*(${UNITS})\\s*\\)?$`, 'i');

/**
 * Groups and measures are resolved first, because `sortOf` can only sort by what they put out.
 * Each filter may become several, hence the `flatMap`s; they all have to hold together.
 */
export function askedQuery(input: Record<string, unknown>, columns: readonly ProfiledColumn[]): DatasetQuery {
  const groupBy = wholeNames(listOf(input.groupBy), columns).map((entry) => groupOf(entry, columns));
  const aggregations = listOf(input.aggregations).map((entry) => measureOf(entry, columns));
  const names = columns.map(({ name }) => name);
  const filters = listOf(input.filters)
    .flatMap((entry) => conditionsOf(entry, names))
    .flatMap((entry) => filtersOf(entry, columns));
  // A limit given as "10" counts as 10. What is missing, zero, negative or broken is left out of
  // the query and raises no error.
  const limit = Number(input.limit);
  return {
    groupBy,
    aggregations,
    filters,
    ...(Number.isInteger(limit) && limit > 0 && { limit }),
    ...sortOf(input, { groupBy, aggregations }, columns),
  };
}

/** "Are you coming, and with whom?" is one column. */
function wholeNames(parts: readonly unknown[], columns: readonly ProfiledColumn[]): unknown[] {
  // Commas and spaces get lost or changed when a name is split, so only letters and digits are
  // compared.
  const letters = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
  for (const { name } of columns.filter((column) => column.name.includes(','))) {
    // So many neighbouring parts make up the name: two for "Are you coming, and with whom?".
    // Joined, ["Are you coming", "and with whom?"] has the same letters as the column, and its
    // real name takes the place of both.
    const many = name.split(',').filter((part) => part.trim()).length;
    const at = parts.findIndex((_, from) => letters(parts.slice(from, from + many).join('')) === letters(name));
    if (at >= 0) return [...parts.slice(0, at), name, ...wholeNames(parts.slice(at + many), columns)];
  }
  return [...parts];
}

/**
 * Tries the exact name, then one without regard to case and outer spaces, then letters and digits
 * alone. The looser two count only if a single column fits: with "Total" and "total", asking for
 * "TOTAL" is an error and not a guess.
 */
function columnNamed(field: unknown, columns: readonly ProfiledColumn[]): ProfiledColumn {
  const wanted = String(field ?? '');
  const same = (plain: (text: string) => string) => {
    const found = columns.filter(({ name }) => plain(name) === plain(wanted));
    return found.length === 1 ? found[0] : undefined;
  };
  const column =
    columns.find(({ name }) => name === wanted) ??
    same((text) => text.trim().toLowerCase()) ??
    same((text) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '') || text);
  if (column) return column;
  const names = columns.slice(0, 60).map(({ name }) => name);
  throw new AskedWrongly(`There is no column "${wanted.slice(0, 80)}". The columns are: ${names.join(', ')}`);
}

function groupOf(
  entry: unknown,
  columns: readonly ProfiledColumn[],
): NonNullable<DatasetQuery['groupBy']>[number] {
  const given = isRecord(entry) ? entry : { field: entry };
  const text = String(given.field ?? '');
  // A column that is really called "Sales by month" must not be taken apart into a column and a
  // unit.
  const isColumn = columns.some(({ name }) => name.toLowerCase() === text.toLowerCase());
  const [, unitFirst, after] = (!isColumn && UNIT_FIRST.exec(text)) || [];
  const [, before, unitLast] = (!isColumn && !unitFirst && UNIT_LAST.exec(text)) || [];
  const { name, kind } = columnNamed(after ?? before ?? text, columns);
  // A granularity that is stated on its own goes before one that is written into the field.
  const unit = String(given.granularity ?? unitFirst ?? unitLast ?? '').toLowerCase();
  if (!unit) return name;
  if (!GRAN_UNITS.has(unit)) throw new AskedWrongly(`Dates are grouped by ${[...GRAN_UNITS].join(', ')}.`);
  if (kind !== 'date' && kind !== 'datetime')
    throw new AskedWrongly(`"${name}" holds no dates: group by it as it is.`);
  return { field: name, granularity: unit };
}

/**
 * A bare word is taken as the mode without a column, which is enough only for counting rows.
 */
function measureOf(entry: unknown, columns: readonly ProfiledColumn[]): DatasetMeasure {
  const { mode: given, field } = isRecord(entry) ? entry : { mode: entry, field: undefined };
  const mode = MODES.get(plain(given));
  if (!mode)
    throw new AskedWrongly(
      `"${String(given).slice(0, 40)}" is none of count, count-unique, sum, avg, min, max.`,
    );
  // No field, a blank one and "*" all mean whole rows. A count with a named column keeps that
  // column.
  const isRows = typeof field !== 'string' || !field.trim() || field.trim() === '*';
  if (mode === 'count' && isRows) return { mode };
  if (isRows) throw new AskedWrongly(`Say which column: ${mode}(column).`);
  const column = columnNamed(field, columns);
  const { name, kind } = column;
  if (mode !== 'count' && mode !== 'count-unique' && column.hasAmounts)
    throw new AskedWrongly(`${asWritten(column)}, so it has no ${mode}. Its rows can be counted.`);
  // Only sums and averages need numbers; the lowest and highest of dates or texts may still be
  // asked for.
  if ((mode === 'sum' || mode === 'avg') && kind !== 'integer' && kind !== 'float')
    throw new AskedWrongly(`"${name}" holds no numbers, so it has no ${mode}. Its rows can be counted.`);
  return { mode, field: name };
}

/** "995,39" stands behind "1.496,84" only where letters count. */
function asWritten({ name }: ProfiledColumn): string {
  return `"${name}" holds amounts, days or times that can't be compared as they are written, and is kept as text`;
}

/**
 * Turns one condition into filters that must all hold. The order of steps matters: alternatives
 * are parted first, then empty cells are picked out, and only then are values put into the
 * column's own writing, which throws on what the column can't hold.
 */
function filtersOf(entry: unknown, columns: readonly ProfiledColumn[]): DatasetFilter[] {
  if (!isRecord(entry))
    throw new AskedWrongly('A filter is a column, a comparison and a value: "Region = North".');
  if ('expr' in entry) return [entry as DatasetFilter];
  const column = columnNamed(entry.field, columns);
  const op = OPS.get(plain(entry.op));
  if (!op)
    throw new AskedWrongly(
      `"${String(entry.op).slice(0, 40)}" is none of ${[...new Set(OPS.values())].join(', ')}.`,
    );
  const field = column.name;
  // Matches gt, gte, lt, lte and between, the comparisons that need an order. As texts, such
  // amounts would be ordered sign by sign.
  if (column.hasAmounts && /^(?:[gl]te?|between)$/.test(op))
    throw new AskedWrongly(`${asWritten(column)}: its values can only be equal, or not.`);
  const others = op === 'equals' || op === 'not-equals' ? alternativesIn(column, entry.value) : null;
  // This goes round once only, since alternatives are looked for with `equals` and `not-equals`
  // but not with the list forms.
  if (others) return filtersOf({ field, op: op === 'equals' ? 'in' : 'not-in', value: others }, columns);
  // "North or Amount > 5" would need either of two filters to hold, which a list of filters can't
  // say. A value that the column really has is let through, even if it reads like that.
  if (ANOTHER.test(String(entry.value ?? '')) && !isKnown(column, entry.value))
    throw new AskedWrongly(
      `All filters hold together. For one of several values write: "${field} in A, B". Else ask twice.`,
    );
  const isList = op === 'in' || op === 'not-in' || op === 'between';
  const given = isList ? valuesIn(entry.value, op === 'between') : [entry.value];
  if (isList && (op === 'between' ? given.length !== 2 : given.length === 0))
    throw new AskedWrongly(
      `"${op}" takes ${op === 'between' ? 'two values' : 'values'} with a comma between them.`,
    );
  // Covers `equals`, `not-equals`, `in` and `not-in`. It has to come before `valueIn`, which would
  // refuse "empty" in a column of numbers or dates.
  if (/equals|in$/.test(op) && given.some((value) => isEmptyCell(column, value)))
    return emptyCells(column, op, given, columns);
  const isPart = op === 'contains' || op === 'starts-with';
  const values = given.map((value) => (isPart ? partIn(column, value) : valueIn(column, value)));
  // In a column with clock times, a bare day equals no more than its midnight, so days are widened
  // by `wholeDays`. One value with a time among them keeps the whole list as it is.
  const isDays = column.kind === 'datetime' && values.every((value) => DAY.test(String(value)));
  // None of several values means one `not-equals` for each, because the filters hold together.
  if (op === 'not-in')
    return values.flatMap((value) =>
      isDays ? wholeDays(field, 'not-equals', [String(value)]) : [{ field, op: 'not-equals', value }],
    );
  if (isDays) return wholeDays(field, op, values.map(String));
  return [{ field, op, value: isList ? values : values[0] }];
}

/**
 * Signs that a text holds a condition of its own. `ANOTHER` reuses the source, and must set the
 * flag for upper and lower case again.
 */
const COMPARED = /[=<>]|\b(?:is|equals|in|contains)\b/i;
/** "… or Amount > 5" */
const ANOTHER = new RegExp(`(?:\\bor\\b|\\|\\|).*(?:${COMPARED.source})`, 'i');

function isKnown({ top = [] }: ProfiledColumn, value: unknown): boolean {
  const text = String(value ?? '')
    .trim()
    .toLowerCase();
  return top.some((known) => known.value.toLowerCase() === text);
}

/**
 * Words need space on both sides, so the "or" within "Oregon" parts nothing; the signs need none.
 */
const EITHER = /\s+(?:or|oder|ou|o|или)\s+|\s*(?:\|\|?|或)\s*/i;
/** Whatever parts the values of a list, one sign after the other: "B/2, B/3" are two. */
const EACH = [/\s*[,、]\s*(?:(?:or|and)\s+)?/i, /\s+(?:and|und|et|y|e|и|&)\s+/i, /\s*\/\s*/];

/**
 * "North or West" and "North, West" are two values, where the column doesn't have the whole. One of "either, or" may be missing there; a comma
 * also stands within a name.
 */
function alternativesIn(column: ProfiledColumn, value: unknown): string[] | null {
  // Null means that the value is to be taken as one. A known value such as "Trial or error" is
  // never split.
  if (typeof value !== 'string' || isKnown(column, value)) return null;
  const bare = (part: string) => {
    // "… or Region = West"
    const isNamed = part.toLowerCase().startsWith(column.name.toLowerCase());
    const own = isNamed ? part.slice(column.name.length).replace(/^\s*(?:==?|is)\s*/i, '') : part;
    // Quotes go only where something else stands next to them: `""` stays whole, and `isEmptyCell`
    // can still recognise it.
    return own.replace(/^["']+(?=[^"'])|(?<=[^"'])["']+$/g, '');
  };
  const either = value.replace(/^\s*(?:either|(?:one|any) of)\s+/i, '').split(EITHER);
  // Each sign splits only what isn't known yet. Where the column has "B/2" and "B/3", "B/2, B/3"
  // is cut at the comma, and the slash then leaves both alone.
  const parts = EACH.reduce(
    (all, sign) => all.flatMap((part) => (isKnown(column, bare(part)) ? [part] : part.split(sign))),
    either,
  ).map(bare);
  if (parts.length < 2 || parts.some((part) => !part.trim())) return null;
  const isOne = (part: string) => {
    // In a column of numbers, the comma in "1,500" may belong to the number. Only lists without
    // commas and slashes, such as "1 or 2", are split here.
    if (/^(?:integer|float)$/.test(column.kind)) return PLAIN_NUMBER.test(part) && !/[,/]/.test(value);
    if (/^date/.test(column.kind)) return MOMENT.test(part) && !/,\S/.test(value);
    return isEmptyCell(column, part) || writtenIn(column, part) !== undefined;
  };
  const isText = !/^(?:integer|float|date|datetime)$/.test(column.kind);
  // One unknown part is tolerated only if "or" alone did the splitting: "North or Wset" passes
  // when North is known, but with "North, Wset" both would have to be.
  const mayLack = isText && either.length === parts.length && !parts.some((part) => COMPARED.test(part));
  if (mayLack ? parts.some(isOne) : parts.every(isOne)) return parts;
  // Of thousands of customers, only the commonest are known.
  return mayLack && column.distinct > (column.top?.length ?? 0) ? [value, ...parts] : null;
}

/**
 * As people ask for cells that hold nothing. A column that has such a word means that. Where the others are ticked, "no" is an empty
 * one; where they say "yes", nobody may have said no yet.
 */
function isEmptyCell(column: ProfiledColumn, value: unknown): boolean {
  const text = String(value ?? '')
    .trim()
    .toLowerCase();
  const { top = [] } = column;
  // The length is checked because `every` is true of an empty list, and a column without known
  // values would count as ticked.
  const isTicked = top.length > 0 && top.every((known) => /^(?:x|✓|✔|☑|1|true)$/i.test(known.value.trim()));
  const isNothing = /^(?:""|''|empty|null|blank|missing|leer|vide|vac[ií]o|vuoto)?$/.test(text);
  return (isNothing || (isTicked && NO.test(text))) && !isKnown(column, value);
}

function emptyCells(
  column: ProfiledColumn,
  op: string,
  given: readonly unknown[],
  columns: readonly ProfiledColumn[],
): DatasetFilter[] {
  // What is left holds no empty cell any more, so the call of `filtersOf` below can't come back
  // here.
  const others = given.filter((value) => !isEmptyCell(column, value));
  const field = column.name;
  if (op === 'not-equals' || op === 'not-in')
    return [
      { field, op: 'not-equals', value: '' },
      ...(others.length > 0 ? filtersOf({ field, op: 'not-in', value: others }, columns) : []),
    ];
  // `equals` becomes `in` as well: empty or North is a choice within one filter, while two filters
  // would ask for a cell that is both.
  return [{ field, op: 'in', value: ['', ...others.map((value) => valueIn(column, value))] }];
}

const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** A day is all its hours, and up to a day means until it is over. */
function wholeDays(field: string, op: string, days: string[]): DatasetFilter[] {
  const [first = '', last = first] = days;
  // A date without a time is read as UTC and written as UTC, so changes of the clock can't shift
  // it: 2026-02-28 gives 2026-03-01.
  const after = (day: string) => new Date(Date.parse(day) + 86_400_000).toISOString().slice(0, 10);
  // The end is left out, so the last second of a day and its fractions are still within: from
  // 2026-03-01 to 2026-03-02 means before 2026-03-03.
  const within = (from: string, to: string): DatasetExpression => ({
    op: 'and',
    args: [
      { op: '>=', args: [{ field }, { value: from }] },
      { op: '<', args: [{ field }, { value: after(to) }] },
    ],
  });
  if (op === 'equals' || op === 'between') return [{ expr: within(first, last) }];
  if (op === 'in') return [{ expr: { op: 'or', args: days.map((day) => within(day, day)) } }];
  if (op === 'not-equals') return [{ expr: { op: 'not', args: [within(first, first)] } }];
  if (op === 'lte') return [{ field, op: 'lt', value: after(first) }];
  // After a day means from the start of the next. `gte` and `lt` need no such shift, as a bare day
  // already stands for its beginning.
  if (op === 'gt') return [{ field, op: 'gte', value: after(first) }];
  return [{ field, op, value: first }];
}

/** As the column itself writes it. What it can't hold would find nothing, and that would pass for an answer. */
function valueIn(column: ProfiledColumn, value: unknown): unknown {
  const { kind, top = [] } = column;
  const text = String(value ?? '').trim();
  if (kind === 'boolean')
    return /^(?:yes|true|1|on)$/i.test(text) ? 'true' : /^(?:no|false|0|off)$/i.test(text) ? 'false' : text;
  if (kind === 'integer' || kind === 'float') return numberIn(column, text);
  if (kind === 'date' || kind === 'datetime') return momentIn(column, text);
  if (isOfTimes(column)) return timeIn(column, text);
  // An exact match is kept before looser ones are tried. A text that fits nothing stays as asked,
  // because the column may hold more than its known values.
  return top.some((known) => known.value === value) ? value : (writtenIn(column, text) ?? value);
}

/** As the column writes it: "yes" for true, and "Grade 7" for the 7 of a grade. */
function writtenIn({ top = [] }: ProfiledColumn, value: string): string | undefined {
  const text = value.trim().toLowerCase();
  // Two fitting values are as good as none: with "Grade 7" and "Room 7", a 7 stays undecided.
  const found = (fits: (known: string) => boolean) => {
    const fitting = top.filter((known) => fits(known.value.trim().toLowerCase()));
    return fitting.length === 1 ? fitting[0]!.value : undefined;
  };
  // In a column of grades, "x" is no yes.
  const words = top.length < 5 ? [YES, NO].find((one) => one.test(text)) : undefined;
  // From the strictest to the loosest. The space before the number keeps 7 from finding "Grade
  // 17". Last, "yes" finds "Ja" if that is the only yes the column has.
  return (
    found((known) => known === text) ??
    (/^\d+$/.test(text)
      ? found((known) => /^\p{L}+ \d+$/u.test(known) && known.endsWith(` ${text}`))
      : undefined) ??
    (words && found((known) => words.test(known)))
  );
}

const YES = /^(?:yes|y|true|1|on|x|✓|ja|oui|sí|si|sì|sim|tak|ano|áno|da|да|так|evet|có|是|はい|예|네|نعم)$/;
const NO = /^(?:no|n|false|0|off|nein|nee|nej|nei|non|não|nie|ne|нет|ні|hayır|không|否|いいえ|아니요|لا)$/;

/** A part of the text that the column has, such as "2026-03". */
function partIn(column: ProfiledColumn, value: unknown): unknown {
  const text = String(value ?? '').trim();
  const isOfDays = column.kind === 'date' || column.kind === 'datetime';
  // Fragments of days or numbers are searched for as written. Others go through `valueIn`, so
  // 2026/3/1 becomes 2026-03-01, and "March" is refused in a column of dates.
  const isPossible = isOfDays ? /^[\d: -]*$/.test(text) : /^[\d.-]*$/.test(text);
  return isPossible || !/^(?:integer|float|date|datetime)$/.test(column.kind) ? value : valueIn(column, value);
}

function numberIn({ name }: ProfiledColumn, text: string): string {
  if (!PLAIN_NUMBER.test(text))
    throw new AskedWrongly(
      `"${name}" holds numbers: write them as 1500.00, and not as "${text.slice(0, 40)}".`,
    );
  // It may come from a file in which points part thousands.
  if (/^-?[1-9]\d{0,2}\.\d\d0$/.test(text))
    throw new AskedWrongly(
      `"${text}" can be read two ways: write ${Number(text)} or ${text.replace('.', '')}.`,
    );
  return text;
}

/**
 * Takes dashes or slashes and single digits; fractions of zero and a Z are accepted and dropped.
 */
const MOMENT = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[T ](\d{1,2}:\d{2}(?::\d{2})?)(?:\.0+)?Z?)?$/i;

function momentIn({ name, kind }: ProfiledColumn, text: string): string {
  const [, year = '', month = '', date = '', time] = MOMENT.exec(text) ?? [];
  const day = [year, month.padStart(2, '0'), date.padStart(2, '0')].join('-');
  const clock = time && wholeTime(time);
  // A parser may roll 2026-02-30 over into March. Written out again it no longer starts with the
  // same day, and is refused.
  const isDay = !Number.isNaN(Date.parse(day)) && new Date(day).toISOString().startsWith(day);
  // A column of dates accepts a time only at midnight, and drops it. For one with times,
  // "2026-3-1T9:05Z" becomes "2026-03-01 09:05:00"; a bare day stays bare, which `filtersOf`
  // relies on to widen it.
  if (isDay && (kind === 'datetime' || !clock || clock === '00:00:00'))
    return clock && kind === 'datetime' ? `${day} ${clock}` : day;
  const example = kind === 'date' ? '2026-03-01' : '2026-03-01 or 2026-03-01 17:30:00';
  throw new AskedWrongly(`"${name}" holds days: write them as ${example}, and not as "${text.slice(0, 40)}".`);
}

/** Times that are kept as texts have amounts. */
function isOfTimes({ samples, hasAmounts }: ProfiledColumn): boolean {
  // Without samples `every` would be true, and any unsampled column would pass for one of times.
  return !hasAmounts && samples.length > 0 && samples.every((sample) => /^\d\d:\d\d:\d\d/.test(String(sample)));
}

function timeIn({ name }: ProfiledColumn, text: string): string {
  if (/^\d{1,2}:\d{2}(?::\d{2})?$/.test(text)) return wholeTime(text);
  throw new AskedWrongly(`"${name}" holds times: write them as 17:30, and not as "${text.slice(0, 40)}".`);
}

/**
 * "9:05" becomes "09:05:00", the form in which times are compared as texts.
 */
function wholeTime(time: string): string {
  const [hours = '', minutes = '', seconds = '00'] = time.split(':');
  return [hours.padStart(2, '0'), minutes, seconds].join(':');
}

function sortOf(
  { sort, order }: Record<string, unknown>,
  { groupBy, aggregations }: Required<Pick<DatasetQuery, 'groupBy' | 'aggregations'>>,
  columns: readonly ProfiledColumn[],
): Pick<DatasetQuery, 'sort' | 'order'> {
  if (typeof sort !== 'string' || !sort.trim()) return {};
  const known = columnsByName(columns.map(({ name, kind }) => ({ alias: 't', name, type: kind })));
  const groups = groupBy.map((entry) => (typeof entry === 'string' ? entry : entry.field));
  // The names come from `aggExpr`, so that the sort refers to a figure by the name the statement
  // builder gives it.
  const measures = aggregations.map((measure) => ({
    field: measure.field,
    name: aggExpr(measure, known).name,
  }));
  // Without groups and measures the rows themselves are listed, and any column can be named for
  // sorting.
  const isPlain = groups.length + measures.length === 0;
  const outputs = [
    ...groups,
    ...measures.map(({ name }) => name),
    ...(isPlain ? columns.map(({ name }) => name) : []),
  ];
  // First the name of an output, then a measure whose column is mentioned, then the count of rows.
  // With a sum of Amount, "total amount" finds that sum by its column.
  const found =
    resolveSortColumn(sort.trim(), outputs) ??
    measures.find(({ field = '' }) => field && sort.toLowerCase().includes(field.toLowerCase()))?.name ??
    measures.find(({ name }) => name === 'count' && /count/i.test(sort))?.name;
  if (!found) throw new AskedWrongly(`The answer can be sorted by: ${outputs.slice(0, 60).join(', ')}`);
  const sorted = isPlain ? columns.find(({ name }) => name === found) : undefined;
  if (sorted?.hasAmounts) throw new AskedWrongly(`${asWritten(sorted)}: rows can't be sorted by it.`);
  const isMeasure = measures.some(({ name }) => name === found);
  // Who sorts by a figure and says no more wants the largest.
  const isDown = order === 'desc' || (order !== 'asc' && isMeasure);
  return { sort: found, order: isDown ? 'desc' : 'asc' };
}

/**
 * "[1, 5]" gives "1" and "5", and for a range "1 to 5" does as well. Blank parts between commas
 * are dropped, but a blank in a real list is kept, since it may ask for empty cells. Quotes go
 * last, so a quoted blank survives, too.
 */
function valuesIn(value: unknown, isRange: boolean): unknown[] {
  const parts = Array.isArray(value) ? value : String(value ?? '').split(',');
  // As soon as one item isn't a string, the whole list is passed on untouched.
  if (parts.some((part) => typeof part !== 'string')) return parts;
  return parts
    .flatMap((part: string) => (isRange && parts.length === 1 ? part.split(/\s+(?:and|to)\s+/i) : [part]))
    .map((part: string) => part.replace(/^\s*[([]|[)\]]\s*$/g, '').trim())
    .filter((part) => part || Array.isArray(value))
    .map((part: string) => part.replace(/^(["'])(.*)\1$/, '$2'));
}

function synonyms(words: Record<string, string>): ReadonlyMap<string, string> {
  return new Map(
    Object.entries(words).flatMap(([name, list]) => list.split(' ').map((word) => [plain(word), name])),
  );
}

/**
 * Used on both sides of each lookup in `MODES` and `OPS`; changing it for one side alone would
 * leave words unfound. Null and undefined become an empty text, which is in neither.
 */
function plain(word: unknown): string {
  return String(word ?? '')
    .toLowerCase()
    .replace(/[\s_-]/g, '');
}

/**
 * A single value counts as a list of one; undefined, null and an empty text count as none. Zero
 * and false are values.
 */
function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : value === undefined || value === null || value === '' ? [] : [value];
}
