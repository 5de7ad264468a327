// Things are laid out by hand, with a real mouse: boxes on a slide and on a grid, a document's picture between its
// paragraphs, blocks of an ordinary page. One undo gives the file as it was each time, and Escape leaves everything alone.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { stripElementIdAttrs } from '../shared/page/editor-marks.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { type Program, startProgram } from './program.ts';

/**
 * The uneven spacing in the style of a (a blank before top, none before width) is deliberate
 * input: the expected patterns and the comparison after undo both see it, so a style that was
 * reformatted on saving would fail.
 */
const DECK = `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><title>Fair</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>
<section data-lumivex-slide data-lumivex-canvas>
  <div data-lumivex-box id="a" style="left:10%; top:12.500%;width:20%;height:20%;background:#fda"></div>
  <div data-lumivex-box id="b" style="left:60%;top:60%;width:20%;height:20%;background:#adf"></div>
</section>
</div></body></html>
`;

/**
 * Places are given in two notations, --dx and --dy on a and c, grid-column and grid-row on b. The
 * expected results show that a keeps its own notation when it is dragged.
 */
const GRID = `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><title>Board</title>
<link rel="stylesheet" href="/static/fluid/fluid-widget.css"></head>
<body><main data-lx-visual="fluid@v1">
  <div id="a" style="--dx:1/5;--dy:1/2;background:#fda;height:120px"><p>Beds</p></div>
  <div id="b" style="grid-column:7/13; grid-row:1/3;background:#adf"><p>Tools</p></div>
  <div id="c" style="--dx:1/5;--dy:2/3;background:#dfa;height:120px"><p>Seeds</p></div>
</main></body></html>
`;

/**
 * An article has to stay on one line here, because the patterns for the moved paragraph use [^\n]*
 * to say that the article it left now ends right after its heading.
 */
const PLAIN = `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><title>Garden</title></head>
<body>
<h1>Garden</h1>
<section>
  <article id="a" class="card" style="padding:30px;border:1px solid"><h2>Beds</h2><p>Beans and peas</p></article>
  <article id="b" class="card" style="padding:30px;border:1px solid"><h2>Tools</h2><p>Rake and hoe</p></article>
  <article id="c" class="card" style="padding:30px;border:1px solid"><h2>Seeds</h2><p>Red beets</p></article>
</section>
</body></html>
`;

/**
 * When this page runs, its paragraphs read "Beans and peas!" and so on. The saved file must still
 * say "Beans and peas", so what the script added may be shown but not written.
 */
const SCRIPTED = PLAIN.replace(
  '</body>',
  `<script>for (const p of document.querySelectorAll('p')) p.append('!')</script>\n</body>`,
);

/**
 * The boxes are positioned by the stylesheet's rule for children of a board, not by their own
 * style. After the move to the other board, position:absolute is expected in the style of a
 * itself.
 */
const BOARDS = `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><title>Boards</title><style>
.board{position:relative;aspect-ratio:5/1;margin:20px;background:#eee}
.board>*{position:absolute;width:20%;height:40%;background:#fda}
</style></head>
<body>
<div class="board">
  <div id="a" style="left:10%;top:20%"></div>
  <div style="left:50%;top:20%"></div>
</div>
<div class="board" id="other">
  <div style="left:10%;top:20%"></div>
  <div style="left:50%;top:20%"></div>
</div>
</body></html>
`;

/**
 * Quotes and angle brackets are percent-encoded, so that the address can stand inside a
 * double-quoted src attribute.
 */
const PICTURE =
  'data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22 width=%22200%22 height=%2280%22%3E%3Crect width=%22200%22 height=%2280%22 fill=%22teal%22/%3E%3C/svg%3E';
/**
 * The pattern takes the heading and the paragraph on the line after it. If the blank document were
 * laid out differently, replace would find nothing and return it unchanged, without an error.
 */
