/*
 * Checks when the frame posts its typing and escape messages, pressing real keys and recording
 * each `postToHost` call in a mock. Both tests share that mock, so the second clears it before
 * counting.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installTypingSigns, tellWhileOpen } from './typing-signs.ts';

/**
 * Hoisted because `vi.mock` runs before the imports, and its factory needs this function.
 */
const told = vi.hoisted(() => vi.fn());
vi.mock(import('../frame/host-link.ts'), async (original) => ({ ...(await original()), postToHost: told }));

test('whoever types is told of once a second, also where the page keeps its keys to itself', async () => {
  // However long the keys take here.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
  onTestFinished(() => time.mockRestore());
  installTypingSigns();
  document.body.innerHTML = '<input>';
  const field = document.querySelector('input')!;
  field.addEventListener('keydown', (event) => event.stopImmediatePropagation());
  // A scripted event has `isTrusted` false, so it is not taken for typing.
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  expect(told).not.toHaveBeenCalled();

  field.focus();
  await userEvent.keyboard('ab');
  expect(told.mock.calls).toEqual([['person:typing']]);
  time.mockReturnValue(1000);
  await userEvent.keyboard('c');
  // 1000 - 0 is no longer below the one-second limit, so this key is told.
  expect(told).toHaveBeenCalledTimes(2);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => told.mock.lastCall).toEqual(['person:escape']);
});

test('while something stands open in the page, the shell hears of it', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  told.mockClear();
  const menu = document.body.appendChild(document.createElement('div'));
  tellWhileOpen(menu);
  vi.advanceTimersByTime(10_000);
  // One message at once, then ten from the interval. The first tick after the removal clears the
  // timer.
  expect(told).toHaveBeenCalledTimes(11);
  menu.remove();
  vi.advanceTimersByTime(10_000);
  expect([told.mock.calls.length, vi.getTimerCount()]).toEqual([11, 0]);
});
