// Somebody plays the games of a document and of a slide while writing. What was played is never saved.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FrameLocator, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { buildGame } from '../apps/desktop/main/page-writing/played/build-game.ts';
import { readGameSpec } from '../apps/desktop/main/page-writing/played/game-spec.ts';
import { type Program, startProgram } from './program.ts';

const SPECS = [
  {
    type: 'pairs',
    pairs: [
      { a: 'France', b: 'Paris' },
      { a: 'Norway', b: 'Oslo' },
      { a: 'Poland', b: 'Warsaw' },
    ],
  },
  { type: 'order', items: ['Sow', 'Harvest', 'Mill', 'Bake'] },
];
const game = (spec: object, surface: 'doc' | 'deck', id: string) =>
  buildGame(readGameSpec(spec)!, { id, lang: 'en', surface }).replace(
    '<section',
    '<section data-lx-stage="game"',
  );
const page = (style: string, body: string, head = '') =>
  `<!doctype html><html lang="en"><head><title>Games</title><link rel="stylesheet" href="/static/${style}/${style}-widget.css">${head}</head><body>${body}</body></html>`;
const DOCUMENT = page(
  'doc',
  `<main data-lx-doc="doc@v1"><div data-lx-doc-tab><p>Before.</p>${SPECS.map((spec, i) => game(spec, 'doc', `g${i}`)).join('<p>Between.</p>')}<p>After.</p></div></main>`,
);
const DECK = page(
  'presentation',
  `<div data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:6%;top:8%;width:88%;height:84%">${game(SPECS[1]!, 'deck', 'g')}</div></section><section data-lumivex-slide data-lumivex-canvas><h2>Next</h2></section></div>`,
  '<script defer src="/static/presentation/presentation-widget.js"></script>',
);

let program: Program;
let tab: Page;
let frame: FrameLocator;
const file = (name: string) => join(program.workspace, name, 'index.html');
const open = (name: string) => tab.goto(new URL(`/app/~local/${name}/index.html`, tab.url()).href);

beforeAll(async () => {
  program = await startProgram();
  for (const [name, html] of Object.entries({ Lesson: DOCUMENT, Talk: DECK })) {
    mkdirSync(join(program.workspace, name), { recursive: true });
    writeFileSync(file(name), html);
  }
  tab = await program.open();
  frame = tab.frameLocator('iframe[src*="mode=edit"]');
}, 60_000);
afterAll(() => program?.end());

test('a game in a document is played by mouse and keys, and is saved as it was', async () => {
  await open('Lesson');
  for (const side of ['a', 'b']) await frame.locator(`.lxx-mc[data-side="${side}"][data-k="0"]`).click();
  await expect.poll(() => frame.locator('.lxx-mc.is-good').count()).toBe(2);
  const next = frame.locator('.lxx-hand').getByRole('button', { name: 'Sow' });
  await next.focus();
  await tab.keyboard.press('Enter');
  await expect.poll(() => frame.locator('.lxx-slot .is-good').count()).toBe(1);

  await frame.getByText('After.').click();
  await tab.keyboard.press('End');
  await tab.keyboard.type(' More.');
  await expect.poll(() => readFileSync(file('Lesson'), 'utf8')).toContain('After. More.');
  const saved = readFileSync(file('Lesson'), 'utf8');
  const gamesOf = (html: string) =>
    html.replace(/ data-lumivex-ele-id="[^"]*"/g, '').match(/<section[\s\S]*?<\/section>/g);
  expect(gamesOf(saved)).toEqual(gamesOf(DOCUMENT));
});

test('a game on a slide is played to its end, also while presenting, and its keys turn no slide', async () => {
  await open('Talk');
  await playToEnd(frame.locator('[data-lxp-on-stage]'));
  await tab.getByTitle('Present from this slide').click();
  const shown = tab.frameLocator('iframe[src*="mode=preview"]').locator('[data-lxp-now]');
  await shown.locator('.lxx-hand .lxx-pc').first().focus();
  for (const key of ['ArrowRight', 'ArrowDown', 'ArrowLeft', 'ArrowUp']) await tab.keyboard.press(key);
  await playToEnd(shown);
});

async function playToEnd(slide: Locator): Promise<void> {
  for (const step of ['Sow', 'Harvest', 'Mill', 'Bake']) {
    await slide.locator('.lxx-hand').getByRole('button', { name: step }).click();
  }
  await slide.getByRole('button', { name: 'Play again' }).waitFor();
  await expect.poll(() => slide.locator('.lxx-end .is-lit').count()).toBe(3);
}
