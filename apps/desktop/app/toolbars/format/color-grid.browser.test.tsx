/*
 * Opens the grid inside a real popover, picks a colour in the native colour input and closes the
 * popover before the wait is over. Escape and the button must still apply that colour once, while
 * a press in the page must drop it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PAGE_PRESS_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { PopoverButton } from '../bar/popover-button.tsx';
import { ColorGrid } from './color-grid.tsx';

afterEach(async () => {
  // The test leaves setTimeout faked, so the real one is put back before the cleanup is awaited.
  vi.useRealTimers();
  await cleanup();
});

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}'), 1],
  ['the button', () => page.getByTestId('ink').click(), 1],
  // By then, something else is selected there.
  ['a press in the page', async () => sendWindowEvent(PAGE_PRESS_EVENT), 0],
])('a colour of one’s own that was picked right before %s closes the colours', async (_, close, times) => {
  const onPick = vi.fn();
  await render(
    <PopoverButton icon={null} label="Ink" testId="ink">
      {() => <ColorGrid mode="text" color="#000000" onPick={onPick} />}
    </PopoverButton>,
  );
  await page.getByTestId('ink').click();
  const own = document.querySelector<HTMLInputElement>('input[type="color"]')!;
  // The colour is never applied because time has passed.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Filled only after the timers are faked, so the wait that this starts cannot run out by itself.
  await userEvent.fill(own, '#123456');
  expect(onPick).not.toHaveBeenCalled();
  await close();
  await expect.poll(() => own.isConnected).toBe(false);
  // Goes well past the grid's 180 ms, so that a late or second pick would be counted too.
  vi.advanceTimersByTime(1000);
  expect(onPick.mock.calls).toEqual(Array.from({ length: times }, () => ['#123456']));
});
