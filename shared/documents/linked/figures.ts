// Figures as people write them, in any numeral system and notation, and how a changed figure reaches a copy that is
// written another way: "1,200" becomes "1,350", and its copy "1.200" becomes "1.350".

import { CHAR_MAP } from '../../text/character-map.ts';
import { DIGITS } from './places.ts';

export interface FigureReading {
  /** ASCII digits without leading zeros. */
  int: string;
  frac: string;
  /** The code point of the numeral system's zero. */
  zero: number;
  group: string;
  dec: string;
  /** Groups of two above the last three digits. */
  indian: boolean;
  /** With leading zeros, how many digits were written; else 0. */
  pad: number;
}

/** Digits with single marks between them, such as "1,234.5" or "12 000"; no mark at its end. */
const FIGURE = new RegExp(`[${DIGITS}]+(?:[.,'’٫٬\\u00a0\\u202f\\u2009][${DIGITS}]+)*`, 'gu');
const MARK = /[.,'’٫٬\u00a0\u202f\u2009]/;
const ARABIC_DECIMAL = '٫';
const ARABIC_ZERO = 0x660;

export function figuresIn(text: string): { at: number; text: string }[] {
  return [...text.matchAll(FIGURE)].map(({ index, 0: found }) => ({ at: index, text: found }));
}

export function readFigure(figure: string): FigureReading {
  const parts: string[] = [];
  const marks: string[] = [];
  let part = '';
  for (const character of figure) {
    const digit = digitOf(character);
    if (digit !== null) {
      part += digit;
      continue;
    }
    marks.push(character);
    parts.push(part);
    part = '';
  }
  parts.push(part);
  const last = marks.at(-1) ?? '';
  const others = marks.slice(0, -1);
  // "0.125": nothing is grouped behind a lone zero.
  const isDecimal =
    marks.length > 0 &&
    (parts.at(-1)!.length !== 3 ||
      (others.length > 0 && others.some((mark) => mark !== last)) ||
      last === ARABIC_DECIMAL ||
      /^0+$/.test(parts[0]!));
  const frac = isDecimal ? parts.pop()! : '';
  const written = parts.join('');
  return {
    int: written.replace(/^0+(?=\d)/, ''),
    frac,
    zero: zeroOf(String.fromCodePoint(figure.codePointAt(0) ?? 48)),
    group: (isDecimal ? others : marks)[0] ?? '',
    dec: isDecimal ? last : '',
    indian: parts.length > 2 && parts.slice(1, -1).some((part) => part.length === 2),
    pad: written.length > 1 && written.startsWith('0') ? written.length : 0,
  };
}

/** The value in the notation of another figure. Its fraction is kept digit for digit. */
export function writeFigure(value: FigureReading, like: FigureReading): string {
  const int = value.int.padStart(like.pad, '0');
  const whole = like.group && int.length > 3 ? grouped(int, like) : int;
  const digits = (text: string) =>
    text.replace(/\d/g, (digit) => String.fromCodePoint(like.zero + Number(digit)));
  return digits(whole) + (value.frac && decimalOf(like) + digits(value.frac));
}

/** What a copy says after its twin has changed from `was` to `now`; null when the change can't be carried. */
export function carryValue(was: string, now: string, other: string): string | null {
  if (other === was) return now;
  const [before, after] = [figuresIn(was), figuresIn(now)];
  if (!before.length || before.length !== after.length) return null;
  if (was.replace(FIGURE, '#') !== now.replace(FIGURE, '#')) return null;
  const all = figuresIn(other).map((figure) => ({ ...figure, reading: readFigure(figure.text), now: '' }));
  const own = all.filter(({ text }) => isNumber(text));
  const numbers = before.filter(({ text }) => isNumber(text));
  const readings = numbers.map(({ text }) => readFigure(text));
  for (const [at, { text }] of before.entries()) {
    const now = after[at]!.text;
    if (isNumber(text) !== isNumber(now)) return null;
    if (isNumber(text) || text === now) continue;
    // A day or a version: taken apart, the month of another spelling would change with the day.
    const same = all.find((one) => !one.now && one.text === text);
    if (!same) return null;
    same.now = now;
  }
  const places: number[] = [];
  let isRepeated = false;
  for (const [at, from] of readings.entries()) {
    const to = readAfter(after[before.indexOf(numbers[at]!)]!.text, from);
    const free = own.find(({ reading, now: carried }) => !carried && isSame(reading, from));
    if (isSame(from, to)) {
      // Where both texts hold this figure as often, each one has its twin.
      const count = (some: readonly FigureReading[]) => some.filter((one) => isSame(one, from)).length;
      if (free && count(readings) === count(own.map(({ reading }) => reading))) free.now = free.text;
    } else if (free) {
      // "10:30" becomes "09:00", not "9:0"; where the copy says "8:30" for "08:30", it goes on so.
      const pad = free.reading.pad || (from.pad ? 0 : to.pad);
      free.now = writeFigure(to, { ...free.reading, pad });
      isRepeated ||= readings.some((other, place) => place !== at && isSame(other, from));
    } else return null;
    if (free) places.push(free.at);
  }
  // "05/05/2026" in another order, "2026-05-05": nobody knows which of the two is the day.
  if (isRepeated && places.some((place, at) => place < (places[at - 1] ?? 0))) return null;
  let result = '';
  let end = 0;
  for (const { at, text, now: carried } of all) {
    result += other.slice(end, at) + (carried || text);
    end = at + text.length;
  }
  return result + other.slice(end);
}

/** "1.234,50" and "12,34,567" are grouped like numbers; "12.05.2026" and "1.2.3" aren't. */
function isNumber(figure: string): boolean {
  const parts = figure.split(MARK);
  if (parts.length < 3) return true;
  const marks = [...figure].filter((character) => digitOf(character) === null);
  const isDecimal = marks.at(-1) !== marks[0];
  const groups = parts.slice(1, isDecimal ? -1 : undefined);
  const isGrouped = groups.every(
    (group, at) => group.length === 3 || (group.length === 2 && at < groups.length - 1),
  );
  return isGrouped && marks.slice(0, isDecimal ? -1 : undefined).every((mark) => mark === marks[0]);
}

function isSame(one: FigureReading, other: FigureReading): boolean {
  return one.int === other.int && one.frac === other.frac;
}

/** The mark that was the decimal sign before still is, though three digits may follow it now. */
function readAfter(now: string, before: FigureReading): FigureReading {
  const reading = readFigure(now);
  const parts = before.dec ? now.split(before.dec) : [];
  if (reading.dec || parts.length !== 2 || reading.group !== before.dec) return reading;
  const [int, frac] = parts.map((part) => [...part].map((character) => digitOf(character) ?? '').join(''));
  return { ...reading, int: int!.replace(/^0+(?=\d)/, ''), frac: frac!, group: '', dec: before.dec };
}

function grouped(int: string, { group, indian }: FigureReading): string {
  const head = int.slice(0, -3).replace(indian ? /\B(?=(?:\d{2})+$)/g : /\B(?=(?:\d{3})+$)/g, group);
  return head + group + int.slice(-3);
}

function decimalOf({ dec, group, zero }: FigureReading): string {
  if (dec) return dec;
  if (group === '.') return ',';
  return zero === ARABIC_ZERO ? ARABIC_DECIMAL : '.';
}

function zeroOf(digit: string): number {
  return (digit.codePointAt(0) ?? 48) - (digitOf(digit) ?? 0);
}

/** Null for a mark. */
function digitOf(character: string): number | null {
  const digit = CHAR_MAP.get(character) ?? character;
  return /^\d$/.test(digit) ? Number(digit) : null;
}
