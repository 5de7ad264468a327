// Somebody sets a long report on A4 pages and numbers them. What is printed has as many pages as the screen shows.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { wordsOfSheets } from '../apps/desktop/main/exports/test-pdf.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The tests share one program, one page and one file, and build on each other in their order: the
 * first sets the document on pages, and the later ones need it so.
 */
let program: Program;
let page: Page;
let frame: Frame;
let file: string;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Notes'), { recursive: true });
  file = join(program.workspace, 'Notes', 'Report.html');
  // A dot doesn't match a line break, so the pattern takes the heading's line and the next one up
  // to its last closing paragraph tag. The report goes in as a replacement string, where a dollar
  // sign could have a special meaning; its texts have none.
  writeFileSync(file, blankDocumentHtml('Report').replace(/<h1.*\n.*<\/p>/, report()));
  page = await program.open();
  await page.goto(`${new URL(page.url()).origin}/app/~local/Notes/Report.html`);
  frame = await documentFrame(page);
}, 60_000);
afterAll(() => program.end());

/** Texts of many lengths, a table and a list that go over the end of a page, and a page that ends early. */
function report(): string {
  const words = 'The quick brown fox jumps over the lazy dog and runs on through the long grass. ';
  // The lengths vary without chance, so that each run breaks its pages alike. Part 3 has 1 + 21 %
  // 11 = 11 sentences in its first paragraph and 3 in its second; part 4 has 1 + 28 % 11 = 7, and
  // then just a full stop.
  const texts = Array.from(
    { length: 40 },
    (_, i) => `<h2>Part ${i}</h2>\n<p>${words.repeat(1 + ((i * 7) % 11))}</p>\n<p>${words.repeat(i % 4)}.</p>`,
  );
  const rows = Array.from(
    { length: 60 },
    (_, i) => `<tr><td>${i}</td><td>${words.repeat(1 + (i % 3))}</td></tr>`,
  );
  const list = Array.from({ length: 40 }, (_, i) => `<li>${words.repeat(1 + (i % 5))}</li>`);
  return `<h1>Report</h1>\n${texts.join('\n')}\n<hr data-lx-break="page">
<table><thead><tr><th>No</th><th>What</th></tr></thead><tbody>${rows.join('')}</tbody></table>
<ol>${list.join('')}</ol>\n<p>The end.</p>`;
}

/**
 * Picks a command by its name through the search of the menu. The name matches as a part of an
 * option's label too, hence the first one.
 */
async function runCommand(name: string): Promise<void> {
  await page.getByRole('button', { name: 'All commands' }).click();
  await page.getByTestId('menu-search').getByRole('combobox').fill(name);
  await page.getByRole('option', { name }).first().click();
}

test('a document is set on numbered A4 pages, and its file holds none of them', async () => {
  await runCommand('Page setup');
  await page.getByRole('button', { name: 'Pages' }).click();
  await page.getByLabel('Paper').selectOption('a4');
  await page.getByRole('button', { name: 'Apply' }).click();
  // A gap in the document shows that the pages have been laid out. It need not be visible, so
  // being attached is enough.
  await frame.locator('[data-lxp-page-gap]').first().waitFor({ state: 'attached' });
  await runCommand('Page numbers');
  const numbers = frame.locator('[data-lxp-running="footer"]');
  await expect.poll(() => numbers.allTextContents()).toContain('3');
  // Saving comes some time after the command. Once the footer is in the file, the two reads below
  // see the saved state.
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('data-lx-doc-footer');
  expect(readFileSync(file, 'utf8')).toMatch(/data-lx-doc-mode="paged" data-lx-page-size="a4"/);
  expect(readFileSync(file, 'utf8')).not.toMatch(/data-lxp-|overlay/);
});

