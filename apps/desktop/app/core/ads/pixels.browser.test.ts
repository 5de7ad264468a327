/*
 * Runs the pixel loader and the Google tag against a real document, where inserted scripts do
 * execute. The first test follows one scope from the consent policy through the person's answers
 * to the injected snippet; the second looks at the script element and the calls queued in
 * dataLayer.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { recordConsent } from '../consent/cookies.ts';
import { loadGoogleTag } from './google-tag.ts';
import { armSitePixels } from './pixels.ts';

afterEach(() => vi.unstubAllGlobals());

it('pixels come once, when the person has allowed them, and their scripts run', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    if (address.includes('consent-policy')) return Response.json({ requiresConsent: true });
    // The script counts its runs, and the meta element after it shows that the snippet has been
    // put in.
    const html =
      '<script data-x="1">window.pixelRuns = (window.pixelRuns ?? 0) + 1</script><meta name="pixel">';
    return Response.json({ snippets: [{ html }], conversions: {} });
  });
  const disarm = armSitePixels();
  await vi.waitFor(() => expect(asked).toEqual(['/api/v1/consent-policy']));
  // This answer loads nothing; the first 'all' fetches the pixels, and the second finds the scope
  // already in loaded.
  recordConsent('necessary');
  recordConsent('all');
  recordConsent('all');
  await vi.waitFor(() => expect(document.querySelector('meta[name=pixel]')).toBeTruthy());
  disarm();
  expect(asked).toEqual(['/api/v1/consent-policy', '/api/v1/pixels?scope=site']);
  expect(window).toHaveProperty('pixelRuns', 1);
});

it('the Google tag is told first what it may keep, and stays away from the desktop program', () => {
  const tags = () => document.querySelectorAll<HTMLScriptElement>('script[src*="gtag/js"]');
  for (const address of ['lxlocal://app/', 'file:///x.html', 'http://app.lxlocal.localhost:1/']) {
    loadGoogleTag('AW-1', new URL(address));
  }
  loadGoogleTag('', new URL('https://app.lumivex.test/'));
  // loadGoogleTag returned before it defined window.gtag.
  expect([tags().length, window.gtag]).toEqual([0, undefined]);

  loadGoogleTag('AW-1&x', new URL('https://app.lumivex.test/'));
  expect(tags()[0]!.src).toMatch(/\/gtag\/js\?id=AW-1%26x$/);
  // Each entry is an arguments object, spread here into an array for comparing.
  const calls = (window.dataLayer as IArguments[]).map((call) => [...call]);
  expect(calls[0]!.slice(0, 2)).toEqual(['consent', 'default']);
  expect(calls.at(-1)).toEqual(['config', 'AW-1&x']);
});
