// Who of those that have begun in a week still uses the teammate in the weeks after.
import type { GroupRow, TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { TEAMMATE_SINCE } from '../../history/campaigns.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { TeammateStart } from '../../history/teammate-events.ts';
import { countryOf, type Question } from '../measures/question.ts';
import type { DaysThere } from '../measures/returns.ts';
import { dateOf, WEEK_MS, weekOf, weeksBetween } from '../measures/weeks.ts';
import { shareOf } from './ladder.ts';
import { daysInWeek, daysUsed, isWeekOver } from './newcomers.ts';
import { isSeen } from './site-visits.ts';

/**
 * The week of `until` is one of them, which is why `lastWeeks` goes back by one week less.
 */
const COHORTS = 12;
/**
 * The cells stand for weeks 1 to 8 after the start. The week of the start itself, number 0, has
 * none.
 */
const CELLS = 8;
const DEVICES = { mac: 'Mac', windows: 'Windows', linux: 'Linux' };

/** The last weeks, the oldest first, whatever the range is. */
export const lastWeeks = (until: number): number[] => weeksBetween(until - (COHORTS - 1) * WEEK_MS, until);

/**
 * Cohorts and devices are counted from the starts that fit the question, countries from those that
 * fit `question.anywhere`. All of them share one `days` lookup, read from the oldest week on.
 */
export function retentionOf(question: Question): TeammateUsage['retention'] {
  const { history, until } = question;
  const weeks = lastWeeks(until);
  const startsOf = (asked: Question): TeammateStart[] =>
    history.teammateStarts(weeks[0]!).filter((start) => isSeen(asked, start));
  const starts = startsOf(question);
  const days = daysUsed(question, weeks[0]!);
  const rowsBy = (some: readonly TeammateStart[], keyOf: (start: TeammateStart) => string): GroupRow[] =>
    [...Map.groupBy(some, keyOf)]
      .map(([key, those]) => groupRow(key, those, days, until))
      .sort((a, b) => b.size - a.size);
  return {
    cohorts: weeks.map((week) => {
      const those = starts.filter(({ at }) => weekOf(at) === week);
      return { week: dateOf(week), size: those.length, cells: cellsOf(week, those, days, until) };
    }),
    recordedSince: weeks[0]! < TEAMMATE_SINCE ? dateOf(TEAMMATE_SINCE) : '',
    byPlatform: rowsBy(starts, ({ platform }) => platform).map((row) => ({
      ...row,
      label: DEVICES[row.key as keyof typeof DEVICES],
    })),
    byCountry: rowsBy(startsOf(question.anywhere), countryOf),
  };
}

/** Null for a week that isn't over for all of them, also for who has begun on its Sunday. */
function cellsOf(
  week: number,
  those: readonly TeammateStart[],
  days: DaysThere,
  until: number,
): (number | null)[] {
  return Array.from({ length: CELLS }, (_, index) => {
    // Whoever began on the last day, 6 days into the week, has their week 1 on days 13 to 19. So
    // the first cell needs `until` to be 6 + 14 = 20 days after the week began, and each further
    // cell 7 more.
    const isOver = week + WEEK_MS - DAY_MS + (index + 2) * WEEK_MS <= until;
    // Dividing by the whole cohort is right only because the cell stays null until that week is
    // over for everyone in it.
    const there = those.filter((start) => daysInWeek(days, start, index + 1) > 0).length;
    return isOver && those.length > 0 ? there / those.length : null;
  });
}

function groupRow(key: string, those: readonly TeammateStart[], days: DaysThere, until: number): GroupRow {
  // Each share comes with its own base, as fewer people have finished week 4 than week 1: of 10
  // starts, 9 may count for one and 5 for the other.
  const [week1, week4] = [1, 4].map((week) => shareThere(those, days, week, until));
  return { key, size: those.length, w1: week1!.share, w1Of: week1!.of, w4: week4!.share, w4Of: week4!.of };
}

/** Of those for whom that week is over. */
export function shareThere(
  starts: readonly TeammateStart[],
  days: DaysThere,
  week: number,
  until: number,
): { share: number; of: number } {
  // People still within that week are left out above and below the line, so they don't pull the
  // share down. With 10 starts, 8 judged and 2 there, it is 2 of 8.
  const judged = starts.filter((start) => isWeekOver(start, week, until));
  const there = judged.filter((start) => daysInWeek(days, start, week) > 0);
  return { share: shareOf(there.length, judged.length), of: judged.length };
}
