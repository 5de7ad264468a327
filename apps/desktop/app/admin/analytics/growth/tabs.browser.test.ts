/*
 * Drives openTab and shownTab against a real browser's address and history: which keys of the
 * query outlive a change of tab, that one change adds one entry, and when the first tab is shown.
 */
import { afterEach, expect, test } from 'vitest';
import { openTab, shownTab } from './tabs.ts';

afterEach(() => history.replaceState(null, '', location.pathname));

test('another tab is one step of the history, and has the same days, people and country', async () => {
  history.replaceState(null, '', '?tab=chat&view=uses&days=7&run=r1&country=SE');
  const { index } = window.navigation.currentEntry!;
  openTab('generations');
  expect(location.search).toBe('?days=7&country=SE&tab=generations');
  expect(window.navigation.currentEntry!.index).toBe(index + 1);
  openTab('overview');
  expect([location.search, shownTab()]).toEqual(['?days=7&country=SE', 'overview']);
  // Plain objects inherit a property of this name, so a lookup by key could take it for a tab; the
  // search through the list doesn't.
  history.replaceState(null, '', '?tab=constructor');
  expect(shownTab()).toBe('overview');
});
