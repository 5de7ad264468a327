// What an address names is what stands on the screen, however the item is called, wherever it has gone meanwhile, and
// whosever it is.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ACTIVE_WORKSPACE_KEY } from '../apps/desktop/app/core/workspace/workspace-item.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * The form in which the app writes the address of this folder, with a plus for the space. Other
 * spellings of the same place are expected to end up here.
 */
const FAIR = '/app/harbour/?view=files&at=Spring+fair';
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
  // Two files called b.html, one beside the folder and one inside it. Their different words tell
  // which of them was opened.
  put('harbour/Work/b.html', '<!doctype html><h1>Beside</h1>');
  put('harbour/Work/preview/b.html', '<!doctype html><h1>In the folder</h1>');
  put('harbour/Work/preview/c.html', '<!doctype html><h1>Another</h1>');
  put('harbour/Work/LICENSE', 'Take what you like');
  put('harbour/Old/dot.png', Buffer.from(PIXEL, 'base64'));
}, 90_000);
afterAll(() => service?.end());

/**
 * Makes the folders on the way, and does no harm where they exist. It needs the running service,
 * which knows where a path lies on disk.
 */
function put(path: string, content: string | Buffer): void {
  mkdirSync(dirname(service.fileOf(path)), { recursive: true });
  writeFileSync(service.fileOf(path), content);
}

/**
 * The filter alone would let b match any row with that letter in it, so the name is then matched
 * exactly. The list shows pages without their ending, which is why the tests ask for b and not
 * b.html.
 */
const row = (page: Page, name: string) =>
  page.getByRole('row').filter({ hasText: name }).getByText(name, { exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
/**
 * Looks into the frame for editing alone, so the same words in a preview or in a waiting frame
 * don't count.
 */
const written = (page: Page, words: string) =>
  page.frameLocator('iframe[src*="mode=edit"]').getByText(words, { exact: true });
/**
 * Path and query without the origin. The app changes them a moment after a press, so they are
 * polled where nothing else has been awaited.
 */
const addressOf = (page: Page) => page.url().slice(service.appOrigin.length);

test('a folder called "preview" is a folder like any other', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files&at=Work');
  await row(page, 'preview').click();
  await row(page, 'b').click();
  await written(page, 'In the folder').waitFor();
  // Before the reload the app could still know from the press what it had opened. Afterwards it
  // has the address alone, in which preview must be read as a folder.
  await page.reload();
  await written(page, 'In the folder').waitFor();
  await page.context().close();
});

test('a link leads to its place in another page, and in the open page itself, also in a preview', async () => {
  // Eighty lines push a heading out of sight, so it comes into view only if the page has really
  // gone to it.
  const lines = Array.from({ length: 80 }, (_, line) => `<p>Line ${line}</p>`).join('');
  // The page writes down the query it was loaded with. Level 2 on the screen thus proves that the
  // link's query arrived.
  const level =
    "<p id=level></p><script>level.textContent = 'Level ' + new URLSearchParams(location.search).get('level')</script>";
  put(
    'harbour/Work/Other.html',
    `<!doctype html><title>Other</title>${level}${lines}<h2 id="costs">Costs</h2>${lines}`,
  );
  put(
    'harbour/Work/First.html',
    `<!doctype html><title>First</title><a href="Other.html?level=2#costs">There</a> <a href="First.html#end">Down</a>${lines}<h2 id="end">End</h2>`,
  );
  const page = await service.open('ada', '/app/harbour/Work/First.html');
  // Several frames can be in the page at once, and the last one is taken. A top edge between -1
  // and the frame's height counts as in view, which forgives a fraction of a pixel: -0.4 passes
  // and -5 does not.
  const inView = (name: string) =>
    expect
      .poll(async () => {
        const place = page.frameLocator('iframe[src*="mode="]').last().getByRole('heading', { name });
        return place.evaluate((el) => {
          const { top } = el.getBoundingClientRect();
          return top > -1 && top < innerHeight;
        });
      })
      .toBe(true);
  await written(page, 'Down').click();
  await inView('End');
  await written(page, 'There').click();
  await written(page, 'Level 2').waitFor({ state: 'attached' });
  await inView('Costs');
  // The query and the mark of the link reached the document in the frame, but the app's own
  // address names just the page.
  expect(addressOf(page)).toBe('/app/harbour/Work/Other.html');

  // Here preview comes right after the workspace and stands for the way of looking at the page,
  // unlike the folder of that name in the test above.
  await page.goto(`${service.appOrigin}/app/harbour/preview/Work/First.html`);
  const looked = page.frameLocator('iframe[src*="mode=preview"]');
  await looked.getByText('Down').click();
  await inView('End');
  await looked.getByText('There').click();
  await inView('Costs');
  await page.context().close();
});

test('a file without an ending is looked at', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files&at=Work');
  const download = page.getByRole('main').getByRole('button', { name: 'Download' }).last();
  let downloads = 0;
  // Counted from before the file is opened, so a download that starts by itself at the press or at
  // the reload is noticed. The button must be there, and nothing may have been fetched without it.
  page.on('download', () => downloads++);
  await row(page, 'LICENSE').click();
  await download.waitFor();
  await page.reload();
  await download.waitFor();
  expect(downloads).toBe(0);
  await page.context().close();
});

