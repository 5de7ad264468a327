// Files that are no pages are looked at in the running program, on this computer and on the service, where pages also
// get their thumbnails.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  docxOf,
  PDF_PASSWORD,
  pdfLine,
  pdfOf,
  pptxOf,
  shape,
} from '../apps/desktop/app/drive/viewer/test-files.ts';
import { ROOT } from '../scripts/folders.ts';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * The text is given as character codes, not as letters. The test looks for it as 日本語, so the
 * reader has to bring what it needs to turn such codes into characters.
 */
const JAPANESE = 'BT /F3 32 Tf 72 600 Td <93fa967b8cea> Tj ET';
/**
 * The long PDF has 300 pages: this one, then 299 whose index 0 to 298 gives "Sheet 2" to "Sheet
 * 300". The table has a header and 100,000 rows, the last being "row 100000", which a test below
 * looks for.
 */
const FILES = {
  'long.pdf': pdfOf([JAPANESE, ...Array.from({ length: 299 }, (_, page) => pdfLine(`Sheet ${page + 2}`))]),
  'locked.pdf': pdfOf([pdfLine('Secret')], PDF_PASSWORD),
  'broken.pdf': 'no pdf',
  'empty.pdf': '',
  'letter.docx': docxOf('<w:p><w:r><w:t>Dear Ben</w:t></w:r></w:p>'),
  'deck.pptx': pptxOf([{ shapes: shape({ role: 'type="title"', lines: ['The fair'] }), notes: 'Smile' }]),
  'rows.csv': `n\n${Array.from({ length: 100_000 }, (_, row) => `row ${row + 1}`).join('\n')}`,
  'shot.png': readFileSync(join(ROOT, 'docs/lumivex.png')),
};

let program: Program;
let service: SampleService;
/**
 * Filled by beforeAll. The keys serve as the workspace's part of the address in look, so they have
 * to be spelled as the addresses are.
 */
const windows = {} as Record<'~local' | 'harbour', Page>;

beforeAll(async () => {
  [program, service] = await Promise.all([startProgram(), startSampleService()]);
  // The same papers go into a folder on this computer and into one on the service, so that a test
  // can run against either by the name of the workspace.
  for (const folder of [join(program.workspace, 'Papers'), service.fileOf('harbour/Papers')]) {
    mkdirSync(folder, { recursive: true });
    for (const [name, content] of Object.entries(FILES)) writeFileSync(join(folder, name), content);
  }
  windows['~local'] = await program.open();
  windows.harbour = await service.open('ada', '/app/harbour/Papers/empty.pdf');
});
afterAll(() => Promise.all([program.end(), service.end()]));

/**
 * Each workspace has one window, which all tests share. A further call leads that same window to
 * another file, so a page returned earlier shows the new file from then on.
 */
async function look(workspace: keyof typeof windows, name: string): Promise<Page> {
  const page = windows[workspace];
  // The new address is resolved against the current one, so the window must already have been
  // opened on its own program or service.
  await page.goto(new URL(`/app/${workspace}/Papers/${name}`, page.url()).href);
  return page;
}

test.each(['~local', 'harbour'] as const)(
  'in %s a PDF is drawn, with the reader and its files from the app',
  async (workspace) => {
    const page = await look(workspace, 'long.pdf');
    await page.getByText('日本語').waitFor();
    // The End key on the first page's button leads to the last page, without scrolling through the
    // 298 in between.
    await page.getByRole('button', { name: 'Page 1', exact: true }).press('End');
    await page.getByRole('article', { name: 'Page 300' }).locator('canvas[data-rendered]').waitFor();
    await page.getByText('300 of 300').waitFor();
    // All 300 pages can be reached, but fewer than 60 canvases may exist at a time. A reader that
    // drew every page and kept it would fail here.
    expect(await page.locator('canvas').count()).toBeLessThan(60);
  },
);

test.each([
  ['locked.pdf', 'protected with a password'],
  ['broken.pdf', 'It may be damaged'],
  ['empty.pdf', 'There is nothing in this file'],
])('%s says what the matter is', async (name, text) => {
  await (await look('~local', name)).getByText(text).waitFor();
});

test('a document, a deck and the end of a long table are shown', async () => {
  const page = await look('~local', 'letter.docx');
  await page.frameLocator('iframe[title="letter.docx"]').getByText('Dear Ben').waitFor();
  await look('~local', 'deck.pptx');
  await page.getByRole('figure').filter({ hasText: 'The fair' }).getByText('Smile').waitFor();
  await look('~local', 'rows.csv');
  // The table is scrolled to its very end by script, and the last row has to appear there, which
  // shows that the file isn't cut off after its first rows.
  await page.locator('.fv-table').evaluate((table) => table.scrollTo(0, table.scrollHeight));
  await page.getByText('row 100000').waitFor();
});

