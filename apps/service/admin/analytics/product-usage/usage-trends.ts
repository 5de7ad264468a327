// Five measures of how lively the product is, day by day.
import type { UsageTrends } from '#shared/service/admin/analytics/product-usage.ts';
import { byDay, inRange, peopleOf } from '../measures/counted.ts';
import { generationsIn } from '../measures/generations.ts';
import { publishedIn } from '../measures/published.ts';
import type { Question } from '../measures/question.ts';
import { dayNumber } from '../measures/returns.ts';

/**
 * Divides the events of each day by the people who had a session on it. Sessions, generations and
 * publishings are split by the same question, and the three lists are then matched by index, so
 * they must have the same days in the same order.
 */
const MINUTE_MS = 60_000;

export function usageTrends(question: Question): UsageTrends {
  const { history, window } = question;
  const generations = byDay(question, generationsIn(question));
  const publishings = byDay(question, publishedIn(question));
  const began = new Map(history.people.map(({ id, signedUpAt }) => [id, dayNumber(signedUpAt)]));
  const days = byDay(question, inRange(question, history.sessions)).map(({ day, events }, index) => {
    const people = peopleOf(events);
    const today = dayNumber(Date.parse(day));
    // Somebody without a known sign-up day is taken to have begun today, and so isn't returning.
    const returning = [...people].filter((id) => (began.get(id) ?? today) < today).length;
    // Publishers without a session that day are left out, which keeps the share at 100 or below.
    const publishers = peopleOf(publishings[index]!.events).intersection(people).size;
    const editedMs = events.reduce((sum, session) => sum + session.editedMs, 0);
    // A day without people gives null, not 0. The percentages multiply first: 3 returning of 4
    // people is 300 / 4 = 75.
    const each = (total: number): number | null => (people.size > 0 ? total / people.size : null);
    return {
      day,
      activeUsers: people.size,
      returningPct: each(returning * 100),
      generationsPerUser: each(generations[index]!.events.length),
      publishingPct: each(publishers * 100),
      editingMinutesPerUser: each(editedMs / MINUTE_MS),
    };
  });
  return { window, days };
}
