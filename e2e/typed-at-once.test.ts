// Somebody puts something new into what is open, and types at once, without looking where the caret is.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * The title is an h2 here, while a slide made from a layout may have an h1, so the search for
 * titles below accepts both.
 */
const slide = (title: string) =>
  `<section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:6%;top:9%;width:88%;height:16%"><h2>${title}</h2></div></section>`;
/**
 * A key serves as folder name and as title, and its value is the body of that page.
 */
const PAGES: Record<string, string> = {
  Talk: `<div data-lx-visual="presentation@v1" data-lumivex-presentation>${slide('One')}${slide('Two')}</div>`,
  Notes: `<article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab data-lx-doc-tab-title="First"><p>Words</p><img src="media/sea.svg" alt=""></section></article>`,
  Budget: `<article data-lx-visual="sheet@v1" data-lx-sheet><section data-lx-sheet-tab data-lx-sheet-tab-title="First"><table data-lx-grid><tbody><tr><td>1</td></tr></tbody></table></section></article>`,
};

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  for (const [name, body] of Object.entries(PAGES)) {
    mkdirSync(join(program.workspace, name, 'media'), { recursive: true });
    writeFileSync(
      join(program.workspace, name, 'index.html'),
      `<!doctype html><html><head><title>${name}</title></head><body>${body}</body></html>`,
    );
  }
  // The picture is 40 wide, which the last test uses to tell whether it has loaded.
  writeFileSync(
    join(program.workspace, 'Notes/media/sea.svg'),
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"/>',
  );
  page = await program.open();
}, 60_000);
afterAll(() => program?.end());

/**
 * Reads a page from disk without the element ids, so the patterns hold whether or not an element
 * has one.
 */
const saved = (name: string) =>
  readFileSync(join(program.workspace, name, 'index.html'), 'utf8').replace(
    / data-lumivex-ele-id="[^"]*"/g,
    '',
  );
/**
 * The frame is looked up anew at each use, so this still works after the page has gone to another
 * address.
 */
const frame = () => page.frameLocator('iframe[src*="mode=edit"]');
const open = (name: string) => page.goto(new URL(`/app/~local/${name}/index.html`, page.url()).href);

test('a new slide takes the words in its title, and so does a copy', async () => {
  // Lists the titles in the order of the slides on disk, which shows both where a slide was put
  // and what was typed into it.
  const titles = () => [...saved('Talk').matchAll(/<h[12][^>]*>(.*?)<\/h[12]>/g)].map(([, words]) => words);
  await open('Talk');
  await frame().locator('[data-lxp-on-stage]').waitFor();
  // No slide was chosen, so the new one comes behind the first. The words are typed without a
  // click into the title.
  await page.getByText('New slide').click();
  await page.locator('[data-layout="title-only"]').click();
  await page.keyboard.type('By mouse');
  await expect.poll(titles).toEqual(['One', 'By mouse', 'Two']);

  // The same is done with the keyboard alone. The new slide follows the one just made, which is
  // now the current one.
  await page.getByRole('button', { name: 'New slide' }).press('Enter');
  await page.locator('[data-layout][data-layout="title"]').press('Enter');
  await page.keyboard.type('By key');
  await expect.poll(titles).toEqual(['One', 'By mouse', 'By key', 'Two']);

  // The copy stands right behind its original with the caret at the end of its title, so "One"
  // becomes "One more".
  await page.locator('[data-slide="0"]').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Duplicate' }).click();
  await page.keyboard.type(' more');
  await expect.poll(titles).toEqual(['One', 'One more', 'By mouse', 'By key', 'Two']);

  // Slides count from 0, so 4 is the fifth, "Two". Its copy becomes "Twofold", while the original
  // keeps its title.
  await page.locator('[data-slide="4"]').click();
  await page.keyboard.press('Control+d');
  await page.keyboard.type('fold');
  await expect.poll(titles).toEqual(['One', 'One more', 'By mouse', 'By key', 'Two', 'Twofold']);
}, 120_000);

test('a new presentation has in its title what was typed since it was asked for', async () => {
  // The one that was made before stands in the list of pages by then.
  const askForDeck = () => page.locator('.hub-kinds').getByRole('button', { name: 'Presentation' }).click();
  await page.goto(new URL('/app/~local/?view=mainpage', page.url()).href);
  // The first round types while the presentation is still being made. The second waits until the
  // frame has the keyboard, so both the early and the ordinary way are covered.
  await askForDeck();
  await page.keyboard.type('Our harbour', { delay: 40 });
  // The name of the new page is not known here, so the pages in the workspace are all read, except
  // those whose path starts with a dot.
  const made = () =>
    readdirSync(program.workspace, { recursive: true, encoding: 'utf8' })
      .filter((name) => name.endsWith('.html') && !name.startsWith('.'))
      .map((name) => readFileSync(join(program.workspace, name), 'utf8'));
  await expect.poll(made).toContainEqual(expect.stringMatching(/>Our harbour<\/h1>/));
  await page.goto(new URL('/app/~local/?view=mainpage', page.url()).href);
  await askForDeck();
  await frame().locator('[data-lumivex-slide] h1').first().waitFor();
  await expect.poll(() => page.evaluate(() => document.activeElement?.localName)).toBe('iframe');
  await page.keyboard.type('Our ferry', { delay: 40 });
  await expect.poll(made).toContainEqual(expect.stringMatching(/>Our ferry<\/h1>/));
}, 90_000);

