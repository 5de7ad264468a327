// Who was there in each of the last weeks.
import { DAY_MS } from '../../history/event-days.ts';
import { keptDays } from '../measures/kept-days.ts';
import type { Question } from '../measures/question.ts';
import { WEEK_MS, weeksBetween } from '../measures/weeks.ts';

/**
 * The running week is one of them, so lastWeeks goes back only 12 weeks from until.
 */
const WEEKS = 13;

/** The oldest first; the last one is still running. */
export const lastWeeks = ({ until }: Pick<Question, 'until'>): number[] =>
  weeksBetween(until - (WEEKS - 1) * WEEK_MS, until);

/**
 * Kept without asking who counts, because one day's set serves different questions.
 */
const peopleOn = keptDays((history, { from }) => new Set(history.visits(from).map(({ person }) => person)));

export function peopleByWeek(question: Question, weeks: readonly number[]): Set<string>[] {
  const { world, until, isCounted, whoIs } = question;
  const there = weeks.map(() => new Set<string>());
  // Days are numbered from weeks[0], which has to be the start of a week: day 9 then falls into
  // week 1.
  for (const [day, people] of peopleOn(world, weeks[0]!, until).entries())
    for (const person of people) there[Math.floor((day * DAY_MS) / WEEK_MS)]!.add(person);
  // Who counts depends on the question, so it is applied only after the kept days are joined.
  return there.map((people) => new Set([...people].filter((person) => isCounted(whoIs(person)))));
}
