// Somebody lays out a slide: picks boxes with a rectangle, groups them, copies the group, and takes it all back; and gives
// the deck other colours.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * The markup is written just as the file has to hold it, since the first test looks for these
 * exact boxes again after undoing.
 */
const box = (left: number, word: string) =>
  `<div data-lumivex-box style="left:${left}%;top:20%;width:14%;height:12%"><p>${word}</p></div>`;
/**
 * The first slide has three boxes in a row to pick from. The second has an empty heading and an
 * empty list item, where the prompts appear. The accent in the style is the colour that undo has
 * to bring back.
 */
const DECK = `<!doctype html><html><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<style>[data-lx-visual] { --lx-slide-accent: #0b6e63; --lx-slide-tint: #edf4f1; }</style></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>
<section data-lumivex-slide data-lumivex-canvas>${box(10, 'One')}${box(30, 'Two')}${box(50, 'Three')}</section>
<section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:6%;top:9%;width:88%;height:16%"><h2></h2></div><div data-lumivex-box style="left:6%;top:30%;width:76%;height:60%"><ul><li></li></ul></div></section>
</div></body></html>`;

let program: Program;
let page: Page;
/**
 * Set once for all tests: it finds the editing frame anew at each use, so it goes on working when
 * the page moves to another deck.
 */
let frame: FrameLocator;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Talk'), { recursive: true });
  writeFileSync(file(), DECK);
  page = await program.open();
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto(new URL('/app/~local/Talk/index.html', page.url()).href);
  frame = page.frameLocator('iframe[src*="mode=edit"]');
  await onStage().waitFor();
  // The slide takes its size when the shell has looked at it.
  await frame.locator('#lx-stage-size').waitFor({ state: 'attached' });
}, 60_000);
afterAll(() => program?.end());

const file = () => join(program.workspace, 'Talk/index.html');
/**
 * Ids are taken out, so that what is saved can be compared with the markup written above.
 */
const saved = () => readFileSync(file(), 'utf8').replace(/ data-lumivex-ele-id="[^"]*"/g, '');
const onStage = () => frame.locator('[data-lxp-on-stage]');
const picked = () => frame.locator('[data-veskarune-overlay="multi-highlight"]:visible').count();

/** A place on the slide, in percent. */
async function at(x: number, y: number): Promise<[number, number]> {
  // The box is measured from the window's corner even though the slide lies in a frame, so the
  // result fits `page.mouse`. With a slide 800 wide that begins at 200, 20 percent is 200 + 800 *
  // 20 / 100 = 360.
  const slide = (await onStage().boundingBox())!;
  return [slide.x + (slide.width * x) / 100, slide.y + (slide.height * y) / 100];
}

