/*
 * Types bracketed amounts into sheets, or sends them as edits, then checks the numbers that come
 * of them. Without a currency sign, such text counts as below zero if the cell already holds a
 * number below zero, or another in its column does and shows it in brackets. Sheets and edits are
 * started once, before the first test.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installElementEdits } from '../core/ai-edits/element-edit.ts';
import { openPage } from '../editing/written-page.ts';
import { openSheet } from './opened-sheet.ts';
import { startSheets } from './start-sheets.ts';

beforeAll(() => {
  startSheets();
  installElementEdits();
});

test('amounts below zero can be typed as the books have them, where the sheet has such', async () => {
  const sheet = openSheet([
    ['(1,250.00)', '(a)'],
    ['', ''],
    ['', ''],
  ]);
  // This number makes A1 an amount below zero; its brackets alone would be text.
  sheet.cell('A1').setAttribute('data-lx-grid-value', '-1250');
  await userEvent.click(sheet.cell('A3'));
  await userEvent.keyboard('=SUM(A1:A2){Enter}');
  await userEvent.click(sheet.cell('A1'));
  // Enter goes to the cell below, so (50) lands in A2. That cell has no number of its own, and the
  // brackets count because of A1 above it.
  await userEvent.keyboard('(1,300.00){Enter}(50){Enter}');
  await userEvent.click(sheet.cell('B2'));
  // No number stands behind (a), so (5) stays a text and the sum of both is 0.
  await userEvent.keyboard('(5){Enter}=SUM(B1:B2){Enter}');
  expect(sheet.shown()).toEqual([
    ['(1,300.00)', '(a)'],
    ['(50)', '(5)'],
    ['-1350', '0'],
  ]);
});

test('an amount that Vyr changes into one below zero, written as the others of its column are, counts as such', async () => {
  const page = openPage(
    '<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="price" data-lx-grid-value="900">900.00</td><td data-lx-grid-formula="=A1*2">1800</td></tr><tr><td data-lx-grid-value="-1250">(1,250.00)</td><td></td></tr></tbody></table>',
  );
  // The cell held 900, so its own number doesn't speak for brackets; the (1,250.00) below it does.
  // A1 becomes -950, and its double is -1900.
  page.hear('apply-ai-edit', {
    cssSelector: '[data-lumivex-ele-id="price"]',
    newHtml: '(950.00)',
    sessionId: 'a',
  });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  await expect.poll(cells).toEqual(['(950.00)', '-1900', '(1,250.00)', '']);
});

test('an amount below zero that Vyr writes so into an open document counts, and one from elsewhere beside it stays what it is', async () => {
  const page = openPage(
    '<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="price" data-lx-grid-value="-1250">(1,250.00)</td><td data-lx-grid-formula="=A1*2">-2500</td></tr><tr><td data-lx-grid-value="-1250">(1.250)</td><td data-lx-grid-formula="=A2*2">-2500</td></tr></tbody></table>',
  );
  const cssSelector = '[data-lumivex-ele-id="price"]';
  // Here the cell's own -1250 is enough. Twice -1300 is -2600, while (1.250) keeps its number and
  // so its result of -2500.
  page.hear('apply-ai-edit', { cssSelector, newHtml: '(1,300.00)', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  await expect.poll(cells).toEqual(['(1,300.00)', '-2600', '(1.250)', '-2500']);
});

test('a percentage below zero can be typed so, too', async () => {
  const sheet = openSheet([['-5%']]);
  sheet.cell('A1').setAttribute('data-lx-grid-format', 'percent');
  sheet.cell('A1').setAttribute('data-lx-grid-value', '-0.05');
  await userEvent.click(sheet.cell('A1'));
  // The percent sign is found before the closing bracket, too. Otherwise the number would be
  // divided by 100 a second time and stored as -0.0007.
  await userEvent.keyboard('(7%){Enter}');
  expect(sheet.cell('A1').getAttribute('data-lx-grid-value')).toBe('-0.07');
});
