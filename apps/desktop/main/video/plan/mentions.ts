// The numbers that a text speaks of.

export interface NumberMention {
  value: number;
  /** As it is spoken; empty without one. */
  unit: string;
  raw: string;
}

export function numbersIn(text: string): NumberMention[] {
  return [...text.matchAll(NUM)].flatMap(([raw, digits = '', unit = '']) => {
    const value = Number(digits.replace(/[,\s]/g, '').replace('−', '-'));
    if (!Number.isFinite(value)) return [];
    const written = unit.toLowerCase();
    return [{ value, unit: SPOKEN_UNITS.get(written) ?? written, raw: raw.trim() }];
  });
}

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
