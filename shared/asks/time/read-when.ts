// Finds the times that an ask mentions. At each word, every reader in `readers` is asked whether a time begins there, and
// the one that understands most words is believed.

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../records/ask-token.ts';
import type {
  TimeAnswer,
  TimeContext,
  TimeReading,
  WhenOptions,
  WhenReading,
} from '../records/time-reading.ts';
import { Lru } from '../text/lru.ts';
import { askLocales } from '../words/ask-locales.ts';
import { bothEnds } from './bounds.ts';
import { canonical } from './canonical.ts';
import { ageBound, countedBack, lastCounted } from './readers/counts.ts';
import { dayPart, weekday, weekOfDay } from './readers/day-parts.ts';
import { besideHoliday, holiday } from './readers/holiday.ts';
import { cjkDate, cjkWeekday, localeDate } from './readers/locale-dates.ts';
import { dayMonth, month, ordinalDay, viMonths, yearMonth } from './readers/months.ts';
import { numericDate } from './readers/numeric-dates.ts';
import {
  monthsOfYear,
  partBehind,
  periodPart,
  quarter,
  relative,
  season,
  weekOfMonth,
} from './readers/periods.ts';
import { personalOccasions } from './readers/personal.ts';
import { capitalAt, endsAsk, isThing, monthAtEdge, wordAt } from './readers/placement.ts';
import { boundAt, rangeAt } from './readers/ranges.ts';
import {
  ASKING,
  DAY_WORDS,
  MONTH_CUE,
  NOT_AFTER_MONTH,
  NOT_BEFORE_MONTH,
  PERIOD_PARTS,
} from './readers/time-words.ts';
import { bareYear, decade, yearAt } from './readers/years.ts';
import { roughAfter, roughened } from './rough.ts';
import {
  DAY,
  dateOf,
  dayWin,
  isDate,
  isDated,
  monthWin,
  quarterWin,
  recentMonths,
  type Season,
  seasonMonths,
  seasonWin,
  yearWin,
  ymd,
} from './windows.ts';

const MONDAY = 1;
const SEASONS: readonly Season[] = ['spring', 'summer', 'autumn', 'winter'];

type Reader = (context: TimeContext, at: number) => TimeAnswer | undefined;

/** Of two that understand as many words, the first one counts. */
const READERS: readonly Reader[] = [
  besideHoliday,
  holiday,
  weekOfMonth,
  weekOfDay,
  ageBound,
  countedBack,
  monthsOfYear,
  periodPart,
  partBehind,
  (context, at) => dayPart(context, at, context.today.ms),
  lastCounted,
  cjkDate,
  cjkWeekday,
  dayMonth,
  month,
  viMonths,
  yearMonth,
  ordinalDay,
  quarter,
  season,
  numericDate,
  relative,
  weekday,
  decade,
  localeDate,
  bareYear,
];

// Several readers ask for the times of the same ask, which change with the day only.
const READINGS = new Lru<string, WhenReading>(500);

export function readWhen(tokens: readonly AskToken[], { now, tzMin, soft = false }: WhenOptions): WhenReading {
  const offset = tzMin ?? -new Date(now).getTimezoneOffset();
  const today = Math.floor((now + offset * 60_000) / DAY) * DAY;
  const words = tokens.map(({ raw, sep, mark, rough }) =>
    [raw, sep && ',', mark && '#', rough && '~'].join(''),
  );
  const key = [today, soft, ...words].join(' ');
  let reading = READINGS.get(key);
  if (!reading) {
    reading = readFresh(tokens, today, soft);
    READINGS.set(key, reading);
  }
  return { ...reading, when: reading.when.map((when) => ({ ...when })) };
}

function readFresh(tokens: readonly AskToken[], today: number, isLoose: boolean): WhenReading {
  const t = canonical(tokens);
  const context = contextOf(t, tokens, today);
  const points = new Map<number, TimeAnswer | undefined>();
  const pointAt = (at: number): TimeAnswer | undefined => {
    if (!points.has(at)) points.set(at, longest(READERS.map((read) => read(context, at))));
    return points.get(at);
  };

  const found: TimeReading[] = [];
  let refused = false;
  for (let at = 0; at < t.length; ) {
    const spanning = longest([rangeAt(context, at, pointAt), boundAt(context, at, pointAt)]);
    const point = pointAt(at);
    const answer = spanning && spanning.len > (point?.len ?? 0) ? spanning : point;
    const w = answer && (answer.w.soft ? placed(context, at, answer, isLoose) : answer.w);
    if (answer && !w) refused = true;
    if (w) found.push({ ...w, span: [at, at + answer.len] });
    at += w ? answer.len : 1;
  }
  const when = bothEnds(
    withYearBehind(context, withSharedYears(context, found)).map((reading) => roughened(context, reading)),
  );
  return { when, ...personalOccasions(context, found), refused: refused && when.length === 0 };
}

