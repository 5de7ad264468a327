/*
 * Makes random texts and edits, takes random pieces out of the result, and checks that the
 * remaining changes still lead from the old text to the shortened one. Old letters are small and
 * new ones are capitals, so a failure shows where a letter came from. The seed is in the message,
 * to repeat that case.
 */
import { expect, test } from 'vitest';
import { withSplices } from '#shared/text/with-splices.ts';
import { randomFrom } from '../../../../../../scripts/seeded-random.ts';
import { changedPlaces, changesWithout, type TextStep } from './changed-places.ts';

test('without what is taken out at once, the changes lead from the text before to the one that is left', () => {
  for (let seed = 1; seed <= 2000; seed++) {
    const random = randomFrom(seed);
    const before = 'abcdefghijklmnopqrst'.slice(random(20));
    const steps: TextStep[] = [];
    let [at, now] = [0, ''];
    for (let step = 0; step < 12; step++) {
      // At the end of the old text this is 0, and no step is added for it.
      const length = Math.min(1 + random(6), before.length - at);
      const insert = 'ABCDEF'.slice(random(6));
      const way = random(3);
      if (way === 0) steps.push({ insert });
      else if (length > 0) steps.push(way === 1 ? { retain: length } : { delete: length });
      now += way === 0 ? insert : way === 1 ? before.slice(at, at + length) : '';
      if (way > 0) at += length;
    }
    // What the steps don't reach has stayed, as in a delta of Yjs.
    now += before.slice(at);
    const gone = [];
    for (let end = now.length; end > 0 && random(4) > 0; ) {
      const index = random(end);
      const deleteCount = 1 + random(end - index);
      gone.push({ index, deleteCount, insert: '' });
      // The next piece ends here at the latest, so the pieces run from the end to the start and
      // never overlap.
      end = index;
    }
    let made = '';
    let was = 0;
    // With "abc", "F" put in front and "b" deleted, the text now is "Fac". If "Fa" is taken out,
    // "F" is no change any more, while "a" and "b" are removed ones, and "c" is left.
    for (const change of changesWithout(now, changedPlaces(before, steps), gone)) {
      made += before.slice(was, change.was);
      expect([made.length, change.was >= was], `seed ${seed}`).toEqual([change.is, true]);
      made += change.arrived;
      was = change.was + change.removed.length;
    }
    expect(made + before.slice(was), `seed ${seed}`).toBe(withSplices(now, gone));
  }
});
