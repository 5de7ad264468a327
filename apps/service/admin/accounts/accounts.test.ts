// What the staff do to accounts and workspaces, over a running service.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { AuditEntry } from '#shared/service/admin/audit.ts';
import { type Service, startService } from '../../service.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';
import { asksOf } from '../test-asks.ts';
import { findWorkspace } from './workspace-routes.ts';

let folder: string;
let service: Service;
/**
 * Handed over as a function because service is still undefined when this line runs; it is assigned
 * in beforeAll.
 */
const { signIn, ask } = asksOf(() => service);
/** The last one to each address. */
const mails = new Map<string, string>();

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-staff-accounts-'));
  service = await startService({
    port: 0,
    folder,
    built: folder,
    desktopPort: 0,
    invitationCode: 'HARBOUR23456',
    // A later mail to the same address replaces the earlier one, so tests that need a code read it
    // right after asking for it.
    sendMail: (to, text) => mails.set(to, text),
  });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Read from the disk at each call, which shows that the entries were really stored. The other
 * fields, such as who did it, are cut off so that whole lists can be compared.
 */
const audit = (): Pick<AuditEntry, 'did' | 'about' | 'why'>[] =>
  JSON.parse(readFileSync(join(folder, 'admin/audit.json'), 'utf8')).map(({ did, about, why }: AuditEntry) => ({
    did,
    about,
    why,
  }));

/** Answers the status that visitors of the workspace "harbour" get. */
function onTheWeb(path: string): Promise<number> {
  const { port } = new URL(service.origin);
  const headers = { Host: `harbour.sites.localhost:${port}` };
  return new Promise((resolve) => {
    // resume throws the body away so that the connection can finish, and returns the answer
    // itself, from which the status is read.
    get({ host: '127.0.0.1', port, path, headers }, (answer) => resolve(answer.resume().statusCode!));
  });
}

/**
 * The default reason shows up in the audit as "support_ticket: T-1". URLSearchParams takes care of
 * blanks and the @ in the address.
 */
const lookup = (email: string, why = 'T-1') =>
  `GET /sys-admin/accounts/lookup?${new URLSearchParams({ email, reasonKind: 'support_ticket', reasonDetails: why })}`;

test('nothing is done to an account that wasn’t looked up, and all of it is written down with its reason', async () => {
  const ada = await signIn('ada');
  // Dana hasn't been looked up yet, hence 409. This and the lookup without a reason leave no trace
  // in the audit at the end.
  expect((await ask(ada, 'POST /sys-admin/accounts/dana/name', { displayName: 'Dana N.' })).status).toBe(409);
  expect((await ask(ada, lookup('dana@lumivex.test', ' '))).status).toBe(400);
  const found = await ask(ada, lookup(' Dana@lumivex.test '));
  expect(found.said).toMatchObject({
    account: { id: 'dana' },
    roles: { 'ws-harbour': 'ADMIN', 'ws-dana': 'OWNER' },
  });
  await ask(ada, 'POST /sys-admin/accounts/dana/name', { displayName: 'Dana N.' });
  // Ben's address is taken whatever its capitals. The refusal comes before anything is written
  // down, so the list below has one entry for the address and not two.
  const taken = await ask(ada, 'POST /sys-admin/accounts/dana/address', { email: 'BEN@lumivex.test' });
  expect(taken.status).toBe(409);
  await ask(ada, 'POST /sys-admin/accounts/dana/address', { email: 'Dana@Quay.test' });
  // The warning goes to the address that was just replaced, where the person can still read it.
  expect(mails.get('dana@lumivex.test')).toContain('another email address');
  const { account } = (await ask(ada, lookup('dana@quay.test', 'again'))).said;
  expect(account).toMatchObject({ displayName: 'Dana N.', email: 'dana@quay.test', emailVerified: false });
  const why = 'support_ticket: T-1';
  // The rename and the new address carry the reason given at the first lookup, since neither
  // request had one. The second lookup changes nothing in the entries before it.
  expect(audit()).toEqual([
    { did: 'lookup', about: 'dana', why },
    { did: 'rename', about: 'dana', why },
    { did: 'address', about: 'dana', why },
    { did: 'lookup', about: 'dana', why: 'support_ticket: again' },
  ]);
});