test('boxes are picked by a rectangle, grouped, copied as a group, and all of it is taken back', async () => {
  // The rectangle from (5, 10) to (70, 45) encloses all three boxes, which lie between 10 and 64
  // across and between 20 and 32 down.
  await page.mouse.move(...(await at(5, 10)));
  await page.mouse.down();
  await page.mouse.move(...(await at(70, 45)), { steps: 5 });
  // The rectangle has to be seen before the button is let go.
  await frame.getByTestId('slide-marquee').waitFor();
  await page.mouse.up();
  await expect.poll(picked).toBe(3);
  await page.keyboard.press('Control+g');
  // A click on an empty place drops the choice. Otherwise the three boxes would still be picked,
  // and the next click would prove nothing about the group.
  await page.mouse.click(...(await at(85, 85)));
  await expect.poll(picked).toBe(0);

  // This point lies in "One" alone, so three highlights mean that the group is picked as a whole.
  await page.mouse.click(...(await at(20, 30)));
  await expect.poll(picked).toBe(3);
  await page.keyboard.press('Control+c');
  await page.keyboard.press('Control+v');
  await expect.poll(() => saved().match(/data-lx-group="[^"]*"/g)?.length).toBe(6);
  // Six boxes with two different values: the copy is a group of its own and isn't joined to the
  // first.
  expect(new Set(saved().match(/data-lx-group="[^"]*"/g)).size).toBe(2);
  // The copy is set off by two percent each way, so "One" goes from 10 and 20 to 12 and 22.
  expect(saved()).toContain('left:12.000%;top:22.000%');

  // The point is at the lower edge of the copied "Two", which reaches from 22 to 34 down; the
  // first "Two" ends at 32.
  await page.mouse.dblclick(...(await at(34, 34)));
  await expect.poll(picked).toBe(0);
  // One undo for the paste, one for the grouping.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await expect.poll(saved).not.toContain('data-lx-group');
  expect(saved()).toContain(`${box(10, 'One')}${box(30, 'Two')}${box(50, 'Three')}</section>`);
});

test('one click on a prompt begins to write, line after line', async () => {
  await page.locator('[data-slide="1"]').click();
  await onStage().getByText('Click to add text').click();
  await page.keyboard.type('Apples');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Pears');
  // The dot doesn't cross a line break, so heading and list have to stand on the same line, as the
  // second slide does in the deck. The heading stays empty, without its prompt.
  await expect.poll(saved).toMatch(/<h2><\/h2>.*<li>Apples<\/li><li[^>]*>Pears<\/li>/);
  await page.keyboard.press('Enter');
  // Tab puts the new item one level under "Pears", and Shift+Tab below brings the next one back
  // out.
  await page.keyboard.press('Tab');
  await page.keyboard.type('Ripe');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.type('Plums');
  await expect.poll(saved).toMatch(/Pears<ul><li>Ripe<\/li><\/ul><\/li><li>Plums<\/li><\/ul><\/div>/);
  expect(saved()).not.toContain('Click to add');
});

test('a copied box is pasted on the slide that is opened next, where nothing else is in hand', async () => {
  // The first piece is what comes before any slide, so the slides start at index one. With three
  // boxes and two, this gives `[0, 3, 2]`.
  const boxes = () =>
    saved()
      .split('<section')
      .map((slide) => slide.split('data-lumivex-box').length - 1);
  await page.locator('[data-slide="0"]').click();
  // The grouping was undone in the first test, so this click picks "One" alone.
  await page.mouse.click(...(await at(13, 30)));
  await page.keyboard.press('Control+c');
  const [, first, second] = boxes();
  await page.locator('[data-slide="1"]').click();
  await expect.poll(picked).toBe(0);
  // No hand is faster: such a key counts as the echo of the one before.
  await page.waitForTimeout(500);
  await page.keyboard.press('Control+v');
  // Exactly one box more on the second slide, and the slide it was copied from stays as it was.
  await expect.poll(boxes).toEqual([0, first, second! + 1]);
  await page.keyboard.press('Control+z');
  await expect.poll(boxes).toEqual([0, first, second]);
});

test('colours are looked through on the page, and the one that is clicked stays', async () => {
  // Reads the file, while `shown` reads the style in force on the page. Their difference tells a
  // colour that is only looked at from one that is kept.
  const accent = () => /accent: (#\w+)/.exec(saved())![1];
  const shown = () => onStage().evaluate((el) => getComputedStyle(el).getPropertyValue('--lx-slide-accent'));
  await page.getByRole('button', { name: 'Colours', exact: true }).click();
  await page.locator('[data-theme="violet"]').hover();
  await expect.poll(shown).not.toBe('#0b6e63');
  // The value is noted while the pointer is on violet and compared after the click, so the test
  // needs no colour code of its own for it.
  const violet = await shown();
  await page.locator('[data-theme="blue"]').hover();
  await expect.poll(shown).not.toBe(violet);
  await page.locator('[data-theme="violet"]').click();
  await expect.poll(accent).toBe(violet);
  await page.keyboard.press('Escape');
  await page.getByTestId('theme-picker').waitFor({ state: 'detached' });
  // `press` puts the focus on the slide in the list first, so the key is pressed there and not
  // where the picker left the focus.
  await page.locator('[data-slide="1"]').press('Control+z');
  await expect.poll(accent).toBe('#0b6e63');
  expect(await shown()).toBe('#0b6e63');
});

// The table is built before any window is open, so each case holds a function that looks up its
// element only when the test runs.
test.each([
  ['slide', () => page.locator('[data-slide="0"]')],
  ['box', () => onStage().getByAltText('box')],
])(
  'a %s that is pasted into another presentation brings its picture along',
  async (name, copied) => {
    const other = join(program.workspace, 'Other');
    mkdirSync(join(other, 'media'), { recursive: true });
    writeFileSync(
      join(other, `media/${name}.svg`),
      '<svg xmlns="http://www.w3.org/2000/svg" width="8" height="4"/>',
    );
    const slide = `<section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:9%;top:9%;width:9%;height:9%"><img alt="${name}" src="media/${name}.svg"></div></section>`;
    // With a plain string only the first match is replaced, so the new slide comes in front of the
    // others and is `data-slide="0"`.
    writeFileSync(join(other, 'index.html'), DECK.replace('<section', `${slide}<section`));
    await page.goto(new URL('/app/~local/Other/index.html', page.url()).href);
    await onStage().getByAltText(name).waitFor();
    await copied().click();
    await page.keyboard.press('Control+c');
    await page.goto(new URL('/app/~local/Talk/index.html', page.url()).href);
    await onStage().waitFor();
    await page.locator('[data-slide="0"]').click();
    await page.keyboard.press('Control+v');
    // The name in `alt` tells the two cases apart, as both paste into the same deck. Until the
    // picture has arrived there is no match, and the poll tries again.
    const address = () => new RegExp(`alt="${name}" src="(media/[^"]+)"`).exec(saved())?.[1];
    await expect.poll(address).toMatch(new RegExp(`-${name}\\.svg$`));
    // Reading from the folder of "Talk" proves that the picture itself came along and not just its
    // address.
    expect(readFileSync(join(program.workspace, 'Talk', address()!), 'utf8')).toContain('width="8"');
  },
  60_000,
);

test('one click anywhere in a cell writes there, also in an empty one and out of another', async () => {
  const figures = join(program.workspace, 'Figures');
  mkdirSync(figures, { recursive: true });
  const table =
    '<section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:9%;top:9%;width:60%;height:40%"><table style="width:100%;height:100%"><tr><td>Berth</td><td></td></tr><tr><td></td><td>12</td></tr></table></div></section>';
  writeFileSync(join(figures, 'index.html'), DECK.replace('<section', `${table}<section`));
  await page.goto(new URL('/app/~local/Figures/index.html', page.url()).href);
  await onStage().getByText('Berth').waitFor();
  await frame.locator('#lx-stage-size').waitFor({ state: 'attached' });
  // The words go to the cells in reading order. The first and the last already hold text and get
  // theirs added at the end: "Berth" and "s", "12" and "0".
  for (const [index, word] of ['s', 'Cost', 'Quay', '0'].entries()) {
    const cell = (await onStage().locator('td').nth(index).boundingBox())!;
    // This point is to the right and low in the cell, away from the middle, because the click has
    // to work beside the text too.
    await page.mouse.click(cell.x + cell.width * 0.7, cell.y + cell.height * 0.8);
    await page.keyboard.type(word);
  }
  const cells = () =>
    [...readFileSync(join(figures, 'index.html'), 'utf8').matchAll(/<td[^>]*>([^<]*)/g)].map(
      ([, words]) => words,
    );
  await expect.poll(cells).toEqual(['Berths', 'Cost', 'Quay', '120']);
});

test('a copied picture is pasted on the slide, also when another is opened before it is stored', async () => {
  // The deck was written by the test before, so this one can't run alone.
  await page.goto(new URL('/app/~local/Figures/index.html', page.url()).href);
  await frame.locator('#lx-stage-size').waitFor({ state: 'attached' });
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(40, 20);
    // A browser may refuse to make a picture from a canvas that never had a drawing context, so
    // one is asked for though nothing is drawn.
    canvas.getContext('2d');
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': await canvas.convertToBlob() })]);
  });
  await page.locator('[data-slide="0"]').click();
  // The table ends at 69 percent across and 49 down, so this click is on the empty slide and the
  // picture isn't pasted into a cell.
  await page.mouse.click(...(await at(95, 95)));
  await page.keyboard.press('Control+v');
  // No wait stands between pasting and this click, so the other slide can open while the picture
  // is still being stored.
  await page.locator('[data-slide="1"]').click();
  const pictures = () =>
    readFileSync(join(program.workspace, 'Figures/index.html'), 'utf8')
      .split('<section')
      .map((slide) => slide.split('<img').length - 1);
  // The picture belongs to the slide that was open when the key was pressed, and comes only once.
  // The first number is the part before the slides.
  await expect.poll(pictures).toEqual([0, 1, 0, 0]);
});
