import { beforeEach, expect, test, vi } from 'vitest';
import { type StandInHost, type StandInWindow, standInHost } from '../../platform/stand-in-host.ts';
import { accountOfCredential, registerApiSessionAuth } from './api-session.ts';
import { isSignInStartUrl, registerDesktopSignIn } from './browser-sign-in.ts';
import { installOpenedAddresses, returnBase } from './opened-addresses.ts';
import { withDesktopUsageHeader } from './usage-header.ts';

const ORIGINS = { serviceOrigin: 'https://service.example', appOrigin: 'http://app.lxcloud.localhost:5' };
const START = '/api/v1/auth/oauth/mail/native-start?ticket=t1';

let host: StandInHost;
let main: StandInWindow;
/**
 * Shared by the whole file and not cleared in beforeEach: the test of other addresses compares the
 * full list of calls, so an earlier test that opens a page would break it.
 */
const openPage = vi.fn();

beforeEach(async () => {
  host = standInHost();
  main = (await host.openWindow({ url: ORIGINS.appOrigin, partition: 'cloud' })) as StandInWindow;
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('the main window alone binds a credential, and only one that fits into a header', async () => {
  const session = registerApiSessionAuth(host, () => main.contents);
  // The later spread lets a case replace just the sender's contents or its topFrame, and keep the
  // rest valid.
  const bind = (credential: unknown, from = {}) =>
    host.invoke({ contents: main.contents, topFrame: true, ...from }, 'auth:sync-cookie', credential);
  const changes = vi.fn();
  session.onChange(main.contents, changes);

  // 16,384 characters is the longest credential that is taken; one more is refused below.
  await bind('x'.repeat(16_384));
  expect(session.credentialSource()).toHaveLength(16_384);
  for (const wrong of ['x'.repeat(16_385), 'a b', 'a;b', 'a\tb', 'a\x7f', '', 7, undefined])
    await expect(bind(wrong)).rejects.toThrow('Invalid auth credential');
  const other = (await host.openWindow({ url: 'http://x/', partition: 'cloud' })).contents;
  for (const from of [{ topFrame: false }, { contents: other }])
    await expect(bind(null, from)).rejects.toThrow('Auth cookie sender denied');
  // None of the refused calls has replaced or cleared what was bound first.
  expect(session.credentialSource()).toHaveLength(16_384);
  // Sharing the partition isn't enough: another window gets null until it is trusted.
  expect(session.credential(other)).toBeNull();
  session.trust(other);
  expect(session.credential(other)).toHaveLength(16_384);
  await bind(null);
  expect(session.credentialSource()).toBeNull();
  // One for the binding and one for the clearing; refusals tell nobody.
  expect(changes).toHaveBeenCalledTimes(2);
});

test.each([
  ['{"sub":"u1"}', 'u1'],
  ['{"sub":""}', null],
  ['{"sub":7}', null],
  ['null', null],
  ['{', null],
])('the account of a credential that carries %s is %s', (payload, account) => {
  // Only the middle part carries the payload. Broken JSON such as "{" has to give null, not throw.
  expect(accountOfCredential(`h.${Buffer.from(payload).toString('base64url')}.s`)).toBe(account);
});

test('credentials without a middle part name nobody', () => {
  expect([accountOfCredential(null), accountOfCredential(''), accountOfCredential('token')]).toEqual([
    null,
    null,
    null,
  ]);
});

// The path with dots resolves to /api/v1/files/native-start, which is outside the sign-in routes
// although its text begins like one.
test.each<[url: unknown, isStart: boolean]>([
  [ORIGINS.appOrigin + START, true],
  [ORIGINS.serviceOrigin + START, true],
  [`https://evil.example${START}`, false],
  [`${ORIGINS.serviceOrigin}/api/v1/auth/oauth/mail/native-start`, false],
  [`${ORIGINS.serviceOrigin}/api/v1/auth/oauth/../../files/native-start?ticket=t1`, false],
  [null, false],
])('%s starts a sign-in: %s', (url, isStart) => {
  expect(isSignInStartUrl(url, ORIGINS)).toBe(isStart);
});

function signIn() {
  const registered = registerDesktopSignIn(host, {
    mainWindow: () => main,
    ...ORIGINS,
    returnBase: returnBase(5),
  });
  // Needs what registerDesktopSignIn returned, so it comes second.
  installOpenedAddresses(host, { mainWindow: () => main, signIn: registered, openPage });
  const begin = (more = {}) =>
    host.invoke(main.contents, 'auth:webSession', {
      url: ORIGINS.appOrigin + START,
      returnUrl: returnBase(5),
      ...more,
    });
  return { begin, cancel: () => host.invoke(main.contents, 'auth:webSessionCancel') };
}

test('the browser comes back with the answer, and the program comes to the front', async () => {
  const { begin, cancel } = signIn();
  // Neither is awaited here: the second has to begin while the first still waits, which cancels
  // the first.
  const [first, second] = [begin(), begin()];
  await expect(first).rejects.toThrow(/^cancelled$/);
  // Both were begun at the app's origin, yet the browser gets the service's, with path and ticket
  // kept.
  expect(host.opened).toEqual([ORIGINS.serviceOrigin + START, ORIGINS.serviceOrigin + START]);
  main.hide();
  // Only a page load may answer. If one of these counted, the second sign-in would end with
  // error=x instead of code=c1.
  for (const destination of ['image', 'iframe', 'empty']) {
    const headers = { 'sec-fetch-dest': destination };
    expect(((await host.fetch(`${returnBase(5)}?error=x`, { headers })) as Response).status).toBe(404);
  }
  const page = (await host.fetch(`${returnBase(5)}?code=c1`, {
    headers: { 'sec-fetch-dest': 'document' },
  })) as Response;
  expect(page.status).toBe(200);
  expect(await second).toEqual({ callbackUrl: 'lumivex://auth?code=c1' });
  expect(main.isShown()).toBe(true);
  // The answer was used up by c1, so a later return finds nobody waiting.
  expect(((await host.fetch(`${returnBase(5)}?code=c2`)) as Response).status).toBe(410);
  expect(await cancel()).toBe(false);
  expect(main.contents.sent).toEqual([]);
});

test('every refusal is one word', async () => {
  const { begin, cancel } = signIn();
  await expect(begin({ url: 'https://evil.example/' })).rejects.toThrow(/^bad_start$/);
  await expect(begin({ returnUrl: 'https://evil.example/' })).rejects.toThrow(/^not_configured$/);
  const frame = { contents: main.contents, topFrame: false };
  await expect(host.invoke(frame, 'auth:webSession', {})).rejects.toThrow(/^denied$/);
  const waiting = begin();
  expect(await cancel()).toBe(true);
  await expect(waiting).rejects.toThrow(/^cancelled$/);
  host.openInBrowser = () => Promise.reject(new Error('no browser'));
  await expect(begin()).rejects.toThrow(/^open_failed$/);
  // Before begin, so that the time limit is set on the fake clock.
  vi.useFakeTimers();
  host.openInBrowser = async () => {};
  // The expectation is attached before the clock moves; otherwise the rejection would come while
  // nobody handles it.
  const late = expect(begin()).rejects.toThrow(/^cancelled$/);
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  vi.useRealTimers();
  await late;
});

test('other addresses are links into the app, or pages of this computer', () => {
  signIn();
  host.openAddress('lumivex://open/page');
  host.openAddress('/home/ada/Lumivex/Plan.html');
  expect(openPage.mock.calls).toEqual([['/home/ada/Lumivex/Plan.html']]);
  expect(main.contents.sent).toEqual([['deep-link', 'lumivex://open/page']]);
});

test('requests are marked while the main window is shown, or when nobody can tell', () => {
  // Each request arrives with a forged mark, so null for a hidden window shows that it was
  // removed, not merely left unset.
  const mark = (isShown: () => boolean) =>
    withDesktopUsageHeader(new Headers({ 'x-lx-usage': 'forged' }), isShown).get('X-LX-Usage');
  expect(mark(() => true)).toBe('desktop');
  expect(mark(() => false)).toBeNull();
  expect(
    mark(() => {
      throw new Error('gone');
    }),
  ).toBe('desktop');
});
