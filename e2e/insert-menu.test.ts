// "/" and "@": what people put into a page while they write, by keys alone.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * The folder is `Spring fair`; the address needs `%20`, while the file is read below by its plain
 * name.
 */
const PLAN = '/app/harbour/Spring%20fair/Plan/index.html';

let program: Program;
let service: SampleService;

beforeAll(async () => {
  [program, service] = await Promise.all([startProgram(), startSampleService()]);
}, 60_000);
afterAll(() => Promise.all([program?.end(), service?.end()]));

/**
 * A menu that is closing stays in the page for a while under a mark of its own. Left in, its old
 * rows would be mixed with those of the next menu.
 */
const menuOf = (frame: Frame) => frame.locator('.lxk-im:not([data-lxk-leaving])');
const rowsOf = (frame: Frame) => menuOf(frame).locator('.lxk-im-label').allTextContents();

/** Types it and waits for what it finds. */
async function find(page: Page, frame: Frame, typed: string, row: string): Promise<void> {
  // Letters go to whatever has the focus, so the caret must already be in the page. A second call
  // goes on with the same word: `/` and then `hea` search for `hea`.
  await page.keyboard.type(typed);
  await expect.poll(() => rowsOf(frame)).toContain(row);
}

async function newLine(page: Page, frame: Frame): Promise<void> {
  // The click brings the keyboard into the frame. Only then does Control+End reach the end of the
  // document, whichever paragraph was clicked.
  await frame.locator('p').first().click();
  await page.keyboard.press('Control+End');
  await page.keyboard.press('Enter');
}

test('a heading, a table and an equation are made without a mouse or an AI, and one undo takes each back', async () => {
  const file = join(program.workspace, 'Notes.html');
  // A dot doesn't match a line break, so the pattern covers the heading and the paragraph on the
  // very next line. With known text in their place, the whole list of blocks can be compared.
  writeFileSync(file, blankDocumentHtml('Notes').replace(/<h1.*\n.*<\/p>/, '<h1>Notes</h1>\n<p>Bread</p>'));
  const page = await program.open();
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  const frame = await documentFrame(page);
  // Gives one text per block, tag name first: an empty second-level heading reads `h2 `, with the
  // space at its end.
  const blocks = () =>
    frame
      .locator('[data-lx-doc-tab]')
      .first()
      .evaluate((tab) => [...tab.children].map((el) => `${el.localName} ${el.textContent}`));
  /** Who meant the slash has it again, and can go on behind it. */
  const takeBack = async (typed: string) => {
    // One undo has to bring back the line as it was typed, `p /hea` for instance. Then one
    // Backspace per character, four here, leaves `p ` for the next insertion.
    await page.keyboard.press('Control+z');
    await expect.poll(blocks).toEqual(['h1 Notes', 'p Bread', `p ${typed}`]);
    await page.keyboard.press('Control+End');
    for (const _ of typed) await page.keyboard.press('Backspace');
    await expect.poll(blocks).toEqual(['h1 Notes', 'p Bread', 'p ']);
  };
  await newLine(page, frame);
  await find(page, frame, '/', 'Quote');
  await find(page, frame, 'hea', 'Heading 3');
  // One row below the first match; the check after it expects an `h2` from there.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(blocks).toEqual(['h1 Notes', 'p Bread', 'h2 ']);
  await takeBack('/hea');

  await find(page, frame, '/ta', 'Table');
  await page.keyboard.press('Enter');
  await frame.locator('table').waitFor();
  await takeBack('/ta');

  await find(page, frame, '/eq', 'Equation');
  // What follows is meant for the sheet, also before it is there.
  await page.keyboard.press('Enter');
  await page.keyboard.type('y^2');
  // The keys were sent without waiting for the sheet, so this shows that none of the three got
  // lost or landed in the page.
  await expect.poll(() => page.getByTestId('equation-tex').inputValue()).toBe('y^2');
  await page.keyboard.press('Enter');
  await frame.locator('[data-lx-tex="y^2"]').waitFor();
  await page.keyboard.press('Control+z');
  // Here a single undo leads to the empty line and not to `/eq`, which is why `takeBack` isn't
  // used.
  await expect.poll(blocks).toEqual(['h1 Notes', 'p Bread', 'p ']);

  await page.keyboard.press('Control+End');
  // A second slash means a real one: two are typed, one stays, and what follows is plain text.
  await page.keyboard.type('//etc');
  await expect.poll(blocks).toEqual(['h1 Notes', 'p Bread', 'p /etc']);
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('/etc</p>');
  // The menu's classes and attributes begin with `lxk`, and nothing of it may get into the file.
  // The wait before it makes sure that the latest text has been written.
  expect(readFileSync(file, 'utf8')).not.toContain('lxk');
});

test('in a page that is no document, a line becomes a list and comes back', async () => {
  const text = '<!doctype html><title>Free</title><main><h1>Free</h1><p>Soup</p><p>Salt</p></main>';
  writeFileSync(join(program.workspace, 'Free.html'), text);
  const page = await program.open();
  await page.goto(new URL('/app/~local/Free.html', page.url()).href);
  const frame = (await (await page.waitForSelector('iframe[src*="mode=edit"]')).contentFrame())!;
  const list = frame.locator('ul');
  await frame.getByText('Soup').dblclick();
  // In such a page a paragraph can be written in only after the double click, so typing has to
  // wait for this attribute.
  await frame.locator('p[contenteditable="true"]').waitFor();
  await page.keyboard.press('End');
  await find(page, frame, ' /bul', 'Bulleted list');
  await page.keyboard.press('Enter');
  await frame.locator('li[contenteditable="true"]').waitFor();
  // At once: letters that a busy machine types more than a second apart are steps of their own.
  await page.keyboard.insertText('and bread');
  // Spaces at the edge of edited text may be non-breaking ones. `\s` matches both kinds, so they
  // compare as equal.
  await expect.poll(async () => (await list.textContent())?.replace(/\s/g, ' ')).toBe('Soup and bread');
  // The first undo takes the words, the second the list. What was typed to find the list, `/bul`,
  // is then back in the paragraph.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await list.waitFor({ state: 'detached' });
  expect((await frame.locator('p').first().textContent())?.replace(/\s/g, ' ')).toBe('Soup /bul');
});

test('the service finds pictures and pages; a picture lands in the line, a page as a link', async () => {
  const page = await service.open('ada', PLAN);
  const frame = await documentFrame(page);
  await newLine(page, frame);
  await find(page, frame, 'See @budg', 'Budget');
  await menuOf(frame).getByText('Budget').first().click();
  await page.keyboard.type(' for more');
  // The address is relative to the page's own folder: from `Plan` up one step and into `Budget`.
  const link = frame.locator('a[href="../Budget/index.html"]');
  await expect.poll(() => link.locator('xpath=..').textContent()).toBe('See Budget for more');
  await page.keyboard.press('Enter');
  await find(page, frame, '/quay', 'quay');
  // Pages can be found by the same word, so the row is chosen by the picture that it shows.
  await menuOf(frame).locator('.lxk-im-row:has(img)').click();
  await page.keyboard.type('Below');
  await expect
    .poll(() => frame.locator('figure:has(> img) + p').evaluateAll((all) => all.at(-1)?.textContent))
    .toBe('Below');
  const saved = () => readFileSync(service.fileOf('harbour/Spring fair/Plan/index.html'), 'utf8');
  await expect.poll(saved).toMatch(/<img src="\.\.\/media\/quay\.svg" alt="quay"/);
});
