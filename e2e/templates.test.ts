// Somebody with an empty workspace takes a finished page from the gallery and goes on from there: a deck is written in and
// presented, and the sums and the chart of a budget follow its numbers. All of it works without a service.
import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import axe from 'axe-core';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SHIPPED_SLUGS } from '../apps/desktop/main/design-kits/shipped-kits.ts';
import {
  SHIPPED_TEMPLATES,
  templatePreview,
  UNLISTED_TEMPLATES,
} from '../apps/desktop/main/design-kits/shipped-templates.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;
/**
 * Handed to the waits that may take longer than the default, such as those for a new page or its
 * first save.
 */
const soon = { timeout: 30_000 };
/**
 * The address tells the editor's frame from that of the preview, which has mode=preview. It is
 * looked up at each call, so it still fits after a navigation.
 */
const frame = () => page.frameLocator('iframe[src*="mode=edit"]');
/**
 * A file that does not exist yet reads as an empty text, so a poll goes on until the first save
 * instead of failing on an error.
 */
const saved = (name: string) => {
  const file = join(program.workspace, name);
  return existsSync(file) ? readFileSync(file, 'utf8') : '';
};

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
}, 60_000);
afterAll(() => program?.end());

test('three presses lead from an empty workspace to a finished deck, which is then one’s own', async () => {
  await page.getByTestId('browse-templates').click();
  await page.getByTestId('template-pitch-deck').click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  const title = frame().locator('[data-lxp-on-stage] h1');
  await title.getByText('Lunch without').waitFor(soon);
  await page.getByTestId('template-gallery').waitFor({ state: 'detached' });
  // Nothing of the gallery may stay behind in the address once the page is made.
  expect(new URL(page.url()).hash).toBe('');

  await title.dblclick();
  // With the caret in the title, this selects its words, and the typing replaces them.
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type('Soup for all');
  // The heading may carry attributes, but its content has to be exactly the new words, so
  // leftovers of the old title fail.
  await expect.poll(() => saved('Pitch deck/index.html'), soon).toMatch(/<h1[^>]*>Soup for all<\/h1>/);
  await page.keyboard.press('Escape');
  await page.getByTitle('Present from this slide').click();
  await page
    .frameLocator('iframe[src*="mode=preview"]')
    .locator('[data-lxp-now]')
    .getByText('Soup for all')
    .waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Leave the preview' }).click();
  await title.waitFor();
});

test('a few words find the budget, and its sums and its chart follow a changed number', async () => {
  await page.goto(new URL('/app?onboarding=templates&category=all', page.url()).href);
  const gallery = page.getByTestId('template-gallery');
  await gallery.getByRole('textbox').first().fill('budget for our fair');
  const cards = gallery.locator('li button');
  // allTextContents() does not wait, so it is polled until the search has settled. The order
  // matters: the blank page stays first and the best match comes second, which is the card clicked
  // next.
  await expect
    .poll(async () => (await cards.allTextContents()).slice(0, 2), soon)
    .toEqual([expect.stringContaining('Blank'), expect.stringContaining('Budget')]);
  await cards.nth(1).click();
  await gallery.getByLabel('Name').fill('Our fair');
  await gallery.getByRole('button', { name: 'Create', exact: true }).click();

  // Finds the row by a text in it and counts its cells from 0, so 1 is the second cell, the one
  // beside the label.
  const cell = (text: string, at: number) => frame().locator('tr', { hasText: text }).locator('td').nth(at);
  await cell('Music and sound', 1).click();
  const drawn = () => frame().locator('[data-lx-sheet-chart] svg').innerHTML();
  // The markup of the chart is kept before the number changes. Only a chart that is drawn anew can
  // differ from it later.
  const before = await drawn();
  await page.keyboard.type('950');
  await page.keyboard.press('Enter');
  await expect.poll(() => cell('All costs', 1).textContent()).toBe('2,570');
  await expect.poll(() => cell('Left over', 1).textContent()).toBe('230');
  await expect.poll(drawn).not.toBe(before);
  await expect.poll(() => saved('Our fair/index.html'), soon).toContain('2,570');
});

