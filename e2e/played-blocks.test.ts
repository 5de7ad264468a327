// Somebody plays the exercises in a document and on the slides of a deck, while editing and while presenting. Playing
// changes neither the file nor the place of a box, and turns no slide.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { Frame, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readBlockSpec } from '../apps/desktop/main/page-writing/played/block-spec.ts';
import { buildBlock } from '../apps/desktop/main/page-writing/played/build-block.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import type { ElementSurface } from '../shared/page/making/element-job.ts';
import { type Program, startProgram } from './program.ts';

/**
 * A function declaration is hoisted, so pairOf can be used here above the place where it stands.
 * The same pairs build the game in both files and tell joinWords which words belong together, so a
 * changed word changes the page and the test alike.
 */
const MATCHING = { type: 'matching', pairs: ['one eins', 'two zwei', 'three drei'].map(pairOf) };
const CARDS = { type: 'flashcards', cards: ['one eins', 'two zwei'].map(pairOf) };

/**
 * Gives both words under two sets of names, since matching reads left and right while flashcards
 * read front and back. 'one eins' becomes left and front 'one', right and back 'eins'. The text is
 * cut at spaces and a third word would be dropped, so a side has to be a single word.
 */
function pairOf(words: string) {
  const [left, right] = words.split(' ');
  return { left, right, front: left, back: right };
}

/**
 * Replacing by a string touches the first '<section' alone, so the marks land on the outermost tag
 * and nothing inside the game gets them. The id comes back in the tests as '#lx-el-' plus the id,
 * for example '#lx-el-m'.
 */
function block(answer: object, id: string, surface: ElementSurface): string {
  const marks = surface === 'doc' ? 'data-lx-stage data-lx-object' : 'data-lx-stage';
  return buildBlock(readBlockSpec(answer)!, { id, lang: 'en', surface }).replace(
    '<section',
    `<section ${marks}`,
  );
}

/**
 * The dot matches no line break, so the pattern takes the line of the heading and the line after
 * it, up to its last closing paragraph tag. The paragraph put below the game gives the first test
 * a place to write outside of it.
 */
const PLAN = blankDocumentHtml('Plan').replace(
  /<h1.*\n.*<\/p>/,
  `<h1>Plan</h1>\n${block(MATCHING, 'm', 'doc')}\n<p>Written below</p>`,
);
const slide = (inside: string) =>
  `<section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box style="left:10%;top:10%;width:80%;height:80%">${inside}</div></section>`;
/**
 * The order of the two slides matters: the matching game is on the slide that opens first, and the
 * cards are on the one that the last test reaches as number 1, counted from zero.
 */
const TALK = `<!doctype html><html lang="en"><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>${slide(block(MATCHING, 'm', 'deck'))}${slide(block(CARDS, 'c', 'deck'))}</div></body></html>`;

let program: Program;
/**
 * All tests share this window, and the last one goes on with the deck that the test before it left
 * open.
 */
let page: Page;
const fileOf = (name: string) => join(program.workspace, `Words/${name}.html`);

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Words'), { recursive: true });
  writeFileSync(fileOf('plan'), PLAN);
  writeFileSync(fileOf('talk'), TALK);
  page = await program.open({ width: 1400, height: 900 });
}, 60_000);
// This runs even when the start has failed, and then there is no program to end.
afterAll(() => program?.end());

async function openPage(name: string): Promise<Frame> {
  // An absolute path resolved against the present address keeps just its origin, so this works
  // from whatever page the window shows.
  await page.goto(new URL(`/app/~local/Words/${name}.html`, page.url()).href);
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  // Its toolbar moves a document down, and with it the game under the mouse.
  if (name === 'plan') await frame.locator('[contenteditable="true"]').first().waitFor();
  return frame;
}

