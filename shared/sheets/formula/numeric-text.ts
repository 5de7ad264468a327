// The one reader of numbers that people write in cells: "$1,200", "12,5", "1.234,50 €", "1'200", "12%".

/**
 * The number, or null when the text is none. It knows no language: a single point is always a decimal point, and a
 * single comma before exactly three digits always groups.
 */
export function parseNumericText(text: string): number | null {
  if (PLAIN.test(text)) return Number(text);
  let rest = bare(text);
  const isPercentage = rest.endsWith('%');
  if (isPercentage) rest = rest.slice(0, -1);
  if (rest.includes(',')) {
    const ungrouped = withoutGroups(rest);
    if (ungrouped === null) return null;
    rest = ungrouped;
  }
  if (rest.length > 4 && GROUPED_BY_APOSTROPHES.test(rest)) rest = rest.replace(/['’]/g, '');
  if (!NUMBER.test(rest)) return null;
  return isPercentage ? Number(rest) / 100 : Number(rest);
}

/**
 * What a text says where a comma stands before the decimals and points only part thousands: "12.500" is no 12.5 there, and
 * "0,125" no 125. Null for any text that `parseNumericText` reads so, too.
 */
export function numberWithComma(text: string): number | null {
  const written = bare(text);
  if (POINTED.test(written)) return parseNumericText(written.replaceAll('.', ''));
  return THREE_DECIMALS.test(written) ? parseNumericText(written.replace(',', '.')) : null;
}

/**
 * Digits that name something and are no amount: "007", "+491712345678", "0171 234567", the article "12E3". Blanks group thousands, or they
 * part a telephone or card number. Of more than 15 digits, numbers keep no more.
 */
export function isCode(text: string): boolean {
  if (/^0\d|^[^\d.,]*\d{16}|^\+\d{7,}$|^\d+e\d+$/i.test(text)) return true;
  return /\d\s+\d/.test(text) && !/^[^\d+]*\d{1,3}(?:\s\d{3})+(?!\s?\d)/.test(text);
}

/** Without the name of a currency: whoever corrects "1,250.00 CHF" leaves it there. */
export function withoutCurrency(text: string): string {
  return text.replace(CURRENCY, '$1');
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

const NAMES =
  'USD|EUR|GBP|CHF|JPY|CNY|INR|KRW|AUD|CAD|NZD|BRL|MXN|SEK|NOK|DKK|PLN|CZK|HUF|RON|TRY|VND|ZAR|SGD|HKD|[A-Z]{1,2}\\$|Fr\\.|kr\\.?|zł|Kč|Ft|lei';
const CURRENCY = new RegExp(`^([-+]?)\\s*(?:${NAMES})\\s*(?=[-+.\\d])|(?<=\\d)\\s*(?:${NAMES})$`);
const POINTED = /^[+-]?[1-9]\d{0,2}(?:\.\d{3})+%?$/;
const THREE_DECIMALS = /^[+-]?\d+,\d{3}%?$/;
const DECIMALS = /^\D{0,3}\d[\d.,]*([.,])\d{1,2}\D{0,3}$/;
const PLAIN = /^-?\d+(?:\.\d+)?$/;
const SIGNS_AND_SPACES = /[$€£¥₫₹₩₺₽฿\s\u00a0\u202f]/g;
/** In Switzerland: 1'250.00. */
const GROUPED_BY_APOSTROPHES = /^[+-]?\d{1,3}(?:['’]\d{3})+(?:\.\d+)?$/;
/** Also as in India: 1,00,000. The last three digits always stand together. */
const GROUPED = /^[+-]?\d{1,3}(?:,\d{2,3})*,\d{3}$/;
const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** Without signs of currencies and spaces. Printed pages have a minus that is no hyphen. "10, 12" are two numbers, and stay so. */
function bare(text: string): string {
  if (/,\s+\d/.test(text) && !/[^\d.,\s]/.test(text)) return text;
  const written = text.replace(SIGNS_AND_SPACES, '');
  return written.charCodeAt(0) === 0x2212 ? `-${written.slice(1)}` : written;
}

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