test('whoever is suspended is out at once, and comes back; nobody locks themselves out', async () => {
  // Ben signs in before he is suspended, so that his running session can be tried afterwards.
  const [ada, ben] = [await signIn('ada'), await signIn('ben')];
  expect((await ask(ada, 'POST /sys-admin/accounts/ada/suspend', { reason: 'Oh' })).status).toBe(409);
  expect((await ask(ada, 'POST /sys-admin/accounts/ben/suspend', { reason: ' ' })).status).toBe(400);
  expect((await ask(ada, 'POST /sys-admin/accounts/ben/suspend', { reason: 'Spam' })).status).toBe(200);
  // A colleague has it open, too.
  expect((await ask(ada, 'POST /sys-admin/accounts/ben/suspend', { reason: 'Drill' })).status).toBe(200);
  // The second suspension was answered with 200 as well, but the reason shown is still that of the
  // first.
  expect((await ask(ada, lookup('ben@lumivex.test'))).said.account.suspended.reason).toBe('Spam');
  // The old session is gone, so this is 401 for somebody unknown, not 403 for somebody suspended.
  expect((await ask(ben, 'GET /workspaces')).status).toBe(401);
  // An empty string means that the sign-in gave no cookie.
  expect(await signIn('ben')).toBe('');
  await ask(ada, 'POST /sys-admin/accounts/ben/reinstate', {});
  // He has to sign in anew: reinstating lifts the suspension but is not expected to bring back the
  // ended session.
  expect((await ask(await signIn('ben'), 'GET /workspaces')).status).toBe(200);
});

test('whoever gets a new address from the staff stays signed in when they confirm it elsewhere', async () => {
  const [ada, emil] = [await signIn('ada'), await signIn('emil')];
  await ask(ada, lookup('emil@lumivex.test'));
  await ask(ada, 'POST /sys-admin/accounts/emil/address', { email: 'emil@quay.test' });
  // The token has to be on the line right after the six digits, because the dot doesn't match a
  // line break. The leading comma skips the whole match.
  const [, code, token] = /(\d{6})\n.*token=(\w+)/.exec(mails.get('emil@quay.test')!)!;
  // The empty string stands for a browser without cookies, so the confirmation happens outside
  // Emil's own session.
  expect((await ask('', 'POST /auth/verify-email-confirm', { token, code })).said).toEqual({ verified: true });
  // His session began before the address was changed, and must outlast both the change and the
  // confirmation.
  expect((await ask(emil, 'GET /workspaces')).status).toBe(200);
});

test('a member of a folder has an account, and sees the folder', async () => {
  const ada = await signIn('ada');
  await ask(ada, lookup('chiara@lumivex.test'));
  const { folders } = (await ask(ada, 'GET /sys-admin/workspaces/ws-chiara/folders')).said;
  const members = `/sys-admin/workspaces/ws-chiara/folders/${folders[0].id}/members`;
  // An address without an account is refused here, although sharing a folder from within a
  // workspace can invite one.
  expect((await ask(ada, `POST ${members}`, { email: 'no@body.test', role: 'VIEWER' })).status).toBe(404);
  expect((await ask(ada, `POST ${members}`, { email: 'ben@lumivex.test', role: 'EDITOR' })).status).toBe(200);
  // Let in once more, he loses nothing.
  expect((await ask(ada, `POST ${members}`, { email: 'ben@lumivex.test', role: 'VIEWER' })).status).toBe(409);
  // Read again after the refused request: Ben is still EDITOR, so the 409 came before his role was
  // touched.
  const after = (await ask(ada, 'GET /sys-admin/workspaces/ws-chiara/folders')).said.folders[0];
  expect(after.members).toContainEqual({
    displayName: 'Ben Okafor',
    email: 'ben@lumivex.test',
    role: 'EDITOR',
  });
});

test('each code of a batch lets one browser in', async () => {
  const ada = await signIn('ada');
  const { codes } = (await ask(ada, 'POST /sys-admin/invitations/bulk', { count: 2 })).said;
  const redeem = async (code: string) => (await ask('', 'POST /invitations/redeem', { code })).status;
  // What is shown to people is the same code with hyphens put in.
  expect(codes[0].display.replaceAll('-', '')).toBe(codes[0].code);
  // The awaits in the list run one after another, so the first use succeeds and the second meets a
  // spent code with 410. A code that was never made gets 400.
  expect([await redeem(codes[0].code), await redeem(codes[0].code), await redeem('ABCDEFGHJKLM')]).toEqual([
    200, 410, 400,
  ]);
  const unknown = { count: 1, affiliateCode: 'NOBODY-1' };
  expect((await ask(ada, 'POST /sys-admin/invitations/bulk', unknown)).status).toBe(404);
});

