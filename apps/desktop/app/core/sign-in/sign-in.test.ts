/*
 * Table-driven checks of the small decisions around signing in: how an address or referrer is
 * classed, which work begun as a visitor is still taken up, where a sign-in or sign-out may lead,
 * and how a provider's answer is read. Most cases feed plain addresses or records to pure
 * functions. Those that need a browser get stubs for session storage, location and fetch, so
 * nothing here reaches a network or a real tab. The provider sign-in is the one flow run from end
 * to end, with its browser session replaced by a function.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { addressAfterLogout } from './address-after-logout.ts';
import { attemptInQuery } from './auth-attempt.ts';
import { authEntryFromLocation, authFromClass, pageClass } from './entry.ts';
import {
  type CarryOnStep,
  carryOnStep,
  HELD,
  HELD_CARRY_ON_LIFE_MS,
  HELD_RUN,
  takeFeedRun,
  takeHeldChatCarryOn,
} from './held-work.ts';
import { nativeOAuthSignIn, readNativeCallback } from './native-sign-in.ts';
import { sameSitePath } from './same-site-path.ts';
import { authSourceClass } from './visit-source.ts';

const SITE = 'https://lumivex.test';

// Each test starts with a new map, so a record held by one case can't be taken by the next.
beforeEach(() => {
  const held = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    // A missing key must read as null, as in a real store: isFeedRunHeld compares with null, so
    // undefined would count as held and turn "/signup" into "feed_run".
    getItem: (key: string) => held.get(key) ?? null,
    setItem: (key: string, value: string) => held.set(key, value),
    removeItem: (key: string) => held.delete(key),
  });
  // A URL object is enough here, since sameSitePath reads nothing but the origin.
  vi.stubGlobal('location', new URL(SITE));
});

// The order of the checks matters in the first rows: the reset page wins over its invite in
// "next", and that invite wins over "/login". "/app/team/" has nothing after its second slash, so
// it is the gate and no shared link.
test.each([
  ['/reset-password?next=/invite/a', 'reset_link'],
  ['/invite/abc', 'invite_link'],
  ['/login?next=/invite/abc', 'invite_link'],
  ['/app/team/page', 'shared_link'],
  ['/signup', 'signup_page'],
  ['/login', 'login_page'],
  ['/app/team/', 'app_gate'],
  ['/app?onboarding=templates', 'create_link'],
  ['/app?create=doc-ai', 'create_link'],
  ['/apple', 'other'],
])('%s is entered as %s', (address, entry) => {
  const { pathname, search } = new URL(address, SITE);
  expect(authEntryFromLocation(pathname, search)).toBe(entry);
});

// Marks in the query outweigh the referrer: a campaign reached from a search page stays
// "campaign". A Google host alone doesn't mean a search, as the mail, classroom and docs rows
// show.
test.each([
  ['?gclid=1&utm_source=x', '', 'ads'],
  ['?utm_medium=cpc', '', 'ads'],
  ['?utm_campaign=x', 'https://google.com/', 'campaign'],
  ['?fbclid=1', '', 'social'],
  ['', '', 'direct'],
  ['', `${SITE}/feed`, 'direct'],
  ['', 'https://www.t.co/a', 'social'],
  ['', 'https://mail.google.com/', 'email'],
  ['', 'https://www.google.de/', 'search'],
  ['', 'android-app://com.google.android.googlequicksearchbox/', 'search'],
  ['', 'https://classroom.google.com/c/1', 'referral'],
  ['', 'https://docs.google.com/document/d/1', 'referral'],
  ['', 'android-app://com.google.android.gm/', 'email'],
  ['', 'https://outlook.office365.com/', 'email'],
  ['', 'https://news.example/', 'referral'],
])('a visit to "/%s" from "%s" is %s', (query, referrer, source) => {
  expect(authSourceClass(`${SITE}/${query}`, referrer, SITE)).toBe(source);
});

// "/signup" must match exactly while "/pricing" and "/join" match as beginnings. The preview mode
// is looked at before the file ending, so the same page is "preview" with it and "editor" without.
test.each([
  ['/', 'home'],
  ['/pricing/teams', 'pricing'],
  ['/signup/x', 'other'],
  ['/join/abc', 'invite'],
  ['/demos/a', 'published'],
  ['/app/space/page.HTML', 'editor'],
  ['/app/space/page.HTML?mode=preview', 'preview'],
  ['/app/space/', 'app'],
])('%s is a page of the class %s', (address, kind) => {
  const { pathname, search } = new URL(address, SITE);
  expect(pageClass(pathname, search)).toBe(kind);
});

test('where somebody came from to sign in', () => {
  const here = new URL(`${SITE}/feed`);
  const from = (surface: string, referrer: string) => authFromClass(surface, here, referrer);
  expect(from('modal', `${SITE}/pricing`)).toBe('feed');
  expect(from('page', `${SITE}/pricing`)).toBe('pricing');
  // The ".sites." inside the host decides this, not the domain around it.
  expect(from('page', 'https://mia.sites.lumivex.test/')).toBe('published');
  expect([from('page', ''), from('page', 'nonsense'), from('page', 'https://a.test/')]).toEqual([
    'direct',
    'other',
    'other',
  ]);
});

describe('what was begun before signing up', () => {
  const now = Date.now();
  const hold = (key: string, record: unknown) => sessionStorage.setItem(key, JSON.stringify(record));

  test('a request of the feed is taken once, and within a day', () => {
    hold(HELD_RUN, { prompt: 'A poster' });
    expect([takeFeedRun(now), takeFeedRun(now)]).toEqual([{ prompt: 'A poster', kind: null }, null]);
    // 25 hours are 90,000,000 ms, over the limit of 86,400,000. The record above has no time at
    // all and is not held to the limit.
    hold(HELD_RUN, { prompt: 'A poster', at: now - 25 * 3_600_000 });
    expect(takeFeedRun(now)).toBeNull();
    sessionStorage.setItem(HELD_RUN, '{');
    expect(takeFeedRun(now)).toBeNull();
  });

  // biome-ignore lint/suspicious/noThenProperty: the stored record's own field.
  const record = { then: 'publish', threadId: 't', artifactId: 'a', at: now };

  // The age limit is exclusive: a record exactly as old as the limit is refused, and so is one
  // from a millisecond in the future.
  test.each([
    [record, true],
    // biome-ignore lint/suspicious/noThenProperty: as above.
    [{ ...record, then: 'delete' }, false],
    [{ ...record, at: now + 1 }, false],
    [{ ...record, at: now - HELD_CARRY_ON_LIFE_MS }, false],
    [{ ...record, artifactId: 7 }, false],
  ])('%j is carried on: %s', (held, isTaken) => {
    hold(HELD, held);
    expect(takeHeldChatCarryOn(now) !== null).toBe(isTaken);
  });

  // The second column only fills the title; the flag that decides is the one on the artifact in
  // the open thread.
  test.each<[string, boolean, Parameters<typeof carryOnStep>[1]['open'], CarryOnStep['step']]>([
    ['save', true, null, 'wait'],
    ['save', true, { id: 'other', artifacts: [] }, 'drop'],
    ['save', true, { id: 't', artifacts: [] }, 'drop'],
    ['save', true, { id: 't', artifacts: [{ id: 'a', saved: true }] }, 'done'],
    ['save', false, { id: 't', artifacts: [{ id: 'a', saved: false }] }, 'dialog'],
    ['publish', false, { id: 't', artifacts: [{ id: 'a', saved: false }] }, 'dialog'],
    ['share', true, { id: 't', artifacts: [{ id: 'a', saved: true }] }, 'share'],
  ])('to %s (saved: %s) in %j is "%s"', (then, _saved, open, step) => {
    // biome-ignore lint/suspicious/noThenProperty: as above.
    const next = carryOnStep({ then: then as 'save', threadId: 't', artifactId: 'a' }, { open });
    expect(next.step).toBe(step);
    // Holds because the only publish row has an unsaved artifact. A saved one would give the step
    // "publish", which has no "after".
    if (then === 'publish') expect(next).toMatchObject({ after: 'publish' });
  });
});

// Only the settings go: "ws=a" and "#notes" survive. "#settingsx" isn't a settings fragment, since
// a slash or the end must follow the word.
test.each([
  ['/app?settings=1&ws=a#settings/profile', '/app?ws=a'],
  ['/app?wsSettings=general#notes', '/app#notes'],
  ['/app#Workspace-Settings', '/app'],
  ['/app#settingsx', null],
  ['/app#notes', null],
])('signed out at %s, somebody is at %s', (address, after) => {
  expect(addressAfterLogout(new URL(address, SITE))).toBe(after);
});

// The dotted paths show why the check runs on the parsed address: "/app/../api/v1/auth/logout"
// becomes "/api/v1/auth/logout" only then. Backslashes are refused before parsing, even in a path
// of this site.
test.each([
  ['/app/space/page?a=1#b', '/app/space/page?a=1#b'],
  ['//evil.test/', '/app'],
  ['/\\evil.test/', '/app'],
  ['/\t/evil.test/', '/app'],
  ['/.//evil.test/', '/app'],
  ['/app/..//evil.test/', '/app'],
  ['/app\\page', '/app'],
  ['/api/v1/auth/logout', '/app'],
  ['/app/../api/v1/auth/logout', '/app'],
  ['https://evil.test/', '/app'],
  [undefined, '/app'],
])('a sign-in that asks for %j goes on at %s', (next, path) => {
  expect(sameSitePath(next)).toBe(path);
});

const RETURN = `${SITE}/auth/native/return`;

// A code wins over an error beside it, and a return with neither is a bad callback.
test.each([
  ['lumivex://auth?code=c', RETURN, 'c'],
  ['lumivex://other?code=c', RETURN, 'bad_callback'],
  [`${RETURN}?code=c&error=x`, RETURN, 'c'],
  ['https://evil.test/auth/native/return?code=c', RETURN, 'bad_callback'],
  ['https://evil.test/auth/native/return?code=c', undefined, 'c'],
  [`${RETURN}?error=no_session`, RETURN, 'no_session'],
  [RETURN, RETURN, 'bad_callback'],
  ['nonsense', RETURN, 'bad_callback'],
])('%s, expected at %s, reads as %s', (address, expected, word) => {
  // The result has a single key, "code" or "error"; taking its values lets one column cover both.
  expect(Object.values(readNativeCallback(address, expected))).toEqual([word]);
});

test('a provider sign-in proves with its own secret that the code is its own', async () => {
  const sent: { url: string; body: Record<string, string> }[] = [];
  // Records the requests in order, which the destructuring below relies on: the ticket first, then
  // the redeeming.
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    sent.push({ url, body: JSON.parse(body) });
    return Response.json(url.endsWith('/ticket') ? { ticket: 'a b', returnUrl: RETURN } : { token: 't1' });
  });
  const opened: string[] = [];
  const via = {
    apiBase: 'https://api.test/api/v1',
    run: async ({ url }: { url: string }) => {
      opened.push(url);
      return { callbackUrl: 'lumivex://auth?code=c1' };
    },
  };
  expect(await nativeOAuthSignIn('google', { terms: true, attemptQuery: 'flow=1', via })).toEqual({
    token: 't1',
  });
  // The space in the ticket is escaped, and the empty campaign part is dropped without leaving a
  // second "&".
  expect(opened).toEqual(['https://api.test/api/v1/auth/oauth/google/native-start?ticket=a%20b&flow=1']);
  const [ticket, redeem] = sent;
  const { verifier, code } = redeem!.body;
  // Works out the challenge again from the verifier sent last; it must equal the one sent with the
  // ticket, as unpadded base64url.
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier));
  expect(code).toBe('c1');
  expect(ticket!.body).toMatchObject({ provider: 'google', terms: true });
  expect(ticket!.body.challenge).toBe(Buffer.from(digest).toString('base64url'));

  // The runner is read at each call, so replacing it here is enough. The callback's error word
  // becomes the whole message.
  via.run = async () => ({ callbackUrl: 'lumivex://auth?error=not_configured' });
  await expect(nativeOAuthSignIn('google', { via })).rejects.toThrow(/^not_configured$/);
});

// Ids of 8 and 40 characters pass, 7 and 41 don't. Surface and mode stay valid throughout, so only
// the id or the entry can cause a refusal.
test.each([
  ['abcdefgh', 'login_page', true],
  ['a'.repeat(40), 'app_gate', true],
  ['abcdefg', 'login_page', false],
  ['a'.repeat(41), 'login_page', false],
  ['abcd.efgh', 'login_page', false],
  ['abcdefgh', 'elsewhere', false],
])('an attempt %s by "%s" from another browser counts: %s', (id, entry, counts) => {
  const query = new URLSearchParams({
    flowAttempt: id,
    flowEntry: entry,
    flowSurface: 'page',
    flowMode: 'signin',
  });
  expect(attemptInQuery(query) !== null).toBe(counts);
});
