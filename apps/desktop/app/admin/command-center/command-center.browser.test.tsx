/*
 * Runs the whole command center in a real browser, with the sync client and fetch replaced. Each
 * test opens the page, changes what the replies say, and calls `room.nudge` to play the part of
 * news from the server. The page then asks again, and the test looks at what is shown and at the
 * requests logged in `asked`. The replies and the log are renewed before each test, while `room`
 * lives on through all of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { IssueGroup } from '#shared/service/admin/command-center.ts';
import '../../core/kit/look.css';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { SysAdminCommandCenter } from './command-center.tsx';
import { Freshness } from './freshness.tsx';

/**
 * Vitest moves vi.mock above the imports, so what its factory uses has to be made in vi.hoisted.
 */
const room = vi.hoisted(() => ({ nudge: () => {}, left: 0 }));
vi.mock('../../editor/sync/sync-client.ts', () => ({
  connectSync: () => {},
  disconnectSync: () => {},
  // Reports a connection at once, so "live" can show without a server, and keeps the callback for
  // the tests to call.
  joinSysAdminDashboard(given: { onNudge(): void; onConnectionChange(connected: boolean): void }) {
    room.nudge = given.onNudge;
    given.onConnectionChange(true);
  },
  leaveSysAdminDashboard: () => (room.left += 1),
}));

const home = location.pathname + location.search;
const up = { status: 'up', pct: 10 };
const paths = { tries: 100, failed: 0 };
/**
 * Everything is quiet but the saves, of which 9 in 100 have failed. That is what the alert in the
 * first test comes from.
 */
const OVERVIEW = {
  infra: { postgres: up, redis: up, s3: up },
  gen: { failed15m: 0, running: 1, waiting: 0, stale: 0 },
  paths: { save: { tries: 100, failed: 9 }, submit: paths, auth: paths, rate429: { count: 0 } },
  scope: { isFleetWide: true, pods: 2 },
  incidents: [],
  history: [],
};
/**
 * The signature goes into the name, so that a test can find a row by it, as in "Ben of A".
 */
const group = (signature: string): IssueGroup => ({
  signature,
  severity: 'err',
  buckets: [0, 2],
  count: 2,
  people: 1,
  person: { id: 'ben', displayName: `Ben of ${signature}` },
});

let groups: IssueGroup[];
let asked: string[];
let suspended: boolean;
/**
 * Functions rather than ready replies, because a Response body can be read just once and a test
 * may swap the answer halfway.
 */
let counts: () => Response;
let overview: () => Response;

beforeEach(() => {
  [groups, asked, suspended] = [[group('A'), group('B')], [], false];
  counts = () => Response.json({ open: 3, bug: 1 });
  overview = () => Response.json(OVERVIEW);
  session.set({ user: { id: 'ada', isAdmin: true } as CurrentUser, authChecked: true });
  history.replaceState(null, '', '/sys-admin');
  vi.spyOn(window, 'fetch').mockImplementation(async (url, init) => {
    // What is logged starts after "sys-admin/", with the method before it and the body behind, so
    // `count` can match by the beginning alone.
    const path = String(url).replace(/.*sys-admin\//, '');
    asked.push(`${init?.method ?? 'GET'} ${path} ${init?.body ?? ''}`.trim());
    // Set before `person` is put together, so the reply to this very request already says that the
    // person is suspended.
    if (path.endsWith('/suspend')) suspended = true;
    const person = { id: 'ben', displayName: 'Ben', email: null, suspended };
    if (path.startsWith('tickets')) return counts();
    if (path.includes('issue-groups')) return Response.json({ groups, bucketSec: 300 });
    return path.includes('overview') ? overview() : Response.json({ person, rows: [] });
  });
});
afterEach(async () => {
  // The page goes first, while fetch is still the fake one; after the mocks are restored, a
  // request from it would be real.
  await cleanup();
  vi.restoreAllMocks();
  history.replaceState(null, '', home);
});

const open = () =>
  render(
    <>
      <SysAdminCommandCenter />
      <NoticeHost />
    </>,
  );
const count = (start: string) => asked.filter((one) => one.startsWith(start)).length;

test('news asks for everything at once; an alert that persists shows, and the room is left', async () => {
  const { unmount } = await open();
  await expect.element(page.getByText('live', { exact: true })).toBeVisible();
  await expect.element(page.getByText('Moderation')).toBeVisible();
  await expect.poll(() => document.querySelector('.cc-triage')?.textContent).toContain('Support0');
  await expect.element(page.getByRole('button', { name: /Open bugs/ })).toBeVisible();
  expect(page.getByRole('button', { name: /Open tickets/ }).elements()).toEqual([]);
  // One bad overview isn't enough for an alert. It shows after the nudge has brought a second one
  // that says the same.
  expect(page.getByText(/9 of 100 have failed/).elements()).toEqual([]);
  room.nudge();
  await expect.element(page.getByText(/9 of 100 have failed/)).toBeVisible();
  // Two each: one from opening the page and one from the nudge.
  expect([count('GET tickets'), count('GET command-center/overview')]).toEqual([2, 2]);
  expect(count('GET command-center/issue-groups?window=1h&limit=8')).toBe(2);
  // Earlier tests have left the room too when they were cleaned up, so just the difference counts.
  const before = room.left;
  await unmount();
  expect(room.left).toBe(before + 1);
});

test('what waits is unknown once it has changed and can’t be read', async () => {
  await open();
  await expect.element(page.getByText('live', { exact: true })).toBeVisible();
  const cards = () => document.querySelector('.cc-triage')?.textContent;
  await expect.poll(cards).toContain('Open tickets3');
  // The old count of 3 must not stay on the card: after the failed reply both cards show a dash.
  counts = () => new Response('Bad gateway', { status: 502 });
  room.nudge();
  await expect.poll(cards).toBe('Open tickets—Open bugs—open →Support—Moderation—open →');
});

test('while nobody sees the page, news waits', async () => {
  await open();
  await expect.element(page.getByText('live', { exact: true })).toBeVisible();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  room.nudge();
  room.nudge();
  // A request that isn't made gives nothing to wait for, so a wrong one gets 50 ms to turn up.
  await new Promise((done) => setTimeout(done, 50));
  expect(count('GET tickets')).toBe(1);
  hidden.mockReturnValue(false);
  // Changing the faked getter fires no event, so it is sent by hand. The two nudges end in one
  // request, from 1 to 2.
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => count('GET tickets')).toBe(2);
});