const DOCUMENT = blankDocumentHtml('Notes').replace(
  /<h1.*\n.*<\/p>/,
  `<h1>Notes</h1>\n<figure data-lx-object><img src="${PICTURE}" alt="Harbour"><figcaption>The harbour</figcaption></figure>\n<p>First</p>\n<p>Second</p>\n<p>Third</p>`,
);

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  mkdirSync(join(program.workspace, 'Fair'), { recursive: true });
}, 60_000);
afterAll(() => program.end());

interface Drag {
  /** Clicked first, to have its handles. */
  select?: string;
  grab: string;
  /**
   * Pixels from the top left corner of what is grabbed; [12, 12] when left out.
   */
  at?: [number, number];
  /**
   * The whole way in pixels, right and down; drag covers it in two halves.
   */
  by: [number, number];
  key?: string;
}

// The patterns are matched against the file, not the screen. A box 20% wide that is dragged 900
// pixels to the right stops at left 80%, as 80 + 20 = 100; the one near the middle lands on
// 40.000%, as 40 + 20 / 2 = 50. On the grid, moving turns 1/5 into 3/7, both numbers by two, while
// pulling the right edge changes the second alone, to 1/7.
test.each<[string, string, Drag, RegExp]>([
  [
    'a box on a slide',
    DECK,
    { grab: '#a', by: [100, 56] },
    /id="a" style="left:20\.\d+%; top:22\.\d+%;width:20%/,
  ],
  [
    'a box past the edge of its slide',
    DECK,
    { grab: '#a', by: [900, 0] },
    /id="a" style="left:80\.000%; top:12\.500%/,
  ],
  [
    'a box near the middle of its slide',
    DECK,
    { grab: '#a', by: [303, 20], key: 'Alt' },
    /id="a" style="left:40\.000%; top:/,
  ],
  [
    'a block on a grid',
    GRID,
    { grab: '#a', at: [60, 100], by: [170, 0] },
    /id="a" style="--dx:3\/7;--dy:1\/2;/,
  ],
  [
    'an edge of a block on a grid',
    GRID,
    { select: '#a', grab: '[data-lx-handle="e"]', at: [4, 8], by: [190, 0] },
    /id="a" style="--dx:1\/7;--dy:1\/2;background:#fda;height:120px"/,
  ],
  [
    'a box to another board',
    BOARDS,
    { grab: '#a', by: [300, 260] },
    /id="other">[\s\S]*id="a" style="position:absolute;left:34\.\d+%;top:/,
  ],
  ['a card of an ordinary page', PLAIN, { grab: '#a', by: [20, 290] }, /id="b"[\s\S]*id="a"[\s\S]*id="c"/],
  [
    'a line of an ordinary page',
    PLAIN,
    { grab: '#a p', by: [0, 170] },
    /id="a"[^\n]*<\/h2><\/article>[\s\S]*Beans/,
  ],
  [
    'a line into which a script has drawn',
    SCRIPTED,
    { grab: '#a p', by: [0, 170] },
    /id="a"[^\n]*<\/h2><\/article>[\s\S]*<p>Beans and peas<\/p>/,
  ],
  ['a picture of a document', DOCUMENT, { grab: 'img', by: [100, 150] }, /First<\/p>\n<figure.*<p>Second/s],
])(
  '%s',
  async (name, html, { select, grab, at = [12, 12], by, key }, expected) => {
    const file = `${name.replaceAll(' ', '-')}.html`;
    const { frame, saved } = await openFile(file, html);
    // The tools are taken out of a copy, so the page being edited stays untouched. Text and its
    // order are what is compared.
    const shown = () =>
      frame.locator('body').evaluate((body) => {
        const copy = body.cloneNode(true) as HTMLElement;
        for (const tool of copy.querySelectorAll('[data-veskarune-overlay]')) tool.remove();
        return copy.textContent;
      });
    const before = await shown();
    // It ends with the button still down, so the caller decides whether Escape or letting go comes
    // next.
    const drag = async () => {
      if (select) await frame.locator(select).click({ position: { x: 60, y: 100 } });
      // Measured after the click, since a handle is there to be measured only once its block is
      // selected.
      const box = await boxOf(frame, grab);
      const [x, y] = [box.x + at[0], box.y + at[1]];
      await page.mouse.move(x, y);
      await page.mouse.down();
      if (key) await page.keyboard.down(key);
      // Two halves of three steps make six moves, so the page sees a pointer that travels and not
      // one that jumps.
      await page.mouse.move(x + by[0] / 2, y + by[1] / 2, { steps: 3 });
      await page.mouse.move(x + by[0], y + by[1], { steps: 3 });
      if (key) await page.keyboard.up(key);
    };

    await drag();
    // Escape has to come while the button is down; letting go afterwards must then drop nothing.
    await page.keyboard.press('Escape');
    await page.mouse.up();
    expect(await shown()).toBe(before);

    await drag();
    await page.mouse.up();
    await expect.poll(saved).toMatch(expected);
    // A single undo has to give back the exact text, so anything the cancelled drag had left in
    // the file would show here as well.
    await page.keyboard.press('Control+z');
    await expect.poll(saved).toBe(html);
  },
  90_000,
);

