// A text box, a shape, an arrow, a slide and a drawing are put into a document, and as many undos give the file as it was.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { stripElementIdAttrs } from '../shared/page/editor-marks.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

let program: Program;
beforeAll(async () => {
  program = await startProgram();
}, 60_000);
afterAll(() => program?.end());

test('what is put into a document can be written in, and is taken back step by step', async () => {
  const file = join(program.workspace, 'Notes/index.html');
  mkdirSync(join(program.workspace, 'Notes'), { recursive: true });
  // Kept as the measure for the end of the test: after the undos the file has to equal this text
  // again.
  const before = blankDocumentHtml('Notes').replace(
    /<h1.*\n.*<\/p>/,
    '<h1>Notes</h1>\n<p>First</p><p>Second</p><p>Last</p>',
  );
  writeFileSync(file, before);
  // Leaves out the element ids, which `before` doesn't have; with them the two could never be
  // equal.
  const saved = () => stripElementIdAttrs(readFileSync(file, 'utf8'));
  const page = await program.open();
  await page.goto(new URL('/app/~local/Notes/index.html', page.url()).href);
  const frame = await documentFrame(page);
  // Works by the keyboard alone and puts the thing where the caret was. The option is waited for,
  // so that Enter doesn't come before the search has found it.
  const insert = async (name: string) => {
    await page.keyboard.press('Alt+/');
    await page.getByTestId('menu-search').waitFor();
    await page.keyboard.type(name);
    await page.getByRole('option', { name }).first().waitFor();
    await page.keyboard.press('Enter');
  };

  await frame.getByText('First').click();
  await insert('Text box');
  await frame.locator('p:text-is("First") + div').waitFor();
  await page.keyboard.type('In the box');
  await frame.getByText('Second').click();
  await insert('Ellipse');
  const shape = frame.locator('[data-lx-shape="ellipse"]');
  // The shape is clicked before writing, whereas the text box above takes the letters straight
  // away.
  await shape.click();
  await page.keyboard.type('Round');
  await expect.poll(() => shape.textContent()).toBe('Round');
  await frame.getByText('Last').click();
  await insert('Slides');
  await frame.locator('figure h2').waitFor();
  await page.keyboard.type('Opening');
  await insert('Drawing');
  await frame.getByRole('button', { name: 'Done' }).click();
  await frame.getByText('Last').click();
  await insert('Arrow');
  // Being in the page is enough here: Playwright counts an element without width or height as
  // invisible, and a flat line can be one.
  await frame.locator('[data-lx-line="line"]').waitFor({ state: 'attached' });
  // All of it must have reached the file first, or the comparison at the end could pass on a file
  // that never changed.
  for (const part of ['In the box', 'Round', 'Opening', 'data-lx-line="line"', 'data-lx-draw']) {
    await expect.poll(saved).toContain(part);
  }
  // A drawing and a slide don't make another kind of page of a document.
  await page.getByText('Tab 1').waitFor();

  // Each round of the poll presses undo once and then counts, so the number of steps needn't be
  // known. Four blocks are the heading and the three paragraphs of `before`.
  await expect
    .poll(async () => {
      await page.keyboard.press('Control+z');
      return frame.locator('[data-lx-doc-tab]').evaluate((tab) => tab.childElementCount);
    })
    .toBe(4);
  await expect.poll(saved).toBe(before);
}, 120_000);
