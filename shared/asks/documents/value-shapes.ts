// What the value behind a label looks like: a passport's number has digits, an expiry is a date. What has another shape
// isn't the value, however near it stands.

import { einPrefixOk } from '../fields/checks.ts';
import { CODE } from '../fields/field-table.ts';
import { digitsOf, isoDate, parseDate } from '../fields/value-forms.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { abaValid } from '../sensitive/numbers/aba.ts';
import { ibanValid } from '../sensitive/numbers/iban.ts';
import { vnMstValid } from '../sensitive/numbers/vn-mst.ts';
import { datesOn } from './dates.ts';

/** What labelled values are asked for. */
export type LabelledConcept =
  | 'number'
  | 'expiry'
  | 'birth'
  | 'issued'
  | 'account'
  | 'iban'
  | 'routing'
  | 'ein'
  | 'mst'
  | 'policy'
  | 'member'
  | 'customer'
  | 'confirmation'
  | 'plate'
  | 'invoice'
  | 'phone';

export interface ShapedValue {
  value: string;
  start: number;
  end: number;
  iso?: string;
}

interface Shape {
  re: RegExp;
  fits(value: string): boolean;
}

const BEFORE = '(?<![\\p{L}\\p{N}*•])';
const AFTER = '(?![\\p{L}\\p{N}]|[.,/-]\\d|-\\p{L})';
const shape = (pattern: string, fits: (value: string) => boolean): Shape => ({
  re: new RegExp(`${BEFORE}(?:${pattern})${AFTER}`, 'gu'),
  fits,
});
const digitsFrom =
  (least: number, most = 24) =>
  (value: string): boolean => {
    const count = digitsOf(value).length;
    return count >= least && count <= most && !isDateLike(value);
  };

const code = shape(CODE, digitsFrom(2));

const SHAPES: Readonly<Partial<Record<LabelledConcept, Shape>>> = {
  number: shape(`\\d{3}(?: \\d{3}){2,3}|${CODE}`, digitsFrom(4)),
  account: shape('\\d(?:[ -]?\\d){5,19}', digitsFrom(6, 20)),
  iban: shape('[A-Z]{2}\\d{2}(?: ?[A-Z0-9]{4}){2,7}(?: ?[A-Z0-9]{1,3})?', ibanValid),
  routing: shape('\\d{9}', abaValid),
  // Also with its digits in boxes.
  ein: shape('\\d ?\\d ?[-–]? ?\\d(?: ?\\d){6}', (value) => einPrefixOk(digitsOf(value))),
  mst: shape('\\d(?:[ .]?\\d){9}(?: ?- ?\\d{3})?', vnMstValid),
  policy: code,
  member: code,
  customer: code,
  invoice: code,
  // A code of letters alone has six; other lengths are words.
  confirmation: shape(
    '[A-Z0-9]{2,13}(?:-[A-Z0-9]{1,10}){0,2}',
    (value) => value.length >= 5 && (/\d/.test(value) || value.length === 6) && !isDateLike(value),
  ),
  plate: shape('[A-Z0-9]{1,8}(?:[ -][A-Z0-9]{1,5}){0,2}(?:\\.\\d{2})?', digitsFrom(1, 8)),
  phone: shape('\\+?\\(?\\d(?:[ ().-]{0,2}\\d){6,14}', digitsFrom(7, 15)),
};

/** Longer texts hold no value near their beginning. */
const REACH = 400;
/** What may stand between a label and its value. */
const LEAD = /^[\s:：#.=–—*·|>)-]{0,24}(?:(?:is|là|es|est|ist)[\s:]{1,4})?$/iu;

/** The value at the beginning of a text, behind no more than a colon and the like. */
export function shapeAt(concept: LabelledConcept, text: string, order: DateOrder): ShapedValue | undefined {
  const value = valueIn(concept, text, order) ?? (concept === 'expiry' ? shortDateIn(text, order) : undefined);
  return value && LEAD.test(text.slice(0, value.start)) ? value : undefined;
}

/** "03/2027", which means the month's last day, and "31.05.32". Anywhere but behind the label of an end, they are amounts, versions and birthdays. */
function shortDateIn(text: string, order: DateOrder): ShapedValue | undefined {
  const match = /(?<![\d/.-])(?:(\d{1,2})[/.-](20\d\d)|(\d{1,2}[/.-]\d{1,2})[/.-](\d\d))(?![\d/-]|\.\d)/.exec(
    text.slice(0, REACH),
  );
  if (!match) return undefined;
  const [value, month, year, day, shortYear] = match;
  const lastDay = new Date(Date.UTC(Number(year), Number(month), 0)).getUTCDate();
  const iso = day
    ? parseDate(`${day}/20${shortYear}`.replace(/[.-]/g, '/'), value.includes('.') ? 'dmy' : order)
    : isoDate(Number(year), Number(month), lastDay);
  return iso ? { value, start: match.index, end: match.index + value.length, iso } : undefined;
}

/** The first value of the concept's shape in a text. */
export function valueIn(concept: LabelledConcept, text: string, order: DateOrder): ShapedValue | undefined {
  const near = text.slice(0, REACH);
  const shaped = SHAPES[concept];
  if (!shaped) {
    const [date] = datesOn(near, order);
    return date && { value: date.raw, start: date.start, end: date.end, iso: date.iso };
  }
  for (const match of near.matchAll(shaped.re)) {
    const [value] = match;
    const end = match.index + value.length;
    if (shaped.fits(value) && !isYearOfDate(near, match.index, end, order))
      return { value, start: match.index, end };
  }
  return undefined;
}

/** "1990" in "2 Feb 1990" numbers nothing. */
function isYearOfDate(line: string, start: number, end: number, order: DateOrder): boolean {
  return (
    /^(?:19|20)\d\d$/.test(line.slice(start, end)) &&
    datesOn(line, order).some((date) => date.start < start && date.end >= end)
  );
}

function isDateLike(value: string): boolean {
  return /^\d{1,4}[/.-]\d{1,2}[/.-]\d{2,4}$/.test(value);
}
