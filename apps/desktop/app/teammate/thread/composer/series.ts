// The same ask for the month, quarter or year before and after. Papers come in series, and the neighbour is often the one
// that was meant.
import type { DateRange } from '#shared/asks/records/date-range.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import { periodMentions } from '#shared/asks/request/periods.ts';
import { foldWithMap, sourceRange } from '#shared/asks/text/fold-map.ts';
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { lexRel } from '#shared/asks/words/lex-readers.ts';
import { EN, lexes, VI } from '#shared/asks/words/lexicons.ts';
import { rangeLabel } from './shape-chip.ts';

export interface Neighbour {
  label: string;
  /** The ask for it. */
  text: string;
}

/** In months. */
type Length = 1 | 3 | 12;

/**
 * The lookarounds keep it from matching inside a longer number such as 120245.
 */
const YEAR = /(?<!\d)(?:19|20)\d\d(?!\d)/g;
/**
 * Matches "2026-03" but not the start of "2026-03-01", where the day would be left behind.
 */
const ISO_MONTH = /(?<![\d-])(?:19|20)\d\d-(?:0[1-9]|1[0-2])(?![\d-])/;
const FROM_TODAY = ['lastMonth', 'thisMonth', 'lastQuarter', 'thisQuarter', 'lastYear', 'thisYear'];

/** `step` is -1 for the one before, and 1 for the one after. Null for an ask that names no single period. */
export function neighbourOf(text: string, step: -1 | 1, locale: string, now: Date): Neighbour | null {
  // The ask is read, its period moved, and the text rewritten in several ways; the first one that
  // reads back as the wanted period is offered. "payslip for March 2026" with step 1 gives April 1
  // to 30.
  const range = parseRequestV2(text, { now }).dateRange;
  const length = range && lengthOf(range);
  if (!length) return null;
  const wanted = moved(range, length * step, length);
  // Nobody has papers of a time to come.
  if (wanted.from > now.toISOString().slice(0, 10)) return null;
  const label = rangeLabel(wanted, locale);
  const asked = rewritings(text, wanted, length, locale).find((words) => means(words, wanted, now));
  return label && asked ? { label, text: asked } : null;
}

/**
 * Reads a rewriting with the same `now`, since words such as "last month" depend on it. Unchanged
 * or wrongly changed texts drop out here, so `rewritings` may propose them freely.
 */
function means(text: string, wanted: DateRange, now: Date): boolean {
  const range = parseRequestV2(text, { now }).dateRange;
  return range?.from === wanted.from && range.to === wanted.to;
}

function lengthOf({ from, to }: DateRange): Length | null {
  return (
    ([1, 3, 12] as const).find((length) => {
      // Moved by 0, the range becomes the whole period from its first month. It equals the
      // original if that ran from a first to a last day of a month; March and April together match
      // none of the lengths.
      const whole = moved({ from, to }, 0, length);
      return whole.from === from && whole.to === to;
    }) ?? null
  );
}

function moved({ from }: DateRange, months: number, length: Length): DateRange {
  const [year, month] = from.split('-').map(Number) as [number, number];
  // `Date.UTC` carries months over the year, and day 0 is the last day of the month before.
  // January 2026 moved by -1 gives 2025-12-01 and, from day 0 of January, 2025-12-31.
  const day = (monthsOn: number, date: number): string =>
    new Date(Date.UTC(year, month - 1 + monthsOn, date)).toISOString().slice(0, 10);
  return { from: day(months, 1), to: day(months + length, 0) };
}

