// Somebody without an account and without a service looks for help: what they find is there, and asks nobody.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

let program: Program;
beforeAll(async () => {
  program = await startProgram();
});
afterAll(() => program?.end());

test('on this computer, tutorials, guides and legal texts open, and nothing they ask for is missing', async () => {
  const page = await program.open();
  const missing: string[] = [];
  page.on('response', (answer) => answer.status() >= 400 && missing.push(answer.url()));
  // Whoever goes on to the next page leaves requests of the last one behind.
  const isLeft = (error?: string) => error === 'net::ERR_ABORTED';
  page.on('requestfailed', (request) => isLeft(request.failure()?.errorText) || missing.push(request.url()));
  const go = (path: string) => page.goto(new URL(path, page.url()).href);

  await go('/tutorials');
  await page.getByRole('searchbox').fill('chart');
  await page.getByRole('link', { name: 'Draw a chart from a table' }).click();
  await page.getByRole('heading', { level: 1, name: 'Draw a chart from a table' }).waitFor();
  await page.getByTestId('marketing-footer').getByRole('link', { name: 'Guides' }).click();
  await page.getByRole('button', { name: 'Play “Write a document”' }).click();
  await page.getByTestId('example-explainer').getByText('From an empty page to a finished one').waitFor();
  await page.getByTestId('marketing-footer').getByRole('link', { name: 'Privacy' }).click();
  await page.getByRole('heading', { level: 1, name: 'Privacy policy' }).waitFor();
  expect(await page.getByTestId('cookie-consent').count()).toBe(0);
  // Back in the workspace.
  await page.getByRole('link', { name: 'Lumivex' }).click();
  await page.getByRole('button', { name: 'Create new' }).waitFor();
  expect(missing).toEqual([]);
});
