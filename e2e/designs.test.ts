// Somebody gives a deck one design after the other, takes the last one back, and finds the first deck in the history; a
// document gets a design, too. All of it works without a service.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SHIPPED_SLUGS, shippedKits } from '../apps/desktop/main/design-kits/shipped-kits.ts';
import { kitStartPage } from '../apps/desktop/main/design-kits/start-page.ts';
import { findBrowser } from '../apps/desktop/platform/find-browser.ts';
import { DIST } from '../scripts/folders.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

const box = (place: string, content: string) => `<div data-lumivex-box style="${place}">${content}</div>`;
const slide = (role: string, ...boxes: string[]) =>
  `<section data-lumivex-slide data-lumivex-canvas${role && ` data-slide-role="${role}"`}>${boxes.join('')}</section>`;
const TOP = 'left:6%;top:9%;width:88%;height:16%';
const LEFT = 'left:6%;top:30%;width:41%;height:60%';
const RIGHT = 'left:53%;top:30%;width:41%;height:60%';
const DECK = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Harbour talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>
${slide('cover', box(TOP, '<h1>Quay & pier</h1>'), box(LEFT, '<p>Ideas for spring</p>'))}
${slide('', box(TOP, '<h2>Why</h2>'), box(LEFT, '<ul><li>Sun<ul><li>wind</li></ul></li><li>boats</li></ul>'))}
${slide('', box(TOP, '<h2>Costs</h2>'), box(LEFT, '<table><tr><th>Tents</th><td>120 €</td></tr></table>'), box(RIGHT, 'loose words'))}
${slide('section', box(TOP, '<h1>Who helps</h1>'))}
${slide('', box(TOP, '<h2>People</h2>'), ...['Ada', 'Ben', 'Chiara', 'Dov', 'Eve'].map((name) => box(LEFT, `<p>${name}</p>`)))}
${slide('closing', box(TOP, '<h1>Thanks</h1>'), box(LEFT, '<p>See you there</p>'))}
</div></body></html>`;
const WORDS = `Quay Ideas for spring Why Sun wind boats Costs Tents 120 loose words Who helps People Ada Ben Chiara Dov Eve Thanks See you there`;

let program: Program;
let page: Page;
const soon = { timeout: 15_000 };
const fileOf = (name: string) => join(program.workspace, name);
const saved = (name = 'Talk/index.html') => readFileSync(fileOf(name), 'utf8');
const designIn = () => /<style data-lx-deck-design="(\w+)"/.exec(saved())?.[1];

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(fileOf('Talk'), { recursive: true });
  writeFileSync(fileOf('Talk/index.html'), DECK);
  writeFileSync(
    fileOf('Notes.html'),
    blankDocumentHtml('Notes').replace(/<h1.*\n.*<\/p>/, '<h1>Notes</h1>\n<p>See</p>'),
  );
  page = await program.open();
}, 60_000);
afterAll(() => program?.end());

test('a deck gets each design with all its words; the steps go back, and the history has the first deck', async () => {
  await page.goto(new URL('/app/~local/Talk/index.html', page.url()).href);
  const frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.locator('[data-lxp-on-stage]').waitFor();
  for (const name of ['Journal', 'Report', 'Notebook', 'Poster']) {
    await page.getByRole('button', { name: 'Designs', exact: true }).click();
    await page.getByTestId('deck-templates').getByRole('button', { name }).click();
    await expect.poll(designIn, soon).toBe(name.toLowerCase());
    const slides = saved().split('<section').slice(1);
    expect(slides).toHaveLength(6);
    const text = slides.join(' ').replace(/<[^>]*>/g, ' ');
    for (const word of WORDS.split(' ')) expect(text).toContain(word);
    expect(saved()).toContain('<title>Harbour talk</title>');
    await frame.locator(`style[data-lx-deck-design="${name.toLowerCase()}"]`).waitFor({ state: 'attached' });
    await page.keyboard.press('Escape');
  }

  await page.locator('[data-slide="0"]').press('Control+z');
  await expect.poll(designIn, soon).toBe('notebook');
  for (let steps = 0; steps < 3; steps++) await page.locator('[data-slide="0"]').press('Control+z');
  await expect.poll(designIn, soon).toBeUndefined();
  expect(saved()).toContain('loose words');
  await page.locator('[data-slide="0"]').press('Control+Shift+z');
  await expect.poll(designIn, soon).toBe('journal');

  const versions = join(program.workspace, '.lumivex/versions');
  const kept = readdirSync(versions, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.html'),
  );
  const first = kept
    .map((name) => readFileSync(join(versions, name), 'utf8'))
    .filter((text) => text.includes('<li>wind'));
  expect(first.length).toBeGreaterThan(0);
}, 120_000);

test('a document gets a design, and another one', async () => {
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  const frame = await documentFrame(page);
  await page.getByRole('button', { name: 'Look' }).click();
  await page.getByRole('menuitem', { name: 'Design and cover' }).click();
  for (const [name, size] of [
    ['Journal', '44px'],
    ['Poster', '77.3333px'],
  ]) {
    await page.getByRole('button', { name, exact: true }).click();
    await expect
      .poll(() => frame.locator('h1').evaluate((el) => getComputedStyle(el).fontSize), soon)
      .toBe(size);
    await expect
      .poll(() => saved('Notes.html'), soon)
      .toContain(`<style data-lx-doc-design="${name!.toLowerCase()}">`);
  }
}, 60_000);

test('on the service a colleague sees the new design at once, and the step back', async () => {
  const service = await startSampleService();
  try {
    const address = '/app/harbour/Spring fair/Pitch/index.html';
    const ada = await service.open('ada', address);
    const slides = ada.getByTestId('deck-rail').locator('[data-slide]');
    const bens = (await service.open('ben', address)).frameLocator('iframe[src*="mode=edit"]');
    await bens.locator('[data-lxp-on-stage]').waitFor();
    const words = await bens.locator('[data-lumivex-presentation]').innerText();
    await ada.getByRole('button', { name: 'Designs', exact: true }).click();
    await ada.getByTestId('deck-templates').getByRole('button', { name: 'Report' }).click();
    await bens.locator('.cover').first().waitFor({ state: 'attached', timeout: 30_000 });
    await ada.keyboard.press('Escape');
    await slides.first().press('Control+z');
    await expect.poll(() => bens.locator('.cover').count(), { timeout: 30_000 }).toBe(0);
    expect(await bens.locator('[data-lumivex-presentation]').innerText()).toBe(words);
  } finally {
    await service.end();
  }
}, 120_000);

test('no words leave a slide of any design, and all can be read', async () => {
  const line =
    'We counted the boats every morning before the fog had gone, and wrote their names into the book.';
  const lines = (count: number) => Array.from({ length: count }, () => line).join('\n');
  const title = 'Responsibilities for the Hafenverwaltungsgesellschaft and its partners';
  const slides = [
    { role: 'cover', title, kicker: 'Department for harbours', texts: [line] },
    { role: 'section', title, kicker: 'Part one', texts: [line] },
    { title, kicker: 'Part one', texts: [] },
    ...[9, 5, 4, 3].map((count, at) => ({
      title,
      kicker: 'Part one',
      texts: Array(at + 1).fill(lines(count)),
    })),
    ...[1, 2, 3, 4].map((count) => ({ title: 'Why', texts: Array(count).fill('Sun and wind') })),
    { role: 'closing', title, texts: [line] },
  ];
  const browser: Browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const view = await browser.newPage({ viewport: { width: 1280, height: 720 } });
    let html = '';
    await view.route('**/*', (route) => {
      const { pathname } = new URL(route.request().url());
      return pathname.startsWith('/static/')
        ? route.fulfill({ path: join(DIST, pathname) })
        : route.fulfill({ contentType: 'text/html', body: html });
    });
    for (const { slug, seed } of await shippedKits()) {
      html = kitStartPage(seed, { face: 'presentation', deck: { slides } }).html;
      await view.goto('http://kit.test/');
      await view.evaluate(() => document.fonts.ready);
      expect(await view.evaluate(textBeyondBoxes), slug).toEqual([]);
    }
  } finally {
    await browser.close();
  }
  expect(SHIPPED_SLUGS).toHaveLength(4);
}, 60_000);

/** The lines of a box may reach a little over it: letters are higher than tight lines are. */
function textBeyondBoxes(): string[] {
  const boxes = [...document.querySelectorAll<HTMLElement>('[data-lumivex-box]')];
  return boxes.flatMap((el) => {
    const range = document.createRange();
    range.selectNodeContents(el);
    const [text, own] = [range.getBoundingClientRect(), el.getBoundingClientRect()];
    const size = Number.parseFloat(getComputedStyle(el.querySelector('h1, h2, p, li')!).fontSize);
    const far = Math.max(text.bottom - own.bottom, own.top - text.top, text.right - own.right);
    return far > size * 0.25 ? [`${el.className} ${Math.round(far)}px: ${el.textContent!.slice(0, 30)}`] : [];
  });
}
