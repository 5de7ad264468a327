// A document gets a cover of one's own, a video, and the picture that its placeholder asks for: on this computer and on a
// service, with real presses and keys, and all of it is there when the page is opened again.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Locator, Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/**
 * The placeholder stands between two paragraphs. Last gives the test a place below the picture to
 * click, where the video then goes.
 */
const PAGE = blankDocumentHtml('Notes').replace(
  /<h1.*\n.*<\/p>/,
  '<h1>Notes</h1>\n<p>First</p><div data-lumivex-placeholder="image"></div><p>Last</p>',
);
/** Upright, so that it can be moved in a wide band. */
const PICTURE = {
  name: 'Old Harbour.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAIAAAADCAIAAAA2iEnWAAAAF0lEQVR4nGM4UaEBRAwnKlKACEgtACIAYzkJ2ffIcAcAAAAASUVORK5CYII=',
    'base64',
  ),
};

/**
 * Each test adds the end of what it started right after starting it, so it is ended even when a
 * later step fails.
 */
const ends: (() => Promise<void>)[] = [];
afterAll(() => Promise.all(ends.map((end) => end())));

test('in the workspace on this computer', async () => {
  const program = await startProgram();
  ends.push(() => program.end());
  mkdirSync(join(program.workspace, 'Fair'), { recursive: true });
  const file = join(program.workspace, 'Fair/Notes.html');
  writeFileSync(file, PAGE);
  const page = await program.open();
  await page.goto(new URL('/app/~local/Fair/Notes.html', page.url()).href);
  // The same steps run here and on the service. The function passed along reads the file anew at
  // each call, so play can poll what is really on disk.
  await play(page, () => readFileSync(file, 'utf8'));
}, 240_000);

test('on a service', async () => {
  const service = await startSampleService();
  ends.push(() => service.end());
  const file = service.fileOf('harbour/Spring fair/Notes.html');
  writeFileSync(file, PAGE);
  const address = '/app/harbour/Spring fair/Notes.html';
  // Ben's page is opened before Ada begins, so all that he shows later has reached him while it
  // was open.
  const bens = await documentFrame(await service.open('ben', address));
  await play(await service.open('ada', address), () => readFileSync(file, 'utf8'));
  // A colleague sees it all without opening the page again.
  await bens.getByText('Below the video').waitFor();
  // The file's name is made from Old Harbour.png, in small letters with a hyphen for the space,
  // behind a number.
  expect(await bandOf(bens)).toMatch(/media\/cover-\d+-old-harbour\.png/);
}, 240_000);

/**
 * Works through cover, placeholder, video and reload in one go. The later checks count on the
 * earlier steps, so their order matters. The argument saved returns the page as stored, which may
 * lag behind the screen and is therefore mostly polled.
 */
