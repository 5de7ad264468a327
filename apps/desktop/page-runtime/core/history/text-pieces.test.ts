import { expect, test } from 'vitest';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { randomFrom, seedsToPlay, toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { endOfChange } from './text-pieces.ts';

test('a change is found in the pieces of a text where it is found in the whole', () => {
  for (const seed of seedsToPlay(5000)) {
    const below = randomFrom(seed);
    const piece = () => Array.from({ length: below(4) }, () => 'ab'[below(2)]).join('');
    const before = Array.from({ length: below(8) }, piece);
    const now = [...before];
    now.splice(below(now.length + 1), below(3), ...Array.from({ length: below(3) }, piece));
    const change = computeMinimalEdit(before.join(''), now.join(''));
    expect(endOfChange(before, now), `${JSON.stringify([before, now])}\n${toldAgainBy(seed)}`).toBe(
      change && change.index + change.insert.length,
    );
  }
});