/** The ask with the other period in place of its own. Which of them says what is wanted, the reader of asks decides. */
function rewritings(text: string, { from }: DateRange, length: Length, locale: string): string[] {
  const [year, month] = from.split('-') as [string, string];
  const withYear = (words: string): string => words.replace(YEAR, year);
  // Words relative to today are replaced by a name, first in the languages of the ask, then in
  // that of the app, then in English: "vom letzten Monat" becomes "vom Februar 2026".
  const named = fromToday(text).flatMap(([start, end]) =>
    periodNames(from, length, [...askLocales(text), locale, 'en']).map(
      (name) => text.slice(0, start) + name + text.slice(end),
    ),
  );
  // "last year" holds no number, so the first text stays as it was and is turned down by `means`;
  // the named one, "tax return of 2024", is then taken.
  if (length === 12) return [withYear(text), ...named];
  if (length === 1) named.push(text.replace(ISO_MONTH, from.slice(0, 7)));
  const [mention, ...others] = periodMentions(text, [locale]);
  // With two mentions it isn't clear which one to exchange, so just the named forms are left.
  if (!mention || others.length) return named;
  const { start, end, value } = mention;
  // A quarter is counted from its first month: October is 10, and 10 / 3 rounded up is 4.
  const next = length === 1 ? Number(month) : Math.ceil(Number(month) / 3);
  const own = text.slice(start, end);
  const forms = [...monthForms(own, value, next, locale), numbered(own, value, next)];
  const exchanged = forms.flatMap((form) => {
    if (!form) return [];
    const put = (words: string): string => withYear(text.slice(0, start)) + words + withYear(text.slice(end));
    // The form without an added year comes first, so "the March invoice" becomes "the February
    // invoice". The year is added for when the short form reads as another period.
    return [put(withYear(form)), put(`${form} ${year}`)];
  });
  return [...exchanged, ...named];
}

/** Where a text says "last month", the longest first. */
function fromToday(text: string): [start: number, end: number][] {
  // The search runs on the folded text, whose positions may differ from the source; `map` leads
  // them back. Longest first, so that a whole phrase is replaced before a part of it.
  const { folded, map } = foldWithMap(text);
  return [...new Set([EN, VI, ...lexes(askLocales(text))])]
    .flatMap((lexicon) => FROM_TODAY.flatMap((slot) => lexRel(lexicon, slot, folded)))
    .sort((a, b) => b.end - b.start - (a.end - a.start))
    .map(({ start, end }) => sourceRange(map, text.length, start, end));
}

function periodNames(from: string, length: Length, locales: readonly string[]): string[] {
  const [year, month] = from.split('-').map(Number) as [number, number];
  if (length === 12) return [String(year)];
  if (length === 3) return [`Q${Math.ceil(month / 3)} ${year}`];
  return locales.flatMap((locale) => {
    // Intl throws on a malformed locale; that language then gives no name, and the others still
    // do.
    try {
      const format = new Intl.DateTimeFormat(locale, { month: 'long', year: 'numeric', timeZone: 'UTC' });
      return [format.format(Date.UTC(year, month - 1, 15))];
    } catch {
      return [];
    }
  });
}

/** "March" becomes "February", "mars" "février", and "Mar" "Feb". */
function monthForms(named: string, month: number, next: number, locale: string): string[] {
  return [locale, 'en'].flatMap((language) =>
    (['long', 'short'] as const).flatMap((style) => {
      const [own, other] = [month, next].map((one) => monthName(one, style, language));
      // The month must be named in this language and style, apart from case, or the form is left
      // out. That way "Mar" leads to "Feb" and not to "February".
      if (own!.toLowerCase() !== named.toLowerCase()) return [];
      // A capital is carried over, as Intl writes some months small: "Mars" gives "Février".
      // Without one, Intl's spelling stands.
      return named[0] === named[0]!.toUpperCase() ? other![0]!.toUpperCase() + other!.slice(1) : other!;
    }),
  );
}

function monthName(month: number, month_: 'long' | 'short', locale: string): string {
  try {
    return new Intl.DateTimeFormat(locale, { month: month_, timeZone: 'UTC' }).format(
      Date.UTC(2001, month - 1, 15),
    );
  } catch {
    // An empty name equals no mention, so `monthForms` passes over this locale.
    return '';
  }
}

/** "Q2", "03/2024", "tháng 3". */
function numbered(named: string, value: number, next: number): string | null {
  const [digits] = named.match(/\d{1,2}/) ?? [];
  // The first digits must be the mention's own number. In "2026-03" they are "20" and not 3, so
  // nothing is exchanged here; `ISO_MONTH` serves that form.
  if (!digits || Number(digits) !== value) return null;
  // A leading zero keeps its width: "03" becomes "02", and "01" becomes "12". "12" has none, so
  // the month after it is "1".
  return named.replace(digits, String(next).padStart(digits.startsWith('0') ? digits.length : 1, '0'));
}
