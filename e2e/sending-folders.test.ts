// Folders leave their place on the service: as a zip file, to another workspace of one's own, and to somebody else's, whose
// owner decides. A version is kept under a name and brought back while a colleague is on the page.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const STUDIO = '/app/harbour/?view=files';
const PLAN = 'harbour/Spring fair/Plan/index.html';
const windows: Page[] = [];
let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
}, 60_000);
afterEach(() => Promise.all(windows.splice(0).map((page) => page.context().close())));
afterAll(() => service?.end());

const open: SampleService['open'] = async (...wish) => {
  const page = await service.open(...wish);
  windows.push(page);
  return page;
};

const soon = <T>(read: () => T) => expect.poll(read, { timeout: 30_000 });
const row = (page: Page, name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const isThere = (path: string): boolean => existsSync(service.fileOf(path));

async function choose(page: Page, item: string, ...entries: string[]): Promise<void> {
  await row(page, item).click({ button: 'right' });
  for (const entry of entries) await page.getByTestId(`menu-${entry}`).click();
}

function addFolder(path: string): void {
  mkdirSync(service.fileOf(path), { recursive: true });
  for (const name of ['Soup', 'Bread']) writeFileSync(service.fileOf(`${path}/${name}.html`), `<p>${name}</p>`);
}

test('a folder is downloaded as a zip file that holds all of it', async () => {
  const ada = await open('ada', STUDIO);
  const downloading = ada.waitForEvent('download');
  await choose(ada, 'Spring fair', 'more', 'zip');
  const download = await downloading;
  expect(download.suggestedFilename()).toBe('Spring fair.zip');
  const files = unzipSync(readFileSync(await download.path()));
  expect(Buffer.from(files['Spring fair/Plan/index.html']!)).toEqual(readFileSync(service.fileOf(PLAN)));
  expect(files).toHaveProperty(['Spring fair/media/quay.svg']);
});

test('a folder moves to another workspace of the same person', async () => {
  addFolder('ben/Lunches');
  const ben = await open('ben', '/app/ben/?view=files');
  await choose(ben, 'Lunches', 'move');
  await ben.getByRole('dialog').locator('select').selectOption('harbour');
  await ben.getByTestId('pick-folder').click();
  await ben.getByTestId('transfer').getByRole('button', { name: 'Move', exact: true }).click();
  await ben.getByTestId('transfer').waitFor({ state: 'detached' });
  expect([isThere('harbour/Lunches/Soup.html'), isThere('ben/Lunches')]).toEqual([true, false]);
});

test('a copy for somebody else waits until its owner accepts it, and the sender hears of that', async () => {
  addFolder('chiara/Recipes');
  const chiara = await open('chiara', '/app/chiara/?view=files');
  await choose(chiara, 'Recipes', 'copy', 'xws-copy');
  // She may only read in the studio, so there is nothing to pick from.
  await chiara.getByTestId('transfer').getByRole('textbox').fill('harbour studio');
  await button(chiara, 'Send').click();
  await chiara.getByTestId('transfer-sent').waitFor();
  expect(isThere('harbour/Recipes')).toBe(false);

  const ada = await open('ada', '/app/ada/?view=files');
  await ada.getByTestId('notifications').click();
  await ada.getByText('wants to send you Recipes').click();
  await button(ada, 'Accept').click();
  await ada.getByTestId('folder-delivery').getByRole('button', { name: 'Open' }).click();
  await row(ada, 'Soup').waitFor();
  expect([isThere('harbour/Recipes/Bread.html'), isThere('chiara/Recipes/Bread.html')]).toEqual([true, true]);

  await button(chiara, 'OK').click();
  await chiara.getByTestId('notifications').click();
  await chiara.getByText('accepted Recipes').waitFor();
});

test('a named version comes back for everybody on the page', async () => {
  const ada = await open('ada', `/app/${PLAN}`);
  const ben = await open('ben', `/app/${PLAN}`);
  const [hers, his] = await Promise.all([documentFrame(ada), documentFrame(ben)]);
  const heading = await his.locator('h1').first().textContent();
  await ada.getByTestId('file-history').click();
  await button(ada, 'Keep this version').click();
  await ada.getByLabel('Name', { exact: true }).fill('Before Ben');
  await button(ada, 'Keep').click();
  await ada.locator('.vh-row', { hasText: 'Before Ben' }).waitFor();
  await ada.getByTestId('version-history').getByRole('button', { name: 'Close' }).click();

  await his.locator('h1').first().click();
  await ben.keyboard.press('End');
  await ben.keyboard.type(' at night');
  await soon(() => readFileSync(service.fileOf(PLAN), 'utf8')).toContain('at night');
  await soon(() => hers.locator('h1').first().textContent()).toContain('at night');

  await ada.getByTestId('file-history').click();
  await ada.locator('.vh-row', { hasText: 'Before Ben' }).click();
  await button(ada, 'Bring it back').click();
  await ada.getByRole('group').getByRole('button', { name: 'Bring it back' }).click();
  for (const page of [ada, ben]) {
    await soon(() => page.frameLocator('iframe[src*="mode=edit"]').locator('h1').allTextContents()).toEqual([
      heading,
      'Notes',
    ]);
  }
  await soon(() => readFileSync(service.fileOf(PLAN), 'utf8')).not.toContain('at night');
});

test('the link of a published page is copied, and shows the page to everybody', async () => {
  const permissions = ['clipboard-read', 'clipboard-write'];
  const ada = await open('ada', '/app/ada/Reading list/index.html', { permissions });
  await ada.getByTestId('toolbar-share-chevron').click();
  await ada.getByRole('menuitem', { name: 'Copy published link' }).click();
  const copied = () => ada.evaluate(() => navigator.clipboard.readText());
  await soon(copied).toContain('.sites.');
  const link = await copied();

  await ada.getByTestId('toolbar-share-chevron').click();
  const opening = ada.context().waitForEvent('page');
  await ada.getByRole('menuitem', { name: 'View live' }).click();
  const live = await opening;
  await live.getByRole('heading', { name: 'Reading list' }).waitFor();
  expect(live.url()).toBe(link);
});
