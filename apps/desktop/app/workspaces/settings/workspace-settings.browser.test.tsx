// The workspace settings with a stand-in for the service, which answers by route.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { JoinCodeRow, WorkspaceAccess } from '#shared/service/workspace-admin.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { allWorkspaces, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { resumeKey } from './copy/copy-job.ts';
import type { SettingsHost } from './settings-host.ts';
import { WorkspaceSettings } from './workspace-settings.tsx';

/**
 * An owner by default, with the right to clone; a test that needs fewer rights spreads this and
 * overrides the role and permissions.
 */
const STUDIO: WorkspaceSummary = {
  id: 'ws-1',
  slug: 'studio',
  name: 'Studio',
  publicId: 'ws-1',
  role: 'OWNER',
  kind: 'STANDARD',
  color: '',
  avatarUrl: null,
  publicUnpublishedAt: null,
  permissions: { 'clone-workspace': true },
};
/**
 * The label equals the id, so a test can find a code's row or QR image by the id it passed in.
 */
const code = (id: string): JoinCodeRow => ({
  id,
  code: `code-${id}`,
  role: 'EDITOR',
  label: id,
  maxUses: null,
  uses: 0,
  autoAccept: true,
  status: 'active',
  createdAt: '',
});
let access: WorkspaceAccess;
/** By "METHOD /path" below the workspace; a number refuses. */
let answers: Record<string, unknown>;
/**
 * What was requested, in order, from the start of the test; beforeEach empties it.
 */
let asked: { route: string; body: unknown }[];
/**
 * Mapped over SettingsHost, so a method added to the interface has to get a mock here too.
 */
let host: { [Name in keyof SettingsHost]: ReturnType<typeof vi.fn<SettingsHost[Name]>> };

beforeEach(() => {
  access = {
    allowedDomains: [],
    domainJoinEnabled: false,
    joinCode: null,
    joinUrl: null,
    joinCodeAutoAccept: true,
    codes: [code('old')],
    confirmation: { message: '', linkUrl: '', linkLabel: '', imageUrl: null },
    blocks: [{ blockedEmail: 'o’x+y@x.test' }],
  };
  answers = { 'GET /members': [], 'GET /invites': [], 'GET /join-requests': [], 'GET /access': access };
  asked = [];
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    // Cuts the address down to what follows the workspace: '…/workspaces/ws-1/access' becomes 'GET
    // /access', and '…/workspaces/slug-available?slug=quay' keeps its query as 'GET
    // /slug-available?slug=quay'.
    const route = `${method} ${address.replace(/^.*\/workspaces(?:\/ws-1)?/, '')}`;
    // The body arrives as a Blob and has to be read before the request is noted; a request without
    // one is noted with undefined.
    asked.push({ route, body: body ? JSON.parse(await (body as Blob).text()) : undefined });
    // An answer with the exact query wins, then the one for the bare path. A route without any
    // answer succeeds with an empty object, so tests list just the routes that matter to them.
    const answer = answers[route] ?? answers[route.split('?')[0]!] ?? {};
    // A number stands for a refusal with that status, and the body then carries the message
    // 'Refused', which a test can look for on the page.
    const status = typeof answer === 'number' ? answer : 200;
    return new Response(JSON.stringify(status === 200 ? answer : { message: 'Refused' }), { status });
  });
  // `emptying` has to run what it is given, or the deletion inside it would never reach the
  // service. The others just record their calls.
  host = {
    change: vi.fn(async () => {}),
    emptying: vi.fn(async (_, run: () => Promise<void>) => run()),
    workspaceUpdated: vi.fn(),
    workspaceDeleted: vi.fn(),
    workspaceLeft: vi.fn(),
    openWorkspace: vi.fn(),
    workspaceAdded: vi.fn(),
  };
  allWorkspaces.set([STUDIO]);
  // Notices live outside the rendered tree, so those of an earlier test would otherwise still be
  // there.
  for (const { id } of currentNotices().toasts) dismissToast(id);
});
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  localStorage.clear();
  // The settings write their tab into the query, and the next test has to start without it.
  history.replaceState(null, '', location.pathname);
});

/**
 * The workspace has to keep the id 'ws-1', because the settings are opened by that id; an unknown
 * one would close them at once.
 */
