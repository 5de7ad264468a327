// In the running program: the card at an element of a page and the page's zoom, with the keyboard going back and forth.
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/** Room for a card beside the paper. */
const WIDTH = 1700;

let program: Program;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open({ width: WIDTH });
  await page.getByTestId('first-page').click();
  frame = await documentFrame(page);
  await page.keyboard.type('My plan\nSome words');
}, 60_000);
afterAll(() => program.end());

/** Opens the card at an element, and waits until it has the keyboard. */
async function openCard(selector: string) {
  await frame.locator(selector).click({ button: 'right' });
  await page.locator('[data-testid="element-menu"]:focus-within').waitFor();
  return page.getByTestId('element-menu');
}
const heading = () => frame.locator('h1, h2').textContent();
const zoom = () => page.getByTestId('zoom-level').textContent();

test('a right click opens the card beside the heading, and typing goes on when it closes', async () => {
  const card = await openCard('h1');
  const [cardBox, headingBox] = [await card.boundingBox(), await frame.locator('h1').boundingBox()];
  expect(cardBox!.x).toBeGreaterThan(headingBox!.x + headingBox!.width);
  expect(cardBox!.x + cardBox!.width).toBeLessThanOrEqual(WIDTH);
  await page.keyboard.press('Escape');
  await card.waitFor({ state: 'detached' });
  await expect
    .poll(() => frame.evaluate(() => document.activeElement?.hasAttribute('data-lx-doc-tab')))
    .toBe(true);
  await page.keyboard.type('!');
  await expect.poll(heading).toBe('My plan!');

  await openCard('h1');
  await page.getByTestId('tool-block-style').selectOption('h2');
  await card.waitFor({ state: 'detached' });
  await page.keyboard.type('!');
  await expect.poll(heading).toBe('My plan!!');
});

test('a heading is copied from its card and pasted behind another element', async () => {
  await openCard('h2');
  await page.getByTestId('popup-copy').click();
  await openCard('p');
  await page.getByTestId('popup-paste').click();
  const blocks = frame.locator('[data-lx-doc-tab] > *');
  await expect.poll(() => blocks.allTextContents()).toEqual(['My plan!!', 'Some words', 'My plan!!']);
  await page.keyboard.press('Control+z');
  await expect.poll(() => blocks.count()).toBe(2);
});

test('the same keys zoom from the page and from the shell', async () => {
  await frame.locator('p').first().click();
  await page.keyboard.press('Control+Equal');
  await expect.poll(zoom).toBe('110%');
  await page.getByTestId('zoom-level').focus();
  await page.keyboard.press('Control+Equal');
  await expect.poll(zoom).toBe('125%');
  // The frame is drawn larger, and has as much less room of its own.
  const { width } = (await (await frame.frameElement()).boundingBox())!;
  await expect.poll(() => frame.evaluate(() => innerWidth)).toBe(Math.round(width / 1.25));
});
