/*
 * Opens a thread as a step on the demo's address and goes back, against the browser's real
 * history.
 */
import { afterEach, expect, test } from 'vitest';
import { demoThreadAddress } from './thread-address.ts';

const before = location.href;
afterEach(() => history.replaceState(null, '', before));

test('in the demo, Back leads out of a thread, and what is played stays in the address', async () => {
  history.replaceState(null, '', `${location.pathname}?mockGift=set`);
  demoThreadAddress.open('person:ben', { asStep: true });
  expect(location.search).toBe('?mockGift=set&t=person%3Aben');
  expect(demoThreadAddress.get()).toBe('person:ben');
  // True only because the step was pushed with `lxSteps` 1 in its history entry.
  expect(demoThreadAddress.back()).toBe(true);
  // `history.back()` takes effect later, so the address is polled.
  await expect.poll(() => location.search).toBe('?mockGift=set');
  expect(demoThreadAddress.get()).toBeNull();
});
