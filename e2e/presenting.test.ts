// A deck is presented: hidden slides are passed over, ink stays on the words that it was drawn on, and the editor shows the
// slide at which the presentation ended.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * Twelve large rows make the third slide long enough to scroll, which the ink test needs.
 */
const rows = Array.from({ length: 12 }, (_, n) => `<p style="font-size:4cqw">Row ${n + 1}</p>`).join('');
const slides = ['<h2>First</h2>', '<h2>Second</h2>', `<h2>Third</h2>${rows}`, '<h2>Fourth</h2>'];
const DECK = `<!doctype html><html><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>${slides
  .map((slide) => `<section data-lumivex-slide data-lumivex-canvas>${slide}</section>`)
  .join('')}</div></body></html>`;

let program: Program;
/**
 * The second test starts where the first one ends, with the third slide on the stage.
 */
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Talk'), { recursive: true });
  writeFileSync(join(program.workspace, 'Talk/index.html'), DECK);
  page = await program.open();
  await page.goto(new URL('/app/~local/Talk/index.html', page.url()).href);
}, 60_000);
afterAll(() => program?.end());

/**
 * Both are functions that build a locator: the first finds the heading of the slide in the editor,
 * the second the whole slide that is being presented.
 */
const onStage = () => page.frameLocator('iframe[src*="mode=edit"]').locator('[data-lxp-on-stage] h2');
const onScreen = () => page.frameLocator('iframe[src*="mode=preview"]').locator('[data-lxp-now]');

test('whoever hides a slide and presents comes back to the slide that was shown last', async () => {
  await onStage().getByText('First').waitFor();
  // Slides count from zero here, so this is 'Second'.
  await page.locator('[data-slide="1"]').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Hide when presenting' }).click();
  await page.locator('[data-index="1"][data-skipped]').waitFor();
  await page.getByTitle('Present from this slide').click();
  await onScreen().getByText('First').waitFor();
  // One press leads from 'First' to 'Third', because the slide between them is hidden.
  await page.keyboard.press('ArrowRight');
  await onScreen().getByText('Third').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Leave the preview' }).click();
  await onStage().getByText('Third').waitFor();
  // The address counts from one: the third slide has index 2 in the list and 3 here.
  expect(new URL(page.url()).searchParams.get('slide')).toBe('3');
});

test('ink is erased stroke by stroke and scrolls with its words', async () => {
  await page.getByTitle('Present from this slide').click();
  const word = onScreen().getByText('Row 3');
  const top = async () => (await word.boundingBox())!.y;
  await word.waitFor();
  // A stage that has just been opened is still growing.
  let before = Number.NaN;
  // The left side is read before the right side assigns, so the last height is compared with the
  // new one. NaN equals nothing, not even itself, so the first round cannot pass.
  const isStill = async () => before === (before = await top());
  await expect.poll(isStill, { interval: 300 }).toBe(true);
  await page.getByRole('button', { name: 'Pen', exact: true }).click();
  // Two level strokes run from 300 to 600, the second 120 pixels below the first. Their middle,
  // 450, is where the eraser presses and where inkAt looks.
  for (const y of [before, before + 120]) {
    await page.mouse.move(300, y);
    await page.mouse.down();
    await page.mouse.move(600, y, { steps: 4 });
    await page.mouse.up();
  }
  await expect.poll(() => inkAt(before)).toBe(true);
  await page.getByRole('button', { name: 'Eraser' }).click();
  await page.mouse.click(450, before + 120);
  await page.mouse.wheel(0, 90);
  await expect.poll(top).toBe(before - 90);
  await expect.poll(() => inkAt(before - 90)).toBe(true);
  // After scrolling by 90, the first stroke has left its old height. The erased one would now be
  // at before + 120 - 90, which is before + 30, so both places must be empty.
  expect([await inkAt(before), await inkAt(before + 30)]).toEqual([false, false]);
  await page.getByRole('button', { name: 'End the presentation' }).click();
  await onStage().getByText('Third').waitFor();
});

/** Is there ink at this height, half-way along the lines? */
function inkAt(y: number): Promise<boolean> {
  return page.getByTestId('annotation-layer').evaluate((layer: HTMLCanvasElement, at) => {
    const { data } = layer.getContext('2d')!.getImageData(450, Math.round(at) - 3, 1, 6);
    return data.some((value) => value > 0);
  }, y);
}
