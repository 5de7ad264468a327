/*
 * Draws the web and the phone version rows in a real browser against a made-up health answer.
 * `serve` replaces `fetch`, so the reading, the noted build and the row all run as they do in the
 * app. The noted build lives in its module and outlasts an unmount, which the first test builds
 * on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Health } from '#shared/service/health.ts';
import { translate } from '../../../core/words/translate.ts';
import { PhoneVersionRow, WebVersionRow } from './version-row.tsx';

const t = (key: string, given?: object) => translate('en', key, { ...given });
afterEach(() => vi.unstubAllGlobals());

/**
 * Makes a new Response for each call, since a body can be read only once.
 */
const serve = (health: object) => vi.stubGlobal('fetch', async () => new Response(JSON.stringify(health)));

test('a page offers to reload only when the service has another build than the one it began with', async () => {
  serve({ version: 'aaaaaaaaaa' });
  const first = await render(<WebVersionRow t={t} />);
  await expect.element(page.getByText('Version aaaaaaa')).toBeVisible();
  await expect.element(page.getByTestId('version-reload')).not.toBeInTheDocument();
  // The next row must mount anew, because a mounted one reads again only after ten minutes.
  await first.unmount();
  serve({ version: 'bbbbbbbbbb' });
  await render(<WebVersionRow t={t} />);
  await expect.element(page.getByTestId('version-reload')).toBeVisible();
  // The title keeps the build that was served first, though the service now names the other.
  await expect.element(page.getByText('Version aaaaaaa')).toBeVisible();
});

test('a phone is told of its own store’s program, and of none when the service names only one of them', async () => {
  const release = (latest: string) => ({ latest, storeUrl: '/store' });
  const phones: Health['tiravel']['phones'] = { ios: release('2.0'), android: release('9.0') };
  serve({ tiravel: { phones } });
  // `as const` makes `caps` read-only, so each render passes a fresh array. The empty `build`
  // picks the title without a build.
  const info = { protocol: 1, shell: '1.9', build: '', platform: 'ios', caps: [] } as const;
  const shown = await render(<PhoneVersionRow t={t} info={{ ...info, caps: [] }} />);
  await expect.element(page.getByText('Version 2.0 is in the App Store.')).toBeVisible();
  await shown.unmount();
  // With android missing, `readHealth` gives null for both phones, so even the newer ios program
  // isn't offered.
  serve({ tiravel: { phones: { ios: phones.ios } } });
  await render(<PhoneVersionRow t={t} info={{ ...info, caps: [] }} />);
  await expect.element(page.getByText('Version 1.9')).toBeVisible();
  await expect.element(page.getByTestId('version-store')).not.toBeInTheDocument();
});
