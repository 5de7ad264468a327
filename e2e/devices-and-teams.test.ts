// Ada sees which devices are hers, adds a phone's browser by comparing a code, and hands her team over.
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { type Program, startProgram } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * These four and `main` are shared by the tests, which build on one another and have to run in the
 * order they stand in: devices that join in one test are counted in a later one.
 */
let folder: string;
let service: Service;
let browser: Browser;
/**
 * Filled by the second test, together with `main`, and not in beforeAll. The three tests after
 * that one use `main`, so none of them can run alone.
 */
let program: Program;
/** The program's window, with Ada's devices. */
let main: Page;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-devices-'));
  mkdirSync(join(folder, 'teammate'));
  // Written before the service starts, so the three old browsers are already in its folder when it
  // comes up. map also passes an index and the array, which oldBrowser ignores.
  writeFileSync(join(folder, 'teammate/devices.json'), JSON.stringify(['a', 'b', 'c'].map(oldBrowser)));
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  browser = await chromium.launch(TEST_BROWSER);
}, 60_000);
// The question marks matter when beforeAll fails halfway, as some of these are unset then. The
// program goes before the service it was started against, and the folder goes last, when nothing
// should be writing to it. Removal is tried again up to ten times if a file is still busy.
afterAll(async () => {
  await program?.end();
  await browser?.close();
  await service?.close();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
});

/**
 * One letter makes a whole device: 'b' gives the id old-browser-b, the name Firefox b and a key of
 * 32 bytes that are all the letter b, so no two devices share a key. The fixed times keep the
 * records the same in each run.
 */
function oldBrowser(id: string): object {
  const at = '2024-03-01T10:00:00.000Z';
  const publicKey = Buffer.alloc(32, id).toString('base64');
  const facts = { kind: 'client', platform: 'web', publicKey, lastSeenAt: at, createdAt: at, confirmedBy: [] };
  return { id: `old-browser-${id}`, userId: 'ada', name: `Firefox ${id}`, ...facts };
}

/**
 * Each call makes a new context with its own cookies and storage, so two pages opened for one
 * person count as two browsers. The address is encoded because it has a query of its own: the "?"
 * and "=" in /teammate?sheet=settings:devices would otherwise mix with those of the sign-in
 * address. The caller closes the context.
 */
async function open(person: string, address: string, width = 1280): Promise<Page> {
  const page = await (await browser.newContext({ viewport: { width, height: 800 } })).newPage();
  await page.goto(`${service.appOrigin}/sign-in/${person}?next=${encodeURIComponent(address)}`);
  return page;
}

test('a browser gets a name; of three old ones two are signed out, and the one that refuses stays', async () => {
  const page = await open('ada', '/teammate?sheet=settings:devices', 360);
  await page.getByRole('button', { name: /^Rename/ }).click();
  await page.getByLabel('Name of this device').fill('Ada’s pocket');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Rename Ada’s pocket' }).waitFor();

  // The page gets this 500 from Playwright and the request does not reach the service. Three
  // sign-outs are tried and one fails, which gives the "2 signed out; 1 couldn’t be" below.
  await page.route('**/teammate/devices/old-browser-b', (route) => route.fulfill({ status: 500, body: '{}' }));
  await page.getByTestId('devices-older').click();
  await page.getByTestId('devices-sign-out').click();
  await page.getByText('2 signed out; 1 couldn’t be. Try again in a moment.').waitFor();
  const rows = page.getByTestId('device-row');
  // Each row is cut to its first line, the name. The list is polled because rows may go a little
  // after the message appears. Two rows must be left, in this order: this browser and the one
  // whose sign-out failed.
  await expect
    .poll(() => rows.allInnerTexts().then((all) => all.map((one) => one.split('\n')[0])))
    .toEqual([expect.stringMatching(/^Ada’s pocket/), 'Firefox b']);
  await page.context().close();
});

test('a phone’s browser joins Ada’s devices once both show the same code', async () => {
  // The program is given the service's address, so its window and the phone's browser work on the
  // same list of Ada's devices.
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  main = await program.open();
  await signInWithPassword(main, 'ada');
  await main.getByTestId('workspace-switcher').waitFor();
  await main.goto(new URL('/app/harbour/?view=files', main.url()).href);
  await main.getByTestId('place-teammate').click();
  await main.getByTestId('teammate-settings-open').click();
  await main.getByTestId('settings-tab-devices').click();
  await main.getByTestId('add-device-door').click();

  const phone = await open('ada', '/teammate?sheet=settings:devices', 360);
  await phone.getByTestId('devices-connect').click();
  await phone.getByTestId('my-devices-join').click();
  await main.getByTestId('add-pick').click();
  const code = await phone.getByTestId('join-code').innerText();
  // This check comes before the comparison, because two empty texts would be equal as well. Six
  // digits must be there first; the computer is then polled until it shows the same ones.
  expect(code).toMatch(/^\d{6}$/);
  await expect.poll(() => main.getByTestId('add-code').innerText()).toBe(code);
  // Both sides have to agree: the phone says that the codes are the same, and the computer picks
  // the kind of device and confirms. After that each side shows its own message.
  await phone.getByTestId('join-same').click();
  await main.getByLabel('A browser').check();
  await main.getByTestId('add-confirm').click();
  await main.getByText(/is one of your devices now/).waitFor();
  await phone.getByText('This device belongs to your others now.').waitFor();
  await phone.context().close();
}, 120_000);

