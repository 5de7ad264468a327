// Ada asks for something new, and for a change of a whole folder, and watches it being made. Each reply waits on the way until
// the scenario lets it go on.
import { existsSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

const FAIR = 'harbour/Spring fair';

let service: SampleService;
let page: Page;
let onTheWay = Promise.withResolvers<void>();
/** How much of a reply is sent before it waits. */
let waitsAt = 0.5;
let filmSteps = 0;

beforeAll(async () => {
  service = await startSampleService({
    aiPace: async (sent) => sent > waitsAt && onTheWay.promise,
    explainerPace: async () => ++filmSteps > 9 && onTheWay.promise,
  });
});
afterEach(async () => {
  onTheWay.resolve();
  await page.context().close();
});
afterAll(() => service?.end());

const stored = (path: string) => readFileSync(service.fileOf(path), 'utf8');
const stream = () => page.getByTestId('gen-stream');
const dock = () => page.getByTestId('gen-stream-dock');
const tile = (path: string) => stream().locator(`[data-path="${path}"]`);

async function open(address: string, waits = 0.5): Promise<void> {
  onTheWay = Promise.withResolvers();
  waitsAt = waits;
  page = await service.open('ada', `/app/harbour/${address}`);
}

async function askInFair(request: string): Promise<void> {
  await open('?view=files&at=Spring fair');
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
  await page.getByLabel('What should Vyr make?').fill(request);
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByTestId('file-name-question').getByRole('button', { name: 'Continue' }).click();
}

/** Ada has put one part into the plan of a site. */
async function planSite(request: string): Promise<void> {
  await open('?view=files', 0.68);
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
  await page.getByTestId('home-also-webpage').click();
  await page.getByRole('textbox', { name: 'Say what you want' }).fill(request);
  await page.getByTestId('request-send').click();
  const scope = page.getByTestId('scope-question');
  await scope.getByRole('radio', { name: 'Everyone in Harbour Studio' }).click();
  await scope.getByRole('button', { name: 'Continue' }).click();
  await page.getByTestId('draft-board').getByText('For the hungry').waitFor();
  await page.getByTestId('draft-add').click();
  await page.keyboard.type('For the tired');
}

test('three pages are written one after the other, shown as they were saved, and opened', async () => {
  await planSite('A site for our summer fair');
  await page.getByTestId('draft-confirm').click();
  await tile('programme.html').frameLocator('iframe').getByText('The stalls open').waitFor();
  await expect
    .poll(() => tile('index.html').frameLocator('iframe').getByText('For the curious').count())
    .toBe(1);
  expect(existsSync(service.fileOf('harbour/A site for our summer fair/programme.html'))).toBe(false);
  onTheWay.resolve();
  await dock().getByRole('button', { name: 'Open' }).click();
  await stream().waitFor({ state: 'detached' });
  await page.locator('iframe').first().waitFor();
  expect(decodeURI(page.url())).toMatch(/A site for our summer fair\/(?:index\.html)?$/);
  expect(stored('harbour/A site for our summer fair/index.html')).toContain('For the tired');
  for (const name of ['index', 'programme', 'getting-here'])
    expect(stored(`harbour/A site for our summer fair/${name}.html`)).toContain('</html>');
});

test('a plan that somebody puts right is written so, also when its folder gets another name meanwhile', async () => {
  await planSite('A site for our winter fair');
  const renamed = { path: 'harbour/A site for our winter fair', newName: 'Winter fair' };
  // It is asked for again under the new name, maybe before the renaming is answered.
  const isFound = page.waitForResponse((answer) => /gen\/draft\?.*harbour%2FWinter/.test(answer.url()));
  expect((await service.ask(page, '/items/rename', renamed)).status).toBe(200);
  await isFound;
  await page.keyboard.type(' and cold');
  await page.getByTestId('draft-confirm').click();
  onTheWay.resolve();
  await expect.poll(() => stored('harbour/Winter fair/index.html')).toContain('For the tired and cold');
  expect(existsSync(service.fileOf('harbour/A site for our winter fair'))).toBe(false);
});

test('whoever closes the stream can do something else, look again, and is told of the end', async () => {
  await askInFair('Rules for the stalls');
  await tile('rules-for-the-stalls.html').waitFor();
  await page.getByTestId('gen-stream-close').click();
  await stream().waitFor({ state: 'detached' });
  await page.getByTestId('ai-status').getByRole('button', { name: 'Watch' }).click();
  await tile('rules-for-the-stalls.html').frameLocator('iframe').getByText('What we want').waitFor();
  await page.getByTestId('gen-stream-close').click();
  await stream().waitFor({ state: 'detached' });
  onTheWay.resolve();
  await page.getByText('“Rules for the stalls” is ready.').waitFor();
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  await page.frameLocator('iframe[src*="mode=edit"]').getByRole('heading', { name: 'Still open' }).waitFor();
});

test('a build that was stopped is taken up again where it was', async () => {
  await askInFair('A list of helpers');
  await tile('a-list-of-helpers.html').frameLocator('iframe').getByText('What we want').waitFor();
  await dock().getByRole('button', { name: 'Stop' }).click();
  await page.getByTestId('gen-stop-confirm').getByRole('button', { name: 'Stop' }).click();
  const goOn = dock().getByRole('button', { name: 'Continue writing' });
  await goOn.waitFor();
  onTheWay.resolve();
  await goOn.click();
  await stream().getByRole('heading', { name: 'Your page is ready' }).waitFor();
  await expect.poll(() => stored(`${FAIR}/a-list-of-helpers.html`)).toContain('Two things depend on others');
  expect(existsSync(service.fileOf(`${FAIR}/a-list-of-helpers (2).html`))).toBe(false);
});

test('the pages of a folder are read, and then changed', async () => {
  await open('?view=files', -1);
  await page.getByText('Spring fair', { exact: true }).last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: /Vyr/ }).click();
  await page.getByLabel('What should Vyr change?').fill('Add a summary to each page');
  await page.getByRole('button', { name: 'Change', exact: true }).click();
  const reading = page.getByTestId('gen-stream-card-analyze');
  await reading.getByRole('progressbar').waitFor();
  await reading.locator('iframe').waitFor();
  onTheWay.resolve();
  await stream().getByRole('heading', { name: 'Your pages are changed' }).waitFor();
  await reading.waitFor({ state: 'detached' });
  await dock().getByRole('button', { name: 'Open' }).click();
  await stream().waitFor({ state: 'detached' });
});

