// Pages leave the program as files of others: what was typed a moment ago is in them, the shown tab of a sheet, and for
// readers a code that leads to the live page.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { codeOnLastSheet, hasPoppler, paperOf, wordsOfSheets } from '../apps/desktop/main/exports/test-pdf.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { buildLiveDataSnippet } from '../shared/page/live-data.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/**
 * The smallest deck that serves the test: one slide, one box and the heading “We go”, which the
 * test goes on writing.
 */
const DECK = `<!doctype html><html lang="en"><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>
<section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:6%;top:30%;width:80%;height:46%"><h1>We go</h1></div></section>
</div></body></html>`;

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  writeFileSync(join(program.workspace, 'Trip.html'), blankDocumentHtml('Trip'));
  writeFileSync(join(program.workspace, 'Talk.html'), DECK);
  const sheet = '../apps/service/workspaces/sample/harbour/Spring fair/Budget/index.html';
  // The sample sheet is copied into the workspace. Its path is resolved from the folder of this
  // test, not from the one the run was started in.
  writeFileSync(join(program.workspace, 'Budget.html'), readFileSync(join(import.meta.dirname, sheet)));
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

async function open(name: string): Promise<void> {
  // The path begins with a slash, so of the present address only the origin is kept. The page must
  // therefore have been opened by the program before.
  await page.goto(new URL(`/app/~local/${name}`, page.url()).href);
}

/** Chooses a format in the dialog and answers the file that is downloaded. */
async function exported(on: Page, format: string): Promise<{ name: string; bytes: Uint8Array }> {
  await on.getByTestId(`export-${format}`).click();
  // Both promises start together: the download is awaited before the click that causes it. A
  // minute is allowed because the file is made first.
  const [download] = await Promise.all([
    on.waitForEvent('download', { timeout: 60_000 }),
    on.getByTestId('export-confirm').click(),
  ]);
  // The dialog has to close by itself and the message has to name the very file, so every export
  // that goes through here checks both.
  await on.getByTestId('export-chooser').waitFor({ state: 'detached' });
  const name = download.suggestedFilename();
  await on.getByText(`“${name}” is in your downloads`).waitFor();
  return { name, bytes: new Uint8Array(readFileSync(await download.path())) };
}

/**
 * The default is read at each call, after beforeAll has assigned page. Tests with a page of their
 * own pass it in.
 */
async function openExport(on = page): Promise<void> {
  await on.getByTestId('bar-menu-file').click();
  await on.getByTestId('menu-file.export').click();
}

async function runCommand(name: string): Promise<void> {
  await page.getByRole('button', { name: 'All commands' }).click();
  await page.getByTestId('menu-search').getByRole('combobox').fill(name);
  // A name matches any option that contains it, so the first match is taken.
  await page.getByRole('option', { name }).first().click();
}

test('a PDF holds what was typed a moment ago, on the paper and with the numbers that were chosen', async () => {
  await open('Trip.html');
  const frame = await documentFrame(page);
  await runCommand('Page setup');
  await page.getByRole('button', { name: 'Pages' }).click();
  await page.getByLabel('Paper').selectOption('a5');
  await page.getByRole('button', { name: 'Landscape' }).click();
  await page.getByRole('button', { name: 'Apply' }).click();
  await runCommand('Page numbers');
  // Attached is enough: the number has to be in the document, whether or not it can be seen on the
  // screen.
  await frame.locator('footer [data-lx-field="page"]').waitFor({ state: 'attached' });
  // The click comes after the setup and the page number, so that the caret is in the heading. The
  // export then follows the typing without waiting for a save, which is what the test is about.
  await frame.locator('h1').click();
  await page.keyboard.type('We go by train');
  await openExport();
  const { name, bytes } = await exported(page, 'pdf');
  expect(name).toBe('Trip.pdf');
  // One entry per sheet: a single sheet with the page number 1 and the heading.
  expect(await wordsOfSheets(bytes)).toEqual(['1 We go by train']);
  // A5 lying on its side is 210 × 148 millimetres, which is 8.27 × 5.83 inches, rounded to one
  // decimal.
  expect(await paperOf(bytes)).toBe('8.3 × 5.8');
  // Writing goes on where it was.
  await page.keyboard.type(', early');
  await frame.getByText('We go by train, early').waitFor();
});

test('a deck leaves as a presentation, with what was written on its slide a moment ago', async () => {
  await open('Talk.html');
  const frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.locator('h1').dblclick();
  // Either the heading itself or something around it may have become editable; both are accepted.
  await frame.locator('h1[contenteditable="true"], [contenteditable="true"] h1').waitFor();
  // The double click may leave a word selected, and typing would replace it. End puts the caret
  // behind “We go” first.
  await page.keyboard.press('End');
  await page.keyboard.type(' by boat');
  await openExport();
  const { name, bytes } = await exported(page, 'pptx');
  expect(name).toBe('Talk.pptx');
  // A pptx file is a zip archive with its first slide under this path. The words must stand in one
  // unbroken piece of its XML to be found.
  expect(strFromU8(unzipSync(bytes)['ppt/slides/slide1.xml']!)).toContain('We go by boat');
});

