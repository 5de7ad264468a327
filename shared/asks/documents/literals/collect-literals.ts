// The numbers, amounts and codes that a text says, in the one form in which those of an ask are looked up: "1.2 million"
// and "1,200,000" both find "1200000", and "INV-2024/0042" is found as "inv20240042".

import { fold } from '#shared/text/fold.ts';
import { asciiDigits } from '../../text/fold-map.ts';

export interface LiteralBag {
  /** Amounts that were written with a word for their magnitude. */
  mag: Set<string>;
  num: Set<string>;
  code: Set<string>;
  /** Words of letters and digits. */
  mixed: Set<string>;
}

export const MIN_DIGITS = 3;
/** From this length on, a text is cut down to its words with digits before it is read. */
export const REDUCE_MIN = 2000;

/** Folded words, to the number that each multiplies by. */
export const MAGNITUDE: ReadonlyMap<string, number> = new Map(
  (
    [
      [1e3, 'k thousand thousands nghin ngan mil mille tausend tsd тысяч тыс bin ribu'],
      [1e4, '万 萬 만'],
      [1e5, 'lakh lakhs'],
      [
        1e6,
        'mn mio mln million millions trieu tr millon millones million millionen millionen millioni milhao milhoes миллион миллионов млн milyon juta',
      ],
      [1e7, 'crore crores'],
      [1e8, '億 亿 억'],
      [
        1e9,
        'bn billion billions ty ti mrd milliard milliards milliarde milliarden miliardo miliardi миллиард млрд milyar',
      ],
    ] as const
  ).flatMap(([factor, words]) => words.split(' ').map((word): [string, number] => [fold(word), factor])),
);

const NUMBER = '\\d[\\d.,]*';
const WORD = '[万萬億亿만억]|\\p{L}{1,12}(?!\\p{L})';
export const MAG_RE = new RegExp(`(?<![\\p{L}\\d.,])(${NUMBER})\\s?(${WORD})`, 'gu');
export const MAG_AFTER_RE = new RegExp(`\\s?(${WORD})`, 'uy');
export const NUM_RE = /\d+(?:[.,'’ \u00a0\u202f]\d+)*/g;
export const CODE_RE = /(?<![\p{L}\p{N}])[\p{L}\p{N}]+(?:[-_/][\p{L}\p{N}]+)+/gu;
export const SEP_RE = /[-_/]/g;
export const MIXED_RE = /(?<![\p{L}\p{N}])(?:\p{L}+\d|\d+\p{L})[\p{L}\p{N}]*/gu;

/** The text cut down to its words with digits; " | " stands for what was left out. */
export function digitWords(text: string): string {
  let out = '';
  let end = -1;
  for (let digit = nextDigit(text, 0); digit >= 0; digit = nextDigit(text, end)) {
    const from = Math.max(end, 0);
    let start = digit;
    while (start > from && !isSpace(text[start - 1]!)) start--;
    let stop = digit + 1;
    while (stop < text.length && !isSpace(text[stop]!)) stop++;
    if (end >= 0) {
      const gap = text.slice(end, start);
      out += gap.trim() === '' ? gap : ' | ';
    }
    MAG_AFTER_RE.lastIndex = stop;
    const magnitude = MAG_AFTER_RE.exec(text);
    if (magnitude && MAGNITUDE.has(fold(magnitude[1]))) stop += magnitude[0].length;
    out += text.slice(start, stop);
    end = stop;
  }
  return out;
}

/** Adds a text's literals to the bag. */
export function collectLiterals(text: string, reduce: boolean, bag: LiteralBag): void {
  let rest = asciiDigits(text ?? '');
  if (!/\d/.test(rest)) return;
  if (reduce && rest.length >= REDUCE_MIN) rest = digitWords(rest);
  rest = rest.normalize('NFC');
  if (/\d\s?\p{L}/u.test(rest)) {
    rest = rest.replace(MAG_RE, (all: string, number: string, word: string) => {
      const factor = MAGNITUDE.get(fold(word)) ?? (word === 'M' ? 1e6 : undefined);
      const amount = factor && scaled(canonNumber(number), factor);
      if (!amount) return all;
      if (amount.replace('.', '').length >= MIN_DIGITS && !isYear(amount)) bag.mag.add(amount);
      return ' | ';
    });
  }
  for (const [number] of rest.matchAll(NUM_RE)) {
    addNumber(number, bag.num);
    const parts = number.split(/[ \u00a0\u202f]/);
    if (parts.length > 1) for (const part of parts) addNumber(part, bag.num);
  }
  for (const [code] of rest.matchAll(CODE_RE)) {
    if (!/\d/.test(code)) continue;
    const parts = code.split(SEP_RE);
    // "2024-118" is no day.
    if (parts.some(isYear) && parts.every((part) => isYear(part) || /^\d{1,2}$/.test(part))) continue;
    const bare = fold(code.replace(SEP_RE, ''));
    if (bare.length > MIN_DIGITS) bag.code.add(bare);
  }
  for (const [word] of rest.matchAll(MIXED_RE)) bag.mixed.add(fold(word));
}

/** Adds a number in its canonical form; short ones and years say too little. */
export function addNumber(written: string, numbers: Set<string>): void {
  const number = canonNumber(written);
  if (number.replace('.', '').length >= MIN_DIGITS && !isYear(number)) numbers.add(number);
}

/** The digits of a number, with a point before its decimals: "1,234.50" is "1234.5". */
export function canonNumber(written: string): string {
  const text = written.replace(/[.,]+$/, '');
  const decimals = /^(.*\d)[.,](\d{1,2})$/.exec(text);
  if (!decimals) return text.replace(/\D/g, '');
  const cents = decimals[2]!.replace(/0+$/, '');
  return decimals[1]!.replace(/\D/g, '') + (cents && `.${cents}`);
}

export function scaled(number: string, factor: number): string {
  const value = Number(number) * factor;
  return Number.isSafeInteger(Math.round(value)) ? String(Number(value.toPrecision(15))) : '';
}

export function isYear(number: string): boolean {
  return /^(?:19|20)\d{2}$/.test(number);
}

function nextDigit(text: string, from: number): number {
  for (let at = Math.max(0, from); at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code >= 48 && code <= 57) return at;
  }
  return -1;
}

function isSpace(character: string): boolean {
  return /\s/.test(character);
}
