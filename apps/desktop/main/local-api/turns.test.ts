/*
 * Puts a piece that never settles before a second one, with a single place and a limit of 20 ms:
 * the timeout must free the place.
 */
import { expect, test, vi } from 'vitest';
import { turns } from './turns.ts';

test('a piece that never ends fails in the end, and the next one has its turn', async () => {
  const inTurn = turns(1, 20);
  const next = vi.fn(async () => 'done');
  const endless = inTurn(() => new Promise<never>(() => {}));
  const waiting = inTurn(next);
  await expect(endless).rejects.toMatchObject({ name: 'TimeoutError' });
  expect(await waiting).toBe('done');
});
