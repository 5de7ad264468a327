// Whether an ask is after the newest of its files: "the latest lease" and "the last invoice" are, "last week" isn't.

import { foldText } from '#shared/text/fold.ts';
import { wordsRe } from '#shared/text/phrase-patterns.ts';
import { allMatches, firstMatch } from '../text/all-matches.ts';
import { EN, lexes, VI } from '../words/lexicons.ts';
import { latestFinds } from './generic-words.ts';
import { KIND_RES } from './kind-tables.ts';
import { MONTH_WORDS } from './month-words.ts';

const phrases = [
  ...EN.latest,
  ...VI.latest,
  ...VI.latest.filter((phrase) => phrase.includes(' ')).map(foldText),
];
const months = [...MONTH_WORDS].join('|');

/** "The 3 latest months" are a time. */
const NOT_OF_MONTHS =
  '(?<!(?:\\d|vài|vai|mấy|may|hai|ba|bốn|bon|sáu|sau)\\s{1,3}(?:ngày|ngay|tuần|tuan|tháng|thang|quý|quy|năm|nam)\\s{1,3})';

export const LATEST_RE = new RegExp(
  `${NOT_OF_MONTHS}${wordsRe(phrases).source}(?!\\s{1,3}(?:${months}|tháng|thang)(?!\\p{L}))`,
  'iu',
);
/** The same with the words that say nothing beside it: "the newest version of". */
export const LATEST_STRIP_RE = new RegExp(
  `${wordsRe(phrases).source}(?:\\s{1,3}(?:version|copy|edition|update)s?(?:\\s{1,3}of)?(?!\\p{L}))?`,
  'giu',
);
/** "The last invoice", "the last 3 invoices" */
export const LAST_THING_RE =
  /(?<![\p{L}\p{N}]|(?:year|month|week)\sbefore\s)last\s{1,3}(?:(?:\d{1,3}|two|three|four|five|six|seven|eight|nine|ten|few|couple\s{1,3}of)\s{1,3})?(\p{L}+)/giu;

/** What follows "last" without being a thing of which there are several. */
export const LAST_NOT_THING: ReadonlySet<string> = new Set(
  (
    'name names but chance resort minute call word words few couple several many two three four five six seven eight ' +
    'nine ten one ones and or of in on at to for from with by the a an i we he she they it is was monday tuesday ' +
    'wednesday thursday friday saturday sunday mon tue tues wed weds thu thur thurs fri sat sun morning evening afternoon christmas easter ' +
    'halloween thanksgiving autumn date saved opened edited modified used seen sent'
  ).split(' '),
);
const TIME =
  /^(?:year|yr|month|mth|week|wk|day|quarter|season|semester|night|weekend|time|summer|winter|spring|fall)/;
/** Longer than any phrase for a kind. */
const KIND_LENGTH = 60;

/** Whether some "last" in the text asks for the newest thing. */
export function lastThing(text: string): boolean {
  for (const match of allMatches(LAST_THING_RE, text)) {
    const word = match[1]!.toLowerCase();
    const at = match.index + match[0].length - match[1]!.length;
    if (isLongKind(text.slice(at, at + KIND_LENGTH))) return true;
    if (!LAST_NOT_THING.has(word) && !MONTH_WORDS.has(word) && !TIME.test(word)) return true;
  }
  return false;
}

export function wantsLatest(text: string, locales: readonly string[]): boolean {
  if (LATEST_RE.test(text) || lastThing(text)) return true;
  const folded = foldText(text);
  return lexes(locales)
    .filter(({ id }) => id !== 'en' && id !== 'vi')
    .some((lexicon) => latestFinds(lexicon, folded).length > 0);
}

/** Whether a text begins with a kind of several words. */
function isLongKind(text: string): boolean {
  return KIND_RES.some(({ re }) => {
    const first = firstMatch(re, text);
    return first?.index === 0 && /\s/.test(first[0]);
  });
}
