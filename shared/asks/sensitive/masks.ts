// Hides other people's numbers, addresses and secrets in a line that is shown or read aloud. One bullet stands for each
// unit of what is hidden, so offsets in the line stay what they were.

import { fold } from '#shared/text/fold.ts';
import type { SensitiveLabel } from '../records/doc-record.ts';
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

/** What may be read aloud of a line, by what its file holds; nothing of a file with secrets. */
export function maskSpokenLine(
  line: string | null | undefined,
  labels: readonly SensitiveLabel[] | null | undefined,
): string {
  if (!line || !labels?.length) return line ?? '';
  if (labels.includes('secret')) return '';
  const masked = line
    .replace(IBAN_RE, (_, country: string, rest: string) => country + maskRun(rest, 2))
    .replace(DIGIT_RUN_RE, (run) => maskRun(run, 2));
  const spoken = withoutSpelledNumbers(masked);
  return labels.includes('student-record') ? spoken.replace(/\d/g, BULLET) : spoken;
}

/** Hides a number but for its last characters, by which its owner knows it. */
export function maskRun(run: string, shown: number): string {
  let left = run.replace(/[^\p{L}\p{N}]/gu, '').length - shown;
  return run.replace(/[\p{L}\p{N}]/gu, (character) => (left-- > 0 ? BULLET : character));
}

/** The words for numbers below a hundred, in the languages that write them with spaces. */
const SPOKEN_DIGIT_WORDS: ReadonlySet<string> = new Set(
  (
    'zero oh o one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen ' +
    'seventeen eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety double triple ' +
    'không một mốt hai ba bốn tư năm lăm sáu bảy bẩy tám chín mười mươi linh lẻ ' +
    'cero uno dos tres cuatro cinco seis siete ocho nueve diez zéro un deux trois quatre cinq sept huit neuf dix ' +
    'null eins zwei zwo drei vier fünf sechs sieben acht neun zehn um dois três quatro sete oito nove dez ' +
    'due tre quattro cinque sei sette otto dieci nul een één twee drie vijf zes zeven negen tien ' +
    'jeden dwa trzy cztery pięć sześć siedem osiem dziewięć ноль один два три четыре пять шесть семь восемь девять ' +
    'sıfır bir iki üç dört beş altı yedi sekiz dokuz nol satu dua tiga empat lima enam tujuh delapan sembilan'
  ).split(' '),
);
const MOST_SPOKEN = 3;

/** Hides numbers that are spelled out digit by digit. */
function withoutSpelledNumbers(text: string): string {
  const words = [...text.matchAll(/[\p{L}\p{M}]+/gu)].map(({ 0: word, index }) => ({ word, index }));
  const units = text.split('');
  let first = 0;
  for (let at = 0; at <= words.length; at++) {
    const before = words[at - 1];
    const word = words[at];
    const isDigit = word !== undefined && SPOKEN_DIGIT_WORDS.has(word.word.normalize('NFC').toLowerCase());
    const goesOn =
      at > first && isDigit && /^[\s,.–-]*$/.test(text.slice(before!.index + before!.word.length, word.index));
    if (goesOn) continue;
    if (at - first > MOST_SPOKEN) {
      for (const hidden of words.slice(first, at)) {
        units.fill(BULLET, hidden.index, hidden.index + hidden.word.length);
      }
    }
    first = isDigit ? at : at + 1;
  }
  return units.join('');
}

function within(place: number | undefined, least: number, most: number): number {
  return Math.min(Math.max(Math.floor(place || 0), least), most);
}
