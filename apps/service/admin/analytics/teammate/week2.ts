// Who of those who sign in to the teammate on a computer comes back in their second week.
import type { TeammateWeek2 } from '#shared/service/admin/analytics/teammate-week2.ts';
import type { TeammateStart } from '../../history/teammate-events.ts';
import type { Question } from '../measures/question.ts';
import { dateOf, WEEK_MS, weekOf } from '../measures/weeks.ts';
import { biggestDropOf, climbed } from './ladder.ts';
import { daysInWeek, daysUsed, hasReached, isWeekOver, sendsCounts } from './newcomers.ts';
import { lastWeeks } from './weekly.ts';

/**
 * One row of the cohorts list, its type taken from the shared answer so that the two can't drift
 * apart.
 */
type Cohort = TeammateWeek2['cohorts'][number];

/**
 * The steps and the cohorts both begin with the same `signedIn` list and judge a return with the
 * same `isBack`, so they can't disagree on who came back.
 */
export function teammateWeek2(question: Question): TeammateWeek2 {
  const { history, until, isCounted } = question;
  const weeks = lastWeeks(until);
  const starts = history.teammateStarts(weeks[0]!).filter(isCounted);
  const signedIn = starts.filter((start) => hasReached(start, 'connected', until));
  const days = daysUsed(question, weeks[0]!);
  // Weeks are counted from a person's own start, beginning with 0, so 1 means their days 7 to 13
  // and not the next calendar week.
  const isBack = (start: TeammateStart): boolean => daysInWeek(days, start, 1) > 0;
  const steps = climbed(signedIn, [
    {
      key: 'signed_in',
      label: 'Signed in on a computer',
      note: 'For the first time, in the last 12 weeks.',
      has: () => true,
    },
    {
      key: 'allowed',
      label: 'Let it look into a folder',
      note: 'Without one it finds nothing.',
      has: (start) => hasReached(start, 'allowed', until),
      isJudged: sendsCounts,
    },
    {
      key: 'searched',
      label: 'Searched for a file',
      note: 'How often is told, never for what.',
      has: (start) => hasReached(start, 'searched', until),
    },
    {
      key: 'week2',
      label: 'Came back in week 2',
      note: 'On any of the days 7 to 13 after their own start.',
      has: isBack,
      isJudged: (start) => isWeekOver(start, 1, until),
    },
  ]);
  const searched = daysUsed(question, weeks[0]!, ({ searches }) => searches > 0);
  const cohorts = weeks.map((week): Cohort => {
    // The row is chosen by the calendar week of the start, while the return is judged by the
    // person's own days.
    const those = signedIn.filter(({ at }) => weekOf(at) === week);
    const measured = those.filter(sendsCounts);
    // Each list is a part of the one before. With 10 signed in, 8 measured and 6 judged,
    // `unmeasured` is 2, `pending` is 2, and 3 returned give a rate of 3 / 6 = 0.5.
    const judged = measured.filter((start) => isWeekOver(start, 1, until));
    const returned = judged.filter(isBack).length;
    // The average per judged person, so 6 search days among 4 people give 1.5. Nobody judged gives
    // null, as 0 would read as no searches.
    const searchDays = (number: number): number | null => {
      const sum = judged.reduce((all, start) => all + daysInWeek(searched, start, number), 0);
      return judged.length > 0 ? sum / judged.length : null;
    };
    return {
      week: dateOf(week),
      signedIn: those.length,
      of: judged.length,
      returned,
      rate: judged.length > 0 ? returned / judged.length : null,
      complete: week + WEEK_MS <= until && judged.length === measured.length,
      pending: measured.length - judged.length,
      unmeasured: those.length - measured.length,
      searchDaysW1: searchDays(0),
      searchDaysW2: searchDays(1),
      installs: starts.filter((start) => weekOf(start.at) === week && hasReached(start, 'installed', until))
        .length,
    };
  });
  // With one finished week `at(-2)` is undefined, so `previous` becomes null and `latest` is that
  // week.
  const [previous = null, latest = null] = finished(cohorts);
  return {
    headline: { latest, previous },
    funnel: { steps, biggestDrop: biggestDropOf(steps) },
    cohorts,
  };
}

/** The last two, of which there may be but one. */
function finished(cohorts: readonly Cohort[]): (Cohort | undefined)[] {
  // The weeks run from the oldest to the newest, so the last two that pass are the most recent
  // ones.
  const done = cohorts.filter(({ complete, signedIn }) => complete && signedIn > 0);
  return [done.at(-2), done.at(-1)];
}
