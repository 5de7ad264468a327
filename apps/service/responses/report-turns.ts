// Reports are printed by a browser, which a page of many answers keeps busy for long.
import { turns } from '../../desktop/main/local-api/turns.ts';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { MOST_TURN_MS, ownTurns } from '../serving/own-turns.ts';
import { whoLooks } from '../sharing/seen-store.ts';

/** Two are printed at once, and one for each person: whoever asks for many holds up themselves alone. */
export const reportTurns = oneForEach(({ people }: Pick<World, 'people'>) => {
  const [inOwnTurn, twoAtOnce] = [ownTurns(), turns(2, MOST_TURN_MS)];
  return <T>(print: () => Promise<T>): Promise<T> => {
    const person = people.find('id', whoLooks());
    return person ? inOwnTurn(person, () => twoAtOnce(print)) : twoAtOnce(print);
  };
});
