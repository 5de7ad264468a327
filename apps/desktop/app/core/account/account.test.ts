/*
 * Checks how a person is moved out of another app's browser, and how renamed workspaces are found
 * and announced. The first tests only work on user agents and addresses; the later ones stub
 * `window`, and for the handoff also `location` and `fetch`, so that links and events land in
 * arrays. Those stubs are taken back within the test that set them.
 */
import { expect, test, vi } from 'vitest';
import { announceSlugRenames, slugRenamesBetween } from './announcements.ts';
import { continueInBrowser, detectInAppBrowser, handoffBrowserFor, handoffLink } from './browser-handoff.ts';

/**
 * The system version matters because Safari is only offered from 17 on: 17_4 passes, 16_7 gives
 * null.
 */
const iphone = (more: string, ios = '17_4') =>
  `Mozilla/5.0 (iPhone; CPU iPhone OS ${ios} like Mac OS X) AppleWebKit/605.1.15 ${more}`;
/**
 * `more` lands inside the parentheses, where an Android web view carries its `wv` mark.
 */
const android = (more: string) => `Mozilla/5.0 (Linux; Android 14; Pixel 8${more}) AppleWebKit/537.36`;

// The LumivexApp row names Instagram too, but our own program is recognised first. A nameless
// 'webview' is detected, yet it is in neither list of apps that can be left, so its browser is
// null.
test.each([
  [iphone('Mobile Instagram 300'), 'instagram', 'safari'],
  [iphone('Mobile Instagram 300', '16_7'), 'instagram', null],
  [iphone('Mobile Instagram LumivexApp/2.0'), null, null],
  [iphone('Version/17 Safari/604'), null, null],
  [iphone('Mobile/15E148'), 'webview', null],
  [android('; wv)'), 'webview', null],
  [`${android(')')} FB_IAB/FB4A`, 'facebook', 'chrome'],
  ['Mozilla/5.0 (X11; Linux) Chrome/120', null, null],
])('%s is the browser of %s and hands over to %s', (userAgent, app, browser) => {
  expect(detectInAppBrowser(userAgent).app).toBe(app);
  expect(handoffBrowserFor(userAgent)).toBe(browser);
});

test('a page that was opened from the home screen is no stranger', () => {
  expect(detectInAppBrowser(iphone('Mobile/15E148'), true).app).toBeNull();
});

test('the links that open another browser', () => {
  // The Safari link drops `#c`; the Chrome link keeps it only inside the encoded fallback address.
  const address = 'https://lumivex.test/a?b=1#c';
  expect(handoffLink('safari', address)).toBe('x-safari-https://lumivex.test/a?b=1');
  expect(handoffLink('chrome', address)).toBe(
    'intent://lumivex.test/a?b=1#Intent;scheme=https;package=com.android.chrome;' +
      `S.browser_fallback_url=${encodeURIComponent(address)};end`,
  );
});

test('a guest takes a code along, everybody else only their place', async () => {
  const links: string[] = [];
  vi.stubGlobal('location', new URL('https://lumivex.test'));
  vi.stubGlobal('window', {
    dispatchEvent: () => true,
    // With this sink the link is handed over at once and the result is 'left', without the wait
    // for the page to lose focus.
    __LX_HANDOFF_SINK__: (link: string) => links.push(link),
  });
  const ask = vi.fn(async () => Response.json({ code: 'h1' }));
  vi.stubGlobal('fetch', ask);
  const request = { browser: 'safari', apiBase: '/api/v1', next: '/app/a' } as const;
  expect(await continueInBrowser({ ...request, isGuest: false })).toBe('left');
  expect(ask).not.toHaveBeenCalled();
  expect(await continueInBrowser({ ...request, isGuest: true, authToken: 't', terms: true })).toBe('left');
  expect(links).toEqual([
    'x-safari-https://lumivex.test/continue?next=%2Fapp%2Fa',
    'x-safari-https://lumivex.test/continue?h=h1&next=%2Fapp%2Fa&terms=1',
  ]);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Without a code a guest gets 'failed' before any link is built, so their work isn't left
  // behind.
  ask.mockResolvedValue(new Response(null, { status: 500 }));
  expect(await continueInBrowser({ ...request, isGuest: true })).toBe('failed');
  vi.unstubAllGlobals();
});

test('only real renames are announced', () => {
  const heard: unknown[] = [];
  vi.stubGlobal('window', { dispatchEvent: ({ type, detail }: CustomEvent) => heard.push([type, detail]) });
  announceSlugRenames('no list');
  // Equal slugs and a missing `newSlug` are both dropped, and an empty rest sends neither event.
  announceSlugRenames([{ oldSlug: 'a', newSlug: 'a' }, { oldSlug: 'a' }]);
  expect(heard).toEqual([]);
  const rename = { oldSlug: 'a', newSlug: 'b' };
  // The null entry is dropped while the real rename goes out, followed by the auth event, whose
  // detail is null.
  announceSlugRenames([rename, null]);
  expect(heard).toEqual([
    ['lx:slug-renamed', [rename]],
    ['veskarune:auth-changed', null],
  ]);
  vi.unstubAllGlobals();
  // Workspaces are matched by id: '1' went from 'a' to 'b', '2' has no fresh entry, and 'x' has no
  // id to match by.
  const known = [{ id: '1', slug: 'a' }, { id: '2', slug: 'gone' }, { slug: 'x' }];
  expect(slugRenamesBetween(known, [{ id: '1', slug: 'b' }, { slug: 'y' }])).toEqual([rename]);
});
