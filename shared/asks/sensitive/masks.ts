// Hides other people's numbers, addresses and secrets in a line that is shown. One bullet stands for each
// unit of what is hidden, so offsets in the line stay what they were.

import { fold } from '#shared/text/fold.ts';
import { allMatches } from '../text/all-matches.ts';
import { SECRET_LABEL, SHORT_SECRET_LABEL } from './secret-words.ts';

const BULLET = '•';
/** The country, then the rest. Much of it must be digits, for "FY24 BUDGET REPORT" begins alike. */
const IBAN_RE =
  /(?<![\p{L}\p{N}])([A-Z]{2})(?=\d{2}(?:[A-Z \u00a0-]{0,9}\d){9})(\d{2}(?:[ \u00a0-]?[A-Z0-9]){11,30})(?![\p{L}\p{N}])/gu;
/** Numbers, dates and amounts of five digits and more, however they are grouped. */
const DIGIT_RUN_RE = /(?<!\d)\d(?:[ \u00a0.,/()‑–-]{0,2}\d){4,}/g;
const EMAIL_RE =
  /(?<![\p{L}\p{N}._%+-])[\p{L}\p{N}._%+-]{1,64}@[\p{L}\p{N}-]{1,63}(?:\.[\p{L}\p{N}-]{1,63}){1,5}/gu;
/** In folded text: the label, then its value, up to the next column. */
const SECRET_VALUE_RE = new RegExp(
  `((?:${SECRET_LABEL}|${SHORT_SECRET_LABEL})(?:\\s{0,3}[:：=#]\\s{0,3}|\\s{1,3}(?:is|la)\\s{1,3}|\\s{1,3}(?=\\S{0,40}\\d)))(?:(?!\\s{2}|[\\t|]).)+`,
  'gu',
);
/** Long strings of letters and digits that nobody wrote by hand. */
const KEY_RE =
  /(?<![A-Za-z0-9_/+=-])(?=[A-Za-z_/+=-]{0,60}\d)(?=[\d_/+=-]{0,60}[A-Za-z])[A-Za-z0-9_/+=-]{20,}/g;

/** A line beside an answer: only the answer, at `span`, stays as it is. */
export function maskContext(context: string, span?: readonly [start: number, end: number]): string {
  if (typeof context !== 'string') return '';
  const start = within(span?.[0], 0, context.length);
  const end = within(span?.[1], start, context.length);
  const units = context.split('');
  const hide = (from: number, to: number): void => {
    for (const { 0: character, index } of context.slice(from, to).matchAll(/[\p{L}\p{N}]/gu)) {
      for (let at = from + index; at < from + index + character.length; at++) {
        if (at < start || at >= end) units[at] = BULLET;
      }
    }
  };
  for (const pattern of [IBAN_RE, DIGIT_RUN_RE, EMAIL_RE, KEY_RE]) {
    for (const { 0: found, index } of context.matchAll(pattern)) hide(index, index + found.length);
  }
  for (const { 0: found, 1: label, index } of allMatches(SECRET_VALUE_RE, fold(context))) {
    hide(index + label!.length, index + found.length);
  }
  return units.join('');
}

/** Hides a number but for its last characters, by which its owner knows it. */
export function maskRun(run: string, shown: number): string {
  let left = run.replace(/[^\p{L}\p{N}]/gu, '').length - shown;
  return run.replace(/[\p{L}\p{N}]/gu, (character) => (left-- > 0 ? BULLET : character));
}

function within(place: number | undefined, least: number, most: number): number {
  return Math.min(Math.max(Math.floor(place || 0), least), most);
}
