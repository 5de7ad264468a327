// What the AI has cost. Sums are made of whole millionths of a dollar: sums of fractions differ by their order.
import { DAY_MS } from '../../history/event-days.ts';
import type { Generation } from '../../history/events.ts';
import { keptDays } from './kept-days.ts';
import type { Question } from './question.ts';

/** No generation takes longer. */
const LATE_MS = 3 * 3600_000;

export const microsOf = (dollars: number): number => Math.round(dollars * 1e6);
/** Once, at the end. */
export const dollarsOf = (micros: number): number => micros / 1e6;

export interface Spent {
  micros: number;
  tokens: number;
  calls: number;
}

const spentDays = keptDays((history, { from }) => {
  const people = new Map<string | null, Spent>();
  const generations = new Map<string, number>();
  for (const { person, generation, costUsd, tokensIn, tokensOut } of history.aiCalls(from)) {
    const micros = microsOf(costUsd);
    add(people, person, { micros, tokens: tokensIn + tokensOut, calls: 1 });
    if (generation) generations.set(generation, (generations.get(generation) ?? 0) + micros);
  }
  return { people, generations };
});

/** All that the AI was asked for in the range, by the person. Null stands for what has no name. */
export function spentByPerson({ world, since, until, isCounted, whoIs }: Question): Map<string | null, Spent> {
  const found = new Map<string | null, Spent>();
  for (const { people } of spentDays(world, since, until))
    for (const [person, spent] of people) if (isCounted(whoIs(person))) add(found, person, spent);
  return found;
}

/** The same in one sum. */
export function spentInAll(question: Question): Spent {
  const all = new Map<null, Spent>();
  for (const spent of spentByPerson(question).values()) add(all, null, spent);
  return all.get(null) ?? { micros: 0, tokens: 0, calls: 0 };
}

/** Answers what a generation has cost, in millionths. */
export function costOfGenerations(question: Question): (generation: Pick<Generation, 'id' | 'at'>) => number {
  const days = spentDays(question.world, question.since, question.until);
  return ({ id, at }) => {
    const day = Math.floor((at - question.since) / DAY_MS);
    const micros = days[day]?.generations.get(id) ?? 0;
    // One that was begun shortly before midnight is still asked for afterwards.
    const isLate = question.since + (day + 1) * DAY_MS - at < LATE_MS;
    return isLate ? micros + (days[day + 1]?.generations.get(id) ?? 0) : micros;
  };
}

function add<Key>(sums: Map<Key, Spent>, key: Key, { micros, tokens, calls }: Spent): void {
  const sum = sums.get(key);
  if (!sum) sums.set(key, { micros, tokens, calls });
  else {
    sum.micros += micros;
    sum.tokens += tokens;
    sum.calls += calls;
  }
}
