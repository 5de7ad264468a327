// What the AI was asked for each generation.
import type { AiCall, Generation } from '../../history/events.ts';
import { keptDays } from './kept-days.ts';
import type { Question } from './question.ts';
import { dayNumber } from './returns.ts';

const callsOnDays = keptDays((history, { from }) =>
  Map.groupBy(
    history.aiCalls(from).filter(({ generation }) => generation !== null),
    ({ generation }) => generation,
  ),
);

/** Answers the calls of a generation of the range, in their order. */
export function callsOfGenerations({
  world,
  since,
  until,
}: Pick<Question, 'world' | 'since' | 'until'>): (
  generation: Pick<Generation, 'id' | 'at'>,
) => readonly AiCall[] {
  const days = callsOnDays(world, since, until);
  const first = dayNumber(since);
  return ({ id, at }) => {
    const day = dayNumber(at) - first;
    const [calls = [], later] = [days[day]?.get(id), days[day + 1]?.get(id)];
    // One that was begun shortly before midnight is still asked for afterwards.
    return later ? [...calls, ...later] : calls;
  };
}
