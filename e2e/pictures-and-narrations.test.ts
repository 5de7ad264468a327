// Pictures and narrations that Vyr makes for a page, asked for while writing: at the service, and by this computer alone.
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const PAGE = 'harbour/Spring fair/Gulls/index.html';
/**
 * The dot does not match a line break, so the pattern takes the heading's line and the paragraph's
 * line after it. If the blank document had another shape, nothing would be replaced and the tests
 * would not find their sentence.
 */
const TEXT = blankDocumentHtml('Gulls').replace(/<h1.*\n.*<\/p>/, '<h1>Gulls</h1>\n<p>They are loud.</p>');

/**
 * spawnSync sets error when the program can't be started, for example when it isn't installed. The
 * exit code is not looked at.
 */
const canSpeak = !spawnSync('espeak-ng', ['--version']).error;

let folder: string;
let service: SampleService;
let program: Program;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  // Both files must exist before the program starts, as their paths are handed over at the start.
  // The model is four letters long; the engine named below is the test engine.
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  writeFileSync(join(folder, 'answers.json'), '[]');
  // The two don't depend on each other, so they start side by side. The pace given to the service
  // resolves at once, so it adds no waiting.
  [service, program] = await Promise.all([
    startSampleService({ aiPace: async () => {} }),
    startProgram('', {
      LX_DEVICE_ENGINE: fileURLToPath(
        new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
      ),
      LX_DEVICE_MODEL: join(folder, 'model.gguf'),
      LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
    }),
  ]);
}, 60_000);
afterAll(async () => {
  // Both are ended before the folder is removed, because the program was given files inside it.
  await Promise.all([program?.end(), service?.end()]);
  rmSync(folder, { recursive: true, force: true });
});

/** On a new line at the end of the page. */
async function ask(page: Page, frame: Frame, wish: string, row: string): Promise<void> {
  // The click puts the caret into the document, and the keys then take it to the end and onto a
  // line of its own, where the slash opens the menu.
  await frame.getByText('They are loud.').click();
  await page.keyboard.press('Control+End');
  await page.keyboard.press('Enter');
  await page.keyboard.type(`/${wish}`);
  // A menu on its way out can still be in the page for a moment. Leaving out the marked ones keeps
  // the press on the live menu.
  await frame.locator('.lxk-im:not([data-lxk-leaving])').getByText(row).first().click();
}

test('at the service a picture is drawn into the page, and drawn again', async () => {
  // The folder of this page is not there yet, and writing the file would fail without it.
  mkdirSync(dirname(service.fileOf(PAGE)), { recursive: true });
  writeFileSync(service.fileOf(PAGE), TEXT);
  const page = await service.open('ada', `/app/${encodeURI(PAGE)}`);
  const frame = await documentFrame(page);
  await ask(page, frame, 'illustration of a gull', 'Drawn picture');
  const picture = frame.locator('figure.lx-el-figure img');
  await picture.waitFor();
  // decode() rejects when the picture can't be read, so this checks the image data as well as the
  // width.
  expect(await picture.evaluate((img: HTMLImageElement) => img.decode().then(() => img.naturalWidth))).toBe(
    1280,
  );
  // Each drawing has an address of its own. The address remembered here tells a new drawing from
  // the old one, and shows that undo brings back the very same file.
  const src = await picture.getAttribute('src');
  await picture.click();
  await frame.locator('[data-veskarune-overlay="change-image-action"]').click();
  await page.getByTestId('picture-drawing').getByRole('textbox').fill('At night');
  await page.keyboard.press('Enter');
  await expect.poll(() => picture.getAttribute('src')).not.toBe(src);
  await page.keyboard.press('Control+z');
  await expect.poll(() => picture.getAttribute('src')).toBe(src);

  // The second way to the same box, through the menu of the right button. After the undo the
  // picture has its first address again, so src still serves for the comparison.
  await picture.click({ button: 'right' });
  await page.getByTestId('popup-more').click();
  await page.getByTestId('tool-draw-again').click();
  await page.getByTestId('picture-drawing').getByRole('textbox').fill('In the rain');
  await page.keyboard.press('Enter');
  await expect.poll(() => picture.getAttribute('src')).not.toBe(src);
});

test('this computer reads a dialogue aloud, with a line more and another voice, and it goes into a page', async ({
  skip,
}) => {
  // The speech in this test and the next needs this program, so they are skipped where it is
  // missing.
  skip(!canSpeak, 'espeak-ng is not installed');
  writeFileSync(join(program.workspace, 'Tides.html'), TEXT);
  const page = await program.open();
  await page.getByTestId('rail-new').click();
  await page.getByRole('menuitem', { name: /^Audio/ }).click();
  const dialog = page.getByTestId('audio-project');
  await dialog.getByRole('button', { name: 'Read my own words' }).click();
  // The name before the colon becomes the speaker, which is how a field called Voice of Ben comes
  // to exist below.
  await dialog.getByRole('textbox').fill('Ada: High water at ten.\nBen: And low water?');
  await page.getByTestId('audio-write').click();
  await dialog.getByLabel('Voice of Ben').selectOption('boy');
  // The last button belongs to Ben's line, so the new line follows it. The words are typed without
  // a click, so the new line must have taken the focus.
  await dialog.getByRole('button', { name: 'Add a line below' }).last().click();
  await page.keyboard.type('At four.');
  await page.getByTestId('audio-make').click();
  // The duration is NaN until the browser has read the recording, and || 0 turns that into 0 so
  // the poll goes on. After rounding, more than 2 means at least 2.5 seconds: 2.4 becomes 2 and
  // fails, 2.5 becomes 3 and passes.
  const seconds = () =>
    dialog.locator('audio').evaluate((audio) => Math.round((audio as HTMLAudioElement).duration || 0));
  await expect.poll(seconds).toBeGreaterThan(2);
  // Looks at the top of the workspace alone, as readdirSync does not go into folders. Changing a
  // voice and adding a line must not have left a second recording.
  expect(readdirSync(program.workspace).filter((name) => name.endsWith('.m4a'))).toHaveLength(1);

  await page.getByTestId('audio-insert').click();
  await page.getByTestId('page-picker').getByText('Tides').click();
  // Choosing the page leads to it, so its frame is fetched only now.
  const frame = await documentFrame(page);
  await expect
    .poll(() =>
      frame.locator('audio').evaluate((audio) => Math.round((audio as HTMLAudioElement).duration || 0)),
    )
    .toBeGreaterThan(2);
});

test('this computer writes a narration, speaks it and puts it into the page', async ({ skip }) => {
  skip(!canSpeak, 'espeak-ng is not installed');
  writeFileSync(join(program.workspace, 'Gulls.html'), TEXT);
  const page = await program.open();
  await page.goto(new URL('/app/~local/Gulls.html', page.url()).href);
  const frame = await documentFrame(page);
  await ask(page, frame, 'narration about gulls', 'Narration');
  await frame.locator('figure.lx-el-audio audio').waitFor();
  const media = join(program.workspace, 'media');
  // The recording lies in the media folder beside the page, under a name the test doesn't know, so
  // it is found by its ending.
  const recording = readdirSync(media).find((name) => name.endsWith('.m4a'));
  // More than 1000 bytes rules out a file that was created and left empty.
  expect(statSync(join(media, recording!)).size).toBeGreaterThan(1000);
});
