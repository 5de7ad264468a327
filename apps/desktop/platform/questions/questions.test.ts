import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { TEST_BROWSER } from '../../../../scripts/test-browser.ts';
import type { PathRequest } from '../host.ts';
import { type StandInWindow, standInHost } from '../stand-in-host.ts';
import { Questions } from './questions.ts';

let browser: Browser;
let folder: string;
let questions: Questions;
/**
 * Takes its type from the constructor, so a changed signature shows up here.
 */
let openPage: ConstructorParameters<typeof Questions>[1];
let page: Page;
/**
 * Set anew whenever a question opens, so tests must read it after the page is there.
 */
let window: StandInWindow;
let main: StandInWindow;

beforeAll(async () => {
  browser = await chromium.launch(TEST_BROWSER);
});
afterAll(() => browser.close());

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-pick-'));
  // The picture is for tests that filter by kind, and the dot file must never be seen.
  for (const name of ['b.html', 'a.html', 'picture.png', '.hidden']) writeFileSync(join(folder, name), '');
  mkdirSync(join(folder, 'Inside'));
  writeFileSync(join(folder, 'Inside', 'deep.html'), '');
  page = await browser.newPage();
  const host = standInHost();
  main = (await host.openWindow({ url: 'http://app/', partition: 'local' })) as StandInWindow;
  openPage = async (options) => {
    // Has to be in place before `goto`, since the question's host has no server. A later question
    // on the same page adds another handler that does the same.
    await page.route('**', async (route) => {
      const { method, url, body } = {
        method: route.request().method(),
        url: route.request().url(),
        body: route.request().postData(),
      };
      // Reads the variable at the time of the request, so a test can put another `Questions` in
      // its place.
      const response = await questions.answer(new Request(url, { method, body }));
      await route.fulfill({
        status: response.status,
        headers: Object.fromEntries(response.headers),
        body: await response.text(),
      });
    });
    // The page loads before the window is returned, so it already asks for its content while
    // `Questions` still waits for the window.
    await page.goto(options.url);
    window = (await host.openWindow(options)) as StandInWindow;
    return window;
  };
  // The port only becomes part of the address; nothing listens on it.
  questions = new Questions(1, openPage);
});

afterEach(async () => {
  await page.close();
  rmSync(folder, { recursive: true });
});

/**
 * The standard button is not the first, so an answer of 0 can't pass for the standard one.
 */
const QUESTION = { message: 'Sure?', buttons: ['Yes', 'No'], standard: 1 };

test('a question answers with its button; Escape and a closed window stand for the standard one', async () => {
  // The actions are functions because `window` is another one for each question. Closing `main`
  // comes last, as the earlier questions need it open.
  const answers: [act: () => unknown, answer: number][] = [
    [() => page.getByRole('button', { name: 'Yes' }).click(), 0],
    [() => page.keyboard.press('Enter'), 1],
    [() => page.keyboard.press('Escape'), 1],
    [() => window.close(), 1],
    [() => main.close(), 1],
  ];
  for (const [act, answer] of answers) {
    const asked = questions.ask(main, QUESTION);
    await page.getByText('Sure?').waitFor();
    // Enter presses whatever has the focus, so the test waits until the standard button has it.
    await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe('No');
    await act();
    expect(await asked).toBe(answer);
    expect(window.contents.isAlive()).toBe(false);
  }
});

test('a long question is seen whole in its window, with its buttons beside each other', async () => {
  const buttons = ['Noch einmal nachsehen', 'Mit einem leeren beginnen'];
  const place = '/media/ada/Archiv des Hafenbüros 2026/Dokumente/Lumivex-Arbeitsbereich';
  const detail = `${place}\nWenn er auf einer eigenen Festplatte liegt, schließ sie an und sieh noch einmal nach.`;
  const asked = questions.ask(main, {
    message: 'Dein Arbeitsbereich ist nicht da',
    detail,
    buttons,
    standard: 0,
  });
  await page.getByText('Festplatte').waitFor();
  // Uses the size that `Questions` asked for, so a smaller window there makes this test fail.
  const { width, height } = window.options;
  // The title bar takes some of it.
  await page.setViewportSize({ width: width!, height: height! - 34 });
  // A machine without typefaces takes one for code.
  await page.evaluate(() => document.body.style.setProperty('font-family', 'Liberation Sans'));
  // Scroll height less visible height is what doesn't fit: 0 means all is seen. Equal tops mean
  // that the buttons share a row.
  const { hidden, tops, heights } = await page.evaluate(() => {
    const text = document.querySelector('.text')!;
    const all = [...document.querySelectorAll('footer button')];
    return {
      hidden: text.scrollHeight - text.clientHeight,
      tops: all.map((button) => button.getBoundingClientRect().top),
      heights: all.map((button) => button.scrollHeight - button.clientHeight),
    };
  });
  expect({ hidden, heights }).toEqual({ hidden: 0, heights: [0, 0] });
  expect(tops[0]).toBe(tops[1]);
  // Ends the question, so that its promise doesn't stay open past the test.
  await page.keyboard.press('Escape');
  await asked;
});

