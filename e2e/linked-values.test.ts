// A price that stands in three places of a long document is linked, and changed once; and a text in two languages.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/**
 * The dot doesn't cross a line break, so the pattern covers the heading's line and the one after
 * it, up to the end of the paragraph. The content is given as a function so that a dollar sign in
 * it, likely among prices, isn't read as a replacement pattern.
 */
const document = (content: string) => blankDocumentHtml('Prices').replace(/<h1.*\n.*<\/p>/, () => content);
/**
 * Takes the words of each linked span up to the next tag, in the order of the document. The result
 * is a plain list, so that places and values are compared at once.
 */
const valuesIn = (html: string) =>
  [...html.matchAll(/<span[^>]* data-lx-var=[^>]*>([^<]*)/g)].map(([, words]) => words);
const shown = (frame: Frame) => frame.locator('[data-lx-var]').allTextContents();

/** Drags over the words, or presses twice on them, as one does with the mouse. */
async function choose(page: Page, frame: Frame, block: string, words: string, how: 'drag' | 'twice') {
  // The box of the words is measured inside the frame, whose coordinates begin at its own corner,
  // while the mouse works in those of the window. The frame's offset is added for that reason.
  // Nothing scrolls here, so the words must be in sight.
  const pane = (await page.locator('iframe[src*="mode=edit"]').boundingBox())!;
  const box = await frame.locator(block).evaluate((el, wanted) => {
    const texts = el.ownerDocument.createTreeWalker(el, NodeFilter.SHOW_TEXT);
    // Walks on to the first text node that holds the words. They must stand whole in one node of
    // the block, as finding them is what ends the walk.
    while (!texts.nextNode()?.textContent?.includes(wanted));
    const range = el.ownerDocument.createRange();
    const at = texts.currentNode.textContent!.indexOf(wanted);
    range.setStart(texts.currentNode, at);
    range.setEnd(texts.currentNode, at + wanted.length);
    return range.getBoundingClientRect().toJSON() as DOMRect;
  }, words);
  const y = pane.y + (box.top + box.bottom) / 2;
  if (how === 'twice') {
    // Four pixels in from the left edge hits the first of the words. A double click selects that
    // one word, so callers pass a single word with "twice".
    await page.mouse.dblclick(pane.x + box.left + 4, y);
    return;
  }
  await page.mouse.move(pane.x + box.left, y);
  await page.mouse.down();
  // The way is split into four moves, so that the page sees a drag and not a single jump.
  await page.mouse.move(pane.x + box.right, y, { steps: 4 });
  await page.mouse.up();
}

test('one change reaches every place and the file, one undo takes it back, and it goes on after a reload', async () => {
  const program = await startProgram();
  onTestFinished(() => program.end());
  const file = join(program.workspace, 'Shop/index.html');
  // The 400 paragraphs stand between the second price and the third, which puts the last place far
  // below the two that the mouse works on.
  const long = '<p>The harbour opens early, and the boats come in with the tide.</p>\n'.repeat(400);
  mkdirSync(join(program.workspace, 'Shop'), { recursive: true });
  writeFileSync(
    file,
    document(`<p id="a">It costs 120 USD.</p>\n<p id="b">Yes, 120 USD.</p>\n${long}<p id="c">Sum: 120 USD</p>`),
  );
  const saved = () => valuesIn(readFileSync(file, 'utf8'));
  const page = await program.open();
  await page.goto(new URL('/app/~local/Shop/index.html', page.url()).href);
  let frame = await documentFrame(page);

  await choose(page, frame, '#a', '120 USD', 'drag');
  await frame.getByRole('button', { name: 'Link in 3 places' }).click();
  await expect.poll(saved).toEqual(['120 USD', '120 USD', '120 USD']);
  // Selects the number alone within the linked "120 USD". Typing 135 over it has to leave the unit
  // and give "135 USD" in all three places.
  await choose(page, frame, '#b', '120', 'twice');
  await page.keyboard.type('135');
  await expect.poll(() => shown(frame)).toEqual(['135 USD', '135 USD', '135 USD']);
  await expect.poll(saved).toEqual(['135 USD', '135 USD', '135 USD']);
  // Three keys were typed and three places changed, yet one undo has to bring back 120 everywhere,
  // in the file as well as on the screen.
  await page.keyboard.press('Control+z');
  await expect.poll(saved).toEqual(['120 USD', '120 USD', '120 USD']);
  expect(await shown(frame)).toEqual(['120 USD', '120 USD', '120 USD']);

  // Reloading drops what the window remembered, so the links that work afterwards must come from
  // the saved file.
  await page.reload();
  frame = await documentFrame(page);
  await choose(page, frame, '#a', 'USD', 'twice');
  // The value ends at the full stop. "EUR" replaces "USD" in all places, while ". Or not" stays
  // behind in the first paragraph as ordinary text, ahead of the full stop that was there: "It
  // costs 120 EUR. Or not."
  await page.keyboard.type('EUR. Or not');
  await expect.poll(saved).toEqual(['120 EUR', '120 EUR', '120 EUR']);
  expect(await frame.locator('#a').textContent()).toBe('It costs 120 EUR. Or not.');
});

test('a text in two languages: one follows the other, also for a colleague', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  const file = service.fileOf('harbour/Spring fair/Notes.html');
  // The two paragraphs share the pair p-1 and differ in language. The number 30 stands in both, so
  // a change to it in one has a counterpart in the other.
  writeFileSync(
    file,
    document(
      `<p id="en" data-lx-pair="p-1" data-lx-pair-lang="en">We meet on Monday with 30 guests.</p>
<p id="de" data-lx-pair="p-1" data-lx-pair-lang="de">Wir treffen uns am <strong>Montag</strong> mit 30 Gästen.</p>`,
    ),
  );
  const address = '/app/harbour/Spring fair/Notes.html';
  const ada = await service.open('ada', address);
  const adas = await documentFrame(ada);
  const bens = await documentFrame(await service.open('ben', address));
  await choose(ada, adas, '#en', '30', 'twice');
  await ada.keyboard.type('45');
  const german = 'Wir treffen uns am Montag mit 45 Gästen.';
  // Ada types in the English text and Ben's window is asked for the German one, so the change has
  // to cross both to the other language and to the other person.
  await expect.poll(() => bens.locator('#de').textContent()).toBe(german);
  // The comparison of text above can't see tags. This one makes sure that the bold Monday survived
  // the change of the number; the open end of the tag allows for attributes.
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('<strong');
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('mit 45 Gästen');
});
