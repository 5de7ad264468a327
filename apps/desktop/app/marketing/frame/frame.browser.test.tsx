/*
 * Checks the frame of the public pages: who the visitor is, what the header offers them, how
 * titles and passages appear, and how a film is named. The visitor tests replace `fetch` by a
 * small service and then read the shared session and token. The header tests also install a site
 * host, whose set of pages decides which links exist. Since session, token and storage are shared
 * by the whole file, they are set back before each test.
 */
import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { KNOWN_ACCOUNT_KEY } from '../../core/account/prior-session.ts';
import { getAuthToken, loggedOutInThisTab, setAuthToken } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { filmEmbedUrl, formatFilmLength } from './film-pieces.ts';
import { topbarEventFromTestId } from './header-events.ts';
import { MarketingShell } from './marketing-shell.tsx';
import { RiseTitle, useReveal } from './reveal.tsx';
import { installSiteHost } from './site-host.ts';
import { probeVisitor, visitorOf } from './visitor.ts';

/**
 * Without `isGuest` this is an account; the guest cases add the flag.
 */
const ada = { id: 'ada', displayName: 'Ada', email: 'ada@a.test' };
const asked: string[] = [];

// The session goes back to unchecked, not just to no user: a checked one would say that the
// visitor has already been looked up. `asked` is emptied in place because the stubbed `fetch`
// keeps pushing to this same array.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  setAuthToken(null);
  asked.length = 0;
  session.set({ user: null, authChecked: false });
});
// Gives back the real `fetch`, which `service` replaces.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * Stands in for the service. A number is the status of a failed answer, an object is the user that
 * is sent.
 */
function service(me: object | number): void {
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(new URL(address, location.href).pathname);
    if (address.endsWith('/workspaces')) return Response.json([{ kind: 'PERSONAL', slug: 'ada-l' }]);
    return typeof me === 'number' ? new Response('', { status: me }) : Response.json(me);
  });
}

// The suffix `-mobile` doesn't change what is counted, and a capital letter makes an id unknown.
// `constructor` is there because a plain object used as a table would find an inherited member
// under that name.
test.each([
  ['feed-nav-products-mobile', { item: 'products', action: 'open' }],
  ['feed-guest-signup', { item: 'signup', action: 'click' }],
  ['feed-nav-support-contact', { item: 'support', action: 'click', target: 'contact' }],
  ['feed-nav-product-chat', { item: 'products', action: 'click', target: 'chat' }],
  ['feed-nav-for-teaching-mobile', { item: 'products', action: 'click', target: 'for-teaching' }],
  ['feed-nav-product-Chat', null],
  ['constructor', null],
  [undefined, null],
])('a press on %s counts as %o', (testId, event) => expect(topbarEventFromTestId(testId)).toEqual(event));

// A 401 ends the token, but a 500 keeps it: a failing service says nothing about whether the
// session still holds. A guest on a device that knows an account is treated as anonymous and loses
// the guest's token.
test.each([
  ['an account', ada, 'authed', 'kept', false],
  ['a guest', { ...ada, isGuest: true }, 'guest', 'kept', false],
  ['a guest on a device that knows an account', { ...ada, isGuest: true }, 'anonymous', null, true],
  ['a session that has ended', 401, 'anonymous', null, false],
  ['a service that fails', 500, 'anonymous', 'kept', false],
])('%s: who is there, and what becomes of the token', async (_who, me, kind, token, knowsAccount) => {
  service(me);
  setAuthToken('kept');
  // Set before the probe, which has to find the mark when the guest's answer comes.
  if (knowsAccount) localStorage.setItem(KNOWN_ACCOUNT_KEY, '1');
  await probeVisitor();
  expect([visitorOf(session.get().user).kind, getAuthToken()]).toEqual([kind, token]);
});

// The first 401 marks the tab as logged out, and the second probe then sends no request: one path
// in `asked`, not two.
test('a tab whose visitor nobody knows asks once', async () => {
  service(401);
  await probeVisitor();
  await probeVisitor();
  expect([asked.length, loggedOutInThisTab()]).toEqual([1, true]);
});

test('the header leads only to pages that open here, and to the person’s own place', async () => {
  service(ada);
  const signOut = vi.fn(async () => {});
  // With these two pages the support menu has an entry while the company menu has none, so that
  // one must be missing.
  installSiteHost({ pages: new Set(['tutorials', 'privacy']), signOut, async takeAccount() {} });
  await page.viewport(1200, 700);
  await render(
    <I18nProvider>
      <MarketingShell testId="a-page">Words</MarketingShell>
    </I18nProvider>,
  );
  await expect.element(page.getByTestId('feed-open-editor')).toBeVisible();
  expect(page.getByTestId('feed-nav-company').query()).toBeNull();
  await page.getByTestId('feed-nav-support').click();
  const links = [...document.querySelectorAll('.mk-panel a, footer a')].map((link) =>
    link.getAttribute('href'),
  );
  // `/tutorials` comes twice, from the open panel and from the footer; `/privacy` is in the footer
  // alone.
  expect(links).toEqual(['/tutorials', '/tutorials', '/privacy']);

  await userEvent.keyboard('{Escape}');
  // Escape has to hand the focus back to the button that opened the menu, or a keyboard user would
  // lose their place.
  expect(document.activeElement?.getAttribute('data-testid')).toBe('feed-nav-support');
  await page.getByTestId('feed-header-user').click();
  await expect.element(page.getByText('@ada-l')).toBeVisible();
  // Ends the movements at once, since axe would measure the contrast of half-faded text.
  for (const animation of document.getAnimations()) animation.finish();
  expect((await axe.run(document.querySelector('.mk')!)).violations).toEqual([]);
  await page.getByTestId('feed-sign-out').click();
  expect(signOut).toHaveBeenCalledOnce();
});