test('whoever signs up on the form is kept on this computer', async () => {
  await page.goto(new URL('/app?onboarding=templates', page.url()).href);
  await page.getByTestId('template-sign-up').click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await frame().locator('form[data-lx-form-alias]').waitFor(soon);
  // The saved form has to hold its write target before the preview is opened and somebody signs up
  // on it.
  await expect.poll(() => saved('Sign-up form/index.html'), soon).toContain('data-lx-write-target');
  await page.keyboard.press('Alt+/');
  const command = page.getByTestId('menu-search').getByRole('combobox');
  await command.fill('preview');
  await command.press('Enter');
  const form = page.frameLocator('iframe[src*="mode=preview"]');
  await form.getByLabel('Your name').fill('Nils');
  await form.getByLabel('Mail address').fill('nils@example.org');
  await form.getByText('I can float a little').click();
  await form.getByRole('button', { name: 'Sign me up' }).click();
  // The paths come back relative to the workspace, which is what saved() expects. As long as there
  // is no file the result is an empty text, and the poll goes on.
  const answers = () => globSync('.lumivex/data/*.jsonl', { cwd: program.workspace }).map(saved).join('');
  await expect.poll(answers, soon).toContain('nils@example.org');
});

test('each template can be read by everybody, wide and narrow, and asks nobody for anything', async () => {
  // A browser of its own, without the program, so that a template has to manage alone.
  const browser = await chromium.launch(TEST_BROWSER);
  try {
    const paper = await browser.newPage();
    const asked: string[] = [];
    // Listens from before the first template, so no request is missed. The addresses are cut to 60
    // characters because those with data in them can be very long.
    paper.on('request', (request) => asked.push(request.url().slice(0, 60)));
    for (const slug of [...SHIPPED_TEMPLATES, ...UNLISTED_TEMPLATES]) {
      // A slug may name a template or a design kit, but not both.
      expect(SHIPPED_SLUGS).not.toContain(slug);
      await paper.setViewportSize({ width: 1280, height: 800 });
      await paper.setContent((await templatePreview(slug, join(DIST, 'static')))!);
      // Words are measured only when the fonts are there, since a substitute has other widths and
      // would move the edges.
      await paper.evaluate(() => document.fonts.ready);
      expect(await paper.evaluate(wordsOutside), slug).toEqual([]);
      // Puts axe on the window of the page, where brokenRules looks for it.
      await paper.evaluate(axe.source);
      expect(await paper.evaluate(brokenRules), slug).toEqual([]);
      await paper.setViewportSize({ width: 320, height: 640 });
      // A sheet is as wide as its columns.
      const width = () => paper.evaluate(() => document.documentElement.scrollWidth);
      // When nothing sticks out sideways, the document is exactly as wide as the window. The
      // budget is left out because its columns set its width.
      if (slug !== 'budget') expect(await width(), slug).toBe(320);
    }
    // Addresses that begin with data: carry their content with them. Anything else would be a
    // request to somewhere.
    expect(asked.filter((url) => !url.startsWith('data:'))).toEqual([]);
  } finally {
    await browser.close();
  }
}, 120_000);

/** Texts of slides that leave their box. What hangs below the last line may. */
function wordsOutside(): string[] {
  return [...document.querySelectorAll<HTMLElement>('[data-lumivex-box]')].flatMap((box) => {
    // The range gives the edges of the words themselves, while the box keeps its own size even
    // when the text runs over it. This function runs inside the page, so it can use nothing from
    // this module.
    const [text, place] = [document.createRange(), box.getBoundingClientRect()];
    text.selectNodeContents(box);
    const words = text.getBoundingClientRect();
    // A quarter of the font size may hang below. With letters of 40 pixels that is 10, so in a box
    // that ends at 500, words down to 510 pass and words down to 511 do not.
    const hanging = Number.parseFloat(getComputedStyle(box.firstElementChild ?? box).fontSize) * 0.25;
    const isOutside = words.bottom > place.bottom + hanging || words.right > place.right + 2;
    // An empty box is left out, and flatMap drops the empty arrays, so a list without entries
    // means that everything fits.
    return box.textContent?.trim() && isOutside ? [box.textContent.trim().slice(0, 60)] : [];
  });
}

/**
 * Runs inside the page like wordsOutside. The name axe in the cast is only a type and is gone at
 * run time, so the module's import is not needed there.
 */
async function brokenRules(): Promise<string[]> {
  const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(document, {
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21aa'],
  });
  // Gives one entry for each element that breaks a rule, with the start of its markup, so a
  // failure shows where to look.
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 120)}`));
}
