// Somebody points at a web page that was made elsewhere, with a real mouse: cards of plain elements, buttons, a form, and
// a script that turns a slide with each press of the space bar.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * Several parts are there to be checked afterwards: the button changes its own words when pressed,
 * the tile collects an x for each click that reaches it, and the list is empty in the file but
 * filled by the script. The script also cancels the space bar, which would swallow spaces while
 * somebody writes.
 */
const PAGE = `<!doctype html>
<html><head><title>Tea</title></head><body>
<div style="display:flex"><div id="card" style="padding:20px;border:1px solid"><div id="title">Red tea</div>
<button id="buy" onclick="this.textContent = 'Sold'">Buy</button></div><div id="loose"><b>Green</b> tea</div></div>
<form data-veska-rune-no-capture><input name="q" value="a"><button id="send">Send</button></form>
<form action="http://127.0.0.1:9/"><button id="order">Order</button></form>
<div id="tile" onclick="this.dataset.used = this.dataset.used + 'x'" data-used="">Tile</div>
<ul id="list"></ul>
<script>
document.getElementById('list').innerHTML = '<li>drawn</li>';
document.addEventListener('keydown', (event) => { if (event.key === ' ') event.preventDefault(); });
</script>
</body></html>
`;
const PLAN = `<!doctype html>
<html><head><title>Plan</title></head><body><article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab>
<p>Before</p><table><tbody><tr><td>one</td><td>two</td></tr></tbody></table><p>After</p></section></article></body></html>
`;

/**
 * The tests share one window and one file, and their words add up: 'Red tea' becomes 'Red tea for
 * two', then ', hot' and '!' follow. They have to run in this order.
 */
let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'shop'), { recursive: true });
  writeFileSync(join(program.workspace, 'shop/tea.html'), PAGE);
  writeFileSync(join(program.workspace, 'shop/plan.html'), PLAN);
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

/**
 * Reads the file afresh at each call, so it can be handed to a poll, and cuts out the ids so that
 * expected markup can be written plainly.
 */
const saved = (): string =>
  readFileSync(join(program.workspace, 'shop/tea.html'), 'utf8').replace(/ data-lumivex-ele-id="[^"]*"/g, '');

/**
 * The landmark is a selector for something the page is sure to contain; the frame is handed out
 * once that element has its id.
 */
async function open(name: string, landmark: string): Promise<Frame> {
  await page.goto(`${new URL(page.url()).origin}/app/~local/shop/${name}.html`);
  return edited(landmark);
}

/** The frame in which the page is edited now, once its runtime has given the landmark its id. */
async function edited(landmark: string): Promise<Frame> {
  // More than one editing frame may be there while the page is loaded again, so the last is taken.
  const element = await page.locator('iframe[src*="mode=edit"]').last().elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.locator(`${landmark}[data-lumivex-ele-id]`).waitFor();
  return frame;
}

async function writeIn(frame: Frame, selector: string, words: string): Promise<void> {
  const isEdited = async () => {
    await frame.locator(selector).dblclick();
    const written = frame.locator(`${selector}.editing-active`);
    // A wait that runs out becomes false instead of an error, so the poll double-clicks again
    // rather than failing the test.
    return written.waitFor({ timeout: 2000 }).then(
      () => true,
      () => false,
    );
  };
  // In a page that has just loaded itself again, the first press may come too early.
  await expect.poll(isEdited).toBe(true);
  // End puts the cursor behind the last word, so the words are added to those already there. A
  // line break in them is typed as Enter.
  await page.keyboard.press('End');
  await page.keyboard.type(words);
  await page.keyboard.press('Escape');
}

/** The frame grows to its place as it appears. */
async function isFramed(frame: Frame, selector: string): Promise<void> {
  // Rounding evens out fractions of a pixel between the frame and its element. Sizes are compared,
  // not places.
  const sizeOf = async (selector: string) => {
    const box = await frame.locator(selector).boundingBox();
    return box && `${Math.round(box.width)} × ${Math.round(box.height)}`;
  };
  const size = await sizeOf(selector);
  await expect.poll(() => sizeOf('[data-veskarune-overlay="selection-frame"]')).toBe(size);
}

test('the words of cards and buttons are written in, spaces too, and nothing is pressed by it', async () => {
  const frame = await open('tea', '#title');
  await writeIn(frame, '#title', ' for two');
  // The line break has to arrive in the file as a br element behind the bare text, with the bold
  // word before it untouched.
  await writeIn(frame, '#loose', '\nfresh');
  await frame.locator('#buy').dblclick();
  // Typing replaces the old word only if all of it is selected, so the test waits for that.
  await frame.waitForFunction(() => getSelection()?.toString() === 'Buy');
  await page.keyboard.type('Take it now');
  // Pressed while its words are being written, the button must not run its own script, which would
  // leave 'Sold' in place of the new words.
  await frame.locator('#buy').click();
  await page.keyboard.press('Escape');
  await expect.poll(saved).toContain('<div id="title">Red tea for two</div>');
  await expect.poll(saved).toContain('<b>Green</b> tea<br>fresh</div>');
  await expect.poll(saved).toMatch(/>Take it now<\/button>/);

  const { x, y } = (await frame.locator('#card').boundingBox())!;
  // Six pixels from the corner lie within the border and the padding of 20 pixels, so the press
  // meets the card itself and not the title or the button in it.
  await page.mouse.click(x + 6, y + 6);
  await isFramed(frame, '#card');
});

test('after a form that is left to the browser was sent the page is edited on, with the last words in it', async () => {
  const frame = await open('tea', '#title');
  await writeIn(frame, '#title', ', hot');
  await frame.locator('#send').click();
  // The form names no address, so the browser loads the same page again with its field as a query,
  // q=a. Attached is enough here, as the new frame need not be visible yet.
  await page.locator('iframe[src*="q=a"]').waitFor({ state: 'attached' });
  const again = await edited('#title');
  await expect.poll(() => again.locator('#title').textContent()).toBe('Red tea for two, hot');
  // One item shows that the script has run in the page loaded anew; the last line of the test
  // shows that what it drew was not written to the file.
  expect(await again.locator('#list li').count()).toBe(1);
  await writeIn(again, '#title', '!');
  await expect.poll(saved).toContain('<div id="title">Red tea for two, hot!</div>');
  expect(saved()).toContain('<ul id="list"></ul>');
});

test('what another site answers to a form comes in a window of its own', async () => {
  const frame = await edited('#title');
  // The wait is set up before the click, or a window that opens quickly could be missed.
  const opened = page.context().waitForEvent('page');
  await frame.locator('#order').click();
  await (await opened).close();
  // Each click uses the tile, until its words are written.
  await writeIn(frame, '#tile', ' one');
  await frame.locator('#tile').dblclick();
  await frame.locator('#tile').click();
  await page.keyboard.press('Escape');
  // Two double clicks, one in writeIn and one here, give four clicks and so four x. The single
  // click after them falls while the words are being written and adds none.
  expect(await frame.locator('#tile').getAttribute('data-used')).toBe('xxxx');
  await expect.poll(saved).toContain('>Tile one</div>');
});

test('the grip beside a table of a document takes hold of all of it', async () => {
  const frame = await open('plan', 'table');
  await frame.getByText('one').hover();
  await frame.getByRole('button', { name: 'Select the table' }).click();
  // The frame must have the size of the table, not of the cell under the mouse.
  await isFramed(frame, 'table');
});
