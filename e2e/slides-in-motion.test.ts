// A slide gets its motion in the panel beside it, and is then presented: each click shows the next thing, a step back takes it
// away, and the speaker reads the notes.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * Boxes share their left edge and width; `place` brings the top and the height.
 */
const box = (place: string, content: string) =>
  `<div data-lumivex-box style="left:6%;width:80%;${place}">${content}</div>`;
const slide = (...boxes: string[]) =>
  `<section data-lumivex-slide data-lumivex-canvas>${boxes.join('')}</section>`;
/**
 * The second slide carries the whole scenario: a title and a list of two paragraphs, so that both
 * a box and its single paragraphs can be animated.
 */
const DECK = `<!doctype html><html><head><meta charset="utf-8"><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>${[
  slide(box('top:8%;height:16%', '<h2>Welcome</h2>')),
  slide(
    box('top:8%;height:16%', '<h2>Why the harbour</h2>'),
    box('top:28%;height:60%', '<ul><li>Crowds</li><li>Sheds</li></ul>'),
  ),
].join('')}</div></body></html>`;

/**
 * The tests share one window and one deck and have to run in this order: the motion set in the
 * first is what the later ones play and present.
 */
let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Talk'), { recursive: true });
  writeFileSync(join(program.workspace, 'Talk/index.html'), DECK);
  page = await program.open({ width: 1440, height: 860 });
  // The address counts slides from one, while `data-slide` counts from zero: `slide=2` is the one
  // about the harbour, `data-slide="0"` is "Welcome".
  await page.goto(new URL('/app/~local/Talk/index.html?slide=2', page.url()).href);
}, 60_000);
afterAll(() => program?.end());

const edited = () => page.frameLocator('iframe[src*="mode=edit"]');
/**
 * Presenting happens in a frame of its own, apart from the one for editing, and only the slide
 * that is on now is looked at.
 */
const presented = () => page.frameLocator('iframe[src*="mode=preview"]').locator('[data-lxp-now]');
const panel = () => page.getByTestId('motion-panel');
/**
 * A box is named by its text, in curly quotes. Looking inside its region keeps the same effect
 * offered for another box out of reach.
 */
const effectFor = (box: string, name: string) =>
  panel()
    .getByRole('region', { name: `Animate “${box}”` })
    .getByRole('button', { name });
const saved = () => readFileSync(join(program.workspace, 'Talk/index.html'), 'utf8');

test('a list fades in by paragraph, before its title, on a slide that turns like a cube', async () => {
  await edited().getByText('Why the harbour').click();
  await page.getByTestId('selbar-animate').click();
  await effectFor('Why the harbour', 'Fly in').click();
  await panel().getByRole('group', { name: 'From' }).getByRole('button', { name: 'Top' }).click();
  await edited().getByText('Crowds').click();
  // The click was on one paragraph, but the effect belongs to the whole box, whose name joins
  // both: "Crowds Sheds".
  await effectFor('Crowds Sheds', 'Fade in').click();
  await panel().getByLabel('One paragraph after another').check();
  await panel().getByLabel('How this slide comes in').selectOption('Cube');
  await panel().getByLabel('Speaker notes').fill('Greet the harbour master');

  const rows = panel().locator('.mo-row');
  await rows.nth(1).click();
  // The list was animated second. One step up puts it before the title, and since `rows` is looked
  // up anew, the first row is then the list.
  await rows.nth(1).press('Alt+ArrowUp');
  await expect.poll(() => rows.first().innerText()).toContain('Crowds');
  // The new order is the last change made, so once `#1` stands at the list, the earlier changes
  // have to be in the file too and are read without polling.
  await expect.poll(saved).toContain('data-lx-anim="fade-in click 500ms #1 by-paragraph"');
  expect(saved()).toContain('data-lx-anim="fly-in-top click 500ms #2"');
  expect(saved()).toContain('data-lx-transition="cube 600ms"');
  expect(saved()).toMatch(
    /<div data-lumivex-notes[^>]* hidden[^>]*>Greet the harbour master<\/div><\/section>/,
  );

  await rows.first().dragTo(rows.nth(1), { targetPosition: { x: 60, y: 40 } });
  await expect.poll(() => rows.first().innerText()).toContain('Why the harbour');
  // A click in the deck takes the focus out of the panel before the undo key is pressed. Undoing
  // the drag matters beyond this test, because the presentation below expects the list first.
  await edited().getByText('Why the harbour').click();
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(() => rows.first().innerText()).toContain('Crowds');
});

test('the slide is played on a copy while the deck is edited', async () => {
  await panel().getByRole('button', { name: 'Play this slide' }).click();
  const copy = edited().locator('[data-veskarune-overlay="motion-preview"]');
  await copy.getByText('Sheds').waitFor();
  // The copy has to vanish by itself when it has played, and nothing of it may reach the file.
  await copy.waitFor({ state: 'detached' });
  expect(saved()).not.toContain('data-lxp');
});

test('each click shows the next thing, and a step back takes it away', async () => {
  await page.locator('[data-slide="0"]').click();
  // The panel follows the chosen slide: the cube and the notes belong to the second and may not
  // show up at the first.
  await expect.poll(() => panel().getByLabel('How this slide comes in').inputValue()).toBe('none');
  expect(await panel().getByRole('heading', { name: 'Animations' }).count()).toBe(1);
  expect(await panel().getByLabel('Speaker notes').inputValue()).toBe('');
  await page.getByTitle('Present from this slide').click();
  await presented().getByText('Welcome').waitFor();
  const seen = async (key: string) => {
    await page.keyboard.press(key);
    // The title is still hidden on the first steps, so it is only waited for in the document.
    // `all` doesn't wait, and without this line it could read the slide before.
    await presented().getByText('Why the harbour').waitFor({ state: 'attached' });
    const texts = await presented().locator('h2, li').all();
    const shown = await Promise.all(
      texts.map(async (el) => ((await el.isVisible()) ? await el.innerText() : '')),
    );
    // Hidden texts are empty and drop out: `['', 'Crowds', '']` becomes "Crowds". The order is
    // that of the document, so the title comes first even though it appears last.
    return shown.filter(Boolean).join(', ');
  };
  // The first press only turns from "Welcome" to the next slide, where everything is still hidden.
  // Two presses for the list and one for the title follow.
  expect(await seen('ArrowRight')).toBe('');
  expect(await seen('ArrowRight')).toBe('Crowds');
  expect(await seen('ArrowRight')).toBe('Crowds, Sheds');
  expect(await seen('ArrowRight')).toBe('Why the harbour, Crowds, Sheds');
  expect(await seen('ArrowLeft')).toBe('Crowds, Sheds');
  expect(await seen('ArrowLeft')).toBe('Crowds');

  // The wait for the new window is set up before the click, so the window can't open unnoticed.
  const [speaker] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Presenter view' }).click(),
  ]);
  await speaker.getByRole('region', { name: 'Notes' }).getByText('Greet the harbour master').waitFor();
});