async function open(startTab?: string, workspace = STUDIO, onClose = () => {}) {
  allWorkspaces.set([workspace]);
  await render(
    <>
      <WorkspaceSettings workspaceId="ws-1" startTab={startTab} host={host} onClose={onClose} />
      <NoticeHost />
    </>,
  );
}
/**
 * Exact, so that 'Delete' doesn't also match 'Delete workspace'.
 */
const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name, exact: true }));
/**
 * Compares the whole route, query included. Requests without a body count as undefined, so the
 * length still tells how often something was read.
 */
const sent = (route: string) => asked.filter((one) => one.route === route).map(({ body }) => body);
const toasts = () => currentNotices().toasts.map(({ kind, message }) => `${kind}: ${message}`);

test('the open tab stands in the address, and Back never steps through the tabs', async () => {
  history.replaceState({ here: 1 }, '', `${location.pathname}?view=files#notes`);
  // Taken after the replacement above. An unchanged length at the end shows that the tab was
  // written over the current entry and not pushed as a new one.
  const entries = history.length;
  // A viewer without permissions has no access tab, so the settings fall back to General.
  await open('access', { ...STUDIO, role: 'VIEWER', permissions: {} });
  await expect.element(page.getByRole('tab', { name: 'General' })).toHaveAttribute('aria-selected', 'true');
  // Focus is already on the open tab's button, so the arrow goes from General to the tab after it.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('tab', { name: 'Members' })).toHaveFocus();
  const { search, hash } = location;
  // The query, hash and history state that were there before have to survive; just wsSettings is
  // added.
  expect([search, hash, history.length, history.state]).toEqual([
    ...['?view=files&wsSettings=members', '#notes', entries, { here: 1 }],
  ]);
});

test('whoever leaves with another name typed and not saved is asked first', async () => {
  const onClose = vi.fn();
  await open('general', STUDIO, onClose);
  const field = page.getByLabelText('Name', { exact: true });
  await userEvent.fill(field, 'Studio two');
  const question = page.getByTestId('question');
  // The first way out is another tab. Cancel has to leave the person where they were, with the
  // name still in the field.
  await userEvent.click(page.getByRole('tab', { name: 'Members' }));
  await userEvent.click(question.getByRole('button', { name: 'Cancel' }));
  await expect.element(question).not.toBeInTheDocument();
  // Puts the focus back into the dialog, so that Escape reaches it as the second way out.
  await userEvent.click(field);
  await userEvent.keyboard('{Escape}');
  await expect.element(question).toBeVisible();
  await expect.element(field).toHaveValue('Studio two');
  // Checked while the question is still open: asking alone must not close anything.
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.click(question.getByRole('button', { name: 'Leave without saving' }));
  // Polled, because closing follows the answer to the question and not the click itself.
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
});

test.each(['the text for people who join', 'a list of addresses'])('%s isn’t lost unasked', async (what) => {
  const onClose = vi.fn();
  await open('access', STUDIO, onClose);
  // The message sits behind a button that has to be pressed first; the list of addresses is on the
  // tab from the start, so it has no opener.
  const [label, opener] = what.startsWith('a list') ? ['Email addresses', null] : ['Your message', 'Write it'];
  if (opener) await press(opener);
  const field = page.getByLabelText(label);
  await userEvent.fill(field, 'Welcome!');
  // Two presses fold the message away and bring it back; the text has to outlast that.
  if (opener) for (let times = 0; times < 2; times++) await press(opener);
  // Something else on the tab can't be read anew.
  answers['GET /access'] = 500;
  await userEvent.fill(page.getByLabelText('Block an address'), 'pat@x.test');
  // Blocking makes the tab read its access again, which now fails with 500 and brings up 'Try
  // again'.
  await press('Block');
  // This fails as well, since the answer is still 500. Neither failure may cost the person what
  // they typed.
  await press('Try again');
  await userEvent.click(field);
  await userEvent.keyboard('{Escape}');
  await userEvent.click(page.getByTestId('question').getByRole('button', { name: 'Cancel' }));
  // Both the failed readings and the cancelled question are behind us here, so a tab that was
  // mounted anew at any of these steps would show an empty field.
  await expect.element(field).toHaveValue('Welcome!');
  expect(onClose).not.toHaveBeenCalled();
});

