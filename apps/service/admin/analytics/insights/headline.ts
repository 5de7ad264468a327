// Four shares of the last weeks: of new accounts, of those who were there, and of all accounts.
import type { InsightAnswers, WeeklyShare } from '#shared/service/admin/analytics/insights.ts';
import { activationOf } from '../measures/activation.ts';
import type { Question } from '../measures/question.ts';
import { signUpsSince } from '../measures/sign-ups.ts';
import { dateOf, WEEK_MS, weekOf } from '../measures/weeks.ts';
import { lastWeeks, peopleByWeek } from './people-by-week.ts';

/**
 * Gives four weekly trends as pairs of a part and its whole, leaving the division to the reader.
 * One list of weeks is the frame for all: sign-ups are grouped by their week, and the sets in
 * `there` have the same index as the weeks. A week that can't be judged yet keeps its place as 0
 * of 0, so the trends stay equally long.
 */
export function headline(question: Question): InsightAnswers['headline'] {
  const weeks = lastWeeks(question);
  const there = peopleByWeek(question, weeks);
  const seen = new Set(there.flatMap((people) => [...people]));
  const { history, isCounted, whoIs } = question;
  const accounts = history.people.filter(({ id }) => isCounted(whoIs(id)));
  // Begins with the first week of the frame, so `weeks` has to be in order of time.
  const signUps = signUpsSince(question, weeks[0]!);
  const { judged, activated } = activationOf(question, signUps);
  // All three are grouped by the week of signing up, so that part and whole speak of the same
  // newcomers.
  const [all, old, active] = [signUps, judged, activated].map((some) =>
    Map.groupBy(some, ({ at }) => weekOf(at)),
  );
  const isOver = (week: number): boolean => week + WEEK_MS <= question.until;
  const trend = (shareOf: (week: number, index: number) => readonly [part: number, whole: number] | null) =>
    weeks.map((week, index): WeeklyShare => {
      const [returned, eligible] = shareOf(week, index) ?? [0, 0];
      return { week: dateOf(week), eligible, returned };
    });
  return {
    tiles: [
      {
        key: 'activated',
        // While a part of them can't be judged yet, none are.
        trend: trend((week) =>
          isOver(week + WEEK_MS) ? [active!.get(week)?.length ?? 0, old!.get(week)?.length ?? 0] : null,
        ),
      },
      {
        key: 'came_back',
        trend: trend((week, index) => {
          // Of those who were never seen, nobody knows whether they came back.
          const newcomers = (all!.get(week) ?? []).filter(({ person }) => seen.has(person ?? ''));
          // Back means there in the week right after signing up. The last week has no next one,
          // and the optional access then finds nobody.
          const back = newcomers.filter(({ person }) => there[index + 1]?.has(person ?? ''));
          return isOver(week + WEEK_MS) ? [back.length, newcomers.length] : null;
        }),
      },
      {
        key: 'stayed',
        trend: trend((week, index) => {
          // The first week has none before it and so can't be judged.
          const before = there[index - 1];
          return before && isOver(week) ? [there[index]!.intersection(before).size, before.size] : null;
        }),
      },
      // Of all accounts that there were by its end.
      {
        key: 'paid',
        trend: trend((week) => {
          // In the running week, `until` comes before the week's end and is the stricter limit.
          const isThen = (time: number | null) =>
            time !== null && time < week + WEEK_MS && time <= question.until;
          // The whole grows from week to week, since an account counts from its sign-up on.
          const then = accounts.filter(({ signedUpAt }) => isThen(signedUpAt));
          return [then.filter(({ paidAt }) => isThen(paidAt)).length, then.length];
        }),
      },
    ],
  };
}