test('a picture is turned and saved as a copy, which opens from the notice', async () => {
  const page = await look('~local', 'shot.png');
  await page.getByRole('button', { name: 'Edit picture' }).click();
  await page.getByRole('button', { name: 'Turn right' }).click();
  await page.getByRole('button', { name: 'Save a copy' }).click();
  // The event is sent straight to the button. An ordinary click would first wait until the notice
  // holds still and nothing covers it.
  await page.getByRole('button', { name: 'Open', exact: true }).dispatchEvent('click');
  // The name must go on after "shot" with a space, %20 in the address, and something more before
  // the ending. The picture it was made from, shot.png, doesn't match, so this is the copy.
  await page.waitForURL(/shot%20.+\.png/);
  const print = page.locator('.fv-print.fv-lands img');
  // One turn to the right swaps the sides. This says something as long as shot.png is wider than
  // it is high.
  expect(await print.evaluate((shown: HTMLImageElement) => shown.naturalHeight > shown.naturalWidth)).toBe(
    true,
  );
});

test('a picture is drawn again; a refusal is told and leaves it as it was', async () => {
  const page = await look('harbour', 'shot.png');
  const refusal = { status: 400, json: { message: 'This is a photograph' } };
  // The first request is answered here with a refusal and doesn't reach the service. With times
  // set to 1, the second goes through, so one test sees both outcomes.
  await page.route('**/images/redraw', (route) => route.fulfill(refusal), { times: 1 });
  await page.getByRole('button', { name: 'Redraw' }).click();
  await page.getByText('This is a photograph').first().waitFor();
  // Asking for a button that isn't disabled waits until the refused attempt is over and another
  // can be made.
  await page.getByRole('button', { name: 'Redraw', disabled: false }).press('Enter');
  // The new picture stands beside the old one under a name with a number. Were the refused attempt
  // to leave a file too, the number would be likely to differ.
  await page.getByRole('heading', { name: 'shot (2).png' }).waitFor();
  expect(readdirSync(service.fileOf('harbour/Papers'))).toContain('shot (2).png');
});

/** From the top, three bands that show a picture each: its own, and twice one that only whoever looks may see. */
const NOSY = `<style>body { margin: 0 } h1 { position: absolute } img, p { display: block; margin: 0; width: 100%; height: 250px }
  p { background: url("/api/v1/media/raw/ben/Private/pay.svg") }</style><h1>A nosy page</h1>
  <img src="media/own.svg"><img src="/api/v1/media/raw/ben/Private/pay.svg"><p></p>
  <script>parent.wasReached = true</script>`;

test("thumbnails are taken without a colleague's scripts, and show readers nothing out of other folders", async () => {
  // The page's own picture is blue and the one from Ben's private folder red, so a single pixel
  // tells which of the two was drawn.
  const colour = (fill: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="1024" height="250"><path fill="${fill}" d="M0 0H1024V250H0"/></svg>`;
  for (const [path, content] of [
    ['harbour/Notes/Nosy.html', NOSY],
    ['harbour/Notes/media/own.svg', colour('#00f')],
    ['ben/Private/pay.svg', colour('#f00')],
  ] as const) {
    mkdirSync(dirname(service.fileOf(path)), { recursive: true });
    writeFileSync(service.fileOf(path), content);
  }
  const thumbnail = (page: Page) =>
    page.locator('[data-drive-row][aria-label="Nosy"] img[src*="/thumbnails/"]');
  const address = '/app/harbour/?view=files&at=Notes';
  // Ben comes first because the red picture is his: the thumbnail is taken in the window of
  // someone who may see it, which is the case in which it could leak to others.
  const ben = await service.open('ben', address);
  // It is taken when the window has nothing else to do.
  await thumbnail(ben).waitFor({ timeout: 100_000 });
  // The page's script would have set this on the window around it. Still undefined after the
  // thumbnail was taken, it shows that the script didn't get that far.
  expect(await ben.evaluate('window.wasReached')).toBeUndefined();
  const chiara = await service.open('chiara', address);
  // The image element can be there before its data is, with a natural width of 0. Drawing it at
  // that point would leave the bands empty and make the last two look right for the wrong reason.
  await expect
    .poll(() => thumbnail(chiara).evaluate((picture: HTMLImageElement) => picture.naturalWidth))
    .toBe(480);
  const bands = await thumbnail(chiara).evaluate((picture: HTMLImageElement) => {
    const context = document.createElement('canvas').getContext('2d')!;
    // Of a page 1024 wide, a thumbnail of 480 makes each band of 250 about 117 high. The bands
    // then begin near 0, 117 and 234, and 60, 175 and 290 lie close to their middles.
    return [60, 175, 290].map((top) => {
      // Shifting the picture by -400 and -top brings its pixel at (400, top) to the canvas's
      // corner, the one pixel that is read. At 400 it is well away from the left edge, where the
      // heading lies over the first band.
      context.drawImage(picture, -400, -top);
      const [red = 0, , blue = 0] = context.getImageData(0, 0, 1, 1).data;
      // The limits of 200 and 50 leave room for colours that scaling has changed a little. White
      // is high in both red and blue and so counts as "none".
      return red > 200 && blue < 50 ? 'theirs' : blue > 200 && red < 50 ? 'own' : 'none';
    });
  });
  // The page's own picture must be there, or an empty thumbnail would pass too. The second band
  // tries an image element and the third a background in the styles; both have to stay blank.
  expect(bands).toEqual(['own', 'none', 'none']);
}, 180_000);
