/*
 * Holds every printed report open through a promise whose resolve is kept in ends, so that the
 * test decides when a turn is over and can see in begun who was let in meanwhile.
 */
import { expect, test } from 'vitest';
import { asSeen, type Sight } from '../sharing/seen-store.ts';
import { reportTurns } from './report-turns.ts';

test('two reports are printed at once, and of the many that somebody asks for one', async () => {
  const person = (id: string) => ({ id, displayName: id, email: null });
  const inTurn = reportTurns({ people: { find: (_: string, id: string) => person(id) } as never });
  const begun: string[] = [];
  const ends: (() => void)[] = [];
  const ask = (id: string) =>
    asSeen({ person: id } as Sight, () =>
      inTurn(() => {
        begun.push(id);
        return new Promise<void>((resolve) => ends.push(resolve));
      }),
    );
  const all = ['ada', 'ada', 'ada', 'ben', 'dana'].map(ask);
  await expect.poll(() => begun).toEqual(['ada', 'ben']);
  // A report adds its resolve only once it has begun, so each pass waits for the next one before
  // ending it.
  for (let at = 0; at < all.length; at++) {
    await expect.poll(() => ends.length).toBeGreaterThan(at);
    ends[at]!();
  }
  await Promise.all(all);
  expect(begun.toSorted()).toEqual(['ada', 'ada', 'ada', 'ben', 'dana']);
});
