// What happens in the first moments of a window, before all of it has loaded, is not missed.
import { spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { ROOT } from '../scripts/folders.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/** Opens an address, and keeps a part of the app on its way until the function that it answers is called. */
async function openWithout(part: RegExp, page: Page, address: string): Promise<() => void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  await page.route(part, async (route) => {
    await promise;
    await route.continue();
  });
  // The rest of the window waits for that part.
  await page.goto(new URL(address, page.url()).href, { waitUntil: 'commit' });
  return resolve;
}

test('a window follows what others have done to its page before its line to the service stood', async () => {
  const service = await startSampleService();
  // Registered straight after the start, so the service ends even if a later step fails.
  onTestFinished(() => service.end());
  const ada = await service.open('ada', '/app/harbour');
  const ben = await service.open('ben', '/app/harbour');
  // Sends a change from within Ada's page, and so with her session. A refusal is thrown, or the
  // test would go on to wait for the effect of something that hadn't happened.
  const send = (method: string, route: string, sent?: object) =>
    ada.evaluate(
      async ([method, route, body]) => {
        const headers = { 'Content-Type': 'application/json' };
        const { ok } = await fetch(`/api/v1${route}`, { method: method!, headers, ...(body && { body }) });
        if (!ok) throw new Error(`${method} ${route} failed`);
      },
      [method, route, sent && JSON.stringify(sent)],
    );
  // The order is the point: the old state of the page is on Ben's screen, the change happens, and
  // only then may the held code load. Released sooner, the window could hear of the change over
  // its open line, and catching up wouldn't be tested.
  const openEarly = async (address: string, happens: () => Promise<void>) => {
    const release = await openWithout(/assets\/sync-client/, ben, address);
    await documentFrame(ben);
    await happens();
    release();
  };
  const fair = '/app/harbour/Spring%20fair';

  // Each step leaves its mark for the next ones: Plan is called Journey from here on, and harbour
  // becomes quay after the third.
  await openEarly(`${fair}/Plan/index.html`, () =>
    send('POST', '/items/rename', { path: 'harbour/Spring fair/Plan', newName: 'Journey' }),
  );
  await ben.waitForURL(/Spring%20fair\/Journey/);

  // The whole path travels as one part of the address, so its slashes are encoded too.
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
  // As a viewer Ben gets the page in preview, and nothing may be left that claims to be saving.
  await ben.locator('iframe[src*="mode=preview"]').waitFor();
  expect(await ben.getByText('Saving…').count()).toBe(0);
}, 120_000);

test('keys, files and addresses that come before the rest of the window are taken all the same', async () => {
  const program = await startProgram();
  onTestFinished(() => program.end());
  mkdirSync(join(program.workspace, 'Trip'), { recursive: true });
  writeFileSync(join(program.workspace, 'Trip/index.html'), blankDocumentHtml('Trip'));
  const other = join(program.workspace, 'Trip/notes.html');
  writeFileSync(other, blankDocumentHtml('Notes'));
  const page = await program.open();

  // The function that would release the part is dropped, so everything below has to work while it
  // is still held.
  await openWithout(/assets\/around-screens/, page, '/app/~local/Trip/index.html');
  // The page itself can be there before the app is.
  await page.getByRole('main').waitFor();
  // The click puts the focus inside the document's frame, so the shortcut is pressed there and not
  // in the app around it.
  await (await documentFrame(page)).locator('h1').click();
  await page.keyboard.press('Control+o');
  await page.keyboard.type('tri');
  // The letters follow the shortcut at once. If the field took them late, it would hold less than
  // "tri" and the rest might end up in the document.
  await expect.poll(() => page.getByRole('combobox').inputValue()).toBe('tri');
  await page.getByRole('option', { name: 'Trip' }).first().waitFor();
  await page.keyboard.press('Escape');
  // The browser would ask where to keep the app's own page, or show the file in its place.
  const isLeft = await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['By train'], 'way.txt'));
    const first = { bubbles: true, cancelable: true };
    return [
      new KeyboardEvent('keydown', { key: 's', code: 'KeyS', ctrlKey: true, ...first }),
      new DragEvent('drop', { dataTransfer, ...first }),
    ].map((event) => document.body.dispatchEvent(event));
  });
  expect(isLeft).toEqual([false, false]);

  // Somebody opens another page from the computer's own list of files.
  const again = spawn(process.execPath, [join(ROOT, 'apps/desktop/main/start.ts'), other], {
    env: {
      ...process.env,
      LX_WORKSPACE: program.workspace,
      LX_USER_DATA: join(program.home, 'settings'),
      LX_DESKTOP_PORT: new URL(page.url()).port,
      LX_SERVICE_ORIGIN: '',
      DISPLAY: '',
      WAYLAND_DISPLAY: '',
    },
  });
  // void drops the boolean that kill returns.
  onTestFinished(() => void again.kill());
  // The held part would keep this load from finishing too, so the new address is enough.
  await page.waitForURL(/notes\.html/, { waitUntil: 'commit' });
}, 120_000);

test('a page that could be read, and then fails to load for a moment, comes all the same', async () => {
  const program = await startProgram();
  onTestFinished(() => program.end());
  mkdirSync(join(program.workspace, 'Trip'), { recursive: true });
  writeFileSync(join(program.workspace, 'Trip/index.html'), blankDocumentHtml('Trip'));
  const page = await program.open();
  const refused = { status: 503, body: '{"statusCode":503}', contentType: 'application/json' };
  // One request is refused and the next goes through to the program. The test itself doesn't
  // reload, so the second try has to come from the app.
  await page.route(/mode=edit/, (route) => route.fulfill(refused), { times: 1 });
  await page.goto(new URL('/app/~local/Trip/index.html', page.url()).href);
  // If a failed frame still stands beside its replacement, the last one is taken. The locator is
  // looked up anew while waiting, so the frame may come later.
  const frame = page.locator('iframe[src*="mode=edit"]').last().contentFrame();
  await frame.locator('[contenteditable="true"]').first().waitFor();
}, 60_000);
