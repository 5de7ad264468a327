import axe from 'axe-core';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { openCookieChoices } from '../../core/consent/cookie-choices.ts';
import type { ConsentRegion } from '../../core/consent/region.ts';
import { CookieConsent, isConsentFreeSurface } from './cookie-consent.tsx';
import { watchTyping } from './typing-watch.ts';

const place = vi.hoisted(() => ({ region: null as ConsentRegion | null }));
vi.mock('../../core/consent/region.ts', async (original) => ({
  ...(await original<object>()),
  resolveConsentRegion: async () => place.region,
  settledRegion: () => place.region,
  useConsentRegion: () => place.region,
}));

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const banner = () => document.querySelector('.lx-consent');
const kept = () => JSON.parse(localStorage.getItem('lx_cookie_consent') ?? '{}').choice;

test.each([
  ['nobody knows yet where the visitor is', null],
  ['no answer is needed', { country: null, requiresConsent: false }],
  ['the browser has answered', { country: null, requiresConsent: true, gpc: true }],
])('while %s, it comes only when it is opened; Escape closes it without an answer', async (_why, region) => {
  place.region = region;
  await render(<CookieConsent />);
  expect(banner()).toBeNull();
  openCookieChoices();
  await expect.poll(() => banner() && document.activeElement === banner()).toBe(true);
  await userEvent.keyboard('{Escape}');
  await expect.poll(banner).toBeNull();
  expect(kept()).toBeUndefined();
});

test('it asks where it has to, sinks after an answer, and comes again when it is wanted', async () => {
  place.region = { country: null, requiresConsent: true };
  const { rerender } = await render(<CookieConsent />);
  const answer = page.getByTestId('cookies-necessary');
  await expect.element(answer).toBeVisible();
  expect(document.activeElement).toBe(document.body);
  await expect
    .poll(() => document.documentElement.style.getPropertyValue('--lx-consent-inset'))
    .toMatch(/^[1-9]\d+px$/);
  await Promise.all(
    banner()!
      .getAnimations({ subtree: true })
      .map(({ finished }) => finished),
  );
  expect((await axe.run(banner()!)).violations).toEqual([]);
  const sinks = new Promise<void>((seen) =>
    new MutationObserver(() => seen()).observe(banner()!, { attributeFilter: ['data-leaving'] }),
  );
  await answer.click();
  await sinks;
  await expect.poll(banner).toBeNull();
  expect(kept()).toBe('necessary');
  expect(document.documentElement.hasAttribute('data-consent-banner')).toBe(false);

  openCookieChoices();
  await expect.poll(() => banner() && document.activeElement === banner()).toBe(true);
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}');
  await expect.poll(kept).toBe('all');
  await rerender(<CookieConsent key="anew" />);
  await expect.poll(banner).toBeNull();
});

test('an answer that can’t be kept closes it, too', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await render(<CookieConsent />);
  openCookieChoices();
  const answer = page.getByTestId('cookies-all');
  await expect.element(answer).toBeVisible();
  const keep = vi.spyOn(Date, 'now').mockImplementationOnce(() => {
    throw new Error('refused');
  });
  (answer.element() as HTMLElement).click();
  keep.mockRestore();
  await expect.poll(banner).toBeNull();
});

test('staff’s console is free of it', () => {
  const paths = ['/internal/kelvora', '/internal/kelvora/a', '/internal/kelvoran', '/'];
  expect(paths.map(isConsentFreeSurface)).toEqual([true, true, false, false]);
});

test.each([
  ['a phone', true],
  ['a computer', false],
])('on %s, a field that was pressed means typing', async (_device, isCoarse) => {
  const { matchMedia } = window;
  vi.stubGlobal('matchMedia', (query: string) =>
    query.includes('coarse') ? { matches: isCoarse } : matchMedia(query),
  );
  const { container } = await render(
    <>
      <input />
      <textarea />
      <button type="button">Go</button>
    </>,
  );
  const [input, area, button] = container.querySelectorAll<HTMLElement>('input, textarea, button');
  const told: boolean[] = [];
  const stop = watchTyping((isTyping) => told.push(isTyping));
  const pause = () => new Promise((resolve) => setTimeout(resolve, 10));
  input!.focus();
  await pause();
  expect(told).toEqual([]);
  input!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await pause();
  area!.focus();
  await pause();
  expect(told).toEqual(isCoarse ? [true] : []);
  button!.focus();
  await pause();
  expect(told).toEqual(isCoarse ? [true, false] : []);
  stop();
});
