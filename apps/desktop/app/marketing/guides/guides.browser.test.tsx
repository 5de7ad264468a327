/*
 * Renders the whole guides page in a real browser and follows one visitor through it: nothing is
 * fetched at first, a click on a guide asks for its explainer, and the focus moves along. A
 * stubbed fetch records the paths, so no explainer has to exist. The last part changes the shared
 * branding while the page stands, and expects the link to the channel to appear.
 */
import axe from 'axe-core';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { branding, setBranding } from '../../core/account/branding.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { GuidesPage } from './guides-page.tsx';

test('a guide is fetched once somebody wants to see it, and keeps the keyboard; more films need a channel', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(new URL(address, location.href).pathname);
    // The 404 is enough, since only the paths asked for and the focus are checked.
    return new Response(null, { status: 404 });
  });
  await render(
    <I18nProvider>
      <GuidesPage />
    </I18nProvider>,
  );
  expect(asked.filter((path) => path.includes('showcase'))).toEqual([]);
  // Axe judges the colours as they are at that moment, so a title still fading in could fail. An
  // endless animation would keep this line waiting.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  expect((await axe.run(document.querySelector('.mk-page')!)).violations).toEqual([]);
  await page.getByRole('button', { name: 'Play “Numbers that add up”' }).click();
  await expect.poll(() => asked).toContain('/showcase/guide-sheets/explainer.json');
  await expect.poll(() => document.activeElement?.getAttribute('aria-label')).toBe('Numbers that add up');

  expect(page.getByText('More films').query()).toBeNull();
  const film = { wide: '/film', tall: '/film', seconds: 60, channel: '@lumivex' };
  // Only the film changes; the rest of the branding is spread back in. There is no second render
  // call, so the mounted page has to notice by itself.
  setBranding({ ...branding(), film });
  const more = () => document.querySelector<HTMLAnchorElement>('.gu-more a[target="_blank"]')?.href;
  await expect.poll(more).toBe('https://www.youtube.com/@lumivex');
  vi.unstubAllGlobals();
});
