import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { currentNotices } from '../kit/notices/notices.ts';
import { BEFORE_SOFT_RELOAD_EVENT } from '../window-events.ts';
import { lazyNamed } from './lazy-named.ts';

afterEach(async () => {
  await cleanup();
  sessionStorage.clear();
});

test('what isn’t here without a connection comes with it, and whoever has pressed for it is told', async () => {
  const { onLine } = navigator;
  Object.defineProperty(navigator, 'onLine', { value: false, configurable: true });
  onTestFinished(() => void Object.defineProperty(navigator, 'onLine', { value: onLine, configurable: true }));
  const load = vi.fn(async () => ({ Notes: () => 'Breathe' }));
  load.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const Notes = lazyNamed(load, 'Notes');
  const screen = await render(<button type="button">Open</button>);
  await userEvent.click(screen.getByRole('button'));
  await screen.rerender(<Notes />);
  await expect.poll(() => JSON.stringify(currentNotices())).toContain('back online');
  window.dispatchEvent(new Event('online'));
  await expect.element(screen.getByText('Breathe')).toBeVisible();
});

test('a piece whose code is gone takes nothing away from somebody who is writing', async () => {
  const keepPage = vi.fn((event: Event) => event.preventDefault());
  window.addEventListener(BEFORE_SOFT_RELOAD_EVENT, keepPage);
  const gone = new TypeError('Failed to fetch dynamically imported module: /assets/page-ai.js');
  const Bar = lazyNamed(() => Promise.reject<{ Bar: () => null }>(gone), 'Bar');
  const screen = await render(
    <main>
      <p>half a sentence</p>
      <Bar />
    </main>,
  );
  await expect.poll(() => keepPage.mock.calls.length).toBe(1);
  await expect.element(screen.getByText('half a sentence')).toBeVisible();
});