// At a width of 360 the drawer takes over from the menus. The guest's sign-up is pressed there,
// which also shows that the dialog appears from the drawer.
test('a narrow header has everything in its drawer, and a guest’s way to an account', async () => {
  service({ ...ada, isGuest: true });
  installSiteHost({ pages: new Set(['demos', 'support']), async signOut() {}, async takeAccount() {} });
  await page.viewport(360, 700);
  await render(
    <I18nProvider>
      <MarketingShell>Words</MarketingShell>
    </I18nProvider>,
  );
  await expect.element(page.getByTestId('feed-open-editor')).toBeVisible();
  // A scroll width equal to the window's means that nothing in the header sticks out sideways.
  expect(document.querySelector('.mk-header')!.scrollWidth).toBe(360);
  await page.getByTestId('feed-nav-hamburger').click();
  await expect.element(page.getByTestId('feed-nav-for-events-mobile')).toBeVisible();
  // Colours are measured once it has come.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  expect((await axe.run(document.querySelector('.mk')!)).violations).toEqual([]);
  // The dialog's code is loaded on demand, so the next line has to wait for it rather than look
  // once.
  await page.getByTestId('feed-guest-signup-mobile').click();
  await expect.element(page.getByTestId('sign-up')).toBeVisible();
});

test('a title’s words rise one after the other, the last ones together', async () => {
  // Joined by two spaces on purpose: the title is split into words and shows one space between
  // them.
  const text = Array.from({ length: 20 }, (_, place) => `w${place}`).join('  ');
  const { container } = await render(<RiseTitle text={text} as="h2" />);
  expect(container.querySelector('h2.mk-display')!.textContent).toBe(text.replaceAll('  ', ' '));
  const order = [...container.querySelectorAll<HTMLElement>('.mk-wi')].map((word) =>
    Number(word.style.getPropertyValue('--mk-w')),
  );
  // The places run from 0 to 19, but the delay's number stops at 14. So words 14 to 19 share it,
  // and a long title doesn't take ever longer to appear.
  expect(order.slice(12)).toEqual([12, 13, 14, 14, 14, 14, 14, 14]);
});

/**
 * The tall gap pushes the second passage out of the window. `more` does nothing but change the
 * hook's dependency, which makes it look at the passages again.
 */
function Revealed({ more }: { more: boolean }) {
  const root = useReveal([more]);
  return (
    <div ref={root}>
      <p className="mk-reveal">Near</p>
      <div style={{ height: 3000 }} />
      <p className="mk-reveal">Far</p>
      <div style={{ height: 300 }} />
    </div>
  );
}

test('what is near shows at once, what is far once it is scrolled to; nothing shown hides again', async () => {
  const { container, rerender } = await render(<Revealed more={false} />);
  const states = () =>
    [...container.querySelectorAll<HTMLElement>('.mk-reveal')].map(({ dataset }) => dataset.mkIn);
  await vi.waitFor(() => expect(states()).toEqual(['1', '0']));
  // The second look must leave the near passage shown and the far one hidden.
  await rerender(<Revealed more />);
  expect(states()).toEqual(['1', '0']);
  // Bringing it into view is what should turn its state from 0 to 1, with no further render.
  container.querySelectorAll('.mk-reveal')[1]!.scrollIntoView();
  await vi.waitFor(() => expect(states()).toEqual(['1', '1']));
});

// Eleven letters, digits, hyphens and underscores pass as an id, and one leading slash as a path
// of this site. Two slashes would lead to another host, so they are refused, as is a full address.
test.each([
  ['dQ-w4_w9WgX', 'https://www.youtube-nocookie.com/embed/dQ-w4_w9WgX?autoplay=1&rel=0&playsinline=1'],
  ['/showcase/film/index.html', '/showcase/film/index.html'],
  ['//elsewhere.test/film', null],
  ['https://elsewhere.test', null],
])('a cut named %s plays at %s', (cut, address) => expect(filmEmbedUrl(cut)).toBe(address));

test('a film says how long it is', () => {
  // 9 shows the padded seconds, 64 the carry into minutes, and 600.4 is rounded to 600 before it
  // is divided.
  expect([9, 64, 600.4].map(formatFilmLength)).toEqual(['0:09', '1:04', '10:00']);
});
