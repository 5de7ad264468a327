// Figures as the sheets write them: in American English, as their sentences are. What isn't there is a dash, never a 0.
import { fmtExact } from '../../charts/numbers.ts';

type Maybe = number | null | undefined;

const isThere = (value: Maybe): value is number => typeof value === 'number' && Number.isFinite(value);

/** A half goes up, as people round: 0.145 to two decimals is 0.15. */
export function roundHalfUp(value: number, decimals = 0): number {
  return Math.round(Number((value * 10 ** decimals).toPrecision(12))) / 10 ** decimals;
}

/** As `toFixed`, which often doesn't. */
export const fixed = (value: number, decimals: number): string =>
  roundHalfUp(value, decimals).toFixed(decimals);

/** "12,480" */
export const fmtInt = (count: Maybe): string => (isThere(count) ? fmtExact(roundHalfUp(count)) : '—');

/** "980", "1.2K", "12K", "2.5M" */
export function fmtCompact(count: Maybe): string {
  if (!isThere(count)) return '—';
  const size = Math.abs(count);
  if (size < 1000) return `${roundHalfUp(count)}`;
  const [unit, sign] = size >= 1e9 ? [1e9, 'B'] : size >= 1e6 ? [1e6, 'M'] : [1e3, 'K'];
  return fixed(count / unit, size >= unit * 10 ? 0 : 1) + sign;
}

/** "$1,235", "$3.46", "$0.050": small amounts keep two digits that say something. */
export function fmtUsd(dollars: Maybe): string {
  if (!isThere(dollars)) return '—';
  const size = Math.abs(dollars);
  const sign = dollars < 0 ? '-' : '';
  if (size === 0) return '$0';
  if (size >= 100) return `${sign}$${fmtInt(size)}`;
  if (size < 0.0001) return '<$0.0001';
  const decimals = size >= 1 ? 2 : Math.max(2, Math.min(4, 1 - Math.floor(Math.log10(size))));
  return `${sign}$${fixed(size, decimals)}`;
}

/** "1 person", "12 people" */
export const plural = (count: number, one: string, many: string): string =>
  `${fmtInt(count)} ${count === 1 ? one : many}`;

const DAY = new Intl.DateTimeFormat('en-GB', { timeZone: 'UTC', day: 'numeric', month: 'short' });
const WEEKDAY = new Intl.DateTimeFormat('en-GB', { timeZone: 'UTC', weekday: 'short' });

/** "1 Mar". Days are UTC days wherever one looks from; what is no date comes back as it is. */
export const shortDay = (date: string): string => written(DAY, date);
/** "Sat" */
export const shortWeekday = (date: string): string => written(WEEKDAY, date);

function written(format: Intl.DateTimeFormat, date: string): string {
  const time = Date.parse(date);
  return Number.isNaN(time) ? date : format.format(time);
}
