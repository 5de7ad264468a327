// Dates as documents print them. Which of 3/4/2024 is the day, a document tells by its other dates, or by where it
// comes from.

import { fold } from '#shared/text/fold.ts';
import { CALENDAR } from '../data/calendar.ts';
import { allMatches, isoDate, parseDate } from '../fields/value-forms.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { TakenSpans } from '../text/taken-spans.ts';
import { MONTH_NAME } from './literals/month-keys.ts';

export interface DateFind {
  start: number;
  end: number;
  /** As printed; a slash that was misread is put right. */
  raw: string;
  iso: string;
}

export type DateKind = 'iso' | 'es' | 'vi' | 'named' | 'num' | 'sp';

/** Patterns over folded text; where two match, the first holds. */
export const DATE_RES: readonly { kind: DateKind; re: RegExp }[] = [
  { kind: 'iso', re: /(?<![\d-])\d{4}-\d{1,2}-\d{1,2}(?![\d-])/g },
  {
    kind: 'vi',
    re: /(?<!\d)(?:ngay\s{0,3})?\d{1,2}\s{0,3}thang\s{0,3}\d{1,2}\s{0,3}nam\s{0,3}\d{4}(?!\d)/g,
  },
  { kind: 'es', re: /(?<!\d)\d{1,2}\s{1,3}de\s{1,3}[a-z]{4,10}\s{1,3}del?\s{1,3}\d{4}(?!\d)/g },
  {
    kind: 'named',
    re: new RegExp(`(?<!\\p{L})${MONTH_NAME}\\.?\\s{1,3}\\d{1,2}(?:st|nd|rd|th)?,?\\s{1,3}\\d{4}(?!\\d)`, 'gu'),
  },
  // "5 March 2024", and "05MAR2024" and "5-Mar-2024", as visas and banks print it.
  {
    kind: 'named',
    re: new RegExp(
      `(?<!\\d)\\d{1,2}(?:\\.|er|[º°ª]|st|nd|rd|th)?[\\s/-]{0,3}(?:de\\s|di\\s|of\\s)?${MONTH_NAME}\\.?,?[\\s/-]{0,3}(?:del?\\s)?\\d{4}(?!\\d)`,
      'gu',
    ),
  },
  { kind: 'named', re: /(?<!\d)\d{4} ?[年년] ?\d{1,2} ?[月월] ?\d{1,2} ?[日일]/gu },
  { kind: 'num', re: /(?<![\d/.-])\d{1,2}[/.-]\d{1,2}[/.-]\d{4}(?![\d/-])/g },
  // "26. 10. 2026"
  { kind: 'num', re: /(?<![\d/.-])\d{1,2}\. \d{1,2}\. \d{4}(?![\d/-])/g },
  { kind: 'sp', re: /(?<![\d/.,-])\d{2}\s\d{2}\s\d{4}(?!\d|[.,]\d)/g },
];

/** A date with one slash that was taken for the digit 1. */
const MISREAD = /(?<![\d/])(\d{2})([/1])(\d{2})([/1])((?:19|20)\d{2})(?![\d/])/g;

/** Folded Spanish names of months, to their numbers. */
export const ES_M: ReadonlyMap<string, number> = new Map([
  ...CALENDAR.es!.months.split(';').flatMap((names, at) =>
    names.split('|').map((name): [string, number] => [fold(name), at + 1]),
  ),
  ['setiembre', 9],
]);

export const MONTHS_EN: readonly string[] = CALENDAR.en!.months.split(';').map((names) => names.split('|')[0]!);

/** The day that a printed date means. */
export function isoOf(raw: string, kind: DateKind, order: DateOrder): string | undefined {
  const text = fold(raw).trim();
  if (kind === 'es') {
    const parts = /^(\d{1,2})\s+de\s+([a-z]+)\s+del?\s+(\d{4})$/.exec(text);
    const month = parts && ES_M.get(parts[2]!);
    return month ? isoDate(+parts[3]!, month, +parts[1]!) : undefined;
  }
  if (kind === 'vi') {
    const parts = /(\d{1,2})\s*thang\s*(\d{1,2})\s*nam\s*(\d{4})/.exec(text);
    return parts ? isoDate(+parts[3]!, +parts[2]!, +parts[1]!) : undefined;
  }
  if (kind === 'sp') {
    return /^\d{2}\s\d{2}\s\d{4}$/.test(text) ? parseDate(text.replace(/\s/g, '/'), 'dmy') : undefined;
  }
  if (kind === 'num' && text.includes('.')) return parseDate(text.replace(/\. ?/g, '/'), 'dmy');
  if (kind === 'named') return parseDate(spaced(text));
  return parseDate(text, order);
}

/** "05MAR2024" */
function spaced(text: string): string {
  return text.replace(/(?<=\d)[\s/-]*(?=\p{L}{3})|(?<=\p{L}\.?)[\s/-]*(?=\d)/gu, ' ');
}

/** The dates on a line, from left to right. */
export function datesOn(line: string, order: DateOrder): DateFind[] {
  if (!/\d/.test(line)) return [];
  const folded = fold(line);
  const taken = new TakenSpans(line.length);
  const found: DateFind[] = [];
  for (const { kind, re } of DATE_RES) {
    if (kind === 'sp' && found.length > 0) continue;
    for (const { start, end } of allMatches(folded, re)) {
      const raw = line.slice(start, end);
      const iso = isoOf(raw, kind, order);
      if (iso && taken.take(start, end)) found.push({ start, end, raw, iso });
    }
  }
  if (found.length === 0) found.push(...misreadDates(line, order));
  return found.sort((a, b) => a.start - b.start);
}

function misreadDates(line: string, order: DateOrder): DateFind[] {
  const found: DateFind[] = [];
  for (const match of line.matchAll(MISREAD)) {
    const [all, first, one, second, two, year] = match;
    if (one === two) continue;
    const raw = `${first}/${second}/${year}`;
    const iso = isoOf(raw, 'num', order);
    if (iso) found.push({ start: match.index, end: match.index + all.length, raw, iso });
  }
  return found;
}

const AMERICAN =
  /\$\s?\d|\(\d{3}\) \d{3}-\d{4}(?!\d)|(?<!\p{L})(?:usa|u\.s\.|united states|state of|dmv|irs|form w|1099|department of motor vehicles)(?!\p{L})/u;

/** Whether a document writes the day or the month first. Its beginning is enough. */
export function dateOrderOf(text: string): DateOrder {
  return saidDateOrder(text) ?? 'dmy';
}

/** The same, where something in the document tells it. */
export function saidDateOrder(text: string): DateOrder | undefined {
  for (const [, first, second] of text.matchAll(/(?<![\d/])(\d{1,2})\/(\d{1,2})\/\d{4}(?!\d)/g)) {
    if (+first! > 12 && +second! <= 12) return 'dmy';
    if (+second! > 12 && +first! <= 12) return 'mdy';
  }
  return AMERICAN.test(fold(text)) ? 'mdy' : undefined;
}
