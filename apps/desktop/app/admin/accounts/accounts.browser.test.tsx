// The sections about one account and one workspace: whatever staff press hits whom they see, and each lookup has its reason.
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { SysAdminAccountManagement } from './account.tsx';
import { SysAdminWorkspaceManagement } from './workspace.tsx';

/**
 * Holds each request as method, path after `/sys-admin/` and body, in the order sent, so a test
 * can check both what went out and that nothing else did.
 */
let asked: string[];
/**
 * Keys are parts of a path, and the first key that the path contains gives the answer. A function
 * may return a promise, which lets a test hold a response back. A path without a match gets `{}`.
 */
let answers: Record<string, () => object | Promise<object>>;

/**
 * There is no `roles` here: the account lookup puts an empty record in its place, so the workspace
 * rows show no role.
 */
const found = (id: string) => ({
  account: { id, email: `${id}@x.test`, displayName: id, emailVerified: true, suspended: null },
  workspaces: [{ id: 'ws', slug: 'quay', name: 'Quay', memberCount: 1 }],
});

beforeEach(() => {
  asked = [];
  answers = {};
  history.replaceState(null, '', '/sys-admin/account-management');
  // Toasts are read from the notices module and not from the rendered tree, so one left by an
  // earlier test would turn up in `told()`.
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    const path = address.replace(/^.*\/sys-admin\//, '');
    // A GET has no body, and `filter(Boolean)` drops the gap, so the entry ends with the path and
    // has no trailing space.
    asked.push([method, path, body].filter(Boolean).join(' '));
    const answer = Object.entries(answers).find(([part]) => path.includes(part))?.[1];
    return Response.json((await answer?.()) ?? {});
  });
  // Vitest runs the returned function after each test, which unmounts the section and gives back
  // the real `fetch`.
  return () => {
    cleanup();
    vi.unstubAllGlobals();
  };
});

const show = (section: ReactNode) =>
  render(
    <I18nProvider>
      {section}
      <NoticeHost />
    </I18nProvider>,
  );
/**
 * A string matches any part of the label in any case, so 'Email' also fits 'Member email'. `press`
 * asks for the exact name instead.
 */
const box = (name: string | RegExp) => page.getByRole('textbox', { name });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const told = () => currentNotices().toasts.map(({ message }) => message);

/**
 * Enter in the last field submits the form. The answer isn't waited for, so a test can start a
 * second lookup while the first is still open.
 */
async function lookUp(email: string, details: string): Promise<void> {
  await box('Email').fill(email);
  await box('Details').fill(details);
  await userEvent.keyboard('{Enter}');
}

test('a link from a ticket looks the account up, and a reload doesn’t do it again', async () => {
  answers['accounts/lookup'] = () => found('ben');
  // The plus in `T+1` is read as a space and goes out as `T%201`. `x=1` is no part of the lookup
  // and has to outlast it.
  history.replaceState(null, '', '?email=ben%40x.test&reasonKind=content_moderation&reasonDetails=T+1&x=1');
  await show(<SysAdminAccountManagement />);
  await expect.element(page.getByRole('heading', { name: 'ben' })).toBeVisible();
  expect(asked).toEqual([
    'GET accounts/lookup?email=ben%40x.test&reasonKind=content_moderation&reasonDetails=T%201',
  ]);
  // The parts that started the lookup are gone from the address, so a reload finds nothing to
  // start it with.
  expect(location.search).toBe('?x=1');
});

test('whoever is asked for while another lookup takes its time is the one that is shown', async () => {
  const late = Promise.withResolvers<object>();
  answers['email=ben'] = () => late.promise;
  answers['email=chiara'] = () => found('chiara');
  await show(<SysAdminAccountManagement />);
  await lookUp('ben@x.test', 'T-1');
  // Enter for the same address while its lookup is open sends nothing: the two requests counted at
  // the end are one for each address.
  await userEvent.keyboard('{Enter}');
  await lookUp('chiara@x.test', 'T-2');
  await expect.element(page.getByRole('heading', { name: 'chiara' })).toBeVisible();
  late.resolve(found('ben'));
  // The old answer needs time to arrive. Without the pause the next check would pass at once on
  // the heading that is there already, even if the late answer replaced it a moment later.
  await new Promise((done) => setTimeout(done, 50));
  await expect.element(page.getByRole('heading', { name: 'chiara' })).toBeVisible();
  expect(asked).toHaveLength(2);
});

test('the reason is asked for before the address, and nothing is sent without them', async () => {
  await show(<SysAdminAccountManagement />);
  // Both fields are blank here, and only the reason is complained about, since it is checked
  // first. In the next call ' ab ' trims to two letters, below the minimum of three.
  await lookUp('', ' ');
  await lookUp(' ab ', 'T-1');
  expect(told()).toEqual(['Enter the reason details before looking someone up.', 'Enter an email to search.']);
  expect(asked).toEqual([]);
});

