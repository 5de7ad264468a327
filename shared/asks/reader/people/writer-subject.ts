// Who wrote, and of whom: in "Anna's letter to Ben" she is the writer; in "the reference for Anna by Ben" he is.

import { foldText } from '#shared/text/fold.ts';
import { foldWithMap } from '../../text/fold-map.ts';
import { MAX_ASK } from '../ask-words.ts';
import { isGivenName } from './given-names.ts';
import { NOT_WRITER, notNames } from './not-names.ts';

export interface WriterAndSubject {
  writers: Set<string>;
  subjects: Set<string>;
}

const PAPER =
  'letter|reference|recommendation|review|note|report|email|message|essay|article|card|speech|evaluation|assessment|testimonial|thu|don|bao cao|nhan xet|danh gia';
const START = '(?<![\\p{L}\\p{N}])';
const NAME = '(\\p{L}{2,40})';
const TITLE = '(?:(?:anh|chi|em|co|chu|bac|ong|ba|thay|mr|ms|mrs|dr)\\.? )?';

/** Words without which nobody is said to have written anything. */
export const WS_ANY = new RegExp(`${START}(?:${PAPER}|wrote|written|writes|viet)(?!\\p{L})`, 'u');

/** Both names in the order in which they stand; "ws" where the writer comes first. */
export const WS_RES: readonly { re: RegExp; order: 'ws' | 'sw' }[] = [
  { re: pair(`(?: has)? (?:wrote|writes|written) (?:\\p{L}+ ){0,3}?(?:for|about|to) `), order: 'ws' },
  { re: pair(`'s (?:\\p{L}+ ){0,2}?(?:${PAPER}) (?:for|about|of|to) `), order: 'ws' },
  { re: pair(` viet (?:\\p{L}+ ){0,3}?(?:cho|ve|gui) `), order: 'ws' },
  { re: pair(`'s (?:\\p{L}+ ){0,2}?(?:${PAPER}) (?:from|by|written by) `), order: 'sw' },
  {
    re: new RegExp(
      `${START}(?:${PAPER}) (?:for|about|of) ${TITLE}${NAME} (?:from|by|written by) ${TITLE}${NAME}(?!\\p{L})`,
      'gu',
    ),
    order: 'sw',
  },
  {
    re: new RegExp(
      `${START}(?:${PAPER}) (?:from|by|written by) ${TITLE}${NAME} (?:for|about|to) ${TITLE}${NAME}(?!\\p{L})`,
      'gu',
    ),
    order: 'ws',
  },
];

const TITLE_BEFORE = /(?<!\p{L})(?:anh|chi|em|co|chu|bac|ong|ba|thay|mr|ms|mrs|dr)\.?\s+$/u;

let memo: { text: string; reading: WriterAndSubject } | undefined;

/** The writers and the subjects of a text, as sets of folded names that are the caller's own. */
export function writerAndSubject(typed: string): WriterAndSubject {
  const text = typed.slice(0, MAX_ASK);
  if (memo?.text !== text) memo = { text, reading: readPairs(text.normalize('NFC')) };
  return { writers: new Set(memo.reading.writers), subjects: new Set(memo.reading.subjects) };
}

function readPairs(text: string): WriterAndSubject {
  const reading: WriterAndSubject = { writers: new Set(), subjects: new Set() };
  if (!WS_ANY.test(foldText(text))) return reading;
  const { folded: typed, map } = foldWithMap(text);
  const folded = typed.replaceAll('’', "'");
  const isPerson = (name: string, at: number): boolean =>
    name.length >= 2 &&
    isGivenName(name) &&
    !NOT_WRITER.has(name) &&
    !notNames().has(name) &&
    (/\p{Lu}/u.test(text[map[at]!]!) || TITLE_BEFORE.test(folded.slice(Math.max(0, at - 8), at)));
  for (const { re, order } of WS_RES) {
    for (const match of folded.matchAll(re)) {
      const [whole, first, second] = match as unknown as [string, string, string];
      const firstAt = match.index + whole.indexOf(first);
      const secondAt = match.index + whole.length - second.length;
      if (first === second || !isPerson(first, firstAt) || !isPerson(second, secondAt)) continue;
      reading.writers.add(order === 'ws' ? first : second);
      reading.subjects.add(order === 'ws' ? second : first);
    }
  }
  for (const subject of reading.subjects) reading.writers.delete(subject);
  return reading;
}

function pair(between: string): RegExp {
  return new RegExp(`${START}${NAME}${between}${TITLE}${NAME}(?!\\p{L})`, 'gu');
}