test('an address is checked once per pause, and a free one can be taken instead', async () => {
  // Set without a query, so it answers for whatever address is typed.
  answers['GET /slug-available'] = { available: false, reason: 'Taken', suggestions: ['quay-2'] };
  await open();
  const field = page.getByLabelText('Address');
  // An emptied address is refused on the spot, without a question to the service.
  await userEvent.fill(field, '');
  await expect.element(page.getByText('A workspace needs an address.')).toBeVisible();
  await userEvent.type(field, 'Quay');
  await expect.element(page.getByText('Taken')).toBeVisible();
  // A slow machine pauses between letters, too.
  const routes = asked.map(({ route }) => route);
  // 'Quay' was typed but 'quay' is asked for, and the workspace's own id goes along so that it
  // doesn't count as the one in the way.
  expect(routes.at(-1)).toBe('GET /slug-available?slug=quay&excludeId=ws-1');
  // If pauses let 'qu' and 'quay' both through, the routes still differ; a repeated one would make
  // the set smaller than the list.
  expect(new Set(routes).size).toBe(routes.length);
  expect(page.getByRole('button', { name: 'Save' }).element()).toBeDisabled();
  // Changed before the suggestion is pressed, because taking it starts a new check.
  answers['GET /slug-available'] = { available: true };
  await press('quay-2');
  await expect.element(page.getByText('This address is free.')).toBeVisible();
  await press('Save');
  // Just the address is handed over; the name wasn't touched and stays out of the changes.
  expect(host.change).toHaveBeenCalledWith(STUDIO, { slug: 'quay-2' });
  await expect.element(page.getByText('Saved', { exact: true })).toBeVisible();
  // The mocked host changes nothing, so 'studio' is still the workspace's own address. Typing it
  // ends the check and the message goes.
  await userEvent.fill(field, 'studio');
  await expect.element(page.getByText('This address is free.')).not.toBeInTheDocument();
});

test('invitations: what went out, what failed, and what stays in the field', async () => {
  await open('members');
  const field = page.getByLabelText('Email addresses');
  await userEvent.fill(field, 'nobody');
  await press('Invite');
  await expect.element(page.getByText('Enter at least one valid email address.')).toBeVisible();
  // Refuses each invitation until the answer is replaced further down.
  answers['POST /invites'] = 400;
  await userEvent.fill(field, 'a@x.test');
  await press('Invite');
  await expect.element(page.getByText(/could not be sent/)).toBeVisible();
  // A refused address stays, so that it can be sent again without typing it anew.
  await expect.element(field).toHaveValue('a@x.test');
  answers['POST /invites'] = {};
  await userEvent.fill(field, 'a@x.test b@x.test');
  await press('Invite');
  await expect.element(page.getByText('Invited 2 of 2.')).toBeVisible();
  await expect.element(field).toHaveValue('');
  expect(sent('POST /invites').at(-1)).toEqual({ email: 'b@x.test', role: 'EDITOR' });
  // Waited for, because the list of invitations is read again without anything on the page that a
  // test could wait on.
  await vi.waitFor(() => expect(sent('GET /invites')).toHaveLength(3));
  // 'b@x' isn't a valid address. One of two goes out, and what stays in the field is just the part
  // to be corrected.
  await userEvent.fill(field, 'a@x.test b@x');
  await press('Invite');
  await expect.element(page.getByText(/^Invited 1 of 2\./)).toBeVisible();
  await expect.element(field).toHaveValue('b@x');
  // Names and angle brackets as mail programs copy them: the addresses are taken out, and 'Ada L.'
  // isn't counted as one.
  await userEvent.fill(field, 'Ada L. <ada@x.test>, <ben@x.test>');
  await press('Invite');
  // Earlier invitations are in the record too, hence the last two. toMatchObject leaves the role
  // out of the comparison.
  await vi.waitFor(() =>
    expect(sent('POST /invites').slice(-2)).toMatchObject([{ email: 'ada@x.test' }, { email: 'ben@x.test' }]),
  );
});

test('who is invited is asked for again along with the members', async () => {
  // The members can be read and the invitations can't; the tab reports that instead of showing an
  // empty list.
  answers['GET /invites'] = 400;
  await open('members');
  await expect.element(page.getByText('This could not be loaded.')).toBeVisible();
  answers['GET /invites'] = [
    { id: 'i1', email: 'ada@x.test', role: 'EDITOR', createdAt: '2026-01-01T00:00:00Z' },
  ];
  await press('Try again');
  await expect.element(page.getByText('ada@x.test')).toBeVisible();
});

