/*
 * Checks in which order `ownTurns` lets work begin when two pieces may run at once. Each piece
 * notes its name in `begun` and then waits until `end` lets it go and returns what has begun
 * since.
 */
import { expect, test } from 'vitest';
import { turns } from '../../desktop/main/local-api/turns.ts';
import { ownTurns } from './own-turns.ts';

test('whoever asks for much waits for their own work alone, and guests for that of all guests', async () => {
  const [own, twoAtOnce] = [ownTurns(), turns(2)];
  const begun: string[] = [];
  const ends = new Map<string, () => void>();
  const ask = (id: string, what: string, isGuest = false) => {
    const work = () =>
      new Promise<void>((resolve, reject) => {
        begun.push(what);
        // One that fails gives its turn to the next, too.
        ends.set(what, () => (what === 'ada 1' ? reject(new Error('broken')) : resolve()));
      });
    return own({ id, isGuest }, () => twoAtOnce(work)).catch(() => {});
  };
  const end = async (what: string) => {
    ends.get(what)!();
    await new Promise((resolve) => setTimeout(resolve, 5));
    return begun.splice(0);
  };
  const all = [
    ask('g1', 'guest 1', true),
    ask('g2', 'guest 2', true),
    ask('g3', 'guest 3', true),
    ask('ada', 'ada 1'),
    ask('ada', 'ada 2'),
    ask('ben', 'ben 1'),
  ];
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(begun.splice(0)).toEqual(['guest 1', 'ada 1']);
  // Ben's piece was already waiting for one of the two places. Ada's second asks for one only now
  // that her first is over, so it comes behind.
  expect(await end('ada 1')).toEqual(['ben 1']);
  expect(await end('ben 1')).toEqual(['ada 2']);
  expect(await end('guest 1')).toEqual(['guest 2']);
  for (const what of ['ada 2', 'guest 2', 'guest 3']) await end(what);
  await Promise.all(all);
});
