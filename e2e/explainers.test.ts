// An explainer is reworked in its studio: with a mouse, from the keyboard, and by the service.
import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { chooseIn } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Holds spaces: addresses pass it through encodeURI, while fileOf gets it as it stands.
 */
const EXPLAINER = 'harbour/Videos/How a jet engine pushes a plane/index.html';

let service: SampleService;
let page: Page;

// The tests share this service and this page and run in order, so a test starts from what the one
// before it left: the studio is still open with the explainer when the title is filled in the
// second test.
beforeAll(async () => {
  service = await startSampleService({ filmPictures: 0.2 });
  page = await service.open('ada', `/app/${encodeURI(EXPLAINER)}`, { viewport: { width: 1360, height: 840 } });
}, 60_000);
afterAll(() => service?.end());

/**
 * These locators are functions because page is assigned in beforeAll; a locator built at load time
 * would read it too early.
 */
const studio = () => page.getByTestId('studio');
const tile = (at: number) => studio().locator('.vs-tile').nth(at);
const title = () => studio().getByLabel('Title', { exact: true });
/**
 * A player that is still coming and hidden scenes are left out, since click and innerText fail
 * when a locator matches more than one element.
 */
const onStage = () =>
  studio().locator('.vs-film .lxm-player:not(.vs-coming) .lxm-scene:not([hidden]) .lxm-title');
/**
 * Scene names in the order of the tiles, joined by spaces, so that one string comparison checks
 * the whole order.
 */
const names = () =>
  studio()
    .locator('.vs-tile')
    .evaluateAll((tiles) => tiles.map((el) => (el as HTMLElement).dataset.scene).join(' '));
const saved = () => readFileSync(service.fileOf(EXPLAINER), 'utf8');

