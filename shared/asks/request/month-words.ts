// When an English month is one: "scans from March" names a month, "photos with April" and "this may help" don't.

import { foldText } from '#shared/text/fold.ts';
import { EN_MONTHS } from '../time/english-times.ts';
import { EN } from '../words/lexicons.ts';

const NAMES = [...EN_MONTHS.keys()].toSorted((a, b) => b.length - a.length).join('|');
const WORD_ENDS = '(?![\\p{L}\\p{N}])';

export const EN_MONTH_RE = new RegExp(`(?<![\\p{L}\\p{N}])(${NAMES})(?!\\p{L})`, 'giu');

/** Month words in small letters. */
export const MONTH_WORDS: ReadonlySet<string> = new Set(EN_MONTHS.keys());

/** Months that are also everyday words or first names. */
export const AMBIGUOUS_MONTHS: ReadonlySet<string> = new Set([
  'may',
  'march',
  'mar',
  'april',
  'june',
  'august',
  'jan',
]);

const listed = (words: readonly string[] = []): string => words.map(foldText).join('|');

/** Stands right before a month: "in", "early", "5th of", "April and". */
export const MONTH_CUE_BEFORE_RE = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:${listed(EN.monthCue?.before)}|\\d{1,2}(?:st|nd|rd|th)?(?: of)?|(?:${NAMES})(?:,| and| or| to| -| –)?)\\s{1,3}$`,
  'iu',
);

const PAPERS =
  'bank|credit card|card|pay|tax|expenses?|utility|electric|electricity|water|gas|phone|internet|sales|meeting|minutes|numbers|figures|closing|financials|p&l|orders?|bookings?';

/** Stands right after one: "5", "2024", "invoices", "and June". */
export const MONTH_CUE_AFTER_RE = new RegExp(
  `^(?:['’]s)?[\\s,.\\-–/]{0,3}(?:['’]?\\d{1,2}(?:st|nd|rd|th)?(?!\\d)|(?:19|20)\\d\\d|(?:(?:and|or|to|through|until|&)\\s{1,2})?(?:${NAMES})|${PAPERS}|${listed(EN.monthCue?.after)})${WORD_ENDS}`,
  'iu',
);

/** Family names that people are likely to write after a first name that is a month. */
const SURNAMES =
  'Smith|Johnson|Williams|Brown|Jones|Garcia|Miller|Davis|Rodriguez|Martinez|Hernandez|Lopez|Gonzalez|Wilson|Anderson|Thomas|Taylor|Moore|Jackson|Martin|Lee|Perez|Thompson|White|Harris|Sanchez|Clark|Ramirez|Lewis|Robinson|Walker|Young|Allen|King|Wright|Scott|Torres|Nguyen|Nguyễn|Tran|Trần|Pham|Phạm|Le|Lê|Hill|Flores|Green|Adams|Nelson|Baker|Hall|Rivera|Campbell|Mitchell|Carter|Roberts|Gomez|Phillips|Evans|Turner|Diaz|Parker|Cruz|Edwards|Collins|Reyes|Stewart|Morris|Morales|Murphy|Cook|Rogers|Gutierrez|Ortiz|Morgan|Cooper|Peterson|Bailey|Reed|Kelly|Howard|Ramos|Kim|Cox|Ward|Richardson|Watson|Brooks|Chavez|Wood|James|Bennett|Gray|Mendoza|Ruiz|Hughes|Alvarez|Castillo|Patel|Myers|Ross|Foster|Chen|Wang|Li|Zhang|Liu|Singh|Khan|Müller|Schmidt|Schneider|Fischer|Weber|Meyer|Wagner|Becker|Hoffmann|Rossi|Silva|Santos|Kowalski|Novak|Ivanov';

/** What makes a person, or the verb, of a month word: a family name after it, or what one may do. */
export const NAME_AFTER_RE = new RegExp(
  `^\\s{1,3}(?:(?:${SURNAMES}|(?:Mc|Mac|O['’])\\p{Lu}\\p{Ll}{2,12}|\\p{Lu}\\p{Ll}{2,12}(?:sson|berg|stein|mann|ski|sky))|(?:be|have|not|help|need|also|contain|include|still))${WORD_ENDS}`,
  'u',
);

const PERSON_BEFORE = /(?<!\p{L})(?:of|with)\s+$/iu;
const PART_BEFORE = /(?<!\p{L})(?:end|beginning|start|middle|rest|half|weeks?|weekend|months?)\s+of\s+$/iu;
const YEAR_AFTER = /^\s*(?:of\s+)?(?:19|20)\d\d/iu;
const SENTENCE_ENDS = /[.!?]\s*$/;
const CLOSING =
  /^(?:[\s.,!?;:)]|(?<![\p{L}\p{N}])(?:please|pls|plz|thanks|thank you|thx|asap|ok|okay)(?![\p{L}\p{N}]))*$/iu;
/** How far around a month its neighbours are looked at. */
const NEAR = 24;

export function monthOfEnWord(word: string): number {
  return EN_MONTHS.get(foldText(word)) ?? 0;
}

/** Whether a match of `EN_MONTH_RE` means the month. */
export function enMonthCounts(text: string, match: RegExpMatchArray): boolean {
  const word = match[1]!;
  const at = match.index!;
  const end = at + match[0].length;
  const before = text.slice(Math.max(0, at - NEAR), at);
  const after = text.slice(end, end + NEAR);
  if (NAME_AFTER_RE.test(after) && !MONTH_CUE_AFTER_RE.test(after.replace(/^['’]s\s*/, ''))) return false;
  const isFirstName = ['May', 'April', 'June', 'August'].includes(word);
  if (isFirstName && PERSON_BEFORE.test(before) && !PART_BEFORE.test(before) && !YEAR_AFTER.test(after)) {
    return false;
  }
  if (!AMBIGUOUS_MONTHS.has(word.toLowerCase())) return true;
  if (MONTH_CUE_BEFORE_RE.test(before) || MONTH_CUE_AFTER_RE.test(after)) return true;
  const isNamed = /^\p{Lu}/u.test(word) && word.length > 3 && at > 0 && !SENTENCE_ENDS.test(before);
  return isNamed || closesAsk(text, end);
}

/** Whether nothing but thanks follows. */
function closesAsk(text: string, end: number): boolean {
  return text.length - end <= 40 && CLOSING.test(text.slice(end));
}
