// The numbers and the times that a text speaks of.
import type { InventoryItem } from '#shared/motion/video/inventory.ts';

export interface NumberMention {
  value: number;
  /** As it is spoken; empty without one. */
  unit: string;
  raw: string;
}

/** "m:3", "q:2" or "y:2026". */
export interface PeriodMention {
  key: string;
  label: string;
  at: number;
}

export interface PeriodPoint {
  key: string;
  label: string;
  value: number;
  unit: string;
  sourceId: string;
  anchorId: string;
}

export function numbersIn(text: string): NumberMention[] {
  return [...text.matchAll(NUM)].flatMap(([raw, digits = '', unit = '']) => {
    const value = Number(digits.replace(/[,\s]/g, '').replace('−', '-'));
    if (!Number.isFinite(value)) return [];
    const written = unit.toLowerCase();
    return [{ value, unit: SPOKEN_UNITS.get(written) ?? written, raw: raw.trim() }];
  });
}

export function periodsIn(text: string): PeriodMention[] {
  return [...text.matchAll(PERIOD)].map((found): PeriodMention => {
    const word = found[0].toLowerCase();
    const at = found.index;
    if (/^q\d$/.test(word)) return { key: `q:${word[1]}`, label: word.toUpperCase(), at };
    if (/^\d/.test(word)) return { key: `y:${word}`, label: word, at };
    const month = MONTHS.findIndex((name) => name.startsWith(word.slice(0, 3)));
    const name = MONTHS[month] ?? '';
    return { key: `m:${month + 1}`, label: name.charAt(0).toUpperCase() + name.slice(1), at };
  });
}

/** The figures that stand beside one time each. */
export function pointsOf({ id, kind, text }: InventoryItem, sourceId: string): PeriodPoint[] {
  const rows = kind === 'table' ? text.split(' ; ') : [text];
  return rows.flatMap((row) => {
    const periods = periodsIn(row);
    const [period] = periods;
    if (!period || periods.length > 1) return [];
    const written = PERIOD_AT.exec(row.slice(period.at))?.[0].length ?? 0;
    const [number] = numbersIn(row.slice(period.at + written).replace(YEAR, ' '));
    if (!number) return [];
    const { key, label } = period;
    return [{ key, label, value: number.value, unit: number.unit, sourceId, anchorId: id }];
  });
}

const MONTHS = [
  ...['january', 'february', 'march', 'april', 'may', 'june'],
  ...['july', 'august', 'september', 'october', 'november', 'december'],
];
const SHORT_MONTHS = ['jan', 'feb', 'mar', 'apr', 'jun', 'jul', 'aug', 'sept', 'sep', 'oct', 'nov', 'dec'];
const PERIOD_WORDS = `\\b(?:${[...MONTHS, ...SHORT_MONTHS].join('|')}|q[1-4]|(?:19|20)\\d\\d)\\b`;
const PERIOD = new RegExp(PERIOD_WORDS, 'gi');
const PERIOD_AT = new RegExp(`^${PERIOD_WORDS}`, 'i');
const YEAR = /\b(?:19|20)\d\d\b/g;

/** A number that is no part of a word, with a sign, marks between its thousands, and a unit. */
const NUM =
  /(?<![\p{L}\d.,])(?:[$€£¥]\s?)?([-−]?\d{1,3}(?:[,\u00a0\u202f]\d{3})+(?:\.\d+)?|[-−]?\d+(?:\.\d+)?)(?:\s?(%|percent|thousand|million|billion|trillion|bn|km\/h|km|kg|mm|cm|ms|kw|mw|gw|tb|gb|mb|°c|°f)(?![\p{L}\d]))?/giu;

const SPOKEN_UNITS = new Map([
  ['%', 'percent'],
  ['bn', 'billion'],
  ['km', 'kilometres'],
  ['km/h', 'kilometres an hour'],
  ['kg', 'kilograms'],
  ['mm', 'millimetres'],
  ['cm', 'centimetres'],
  ['ms', 'milliseconds'],
  ['kw', 'kilowatts'],
  ['mw', 'megawatts'],
  ['gw', 'gigawatts'],
  ['tb', 'terabytes'],
  ['gb', 'gigabytes'],
  ['mb', 'megabytes'],
  ['°c', 'degrees'],
  ['°f', 'degrees'],
]);