test('after a change the account is read again, for the reason that it was looked up for', async () => {
  answers['accounts/lookup'] = () => found('ben');
  await show(<SysAdminAccountManagement />);
  await lookUp('ben@x.test', 'T-1');
  await box('Name').fill('Benjamin');
  // Whoever is next stands in the form already.
  await box('Email').first().fill('chiara@x.test');
  // With Details empty the second read falls back on T-1, the reason of the shown account. It also
  // goes by that account's email, not by the one now in the form. Once T-2 is typed, the next read
  // carries that.
  await box('Details').fill('');
  await press('Change name');
  await expect.poll(told).toContain('Name changed');
  const lookup = 'GET accounts/lookup?email=ben%40x.test&reasonKind=support_ticket&reasonDetails=T-1';
  await expect.poll(() => asked).toEqual([lookup, 'POST accounts/ben/name {"displayName":"Benjamin"}', lookup]);
  await box('Details').fill('T-2');
  await press('Change name');
  await expect.poll(() => asked.at(-1)).toBe(lookup.replace('T-1', 'T-2'));
});

test('the folders of a workspace are asked for once', async () => {
  answers['accounts/lookup'] = () => found('ben');
  answers.folders = () => ({ folders: [{ id: 'f', name: 'Plans', members: [] }] });
  await show(<SysAdminAccountManagement />);
  await lookUp('ben@x.test', 'T-1');
  const workspace = page.getByRole('button', { name: /Quay/ });
  // Open, close and open again: the last click finds the folders in the cache. A member request
  // would have 'folders' in its path too, so the count of one also shows that the empty email sent
  // nothing.
  await workspace.click();
  await expect.element(page.getByText('Plans')).toBeVisible();
  await workspace.click();
  await workspace.click();
  await press('Add member');
  expect(told()).toEqual(['Member email is required.']);
  expect(asked.filter((one) => one.includes('folders'))).toHaveLength(1);
});

// Zero and text that is no number both become 1, a fraction is rounded down, and 501 is cut to
// 500. The code loses its outer spaces, and a blank one isn't sent.
test.each([
  ['0', 1, ''],
  ['many', 1, ''],
  ['7.9', 7, ' CHIARA-1 '],
  ['501', 500, ' '],
])('“%s” codes are %i', async (typed, count, affiliate) => {
  await show(<SysAdminAccountManagement />);
  await box('How many').fill(typed);
  await box('Affiliate code').fill(affiliate);
  await press('Generate');
  // `JSON.stringify` leaves out a key whose value is undefined, so a blank code gives
  // `{"count":500}`, the same body as the form sends.
  const affiliateCode = affiliate.trim() || undefined;
  expect(asked).toEqual([`POST invitations/bulk ${JSON.stringify({ count, affiliateCode })}`]);
  await expect.poll(told).toEqual([`Generated ${count} invite ${count === 1 ? 'code' : 'codes'}`]);
});

test('of two workspaces that are looked up one after the other, the second one is shown', async () => {
  const preview = { publicPages: 0, unlistedPages: 0, members: 1, publicUnpublishedAt: null };
  const named = (name: string) => ({ workspace: { id: name, slug: name, name }, matchedOn: 'slug', preview });
  const late = Promise.withResolvers<object>();
  answers['identifier=quay'] = () => late.promise;
  answers['identifier=pier'] = () => named('pier');
  await show(<SysAdminWorkspaceManagement />);
  // The lookup of quay is still open when pier is submitted. Another name is let through at such a
  // time; only the same one would be ignored.
  for (const name of ['quay', 'pier']) {
    await box('Workspace').fill(name);
    await userEvent.keyboard('{Enter}');
  }
  await expect.element(page.getByRole('heading', { name: 'pier' })).toBeVisible();
  late.resolve(named('quay'));
  await new Promise((done) => setTimeout(done, 50));
  await expect.element(page.getByRole('heading', { name: 'pier' })).toBeVisible();
  // An enabled button shows that no lookup counts as running any more, even though the older one
  // ended last.
  await expect.element(page.getByRole('button', { name: 'Restore the home page' })).toBeEnabled();
});

test('a workspace is taken down only by its own address, in its own letters', async () => {
  const preview = { publicPages: 2, unlistedPages: 0, members: 1, publicUnpublishedAt: null };
  answers['workspaces/lookup'] = () => ({
    workspace: { id: 'ws', slug: 'quay', name: 'Quay' },
    matchedOn: 'slug',
    preview,
  });
  // One error among the results turns the toast into a warning, though the request itself
  // succeeded.
  answers.unpublish = () => ({ slug: 'quay', pages: 2, errors: ['One'] });
  await show(<SysAdminWorkspaceManagement />);
  await press('Look up');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Enter a workspace identifier to look up.');
  await box('Workspace').fill('quay');
  await userEvent.keyboard('{Enter}');
  const typed = box(/to take all of it off the web/);
  // The capital makes it another address, so the button stays off and Enter sends nothing. Spaces
  // around the right address are forgiven further down.
  await typed.fill('Quay');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Unpublish' })).toBeDisabled();
  await typed.fill(' quay ');
  await userEvent.keyboard('{Enter}');
  await expect.poll(told).toEqual(['Unpublished with 1 error — see the result panel.']);
  const sent = asked.filter((one) => one.startsWith('POST'));
  // A single POST proves that the attempt with 'Quay' sent nothing. It names the workspace by its
  // id and carries the trimmed address as confirmation.
  expect(sent).toEqual(['POST workspaces/unpublish {"identifier":"ws","confirmSlug":"quay","reason":""}']);
});
