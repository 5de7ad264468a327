// Where people are lost on their way from signing up to staying.
import type { LeakList } from '#shared/service/admin/analytics/retention.ts';
import type { World } from '../../../serving/area.ts';
import { oneForEach } from '../../../serving/one-for-each.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { finishedSince } from '../measures/generations.ts';
import type { Question } from '../measures/question.ts';
import { type Beginning, cameBack, type DaysThere, dayNumber, daysOf, daysThere } from '../measures/returns.ts';
import { newcomersSince } from '../measures/sign-ups.ts';

/** The last day on which any of them is judged. */
const LAST_DAY = 28;
/** Many sign up to keep what they have made as guests, however long ago: as far as the past reaches back. */
const EVER = -180;
const LONG_DAYS = 90;

/** A question for so many days takes long when it is the first one. Whoever asks again meanwhile waits for the same answer. */
const isReady = oneForEach(({ options }: World) => Promise.resolve(options.longFiguresPace?.()));

export async function leakList(question: Question): Promise<LeakList> {
  if (question.days >= LONG_DAYS) await isReady(question.world);
  const first = question.since - (LAST_DAY + 1) * DAY_MS;
  const newcomers = newcomersSince(question, first);
  const there = daysThere(question, first);
  const making = daysOf(finishedSince(question, 0));
  const cameInFirstWeek = newcomers.filter(({ person, at }) => isThereWithin(there, person, at, 7));
  const makers = newcomers.flatMap(({ person }): Beginning[] => {
    const days = making.get(person);
    return days ? [{ person, at: Math.min(...days) * DAY_MS }] : [];
  });
  type Span = readonly [first: number, last: number];
  const leak = (key: string, from: readonly Beginning[], days: DaysThere, steps: Record<string, Span>) => {
    const judged = Object.entries(steps).map(([step, span]) => ({
      key: step,
      ...cameBack(question, from, days, span),
    }));
    const { eligible, returned } = judged.at(-1)!;
    return { key, people: eligible > 0 ? eligible - returned : null, steps: judged };
  };
  const leaks = [
    leak('made_nothing', newcomers, making, { made_first_day: [0, 0], made_first_week: [EVER, 7] }),
    leak('never_back', newcomers, there, { back_next_day: [1, 1], back_first_week: [1, 7] }),
    leak('made_once', makers, making, { again_next_day: [1, 1], again_two_weeks: [1, 14] }),
    leak('faded', cameInFirstWeek, there, { there_second_week: [8, 14], there_month: [15, LAST_DAY] }),
  ];
  return {
    window: question.window,
    leaks: leaks.sort((a, b) => (b.people ?? -1) - (a.people ?? -1)),
  };
}

function isThereWithin(there: DaysThere, person: string, since: number, days: number): boolean {
  const first = dayNumber(since);
  return [...(there.get(person) ?? [])].some((day) => day > first && day <= first + days);
}