test('a print has as many pages as the screen', async () => {
  const shown = await frame.locator('[data-lx-doc-tab]').getAttribute('data-lxp-page-count');
  // The property gives the full address, even where the attribute holds a relative one.
  const styles = await frame.locator('link[href*="/doc/"]').evaluate((link: HTMLLinkElement) => link.href);
  const paper = await page.context().newPage();
  // From the same place, the file finds the styles and typefaces that it names.
  await paper.goto(styles);
  await paper.setContent(readFileSync(file, 'utf8'));
  // The widths of the letters decide where lines and pages end, so printing has to wait for the
  // typefaces.
  await paper.evaluate(() => document.fonts.ready);
  // In latin1 each byte becomes one character, so the binary file can be searched like a text.
  const print = (await paper.pdf({ preferCSSPageSize: true })).toString('latin1');
  await paper.close();
  // The word boundary leaves out the /Pages nodes, which group the pages and would be counted too.
  expect(print.match(/\/Type \/Page\b/g)).toHaveLength(Number(shown));
});

test('keys go over the end of a page as if there were none, and opening the page changes nothing', async () => {
  const before = readFileSync(file, 'utf8');
  await page.reload();
  frame = await documentFrame(page);
  await frame.locator('[data-lxp-page-gap]').first().waitFor({ state: 'attached' });
  const last = await frame
    .locator('[data-lxp-page-gap="block"]')
    .first()
    .evaluate((gap) => {
      let line = gap.previousElementSibling!;
      // Fills and gaps belong to the layout. The loop steps back over them to the last block of
      // the document before the gap.
      while (line.matches('[data-lxp-page-fill], [data-lxp-page-gap]')) line = line.previousElementSibling!;
      gap.scrollIntoView({ block: 'center' });
      getSelection()!.selectAllChildren(line);
      getSelection()!.collapseToEnd();
      return line.getAttribute('data-lumivex-ele-id');
    });
  // From the end of that block one step has to lead to the start of the block behind the gap.
  // Enter and Backspace then split and join it there, so that in the end the typed word is the one
  // change.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type('Behind ');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Backspace');
  await page.keyboard.press('ArrowLeft');
  const next = frame.locator(`[data-lumivex-ele-id="${last}"] ~ :not([aria-hidden])`).first();
  expect(await next.textContent()).toMatch(/^Behind /);
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('Behind ');
  // Without the typed word the file has to be the old one to the letter, so neither the reload nor
  // the layout has left anything in it.
  await expect.poll(() => readFileSync(file, 'utf8').replace('Behind ', '')).toBe(before);
});

test('contents name the pages on which the headings stand, on the screen and on paper', async () => {
  await frame.locator('h1').click();
  await page.keyboard.press('End');
  await runCommand('Table of contents');
  const numbers = frame.locator('[data-lx-toc] [data-lx-field="page-of"]');
  // A number that is not filled in yet reads as 0, so the poll also waits for the contents to be
  // worked out.
  await expect.poll(async () => Number(await numbers.last().textContent())).toBeGreaterThan(9);
  const told = await numbers.allTextContents();
  await page.getByTestId('bar-menu-file').click();
  await page.getByTestId('menu-file.export').click();
  await page.getByTestId('export-pdf').click();
  const [download] = await Promise.all([
    page.waitForEvent('download', { timeout: 60_000 }),
    page.getByTestId('export-confirm').click(),
  ]);
  const sheets = await wordsOfSheets(readFileSync(await download.path()));
  // The first entry is the title.
  for (const [part, number] of told.slice(1).entries()) {
    // The space at the end keeps page 3 from being found in page 31.
    expect(sheets.join(' ')).toContain(`Part ${part} ${number} `);
    // In the contents a page number follows the name of a part, while at the heading itself the
    // text follows with its T. The index counts from 0, hence the 1 added; a heading that is not
    // found gives 0, which is no page.
    expect(sheets.findIndex((words) => new RegExp(`Part ${part} [T.]`).test(words)) + 1).toBe(Number(number));
  }
});
