// Somebody opens a drawing in a document and one on a slide, and draws, labels, colours and connects shapes with the mouse
// and the keys. The files hold what was drawn and none of the tools.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { completeDrawMarkup } from '../shared/draw/complete-markup.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/** "Idea" on the left, with an arrow to "Good?" in the middle. */
const DRAWING = completeDrawMarkup(
  '<div data-lx-draw data-lx-visual="draw@v1">' +
    '<div data-lx-shape="pill" data-lx-key="idea" style="left:6%;top:36%;width:18%;height:26%"><div data-lx-shape-text>Idea</div></div>' +
    '<div data-lx-shape="diamond" data-lx-key="good" style="left:38%;top:26%;width:20%;height:46%"><div data-lx-shape-text>Good?</div></div>' +
    '<div data-lx-line data-lx-line-from-el="idea" data-lx-line-to-el="good"></div></div>',
);
/**
 * The paragraph below the drawing is where writing goes on once the drawing is closed.
 */
const DOCUMENT = blankDocumentHtml('Plan').replace(
  /<h1.*\n.*<\/p>/,
  `<h1>Plan</h1>\n<figure data-lx-object>${DRAWING}</figure>\n<p>Written below</p>`,
);
/**
 * The same drawing sits in a figure that is itself a box on the slide. Places given to at are
 * percent of the drawing, so they mean the same here as in the document.
 */
const DECK = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Deck</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>
<figure data-lx-object data-lumivex-box style="position:absolute;left:8%;top:30%;width:60%;height:50%;margin:0">${DRAWING}</figure>
</section></main></body></html>`;
const PICTURE = {
  name: 'Old Harbour.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAIAAAADCAIAAAA2iEnWAAAAF0lEQVR4nGM4UaEBRAwnKlKACEgtACIAYzkJ2ffIcAcAAAAASUVORK5CYII=',
    'base64',
  ),
};
/**
 * Traces of editing that must not reach a file. One match anywhere in the saved text fails the
 * test.
 */
const CHROME = /data-lx-draw-edit|data-lx-draw-prev|contenteditable|data-lxp|veskarune|radial-gradient/;

let program: Program;
let page: Page;
/**
 * The helpers below read this at the time of the call, so it has to be set again whenever the page
 * is loaded anew.
 */
let frame: Frame;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Fair'), { recursive: true });
  page = await program.open({ width: 1400, height: 900 });
}, 60_000);
afterAll(() => program.end());

const fileOf = (name: string) => join(program.workspace, `Fair/${name}.html`);
const saved = (name: string) => readFileSync(fileOf(name), 'utf8');
const tool = (id: string) => frame.locator(`#lx-draw-strip [data-lx-draw-tool="${id}"]`);
/** What the drawing holds, from the bottom to the top. */
const drawn = () =>
  frame
    .locator('[data-lx-draw] > :is([data-lx-shape], [data-lx-line])')
    .evaluateAll((all) =>
      all.map(
        (el) => el.textContent?.trim() || (el.getAttribute('data-lx-shape') ?? el.getAttribute('data-lx-line')),
      ),
    );

/**
 * Waits for contenteditable on the drawing, which CHROME counts among the traces of editing: once
 * it is there, the editor has taken hold of the drawing.
 */
async function openPage(name: string, html: string): Promise<void> {
  writeFileSync(fileOf(name), html);
  await page.goto(new URL(`/app/~local/Fair/${name}.html`, page.url()).href);
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  frame = (await element!.contentFrame())!;
  await frame.locator('[data-lx-draw][contenteditable="false"]').waitFor();
}

/** A place in the drawing, in percent of it. */
async function at(x: number, y: number): Promise<[number, number]> {
  // Measured at each call, so scrolling or a shifted layout between two calls does no harm. In a
  // drawing of 500 by 200 pixels, at(80, 92) is 400 to the right and 184 down from its corner.
  const box = (await frame.locator('[data-lx-draw]').boundingBox())!;
  return [box.x + (box.width * x) / 100, box.y + (box.height * y) / 100];
}

/**
 * Both ends are percent of the drawing. The stop halfway, 80, 48 between 70, 26 and 90, 70, gives
 * the page a move under way before the last one.
 */
async function drag(from: [number, number], to: [number, number]): Promise<void> {
  await page.mouse.move(...(await at(...from)));
  await page.mouse.down();
  await page.mouse.move(...(await at((from[0] + to[0]) / 2, (from[1] + to[1]) / 2)));
  await page.mouse.move(...(await at(...to)));
  await page.mouse.up();
}