test('words typed between two pictures of a document stand between them', async () => {
  const figure = `<figure data-lx-object><img src="${PICTURE}" alt=""></figure>`;
  const { frame, saved } = await openFile(
    'between.html',
    DOCUMENT.replace(/<figure.*<\/figure>/, `${figure}\n${figure}`),
  );
  const first = (await frame.locator('figure').first().boundingBox())!;
  // Eight pixels below the first picture is the gap before the second, where no paragraph exists
  // to click on.
  await page.mouse.click(first.x + 30, first.y + first.height + 8);
  await page.keyboard.type('In between');
  await expect.poll(saved).toMatch(/<\/figure>\n<p>In between<\/p><figure/);
});

test('a finger moves a box by its handle', async () => {
  const fingers = await page.context().newCDPSession(page);
  await fingers.send('Emulation.setTouchEmulationEnabled', { enabled: true });
  const { frame, saved } = await openFile('by-finger.html', DECK);
  // touchEnd is sent without points, because no finger is left on the glass.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints });
  await page.getByRole('button', { name: /^Edit/ }).click();

  const box = (await frame.locator('#a').boundingBox())!;
  await touch('touchStart', { x: box.x + 30, y: box.y + 30 });
  await touch('touchEnd');
  const handle = await boxOf(frame, '[data-veskarune-overlay="drag-handle"]');
  const [x, y] = [handle.x + 18, handle.y + 18];
  await touch('touchStart', { x, y });
  // The finger moves sideways only, which is why top must still be 12.500% in the file.
  for (const way of [20, 60, 100]) await touch('touchMove', { x: x + way, y });
  await touch('touchEnd');
  await expect.poll(saved).toMatch(/id="a" style="left:2\d\.\d+%; top:12\.500%/);
});

/** Chrome is drawn anew while it follows its element; for a moment there is none. */
async function boxOf(frame: Frame, selector: string) {
  // A box of null means that the element is not visible just now, so it is looked up again.
  for (;;) {
    const box = await frame.locator(selector).first().boundingBox();
    if (box) return box;
  }
}

/**
 * The address is resolved against the page that is open, so the program has to be open already.
 * The file is written before the page goes there.
 */
async function openFile(name: string, html: string): Promise<{ frame: Frame; saved: () => string }> {
  const file = join(program.workspace, 'Fair', name);
  writeFileSync(file, html);
  await page.goto(new URL(`/app/~local/Fair/${name}`, page.url()).href);
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.locator('[data-lumivex-ele-id]').first().waitFor({ state: 'attached' });
  // The tools around it come meanwhile, and move it.
  let place = '';
  // The first round compares with an empty string and cannot agree, so at least two measurements,
  // half a second apart, have to be equal.
  const isStill = async () => {
    const before = place;
    place = JSON.stringify(await frame.locator('body > *').first().boundingBox());
    return before === place;
  };
  await expect.poll(isStill, { interval: 500 }).toBe(true);
  // Reads the disk at each call, so that polling sees new contents, and strips the editor's ids to
  // allow comparison with the HTML that was written.
  return { frame, saved: () => stripElementIdAttrs(readFileSync(file, 'utf8')) };
}
