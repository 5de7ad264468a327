// What people put into a page from the bar over it: it lands where they were writing, and they go on there.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import jsqr from 'jsqr';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ROOT } from '../scripts/folders.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

const PICTURE = join(ROOT, 'docs/lumivex.png');

let program: Program;
/**
 * The tests share this page and its frame and run in order: the pictures that one uploads are
 * those that the next one replaces and deletes.
 */
let page: Page;
let frame: Frame;
/**
 * Reads the file anew at each call, so it can be polled until the editor has saved.
 */
const saved = () => readFileSync(join(program.workspace, 'Notes.html'), 'utf8');

beforeAll(async () => {
  program = await startProgram();
  const text = blankDocumentHtml('Notes').replace(/<h1.*\n.*<\/p>/, '<h1>Notes</h1>\n<p>Bread and salt</p>');
  writeFileSync(join(program.workspace, 'Notes.html'), text);
  page = await program.open();
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  frame = await documentFrame(page);
}, 60_000);
afterAll(() => program?.end());

const toLastLine = async () => {
  // Clicking the last paragraph gives the frame the keyboard, and Control+End leaves whatever it
  // belongs to. The typed line break is pressed as Enter and opens an empty line for the
  // insertion.
  await frame.locator('p').last().click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\n');
};

test('a table of the wanted size is found by its name, and its first cell is written in at once', async () => {
  await toLastLine();
  await page.getByTestId('toolbar-insert').click();
  await page.keyboard.type('table');
  await page.getByTestId('insert-tile-insert.table').waitFor();
  await page.keyboard.press('Enter');
  // One step down from the size offered first; the table then has the four rows counted below.
  await page.getByTestId('insert-sizes').press('ArrowDown');
  await page.keyboard.press('Enter');
  await frame.locator('table').waitFor();
  // Nothing is clicked in between, so the letters show where the caret was put.
  await page.keyboard.type('Flour');
  await expect.poll(() => frame.locator('table th').first().textContent()).toBe('Flour');
  expect(await frame.locator('tr').count()).toBe(4);
});

test('two uploaded pictures of one name are both there, and stay after a reload', async () => {
  for (let count = 1; count <= 2; count++) {
    await toLastLine();
    await page.getByTestId('toolbar-more').click();
    await page.getByTestId('toolbar-image').click();
    const gallery = page.getByTestId('media-gallery');
    await gallery.locator('input[type=file]').setInputFiles(PICTURE);
    // The upload is done when the new picture is there and picked. Inserting before that would
    // have nothing to insert.
    await gallery.locator('.mg-pick[aria-pressed=true]').waitFor();
    await page.getByTestId('media-insert').click();
    await expect.poll(() => frame.locator('img').count()).toBe(count);
    // Written right after the insertion, it shows that the caret is back in the page. The second
    // text also tells when the file is complete enough to reload.
    await page.keyboard.type(`after ${count}`);
  }
  await expect.poll(saved).toContain('after 2');
  // The star allows for something before the name, by which the second file keeps from overwriting
  // the first.
  expect(globSync('media/*lumivex.png', { cwd: program.workspace })).toHaveLength(2);
  await page.reload();
  // The reload throws the old frame away, so the shared variable has to be set again for this test
  // and those after it.
  frame = await documentFrame(page);
  const widths = () =>
    frame.locator('img').evaluateAll((all) => all.map((img) => (img as HTMLImageElement).naturalWidth));
  // A picture that fails to load has a natural width of 0, so 1280 shows that both files are
  // really served, not just named.
  await expect.poll(widths).toEqual([1280, 1280]);
});

test('a picture is replaced by another one of the gallery, and the one that is left over is thrown away', async () => {
  const sources = () => frame.locator('img').evaluateAll((all) => all.map((img) => img.getAttribute('src')));
  const [first, second] = await sources();
  await frame.locator('img').last().click();
  await frame.getByRole('button', { name: 'Change source' }).click();
  const tiles = page.getByTestId('media-gallery').locator('.mg-pick');
  // The last tile is the picture uploaded first, as the next check shows: both places then have
  // the source `first`. The first tile is therefore `second`, which no place uses any more and
  // which is deleted below.
  await tiles.last().dblclick();
  await expect.poll(sources).toEqual([first, first]);

  await toLastLine();
  await page.getByTestId('toolbar-more').click();
  await page.getByTestId('toolbar-image').click();
  await page.getByTestId('media-mark').click();
  await tiles.first().click();
  await page.getByTestId('media-delete-go').click();
  // More than one button may bear this name by now; the last one belongs to the question that was
  // just opened.
  await page.getByRole('button', { name: 'Delete', exact: true }).last().click();
  await expect.poll(() => globSync('media/*lumivex.png', { cwd: program.workspace })).toHaveLength(1);
  expect(globSync('media/*lumivex.png', { cwd: program.workspace })).not.toContain(second);
  // Leaves the gallery, which would otherwise lie over the page in the next test.
  await page.keyboard.press('Escape');
});

