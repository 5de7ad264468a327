/*
 * Runs in a real browser, since the code under test rewrites the address of the page itself. Each
 * case sets an old address, lets the component or the function move it, and compares what the
 * address bar then says.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ChatMovedToGrowth, migrateLegacyGrowthTab } from './growth-addresses.tsx';

const home = location.pathname + location.search;
// The address is shared by all tests of the page, so each one puts back what was there at the
// start.
afterEach(() => history.replaceState(null, '', home));

const address = () => location.pathname + location.search + location.hash;

test.each([
  ['/sys-admin/chat', '/sys-admin/growth?tab=chat'],
  ['/sys-admin/chat?tab=sessions&days=7#top', '/sys-admin/growth?days=7&view=sessions&tab=chat#top'],
  ['/sys-admin/chat?tab=chat', '/sys-admin/growth?tab=chat'],
  ['/sys-admin/chat?tab=a&view=b', '/sys-admin/growth?view=b&tab=chat'],
  ['/sys-admin/growth?tab=people', '/sys-admin/growth?tab=people'],
])('%s becomes %s', async (before, after) => {
  history.replaceState({ kept: 1 }, '', before);
  // An unchanged length together with the kept state shows that the entry was replaced, not
  // pushed.
  const entries = history.length;
  const onMoved = vi.fn();
  await render(<ChatMovedToGrowth onMoved={onMoved} />);
  expect([address(), history.length, history.state]).toEqual([after, entries, { kept: 1 }]);
  expect(onMoved).toHaveBeenCalledOnce();
});

test.each([
  ['?tab=login-flow#a', '?tab=auth-flow&mode=signin#a'],
  ['?tab=login-flow&mode=signup', '?tab=auth-flow&mode=signup'],
  ['?tab=signup-flow', '?tab=auth-flow'],
  ['?tab=chat', '?tab=chat'],
])('the tab of %s is that of %s', (before, after) => {
  history.replaceState(null, '', before);
  migrateLegacyGrowthTab();
  expect(location.search + location.hash).toBe(after);
});