test('in a document: a new shape gets words, a colour and an arrow, and writing goes on below', async () => {
  await openPage('Plan', DOCUMENT);
  await documentFrame(page);
  // The caret set here is the one that counts at the end: the "!" typed after the drawing is
  // closed must follow these words.
  await frame.getByText('Written below').click();
  // A click on what still moves is tried again, and scrolls the page meanwhile.
  await frame.evaluate(() => scrollTo(0, 0));
  // An empty place: the shapes end at 58% across and 72% down. The double click opens the drawing,
  // and its tools can be used from here on.
  await page.mouse.dblclick(...(await at(80, 92)));
  await tool('ellipse').click();
  await drag([70, 26], [90, 70]);
  // The middle of the ellipse just drawn from 70, 26 to 90, 70.
  await page.mouse.dblclick(...(await at(80, 48)));
  await page.keyboard.type('Launch');
  // A line has no words, so drawn names it by its kind. DRAWING was written with an empty
  // data-lx-line, and "elbow" has been filled in by now.
  expect(await drawn()).toEqual(['Idea', 'Good?', 'elbow', 'Launch']);

  await tool('menu:fill').click();
  await tool('set:fill:#dceafb').click();
  await tool('connector').click();
  // From the middle of the right edge of "Good?" (38 + 20 = 58, 26 + 46 / 2 = 49) to the middle of
  // the left edge of "Launch" (70, and halfway between 26 and 70).
  await drag([58, 49], [70, 48]);
  // The arrow holds on to both: it follows the shape that moves.
  await page.mouse.click(...(await at(12, 90)));
  await drag([80, 38], [82, 50]);
  const arrow = frame.locator('[data-lx-line="line"]');
  // The shape moved by 2 and 12, so the arrow's end should go from 70, 48 to about 72, 60; the
  // pattern leaves a little room for rounding.
  await expect.poll(() => arrow.getAttribute('data-lx-line-to')).toMatch(/^7[12][\d.]* (59|60)/);

  // What is deleted comes back, and so does what came after it.
  await page.keyboard.press('Delete');
  expect(await drawn()).toEqual(['Idea', 'Good?', 'elbow', 'line']);
  await page.keyboard.press('Control+z');
  // "Launch" returns to its old place beneath the arrow, not to the top.
  expect(await drawn()).toEqual(['Idea', 'Good?', 'elbow', 'Launch', 'line']);

  await tool('image').click();
  const gallery = page.getByTestId('media-gallery');
  await gallery.locator('input[type=file]').setInputFiles(PICTURE);
  await gallery.locator('.mg-pick[aria-pressed=true]').waitFor();
  await page.getByTestId('media-insert').click();
  // The picture comes in as a shape without words, a rectangle, and lies beneath everything else.
  await expect.poll(drawn).toEqual(['rectangle', 'Idea', 'Good?', 'elbow', 'Launch', 'line']);

  await tool('done').click();
  await page.keyboard.type('!');
  // Polling waits until the last keystroke is in the file; the checks after it can then read the
  // file once.
  await expect.poll(() => saved('Plan')).toMatch(/Launch.*Written below!/s);
  expect(saved('Plan')).toMatch(/data-lx-draw-image.*fill="#dceafb"/s);
  expect(saved('Plan')).not.toMatch(CHROME);
  // The drawing's opening tag, up to and including its style, must come out as it went in.
  expect(saved('Plan')).toContain(/<div data-lx-draw[^>]* style="[^"]*"/.exec(DOCUMENT)![0]);

  await page.reload();
  frame = await documentFrame(page);
  expect(await drawn()).toEqual(['rectangle', 'Idea', 'Good?', 'elbow', 'Launch', 'line']);
});

test('on a slide: whatever is saved while a drawing is open holds none of its tools', async () => {
  await openPage('Deck', DECK);
  await page.mouse.dblclick(...(await at(80, 92)));
  await tool('done').waitFor();
  // Takes "Idea" inside its area, 6 to 24 across and 36 to 62 down. The drag brings left from 6 to
  // 8; the 12 or 13 expected in the file includes the step made with Shift and the arrow key.
  await drag([12, 49], [14, 70]);
  await page.keyboard.press('Shift+ArrowRight');
  await expect.poll(() => saved('Deck')).toMatch(/data-lx-key="idea" style="left:1[23]/);
  expect(saved('Deck')).not.toMatch(CHROME);

  // The label takes the keys: an arrow moves the caret, Backspace a letter.
  await page.mouse.dblclick(...(await at(48, 49)));
  await page.keyboard.press('Backspace');
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.type('o');
  // "Good?" loses its last sign, the caret goes before the d, and an o is put in: "Goood". Nobody
  // has pressed done, so this too is saved while the drawing is open.
  await expect.poll(() => saved('Deck')).toContain('>Goood<');
  expect(saved('Deck')).not.toMatch(CHROME);
});
