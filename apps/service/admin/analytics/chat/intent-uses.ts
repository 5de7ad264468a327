// What people use chat for, and whether those come back who use it mainly for that.
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import type { ChatTurn } from '../../history/product-events.ts';
import { peopleOf, tally } from '../measures/counted.ts';
import { dayNumber } from '../measures/returns.ts';

/** The most used first. Whoever has chatted on more than one of the days came back. */
export function intentUses(turns: readonly ChatTurn[]): ChatStats['uses']['intents'] {
  const main = new Map<string, { people: number; returning: number }>();
  for (const [person, own] of Map.groupBy(turns, ({ person }) => person)) {
    if (person === null) continue;
    const [intent] = tally(own, (turn) => turn.intent)[0]!;
    const known = main.get(intent) ?? { people: 0, returning: 0 };
    main.set(intent, known);
    known.people++;
    if (new Set(own.map(({ at }) => dayNumber(at))).size > 1) known.returning++;
  }
  return [...Map.groupBy(turns, ({ intent }) => intent)]
    .map(([key, those]) => ({
      key,
      turns: those.length,
      users: peopleOf(those).size,
      mainPeople: main.get(key)?.people ?? 0,
      mainReturning: main.get(key)?.returning ?? 0,
    }))
    .sort((a, b) => b.turns - a.turns);
}