/** Presses in the middle of an element and lets go that far beside it. */
async function drag(selector: ReturnType<typeof tile>, dx: number): Promise<void> {
  const { x, y, width, height } = (await selector.boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  // The way is split into five moves, so the page sees a drag in progress and not a single jump.
  await page.mouse.move(x + width / 2 + dx, y + height / 2, { steps: 5 });
  await page.mouse.up();
}

test('a word, the order, a length and a picture are changed, and each is taken back', async () => {
  await tile(0).locator('.vs-still').waitFor();
  await onStage().click();
  // Keys go to whatever has the focus, so typing waits until the click on the stage has put it
  // into the title field.
  await expect.poll(() => title().evaluate((el) => el === document.activeElement)).toBe(true);
  await page.keyboard.press('End');
  await page.keyboard.type(' forward');
  // The stage is checked first and the file after it: the typed words have to reach both.
  await expect.poll(() => onStage().innerText()).toBe('How a jet engine pushes a plane forward');
  await expect.poll(saved).toContain('pushes a plane forward</h2>');
  // One undo takes back the whole of “ forward”, not its last letter.
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(() => title().inputValue()).toBe('How a jet engine pushes a plane');

  const first = await names();
  // The third tile goes 400 pixels to the left and lands in front: “fan” now stands before “intro”
  // and “steps”. The title field then shows the words of the moved scene, so moving a tile also
  // selects it.
  await drag(tile(2), -400);
  await expect.poll(names).toMatch(/^fan intro steps /);
  await expect.poll(() => title().inputValue()).toBe('More than a tonne of air a second');
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(names).toBe(first);

  const hold = studio().getByRole('slider', { name: 'Stays after the last word' });
  await tile(1).click();
  await expect.poll(() => hold.inputValue()).toBe('0.75');
  // Thirty pixels on the grip have to lengthen the hold from 0.75 to more than 1.5. The slider
  // gives its value as a string, hence the Number below.
  await drag(tile(1).locator('.vs-grip'), 30);
  await expect.poll(async () => Number(await hold.inputValue())).toBeGreaterThan(1.5);
  await studio().getByTestId('studio-undo').click();
  await expect.poll(() => hold.inputValue()).toBe('0.75');

  await tile(0).click();
  const data = () => page.frameLocator('iframe[src*="mode=edit"]').locator('[data-lxm-data]').textContent();
  // The whole data text is kept, so the undo at the end has to restore it exactly, not just bring
  // back some picture.
  const before = await data();
  await studio().getByRole('textbox', { name: 'Another picture' }).fill('In other colours');
  await studio().getByRole('button', { name: 'Draw again' }).click();
  await page.getByText('The new picture is in the video.').waitFor();
  expect(await data()).not.toBe(before);
  await studio().getByTestId('studio-undo').click();
  await expect.poll(data).toBe(before);
});

test('words that were typed last are saved, though the page is left at once', async () => {
  await title().fill('What pushes a plane');
  await page
    .getByRole('link', { name: 'Videos' })
    .or(page.getByRole('button', { name: 'Videos' }))
    .first()
    .click();
  // Nothing waits for a save before the page is left. Once the studio is gone from the document,
  // the words must still reach the file.
  await studio().waitFor({ state: 'detached' });
  await expect.poll(saved).toContain('>What pushes a plane</h');
});

test('a long line that is typed in one go is there after a reload', async () => {
  await page.goto(`${service.appOrigin}/app/${encodeURI(EXPLAINER)}`);
  const said = studio().getByLabel('What is said');
  await said.click();
  await page.keyboard.press('ControlOrMeta+End');
  // With 100 milliseconds between keys, these 77 characters take nearly eight seconds, and the
  // reload follows the last one directly. The check below looks for the beginning of the line, not
  // for all of it.
  await page.keyboard.type(' It pushes, and the plane follows, and nobody has to pull or to turn anything', {
    delay: 100,
  });
  await page.reload();
  await expect.poll(saved).toContain('It pushes, and the plane');
});

test('its film goes into a page, takes the place of an older one there, and is downloaded with its subtitles', async () => {
  await page.goto(`${service.appOrigin}/app/harbour/Videos`);
  const row = page.locator('[data-drive-row]').filter({ hasText: 'heart' });
  // Handed to chooseIn uncalled, and used again for the download at the end.
  const openMenu = () => row.click({ button: 'right' });
  await chooseIn(page, openMenu, page.getByText('Insert into a page'));
  await page.getByTestId('page-picker').waitFor();
  await page.keyboard.type('first aid');
  await page.keyboard.press('Enter');
  const films = page.frameLocator('iframe[src*="mode=edit"]').locator('.lx-motion-embed');
  // The page had one film and gets a second. The long timeout leaves room for making it.
  await expect.poll(() => films.count(), { timeout: 60_000 }).toBe(2);
  const copies = () => readdirSync(service.fileOf('harbour/Videos/First aid/media')).join(' ');
  expect(copies()).toContain('3f1c09ad');
  // The lookahead demands a copy with another eight-character tag than 3f1c09ad, so the older file
  // alone cannot satisfy it.
  expect(copies()).toMatch(/what-the-heart-does-all-day\.(?!3f1c09ad)\w{8}\.landscape\.mp4/);

  await films.first().click({ position: { x: 40, y: 40 } });
  await page.getByTestId('embed-update').click();
  // The update removes the older copy from the media folder, while the count stays at two: the
  // film is exchanged in its place, not added.
  await expect.poll(copies).not.toContain('3f1c09ad');
  expect(await films.count()).toBe(2);

  // The film is there by now, and needs no second making.
  await page
    .getByRole('link', { name: 'Videos' })
    .or(page.getByRole('button', { name: 'Videos' }))
    .first()
    .click();
  await chooseIn(page, openMenu, page.getByText('Download as MP4'));
  await page.getByTestId('export-start').click();
  const subtitles = page.getByRole('button', { name: 'Subtitles' });
  // Waiting for the download begins before the click, or a quick one would be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), subtitles.click()]);
  // Subtitles in SRT form: cue number 1 on its own line, then a start within the first second,
  // such as 00:00:00,250.
  expect(readFileSync((await download.path())!, 'utf8')).toMatch(/^1\n00:00:00,\d{3} --> /);
});