test('a sheet leaves whole as a workbook, and its shown tab as CSV', async () => {
  await open('Budget.html');
  const sheet = page.frameLocator('iframe[src*="mode=edit"]');
  // “Tents” is clicked on the tab that opens first, which proves that it is there. Its absence
  // from the CSV then means that the other tab was exported.
  await sheet.getByText('Tents').click();
  await page.getByRole('button', { name: 'Stalls', exact: true }).click();
  // The export waits until the chosen tab is drawn, or the one before it could still be the shown
  // one.
  await sheet.getByRole('cell', { name: 'Bookbinder' }).first().waitFor();
  await openExport();
  const text = Buffer.from((await exported(page, 'csv')).bytes).toString();
  expect(text).toContain('Bookbinder,45');
  expect(text).not.toContain('Tents');
  await openExport();
  const { name, bytes } = await exported(page, 'xlsx');
  // An xlsx file is a zip archive, and those begin with the letters PK. The test looks no deeper
  // into the workbook.
  expect([name, String.fromCharCode(...bytes.subarray(0, 2))]).toEqual(['Budget.xlsx', 'PK']);
});

test('an export that fails behind its closed dialog says so', async () => {
  let fail = () => {};
  // The executor runs at once, so fail already holds the real resolve when the route is set up.
  // Calling it lets the held request go on.
  const closed = new Promise<void>((resolve) => (fail = resolve));
  // The answer is held until the dialog has been closed. Without that, the failure could arrive
  // while the dialog is still there to show it. The route stays on this page; the tests below open
  // pages of their own.
  await page.route('**/exports/page?*', async (route) => {
    await closed;
    await route.fulfill({ status: 504, json: { message: 'The page took too long.' } });
  });
  // No document is opened here: the export starts from the sheet that the test before has left
  // open.
  await openExport();
  await page.getByTestId('export-confirm').click();
  await page.getByText('You can close this').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('export-chooser').waitFor({ state: 'detached' });
  fail();
  // The text is the message from the faked answer, so the reason given by the service has to reach
  // the person.
  await page.getByText('The page took too long.').waitFor();
});

test('readers take pages along, and a code leads from paper to the live page', async () => {
  const service = await startSampleService();
  try {
    const chiara = await service.open('chiara', '/app/harbour/Spring fair/Plan/index.html');
    // For this reader the export has a button of its own, in place of the way through the file
    // menu that openExport takes.
    await chiara.getByTestId('reader-export').click();
    const plan = await wordsOfSheets((await exported(chiara, 'pdf')).bytes);
    expect(plan.join(' ')).toContain('the quay belongs to the makers');

    const ada = await service.open('ada', '/app/ada/Reading list/index.html');
    await documentFrame(ada);
    await openExport(ada);
    // Not awaited yet: the question about the code has to be answered while exported is still
    // waiting for its download. Awaiting it here would keep the click below from coming.
    const coded = exported(ada, 'pdf');
    await ada.getByTestId('export-qr-yes').click();
    const { bytes } = await coded;
    // Reading the code needs Poppler; without it the export still runs, but the address goes
    // unchecked. The address leads to the folder, with its space encoded and without index.html.
    if (hasPoppler) expect(codeOnLastSheet(bytes)).toMatch(/^http:\/\/ada\.sites\.[^/]+\/Reading%20list\/$/);
  } finally {
    await service.end();
  }
});

test('a PDF shows live data and a gallery as they are now', async () => {
  const service = await startSampleService();
  try {
    const ada = await service.open('ada', '/app/ada/?view=files');
    const gallery = '<div data-lumivex-card="gallery" data-lumivex-gallery-workspace="ada"></div>';
    // Both blocks go in front of the heading, as replace with a string changes the first match
    // alone. The finished HTML travels in the request; this test writes no Now.html.
    const html = blankDocumentHtml('Now').replace(
      '<h1',
      `${buildLiveDataSnippet('weather', { place: 'Bergen' })}${gallery}<h1`,
    );
    const made = await service.ask(ada, '/exports/page?filePath=ada/Now.html', { format: 'pdf', html });
    const words = (await wordsOfSheets(Buffer.from(await made.arrayBuffer()))).join(' ');
    for (const shown of ['Weather in Bergen', '14 °C', 'Book evening']) expect(words).toContain(shown);
  } finally {
    await service.end();
  }
});

test('while a page is exported, its scripts get nothing out of a private folder', async () => {
  const service = await startSampleService();
  try {
    const ada = await service.open('ada', '/app/harbour/?view=files');
    // Ada makes the private folder herself and also asks for the export. The scripts of the page
    // must not gain from what she may open. The folder has to exist before a file is written into
    // it.
    await service.ask(ada, '/folders', { parentPath: 'harbour', name: 'Vault', accessScope: 'PRIVATE' });
    // Both files hold plain words under a picture's name, so that whatever a script manages to
    // fetch can be read as text in the PDF.
    writeFileSync(service.fileOf('harbour/Vault/scan.png'), 'passport');
    writeFileSync(service.fileOf('harbour/logo.png'), 'a logo');
    writeFileSync(service.fileOf('harbour/Now.html'), blankDocumentHtml('Now'));
    // Gives the source of a script, which runs in the exported page: it fetches a file and appends
    // the text to the heading.
    const read = (name: string) =>
      `fetch('/api/v1/preview/harbour/${name}').then((file) => file.text()).then((text) => document.querySelector('h1').append(text));`;
    const scripts = `<script>addEventListener('load', () => { ${read('Vault/scan.png')} ${read('logo.png')} });</script>`;
    const html = blankDocumentHtml('Now').replace('</body>', `${scripts}</body>`);
    const made = await service.ask(ada, '/exports/page?filePath=harbour/Now.html', { format: 'pdf', html });
    const words = (await wordsOfSheets(Buffer.from(await made.arrayBuffer()))).join(' ');
    // The logo is the counter-check. It shows that the scripts ran and that their answers came in
    // time for the paper; without it, a missing “passport” would prove nothing.
    expect([words.includes('a logo'), words.includes('passport')]).toEqual([true, false]);
  } finally {
    await service.end();
  }
});
