// How numbers are shown: plain, with a table's decimal sign, or by a format. The texts are those that the same format has
// in an exported workbook, and the same in every window: the table's language says how its numbers are written, and no machine.
import { type DateParts, partsOfSerial } from '../formula/date-serials.ts';
import type { GridLocale } from '../formula/values.ts';
import { type GridFormat, showsAddedHours } from './grid-format.ts';

/** Decimal places of the plain display. */
export const GRID_DISPLAY_DECIMALS = 6;

/** What a cell without a format shows. */
export function formatValue(value: number, locale: GridLocale): string {
  if (!Number.isFinite(value)) return '#DIV/0!';
  return plainNumber(roundedTo(roundedTo(value, 10), GRID_DISPLAY_DECIMALS), locale);
}

/** The number in full, so that nothing is lost when only the text remains. */
export function plainNumber(number: number, { decimal }: GridLocale): string {
  const text = String(number);
  return decimal === ',' ? text.replace('.', ',') : text;
}

/** Without a format, the number in full. */
export function formatGridDisplay(number: number, format: GridFormat | null, locale: GridLocale): string {
  if (!format || format.kind === 'text') return plainNumber(number, locale);
  if (format.kind === 'plain') return formatValue(number, locale);
  const { kind, decimals } = format;
  if (kind === 'integer') return grouped(number, 0, locale);
  if (kind === 'decimal') return fixed(number, decimals ?? 2, locale);
  if (kind === 'thousands') return grouped(number, decimals ?? 0, locale);
  if (kind === 'percent') return `${fixed(number * 100, decimals ?? 0, locale)}%`;
  if (kind === 'currency') return money(number, format, locale);
  return showsAddedHours(format) ? hoursOf(number) : moment(number, kind, locale);
}

/** The sign that stands before an amount. Other currencies stand behind it by their code. */
export const CURRENCY_SIGNS: Readonly<Record<string, string>> = {
  USD: '$',
  EUR: '€',
  GBP: '£',
  JPY: '¥',
  CNY: '¥',
  VND: '₫',
  INR: '₹',
  KRW: '₩',
  AUD: 'A$',
  CAD: 'CA$',
};

/** Money that has no smaller part. */
export const WHOLE_CURRENCIES: ReadonlySet<string> = new Set(['JPY', 'VND', 'KRW']);

/** Halves go up. What is too large to have so many decimals stays as it is. */
function roundedTo(number: number, places: number): number {
  const scaled = number * 10 ** places;
  return Math.abs(scaled) < Number.MAX_SAFE_INTEGER ? Math.round(scaled) / 10 ** places : number;
}

function fixed(number: number, decimals: number, { decimal }: GridLocale): string {
  const text = withoutMinusZero(halfAway(number, decimals).toFixed(decimals));
  return decimal === ',' ? text.replace('.', ',') : text;
}

function grouped(number: number, decimals: number, locale: GridLocale): string {
  const text = fixed(number, decimals, locale);
  const whole = text.split(locale.decimal)[0]!;
  const { group = locale.decimal === ',' ? '.' : ',', hasLakhs } = locale;
  return whole.replace(hasLakhs ? LAKHS : THOUSANDS, group) + text.slice(whole.length);
}

const THOUSANDS = /\B(?=(?:\d{3})+$)/g;
const LAKHS = /\B(?=(?:\d{2})*\d{3}$)/g;

/** 1.005 is shown as 1.01: it counts as the decimal number that it is written as. */
function halfAway(number: number, decimals: number): number {
  const [digits, exponent = '0'] = String(Math.abs(number)).split('e');
  const scaled = Number(`${digits}e${Number(exponent) + decimals}`);
  if (!(scaled < Number.MAX_SAFE_INTEGER)) return number;
  return (Math.sign(number) * Math.round(Number(scaled.toPrecision(15)))) / 10 ** decimals;
}

function withoutMinusZero(text: string): string {
  return /^-0(?:\.0*)?$/.test(text) ? text.slice(1) : text;
}

function money(number: number, { currency: code = 'USD', decimals }: GridFormat, locale: GridLocale): string {
  const currency = code.toUpperCase();
  const sign = CURRENCY_SIGNS[currency];
  const amount = grouped(Math.abs(number), decimals ?? (WHOLE_CURRENCIES.has(currency) ? 0 : 2), locale);
  const minus = number < 0 && /[1-9]/.test(amount) ? '-' : '';
  if (!sign) return `${minus}${amount} ${currency}`;
  return locale.isSignBehind ? `${minus}${amount}\u00a0${sign}` : minus + sign + amount;
}

const MONTHS = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');

function moment(serial: number, kind: 'date' | 'time' | 'datetime', locale: GridLocale): string {
  // A moment a thousandth of a second before the next minute belongs to that minute.
  const minutes = minutesIn(serial - Math.floor(serial));
  const time = hoursOf((minutes % 1440) / 1440);
  if (kind === 'time') return time;
  const date = dateText(partsOfSerial(Math.floor(serial) + (minutes >= 1440 ? 1 : 0)), locale);
  return kind === 'date' ? date : `${date} ${time}`;
}

function hoursOf(days: number): string {
  const minutes = Math.floor(minutesIn(Math.abs(days)));
  return `${days < 0 && minutes ? '-' : ''}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

function minutesIn(days: number): number {
  return Math.round(days * 1440 * 1000) / 1000;
}

function dateText({ y, m, d }: DateParts, { day }: GridLocale): string {
  if (!day) return `${MONTHS[m - 1]} ${d}, ${y}`;
  return day
    .replace('yyyy', String(y).padStart(4, '0'))
    .replace('mm', twoDigits(m))
    .replace('dd', twoDigits(d));
}

function twoDigits(number: number): string {
  return String(number).padStart(2, '0');
}