test('no row moves under the pointer', async () => {
  await open();
  const names = () =>
    page
      .getByRole('button', { name: /Ben of/ })
      .elements()
      .map(({ textContent }) => textContent);
  await page.getByRole('button', { name: 'Ben of B' }).hover();
  groups = [group('New'), group('B')];
  room.nudge();
  // The reply has New before B, but B is under the pointer and keeps its place before New. Just
  // the last two rows are compared, so this says nothing of a row above them.
  await expect.poll(() => names().slice(-2)).toEqual(['Ben of B', 'Ben of New']);
  // Moving the pointer away from the rows lets them take the order of the reply.
  await page.getByRole('heading', { name: 'Command center' }).hover();
  await expect.poll(names).toEqual(['Ben of New', 'Ben of B']);
});

test('a service that doesn’t answer any more isn’t said to be well', async () => {
  // Without failed saves nothing raises an alert, so the page starts from "No alerts".
  const save = { tries: 100, failed: 0 };
  overview = () => Response.json({ ...OVERVIEW, paths: { ...OVERVIEW.paths, save } });
  await open();
  await expect.element(page.getByText('No alerts')).toBeVisible();
  expect(page.getByText('well', { exact: true }).elements()).toHaveLength(2);
  overview = () => new Response('', { status: 502 });
  room.nudge();
  await expect.element(page.getByText(/^The service doesn’t answer/)).toBeVisible();
  expect(page.getByText('well', { exact: true }).elements()).toHaveLength(0);
});

test('a person is suspended only after a yes, and Back leads to the command center', async () => {
  await open();
  await page.getByRole('button', { name: 'Ben of A' }).click();
  await expect.element(page.getByRole('button', { name: '← Command center' })).toHaveFocus();
  const suspend = page.getByRole('button', { name: 'Suspend', exact: true });
  await suspend.click();
  await expect.element(page.getByText('Suspend Ben?')).toBeVisible();
  // Escape has to count as a no: the question goes away and no POST is sent.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Suspend Ben?')).not.toBeInTheDocument();
  expect(count('POST')).toBe(0);
  await suspend.click();
  // Looked for inside the dialog, as the button that opened it has the same name. Either role will
  // do.
  await page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog'))
    .getByRole('button', { name: 'Suspend' })
    .click();
  await expect.element(page.getByRole('button', { name: 'Reinstate' })).toBeVisible();
  // Whoever else was about to press it undoes nothing.
  await suspend.click({ force: true });
  // The whole list is compared, so a second POST from the extra click would fail here.
  expect(asked.filter((one) => one.startsWith('POST'))).toEqual([
    'POST accounts/ben/suspend {"reason":"Suspended from command-center drill"}',
  ]);
  history.back();
  await expect.element(page.getByRole('heading', { name: 'Command center' })).toBeVisible();
});

// The border lies between 13,000 and 13,001 ms, though both read as 13s. The flag makes even an
// age of 2 s stale, and null means that nothing has come yet.
test.each([
  [null, false, 'connecting…'],
  [13_000, false, 'as of 13s ago'],
  [13_001, false, 'stale (13s ago)'],
  [2000, true, 'stale (2s ago)'],
])('an age of %s ms reads "%s %s"', async (ageMs, stale, text) => {
  const { container } = await render(<Freshness ageMs={ageMs} stale={stale} />);
  expect(container.textContent).toBe(text);
});