/** Pulls a wire from each word to its own. */
async function joinWords(game: Locator): Promise<void> {
  // A stage that has just been opened is still growing.
  const place = async () => JSON.stringify(await game.boundingBox());
  // Two measurements 200 ms apart are compared as text, because boundingBox returns a new object
  // each time and two objects would not be equal by ===.
  const isStill = async () => {
    const before = await place();
    await page.waitForTimeout(200);
    return (await place()) === before;
  };
  await expect.poll(isStill).toBe(true);
  for (const { left, right } of MATCHING.pairs) {
    // Boxes of elements inside a frame are given in coordinates of the whole window, which is what
    // the mouse takes. They are measured anew for each pair, in case the game has shifted after
    // the last wire.
    const [from, to] = await Promise.all(
      [left!, right!].map(async (word) => (await game.getByRole('button', { name: word }).boundingBox())!),
    );
    await page.mouse.move(from!.x + from!.width / 2, from!.y + from!.height / 2);
    await page.mouse.down();
    // Eight steps send moves along the way, as a hand would, instead of one jump to the target.
    await page.mouse.move(to!.x + to!.width / 2, to!.y + to!.height / 2, { steps: 8 });
    await page.mouse.up();
  }
  await game.getByRole('button', { name: 'Check' }).click();
  await expect.poll(() => game.locator('path.is-good').count()).toBe(3);
}

test('an exercise is played in a document that is being edited, and the file keeps it unplayed', async () => {
  const frame = await openPage('plan');
  await joinWords(frame.locator('#lx-el-m'));
  await frame.getByText('Written below').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' it');
  await expect.poll(() => readFileSync(fileOf('plan'), 'utf8')).toContain('Written below it');
  // Ids set on elements while editing would break up the text that is compared next, so they are
  // cut out first.
  const unmarked = readFileSync(fileOf('plan'), 'utf8').replace(/ data-lumivex-ele-id="[^"]*"/g, '');
  // The slice runs from the head of the game to the paragraph below it, so the wires and marks of
  // three joined pairs must have left no trace there.
  expect(unmarked).toContain(PLAN.slice(PLAN.indexOf('<div class="lxx-head">'), PLAN.indexOf('Written below')));
});

test('the words of an exercise in a document are edited, and it plays with them', async () => {
  const frame = await openPage('plan');
  const game = frame.locator('#lx-el-m');
  await game.locator('.lxx-head').click();
  await page.getByTestId('docbar-play').click();
  // The double click selects the whole word, so typing replaces it. The file must then hold 'uno'
  // alone between two tags, not 'einsuno'.
  await game.getByText('eins').dblclick();
  await page.keyboard.type('uno');
  await expect.poll(() => readFileSync(fileOf('plan'), 'utf8')).toMatch(/>uno</);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await game.getByRole('button', { name: 'uno' }).click();
  await expect.poll(() => game.getByRole('button', { name: 'uno' }).getAttribute('class')).toContain('is-on');
});

test('on a slide a drag plays, and its box stays where it is', async () => {
  const frame = await openPage('talk');
  const game = frame.locator('#lx-el-m');
  await game.waitFor();
  // The list of slides and the bars take their room first.
  await page.getByTestId('deck-rail').locator('[data-slide]').first().waitFor();
  let before: object | null = null;
  // The old value is read as the first argument before the second one assigns the new box. The
  // first round compares null with a box and fails, so at least two equal measurements are needed,
  // and the last one stays in before for the comparison after the game.
  const isStill = async () => isDeepStrictEqual(before, (before = await game.boundingBox()));
  await expect.poll(isStill, { interval: 500 }).toBe(true);
  await joinWords(game);
  expect(await game.boundingBox()).toEqual(before);
});

test('while presenting, the keys of a game are its own', async () => {
  await page.getByTitle('Present from this slide').click();
  // A locator is looked up at each use, so this one also serves the second presentation further
  // down, with another slide on screen.
  const shown = page.frameLocator('iframe[src*="mode=preview"]').locator('[data-lxp-now]');
  await joinWords(shown.locator('#lx-el-m'));
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Leave the preview' }).click();
  await page.locator('[data-slide="1"]').click();
  // Presenting starts from the slide on the stage, so the cards have to be there before the button
  // is pressed.
  await page.frameLocator('iframe[src*="mode=edit"]').locator('[data-lxp-on-stage] #lx-el-c').waitFor();
  await page.getByTitle('Present from this slide').click();
  const cards = shown.locator('#lx-el-c');
  // The click also puts the focus into the game, so the keys that follow are pressed there.
  await cards.getByRole('button', { name: 'one' }).click();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press(' ');
  await expect.poll(() => cards.locator('.is-done').count()).toBe(1);
  // After two keys one of the two cards is done and the counter stands at the second, with the
  // slide of the cards still on screen.
  expect(await cards.getByText('2 / 2').isVisible()).toBe(true);
});
