// What people write into a cell says how its number looks: "19 %", "1.234,50 €". A workbook keeps the number alone, and would
// show 0.19 and 1234.5.
import {
  MONEY_NAMES,
  MONEY_SIGNS,
  numberWithComma,
  parseNumericText,
} from '#shared/sheets/formula/numeric-text.ts';

/** The number format that shows the number as this text does; null where the bare number says the same, or the text another one. */
export function shownFormat(text: string, number: number): string | null {
  const [, before = '', written = '', after = ''] = LOOK.exec(text.trim()) ?? [];
  const read = numberWithComma(text) === number ? number : parseNumericText(text);
  if (!written || read === null) return null;
  const isPercentage = after.trim() === '%';
  const digits = written.replace(/\D/g, '');
  // Fractions of two have no exact hundredfold.
  const shown = Number((Math.abs(read) * (isPercentage ? 100 : 1)).toPrecision(15));
  const whole = /^\d/.test(written) ? String(Math.trunc(shown)).length : 0;
  const places = digits.length - whole;
  if (places < 0 || places > MOST_PLACES) return null;
  // A long number may be shown rounded.
  if (Math.abs(read - number) * (isPercentage ? 100 : 1) > 0.500001 / 10 ** places) return null;
  const isGrouped = /\d\D/.test(written.slice(0, written.length - (places && places + 1)));
  const sign = before || (isPercentage ? '' : after);
  const isRound = places > 0 && digits.endsWith('0');
  const isPlain = !isGrouped && !sign && !isPercentage && !isRound && read === number;
  if (isPlain && whole <= MOST_GENERAL) return null;
  const amount = `${isGrouped || sign ? '#,##0' : '0'}${places ? `.${'0'.repeat(places)}` : ''}`;
  return isPercentage ? `${amount}%` : `${quoted(before)}${amount}${quoted(after)}`;
}

/** A currency's sign before the number or behind it, or a percent sign. */
const CURRENCY = `[${MONEY_SIGNS}]|${MONEY_NAMES.join('|')}`;
const LOOK = new RegExp(`^(?:[-+]\\s?)?((?:${CURRENCY})\\s?)?[-+]?([\\d.,\\s]*\\d)(\\s?(?:${CURRENCY}|%))?$`);
const MOST_PLACES = 10;
/** Without a format, the number of an article would read 4.00638E+12. */
const MOST_GENERAL = 11;

function quoted(sign: string): string {
  return sign && `"${sign}"`;
}
