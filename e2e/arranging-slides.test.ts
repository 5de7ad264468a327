// Boxes on a slide are sized, turned, moved, grouped and restacked with the mouse and the keys, and all of it can be taken
// back: whatever was done, as many undos leave the file as it was.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * Measures 160 by 90, the 16 to 9 that the sizing test checks. Its quotes are written as %22
 * because the address stands inside a quoted src attribute.
 */
const PICTURE =
  'data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22 width=%22160%22 height=%2290%22%3E%3Crect width=%22160%22 height=%2290%22 fill=%22%23f59e0b%22/%3E%3C/svg%3E';
/**
 * The styles are spelled unevenly on purpose of the comparison at the end: percent and pixels,
 * with and without spaces, in different orders, one turned box, and a picture without a height.
 * Undoing has to bring back this very text, not just the same look.
 */
const DECK = `<!doctype html><html><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas>
<div data-lumivex-box style="left:8%; top:6%;width:50%;height:14%"><h2>Where we stand</h2></div>
<div id="a" data-lumivex-box style="left:10%;top:40%;width:16%;height:20%;background:#0f766e"></div>
<div id="b" data-lumivex-box style="background:#b45309;left:36.5%;top:30%;width:16%;height:20%;"></div>
<div id="c" data-lumivex-box style="left: 700px; top: 250px; width: 150px; height: 100px; background: #1d4ed8; transform: rotate(20deg)"></div>
<img id="d" data-lumivex-box alt="" src="${PICTURE}" style="left:40%;top:65%;width:20%">
</section></div></body></html>`;

let program: Program;
let page: Page;
let frame: FrameLocator;
/**
 * Counts up before each test, so that each one gets a folder and a file of its own and no undo
 * steps from the one before.
 */
let deck = 0;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open({ width: 1400, height: 900 });
}, 60_000);
afterAll(() => program?.end());

beforeEach(async () => {
  const name = `Talk ${++deck}`;
  mkdirSync(join(program.workspace, name), { recursive: true });
  writeFileSync(fileOf(deck), DECK);
  // The folder's name has a space, so "Talk 1" must become "Talk%201" in the address.
  await page.goto(new URL(`/app/~local/${encodeURIComponent(name)}/index.html`, page.url()).href);
  frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.locator('[data-lxp-on-stage] > #d').waitFor();
  // The slide takes its size when the shell has looked at it.
  await frame.locator('#lx-stage-size').waitFor({ state: 'attached' });
  // Positions measured before the slide has its final scale would send the mouse to the wrong
  // places. A missing box throws here and is simply tried again.
  await expect.poll(async () => (await frame.locator('#a').boundingBox())!.width).toBeGreaterThan(100);
}, 60_000);

const fileOf = (n: number) => join(program.workspace, `Talk ${n}`, 'index.html');
const styleOf = (id: string) => frame.locator(`#${id}`).getAttribute('style');

/**
 * Playwright measures from the corner of the window, also for elements in a frame, so the result
 * can go straight to page.mouse. For a turned box, the upright rectangle around it has the same
 * middle.
 */
async function middleOf(selector: string): Promise<[number, number]> {
  const box = (await frame.locator(selector).boundingBox())!;
  return [box.x + box.width / 2, box.y + box.height / 2];
}

async function select(...ids: string[]): Promise<void> {
  for (const [at, id] of ids.entries()) {
    // The first index is 0, so the first click comes without Shift and starts a selection. The
    // following ones add to it.
    if (at) await page.keyboard.down('Shift');
    await page.mouse.click(...(await middleOf(`#${id}`)));
    if (at) await page.keyboard.up('Shift');
  }
}

async function drag(selector: string, dx: number, dy: number, key = ''): Promise<void> {
  // A box that is grouped by now is selected with its group, which has no handles.
  if (!(await frame.locator(selector).count())) return;
  const [x, y] = await middleOf(selector);
  await page.mouse.move(x, y);
  await page.mouse.down();
  // The key goes down after the mouse button and comes up after it, so it changes a drag that is
  // under way and not the press that picks the box.
  if (key) await page.keyboard.down(key);
  // Stopping half-way gives the drag more than one move to follow, as a hand would.
  await page.mouse.move(x + dx / 2, y + dy / 2);
  await page.mouse.move(x + dx, y + dy);
  await page.mouse.up();
  if (key) await page.keyboard.up(key);
}

test('a corner sizes a box, the knob turns it, and the other edges stay', async () => {
  await select('b');
  const before = (await frame.locator('#b').boundingBox())!;
  await drag('[data-lx-handle="nw"]', -60, -30);
  const after = (await frame.locator('#b').boundingBox())!;
  // Pulling the upper left corner by 60 and 30 pixels moves the left and top edges just as far.
  // The next check allows the right edge less than half a pixel.
  expect([after.x - before.x, after.y - before.y].map(Math.round)).toEqual([-60, -30]);
  expect(after.x + after.width).toBeCloseTo(before.x + before.width, 0);
  await drag('[data-lx-handle="rotate"]', 200, 40, 'Shift');
  // With Shift, the angle must be a multiple of 15. The pattern also wants the background first,
  // as in the file: a changed style keeps the order of its properties.
  expect(await styleOf('b')).toMatch(
    /^background:#b45309;left:[\d.]+%;.*transform:rotate\((15|30|45|60|75|90)deg\);?$/,
  );
  // A picture keeps its proportions.
  await select('d');
  // The pull goes sideways only, so the height has to follow by itself for the proportions to
  // hold.
  await drag('[data-lx-handle="se"]', 80, 0);
  const picture = (await frame.locator('#d').boundingBox())!;
  expect(picture.width / picture.height).toBeCloseTo(16 / 9, 1);
  await page.keyboard.press('Escape');
  await expect.poll(() => frame.locator('[data-lx-handle]').count()).toBe(0);
});

