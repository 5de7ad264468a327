// Shapes and an arrow are put onto a slide with the menu search. The arrow follows its shapes, its end is carried to another
// one, and each undo takes back what was done last, the arrow's way included.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * Holds nothing but a title. The shapes and lines are put in by the tests, so the counts below
 * start from zero.
 */
const DECK = `<!doctype html><html><head><title>Plan</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas>
<div data-lumivex-box style="left:6%;top:6%;width:60%;height:14%"><h2>Plan</h2></div></section></div></body></html>`;

let program: Program;
let page: Page;
/**
 * A locator looks its element up on each use, so this one stays good when the slide is drawn anew.
 */
let slide: Locator;
let file: string;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Plan'), { recursive: true });
  file = join(program.workspace, 'Plan/index.html');
  writeFileSync(file, DECK);
  page = await program.open();
  await page.goto(new URL('/app/~local/Plan/index.html', page.url()).href);
  slide = page.frameLocator('iframe[src*="mode=edit"]').locator('[data-lxp-on-stage]');
  await slide.getByText('Plan').click();
  await page.keyboard.press('Escape');
}, 60_000);
afterAll(() => program?.end());

test('an arrow holds on to its shapes', async () => {
  // These can be named before the shapes exist, since nothing is looked up until they are used.
  const [start, end, other] = [shape('rectangle'), shape('ellipse'), shape('diamond')];
  for (const [name, added, x, y] of [
    ['Rectangle', start, 0.2, 0.6],
    ['Ellipse', end, 0.8, 0.35],
    ['Diamond', other, 0.8, 0.8],
  ] as const) {
    await insert(name);
    await added.waitFor();
    // The shape is gripped a fifth below its top edge, above its middle. The drop point is
    // therefore a tenth of the slide higher than the place meant for the shape.
    await drag(await at(added, 0.5, 0.2), await at(slide, x, y - 0.1));
  }
  await insert('Arrow');
  // From the middle of the rectangle's right edge to the middle of the ellipse's left edge.
  await drag(await at(start, 1, 0.5), await at(end, 0, 0.5));
  const line = slide.locator('[data-lx-line]');
  // Both ends as the arrow's own attributes have them. Comparing the pair tells whether the arrow
  // has been drawn another way.
  const ends = () => line.evaluate((el) => ['from', 'to'].map((end) => el.getAttribute(`data-lx-line-${end}`)));
  // Waits until the arrow names this shape as the one at its end. That is more than touching it:
  // an arrow could end there without being tied to it.
  const joined = async (to: Locator) => {
    const id = await to.getAttribute('data-lumivex-ele-id');
    await expect.poll(() => line.getAttribute('data-lx-line-to-el')).toBe(id);
  };
  await joined(end);
  const drawn = await ends();

  const stood = await end.boundingBox();
  // Moves the ellipse left by a fifth of its width and down by two fifths of its height, by
  // gripping and dropping at points of its own box.
  await drag(await at(end, 0.5, 0.2), await at(end, 0.3, 0.6));
  await expect.poll(ends).not.toEqual(drawn);
  const tip = await at(end, 0, 0.5);
  const art = (await line.boundingBox())!;
  // The arrow runs from left to right, so the right edge of its box is its tip. It must meet the
  // ellipse's left side within two pixels.
  expect(Math.abs(art.x + art.width - tip.x)).toBeLessThan(2);
  // A single undo has to bring back the shape and the arrow's way together. If following were a
  // step of its own, one of the two checks would fail.
  await page.keyboard.press('Control+z');
  await expect.poll(ends).toEqual(drawn);
  expect(await end.boundingBox()).toEqual(stood);

  // The line is thin, and picked all the same a little beside it.
  const middle = await at(line, 0.5, 0.5);
  // Comes from 40 pixels below and presses 3 pixels beside the line, so the pointer is seen moving
  // onto it.
  await page.mouse.move(middle.x, middle.y + 40);
  await page.mouse.move(middle.x, middle.y + 3);
  await page.mouse.down();
  await page.mouse.up();
  // Just inside the left corner of the diamond, at half its height, which is the site saved as
  // "w".
  await drag(await at(slide.locator('[data-lx-line-handle="to"]'), 0.5, 0.5), await at(other, 0.02, 0.5));
  await joined(other);
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('data-lx-line-to-site="w"');
  // What the editor draws to catch the mouse and to show places for joining must not get into the
  // file.
  expect(readFileSync(file, 'utf8')).not.toMatch(/connector-hit|connect-ends|connect-sites/);
  await page.keyboard.press('Control+z');
  await joined(end);

  // The card of the line and that of a shape give them another look.
  const again = await at(line, 0.5, 0.5);
  await page.mouse.click(again.x, again.y, { button: 'right' });
  await page.getByRole('combobox', { name: 'Line style' }).selectOption('dash');
  await line.locator('[stroke-dasharray]').first().waitFor({ state: 'attached' });
  await page.keyboard.press('Escape');
  const ground = end.locator('svg > path');
  const plain = await ground.getAttribute('fill');
  const rim = await at(end, 0.5, 0.2);
  await page.mouse.click(rim.x, rim.y, { button: 'right' });
  // Which colour the sixth button has does not matter, only that it differs from the present one.
  await page.locator('.lxp-row', { hasText: 'Fill' }).getByRole('button').nth(5).click();
  await expect.poll(() => ground.getAttribute('fill')).not.toBe(plain);
  await page.keyboard.press('Escape');
}, 120_000);

test('a line that is drawn over words selects none of them', async () => {
  const title = slide.getByText('Plan');
  await insert('Line');
  // The tool must be ready before the press. Until then, a drag across the title would be an
  // ordinary selection of its words.
  await page.frameLocator('iframe[src*="mode=edit"]').locator('#lx-line-tool').waitFor({ state: 'attached' });
  await drag(await at(title, 0.01, 0.5), await at(slide, 0.5, 0.5));
  // The arrow of the test before is still on the slide and counts as the first, so this test needs
  // that one to have run.
  await expect.poll(() => slide.locator('[data-lx-line]').count()).toBe(2);
  // Runs inside the slide's frame, so it asks for the selection of that document and not of the
  // window around it.
  expect(await slide.evaluate(() => getSelection()?.toString())).toBe('');
});

function shape(id: string): Locator {
  return slide.locator(`[data-lx-shape="${id}"]`);
}

async function insert(name: string): Promise<void> {
  await page.keyboard.press('Alt+/');
  await page.getByTestId('menu-search').waitFor();
  await page.keyboard.type(name);
  // Waits until the list shows the wanted entry, as Enter runs what is offered at that moment. The
  // name also fits longer entries, hence the first.
  await page.getByRole('option', { name }).first().waitFor();
  await page.keyboard.press('Enter');
}

/**
 * Turns shares of an element's box into a point in the window: 0, 0 is the upper left corner and
 * 1, 0.5 the middle of the right edge. In a box at 100 that is 200 wide, 0.5 across gives 200.
 */
async function at(el: Locator, across: number, down: number): Promise<{ x: number; y: number }> {
  const box = (await el.boundingBox())!;
  return { x: box.x + box.width * across, y: box.y + box.height * down };
}

async function drag(from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  // Moves in small steps by way of the middle, so that the editor sees a drag and not a jump.
  await page.mouse.move((from.x + to.x) / 2, (from.y + to.y) / 2, { steps: 3 });
  await page.mouse.move(to.x, to.y, { steps: 3 });
  await page.mouse.up();
}