test('an address that names a folder shows it, or the page that it is there for', async () => {
  const page = await service.open('ada', '/app/harbour/Spring%20fair');
  await row(page, 'Budget').waitFor();
  // The address was typed as a path and has been rewritten to the one for the file list.
  expect(addressOf(page)).toBe(FAIR);
  // This folder holds an index page, so its address leads to that page and not to a list.
  await page.goto(`${service.appOrigin}/app/harbour/Spring%20fair/Plan/`);
  await written(page, 'Plan for the spring fair').waitFor();
  expect(addressOf(page)).toBe('/app/harbour/Spring%20fair/Plan/index.html');
  await page.context().close();
});

test('a folder that has another name since is not here, and is not made again', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files&at=Gone');
  await heading(page, 'This folder isn’t here').waitFor();
  // count() reads at once, which is enough because the heading has already appeared. No button to
  // make something new may be offered in a folder that isn't there.
  expect(await page.getByRole('main').getByRole('button', { name: /^New/ }).count()).toBe(0);
  await page.getByRole('main').getByRole('button', { name: 'All files' }).click();
  await row(page, 'Spring fair').waitFor();
  await page.context().close();
});

test('a file that is looked at follows its folder', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files&at=Old');
  // The picture may be listed with or without its ending, so either name will do.
  await row(page, 'dot').or(row(page, 'dot.png')).first().click();
  await page.getByRole('main').getByRole('img').first().waitFor();
  const other = await service.open('ada', '/app/harbour/?view=files');
  // The renaming is sent from inside another page, so it carries her session. The first page isn't
  // touched and has to learn of the new name by itself.
  await other.evaluate(async () => {
    const body = JSON.stringify({ path: 'harbour/Old', newName: 'New' });
    await fetch('/api/v1/items/rename', {
      method: 'POST',
      body,
      headers: { 'Content-Type': 'application/json' },
    });
  });
  await expect.poll(() => addressOf(page)).toBe('/app/harbour/New/dot.png');
  // Shows that the new address works on its own and not just in the window that followed the
  // folder.
  await page.reload();
  await page.getByRole('main').getByRole('img').first().waitFor();
  await page.context().close();
  await other.context().close();
});

test('a place that is pressed before the service has said who the person is comes when it has', async () => {
  const page = await service.open('ada', '/app/harbour/?view=starred');
  await heading(page, 'Starred').waitFor();
  // As on a device where she has not been yet.
  await page.evaluate((key) => localStorage.removeItem(key), ACTIVE_WORKSPACE_KEY);
  // A gate: the answer about her workspaces is held back until press is called. This makes sure
  // that the click below comes before the app knows them.
  const { promise: isPressed, resolve: press } = Promise.withResolvers<void>();
  await page.route('**/api/v1/workspaces', async (route) => {
    await isPressed;
    await route.continue();
  });
  await page.reload();
  await page.getByTitle('All your pages').click();
  // Lets the answer through after the click. The place she pressed must now open without another
  // press.
  press();
  await row(page, 'Spring fair').waitFor();
  expect(addressOf(page)).toBe('/app/harbour/?view=files');
  // The late arrival must have left a proper step in the history, so that one Back returns to
  // Starred.
  await page.goBack();
  await heading(page, 'Starred').waitFor();
  await page.context().close();
});

test('an overlay that was closed costs no press of Back', async () => {
  const page = await service.open('ada', '/app/harbour/?view=starred');
  // Starred, all files and Spring fair make three entries. Opening and closing the box three times
  // must add none, so one Back leads to all files and a second one to Starred.
  await page.getByTitle('All your pages').click();
  await row(page, 'Spring fair').click();
  await row(page, 'Budget').waitFor();
  for (let use = 0; use < 3; use++) {
    await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
    await page.getByRole('menuitem', { name: 'New page' }).click();
    await page.getByTestId('new-item').waitFor();
    await page.keyboard.press('Escape');
    await page.getByTestId('new-item').waitFor({ state: 'detached' });
  }
  expect(addressOf(page)).toBe(FAIR);
  await page.goBack();
  // The page knows where it is a moment before the browser does. Nobody presses again that soon.
  const browser = await page.context().newCDPSession(page);
  // Asks the browser itself for its current entry, since page.url() may already be ahead of it.
  const shown = async () => {
    const { currentIndex, entries } = await browser.send('Page.getNavigationHistory');
    return entries[currentIndex]?.url;
  };
  await expect.poll(shown).toMatch(/\/app\/harbour\/\?view=files$/);
  await page.goBack();
  await expect.poll(() => addressOf(page)).toBe('/app/harbour/?view=starred');
  await page.context().close();
});

