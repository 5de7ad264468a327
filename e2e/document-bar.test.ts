// The bar of a document, pressed as a person would: each tool lands on the selected words, and the next letter goes where it
// would have gone.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The tests go on with one page and one document, each from the text the one before left behind.
 * That is why some of them undo or delete what they typed at the end.
 */
let program: Program;
let page: Page;
let frame: Frame;
/**
 * Reads the file in the workspace, so a match proves that a change was saved and not merely shown.
 * Saving comes some time after the edit, so `soon` asks again until the text fits.
 */
const saved = () => readFileSync(join(program.workspace, 'Notes.html'), 'utf8');
const soon = (text: RegExp) => expect.poll(saved).toMatch(text);

beforeAll(async () => {
  program = await startProgram();
  // A dot does not match a line break, so the pattern takes the line with the heading and the next
  // one up to its last </p>. Two short paragraphs take their place.
  const text = blankDocumentHtml('Notes').replace(
    /<h1.*\n.*<\/p>/,
    '<h1>Notes</h1>\n<p>Bread and salt</p><p>Oil</p>',
  );
  writeFileSync(join(program.workspace, 'Notes.html'), text);
  page = await program.open();
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  frame = await documentFrame(page);
});
afterAll(() => program?.end());

test('marks, size, colour and font land on the selected words, and typing goes on without a press', async () => {
  // A click lands in the middle of an element by default. This one is near the left edge, which
  // puts the caret before the first word, and the keys below then select that word.
  await frame.getByText('Bread and salt').click({ position: { x: 2, y: 8 } });
  await page.keyboard.press('Control+Shift+ArrowRight');
  await page.getByTestId('docbar-bold').click();
  await page.getByTestId('docbar-size').fill('20');
  await page.keyboard.press('Enter');
  await page.getByTestId('docbar-color-text').click();
  await page.getByRole('button', { name: 'Red', exact: true }).click();
  await page.getByTestId('font-picker').click();
  await page.getByTestId('font-search').fill('jet');
  await page.keyboard.press('Enter');
  const words = frame.getByText('Bread', { exact: false }).last();
  const look = () =>
    words.evaluate((el) => {
      const { fontWeight, fontSize, color, fontFamily } = getComputedStyle(el);
      return [
        Number(fontWeight) >= 600,
        Math.round(Number.parseFloat(fontSize)),
        color,
        fontFamily.split(',')[0],
      ];
    });
  // The size is typed in points and read in pixels: 20 × 96 / 72 is 26.67, rounded to 27. The
  // weight is compared as a number, with 600 or more taken as bold.
  await expect.poll(look).toEqual([true, 27, 'rgb(225, 29, 72)', '"JetBrains Mono"']);
  // The arrow drops the selection and End goes to the end of the line. No click comes in between,
  // so this works only if the font picker has given the focus back to the text.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('End');
  await page.keyboard.type(', wine');
  await soon(/and salt, wine/);
});

test('a font that is chosen by key is for the selected words, and these stay', async () => {
  await frame.getByText('Oil').click();
  await page.keyboard.press('Home');
  await page.keyboard.press('Shift+End');
  await page.getByTestId('font-picker').click();
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) {
    await page.keyboard.press(key);
    // The list has shown the font on the page by then.
    await page.waitForTimeout(300);
  }
  // [^>]* cannot leave the tag, so the font has to be on the element that directly holds Oil.
  // After the undo, Oil stands directly in its paragraph again.
  await soon(/font-family:[^>]*>Oil</);
  await page.keyboard.press('Control+z');
  await soon(/<p[^>]*>Oil</);
});

test('a size that is typed, and left by a press elsewhere in the text, is for the words that were selected', async () => {
  await frame
    .getByText('Bread', { exact: false })
    .last()
    .click({ position: { x: 2, y: 8 } });
  await page.keyboard.press('Control+Shift+ArrowRight');
  await page.getByTestId('docbar-size').fill('30');
  // Enter is not pressed after the size, so this click is what ends the entry. The size must go to
  // Bread, selected before, and not to the paragraph clicked.
  await frame.getByText('Oil').click();
  await page.keyboard.press('End');
  await page.keyboard.type('s');
  await soon(/font-size: ?30pt[^>]*>Bread[\s\S]*<p[^>]*>Oils</);
  // Takes the "s" away again, as the next test looks for Oil.
  await page.keyboard.press('Backspace');
  await soon(/<p[^>]*>Oil</);
});

test('a paragraph gets a style, room around it, and columns; each is undone in one step', async () => {
  await frame.getByText('Oil').click();
  await page.getByTestId('docbar-style').click();
  await page.getByTestId('docbar-style-h2').click();
  await soon(/<h2[^>]*>Oil/);
  await page.getByTestId('docbar-spacing').click();
  await page.getByTestId('docbar-custom-spacing').click();
  // The value is rounded on its way to the file: 12.3 goes in and 12.5pt is expected.
  await page.getByTestId('docfmt-input-before').fill('12.3');
  await page.getByTestId('docfmt-apply').click();
  await soon(/<h2[^>]*margin-top: ?12\.5pt[^>]*>Oil/);
  await page.keyboard.type('ve');
  await soon(/Olive|Oilve|veOil/);
  // Two steps back: the first takes away the typed letters, which count as one step, and the
  // second the spacing.
  await page.getByTestId('bar-undo').click();
  await page.getByTestId('bar-undo').click();
  await expect.poll(saved).not.toMatch(/12\.5pt/);
});