test('a domain that another admin has removed doesn’t come back with the next one that is added', async () => {
  access.allowedDomains = ['old.test', 'kept.test'];
  await open('access');
  await userEvent.fill(page.getByPlaceholder('example.com'), 'new.test');
  // A new object, so the tab keeps showing both domains while the service already knows just
  // kept.test.
  answers['GET /access'] = { ...access, allowedDomains: ['kept.test'] };
  answers['PATCH /allowed-domains'] = { allowedDomains: ['kept.test', 'new.test'] };
  await userEvent.keyboard('{Enter}');
  // The request carries the whole list, not the one domain. Built on what the tab had shown, it
  // would be old.test, kept.test, new.test and bring the removed one back.
  await expect.poll(() => sent('PATCH /allowed-domains')).toEqual([{ domains: ['kept.test', 'new.test'] }]);
});

test('new join codes show their QR codes; a revoked one stays in the list', async () => {
  await open('access');
  answers['POST /invite-link'] = ['one', 'two'].map(code);
  // Pushed into the same object that 'GET /access' returns, so the next reading lists three codes.
  access.codes.push(code('one'), code('two'));
  await press('New code');
  await userEvent.fill(page.getByLabelText('How many'), '2');
  // This switch is what becomes maxUses: 1 in the request below.
  await userEvent.click(page.getByRole('switch', { name: 'Good for one person' }));
  await press('Create');
  await expect.element(page.getByRole('img', { name: /“one”/ })).toBeVisible();
  // Two and not three: the code 'old' was there before and shows no QR code.
  expect(page.getByRole('img', { name: /^QR code/ }).elements()).toHaveLength(2);
  const wish = { role: 'EDITOR', label: '', autoAccept: true, count: 2, maxUses: 1 };
  expect(sent('POST /invite-link')).toEqual([wish]);
  const revoke = page.getByRole('button', { name: 'Revoke', exact: true });
  // The third of three buttons; the DELETE below shows that it belongs to 'old'.
  await userEvent.click(revoke.nth(2));
  // A cancelled question sends nothing, which is why a single DELETE is expected after two
  // presses.
  await press('Cancel');
  await userEvent.click(revoke.nth(2));
  await userEvent.click(page.getByTestId('question').getByRole('button', { name: 'Revoke' }));
  await expect.element(page.getByText(/revoked$/)).toBeVisible();
  expect(asked.filter(({ route }) => route.startsWith('DELETE')).map(({ route }) => route)).toEqual([
    'DELETE /invite-link/old',
  ]);
  // One reading on opening, and just one more for creating and revoking together.
  expect(sent('GET /access')).toHaveLength(2);
});

test('a pasted list is sent as it is; blocked addresses are sent in lower case', async () => {
  await open('access');
  const list = page.getByLabelText('Email addresses');
  // Nothing but separators, so there is no address to send and the service isn't asked.
  await userEvent.fill(list, ' ,; ');
  await press('Invite all');
  expect([toasts(), sent('POST /bulk-invite')]).toEqual([['error: Paste at least one email'], []]);
  answers['POST /bulk-invite'] = { invited: 0, total: 2, skipped: ['a', 'a'] };
  // Neither valid nor distinct, yet both go out: this list is left to the service to judge, which
  // reports them as skipped.
  await userEvent.fill(list, 'a;a');
  await press('Invite all');
  await vi.waitFor(() => expect(toasts().at(-1)).toBe('error: Invited 0 of 2, 2 skipped'));
  expect(sent('POST /bulk-invite')).toEqual([{ emails: ['a', 'a'], role: 'EDITOR' }]);
  // Nobody was invited, so the text stays as typed.
  await expect.element(list).toHaveValue('a;a');
  answers['POST /bulk-invite'] = { invited: 1, total: 2, skipped: ['b@x'] };
  await userEvent.fill(list, 'a@x.test b@x');
  await press('Invite all');
  // With one of two invited, just the skipped address is left in the field.
  await expect.element(list).toHaveValue('b@x');
  await userEvent.fill(list, 'Ada L. <ada@x.test>; <ben@x.test>');
  await press('Invite all');
  await vi.waitFor(() =>
    expect(sent('POST /bulk-invite').at(-1)).toMatchObject({ emails: ['ada@x.test', 'ben@x.test'] }),
  );
  // Blanks around the address are dropped and capitals lowered before it is sent.
  await userEvent.fill(page.getByLabelText('Block an address'), ' Pat@X.test ');
  await press('Block');
  await vi.waitFor(() => expect(sent('POST /blocks')).toEqual([{ email: 'pat@x.test' }]));
  await press('Unblock');
  await expect.element(page.getByText('o’x+y@x.test')).not.toBeInTheDocument();
  // The address goes into the path, so its special characters have to be encoded: '+' becomes %2B
  // and '@' %40. Being the last request, it also shows that the row went without a new reading.
  expect(asked.at(-1)?.route).toBe(`DELETE /blocks/${encodeURIComponent('o’x+y@x.test')}`);
});

