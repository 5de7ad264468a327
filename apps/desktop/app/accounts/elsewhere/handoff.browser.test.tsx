import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clearAuthToken } from '../../core/session/auth-token.ts';
import { ContinueInBrowser } from './continue-in-browser.tsx';
import { HandoffOffer, handoffEnabled } from './handoff-offer.tsx';

const PHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_2 like Mac OS X) AppleWebKit/605 Instagram 300';
let root: Root;
let config: () => Response;
const fetched = vi.fn(async (_address: string) => config());
const attempt = { step: vi.fn(), handOff: vi.fn(), current: () => undefined };

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('fetch', fetched);
  const place = document.createElement('div');
  document.body.append(place);
  root = createRoot(place);
});
afterEach(() => {
  flushSync(() => root.unmount());
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  window.__LX_HANDOFF_SINK__ = undefined;
});
const show = (userAgent: string) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent);
  flushSync(() => root.render(<HandoffOffer attempt={attempt} next="/signup" terms />));
};

test('a browser in its own right, and a phone that can’t open another, are asked nothing', () => {
  show('Mozilla/5.0 (X11; Linux x86_64) Chrome/130 Safari/537');
  show(PHONE.replace('17_2', '16_1'));
  expect(fetched).not.toHaveBeenCalled();
});

test('a question without an answer is asked again; then the other browser is offered and opened', async () => {
  config = () => {
    throw new Error('offline');
  };
  expect(await handoffEnabled('/api')).toBe(false);
  config = () => Response.json({ enabled: true });
  const links: string[] = [];
  window.__LX_HANDOFF_SINK__ = (link) => void links.push(link);
  show(PHONE);
  const offer = () => document.querySelector('[data-testid="continue-in-browser"]')!;
  await expect.poll(offer).toBeTruthy();
  expect(offer().textContent).toBe('Continue in Safari');
  await userEvent.click(offer());
  await vi.waitFor(() => expect(attempt.handOff).toHaveBeenCalled());
  expect(links[0]).toMatch(/^x-safari-https:\/\/.*\/continue\?next=%2Fsignup&terms=1$/);
  config = () => Response.json({}, { status: 500 });
  expect(await handoffEnabled('/api')).toBe(true);
});

test('whoever is known to the other browser goes on where the guest’s pages are now', async () => {
  const before = location.href;
  history.replaceState(null, '', '?h=code&next=/app/guest-1/Jam');
  const renames = [{ oldSlug: 'guest-1/Jam', newSlug: 'mia/Jam' }];
  config = () => Response.json({ asks: true, name: 'Mia' });
  const onMoved = vi.fn(() => `${location.pathname}${location.search}#moved`);
  flushSync(() => root.render(<ContinueInBrowser onMoved={onMoved} />));
  await expect.poll(() => document.body.textContent).toContain('signed in here as Mia');
  config = () => Response.json({ token: 't', guest: 'guest1', adopted: { renames } });
  const yes = [...document.querySelectorAll('button')].find((one) => one.textContent!.startsWith('Yes'))!;
  // The second click of a double click on another site.
  yes.click();
  expect(fetched).toHaveBeenCalledOnce();
  await userEvent.click(yes);
  await expect.poll(() => location.hash).toBe('#moved');
  expect(onMoved).toHaveBeenCalledWith({ guest: 'guest1', renames }, '/app/guest-1/Jam');
  history.replaceState(null, '', before);
  clearAuthToken();
});
