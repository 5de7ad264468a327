// The stars and the recent pages of somebody who works in two windows.
import { afterEach, expect, it } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { LAST_OPENED_KEY } from '../../drive/places/last-opened.ts';
import { followStars, loadStars, starredPaths, toggleStar } from './stars.ts';
import { useRecent } from './use-recent.ts';

// The stars and the recent pages both lie in localStorage, where the next test would find them.
afterEach(() => localStorage.clear());

/**
 * A browser raises the storage event only in the other windows, never in the one that wrote, so
 * the event is sent by hand here.
 */
function otherWindowKeeps(key: string, value: unknown): void {
  localStorage.setItem(key, JSON.stringify(value));
  window.dispatchEvent(new StorageEvent('storage', { key }));
}

it('what was starred in the other window shows its star, which a press takes away', () => {
  loadStars();
  const end = followStars();
  // The key ends at the colon, as keyNow builds it while the session has no user.
  otherWindowKeeps('lx_starred:', ['ws/Budget.html']);
  expect(starredPaths.get()).toEqual(['ws/Budget.html']);
  toggleStar('ws/Budget.html');
  expect(starredPaths.get()).toEqual([]);
  end();
});

it('a page that was opened in the other window is among the recent ones', async () => {
  const { result } = await renderHook(useRecent);
  // The hook renders again some time after the event, hence the poll.
  otherWindowKeeps(LAST_OPENED_KEY, { 'ws/Budget.html': Date.now() });
  await expect.poll(() => result.current).toEqual(['ws/Budget.html']);
});
