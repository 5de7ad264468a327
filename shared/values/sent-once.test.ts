/*
 * Sends four things through one sender, the first without an answer, and compares their ids.
 */
import { expect, test } from 'vitest';
import { isSentId, sentOnce } from './sent-once.ts';

test('what may have arrived is sent under the same id once more, and an equal thing after it under a new one', async () => {
  const once = sentOnce();
  const ids: string[] = [];
  const send = (thing: object, isHeard: boolean) =>
    once(thing, async (id) => {
      // Noted before the throw, so that the failed sending's id counts too.
      ids.push(id);
      if (!isHeard) throw new Error('no answer');
    }).catch(() => {});
  await send({ body: 'Yes' }, false);
  await send({ body: 'No' }, true);
  await send({ body: 'Yes' }, true);
  await send({ body: 'Yes' }, true);
  expect(ids.every(isSentId)).toBe(true);
  // Random ids become the index of their first occurrence: 0 in third place is the failed
  // sending's id again.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 1, 0, 3]);
});
