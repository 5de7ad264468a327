/*
 * Checks that a writer which throws after its first event leaves a body that ends normally with
 * that event, and one warning.
 */
import { expect, test, vi } from 'vitest';
import { eventStream } from './event-stream.ts';

test('an answer that fails breaks off, and the service goes on', async () => {
  const told = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const answer = eventStream<{ n: number }>(async (send) => {
    send({ n: 1 });
    throw new Error('The disk is full');
  });
  expect(await answer.text()).toBe('data: {"n":1}\n\n');
  expect(told).toHaveBeenCalledTimes(1);
  told.mockRestore();
});