test('an equation is written among the words, and changed by a double click', async () => {
  await toLastLine();
  await page.keyboard.type('Area ');
  await page.getByTestId('toolbar-insert').click();
  await page.getByTestId('insert-tile-insert.inlineEquation').click();
  await page.getByTitle('x^{}').click();
  // The caret has to stand between the braces: `x^{` is three characters long. The `2` typed there
  // makes `x^{2}`, not `x^{}2`.
  await expect
    .poll(() => page.getByTestId('equation-tex').evaluate((el) => (el as HTMLTextAreaElement).selectionStart))
    .toBe(3);
  await page.keyboard.type('2');
  await page.keyboard.press('Enter');
  const equation = frame.locator('[data-lx-equation]');
  await equation.waitFor();
  await page.keyboard.type(' grows');
  // The equation's own text is left open in the middle. What counts is that the words before and
  // after it share one paragraph with it.
  await expect.poll(() => equation.locator('xpath=..').textContent()).toMatch(/^Area\s.*\sgrows$/);
  expect(await equation.getAttribute('data-lx-tex')).toBe('x^{2}');

  await equation.dblclick();
  await page.getByTestId('equation-tex').fill('y');
  await page.keyboard.press('Enter');
  await expect.poll(saved).toContain('data-lx-tex="y"');
});

test('a size and an alignment leave the words selected, and the panel open', async () => {
  // Near the left edge the double click hits `Bread` and selects just this word.
  await frame.getByText('Bread and salt').dblclick({ position: { x: 10, y: 8 } });
  await page.getByTestId('docbar-format').click();
  const panel = page.locator('.fpn');
  // More than is allowed: 1000 goes in, and the file is expected to say 400px.
  await panel.getByRole('textbox', { name: 'Size' }).fill('1000');
  await page.keyboard.press('Enter');
  await panel.getByRole('button', { name: 'Right' }).click();
  await page.keyboard.press('Escape');
  // Typing replaces what is selected. If the panel had lost the selection, `Pepper` wouldn't stand
  // alone in the span that carries the size.
  await page.keyboard.type('Pepper');
  await expect
    .poll(saved)
    .toMatch(/<p[^>]*text-align: ?right[^>]*><span[^>]*font-size: ?400px[^>]*>Pepper ?<\/span>/);
});

test('“/” leads on to the palette, which finds what is typed while the page keeps the keyboard', async () => {
  await toLastLine();
  const menu = frame.locator('.lxk-im:not([data-lxk-leaving])');
  const palette = page.getByTestId('toolbar-live-insert-palette');
  await page.keyboard.type('/');
  await menu.getByText('More…').waitFor();
  await page.keyboard.press('ArrowUp');
  // Goes down row by row until the active one is `More…`, so the test doesn't depend on how many
  // rows there are.
  while (!(await menu.locator('[data-active]').textContent())?.startsWith('More'))
    await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await palette.waitFor();
  // After the Backspace and the `o` the search reads `quo`, which leaves one entry. So the palette
  // has to follow deletions as well as letters, though the focus stays in the page.
  await page.keyboard.type('qux');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('o');
  await expect.poll(() => palette.getByRole('menuitem').count()).toBe(1);
  await page.keyboard.press('Enter');
  // Only when the palette is gone are letters text again and no longer a search.
  await palette.waitFor({ state: 'detached' });
  await page.keyboard.type('Said');
  await expect.poll(() => frame.locator('blockquote').textContent()).toBe('Said');
});

test('a QR code leads to the page on the web', async () => {
  // The other tests work in the workspace on this computer; an address on the web needs a service,
  // which is ended even if a check fails.
  const service = await startSampleService();
  try {
    const ada = await service.open('ada', '/app/harbour/Spring%20fair/Plan/index.html');
    const plan = await documentFrame(ada);
    await plan.locator('p').first().click();
    await ada.getByTestId('toolbar-insert').click();
    await ada.getByTestId('insert-tile-qr').click();
    await ada.getByTestId('insert-qr-page').click();
    const code = plan.locator('[data-lx-qr] svg');
    const side = 360;
    const pixels = await code.evaluate(async (svg, size) => {
      const image = new Image(size, size);
      image.src = `data:image/svg+xml,${encodeURIComponent(svg.outerHTML)}`;
      await image.decode();
      const canvas = new OffscreenCanvas(size, size).getContext('2d')!;
      canvas.drawImage(image, 0, 0, size, size);
      // Four numbers per pixel, 360 × 360 × 4 = 518,400 in all. They leave the browser as a plain
      // array and become a typed one again for the reader.
      return [...canvas.getImageData(0, 0, size, size).data];
    }, side);
    // Its types take it for a module inside a module.
    const readCode = jsqr as unknown as typeof jsqr.default;
    // The reader gives null when it finds no code; `read` is then undefined and the comparison
    // fails.
    const read = readCode(new Uint8ClampedArray(pixels), side, side)?.data;
    expect(read).toBe(await plan.locator('[data-lx-qr] a').getAttribute('href'));
    // The code has to hold the address of the published page, with the workspace as part of the
    // host, and not the `/app/` address at which Ada edits it.
    expect(read).toMatch(/^http:\/\/harbour\.sites\.[^/]+\/Spring%20fair\/Plan\/index\.html$/);
  } finally {
    await service.end();
  }
});
