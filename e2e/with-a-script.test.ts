// Whatever somebody does with real keys in a document that has a script, its file says the same as without one.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * Types into documents with real keys and compares what their files then hold with the HTML
 * expected. In the first table the script only writes to the console; in the second it changes the
 * page itself. Each case writes a file under its own name, puts the caret behind "Warm the pot.",
 * carries out its keys and types " Now". Those last letters show where the caret was left and that
 * editing goes on working. The cases share one program but have a page each.
 */
let program: Program;
beforeAll(async () => {
  program = await startProgram();
}, 60_000);
afterAll(() => program?.end());

async function command(page: Page, name: string): Promise<void> {
  await page.keyboard.press('Alt+/');
  const search = page.getByTestId('menu-search');
  await search.getByRole('combobox').fill(name);
  // Takes the first match, as a name also finds options that merely contain it.
  await search.getByRole('option', { name }).first().click();
}

// Each row has the name, the content expected in the file and the keys to press. In "Typed", the
// line break leaves the paragraph, "1. " begins a list, and the next break begins its second item,
// so " Now" ends up behind "Sugar".
test.each<[string, string, (page: Page) => Promise<unknown>]>([
  ['Listed', '<ol><li>Warm the pot. Now</li></ol><p>Wait.</p>', (page) => command(page, 'Numbered list')],
  [
    'Typed',
    '<p>Warm the pot.</p><ol><li>Milk</li><li>Sugar Now</li></ol><p>Wait.</p>',
    (page) => page.keyboard.type('\n1. Milk\nSugar', { delay: 40 }),
  ],
  [
    'Taken back',
    '<p>Warm the pot. Now</p><p>Wait.</p>',
    async (page) => {
      // Undoing the list must bring back the paragraph with the caret still at its end, so that "
      // Now" follows "pot.".
      await command(page, 'Numbered list');
      await page.keyboard.press('Control+z');
    },
  ],
])('%s: the file of a document with a script is what somebody has written', async (name, saved, act) => {
  const file = join(program.workspace, `${name}.html`);
  writeFileSync(
    file,
    `<!doctype html>\n<html lang="en"><head><meta charset="utf-8"><title>${name}</title><script>console.log(1)</script></head>\n<body>\n<article data-lx-visual="doc@v1" data-lx-doc>\n<section data-lx-doc-tab data-lx-doc-tab-title="Tab">\n<p>Warm the pot.</p>\n<p>Wait.</p>\n</section>\n</article>\n</body></html>\n`,
  );
  const page = await program.open();
  await page.goto(new URL(`/app/~local/${encodeURIComponent(name)}.html`, page.url()).href);
  const frame = await documentFrame(page);
  await frame.getByText('Warm the pot.').click();
  await page.keyboard.press('End');
  await act(page);
  await page.keyboard.type(' Now', { delay: 40 });
  // Reads what stands in the section, without line breaks and without the ids on its elements,
  // which the expected text leaves out.
  const inFile = () =>
    /<section[^>]*>([\s\S]*)<\/section>/
      .exec(readFileSync(file, 'utf8'))![1]!
      .replace(/ data-lumivex-ele-id="[^"]*"|\n/g, '');
  await expect.poll(inFile).toBe(saved);
  await page.close();
});

const wordsIn = (page: Page, words: string) => page.frameLocator('iframe[src*="mode=edit"]').getByText(words);
/**
 * Adds a list of headings inside the part that is edited. Drawn once, it holds a paragraph "Tea",
 * which must not turn up in the file.
 */
const CONTENTS = `const list = document.querySelector('section, main').appendChild(document.createElement('nav'));
const draw = () => { list.innerHTML = [...document.querySelectorAll('h2')].map((h) => '<p>' + h.textContent + '</p>').join(''); };`;
/**
 * Splits the text of a paragraph that is being edited by wrapping a word in it. The file must have
 * the bare word.
 */
const TERM = `for (const p of document.querySelectorAll('p')) p.innerHTML = p.innerHTML.replace('pot', '<abbr title="It is hot">pot</abbr>');`;
const WHOLE = '<h2>Tea</h2><p>Warm the pot.</p><p>Wait.</p>';

