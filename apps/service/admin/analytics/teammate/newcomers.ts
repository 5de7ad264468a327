// Who has begun with the teammate, and who of them came back. All of its sheets count them here.
import { DAY_MS } from '../../history/event-days.ts';
import type { TeammateDay, TeammateStart, TeammateStep } from '../../history/teammate-events.ts';
import type { Question } from '../measures/question.ts';
import { type DaysThere, dayNumber } from '../measures/returns.ts';

export function hasReached({ steps }: TeammateStart, step: TeammateStep, until: number): boolean {
  const at = steps[step];
  return at !== null && at <= until;
}

/** On which days people have used it; `does` may ask for more than that. */
export function daysUsed(
  { history }: Pick<Question, 'history'>,
  since: number,
  does: (day: TeammateDay) => boolean = () => true,
): DaysThere {
  const days = new Map<string, Set<number>>();
  for (const day of history.teammateDays(since)) {
    if (!does(day)) continue;
    const known = days.get(day.person) ?? new Set();
    days.set(day.person, known.add(dayNumber(day.at)));
  }
  return days;
}

/** The week after the first one is week 1: the days 7 to 13 after the own beginning. */
export function daysInWeek(days: DaysThere, { person, at }: TeammateStart, week: number): number {
  const there = days.get(person);
  const first = dayNumber(at) + 7 * week;
  return there ? [...there].filter((day) => day >= first && day < first + 7).length : 0;
}

export const isWeekOver = (start: TeammateStart, week: number, until: number): boolean =>
  isPastDay(start, 7 * week + 6, until);

export function isPastDay({ at }: TeammateStart, day: number, until: number): boolean {
  return (dayNumber(at) + day + 1) * DAY_MS <= until;
}

/** Older programs say nothing of how they are used. */
export const sendsCounts = ({ updates }: TeammateStart): boolean => updates !== null;
