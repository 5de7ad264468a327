// Somebody writes while Vyr suggests: words are taken, typed along with and left alone, and a line is asked for.
import { readFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const PLAN = 'harbour/Spring fair/Plan/index.html';

let service: SampleService;
let page: Page;
let frame: Frame;

// The hook has 90 seconds because it starts the service, opens Ada's page and waits for the
// document's frame, and the tests below need all three.
beforeAll(async () => {
  // This pace function resolves at once, so it adds no waiting of its own to an answer.
  service = await startSampleService({ aiPace: async () => {} });
  page = await service.open('ada', `/app/${PLAN}`);
  frame = await documentFrame(page);
}, 90_000);
// When the start fails, service is still undefined, and the question mark keeps this hook from
// throwing a second error over the first.
afterAll(() => service?.end());

const ghost = () => frame.locator('.ac-ghost');
/**
 * Reads only the first line of the suggestion. Zero-width spaces go, and so does the Tab hint with
 * all that follows it, so the rest can be compared with typed text.
 */
const words = async () =>
  (await ghost().locator('.ac-l').first().innerText()).replace(/\u200B|\s*Tab[\s\S]*/g, '');
/**
 * The file is read afresh at each call, so expect.poll sees a later save.
 */
const saved = () => readFileSync(service.fileOf(PLAN), 'utf8');

/** Writes a new line below the first paragraph. */
async function beginLine(): Promise<void> {
  await frame.locator('[data-lx-doc-tab] > p').first().click();
  for (const key of ['ArrowDown', 'End']) await page.keyboard.press(key);
  await page.keyboard.press('Enter');
}

test('a suggestion is typed along with, taken word by word and whole, and taken back at once', async () => {
  await beginLine();
  await page.keyboard.type('The weather may change. ', { delay: 20 });
  await ghost().waitFor();
  const offered = await words();
  expect(offered.length).toBeGreaterThan(10);
  await page.keyboard.type(offered.slice(0, 3), { delay: 30 });
  // What was typed leaves the front of the suggestion: of "You could ask", typing "You" leaves "
  // could ask".
  await expect.poll(words).toBe(offered.slice(3));
  await page.keyboard.press('Control+ArrowRight');
  const line = frame.locator('p', { hasText: 'The weather may change' });
  // The search begins at 4 because three characters are typed already and a space at index 3 only
  // stands before the next word. In "You could ask" it finds index 9, so first is "You could".
  const first = offered.slice(0, offered.indexOf(' ', 4));
  await expect.poll(() => line.innerText()).toBe(`The weather may change. ${first}`);
  await page.keyboard.press('Tab');
  await expect.poll(() => line.innerText()).toBe(`The weather may change. ${offered}`);
  // One undo takes back only what Tab put in. The word taken before it stays, so the two are
  // separate steps.
  await page.keyboard.press('Control+z');
  await expect.poll(() => line.innerText()).toBe(`The weather may change. ${first}`);
});

test('on an empty line Tab asks Vyr, and what it answers lands in its place', async () => {
  await beginLine();
  await ghost().waitFor();
  // While a suggestion stands there, Tab would take it. Escape clears it first, and the wait for
  // .ac-wait makes sure that the line is ready for the question.
  await page.keyboard.press('Escape');
  await frame.locator('.ac-wait').waitFor();
  await page.keyboard.press('Tab');
  const field = frame.getByRole('textbox', { name: 'What should Vyr write here?' });
  await field.waitFor();
  await page.keyboard.type('a list of steps');
  await page.keyboard.press('Enter');
  await ghost().locator('.ac-mark').first().waitFor();
  // It is gone with the press, so no locator can wait for its click.
  const accept = (await ghost().getByRole('button', { name: 'Accept suggestion' }).boundingBox())!;
  await page.mouse.click(accept.x + accept.width / 2, accept.y + accept.height / 2);
  // Matches a list directly after a paragraph at the top level of the document, so a list that
  // landed elsewhere does not count.
  const list = frame.locator('[data-lx-doc-tab] > p + ul').first();
  await expect.poll(() => list.locator('li').count()).toBe(3);
  await expect.poll(saved).toContain('One person who decides');
});

test('what was only offered is in no file', async () => {
  await beginLine();
  await page.keyboard.type('It is far. ', { delay: 20 });
  await ghost().waitFor();
  const offered = await words();
  // The typed line must have reached the file first. Without this wait, the checks below could
  // pass on a file that was not written yet.
  await expect.poll(saved).toContain('It is far.');
  await page.reload();
  // The helpers read this shared variable, so it has to point to the frame of the reloaded page.
  frame = await documentFrame(page);
  await frame.getByText('It is far.').waitFor();
  expect(saved()).not.toContain(offered);
  expect(saved()).not.toMatch(/data-lxp-|ac-ghost|ac-room/);
});

test('who leaves three of them in a row can turn them off, and they stay off', async () => {
  for (let time = 0; time < 3; time++) {
    await beginLine();
    await page.keyboard.type(`Point ${time}. `, { delay: 20 });
    await ghost().waitFor();
    await page.keyboard.press('Escape');
  }
  const turnOff = frame.getByRole('button', { name: 'Turn off' });
  await turnOff.waitFor();
  await turnOff.click();
  await frame.getByText('Suggestions are off.').waitFor();
  await page.reload();
  frame = await documentFrame(page);
  await beginLine();
  await page.keyboard.type('Nothing comes. ', { delay: 20 });
  // count() does not wait, so the save comes first and gives a suggestion time to appear before
  // none is expected.
  await expect.poll(saved).toContain('Nothing comes.');
  expect(await ghost().count()).toBe(0);
  await page
    .getByRole('menuitem', { name: 'Tools' })
    .or(page.getByRole('button', { name: 'Tools' }))
    .first()
    .click();
});
