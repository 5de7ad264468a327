/*
 * Renders the real admin root in a browser at a chosen address, role and window width, and checks
 * what the main area, the sidebar and the sign-in notice then show. Only the section screens are
 * mocked, so address handling, role filtering and the error boundary run as they are. Each test
 * goes through open, which sets address and session before rendering because the shell reads both
 * in its first render. The address is shared by the tests, so it is put back after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SysAdminRoot } from '../../core/boot/admin-root.tsx';
import '../../core/kit/look.css';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { adminFetch } from '../requests/admin-fetch.ts';
import { SysAdminShell } from './shell.tsx';

// The shell lists only sections that have a screen. With these four an admin's sidebar has Command
// center, Growth dashboard and Server logs, and support has Tickets alone.
vi.mock('../section-screens.ts', () => ({
  SECTION_SCREENS: {
    'command-center': () => 'All is well',
    // Prints the query, so the chat row below can see that days=7 survived the move and tab=chat
    // was added.
    growth: () => `Growth${location.search}`,
    tickets: () => 'Two tickets',
    // Throws while rendering, which is what the boundary around the section has to catch.
    logs: () => {
      throw new Error('No such chunk');
    },
  },
}));

const home = location.pathname + location.search;
const shown = page.getByRole('main');
const link = (name: string) => page.getByRole('link', { name, exact: true });

async function open(path: string, roles: Partial<CurrentUser>, width = 1000): Promise<void> {
  await page.viewport(width, 700);
  history.replaceState(null, '', path);
  session.set({ user: { id: 'ada', ...roles } as CurrentUser, authChecked: true });
  await render(<SysAdminRoot SysAdminShell={SysAdminShell} />);
}
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => {
  vi.restoreAllMocks();
  history.replaceState(null, '', home);
});

// An admin without the support role gets nothing at tickets: it is listed, but for support. Chat
// is listed for nobody, so it counts as the admins' own and opens.
test.each([
  ['/sys-admin', { isAdmin: true }, 'All is well'],
  ['/sys-admin', { isSupport: true }, 'Two tickets'],
  ['/sys-admin/command-center', { isSupport: true }, 'There is nothing at this address.'],
  ['/sys-admin/tickets', { isAdmin: true }, 'There is nothing at this address.'],
  ['/sys-admin/nowhere', { isAdmin: true }, 'There is nothing at this address.'],
  ['/sys-admin/chat?days=7', { isAdmin: true }, 'Growth?days=7&tab=chat'],
])('%s shows %o "%s"', async (path, roles, text) => {
  await open(path, roles);
  await expect.element(shown).toHaveTextContent(text);
});

test('a section that can’t be shown leaves the way to the others', async () => {
  await open('/sys-admin/logs', { isAdmin: true });
  const reload = page.getByRole('button', { name: 'Reload the page' });
  await expect.element(reload).toBeVisible();
  await link('Command center').click();
  await expect.element(shown).toHaveTextContent('All is well');
  // Going back mounts the broken section afresh, because main is keyed by the section, and it
  // throws again.
  history.back();
  await expect.element(reload).toBeVisible();
});

test('a question doesn’t outlast what it is about', async () => {
  await open('/sys-admin', { isAdmin: true, isSupport: true });
  await link('Tickets').click();
  const answer = showConfirmOverlay('Stop it?');
  // The click on Tickets added a history entry, so going back stays in the page and fires
  // popstate, which answers the open question with no.
  history.back();
  expect(await answer).toBe(false);
});

test('on a phone the sections are a drawer, for the keyboard too', async () => {
  await open('/sys-admin', { isAdmin: true, isSupport: true }, 360);
  const opener = page.getByRole('button', { name: 'Sections' });
  const drawer = page.getByRole('navigation');
  await expect.element(drawer).toHaveAttribute('inert');
  await opener.click();
  await userEvent.keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();
  await opener.click();
  await link('Tickets').click();
  await expect.element(shown).toHaveTextContent('Two tickets');
  await expect.element(drawer).toHaveAttribute('inert');
});

test('whose session has ended is told, until they have signed in again', async () => {
  await open('/sys-admin', { isAdmin: true });
  const signIn = page.getByRole('button', { name: 'Sign in' });
  const ask = vi.spyOn(window, 'fetch');
  // The 401 must bring up one sign-in button, and the 200 after it must take the button away
  // again.
  for (const status of [401, 200]) {
    ask.mockResolvedValue(new Response(null, { status }));
    await adminFetch('/api/v1/sys-admin/tickets');
    await expect.poll(() => signIn.elements().length).toBe(Number(status === 401));
  }
});