function contextOf(t: AskToken[], typed: readonly AskToken[], ms: number): TimeContext {
  let langs: string[] | undefined;
  return {
    t,
    today: { ...dateOf(ms), ms },
    weekStart: MONDAY,
    langs: () => {
      langs ??= askLocales(typed.map(({ raw }) => raw).join(' '));
      return langs;
    },
  };
}

function longest(answers: readonly (TimeAnswer | undefined)[]): TimeAnswer | undefined {
  let best: TimeAnswer | undefined;
  for (const answer of answers) {
    if (answer && answer.len > (best?.len ?? 0)) best = answer;
  }
  return best;
}

const FIRST_NAMES = new Set(['May', 'April', 'June', 'August']);

/** A bare month or season whose word may be something else: without its doubts, with them, or nothing. */
function placed(
  context: TimeContext,
  at: number,
  { w, len }: TimeAnswer,
  isLoose: boolean,
): TimeAnswer['w'] | undefined {
  const { soft: _, ...firm } = w;
  const before = wordAt(context, at - 1) ?? '';
  const isOfPerson =
    (before === 'of' || before === 'with') &&
    FIRST_NAMES.has(context.t[at]!.raw) &&
    !PERIOD_PARTS.has(wordAt(context, at - 2) ?? '');
  if (isOfPerson) return undefined;
  if (MONTH_CUE.has(before) || isBesideMonth(context, at, len)) return firm;
  const next = at + len;
  // "Can you send May rent"
  const isAskedFor = isThing(wordAt(context, next)) && context.t.slice(0, at).every(({ f }) => ASKING.has(f));
  if (isAskedFor && !PRONOUNS.has(before)) return firm;
  const isWhole = at === 0 && (endsAsk(context, next) || DAY_WORDS.has(wordAt(context, next) ?? ''));
  if (isWhole || roughAfter(context, next, w.kind) > 0) return w;
  const edge = monthAtEdge(context, at);
  if (edge) return edge === 'firm' ? firm : w;
  // A surname follows, or a verb.
  const isOther =
    capitalAt(context, next) ||
    NOT_BEFORE_MONTH.has(before) ||
    NOT_AFTER_MONTH.has(wordAt(context, next) ?? '');
  return isLoose && !isOther ? w : undefined;
}

const PRONOUNS = new Set(['i', 'you', 'we']);
const JOINS = new Set('and or to y e et und i en и ve dan و और và va の 的'.split(' ').map(foldText));

/** "Year", in languages that say it first: "2023 m. sausio 3 d." */
const YEAR_WORDS = new Set(['m', 'g', 'gada', 'ev']);

/** "March and May", "jan feb mar" */
function isBesideMonth(context: TimeContext, at: number, len: number): boolean {
  const isMonth = (other: number): boolean => month(context, other)?.w.kind === 'month';
  const after = at + len + (JOINS.has(wordAt(context, at + len) ?? '') ? 1 : 0);
  const before = at - (JOINS.has(wordAt(context, at - 1) ?? '') ? 2 : 1);
  return isMonth(after) || isMonth(before) || yearAt(context, at - 1) !== undefined;
}

