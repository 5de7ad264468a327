// Who signed up in the same week, and how many of them were there in each week since.
import type { RetentionCohorts } from '#shared/service/admin/analytics/retention.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { Question } from '../measures/question.ts';
import { daysThere } from '../measures/returns.ts';
import { newcomersSince } from '../measures/sign-ups.ts';
import { dateOf, WEEK_MS, weekOf, weeksBetween } from '../measures/weeks.ts';

/** However many days are asked for: a triangle needs its weeks. */
const WEEKS = 12;

export function retentionCohorts(question: Question): RetentionCohorts {
  const now = question.until;
  const weeks = weeksBetween(now - (WEEKS - 1) * WEEK_MS, now);
  const cohorts = Map.groupBy(newcomersSince(question, weeks[0]!), ({ at }) => weekOf(at));
  const weeksThere = new Map(
    [...daysThere(question, weeks[0]!)].map(([person, days]) => [
      person,
      new Set([...days].map((day) => weekOf(day * DAY_MS))),
    ]),
  );
  const rows = weeks.map((week) => {
    const cohort = cohorts.get(week) ?? [];
    const retainedPctByWeek = weeks.map((_, index) => {
      const later = week + index * WEEK_MS;
      if (later > now || cohort.length === 0) return null;
      const there = cohort.filter(({ person }) => weeksThere.get(person)?.has(later)).length;
      return (there / cohort.length) * 100;
    });
    return { cohortWeek: dateOf(week), cohortSize: cohort.length, retainedPctByWeek };
  });
  return { weeksTracked: WEEKS, rows };
}