test('nor does it while a frame gets ready out of sight for the next page', async () => {
  const page = await service.open('ada', '/app/harbour/?view=starred');
  const { promise: isOpen, resolve: open } = Promise.withResolvers<void>();
  // Counts how often a waiting frame has finished going to its address. The route below decides by
  // this number, so the two must be read together.
  let readings = 0;
  page.on('framenavigated', (frame) => frame.url().includes('mode=waiting') && readings++);
  // The first request finds the count at 0 and passes at once. The next one finds 1 and is held
  // until open is called. Those that find 2 are 300 milliseconds late.
  await page.route('**/api/v1/preview/?mode=waiting*', async (route) => {
    if (readings === 1) await isOpen;
    // Whatever comes once she has gone back comes late.
    if (readings === 2) await new Promise((resolve) => setTimeout(resolve, 300));
    await route.continue();
  });
  await page.getByTitle('All your pages').click();
  await row(page, 'Spring fair').click();
  await expect.poll(() => readings, { timeout: 20_000 }).toBe(1);
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'New page' }).click();
  await page.getByTestId('new-item').waitFor();
  // The second frame is released while the box is open, which is the moment at which its loading
  // could get mixed up with the entry for the box.
  open();
  await expect.poll(() => readings).toBe(2);
  await page.keyboard.press('Escape');
  await page.getByTestId('new-item').waitFor({ state: 'detached' });
  await page.goBack();
  await row(page, 'Spring fair').waitFor();
  // Longer than the 300 milliseconds of delay, so a late frame has had time to leave its mark in
  // the history before the last Back.
  await page.waitForTimeout(1000);
  await page.goBack();
  await expect.poll(() => addressOf(page)).toBe('/app/harbour/?view=starred');
  await page.context().close();
});

test('the link of a shared folder opens it again after a reload', async () => {
  // The address belongs to Ada's workspace but names a folder of Chiara's, so the owner must be
  // read from the folder parameter, also after the reload.
  const page = await service.open('ada', '/app/ada/?folder=chiara/Press kit');
  await row(page, 'About us').waitFor();
  await page.reload();
  await row(page, 'About us').waitFor();
  await page.context().close();
});

test('in a workspace of somebody else, address and screen say whose pages these are', async () => {
  const page = await service.open('ada', '/app/chiara/?view=files');
  await page.getByText('a workspace you don’t belong to').waitFor();
  // She is taken to a workspace of her own. Either of the two will do, but the name she doesn't
  // belong to must not stay in the address.
  expect(addressOf(page)).toMatch(/^\/app\/(ada|harbour)\/\?view=files$/);
  // A single page is treated differently from the workspace: it opens, and the path above it says
  // that it was shared with her.
  await page.goto(`${service.appOrigin}/app/chiara/Secret.html`);
  await page.getByRole('navigation', { name: 'Where this page is' }).getByText('Shared with me').waitFor();
  await page.context().close();
});

test('a session that has ended with all its traces asks to sign in, and goes on where it was', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files');
  await row(page, 'Spring fair').waitFor();
  // Takes away the session while the page stays open, so the app finds out only at its next
  // request.
  await page.context().clearCookies();
  // The window asks by itself, or at one of her presses. The others wait until she has signed in.
  const pressed = (async () => {
    await row(page, 'Spring fair').click();
    await row(page, 'Plan').click();
  })();
  const form = page.getByTestId('sign-in-again');
  await signInWithPassword(form, 'ada');
  // The presses were started without waiting for them. Awaiting them before the sign-in could
  // block the test, as they may not get through until the form is gone.
  await pressed;
  await written(page, 'Plan for the spring fair').waitFor();
  await page.context().close();
});

test('a workspace’s home asks for nothing that the person may not see, and leads to its figures and pages', async () => {
  const page = await service.open('chiara', '/app/harbour/?view=mainpage');
  // Keeps the addresses and not just a number, so a failing test names what was refused.
  const refused: string[] = [];
  page.on('response', (answer) => {
    if (answer.status() === 403) refused.push(answer.url());
  });
  await page.getByTestId('hub-team').getByText('Viewer').waitFor();
  await page.getByTestId('hub-analytics').click();
  await page.getByTestId('analytics-top-pages').getByText('Boat trips').waitFor();
  expect(addressOf(page)).toBe('/app/harbour/?view=analytics');
  await page.getByRole('button', { name: 'Files', exact: true }).first().click();
  await page.getByTestId('place-home').click();
  // A viewer's home leaves out these two parts. They are looked for after coming back to it from
  // the files.
  expect(await page.getByTestId('hub-submissions').or(page.getByTestId('hub-create')).count()).toBe(0);
  await page.getByTestId('hub-recent').getByRole('button', { name: 'Boat trips' }).click();
  await page.waitForURL('**/Boat%20trips/index.html');
  // Checked at the end, so it covers the figures, the files and the page as well as the home
  // itself.
  expect(refused).toEqual([]);
  await page.context().close();
});