/** Takes years to the periods beside them: "January and February 2024", "2024 Q3", "去年夏天". */
function withSharedYears(context: TimeContext, readings: readonly TimeReading[]): TimeReading[] {
  const { t } = context;
  const out: TimeReading[] = [];
  for (const reading of readings.toReversed()) {
    const next = out[0];
    const gap = next ? t.slice(reading.span[1], next.span[0]) : [];
    const isBeside = next !== undefined && (gap.length === 0 || (gap.length === 1 && JOINS.has(gap[0]!.f)));
    const isYearFirst = gap.length === 0 || (gap.length === 1 && YEAR_WORDS.has(gap[0]!.f));
    if (
      isBeside &&
      reading.kind === 'month' &&
      reading.months &&
      next.kind === 'month' &&
      isDated(next) &&
      !next.free
    ) {
      out.unshift({ ...monthWin(dateOf(next.from).y, reading.months[0]!), span: reading.span });
      continue;
    }
    const dayOfWeek = isBeside ? dayIn(context, reading, next) : undefined;
    if (dayOfWeek) {
      out[0] = dayOfWeek;
      continue;
    }
    // "Tháng ba vừa rồi": March has just been.
    if (isBeside && gap.length === 0 && reading.kind === 'month' && reading.months && next.kind === 'recent') {
      const [from, to] = recentMonths(context, reading.months);
      out[0] = { kind: 'month', from, to, margin: 3, span: [reading.span[0], next.span[1]] };
      continue;
    }
    // A weekday has no year.
    const hasYear = next?.kind !== 'day' || t.slice(...next.span).some(({ f }) => /\d/.test(f));
    const isOne = next !== undefined && isYearFirst && hasYear && !t[reading.span[1] - 1]!.sep;
    const w = isOne ? (inYear(yearOf(reading), next) ?? inYear(yearsAgo(next), reading)) : undefined;
    if (w) out[0] = { ...w, span: [reading.span[0], next!.span[1]] };
    else out.unshift(reading);
  }
  return out;
}

const MOST_BETWEEN = 4;

/** "Thanksgiving pics 2023": a year that stands alone is that of the only period, when they belong to one thing. */
function withYearBehind({ t }: TimeContext, readings: TimeReading[]): TimeReading[] {
  const [first, second] = readings;
  if (readings.length !== 2 || !first || !second) return readings;
  const between = t.slice(first.span[1], second.span[0]);
  const isApart = between.length > MOST_BETWEEN || between.some(({ f }) => JOINS.has(f));
  if (isApart || t.slice(first.span[1] - 1, second.span[0]).some(({ sep }) => sep)) return readings;
  for (const [period, year] of [[first, second] as const, [second, first] as const]) {
    const w = period.kind === 'day' ? undefined : inYear(yearOf(year), period);
    if (w) return [{ ...w, span: period.span }];
  }
  return readings;
}

/** "Last week Monday", 先週の金曜日 */
function dayIn({ t, weekStart }: TimeContext, week: TimeReading, day: TimeReading): TimeReading | undefined {
  if (week.kind !== 'week' || day.kind !== 'day' || !day.free || !isDated(week) || !isDated(day))
    return undefined;
  if (t.slice(...day.span).some(({ f }) => /\d/.test(f)) || week.to - week.from !== 7 * DAY) return undefined;
  const from = week.from + ((new Date(day.from).getUTCDay() - weekStart + 7) % 7) * DAY;
  return { ...dayWin(from), span: [week.span[0], day.span[1]] };
}

/** The year that a reading is, and nothing else. */
function yearOf(reading: TimeReading): number | undefined {
  if (reading.kind !== 'year' || !isDated(reading)) return undefined;
  const { y, m } = dateOf(reading.from);
  return m === 1 && reading.to === yearWin(y).to ? y : undefined;
}

/** The year of "two years ago". */
function yearsAgo(reading: TimeReading): number | undefined {
  if (reading.kind !== 'relative' || !isDated(reading) || reading.to - reading.from < 360 * DAY)
    return undefined;
  return dateOf((reading.from + reading.to) / 2).y;
}

/** A period without a year, in the year that is said beside it. */
function inYear(y: number | undefined, period: TimeReading): TimeAnswer['w'] | undefined {
  if (y === undefined || !period.free) return undefined;
  const { kind, months } = period;
  if (kind === 'holiday') {
    const days = period.inYear?.(y);
    const { free: _, span: __, ...rest } = period;
    return days ? { ...rest, from: days[0], to: days[1] } : undefined;
  }
  if (kind === 'quarter' && isDated(period)) return quarterWin(y, Math.ceil(dateOf(period.from).m / 3));
  if (kind === 'month' && months) return monthWin(y, months[0]!);
  if (kind === 'day' && isDated(period) && period.to - period.from === DAY) {
    const { m, d } = dateOf(period.from);
    return isDate(y, m, d) ? dayWin(ymd(y, m, d)) : undefined;
  }
  const season = kind === 'season' && SEASONS.find((name) => seasonMonths(name)[0] === months?.[0]);
  return season ? seasonWin(y, season) : undefined;
}
