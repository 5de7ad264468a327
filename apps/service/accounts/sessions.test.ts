/*
 * Drives one running service over HTTP and checks when a session or a one-time code is still good,
 * and where a guest's pages go once the guest logs in. The tests share that service, its folder
 * and the list of mails, so what one of them makes is still there for the next. Codes and links
 * are read out of the newest mail, so a test has to use them before anything else sends one. The
 * service runs in this same process, which is why faking `Date` here also moves the clock by which
 * it ends sessions.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-sessions-'));
/**
 * Holds the texts alone, without whom they went to: the newest one counts, whoever it was for.
 */
const mails: string[] = [];
let service: Service;

beforeAll(async () => {
  service = await startService({
    port: 0,
    folder,
    built: folder,
    desktopPort: 0,
    teammateApart: true,
    sendMail: (_to, text) => mails.push(text),
  });
});
// Two tests move the clock on, by 31 days and by 2 hours. Without this, the tests after them would
// run at that later time.
afterEach(() => vi.useRealTimers());
afterAll(async () => {
  // Closed before its folder goes, so that nothing is still being written there.
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Takes method and path as one text, such as 'POST /auth/login'. A GET sends no body, whatever is
 * given, and without a token no Authorization header goes out. The answer has to be JSON, or this
 * throws.
 */
async function ask(line: string, body: object = {}, token?: unknown): Promise<Record<string, unknown>> {
  const [method, path] = line.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method: method!,
    headers: { 'Content-Type': 'application/json', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
    ...(method !== 'GET' && { body: JSON.stringify(body) }),
  });
  // A list comes out as an object with its positions as keys: `[{ slug }]` becomes `{ status: 200,
  // 0: { slug } }`, which is why tests read `{ 0: home }`. A field called `status` in the answer
  // itself would win over the HTTP one.
  return { status: answer.status, ...((await answer.json()) as object) };
}

const login = async (person = 'ada', password = 'x') =>
  (await ask('POST /auth/login', { email: `${person}@lumivex.test`, password })).token;
const isIn = async (token: unknown) => (await ask('GET /auth/me', {}, token)).status === 200;
/**
 * The word boundaries keep it from cutting six digits out of a longer number. Throws if the newest
 * mail has no code.
 */
const lastCode = () => /\b\d{6}\b/.exec(mails.at(-1)!)![0];

test('a session ends when its person signs out, and by itself after 30 days', async () => {
  const [here, elsewhere] = [await login(), await login()];
  await ask('POST /auth/logout', {}, here);
  expect([await isIn(here), await isIn(elsewhere)]).toEqual([false, true]);
  // Both sessions end 30 days after their login, so 31 days is past that. Only `Date` is faked:
  // the timers that requests may need go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 3600_000 });
  expect(await isIn(elsewhere)).toBe(false);
});

test('whoever signed up with somebody’s address is out once its owner has shown that it is theirs', async () => {
  const account = { email: 'mia@lumivex.test', password: 'guessed-first' };
  const stranger = (await ask('POST /auth/signup', account)).token;
  await ask('POST /auth/email-code/start', account);
  // Comes without a token, so nothing links whoever has the code to whoever chose the password.
  // That is why the session from the sign-up ends and, below, its password is refused.
  const owner = await ask('POST /auth/email-code/verify', { ...account, code: lastCode() });
  expect(owner).toMatchObject({ status: 200, firstSignIn: true });
  expect([await isIn(stranger), await isIn(owner.token)]).toEqual([false, true]);
  expect(await ask('POST /auth/login', account)).toMatchObject({ status: 401 });
});

test('the link in the mail confirms the address for its owner; who has signed up stays in by their own token alone', async () => {
  // Signs up, confirms with the token that `tokenOf` picks, and tells whether the session from the
  // sign-up lives on and what a login with its password answers. The code is the mailed one either
  // way, so the token alone makes the difference.
  const confirmed = async (email: string, tokenOf: (told: unknown, link: URL) => unknown) => {
    const account = { email, password: 'my-own-choice' };
    const { token, emailVerifyToken } = await ask('POST /auth/signup', account);
    const named = tokenOf(
      emailVerifyToken,
      new URL(/\/verify-email\S+/.exec(mails.at(-1)!)![0], service.origin),
    );
    const answer = await ask('POST /auth/verify-email-confirm', { token: named, code: lastCode() });
    expect(answer).toMatchObject({ status: 200, verified: true });
    return [await isIn(token), (await ask('POST /auth/login', account)).status];
  };
  // The token out of the mail shows only that somebody reads the mail, not that they signed up:
  // session and password both go.
  expect(await confirmed('lea@lumivex.test', (_, link) => link.searchParams.get('token'))).toEqual([
    false,
    401,
  ]);
  // This token was told to nobody but whoever signed up, in the answer to that, so both stay.
  expect(await confirmed('tom@lumivex.test', (told) => told)).toEqual([true, 200]);
});

test('only the sample people are there for anybody', async () => {
  const { user } = await ask('POST /auth/signup', { email: 'ola@lumivex.test', password: 'my-own-choice' });
  // Not followed, because the cookies are on the redirect itself.
  const enter = (id: string) => fetch(`${service.origin}/sign-in/${id}`, { redirect: 'manual' });
  const cookies = async (id: string) => (await enter(id)).headers.getSetCookie().length;
  // Four is what `withCookies` sets: the session, the hint, the probe and the one for pages'
  // hosts. An id that isn't a sample person's gets none, though the account exists.
  expect([await cookies('ada'), await cookies((user as { id: string }).id)]).toEqual([4, 0]);
});

test('an address that no mail has is refused at once, however long it is', async () => {
  // About 200,000 characters, with a second @ at the very end: a pattern that tries each dot anew
  // would take far longer than the limit below.
  const email = `a@${'.a'.repeat(100_000)}@`;
  const started = performance.now();
  expect(await ask('POST /auth/signup', { email })).toMatchObject({ status: 400 });
  expect(performance.now() - started).toBeLessThan(5000);
});

test('who confirms the address in the session that they signed up in keeps their password', async () => {
  const account = { email: 'noa@lumivex.test', password: 'my-own-choice' };
  const { token } = await ask('POST /auth/signup', account);
  await ask('POST /auth/email-code/start', account);
  // The token is what differs from the test with the stranger: it shows that whoever has the code
  // also chose the password.
  await ask('POST /auth/email-code/verify', { ...account, code: lastCode() }, token);
  expect(await isIn(token)).toBe(true);
  expect(await ask('POST /auth/login', account)).toMatchObject({ status: 200 });
});

test('a password with accents is the same on every keyboard', async () => {
  // NFD writes each accent as a mark of its own, so this is 14 characters long and its NFC form
  // 10. They look alike but differ in their bytes, and so would their digests if the service took
  // them as they come.
  const account = { email: 'lan@lumivex.test', password: 'Tiếng Việt'.normalize('NFD') };
  const { token } = await ask('POST /auth/signup', account);
  await ask('POST /auth/email-code/start', account);
  await ask('POST /auth/email-code/verify', { ...account, code: lastCode() }, token);
  const password = account.password.normalize('NFC');
  expect(await ask('POST /auth/login', { ...account, password })).toMatchObject({ status: 200 });
  expect(await ask('POST /auth/login', account)).toMatchObject({ status: 200 });
});

test('a new password ends all sessions but the one that chose it', async () => {
  const [here, elsewhere] = [await login('ben'), await login('ben')];
  await ask('POST /auth/forgot-password', { email: 'ben@lumivex.test' });
  const chosen = { email: 'ben@lumivex.test', code: lastCode(), newPassword: 'a better one' };
  // Sent with the token of `here`, which makes that the session to be kept; `elsewhere` belongs to
  // the same person and ends.
  expect(await ask('POST /auth/reset-password', chosen, here)).toMatchObject({ status: 200 });
  expect([await isIn(here), await isIn(elsewhere)]).toEqual([true, false]);
});

// Each row has the way for the title, the person whose account it is, and a function that logs in
// with the guest's token as bearer.
test.each([
  [
    'a password',
    'ada',
    (guest: unknown) => ask('POST /auth/login', { email: 'ada@lumivex.test', password: 'x' }, guest),
  ],
  ['an account elsewhere, on a phone', 'emil', fromPhone],
])('a guest who logs in by %s takes along what they have made', async (_way, person, enter) => {
  const { token: guest } = await ask('POST /auth/guest');
  const { 0: home } = (await ask('GET /workspaces', {}, guest)) as { 0?: { slug: string } };
  await ask('POST /files', { folderPath: home!.slug, fileName: 'Poem.html', content: 'Sea' }, guest);
  const { id } = await ask('POST /workspaces', { name: 'Poets' }, guest);
  const { status, token } = await enter(guest);
  expect(status).toBe(200);
  expect(await ask(`GET /files/${person}/Poem.html`, {}, token)).toMatchObject({ content: 'Sea' });
  const members = await ask(`GET /workspaces/${id}/members`, {}, token);
  expect(members).toMatchObject({ 0: { id: person, role: 'OWNER' } });
  // Just one member: the guest's place has gone over to the person, and no second entry is left
  // behind.
  expect(members).not.toHaveProperty('1');
});

test('a guest who logs in twice at once has their pages once, and nobody else loses a workspace', async () => {
  const [{ token: guest }, emil] = [await ask('POST /auth/guest'), await login('emil')];
  const { 0: home } = (await ask('GET /workspaces', {}, guest)) as { 0?: { slug: string } };
  await ask('POST /files', { folderPath: home!.slug, fileName: 'Tide.html', content: 'Sea' }, guest);
  // Belongs to somebody who has nothing to do with the guest, and is made just before the two
  // logins, so that the last check can tell whether either of them took away too much.
  const { id } = await ask('POST /workspaces', { name: 'The newest' }, emil);
  const enter = () => ask('POST /auth/login', { email: 'ada@lumivex.test', password: 'x' }, guest);
  // Both are sent before either is answered. The second has to report the same renames as the
  // first, not an empty list or a second copy.
  const [one, other] = await Promise.all([enter(), enter()]);
  expect(one).toMatchObject({ status: 200, adopted: { renames: [{ newSlug: 'ada/Tide.html' }] } });
  expect(other.adopted).toEqual(one.adopted);
  expect(await ask(`GET /workspaces/${id}/members`, {}, emil)).toMatchObject({ status: 200 });
});

test('a guest’s pages from another app’s browser come to whoever is signed in to the phone’s own', async () => {
  const { token: guest } = await ask('POST /auth/guest');
  const { 0: home } = (await ask('GET /workspaces', {}, guest)) as { 0?: { slug: string } };
  await ask('POST /files', { folderPath: home!.slug, fileName: 'Song.html', content: 'La' }, guest);
  const codeOf = async (token: unknown) => ({ code: (await ask('POST /auth/handoff', {}, token)).code });
  // Nobody is signed in where this code arrives, so that browser simply goes on as the guest.
  const alone = await ask('POST /auth/handoff/redeem', await codeOf(guest));
  expect(alone).toMatchObject({ status: 200, user: { isGuest: true } });
  const [code, chiara] = [await codeOf(alone.token), await login('chiara')];
  // The link may be a stranger's.
  expect(await ask('POST /auth/handoff/redeem', code, chiara)).toEqual({
    status: 200,
    asks: true,
    name: 'Chiara Rossi',
  });
  // Being asked has moved nothing yet, and the code isn't spent: the same one is sent again below,
  // now with `isOwn`.
  expect(await ask('GET /files/chiara/Song.html', {}, chiara)).toMatchObject({ status: 404 });
  const known = await ask('POST /auth/handoff/redeem', { ...code, isOwn: true }, chiara);
  expect(known).toMatchObject({
    user: { id: 'chiara' },
    adopted: { renames: [{ newSlug: 'chiara/Song.html' }] },
  });
  expect(await ask('GET /files/chiara/Song.html', {}, known.token)).toMatchObject({ content: 'La' });
});

test('a link to go on elsewhere, which may be a stranger’s, leads nobody into an account that others have', async () => {
  const { token: stranger } = await ask('POST /auth/guest');
  const codeOf = async (token: unknown) => ({ code: (await ask('POST /auth/handoff', {}, token)).code });
  expect(await ask('POST /auth/handoff', {}, await login('dana'))).toMatchObject({ status: 403 });

  // Both codes come from one session. Redeeming the first ends that session, and a code is good
  // only while its session lives, so the second answers 410.
  const [first, second] = [await codeOf(stranger), await codeOf(stranger)];
  const { token: victim } = await ask('POST /auth/handoff/redeem', first);
  expect([await isIn(victim), await isIn(stranger)]).toEqual([true, false]);
  expect(await ask('POST /auth/handoff/redeem', second)).toMatchObject({ status: 410 });

  // Made while the person is a guest. The sign-up then gives them an account, and `whoHandsOff`
  // knows a guest's code as void from then on.
  const kept = await codeOf(victim);
  await ask('POST /auth/signup', { email: 'kim@lumivex.test', password: 'my-own-choice' }, victim);
  expect(await ask('POST /auth/handoff/redeem', kept)).toMatchObject({ status: 410 });
});

test('whoever goes on elsewhere, or takes a guest’s pages along, has signed in no later for that', async () => {
  const ada = await login();
  const { token: guest } = await ask('POST /auth/guest');
  // The number is no real one, so nothing is ever added: 400 means that the sign-in was recent
  // enough to get as far as the number, 403 that it wasn't.
  const addPhone = async (token: unknown) =>
    (await ask('POST /teammate/account/phone/start', { phone: '1', country: 'GB' }, token)).status;
  expect(await addPhone(ada)).toBe(400);
  // A sign-in counts as fresh for one hour. After two, the session still has 30 days less 2 hours
  // to go, which is under the 30 days less 1 hour that `isFresh` asks for.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 3600_000 });
  expect(await addPhone(ada)).toBe(403);
  const { code } = await ask('POST /auth/handoff', {}, guest);
  const again = await ask('POST /auth/handoff/redeem', { code, isOwn: true }, ada);
  expect(again).toMatchObject({ status: 200, user: { id: 'ada' } });
  // The new token takes over the end of the session it was made from, so it is as old as that one.
  expect(await addPhone(again.token)).toBe(403);
  const { url } = await ask('POST /teammate/web-code', {}, ada);
  const elsewhere = { code: new URL(String(url)).searchParams.get('h') };
  const there = await ask('POST /auth/handoff/redeem', elsewhere);
  // Unlike a guest's, this session stays alive when it is carried elsewhere, and the new one is no
  // fresher.
  expect([await isIn(there.token), await isIn(ada), await addPhone(there.token)]).toEqual([true, true, 403]);
});

/**
 * Goes through the sign-in by browser as emil. The service first gets only the digest of the
 * verifier, and the verifier itself comes with the code at the end, where `redeem` compares the
 * two. The guest's token goes with that last request alone, since that is where the pages are
 * taken over.
 */
async function fromPhone(guest: unknown): Promise<Record<string, unknown>> {
  const verifier = 'only this phone knows it';
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const { ticket } = await ask('POST /auth/oauth/native/ticket', { challenge });
  // Not followed: the redirect leads to the address where a desktop program would wait, and only
  // the code in it is needed.
  const chosen = await fetch(
    `${service.origin}/api/v1/auth/oauth/google/native-start?ticket=${ticket}&as=emil`,
    { redirect: 'manual' },
  );
  const code = new URL(chosen.headers.get('location')!).searchParams.get('code');
  return ask('POST /auth/oauth/native/redeem', { code, verifier }, guest);
}

test('what newcomers say of themselves is the page of their workspace; one that they have made stays', async () => {
  const { token } = await ask('POST /auth/signup', { email: 'nora@lumivex.test', password: 'my-own-choice' });
  // The values include the status, a plain number, whose `kind` is undefined, so it is passed
  // over.
  const own = Object.values(await ask('GET /workspaces', {}, token)).find(
    (one) => (one as { kind?: string }).kind === 'PERSONAL',
  ) as { slug: string };
  // The first makes the page. The second must leave it as it is, so the first text is expected
  // below, with its angle brackets escaped.
  for (const bio of ['I carve <spoons>.', 'I paint.'])
    await ask(`POST /workspaces/${own.slug}/profile/generate`, { bio }, token);
  const page = await ask(`GET /files/${own.slug}/index.html`, {}, token);
  expect(page.content).toContain('<h1>Nora</h1>\n<p>I carve &lt;spoons&gt;.</p>');
});

test('which news somebody was shown is kept for them, once each', async () => {
  const [ada, emil] = [await login(), await login('emil')];
  for (const id of ['news:pages', 'news:chat', 'news:pages'])
    await fetch(`${service.origin}/api/v1/announcements/seen`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${ada}` },
      body: JSON.stringify({ id }),
    });
  expect(await ask('POST /announcements/seen', { id: 'a b' }, ada)).toMatchObject({ status: 400 });
  // Sent as pages, chat, pages: the repeated one is there once, and chat comes first.
  expect(await ask('GET /auth/me', {}, ada)).toMatchObject({ seenAnnouncements: ['news:chat', 'news:pages'] });
  expect(await ask('GET /auth/me', {}, emil)).toMatchObject({ seenAnnouncements: [] });
});