test('without an invitation nobody gets a new account, by whichever way, and a guest is nobody', async () => {
  // Asked with fetch directly because the cookies are in the headers of the answer.
  const entered = await fetch(`${service.origin}/api/v1/invitations/redeem`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ code: 'HARBOUR23456' }),
  });
  const [invited] = entered.headers.getSetCookie();
  // Max-Age makes the cookie outlast the browser's session, so somebody invited today can still
  // sign up after closing it.
  expect(invited).toContain('Max-Age=');
  // Each call makes a new guest, so the two rounds below don't share one.
  const guest = async () => {
    const answer = await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' });
    return answer.headers.getSetCookie().map((line) => line.split(';')[0]);
  };
  // Tries three ways to a new account with the same cookies. The number at goes into the phone
  // number and the email, so the second round doesn't run into what the first left behind.
  const joins = async (cookie: string, at: number) => {
    const phone = { phone: `07400 12345${at}`, country: 'GB' };
    // The number is taken from the answer, not from what was typed: 07400 123450 comes back in the
    // form under which the message was sent.
    const { phone: number } = (await ask(cookie, 'POST /auth/phone/start', phone)).said;
    const code = /code is (\d+)/.exec(mails.get(number)!)![1];
    // The code of the provider is in the address that this redirects to, so the redirect must not
    // be followed. The attempt "a" is given again when the code is redeemed.
    const chosen = await fetch(`${service.origin}/api/v1/auth/oauth/google/start?as=new&flowAttempt=a`, {
      redirect: 'manual',
    });
    // The origin is there as a base, in case the location is a relative path.
    const provider = new URL(chosen.headers.get('location')!, service.origin).searchParams.get('code');
    return [
      (await ask(cookie, 'POST /auth/signup', { email: `g${at}@quay.test` })).status,
      (await ask(cookie, 'POST /auth/phone/verify', { phone: number, code })).status,
      (await ask(cookie, 'POST /auth/oauth/redeem', { code: provider, attempt: 'a' })).status,
    ];
  };
  // A cookie with the right name but a made-up value is no invitation: all three ways are refused.
  expect(await joins([...(await guest()), 'lx_invited=1'].join('; '), 0)).toEqual([403, 403, 403]);
  // Only the cookie differs in kind from the round before, so it is what opens all three ways.
  expect(await joins([...(await guest()), invited!.split(';')[0]].join('; '), 1)).toEqual([200, 200, 200]);
});

/** Chiara's sign-ups, and how a browser enters with a new code of hers. */
async function chiarasCode() {
  const ada = await signIn('ada');
  const made = { count: 1, affiliateCode: 'fiori-3f9a' };
  const { codes } = (await ask(ada, 'POST /sys-admin/invitations/bulk', made)).said;
  const entered = await fetch(`${service.origin}/api/v1/invitations/redeem`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ code: codes[0].code }),
  });
  // All cookies of the answer are kept here, not just the first as in the test above, so whatever
  // tells of the partner travels along.
  const cookies = entered.headers.getSetCookie().map((line) => line.split(';')[0]);
  // A function, because the count is read before and after. The tests share one service, so only
  // the difference between the two says anything.
  const signUps = async (): Promise<number> => {
    const { items } = (await ask(ada, 'GET /sys-admin/affiliates/partners')).said;
    return items.find(({ id }: { id: string }) => id === 'chiara').signUps;
  };
  return { cookie: cookies.join('; '), signUps };
}

test('whoever signs up with a partner’s code counts for them, once', async () => {
  const { cookie, signUps } = await chiarasCode();
  const before = await signUps();
  for (const email of ['mia@quay.test', 'noa@quay.test'])
    expect((await ask(cookie, 'POST /auth/signup', { email })).said).toMatchObject({ isNewUser: true });
  // Both addresses got a new account with the same cookies, but the code counts for one sign-up:
  // the number rises by 1, not by 2.
  expect(await signUps()).toBe(before + 1);
});

