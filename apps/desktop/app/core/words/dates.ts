// Dates, times and ages in the person's language. Nothing here throws: what can't be written comes back as text.

import { shortAgeStyle } from '#shared/text/short-age.ts';
import { toBcp47 } from './locales.ts';

type When = Date | number | string;
type Style = 'long' | 'short' | 'narrow';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** The first row whose bound the distance is below gives the unit. */
const UNITS: [below: number, unit: Intl.RelativeTimeFormatUnit, length: number][] = [
  [MINUTE, 'second', SECOND],
  [HOUR, 'minute', MINUTE],
  [DAY, 'hour', HOUR],
  [7 * DAY, 'day', DAY],
  [30 * DAY, 'week', 7 * DAY],
  [365 * DAY, 'month', 30 * DAY],
  [Number.POSITIVE_INFINITY, 'year', 365 * DAY],
];

const DATE: Intl.DateTimeFormatOptions = { year: 'numeric', month: '2-digit', day: '2-digit' };
const TIME: Intl.DateTimeFormatOptions = { hour: '2-digit', minute: '2-digit' };

export function formatDate(date: When, locale: string): string {
  return absolute(date, locale, DATE);
}

export function formatDateTime(date: When, locale: string): string {
  return absolute(date, locale, { ...DATE, ...TIME });
}

export function formatTime(date: When, locale: string): string {
  return absolute(date, locale, TIME);
}

/** The distance from now, into the past or the future: "3 days ago", "tomorrow". */
export function formatRelativeTime(date: When, locale: string, style: Style = 'long'): string {
  const time = new Date(date).getTime();
  return (Number.isNaN(time) ? null : relative(time - Date.now(), locale, style)) ?? String(date);
}

/** How long ago an edit was: never in the future, and never a count of seconds. */
export function editedAgo(time: number, locale: string, style: Style = 'long', now = Date.now()): string {
  if (!Number.isFinite(time)) return '';
  const distance = Math.min(time, now) - now;
  return relative(distance > -MINUTE ? 0 : distance, locale, style) ?? '';
}

/**
 * "2 hr. ago", in the language of the device when none is given. Empty for a time that nobody knows; a time ahead is told
 * in seconds.
 */
export function relTimeShort(time: number | null | undefined, locale?: string, now = Date.now()): string {
  if (!time || time < 0) return '';
  let age = Math.round((now - time) / SECOND);
  let unit: Intl.RelativeTimeFormatUnit = 'second';
  for (const [larger, each] of LARGER_UNITS) {
    if (age < each) break;
    age = Math.round(age / each);
    unit = larger;
  }
  try {
    const language = locale ? toBcp47(locale) : navigator.language;
    const style = shortAgeStyle(unit, language);
    return new Intl.RelativeTimeFormat(language, { numeric: 'auto', style }).format(-age, unit);
  } catch {
    return '';
  }
}

/** Each with how many of the unit before it make one. */
const LARGER_UNITS = [
  ['minute', 60],
  ['hour', 60],
  ['day', 24],
  ['month', 30],
  ['year', 12],
] as const;

/** In whole minutes, hours or days: "59 minutes", "23 hours". 0 minutes are just now, or ahead; NaN for what is no time. */
export function wholeAge(date: When, now = Date.now()): { n: number; unit: 'minute' | 'hour' | 'day' } {
  const age = now - new Date(date).getTime();
  if (age >= DAY) return { n: Math.floor(age / DAY), unit: 'day' };
  if (age >= HOUR) return { n: Math.floor(age / HOUR), unit: 'hour' };
  return { n: Math.max(0, Math.floor(age / MINUTE)), unit: 'minute' };
}

/** The first age, date or figure that a window writes takes as long as a whole list of them: for whoever waits for such a list. */
export function prepareAges(locale: string): void {
  editedAgo(0, locale, 'short');
}

/** The full time of an edit, for the tip of its label. */
export function editedAt(time: number, locale: string): string {
  return absolute(time, locale, { dateStyle: 'full', timeStyle: 'short' });
}

function absolute(date: When, locale: string, options: Intl.DateTimeFormatOptions): string {
  try {
    return formatFor(Intl.DateTimeFormat, locale, options).format(new Date(date));
  } catch {
    return String(date);
  }
}

function relative(distance: number, locale: string, style: Style): string | null {
  const [, unit, length] = UNITS.find(([below]) => Math.abs(distance) < below)!;
  try {
    const format = formatFor(Intl.RelativeTimeFormat, locale, {
      numeric: 'auto',
      style: style === 'short' ? shortAgeStyle(unit, locale) : style,
    });
    return format.format(Math.round(distance / length), unit);
  } catch {
    return null;
  }
}

const formats = new Map<string, unknown>();

/** Making a format takes far longer than using it, and a list uses one for every row. Fails where the platform does. */
export function formatFor<Options, Format>(
  Kind: new (locale: string, options: Options) => Format,
  locale: string,
  options: NoInfer<Options>,
): Format {
  const key = locale + JSON.stringify(options);
  if (!formats.has(key)) formats.set(key, new Kind(toBcp47(locale), options));
  return formats.get(key) as Format;
}