async function play(page: Page, saved: () => string): Promise<void> {
  const frame = await documentFrame(page);
  await giveCover(page, frame);
  // Three numbers are kept. The first stays at 50, the arrow key moves the second, and one press
  // of plus makes the third 110. The second is left open, so 50 47.5 110 would pass.
  await expect.poll(saved).toMatch(/<article[^>]* data-lx-doc-cover-frame="50 \d[\d.]* 110"/);

  // The cover is folded away, and comes back.
  await pointAtHead(page, frame);
  await frame.getByRole('button', { name: 'Hide cover' }).click();
  // Hiding renames the attribute and keeps its value. The text awaited after showing is not part
  // of this one, so the two checks can't be mistaken for each other.
  await expect.poll(saved).toContain('data-lx-doc-cover-hidden="image"');
  await frame.getByRole('button', { name: 'Show cover' }).click();
  await expect.poll(saved).toContain('data-lx-doc-cover="image"');

  // The placeholder itself is the button that asks for a file.
  await choose(page, frame.locator('[data-lumivex-placeholder]'));
  // The alternative text is the file's name without its ending.
  const picture = frame.locator('[data-lx-doc-tab] img[alt="Old Harbour"]');
  await picture.waitFor();
  // Waits until the page reports that it has finished with the picture, so that the press and the
  // deletion below don't fall into the middle of the work.
  await frame.getByText('All done').waitFor();

  // A press selects the picture; what deletes it can be undone.
  await picture.click();
  // This button shows that the picture is selected. Backspace acts on the selection, so it must
  // not come earlier.
  await frame.getByRole('button', { name: 'Change source' }).waitFor();
  await page.keyboard.press('Backspace');
  await picture.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+z');
  await picture.waitFor();

  await frame.getByText('Last').click();
  await runCommand(page, 'Video');
  await frame.getByLabel('Address').fill('https://youtu.be/dQw4w9WgXcQ');
  await page.keyboard.press('Enter');
  await frame.locator('[data-veskarune-embed]').waitFor();
  // Nothing is clicked first: once the video is in, the caret must already stand in a paragraph
  // below it.
  await page.keyboard.type('Below the video');
  // The s flag lets the dot run across line breaks, so the pattern checks that the words come
  // after the video wherever the lines break.
  await expect.poll(saved).toMatch(/data-veskarune-embed="youtube".*<p[^>]*>Below the video/s);

  // Taken once the last words are stored. The comparison at the end shows that merely opening the
  // page again writes no change.
  const before = saved();
  await page.reload();
  const again = await documentFrame(page);
  await again.getByText('Below the video').waitFor();
  // An element that fits both halves of the selector counts once. The video must be a direct child
  // of the tab, while pictures count at any depth.
  expect(await again.locator('[data-lx-doc-tab] > [data-veskarune-embed], [data-lx-doc-tab] img').count()).toBe(
    3,
  );
  // Cuts the address out of url("…"). Fetching it from within the frame proves that the cover's
  // file is really served, which the style alone would not show.
  const address = /url\("(.*)"\)/.exec(await bandOf(again))![1]!;
  expect(await again.evaluate(async (src) => (await fetch(src)).headers.get('content-type'), address)).toBe(
    'image/png',
  );
  expect(saved()).toBe(before);
}

/**
 * The cover is no element of its own but the background of the tab's ::before, so it can only be
 * read from the computed style. Without a background the result is the word none.
 */
function bandOf(frame: Frame): Promise<string> {
  return frame
    .locator('[data-lx-doc-tab]')
    .evaluate((tab) => getComputedStyle(tab, '::before').backgroundImage);
}

async function giveCover(page: Page, frame: Frame): Promise<void> {
  await pointAtHead(page, frame);
  await frame.getByRole('button', { name: 'Add cover' }).click();
  await choose(page, frame.getByRole('button', { name: 'Upload a picture' }));
  await frame.locator('[data-lx-doc-cover="image"]').waitFor();
  // Repositioning waits until the upload has ended. The wait is also satisfied if the notice is
  // already gone.
  await frame.getByText('Uploading your picture').waitFor({ state: 'detached' });
  // Choosing a file has taken the pointer away from the head, so it is brought back before the
  // next button is pressed.
  await pointAtHead(page, frame);
  await frame.getByRole('button', { name: 'Reposition' }).click();
  // One step up and one step larger, then Enter to keep it. play checks the numbers that come of
  // this.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('+');
  await page.keyboard.press('Enter');
}

/** Just above the title, where a cover is or would be. */
async function pointAtHead(page: Page, frame: Frame): Promise<void> {
  const title = (await frame.locator('h1').boundingBox())!;
  // Goes down into the page first, so that the pointer really moves back over the head even if it
  // was there already.
  await page.mouse.move(title.x + 90, title.y + 200);
  // With a cover the pointer goes further up, to be well inside it. For a title at 300 that is 240
  // with a cover and 276 without.
  const above = (await frame.locator('[data-lx-doc-cover]').count()) ? 60 : 24;
  await page.mouse.move(title.x + 90, title.y - above, { steps: 3 });
}

async function choose(page: Page, door: Locator): Promise<void> {
  // The wait is set up before the press, as the chooser may open at once. No dialog of the system
  // has to be handled; the file is given to the chooser from memory.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), door.click()]);
  await chooser.setFiles(PICTURE);
}

async function runCommand(page: Page, name: string): Promise<void> {
  // Opens the command menu by its keys, so the command applies where the caret stands. Callers
  // must have put it there.
  await page.keyboard.press('Alt+/');
  await page.getByTestId('menu-search').getByRole('combobox').fill(name);
  await page.getByRole('option', { name }).first().click();
}