/** Put the seed of a failure here alone to play it again. */
const SEEDS = [1, 2];

test.each(SEEDS)(
  'whatever the mouse and the keys do, as many undos give the first file (seed %i)',
  async (seed) => {
    const random = new Dice(seed);
    const played: string[] = [];
    // Counts the acts that changed the slide. One without an effect must not leave an undo step,
    // or the undos at the end would not reach the start.
    let steps = 0;
    let now = await slideText();
    const first = now;
    for (let n = 0; n < 20; n++) {
      // Rounds 0, 3, 6 and so on up to 18 take three boxes, the other thirteen take one.
      const ids = random.some(['a', 'b', 'c', 'd'], n % 3 ? 1 : 3);
      // Drops the selection of the round before, so that the clicks start from nothing.
      await page.keyboard.press('Escape');
      await select(...ids);
      const [name, act] = random.pick(ids.length > 1 ? GROUP_ACTS : ACTS);
      await act(random, ids[0]!);
      const then = await slideText();
      // The list is shown when the comparison fails, and names what was done to which boxes in
      // order.
      played.push(`${name} ${ids.join('')}${then === now ? ' (nothing)' : ''}`);
      if (then !== now) steps++;
      now = then;
    }
    // A run in which hardly anything happened would pass without proving much.
    expect(steps).toBeGreaterThan(8);
    await page.keyboard.press('Escape');
    // Exactly one undo for each change: an act that left two steps behind, or none, makes the
    // slide differ from the first.
    for (let n = 0; n < steps; n++) await page.keyboard.press('Control+z');
    expect(await slideText(), played.join('\n')).toBe(first);
    // The editor gives elements ids that the deck did not have, so they are taken out. All else
    // must be equal letter for letter. It polls because saving comes after the undo.
    await expect
      .poll(() => readFileSync(fileOf(deck), 'utf8').replace(/ data-lumivex-ele-id="\w+"/g, ''))
      .toBe(DECK);
  },
  180_000,
);

/**
 * The name is for the list of what was played. The function gets the dice and the first of the
 * selected boxes, which the acts on handles and keys leave unused.
 */
type Act = [name: string, play: (random: Dice, id: string) => Promise<void>];

/**
 * For a single box. An empty key means a plain drag; listed twice, it makes Alt come up in about
 * one of three drags.
 */
const ACTS: Act[] = [
  ['drag', (random, id) => drag(`#${id}`, ...random.way(), random.pick(['', '', 'Alt']))],
  [
    'size',
    (random) =>
      drag(
        `[data-lx-handle="${random.pick(['nw', 'ne', 'se', 'sw'])}"]`,
        ...random.way(),
        random.pick(['', 'Shift', 'Alt']),
      ),
  ],
  ['turn', (random) => drag('[data-lx-handle="rotate"]', ...random.way(), random.pick(['', 'Shift']))],
  [
    'nudge',
    (random) =>
      page.keyboard.press(random.pick(['ArrowLeft', 'ArrowUp', 'Shift+ArrowRight', 'Shift+ArrowDown'])),
  ],
  [
    'restack',
    (random) =>
      page.keyboard.press(random.pick(['Control+]', 'Control+[', 'Control+Shift+}', 'Control+Shift+{'])),
  ],
];
/**
 * For several boxes. Pressing for a group or its end may well change nothing, which the caller
 * then does not count.
 */
const GROUP_ACTS: Act[] = [
  ['drag together', (random, id) => drag(`#${id}`, ...random.way())],
  ['nudge together', (random) => page.keyboard.press(random.pick(['ArrowRight', 'Shift+ArrowUp']))],
  ['group', () => page.keyboard.press('Control+g')],
  ['ungroup', () => page.keyboard.press('Control+Shift+G')],
];

/** The slide without what the editor draws in it. */
function slideText(): Promise<string> {
  return frame.locator('[data-lxp-on-stage]').evaluate((slide) => {
    // Works on a copy, so that reading the slide never disturbs the editor. The slide's own
    // attributes do not matter, as innerHTML leaves them out.
    const copy = slide.cloneNode(true) as Element;
    for (const chrome of copy.querySelectorAll('[data-veskarune-overlay]')) chrome.remove();
    for (const el of copy.querySelectorAll('*'))
      for (const name of el.getAttributeNames()) if (name.startsWith('data-lxp-')) el.removeAttribute(name);
    return copy.innerHTML;
  });
}

/**
 * Random numbers that a seed fixes, which Math.random cannot offer. The same seed plays the same
 * choices, as long as the calls come in the same order.
 */
class Dice {
  #state: number;
  constructor(seed: number) {
    this.#state = seed * 7919;
  }
  below(bound: number): number {
    // The product stays below 2^53, so it is exact. Seed 1 starts at 7919, and the first step
    // gives 382258060; below(4) is then 0, which picks box "a" first.
    this.#state = (this.#state * 48271 + 11) % 2147483647;
    return this.#state % bound;
  }
  pick<T>(from: readonly T[]): T {
    return from[this.below(from.length)]!;
  }
  some<T>(from: readonly T[], count: number): T[] {
    const left = [...from];
    // Each pick is taken out of the copy, so none comes twice. The count must not be larger than
    // the list.
    return Array.from({ length: count }, () => left.splice(this.below(left.length), 1)[0]!);
  }
  /**
   * Gives -120 to 119 across and -80 to 79 down, so a drag can go in all directions and now and
   * then hardly move.
   */
  way(): [number, number] {
    return [this.below(240) - 120, this.below(160) - 80];
  }
}