async function askForVideo(): Promise<void> {
  await open('?view=files&at=Spring fair');
  // Whether the service makes videos is known a moment after the first screen.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('lx_motion_explainers'))).toBe('1');
  await page.getByRole('button', { name: 'Create new' }).click();
  await page.getByRole('menuitem', { name: 'Explainer video' }).click();
  await page.getByRole('textbox').fill('How our heart works');
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Make it' }).click();
}

test('a video fills scene by scene, and plays by itself once it is there', async () => {
  await askForVideo();
  const scenes = stream()
    .getByRole('listitem')
    .filter({ has: page.locator('.vlb-thumb-player') });
  await scenes.nth(6).waitFor();
  await expect.poll(() => stream().locator('.gvb-player .lxm-player').count()).toBe(1);
  onTheWay.resolve();
  await stream().getByRole('button', { name: 'Put into a page' }).waitFor();
  await page.frameLocator('iframe[src*="mode=preview"]').locator('.lxm-player.is-playing').waitFor();
  expect(stored('harbour/Spring fair/How our heart works/index.html')).toContain('media/intro.mp3');
});

test('a finished video goes into a page that is chosen over the stream', async () => {
  await askForVideo();
  onTheWay.resolve();
  // It plays by itself after a moment, which a busy machine can take to look where the button is.
  await stream().getByRole('button', { name: 'Put into a page' }).dispatchEvent('click');
  await page.getByTestId('page-picker').getByRole('option', { name: 'Boat trips' }).first().click();
  await stream().waitFor({ state: 'detached' });
  await page.frameLocator('iframe[src*="mode=edit"]').locator('body').waitFor();
  await page.getByTestId('motion-prep').waitFor();
});
