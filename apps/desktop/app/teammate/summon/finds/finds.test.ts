/*
 * Checks the plain rules behind the finds: what is read from an untyped answer, and when a search
 * is worth sending.
 */
import { expect, test } from 'vitest';
import { findsKey, findsRefs, readFindsView, shouldSendFinds } from './finds-view.ts';

test('of what the program tells, only what can be read is taken', () => {
  expect([null, { available: true }, { available: 1, on: true }].map(readFindsView)).toEqual([
    null,
    null,
    null,
  ]);
  // The first three are unfit: a number, an empty text, and one of 513 characters where 512 are
  // allowed. They are sifted out before the cut, so a full 200 of the others remain.
  const pinned = [7, '', 'x'.repeat(513), ...Array.from({ length: 300 }, (_, at) => `ref ${at}`)];
  const told = readFindsView({ available: true, on: false, os: 'beos', inSidebar: 1, recent: 2.7, pinned })!;
  expect(told).toEqual({ available: true, on: false, recent: 2, pinned: pinned.slice(3, 203) });
});

test('only a search that has come down to few files has found them', () => {
  const refs = findsRefs([{ ref: 'a' }, { ref: 'b' }]);
  const search = { on: true, me: true, q: 'lease', refs, sent: null };
  expect(shouldSendFinds(search)).toBe(true);
  // Each of these spoils one condition of a search that would be sent. The last has 20 rows, which
  // leaves no refs.
  const others = [
    { on: false },
    { me: false },
    { q: '' },
    { sent: findsKey(refs) },
    { refs: findsRefs(Array(20).fill({ ref: 'a' })) },
  ];
  expect(others.filter((other) => shouldSendFinds({ ...search, ...other }))).toEqual([]);
});