// The folder is "Talk-2" because "Talk" was made at the start. The back reference \1 demands that
// the element around "For Ida" holds nothing else, right beside the title.
test.each([
  ['letter', 'Letter', /<p[^>]*>For Ida<\/p>\s*<p[^>]*>Marguerite Okafor/],
  ['talk', 'Talk-2', /In praise of the second draft<\/h1>\s*<(\w+)[^>]*>For Ida<\/\1>/],
  ['event-page', 'Event page', /Lantern night on the river<\/h1>\s*<(\w+)[^>]*>For Ida<\/\1>/],
])(
  'what is typed for a page from a template has a line of its own beside the title: %s',
  async (template, name, words) => {
    await page.goto(new URL('/app/~local/?view=mainpage', page.url()).href);
    await page.getByTestId('rail-new').click();
    await page.getByTestId('menu-new-templates').click();
    await page.keyboard.type('For Ida');
    // The first "For Ida" belongs to the field of the gallery. Only the second one, typed after
    // Create, is meant for the page.
    await expect
      .poll(() => page.getByTestId('template-gallery').locator('input').first().inputValue())
      .toBe('For Ida');
    await page.getByTestId(`template-${template}`).click();
    await page.getByRole('button', { name: 'Create', exact: true }).click();
    await page.keyboard.type('For Ida', { delay: 40 });
    // Until the folder exists the poll gets false and tries again.
    await expect
      .poll(() => existsSync(join(program.workspace, name)) && saved(name), { timeout: 20_000 })
      .toMatch(words);
  },
  90_000,
);

test('whoever presses the next slide of a template before that can be written in has their words on the first one', async () => {
  await page.goto(new URL('/app/~local/?view=mainpage', page.url()).href);
  await page.getByTestId('rail-new').click();
  await page.getByTestId('menu-new-templates').click();
  await page.getByTestId('template-pitch-deck').click();
  // Holding back the editing frame for two seconds makes sure that the typing and the click come
  // before the document can take them.
  await page.route(/mode=edit/, async (route) => {
    await setTimeout(2000);
    await route.continue();
  });
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.keyboard.type('For Ida', { delay: 40 });
  const next = page.locator('[data-slide="1"]');
  await next.click();
  await expect
    .poll(() => existsSync(join(program.workspace, 'Pitch deck')) && saved('Pitch deck'), { timeout: 20_000 })
    .toMatch(/Lunch without the litter<\/h1>\s*<(\w+)[^>]*>For Ida<\/\1>/);
  // The words went to the first slide, yet the one that was pressed stays the current one.
  expect(await next.getAttribute('aria-current')).toBeTruthy();
  // The delay would otherwise slow down the tests that follow.
  await page.unroute(/mode=edit/);
}, 90_000);

// Enter ends the name and hands the keyboard to the new tab, so the next words need no click.
test('a new tab and a new sheet take the first words as their name, and the next ones below it', async () => {
  await open('Notes');
  await frame().getByText('Words').waitFor();
  await page.getByTestId('add-tab').click();
  await page.keyboard.type('Plan B');
  await page.getByLabel('Name of the tab').press('Enter');
  await page.keyboard.type('Rain');
  // The paragraph must follow the opening of the new tab directly, with "Rain" as its first words.
  await expect.poll(() => saved('Notes')).toMatch(/data-lx-doc-tab-title="Plan B"[^>]*><p[^>]*>Rain</);

  await open('Budget');
  await frame().locator('td').first().waitFor();
  await page.getByTestId('add-tab').click();
  await page.keyboard.type('Next year');
  await page.getByLabel('Name of the tab').press('Enter');
  await page.keyboard.type('Rent');
  // The entry in the cell is finished with Enter before the file is searched. The s flag in the
  // pattern lets it run across lines.
  await page.keyboard.press('Enter');
  await expect.poll(() => saved('Budget')).toMatch(/data-lx-sheet-tab-title="Next year".*>Rent</s);
}, 120_000);

test('a page goes on showing its picture when that is renamed', async () => {
  // The natural width is 0 for a picture that could not be loaded, so 40 shows that the file was
  // really found.
  const width = () =>
    frame()
      .locator('img')
      .evaluate((img) => (img as HTMLImageElement).naturalWidth);
  await open('Notes');
  await expect.poll(width).toBe(40);
  const answer = await page.evaluate(async () => {
    const body = JSON.stringify({ path: '~local/Notes/media/sea.svg', newName: 'coast.svg' });
    const headers = { 'Content-Type': 'application/json' };
    return (await fetch('/api/v1/items/rename', { method: 'POST', headers, body })).status;
  });
  expect(answer).toBe(200);
  // The page is read without waiting, so its source must have been rewritten by the time the
  // rename is answered.
  expect(saved('Notes')).toContain('src="media/coast.svg"');
  // The picture from before could still be on the screen. Only loading again shows that the new
  // name leads to it.
  await page.reload();
  await expect.poll(width).toBe(40);
}, 120_000);