test('so does whoever signs up by the invitation to a folder', async () => {
  const { cookie, signUps } = await chiarasCode();
  const before = await signUps();
  const email = 'ole@quay.test';
  const share = { folderId: 'harbour/Spring fair', emailOrUserId: email, role: 'VIEWER' };
  await ask(await signIn('ada'), 'POST /workspaces/ws-harbour/share', share);
  // The token is found only in the mail to the invited address, so the invitation has to be sent
  // before this line.
  const token = /share-invite\?token=(\w+)/.exec(mails.get(email)!)![1];
  const person = { displayName: 'Ole', password: 'long enough' };
  // The partner's cookies go along with this request, though the account comes from the invitation
  // to the folder and not from the sign-up form.
  expect((await ask(cookie, `POST /share-invites/${token}/redeem`, person)).status).toBe(200);
  expect(await signUps()).toBe(before + 1);
});

test('a workspace is unpublished by its own address alone, and its home page comes back', async () => {
  const ada = await signIn('ada');
  const find = 'GET /sys-admin/workspaces/lookup?identifier=harbour';
  // Finds the workspace by its id but asks for its slug as a confirmation. The comparison is
  // exact, so "Harbour" is refused where "harbour" is taken.
  const unpublish = (confirmSlug: string) =>
    ask(ada, 'POST /sys-admin/workspaces/unpublish', { identifier: 'ws-harbour', confirmSlug, reason: '' });
  const before = (await ask(ada, find)).said;
  // With no public page to begin with, the zero after unpublishing would prove nothing.
  expect(before.preview.publicPages).toBeGreaterThan(0);
  expect((await unpublish('Harbour')).status).toBe(409);
  expect((await unpublish('harbour')).said).toEqual({
    slug: 'harbour',
    pages: before.preview.publicPages,
    errors: [],
  });
  expect((await ask(ada, find)).said.preview).toMatchObject({
    publicPages: 0,
    publicUnpublishedAt: expect.any(String),
  });
  // Its owner doesn't put it back by publishing it.
  writeFileSync(join(folder, 'workspaces/harbour/index.html'), '<h1>Harbour</h1>');
  const publish = 'POST /workspaces/ws-harbour/folders/harbour/publish/file';
  // Publishing as such still works, as about.html shows below; only the home page is held back.
  expect((await ask(ada, publish, { file: 'index.html' })).status).toBe(403);
  // Nor by giving its name to another page.
  rmSync(join(folder, 'workspaces/harbour/index.html'));
  writeFileSync(join(folder, 'workspaces/harbour/about.html'), '<h1>About</h1>');
  expect((await ask(ada, publish, { file: 'about.html' })).status).toBe(200);
  // The page was published under its old name and becomes the home page by being renamed, a way
  // round the refusal above unless the block is looked at again when the page is served.
  await ask(ada, 'POST /items/rename', { path: 'harbour/about.html', newName: 'index.html' });
  const status = 'GET /workspaces/ws-harbour/publish-root/file?file=index.html';
  // Both paths lead to the home page, so both have to stay shut.
  expect([await onTheWeb('/'), await onTheWeb('/index')]).toEqual([404, 404]);
  expect((await ask(ada, status)).said.status).toBe('DRAFT');
  const restore = () =>
    ask(ada, 'POST /sys-admin/workspaces/restore-public-page', { identifier: 'ws-harbour', reason: '' });
  // The calls run in order: the first lifts the block, the second finds nothing left to lift and
  // says so without an error.
  expect([(await restore()).said.restored, (await restore()).said.restored]).toEqual([true, false]);
  // The renamed page is served without being published again, so its publication had only been
  // held back.
  expect(await onTheWeb('/')).toBe(200);
});

test.each([
  ['quay', 'a', 'slug'],
  ['http://quay.sites.localhost:5000/x', 'a', 'sites-handle'],
  ['ws-b', 'b', 'publicId'],
  ['pier', 'b', 'old-slug'],
  ['nobody', undefined, undefined],
])('%s names workspace %s by its %s', (identifier, name, matchedOn) => {
  // The second workspace once had the slug that the first has now. "quay" must find the first,
  // since a current slug goes before a former one, while "pier" is found only among the former
  // ones.
  const workspaces = [
    { id: 'ws-a', slug: 'quay', name: 'a' },
    { id: 'ws-b', slug: 'dock', name: 'b', formerSlugs: ['quay', 'pier'] },
  ] as unknown as Workspace[];
  const found = findWorkspace(workspaces, identifier);
  // For an identifier that fits nothing, found is empty and both values are undefined, as the last
  // row expects.
  expect([found?.workspace.name, found?.matchedOn]).toEqual([name, matchedOn]);
});
