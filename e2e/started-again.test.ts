// The program is started again while a window of its earlier start is still open.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { keptHere } from './kept-here.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The same object is killed and started again within the test, so the clean-up ends whichever
 * start is running.
 */
let program: Program;

beforeAll(async () => {
  program = await startProgram();
}, 60_000);
afterAll(() => program?.end());

test('the window that was left says so, and its words are offered in the new one', async () => {
  const page = await program.open();
  await page.getByTestId('first-page').click();
  const frame = await documentFrame(page);
  await frame.locator('[contenteditable="true"]').first().click();
  await page.keyboard.type('Before. ');
  // The first words must be saved before the program is killed. What is typed afterwards then
  // exists in the old window alone.
  await page.getByTestId('save-state').getByText('Saved').first().waitFor();
  // Only the path is kept. It is joined to the new window's own address, since a new start may
  // have another one.
  const { pathname } = new URL(page.url());
  await program.kill();
  await program.start();
  await page.keyboard.type('Since then.');
  await page.getByTestId('toast').getByText('this window no longer saves').waitFor();
  // A window behind others is slow to keep what was typed last.
  await expect.poll(() => page.evaluate(keptHere)).toContain('Since then.');

  const next = await program.open();
  await next.goto(new URL(pathname, next.url()).href);
  await next.getByTestId('restore-draft').getByRole('button', { name: 'Restore my text' }).click();
  // Both sentences have to be there: the saved one and the one typed after the kill. The missing
  // toast is checked after that, when the new window has had time to show it.
  await (await documentFrame(next)).getByText('Before. Since then.').waitFor();
  expect(await next.getByTestId('toast').getByText('no longer saves').count()).toBe(0);
}, 120_000);
