// Somebody copies an article and a screenshot and pastes them into a page: both are in its file, and undo takes each back.
import { globSync, readdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The script inside the article must not come along: the text expected after the paste goes from
 * the picture straight to "The end."
 */
const ARTICLE = `<!doctype html><meta charset="utf-8"><body style="font: 18px Georgia; color: #202122">
<article><h2>An article</h2><p>With <b>bold</b> words.</p><p><img src="/photo.png" alt="A photo"></p>
<script>document.title = 'ran'</script><p>The end.</p></article>`;
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAoAAAAKCAIAAAACUFjqAAAAEklEQVR4nGP8z4APMOGVHbHSAEEsAROxCnMTAAAAAElFTkSuQmCC',
  'base64',
);

/** Another site. */
const site = createServer((request, response) => {
  // Any address but that of the picture answers with the article.
  const isPicture = request.url === '/photo.png';
  response.writeHead(200, {
    'Content-Type': isPicture ? 'image/png' : 'text/html',
    'Access-Control-Allow-Origin': '*',
  });
  // The header above lets pages of another origin read the answer, so the picture can be fetched
  // from the program's address as well.
  response.end(isPicture ? PICTURE : ARTICLE);
});

let program: Program;
let page: Page;
let article: Page;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is read back below for the address.
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  program = await startProgram();
  page = await program.open();
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // Both pages share one browser context, so the permissions granted above hold for the article's
  // page too.
  article = await page.context().newPage();
  await article.goto(`http://127.0.0.1:${(site.address() as AddressInfo).port}/`);
  await page.bringToFront();
  await page.getByTestId('first-page').click();
  await documentFrame(page);
  await page.keyboard.type('Notes');
  await page.keyboard.press('Enter');
}, 60_000);
afterAll(async () => {
  await program?.end();
  site.close();
});

/**
 * The folder and file are looked up on each call, since the program names them. The pattern finds
 * pages exactly one folder deep, and the first is taken.
 */
const file = (): string => join(program.workspace, globSync('*/*.html', { cwd: program.workspace })[0]!);
/**
 * Takes out what differs from run to run, so that whole stretches of markup can be compared: the
 * editor's own attributes, the digits before a media name ("media/123-photo.png" becomes
 * "media/photo.png"), and white space between tags.
 */
const saved = (): string =>
  readFileSync(file(), 'utf8')
    .replace(/ data-(lumivex-ele-id|lx-placeholder)="[^"]*"/g, '')
    .replace(/media\/\d+-/g, 'media/')
    .replace(/>\s+</g, '><');

test('an article comes in with its picture, in the look of the document', async () => {
  await article.bringToFront();
  await article.evaluate(() => getSelection()!.selectAllChildren(document.querySelector('article')!));
  await article.keyboard.press('Control+c');
  await page.bringToFront();
  await page.keyboard.press('Control+v');
  await expect
    .poll(saved)
    .toContain(
      '<h2>An article</h2><p>With <b>bold</b> words.</p><p><img src="media/photo.png" alt="A photo"></p><p>The end.</p>',
    );
  // The picture must be stored once, in the media folder beside the page.
  expect(readdirSync(join(dirname(file()), 'media'))).toHaveLength(1);
  // One undo has to take back text and picture together, yet leave the heading that was typed
  // before.
  await page.keyboard.press('Control+z');
  await expect.poll(saved).not.toContain('An article');
  expect(saved()).toContain('<h1>Notes</h1>');
});

test('a picture alone is uploaded, and is one step too', async () => {
  // Only a PNG goes onto the clipboard, with no HTML beside it, so the paste can't take the
  // picture from an address in copied markup.
  await page.evaluate(async () => {
    const canvas = document.createElement('canvas');
    canvas.getContext('2d')!.fillRect(0, 0, 100, 100);
    const picture = await new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!)));
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
  });
  // The caret goes to the end of the text, where the new paragraph is expected.
  await page.keyboard.press('Control+End');
  await page.keyboard.press('Control+v');
  await expect.poll(saved).toContain('<p><img src="media/image.png" alt="image"></p>');
  // A blob address means something only while the page that made it lives, so the file must name
  // the stored picture instead.
  expect(saved()).not.toContain('blob:');
  await page.keyboard.press('Control+z');
  // No picture at all may be left, which also relies on the test before having undone its own.
  await expect.poll(saved).not.toContain('<img');
});
