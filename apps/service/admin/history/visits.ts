// When people come, and what they come with. Whoever is new comes often at first; the keen ones stay.
import { chancesOf, pick } from './chance-of.ts';
import { DAY_MS, eventDays, inOrder } from './event-days.ts';
import type { Visit } from './events.ts';
import { peopleUntil } from './history-people.ts';

const MINUTE_MS = 60_000;
const LONGEST_MS = 60 * MINUTE_MS;
const SELDOM = 0.01;
const SURFACES = [
  ['web', 60],
  ['desktop', 28],
  ['mobile', 12],
] as const;

/** Each person keeps to theirs. */
export function surfaceOf(person: string): Visit['surface'] {
  return pick(SURFACES, chancesOf('surface', person)());
}

export const visits = eventDays<Visit>(({ date, from }) => {
  const isWeekend = new Date(from).getUTCDay() % 6 === 0;
  const found = peopleUntil(from + DAY_MS - 1).flatMap(({ id, signedUpAt, keenness }): Visit[] => {
    const days = (from - signedUpAt) / DAY_MS;
    const isFirst = days < 0;
    const comes = keenness * (0.35 + 0.65 * Math.exp(-days / 25)) * (isWeekend ? 0.5 : 1);
    // Most have long forgotten it.
    if (!isFirst && comes < SELDOM) return [];
    const next = chancesOf('visits', date, id);
    if (!isFirst && next() > comes) return [];
    const surface = surfaceOf(id);
    const count = 1 + Math.floor(next() * 3 * keenness);
    return Array.from({ length: count }, (_, index) => {
      const at = isFirst && index === 0 ? signedUpAt : from + hourOf(next(), next(), next());
      const isAfter = at >= signedUpAt;
      const begins = isAfter ? at : signedUpAt;
      const lasts = 2 * MINUTE_MS + next() * (LONGEST_MS - 2 * MINUTE_MS);
      return {
        id: `visit-${date}-${id}-${index}`,
        person: id,
        at: begins,
        endedAt: Math.floor(begins + lasts),
        surface,
      };
    });
  });
  return inOrder(found);
});

/** Most come when it is afternoon in Europe; somebody is always there. None lasts into the next day. */
function hourOf(kind: number, one: number, other: number): number {
  const part = kind < 0.4 ? one : 0.25 + 0.35 * (one + other);
  return Math.floor(part * (DAY_MS - LONGEST_MS));
}
