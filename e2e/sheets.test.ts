// A person keeps a small budget on this computer: a new sheet, figures, a sum, and one changed figure taken back.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { convertSpreadsheet } from '../apps/desktop/main/sheets/import/convert-spreadsheet.ts';
import { loadWorkbookLibrary } from '../apps/desktop/main/sheets/workbook-library.ts';
import { type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;
/**
 * Each test sets this again after it has opened a sheet, since `cell` reads it at the moment of
 * the call.
 */
let sheet: FrameLocator;
let home: string;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  home = page.url();
});
afterAll(() => program?.end());

/**
 * Row and column count from one, and the first child of each table row is skipped: `cell(3, 2)` is
 * the third child of the third row, which is B3.
 */
const cell = (row: number, column: number) =>
  sheet.locator(`tbody tr:nth-child(${row}) > :is(td, th):nth-child(${column + 1})`);
/**
 * Gives the contents, not the names. Names are relative to the workspace, so the dot check leaves
 * out what lies in a hidden folder at the top, but not in one further down.
 */
const files = () =>
  readdirSync(program.workspace, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.html') && !name.startsWith('.'))
    .map((name) => readFileSync(join(program.workspace, name), 'utf8'));
/**
 * Empty text while there is no file yet lets a poll go on until the sheet is stored.
 */
const file = () => files()[0] ?? '';

test('a new sheet adds up what is typed, and says the same after it is opened again', async () => {
  await page.getByRole('button', { name: 'New', exact: true }).first().click();
  await page.getByRole('menuitem', { name: /sheet/i }).first().click();
  sheet = page.frameLocator('iframe[src*="mode=edit"]');
  await cell(1, 1).click();
  for (const text of ['Bread', '12.5', 'Soup', '30', 'Together', '=B1+B2']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
    // A word is followed by its figure in the next column. After a figure, Tab has led to C, so
    // one step down and two to the left reach A of the next row: 12.5 in B1, then C1, C2, B2, A2.
    // The formula has digits too and takes the same way.
    if (/\d/.test(text)) {
      await page.keyboard.press('ArrowDown');
      await page.keyboard.press('ArrowLeft');
      await page.keyboard.press('ArrowLeft');
    }
  }
  await expect.poll(() => cell(3, 2).textContent()).toBe('42.5');
  await cell(1, 2).click();
  await page.keyboard.type('20');
  await page.keyboard.press('Enter');
  await expect.poll(() => cell(3, 2).textContent()).toBe('50');
  // The file keeps the formula and its result side by side, so both are looked for in one cell. It
  // is polled apart from the screen, because saving may come later.
  await expect.poll(file).toMatch(/data-lx-grid-formula="=B1\+B2"[^>]*>50</);
  await page.keyboard.press('Control+z');
  await expect.poll(() => cell(3, 2).textContent()).toBe('42.5');
  await expect.poll(file).toMatch(/data-lx-grid-formula="=B1\+B2"[^>]*>42.5</);
  expect(file()).not.toContain('data-lxp-');

  await page.reload();
  await expect.poll(() => cell(3, 2).textContent()).toBe('42.5');
  await cell(3, 2).dblclick();
  // An opened cell shows its formula in place of the result, and Escape has to bring the result
  // back without changing it.
  await expect.poll(() => cell(3, 2).textContent()).toBe('=B1+B2');
  await page.keyboard.press('Escape');
  await expect.poll(() => cell(3, 2).textContent()).toBe('42.5');

  // From the list of tabs straight into another cell.
  await page.getByRole('button', { name: 'Sheet 1', exact: true }).click();
  await cell(2, 2).click();
  await page.keyboard.type('31');
  await page.keyboard.press('Enter');
  await expect.poll(() => cell(3, 2).textContent()).toBe('43.5');
});

test('a workbook of hours goes on counting as a sheet: the next day, the total of the week, and a copied row', async () => {
  const XLSX = await loadWorkbookLibrary();
  // A day is a serial number in a workbook: 46,099 is 18 March 2026 and 46,101 is 20 March.
  const day = (v: number) => ({ t: 'n', v, z: 'dd/mm/yyyy' });
  // A time is a fraction of a day: 9.75 hours are stored as 0.40625 and shown as 9:45.
  const hours = (v: number) => ({ t: 'n', v: v / 24, z: 'h:mm' });
  const cells = {
    A1: { t: 's', v: 'Day' },
    A2: day(46_099),
    A3: day(46_101),
    B1: { t: 's', v: 'Hours' },
    B2: hours(8),
    B3: hours(9.75),
    D1: { t: 's', v: 'Since 20 March' },
    D2: { t: 'n', v: 9.75 / 24, f: 'SUMIFS(B2:B9,A2:A9,">=20/03/2026")', z: '[h]:mm' },
  };
  // The range goes down to row 9, like the ranges in the formula, though only the first three rows
  // are filled. The rows typed below are therefore already counted.
  const book = { SheetNames: ['Hours'], Sheets: { Hours: { '!ref': 'A1:D9', ...cells } } };
  const bytes = XLSX.write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array;
  const name = 'Hours.xlsx';
  // Both readers hand over the whole workbook, whatever part is asked for.
  const source = { name, size: bytes.length, readRange: async () => bytes, readAll: async () => bytes, XLSX };
  writeFileSync(join(program.workspace, 'Hours.html'), (await convertSpreadsheet(source)).html);

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto(new URL('/app/~local/Hours.html', home).href);
  sheet = page.frameLocator('iframe[src*="mode=edit"]');
  // Only 20 March meets the condition; the 8 hours of 18 March stay out.
  await expect.poll(() => cell(2, 4).textContent()).toBe('09:45');
  await cell(4, 1).click();
  await page.keyboard.type('22/03/2026');
  await page.keyboard.press('Tab');
  await page.keyboard.type('15:30');
  await page.keyboard.press('Enter');
  // 9.75 and 15.5 hours make 25.25. The format `[h]:mm` goes on past 24 hours, where a time of day
  // would begin again at 1:15.
  await expect.poll(() => cell(2, 4).textContent()).toBe('25:15');

  await cell(4, 1).click();
  await cell(4, 2).click({ modifiers: ['Shift'] });
  await cell(4, 2).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Copy', exact: true }).click();
  await cell(5, 1).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Paste', exact: true }).click();
  // The pasted row adds its 15.5 hours once more: 25.25 + 15.5 = 40.75.
  await expect.poll(() => cell(2, 4).textContent()).toBe('40:45');
  // All files are joined, because the sheet of the test before lies in the same workspace.
  await expect.poll(() => files().join()).toContain('>40:45<');
  await page.reload();
  await expect.poll(() => cell(2, 4).textContent()).toBe('40:45');
});

test('whoever writes at once, before the new sheet is there, finds it all in its cells', async () => {
  await page.goto(home);
  await page.getByRole('button', { name: 'New', exact: true }).first().click();
  await page.getByRole('menuitem', { name: /sheet/i }).first().click();
  // There is deliberately no wait before this line: a wait for the frame would take away the very
  // case that is tested. A line break in `type` is pressed as Enter, so the words go to A1 and A2,
  // and after Tab the 7 goes to B2.
  await page.keyboard.type('Budget\n120');
  await page.keyboard.press('Tab');
  await page.keyboard.type('7\n');
  sheet = page.frameLocator('iframe[src*="mode=edit"]');
  await expect.poll(() => cell(2, 2).textContent()).toBe('7');
  expect([await cell(1, 1).textContent(), await cell(2, 1).textContent()]).toEqual(['Budget', '120']);
});

test.each([
  ['a cell', 2, 1],
  ['a spare cell far below', 12, 3],
])(
  'a tab that is closed in the middle of %s leaves what was typed there in the file',
  async (_where, row, column) => {
    // Each case goes on in the sheet that was left open before it, so these cases depend on the
    // test above.
    const address = page.url();
    const word = `unfinished${row}`;
    await cell(row, column).click();
    await page.keyboard.type(word);
    await page.keyboard.down('Control');
    // The word has not been confirmed by Enter. With `runBeforeUnload` the page runs its leaving
    // handlers, and the call doesn't wait until it is closed, so the file has to be polled.
    await page.close({ runBeforeUnload: true });
    await vi.waitFor(() => expect(files().join()).toContain(word));
    // The closed page can't be used again, and a frame locator belongs to its page, so both shared
    // variables are set anew for the next case.
    page = await program.open();
    await page.goto(address);
    sheet = page.frameLocator('iframe[src*="mode=edit"]');
    await expect.poll(() => cell(row, column).textContent()).toBe(word);
  },
);
