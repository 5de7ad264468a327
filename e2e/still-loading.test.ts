// What happens in the first moments of a window, before all of it has loaded, is not missed.
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { documentFrame } from './program.ts';
import { startSampleService } from './sample-service.ts';

/** Keeps a part of the app on its way until the function that it answers is called. */
async function holdBack(page: Page, part: RegExp): Promise<() => void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  await page.route(part, async (route) => {
    await promise;
    await route.continue();
  });
  return resolve;
}

test('a window follows what others have done to its page before its line to the service stood', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  const ada = await service.open('ada', '/app/harbour');
  const ben = await service.open('ben', '/app/harbour');
  const send = (method: string, route: string, sent?: object) =>
    ada.evaluate(
      async ([method, route, body]) => {
        const headers = { 'Content-Type': 'application/json' };
        const { ok } = await fetch(`/api/v1${route}`, { method: method!, headers, ...(body && { body }) });
        if (!ok) throw new Error(`${method} ${route} failed`);
      },
      [method, route, sent && JSON.stringify(sent)],
    );
  const openEarly = async (address: string, happens: () => Promise<void>) => {
    const release = await holdBack(ben, /assets\/sync-client/);
    await ben.goto(service.appOrigin + address);
    await documentFrame(ben);
    await happens();
    release();
  };
  const fair = '/app/harbour/Spring%20fair';

  await openEarly(`${fair}/Plan/index.html`, () =>
    send('POST', '/items/rename', { path: 'harbour/Spring fair/Plan', newName: 'Journey' }),
  );
  await ben.waitForURL(/Spring%20fair\/Journey/);

  await openEarly(`${fair}/Report/index.html`, () =>
    send('DELETE', `/items/${encodeURIComponent('harbour/Spring fair/Report')}`),
  );
  await ben.locator('[data-testid="open-problem"][data-kind="notfound"]').waitFor();

  await openEarly(`${fair}/Journey/index.html`, () =>
    send('PATCH', '/workspaces/ws-harbour', { slug: 'quay' }),
  );
  await ben.waitForURL(/app\/quay\//);

  await openEarly('/app/quay/Spring%20fair/Journey/index.html', () =>
    send('PATCH', '/workspaces/ws-harbour/members/ben', { role: 'VIEWER' }),
  );
  await ben.locator('iframe[src*="mode=preview"]').waitFor();
  expect(await ben.getByText('Saving…').count()).toBe(0);
}, 120_000);
