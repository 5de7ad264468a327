// What people do who have no account, or have only typed an address that may be anybody's.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-strangers-'));
/**
 * Whom each mail went to. Tests empty it right before the step that they watch, because signing up
 * writes to the address too.
 */
const written: string[] = [];
let lastCode = '';
let service: Service;

beforeAll(async () => {
  // A mail without six digits in a row clears the code, so that no test goes on with an older one.
  // The codes for phone numbers are read from here as well.
  const sendMail = (to: string, text: string) => {
    written.push(to);
    lastCode = /\d{6}/.exec(text)?.[0] ?? '';
  };
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * With null for a token, nobody is signed in. `code` is the HTTP status, not a mailed code.
 * Without a body `JSON.stringify` gives undefined, so a GET sends none.
 */
async function ask(token: string | null, route: string, body?: object) {
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    body: JSON.stringify(body),
  });
  const text = await answer.text();
  // An answer that isn't an object or a list gives `{}`, so that a test can still look at its
  // status and text.
  return { code: answer.status, text, said: /^[[{]/.test(text) ? JSON.parse(text) : {} };
}

test('nobody writes to strangers from an address that they have only typed', async () => {
  const { token } = (await ask(null, 'POST /auth/signup', { email: 'boss@bank.test', password: 'long enough' }))
    .said;
  const [{ slug }] = (await ask(token, 'GET /workspaces')).said;
  await ask(token, 'POST /files', { folderPath: slug, fileName: 'Bill.html', content: '<p>Pay</p>' });
  const { id } = (await ask(token, 'POST /workspaces', { name: 'The bank' })).said;
  const { said: link } = await ask(token, 'POST /share-links', { path: `${slug}/Bill.html`, role: 'VIEWER' });
  const invite = { workspaceId: id, kind: 'email', email: 'mira@home.test' };
  const privately = { people: [{ email: 'ben@lumivex.test', role: 'view' }] };
  // The sign-up above has itself written to the typed address; only what comes after this counts.
  written.length = 0;
  const mail = { to: ['mira@home.test'], subject: 'Your bill', message: 'Pay' };
  // Nine ways to have the service write to somebody, one after the other. The last sends nothing
  // by itself, but sets an address that is to be notified.
  const codes = [
    await ask(token, `POST /share-links/${link.id}/send`, { email: 'mira@home.test' }),
    await ask(token, 'POST /teammate/invites', invite),
    await ask(token, 'POST /private-share/shares', privately),
    await ask(token, `POST /pages/${pageIdOf(`${slug}/Bill.html`)}/email/file`, mail),
    await ask(token, `POST /workspaces/${id}/invites`, { email: 'mira@home.test', role: 'VIEWER' }),
    await ask(token, `POST /workspaces/${id}/bulk-invite`, { emails: ['mira@home.test'], role: 'VIEWER' }),
    await ask(token, `POST /workspaces/${id}/share`, { folderId: slug, emailOrUserId: 'mira@home.test' }),
    await ask(token, 'POST /invitations/send', { email: 'mira@home.test' }),
    await ask(token, `PATCH /workspaces/${id}/booking/profile`, { notifyEmail: 'mira@home.test' }),
  ].map(({ code }) => code);
  // Nine is the number of requests above, so one more there needs a higher number here. The empty
  // list shows that nothing went out before a refusal either.
  expect([codes, written]).toEqual([Array(9).fill(403), []]);
});

test('nobody is written to whose address somebody else has typed to join a workspace', async () => {
  const email = 'mira@home.test';
  const { token } = (await ask(null, 'POST /auth/signup', { email, password: 'long enough' })).said;
  await ask(token, 'POST /workspaces/join-by-handle', { handle: 'harbour' });
  const [boss, requests] = [await ada(), '/workspaces/ws-harbour/join-requests'];
  // Takes the last one listed for the one just made.
  const asked = (await ask(boss, `GET ${requests}`)).said.at(-1);
  written.length = 0;
  expect((await ask(boss, `POST ${requests}/${asked.id}/approve`)).code).toBe(200);
  const page = pageIdOf('harbour/Open day/index.html');
  const mail = { subject: 'Your bill', message: 'Pay' };
  // The mail really has to reach somebody, or the check below would hold even if none was sent.
  expect((await ask(boss, `POST /pages/${page}/email/collaborators`, mail)).said.sent).toBeGreaterThan(0);
  expect(written).not.toContain(email);
});

test('a guest joins nothing, and says nothing about what others have made', async () => {
  const { token } = (await ask(null, 'POST /auth/guest')).said;
  expect((await ask(token, 'POST /workspaces/join-by-handle', { handle: 'harbour' })).code).toBe(401);
  const elements = [{ cssSelector: 'p', outerHTML: '<p>Hello</p>' }];
  // The guest is no member of the workspace that this path names.
  const wish = { callId: 'chat.element-edit', context: { filePath: 'harbour/index.html', elements } };
  // A message that is null has to be refused as a bad request, not make the service fail.
  expect((await ask(token, 'POST /ai/stream', { ...wish, messages: [null] })).code).toBe(400);
  // Its answer doesn't matter here, only whether the path turns up in the list that ada reads
  // next. The 200 there is checked too, as a refused list wouldn't name the path either.
  await ask(token, 'POST /ai/stream', { ...wish, messages: [{ role: 'user', content: 'Shorter' }] });
  const listed = await ask(await ada(), 'GET /sys-admin/analytics/gen-runs?days=7');
  expect(listed).toMatchObject({ code: 200, text: expect.not.stringContaining('harbour/index.html') });
});

// Both ways prove that one reads the mail at the address. Each returns an answer whose `said.user`
// is the account that was entered.
test.each([
  [
    'comes by a code that was mailed to them',
    async (email: string) => {
      await ask(null, 'POST /auth/email-code/start', { email });
      return ask(null, 'POST /auth/email-code/verify', { email, code: lastCode });
    },
  ],
  [
    'chooses a new password',
    async (email: string) => {
      await ask(null, 'POST /auth/forgot-password', { email });
      await ask(null, 'POST /auth/reset-password', { email, code: lastCode, newPassword: 'my own one' });
      return ask(null, 'POST /auth/login', { email, password: 'my own one' });
    },
  ],
])(
  'whose address somebody else has signed up with has the account alone once they are there: who %s',
  async (way, comeIn) => {
    const email = `${way.length}@home.test`;
    const phone = { phone: `07400 1234${way.length}`, country: 'GB' };
    const stranger = (await ask(null, 'POST /auth/signup', { email, password: 'long enough' })).said.token;
    // The number would be the stranger's way back in after session and password are gone, so it
    // has to be confirmed before the owner comes.
    await ask(stranger, 'POST /teammate/account/phone/start', phone);
    expect(
      (await ask(stranger, 'POST /teammate/account/phone/verify', { ...phone, code: lastCode })).code,
    ).toBe(200);
    const owner = (await comeIn(email)).said;
    expect(owner.user.email).toBe(email);
    // Anybody can start this with the number. `said.phone` is the number as the service writes it,
    // and it is what the second request needs.
    const { said } = await ask(null, 'POST /auth/phone/start', phone);
    const byPhone = await ask(null, 'POST /auth/phone/verify', { phone: said.phone, code: lastCode });
    // The number still signs somebody in, but no longer to the owner's account.
    expect(byPhone.said.user.id).not.toBe(owner.user.id);
    expect((await ask(stranger, 'GET /auth/me')).code).toBe(401);
  },
);

test('whoever takes over an account hears who else was let into its workspaces', async () => {
  const email = 'mina@home.test';
  const stranger = (await ask(null, 'POST /auth/signup', { email, password: 'long enough' })).said.token;
  const [own] = (await ask(stranger, 'GET /workspaces')).said;
  const link = `${service.origin}/app/${own.slug}/index.html`;
  // ada asks to be let into the stranger's workspace, and the stranger approves that for all of
  // it, before the owner has ever been there.
  await ask(await ada(), 'POST /access-requests', { link, role: 'EDITOR' });
  const [{ resourceId }] = (await ask(stranger, 'GET /notifications')).said;
  await ask(stranger, `POST /access-requests/${resourceId}/approve`, { role: 'EDITOR', scope: 'workspace' });
  await ask(null, 'POST /auth/email-code/start', { email });
  const { token } = (await ask(null, 'POST /auth/email-code/verify', { email, code: lastCode })).said;
  const news = { type: 'workspace_person', data: { actor: 'Ada Lindqvist' } };
  // The newest comes first. The owner never approved ada, so this is how they learn that she is
  // in.
  expect((await ask(token, 'GET /notifications')).said[0]).toMatchObject(news);
});

test('after many wrong passwords, an address has to wait, and a code still opens its account', async () => {
  const login = (email: string, password: string) => ask(null, 'POST /auth/login', { email, password });
  const email = 'often@home.test';
  await ask(null, 'POST /auth/signup', { email, password: 'long enough' });
  // Sent all at once, so a try has to count before its password has been checked; otherwise more
  // than ten could slip through together.
  const tries = Array.from({ length: 14 }, () => login(email, 'a guess'));
  const codes = (await Promise.all(tries)).map(({ code }) => code);
  // Ten are told that the password is wrong and the other four to wait, 14 in all. They are
  // counted and not looked up by position, because which ones come first isn't certain.
  expect(codes.filter((code) => code === 401)).toHaveLength(10);
  expect(codes.filter((code) => code === 429)).toHaveLength(4);
  // Whoever signs up again is told the same as whoever logs in.
  const again = { email, password: 'long enough' };
  // The password is the right one this time, and the address still has to wait.
  expect((await ask(null, 'POST /auth/signup', again)).code).toBe(429);
  // The wait belongs to the one address: another account opens from the same place.
  expect((await login('emil@lumivex.test', 'any')).code).toBe(200);
  await ask(null, 'POST /auth/email-code/start', { email });
  expect((await ask(null, 'POST /auth/email-code/verify', { email, code: lastCode })).code).toBe(200);
});

test('people who make workspaces of one name at once share nothing, nor does whoever comes after one', async () => {
  const signUp = (at: number) =>
    ask(null, 'POST /auth/signup', { email: `pupil${at}@home.test`, password: 'long enough' });
  const tokens = await Promise.all(
    Array.from({ length: 8 }, async (_, at) => (await signUp(at)).said.token as string),
  );
  const made = await Promise.all(tokens.map((token) => ask(token, 'POST /workspaces', { name: 'Biology' })));
  const names = made.flatMap(({ said }) => [said.id, said.slug]);
  // Eight ids and eight slugs, 16 names with none twice, so no id is the same as another
  // workspace's slug either.
  expect(new Set(names).size).toBe(16);
  const [{ said: first }] = made as [(typeof made)[0]];
  await ask(tokens[0]!, `DELETE /workspaces/${first.id}`);
  const { said: next } = await ask(tokens[1]!, 'POST /workspaces', { name: 'Biology', slug: first.slug });
  // The slug is free again once its workspace is deleted, but the id is a new one, so nothing kept
  // under the old id comes to the next owner.
  expect([next.slug, next.id === first.id]).toEqual([first.slug, false]);
});

/**
 * Signs in on the browser's page and reads the token out of the session cookie, which also works
 * as a bearer. Each call begins a session of its own. The redirect isn't followed, since the
 * cookies are on it.
 */
async function ada(): Promise<string> {
  const { headers } = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  return /__Host-lx_sid=([^;]+)/.exec(headers.getSetCookie().join('\n'))![1]!;
}