test('another browser joins by the link that the computer shows as a picture for cameras', async () => {
  await main.getByTestId('my-devices-add').click();
  // The link is read from the page in place of a camera. It is the address that the picture stands
  // for.
  const link = (await main.getByRole('link', { name: 'Code that adds a phone' }).getAttribute('href'))!;
  // The phone signs in on a plain picture first, so that it has a session before it follows the
  // link, and nothing of the app is open yet.
  const phone = await open('ada', '/favicon.svg', 360);
  await phone.goto(link);
  await phone.getByTestId('my-devices-join').click();
  // By now the page must have dropped the part after "#" from its address. This is read once,
  // without polling.
  expect(phone.url()).not.toContain('#');
  await main.getByLabel('A browser').check();
  await main.getByTestId('add-confirm').click();
  await phone.getByText('This device belongs to your others now.').waitFor();
  await phone.context().close();
});

test('a browser no longer decides for the computer when that is switched off, and is gone when it is removed', async () => {
  const reach = main.getByTestId('tab-reach');
  // Two switches, for the two browsers that joined in the two tests before. One is left after the
  // removal below.
  await expect.poll(() => reach.count()).toBe(2);
  expect(await reach.first().getAttribute('aria-checked')).toBe('true');
  await reach.first().click();
  await expect.poll(() => reach.first().getAttribute('aria-checked')).toBe('false');
  // Both browsers carry a name that begins with Chrome, and Playwright refuses to click when a
  // locator finds more than one element, hence first().
  await main
    .getByRole('button', { name: /^Remove Chrome/ })
    .first()
    .click();
  await main.getByTestId('my-devices-remove').click();
  await main.getByText(/ is removed\.$/).waitFor();
  await expect.poll(() => reach.count()).toBe(1);
});

test('a browser joins by its own code, which is pasted on the computer', async () => {
  const tablet = await open('ada', '/teammate?sheet=settings:devices', 800);
  // Without this grant the page could not read the clipboard back below.
  await tablet.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await tablet.getByTestId('devices-connect').click();
  await tablet.getByTestId('my-devices-show').click();
  await tablet.getByTestId('join-copy').click();
  // Copying takes a moment. Reading before the button says Copied could return what the clipboard
  // held earlier.
  await tablet.getByRole('button', { name: 'Copied' }).waitFor();
  const code = await tablet.evaluate(() => navigator.clipboard.readText());
  await main.getByTestId('my-devices-add').click();
  await main.getByLabel('Or paste the code of the other device').fill(code);
  await main.getByLabel('A browser').check();
  await main.getByTestId('add-confirm').click();
  await tablet.getByText('This device belongs to your others now.').waitFor();
  await tablet.context().close();
});

test('Ben is made an admin, then the owner; he removes Ada, who lands in her own space with one message', async () => {
  const [ada, ben] = await Promise.all([open('ada', '/teammate'), open('ben', '/teammate')]);
  await ada.getByTestId('rail-people').click();
  await ada.getByTestId('person-ben').click();
  await ada.getByLabel('Admin').check();
  await ada.getByText('Ben is an admin now').waitFor();
  await ada.getByTestId('make-owner').click();
  await ada.getByTestId('make-owner-go').click();
  await ada.getByText('Ben Okafor owns the team now').waitFor();
  await ada.keyboard.press('Escape');

  // fetch in Node keeps no cookies, so Ben's are taken from his browser and joined into one
  // header. The request then counts as his, and it can succeed because he has just become the
  // owner.
  const cookies = await ben.context().cookies(service.appOrigin);
  const cookie = cookies.map(({ name, value }) => `${name}=${value}`).join('; ');
  const address = `${service.origin}/api/v1/workspaces/ws-harbour/members/ada`;
  // Ada's page stays open and is not loaded again, so the message below has to reach it from the
  // service.
  expect((await fetch(address, { method: 'DELETE', headers: { cookie } })).ok).toBe(true);
  const told = ada.getByText('You were removed from Harbour Studio.');
  await told.waitFor();
  // waitFor ends as soon as the message is visible. The count then makes sure that it isn't shown
  // twice.
  expect(await told.count()).toBe(1);
  await expect.poll(() => ada.getByTestId('rail-team').innerText()).toContain('Just you');
  await ada.context().close();
});
