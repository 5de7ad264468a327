// Whom each week has won and lost. Only weeks that are over: in the running one, most haven't come yet.
import type { InsightAnswers } from '#shared/service/admin/analytics/insights.ts';
import type { Question } from '../measures/question.ts';
import { dateOf, WEEK_MS } from '../measures/weeks.ts';
import { lastWeeks, peopleByWeek } from './people-by-week.ts';

/**
 * Compares the people of each week with those of the week before. The first week has none before
 * it and only serves the second as its base. Whoever is there now but wasn't before is new if the
 * account began in this week or later, and otherwise resurrected. With 80 people before, 100 now,
 * 60 in both and 25 new, 15 are resurrected and 20 churned.
 */
export function growthAccounting(question: Question): InsightAnswers['retention'] {
  const weeks = lastWeeks(question);
  const there = peopleByWeek(question, weeks);
  const signedUpAt = new Map(question.history.people.map((person) => [person.id, person.signedUpAt]));
  const accounted = weeks.flatMap((week, index) => {
    const before = there[index - 1];
    if (!before || week + WEEK_MS > question.until) return [];
    const now = there[index]!;
    const retained = now.intersection(before).size;
    const newcomers = [...now.difference(before)].filter((person) => signedUpAt.get(person)! >= week).length;
    return {
      weekStart: dateOf(week),
      new: newcomers,
      retained,
      resurrected: now.size - retained - newcomers,
      churned: before.size - retained,
    };
  });
  return { growthAccounting: { weeks: accounted } };
}
