import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { BEFORE_SOFT_RELOAD_EVENT } from '../window-events.ts';
import { lazyNamed } from './lazy-named.ts';

afterEach(async () => {
  await cleanup();
  sessionStorage.clear();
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