test.each<[string, 'doc' | 'web', string, string, (page: Page) => Promise<unknown>]>([
  [
    'Watched',
    'doc',
    `${CONTENTS} new MutationObserver(draw).observe(document.querySelector('h2'), { subtree: true, childList: true, characterData: true }); draw();`,
    '<h2>Tea</h2><p>Warm the pot. Now</p><p>Wait.</p>'.replace('Tea', 'Tea for two'),
    async (page) => {
      // Changes the heading that the script watches, so the list is drawn again while somebody
      // types, and then returns to the paragraph.
      await page.keyboard.press('ArrowUp');
      await page.keyboard.press('End');
      await page.keyboard.type(' for two', { delay: 40 });
      await page.keyboard.press('ArrowDown');
      await page.keyboard.press('End');
    },
  ],
  [
    'Parted',
    'doc',
    TERM,
    '<h2>Tea</h2><p>Warm the </p><p>pot. Now</p><p>Wait.</p>',
    async (page) => {
      // "Warm the " has nine characters, so Enter parts the paragraph right before the wrapped
      // "pot". End then leads behind "pot.", where " Now" belongs.
      for (const key of ['Home', ...Array(9).fill('ArrowRight'), 'Enter', 'End'])
        await page.keyboard.press(key);
    },
  ],
  [
    'Taken back beside drawings',
    'web',
    `${CONTENTS} draw(); setInterval(() => { list.append('.'); }, 100);`,
    WHOLE.replace('pot.', 'pot. Now'),
    async (page) => {
      // The script adds a dot every 100 ms, so several fall into each pause. Undo has to take back
      // the Enter and leave the script's dots out of account.
      await page.keyboard.press('Enter');
      await page.waitForTimeout(300);
      await page.keyboard.press('Control+z');
      await page.waitForTimeout(300);
    },
  ],
  [
    'All in bold, and taken back',
    'doc',
    `${CONTENTS} draw();`,
    WHOLE.replace('pot.', 'pot. Now'),
    async (page) => {
      for (const key of ['Control+a', 'Control+b', 'Control+z']) await page.keyboard.press(key);
      // After undoing, the selection may still cover everything, and typing would replace it. The
      // click sets a plain caret again.
      await wordsIn(page, 'Warm the').click();
      await page.keyboard.press('End');
    },
  ],
])('%s: nothing that a script has drawn is saved', async (name, kind, script, saved, act) => {
  const file = join(program.workspace, `${name}.html`);
  const [start, end] = {
    doc: [
      '<article data-lx-visual="doc@v1" data-lx-doc>\n<section data-lx-doc-tab data-lx-doc-tab-title="Tab">',
      '</section>\n</article>',
    ],
    web: ['<main>', '</main>'],
  }[kind];
  // The script stands in the head, before there is a section or main to find, so it waits until
  // the document has been read.
  writeFileSync(
    file,
    `<!doctype html>\n<html lang="en"><head><meta charset="utf-8"><title>${name}</title><script>addEventListener('DOMContentLoaded', () => { ${script} });</script></head>\n<body>\n${start}\n${WHOLE}\n${end}\n</body></html>\n`,
  );
  const page = await program.open();
  await page.goto(new URL(`/app/~local/${encodeURIComponent(name)}.html`, page.url()).href);
  // A web page is not awaited here; the click below waits for its text by itself.
  if (kind === 'doc') await documentFrame(page);
  await wordsIn(page, 'Warm the').click();
  await page.keyboard.press('End');
  await act(page);
  await page.keyboard.type(' Now', { delay: 40 });
  // The drawn list sits within the part that is cut out here, so anything of it that was saved
  // would spoil the comparison.
  const inFile = () =>
    /<(?:section|main)[^>]*>([\s\S]*)<\/(?:section|main)>/
      .exec(readFileSync(file, 'utf8'))![1]!
      .replace(/ data-lumivex-ele-id="[^"]*"|\n/g, '');
  await expect.poll(inFile).toBe(saved);
  await page.close();
});
