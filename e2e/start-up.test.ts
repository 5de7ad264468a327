// How the shell comes up in a browser when something is missing: the code of a screen, the service, the sign-in.

import { cpSync, globSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { SETTLED, settle } from './settled-person.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * One temporary folder holds a copy of the built app and the service's own data. The last test
 * deletes a file of the app, which must not happen to the real build.
 */
const home = mkdtempSync(join(tmpdir(), 'lx-start-'));
const built = join(home, 'dist');
/**
 * The tests run in order and pass these on: the first signs in, and the later ones use the same
 * profile and stay signed in. The third replaces the service and closes the page, the fourth opens
 * another.
 */
let service: Service;
let browser: Browser;
let profile: BrowserContext;
let page: Page;

beforeAll(async () => {
  cpSync(DIST, built, { recursive: true });
  // Port 0 lets the system choose a free one; the tests read the address from the service.
  service = await serve(0);
  browser = await chromium.launch(TEST_BROWSER);
  profile = await browser.newContext();
  page = await profile.newPage();
}, 60_000);

afterAll(async () => {
  await browser?.close();
  // The service is closed before its folder is deleted from under it.
  await service?.close();
  rmSync(home, { recursive: true, force: true });
});

/**
 * The data folder is the same for each start, so a service that is started again goes on with what
 * the one before it kept.
 */
function serve(port: number): Promise<Service> {
  return startService({ port, folder: join(home, 'service'), built, desktopPort: 1 });
}

/**
 * This is a function because page is replaced later; a locator made once would stay with the
 * closed page.
 */
const chatField = () => page.getByTestId('chat-field');

test('whoever is signed out signs in, and stays so without a token in the page', async () => {
  await page.goto(`${service.appOrigin}/app/`);
  await signInWithPassword(page, 'ada');
  await chatField().waitFor();
  // The reload that follows has to find Ada signed in although this entry is missing, so the
  // session can't rest on it.
  expect(await page.evaluate(() => localStorage.getItem('veskarune_token'))).toBeNull();
  await page.reload();
  await chatField().waitFor();
});

test('soon after the start the connection may go: what is pressed next opens all the same', async () => {
  // A context of its own keeps the lost connection away from the profile that the other tests
  // share.
  const context = await browser.newContext();
  await context.addInitScript(settle, SETTLED);
  const drive = await context.newPage();
  await drive.goto(`${service.appOrigin}/sign-in/ada?next=/app/harbour/?view=files`);
  // Lists what the window has fetched, by the last part of the address:
  // "/app/assets/pick-sheet-x1.js" gives "pick-sheet-x1.js".
  const fetched = () =>
    drive.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name.split('/').at(-1)));
  // The pattern reads from left to right, so the templates screen has to come after the sheet in
  // the list. The connection is cut once both are there; the sheet and the menus below then open
  // with nothing more to fetch.
  await expect.poll(async () => (await fetched()).join(' ')).toMatch(/pick-sheet-.*templates-screen-/);
  await context.setOffline(true);
  await drive
    .locator('[data-drive-row]')
    .first()
    .click({ modifiers: ['Control'] });
  await drive.getByTestId('selected-move').click();
  await drive.getByTestId('move-sheet').waitFor();
  await drive.keyboard.press('Escape');
  await drive.getByTestId('drive-new').click();
  await drive.getByTestId('menu-c-folder').click();
  await drive.getByRole('button', { name: 'Create folder' }).waitFor();
  await context.close();
});

test('a start without the service says so, and goes on once it is back', async () => {
  // The address is noted while the first service runs, because the page keeps it and the second
  // service must take over the same port.
  const { appOrigin } = service;
  // What the browser would have of the app by itself.
  await page.route(
    (url) => url.origin === appOrigin && !/^\/(?:api|socket\.io)\//.test(url.pathname),
    (route) => {
      const { pathname } = new URL(route.request().url());
      if (pathname.startsWith('/static/')) return route.fulfill({ path: join(built, pathname) });
      // A path without an extension is a screen: "/app/" gets index.html, while "/assets/a.js" is
      // read from the app folder.
      return route.fulfill({ path: join(built, 'app', extname(pathname) ? pathname : 'index.html') });
    },
  );
  // A piece of code that breaks off on its way makes the app reload by itself.
  await page.waitForLoadState('networkidle');
  await service.close();
  await page.reload();
  await page.getByText('Lumivex can’t be reached').waitFor();
  service = await serve(Number(new URL(appOrigin).port));
  // It tries again by itself, too, and may be in before the press.
  const isIn = chatField().waitFor();
  // If the app comes in by itself, the button may vanish and the click fail. Promise.any passes
  // over that failure as long as the other succeeds, and the next line asks for the app in either
  // case.
  await Promise.any([page.getByRole('button', { name: 'Try again' }).click(), isIn]);
  await isIn;
  // Screens are still being fetched ahead; what becomes of them is nothing to the next window.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.close();
});

test('code that is gone: one reload, one past all caches, then a screen that leads home', async () => {
  // The name of the file has a part that varies, so it is looked up by pattern. Only the copy in
  // the temporary folder loses it.
  const [screen] = globSync('app/assets/editor-screen-*.js', { cwd: built });
  rmSync(join(built, screen!));
  page = await profile.newPage();
  // What a browser has kept isn't gone for it.
  await (await profile.newCDPSession(page)).send('Network.clearBrowserCache');
  await page.goto(`${service.appOrigin}/app/`);
  await chatField().waitFor();
  const loads: string[] = [];
  // Listening starts after the first screen is in, so that load isn't counted. Requests of inner
  // frames are left out as well.
  page.on('request', (request) => {
    if (request.isNavigationRequest() && request.frame() === page.mainFrame()) {
      loads.push(new URL(request.url()).search);
    }
  });
  await page.goto(`${service.appOrigin}/app/harbour/Spring%20fair/Plan`);
  await page.getByText('Something went wrong').waitFor();
  // Values are cut off before comparing, as "?_fresh=k3" becomes "?_fresh". The first entry is the
  // visit itself, the second the plain reload, the third the one past the caches.
  expect(loads.map((search) => search.replace(/=.*/, ''))).toEqual(['', '', '?_fresh']);

  await page.getByRole('button', { name: 'Go to your pages' }).click();
  // The way home is a full load too, the fourth, and again has a value of its own after "_fresh".
  await expect.poll(() => loads.length).toBe(4);
  expect(loads[3]).toMatch(/^\?_fresh=\w+$/);
});
