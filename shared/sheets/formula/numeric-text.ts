// The one reader of numbers that people write in cells: "$1,200", "12,5", "1.234,50 €", "12%".

/**
 * The number, or null when the text is none. It knows no language: a single point is always a decimal point, and a
 * single comma before exactly three digits always groups.
 */
export function parseNumericText(text: string): number | null {
  if (PLAIN.test(text)) return Number(text);
  let rest = text.replace(SIGNS_AND_SPACES, '');
  const isPercentage = rest.endsWith('%');
  if (isPercentage) rest = rest.slice(0, -1);
  if (rest.includes(',')) {
    const ungrouped = withoutGroups(rest);
    if (ungrouped === null) return null;
    rest = ungrouped;
  }
  if (!NUMBER.test(rest)) return null;
  return isPercentage ? Number(rest) / 100 : Number(rest);
}

/**
 * What a text says where a comma stands before the decimals and points only part thousands: "12.500" is no 12.5 there, and
 * "0,125" no 125. Null for any text that `parseNumericText` reads so, too.
 */
export function numberWithComma(text: string): number | null {
  const bare = text.replace(SIGNS_AND_SPACES, '');
  if (POINTED.test(bare)) return parseNumericText(bare.replaceAll('.', ''));
  return THREE_DECIMALS.test(bare) ? parseNumericText(bare.replace(',', '.')) : null;
}

/** Whether most of the texts whose decimals tell have a comma before them. */
export function writesDecimalCommas(texts: Iterable<string>): boolean {
  let more = 0;
  for (const text of texts) {
    const sign = DECIMALS.exec(text)?.[1];
    if (sign && parseNumericText(text) !== null) more += sign === ',' ? 1 : -1;
  }
  return more > 0;
}

const POINTED = /^[+-]?[1-9]\d{0,2}(?:\.\d{3})+%?$/;
const THREE_DECIMALS = /^[+-]?\d+,\d{3}%?$/;
const DECIMALS = /^\D{0,3}\d[\d.,]*([.,])\d{1,2}\D{0,3}$/;
const PLAIN = /^-?\d+(?:\.\d+)?$/;
const SIGNS_AND_SPACES = /[$€£¥₫\s\u00a0\u202f]/g;
const GROUPED = /^[+-]?\d{1,3}(?:,\d{2,3})+$/;
const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

function withoutGroups(text: string): string | null {
  const lastComma = text.lastIndexOf(',');
  const lastPoint = text.lastIndexOf('.');
  if (lastPoint >= 0) {
    return lastComma > lastPoint ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '');
  }
  const behind = text.length - lastComma - 1;
  const isDecimal = text.indexOf(',') === lastComma && behind > 0 && behind !== 3;
  if (isDecimal) return text.replace(',', '.');
  return GROUPED.test(text) ? text.replaceAll(',', '') : null;
}