test('a window in another language asks in it, and Enter that ends a composed name saves nothing yet', async () => {
  // "Cancel" must be among these words: without it `Questions` would call the page English, and it
  // would run from left to right.
  const own: Record<string, string> = { Cancel: 'ביטול', Save: 'שמירה', Pages: 'דפים', 'All Files': 'הכול' };
  const language = { locale: 'he-IL', inOwnWords: (sentence: string) => own[sentence] ?? sentence };
  questions = new Questions(1, openPage, language);
  const start = join(folder, 'new.html');
  const asked = questions.pickPaths(main, { title: 'Pick', choose: 'save', filters: HTML, start });
  await page.getByText('picture.png').waitFor();
  expect(await page.locator('html[lang=he-IL][dir=rtl]').count()).toBe(1);
  expect(await page.locator('footer').textContent()).toContain('דפים');
  const field = page.locator('.name');
  await field.fill('計画');
  // Unless composing is respected, Escape would cancel and Enter would save the shorter name. The
  // longer name in the result shows that neither happened.
  for (const key of ['Escape', 'Enter']) await field.dispatchEvent('keydown', { key, isComposing: true });
  await field.fill('計画書');
  await page.getByRole('button', { name: 'שמירה' }).click();
  expect(await asked).toEqual([join(folder, '計画書.html')]);
});

/**
 * The table below reads this while the module loads, so it must stand above it; the test before
 * uses it only when it runs.
 */
const HTML = [
  { name: 'Pages', extensions: ['html'] },
  { name: 'All', extensions: ['*'] },
];

// Paths in the last column are relative to the test's folder: an empty one is the folder itself,
// an empty list means that nothing was picked.
test.each<[what: string, request: Partial<PathRequest>, act: () => Promise<unknown>, picked: string[]]>([
  ['a file by a click', { choose: 'file' }, () => clicks('a.html', 'Choose'), ['a.html']],
  ['a file by its first letters', { choose: 'file' }, () => types('b', 'Enter'), ['b.html']],
  [
    'only files of the chosen kind',
    { choose: 'file', filters: HTML, several: true },
    async () => {
      await page.getByText('a.html').click();
      // The range covers a.html, b.html and the picture, which must drop out. `force` is needed
      // because its row is marked as disabled and Playwright would wait for it.
      await page.getByText('picture.png').click({ modifiers: ['Shift'], force: true });
      await clicks('Choose');
    },
    ['a.html', 'b.html'],
  ],
  [
    'a file in a folder',
    { choose: 'file' },
    () => types('i', 'Enter', 'ArrowDown', 'Enter'),
    ['Inside/deep.html'],
  ],
  ['the folder itself', { choose: 'folder' }, () => clicks('Choose this folder'), ['']],
  ['a folder in it', { choose: 'folder' }, () => clicks('Inside', 'Choose'), ['Inside']],
  ['nothing', { choose: 'either' }, () => clicks('Cancel'), []],
  ['a new name', { choose: 'save', start: 'new.html' }, () => types('plan', 'Enter'), ['plan.html']],
  [
    'an old name, asked twice',
    { choose: 'save', start: 'a.html' },
    () => clicks('Save', 'Replace'),
    ['a.html'],
  ],
  [
    'a place in a new folder',
    { choose: 'save', start: 'a.html' },
    async () => {
      await clicks('New folder');
      await types('Next', 'Enter');
      // Saving before the new folder is shown would put the file into the old one.
      await page.getByText('This folder is empty').waitFor();
      await clicks('Save');
    },
    ['Next/a.html'],
  ],
])('picks %s', async (_what, request, act, picked) => {
  const start = join(folder, request.start ?? '');
  const asked = questions.pickPaths(main, { title: 'Pick', choose: 'file', ...request, start });
  await page.getByText('picture.png').waitFor();
  expect(await page.getByText('.hidden').count()).toBe(0);
  // The page sets the focus after the first folder has arrived; keys pressed earlier would be
  // lost.
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).not.toBe('BODY');
  await act();
  expect(await asked).toEqual(picked.map((path) => join(folder, path)));
});

async function clicks(...names: string[]): Promise<void> {
  // An exact match tells "Choose" from "Choose this folder". The last match is taken when a text
  // occurs more than once.
  for (const name of names) await page.getByText(name, { exact: true }).last().click();
}

async function types(...keys: string[]): Promise<void> {
  for (const key of keys) {
    // Words in small letters are typed as text and the rest pressed as named keys. "Next" is a
    // folder's name despite its capital.
    if (/^[a-z]/.test(key) || key === 'Next') await page.keyboard.type(key);
    else await page.keyboard.press(key);
    // Gives the page time to load a folder before the next key.
    await page.waitForTimeout(100);
  }
}