test('a reset asks first, names what goes, and keeps the switches when it is refused', async () => {
  await open('danger');
  // With all switches off there is nothing to reset.
  expect(page.getByRole('button', { name: 'Reset workspace' }).element()).toBeDisabled();
  for (const name of ['Remove all other members', 'Delete all folders and files']) {
    await userEvent.click(page.getByRole('switch', { name }));
  }
  answers['POST /reset'] = 403;
  await press('Reset workspace');
  // The members were switched on first, but the question names files first: its order doesn't
  // depend on that of the clicks.
  await expect.element(page.getByText(/all folders and files \+ all other members of “Studio”/)).toBeVisible();
  await press('Delete for good');
  await expect.element(page.getByText('Refused')).toBeVisible();
  const files = page.getByRole('switch', { name: 'Delete all folders and files' });
  // After a refusal the choice is still there, so a second try needs no switching.
  await expect.element(files).toBeChecked();
  // An answer without figures counts as 0 for both folders and members.
  answers['POST /reset'] = {};
  await press('Reset workspace');
  await press('Delete for good');
  await expect.element(page.getByText('Done. Folders deleted: 0. Members removed: 0.')).toBeVisible();
  await expect.element(files).not.toBeChecked();
  // Once for two attempts: the refused one must not tell the host that something has changed.
  expect(host.workspaceUpdated).toHaveBeenCalledOnce();
});

test('a workspace is deleted by its name', async () => {
  await open('danger');
  await press('Delete');
  const field = page.getByLabelText('Type “Studio” to delete it');
  await userEvent.fill(field, 'studio{enter}');
  // The name has to match exactly; a small first letter isn't enough.
  expect(page.getByRole('button', { name: 'Delete workspace' }).element()).toBeDisabled();
  await userEvent.fill(field, 'Studio');
  await press('Delete workspace');
  await vi.waitFor(() => expect(host.workspaceDeleted).toHaveBeenCalledWith('ws-1'));
  // The deletion ran inside the host's `emptying`, which keeps anything from being written into
  // the workspace meanwhile.
  expect(host.emptying).toHaveBeenCalledOnce();
});

test('a copy that the service has forgotten is offered anew; one on its way is found again', async () => {
  answers['GET /clone'] = { folders: [{ id: 'Plans', name: 'Plans' }] };
  answers['GET /clone/lost'] = 404;
  // Set before opening, as if a copy had been started earlier and its id kept.
  localStorage.setItem(resumeKey('ws-1'), 'lost');
  await open();
  await press('Make a copy');
  // The service answers 404 for 'lost', so the dialog offers a new copy, with the folders ticked
  // from the start.
  await expect.element(page.getByLabelText('Plans')).toBeChecked();
  // The forgotten id has to go too, or it would be looked up again at the next opening.
  expect(localStorage.getItem(resumeKey('ws-1'))).toBeNull();
  const made = { id: 'ws-2', name: 'Studio (copy)', slug: 'studio-copy' };
  answers['POST /clone'] = { id: 'job', view: 'starting', folders: [] };
  answers['GET /clone/job'] = { id: 'job', view: 'copying', folders: [] };
  await press('Copy');
  // Kept as soon as the copy runs, so that closing the dialog doesn't lose track of it.
  await vi.waitFor(() => expect(localStorage.getItem(resumeKey('ws-1'))).toBe('job'));
  await userEvent.click(page.getByTestId('make-copy').getByRole('button', { name: 'Close' }).last());
  // The copy finishes while the dialog is closed. Opening it again looks up the kept id 'job' and
  // finds the result.
  answers['GET /clone/job'] = { id: 'job', view: 'done', folders: [], workspace: made };
  await press('Make a copy');
  await press('Open the copy');
  // Each is told once, with the workspace that the service reported.
  expect([host.workspaceAdded.mock.calls, host.openWorkspace.mock.calls]).toEqual([[[made]], [[made]]]);
});
