import { afterEach, expect, test, vi } from 'vitest';
import { parseInviteEmails, sendWorkspaceInvites } from './invites.ts';
import { orderWorkspacesForPicker } from './picker-order.ts';
import { workspaceRights } from './rights.ts';
import { reportOf } from './settings/members/invite-form.tsx';
import { addressFrom } from './workspace-address.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  [' a@b.co,\tc@d.org;\n a@b.co A@b.co ', ['a@b.co', 'c@d.org', 'A@b.co']],
  ['nobody two@@b.co @b.co a@b a@.co a@b. a@b..co a@b.co.', ['a@b..co', 'a@b.co']],
  ['Please invite “ada@x.test” and (ben@x.test).', ['ada@x.test', 'ben@x.test']],
  ['„ada@x.test“ mailto:ben@x.test/cy@x.test', ['ada@x.test', 'ben@x.test', 'cy@x.test']],
  ['[ada@x.test](mailto:ada@x.test)、*ben@x.test*…', ['ada@x.test', 'ben@x.test']],
  [' ,; ', []],
])('the addresses in %j', (text, emails) => expect(parseInviteEmails(text)).toEqual(emails));

// Letters such as ß, Ł, ø, Æ and Đ have no Unicode decomposition, so removing accents alone would
// not turn them into ASCII. The '&' and the '!' show that signs leave neither a doubled hyphen nor
// one at the end.
test.each([
  ['Grundschule Weißenburg', 'grundschule-weissenburg'],
  ['Łódź', 'lodz'],
  ['Smørrebrød & Æbler', 'smorrebrod-aebler'],
  ['Café Nord!', 'cafe-nord'],
  ['Đà Nẵng', 'da-nang'],
])('the workspace “%s” gets the address %s', (name, address) => expect(addressFrom(name)).toBe(address));

test('a refused invitation doesn’t stop the others, and none is sent before the one before is answered', async () => {
  const asked: string[] = [];
  // Counts requests under way. It goes up on entry and down just before the answer, with an await
  // in between, so a second request sent too early would find it at 2.
  let atOnce = 0;
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    expect(++atOnce).toBe(1);
    const { email } = JSON.parse(await (body as Blob).text());
    asked.push(`${address} ${email}`);
    atOnce--;
    return new Response('', { status: email === 'c@x.test' ? 403 : 201 });
  });
  const emails = ['a', 'b', 'c', 'd', 'e'].map((name) => `${name}@x.test`);
  // Of five, only c gets a 403; d and e are still asked, which makes 4 good ones and one failed
  // address.
  expect(await sendWorkspaceInvites('ws-1', emails, 'EDITOR')).toEqual({ ok: 4, failed: ['c@x.test'] });
  expect(asked).toHaveLength(5);
  expect(asked[0]).toMatch(/\/workspaces\/ws-1\/invites a@x\.test$/);
});

test.each([
  [409, 'They belong to this workspace already.'],
  [400, 'workspaceSettings.failedToInvite'],
  [500, 'invitation.send.error.network'],
])('whoever can’t be invited, with %i, is told why', async (status, message) => {
  vi.stubGlobal('fetch', async () => Response.json({ message }, { status }));
  const sent = await sendWorkspaceInvites('ws-1', ['ben@x.test'], 'EDITOR');
  // The translator hands each key back as it is, so the report can be compared without loading any
  // words.
  expect(reportOf(sent, sent.failed, (key) => key)).toEqual({ text: message, isGood: false });
});

test('the open workspace is offered first, the others by name', () => {
  const all = ['zoo', 'Été', 'ete', 'Ada'].map((name, id) => ({ id: String(id), name }));
  const names = (active: string) => orderWorkspacesForPicker(all, active).map(({ name }) => name);
  // Case and accents don't part the names: Été stays ahead of ete, the order they came in, where a
  // full locale comparison would put the accented one second.
  expect(names('0')).toEqual(['zoo', 'Ada', 'Été', 'ete']);
  // No workspace has this id, so none is moved to the front and zoo falls to its place by name.
  expect(names('gone')).toEqual(['Ada', 'Été', 'ete', 'zoo']);
  // The caller's array must not be sorted in place.
  expect(all[0]!.name).toBe('zoo');
});

test('each role may do what the one below may; the owner can’t leave', () => {
  // Lists the names of the rights a role has. `rolesToGive` is an array, and an empty one is
  // truthy, so it counts only when it has entries.
  const granted = (role: 'OWNER' | 'ADMIN' | 'EDITOR' | 'VIEWER', kind: 'STANDARD' | 'PERSONAL' = 'STANDARD') =>
    Object.entries(workspaceRights({ role, kind }))
      .filter(([, right]) => (Array.isArray(right) ? right.length > 0 : right))
      .map(([name]) => name);
  const reading = ['seeAnalytics', 'readPosts', 'seeSettings', 'seeMembers', 'leave'];
  const writing = ['create', 'seeSubmissions', 'post'];
  const running = ['runPosts', 'change', 'invite', 'rolesToGive'];
  const owning = ['resetFiles', 'resetMembers', 'remove'];
  const sorted = (...names: string[][]) => names.flat().sort();
  expect(granted('VIEWER').sort()).toEqual(sorted(reading));
  expect(granted('EDITOR').sort()).toEqual(sorted(reading, writing));
  expect(granted('ADMIN').sort()).toEqual(sorted(reading, writing, running));
  const all = sorted(reading, writing, running, owning);
  expect(granted('OWNER').sort()).toEqual(all.filter((name) => name !== 'leave'));
  // An admin can't make other admins; only the owner's list below includes ADMIN.
  expect(workspaceRights({ role: 'ADMIN', kind: 'STANDARD' }).rolesToGive).toEqual(['EDITOR', 'VIEWER']);
  const shared = ['seeMembers', 'invite', 'rolesToGive', 'resetMembers', 'remove', 'leave'];
  // With no member count given, a personal workspace lacks everything that has to do with other
  // people, and can't be removed.
  expect(granted('OWNER', 'PERSONAL').sort()).toEqual(all.filter((name) => !shared.includes(name)));
  // Whoever was let into it can be taken out again.
  const own = workspaceRights({ role: 'OWNER', kind: 'PERSONAL', memberCount: 2 });
  // A count of 2 brings the members and the roles back, but a personal workspace still can't be
  // removed.
  expect(own).toMatchObject({ seeMembers: true, rolesToGive: ['EDITOR', 'VIEWER', 'ADMIN'], remove: false });
});
