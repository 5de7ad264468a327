// On which days people were there, and who of them came back.
import type { Measured } from '#shared/service/admin/analytics/window.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { Question } from './question.ts';

/** Days since the epoch, by person. */
export type DaysThere = ReadonlyMap<string, ReadonlySet<number>>;

export const dayNumber = (time: number): number => Math.floor(time / DAY_MS);

export const daysThere = ({ history }: Question, since: number): DaysThere => daysOf(history.visits(since));

/** On which days each person has done something. */
export function daysOf(events: readonly { person: string | null; at: number }[]): DaysThere {
  const days = new Map<string, Set<number>>();
  for (const { person, at } of events) {
    if (person === null) continue;
    const known = days.get(person);
    if (known) known.add(dayNumber(at));
    else days.set(person, new Set([dayNumber(at)]));
  }
  return days;
}

export interface Beginning {
  person: string;
  /** When it began that they could come back. */
  at: number;
}

/**
 * Who came back on any of the days from `first` to `last` after they had begun. Judged are those for whom `last` ended within the
 * range: nobody who hasn't had the time for it, and a short range still has a base. `beginnings` reaches back so many days further
 * than the range.
 */
export function cameBack(
  { since, until }: Pick<Question, 'since' | 'until'>,
  beginnings: readonly Beginning[],
  days: DaysThere,
  [first, last]: readonly [first: number, last: number],
): Measured {
  const judged = beginnings.filter(({ at }) => {
    const ends = (dayNumber(at) + last + 1) * DAY_MS;
    return ends > since && ends <= until;
  });
  const returned = judged.filter(({ person, at }) => {
    const there = days.get(person);
    for (let day = first; day <= last; day++) if (there?.has(dayNumber(at) + day)) return true;
    return false;
  });
  return { eligible: judged.length, returned: returned.length };
}
