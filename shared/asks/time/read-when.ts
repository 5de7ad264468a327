// Finds the times that an ask mentions. At each word, every reader in `readers` is asked whether a time begins there, and
// the one that understands most words is believed.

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
import { placed } from './readers/bare-months.ts';
import { ageBound, countedBack, lastCounted } from './readers/counts.ts';
import { dayPart, weekday, weekOfDay } from './readers/day-parts.ts';
import { besideHoliday, holiday } from './readers/holiday.ts';
import { cjkDate, cjkWeekday, localeDate } from './readers/locale-dates.ts';
import { dayMonth, foreignOrdinalDay, month, ordinalDay, viMonths, yearMonth } from './readers/months.ts';
import { numericDate } from './readers/numeric-dates.ts';
import { monthsOfYear, partBehind, periodPart, weekOfMonth } from './readers/period-parts.ts';
import { quarter, relative, season } from './readers/periods.ts';
import { personalOccasions } from './readers/personal.ts';
import { boundAt, rangeAt } from './readers/ranges.ts';
import { bareYear, decade } from './readers/years.ts';
import { roughened } from './rough.ts';
import { withSharedYears, withYearBehind } from './shared-years.ts';
import { DAY, dateOf } from './windows.ts';

const MONDAY = 1;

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
  foreignOrdinalDay,
  bareYear,
];

// Several readers ask for the times of the same ask, which change with the day only.
const READINGS = new Lru<string, WhenReading>(500);

/** All times that an ask mentions, as wall-clock values, in its order. */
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
