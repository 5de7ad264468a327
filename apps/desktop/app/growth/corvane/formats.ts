// Numbers, money, times and countries as the ad agent's screen writes them: in English.
import { formatFor } from '../../core/words/dates.ts';

const ENGLISH = 'en-US';

export interface MoneyOptions {
  /** Without it, amounts below 100 show theirs where they have some. */
  cents?: boolean;
}

export function money(n: number, currency = 'USD', { cents }: MoneyOptions = {}): string {
  // An explicit choice wins. Otherwise the remainder is taken after rounding to hundredths: 12.5
  // gives 1250, remainder 50, so cents; 99.999 gives 10000, remainder 0, so "$100" and not
  // "$100.00".
  const hasCents = cents ?? (Math.abs(n) < 100 && Math.round(n * 100) % 100 !== 0);
  const digits = hasCents ? 2 : 0;
  try {
    const written = {
      style: 'currency',
      currency,
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
    };
    return formatFor(Intl.NumberFormat, ENGLISH, written as Intl.NumberFormatOptions).format(n);
  } catch {
    // Intl throws on a malformed currency code; the amount is still shown, with the code behind it
    // as it came.
    return `${n.toFixed(digits)} ${currency}`;
  }
}

export function count(n: number): string {
  return formatFor(Intl.NumberFormat, ENGLISH, {}).format(n);
}

/** Whole percents; null where there is nothing to compare with. */
export function pct(value: number, of: number): string | null {
  return of > 0 ? `${Math.round((value / of) * 100)}%` : null;
}

export function ago(time: string | null | undefined, now = Date.now()): string {
  // Missing, empty and unreadable times all become NaN, and so "never".
  const at = time ? Date.parse(time) : Number.NaN;
  if (Number.isNaN(at)) return 'never';
  const minutes = Math.round((now - at) / 60_000);
  // Times in the future give negative minutes and end here, too.
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  // Rounds minutes that are already rounded: 89 is 1 h, 90 is 2 h, and 1410 (23.5 h) becomes 24
  // and is written as a date.
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours} h ago`;
  return formatFor(Intl.DateTimeFormat, ENGLISH, { month: 'short', day: 'numeric' }).format(at);
}

/** "Monday, Mar 3" */
export function dayOf(time: string): string {
  const at = Date.parse(time);
  // Formatting NaN as a date would throw.
  if (Number.isNaN(at)) return '';
  return formatFor(Intl.DateTimeFormat, ENGLISH, { weekday: 'long', month: 'short', day: 'numeric' }).format(
    at,
  );
}

/** "Germany, France or Italy" */
export function countryList(codes: readonly string[]): string {
  // The mapped array is new, so the pop below leaves the caller's list alone.
  const names = codes.map(countryName);
  const last = names.pop() ?? '';
  return names.length > 0 ? `${names.join(', ')} or ${last}` : last;
}

function countryName(code: string): string {
  try {
    // Throws on a malformed code such as "nowhere", which is then shown as it is.
    return formatFor(Intl.DisplayNames, 'en', { type: 'region' }).of(code) ?? code;
  } catch {
    return code;
  }
}
