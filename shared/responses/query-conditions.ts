// Which answers a person wants to see: conditions on their fields. The list of answers and its exports use the same.

import {
  decimalSignOf,
  numberWithComma,
  parseNumericText,
  pointedThousands,
} from '../sheets/formula/numeric-text.ts';
import { toText } from './answer-values.ts';

export const QUERY_OPERATORS = [
  ...([
    'contains',
    'not_contains',
    'is',
    'is_not',
    'is_any_of',
    'starts',
    'ends',
    'empty',
    'not_empty',
  ] as const),
  ...(['eq', 'neq', 'gt', 'lt', 'gte', 'lte', 'between', 'not_between'] as const),
] as const;
export type QueryOperator = (typeof QUERY_OPERATORS)[number];

export interface QueryCondition {
  field: string;
  op: QueryOperator | (string & {});
  value?: string | string[];
}

export interface ResponsesQuery {
  /** "or": one of them is enough. */
  logic?: string;
  conditions: QueryCondition[];
}

const TEXT_TESTS = new Map<string, (text: string, wanted: string) => boolean>([
  ['contains', (text, wanted) => text.includes(wanted)],
  ['not_contains', (text, wanted) => !text.includes(wanted)],
  ['is', (text, wanted) => text === wanted],
  ['is_not', (text, wanted) => text !== wanted],
  ['starts', (text, wanted) => text.startsWith(wanted)],
  ['ends', (text, wanted) => text.endsWith(wanted)],
  ['empty', (text) => text.trim() === ''],
  ['not_empty', (text) => text.trim() !== ''],
]);

/** What is no number compares with nothing. */
const NUMBER_TESTS = new Map<string, (cell: number, wanted: number) => boolean>([
  ['eq', (cell, wanted) => cell === wanted],
  ['neq', (cell, wanted) => cell !== wanted],
  ['gt', (cell, wanted) => cell > wanted],
  ['lt', (cell, wanted) => cell < wanted],
  ['gte', (cell, wanted) => cell >= wanted],
  ['lte', (cell, wanted) => cell <= wanted],
]);

/** An operator that nobody knows lets everything pass. */
export function evalQueryCondition(
  cell: unknown,
  op: string,
  value?: string | string[],
  numberOf: NumberReader = writtenNumber,
): boolean {
  const text = toText(cell).toLowerCase();
  if (op === 'is_any_of') {
    const choices = Array.isArray(value) ? value : String(value ?? '').split('\n');
    return choices
      .map((choice) => String(choice).trim().toLowerCase())
      .some((choice) => choice && choice === text);
  }
  const wanted = Array.isArray(value) ? value.join(',') : String(value ?? '');
  const textTest = TEXT_TESTS.get(op);
  if (textTest) return textTest(text, wanted.trim().toLowerCase());
  const number = numberIn(cell, numberOf);
  const numberTest = NUMBER_TESTS.get(op);
  // Whoever looks for more than "1.000" means a thousand, unless the answers have points, too: then both are read alike.
  const read = (bound: string) => (text.includes('.') ? null : pointedThousands(bound)) ?? numberOf(bound);
  if (numberTest) return numberTest(number, read(wanted));
  if (op !== 'between' && op !== 'not_between') return true;
  const [low, high] = parseRange(wanted, read);
  const isWithin = number >= low && number <= high;
  return isWithin === (op === 'between');
}

/** `readerOf`: how the numbers of a field are read; see `numberReader`. */
export function matchesQuery(
  data: unknown,
  query: ResponsesQuery | null | undefined,
  readerOf?: (field: string) => NumberReader,
): boolean {
  const conditions = Array.isArray(query?.conditions) ? query.conditions : [];
  if (conditions.length === 0) return true;
  const record = (data && typeof data === 'object' ? data : {}) as Record<string, unknown>;
  const passes = ({ field, op, value }: QueryCondition) =>
    evalQueryCondition(
      Object.hasOwn(record, field) ? record[field] : undefined,
      op,
      value,
      TEXT_TESTS.has(op) ? undefined : readerOf?.(field),
    );
  return query!.logic === 'or' ? conditions.some(passes) : conditions.every(passes);
}

/** "5,10", "5..10", "$1,000 to $2,000", "5,5 – 7,5" and "between 5 and 10"; the smaller one may come last. */
function parseRange(text: string, read: (bound: string) => number): [low: number, high: number] {
  const parts = text.split(BETWEEN).filter((part) => /\p{Nd}/u.test(part));
  const bounds = parts.length > 1 ? parts : (text.match(/-?\d+(?:\.\d+)?/g) ?? []);
  const [first = Number.NaN, second = Number.NaN] = bounds.map((bound) => {
    const number = read(bound.trim());
    // Around it may stand words: "from 5", "10 years".
    return Number.isNaN(number) ? read(/-?\p{Nd}(?:[\p{Nd}.,'’\s]*\p{Nd})?/u.exec(bound)?.[0] ?? '') : number;
  });
  return [Math.min(first, second), Math.max(first, second)];
}

/** A dash behind a number, with its sign; a word before the next one; ";", or a comma with a blank. */
const BETWEEN = /(?<=\p{Nd}[^\p{Nd},;–—-]{0,12})[–—-]|\s+\p{L}{1,5}\s+(?=[^\p{L}\d]*\d)|;|,\s+/u;

/** A list of one is that one. */
function numberIn(cell: unknown, numberOf: NumberReader): number {
  let value = cell;
  let isListed = false;
  while (Array.isArray(value) && value.length < 2) {
    value = value.length === 0 ? '' : (value[0] ?? '');
    isListed = true;
  }
  if (value === undefined || (typeof value === 'object' && value !== null)) return Number.NaN;
  return isListed && typeof value === 'boolean' ? Number.NaN : numberOf(value);
}

/** "12,5" and "300 €" are what they are in a sheet, too. */
export function writtenNumber(value: unknown): number {
  const number = Number(value);
  if (!Number.isNaN(number) || typeof value !== 'string') return number;
  return parseNumericText(value) ?? number;
}

export type NumberReader = (value: unknown) => number;

/** Reads the answers to one question, which are all here: beside "850,50 €", "1.200 €" is no 1.20. */
export function numberReader(answers: Iterable<unknown>): NumberReader {
  const texts = Array.from(answers).filter((answer) => typeof answer === 'string');
  if (decimalSignOf(texts) !== ',') return writtenNumber;
  return (value) => (typeof value === 'string' ? numberWithComma(value) : null) ?? writtenNumber(value);
}
