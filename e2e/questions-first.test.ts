// Ada asks for a web page on the service, which wants to know a few things first.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
let page: Page;

beforeAll(async () => {
  // Both pace functions resolve at once, so awaiting them adds no delay to the test.
  service = await startSampleService({ intakePace: async () => {}, aiPace: async () => {} });
  page = await service.open('ada', '/app/harbour/');
});
afterAll(() => service.end());

test('the answers go into the request, and the folder has the name that it was given', async () => {
  await page.getByRole('button', { name: 'Create new' }).click();
  await page.getByRole('menuitem', { name: 'Web page' }).click();
  const panel = page.getByTestId('ai-folder-panel');
  await panel.getByRole('textbox').fill('Make a page for the summer regatta');
  await page.keyboard.press('Enter');

  const intake = page.getByTestId('create-intake');
  await intake.getByRole('button', { name: 'Guests' }).click();
  await intake.getByTestId('intake-audience').getByRole('button', { name: 'Something else' }).click();
  // "Something else" is chosen but its text box is still empty, so this press must bring up the
  // notice awaited next, and not the following step.
  await intake.getByRole('button', { name: 'Continue' }).click();
  await intake.getByText('Vyr needs an answer').waitFor();
  await intake.getByRole('textbox', { name: 'Who will visit it?' }).fill('Sailors');
  await intake.getByRole('button', { name: 'A form' }).click();
  // Listening starts before the presses that lead to the request, because one sent earlier would
  // be missed. The promise is awaited only after the last press, so it stays pending through the
  // naming step.
  const asked = page.waitForRequest((request) => request.url().endsWith('/ai/stream'));
  await intake.getByRole('button', { name: 'Continue' }).click();
  await intake.getByText('Sailors').waitFor();
  await intake.getByRole('textbox', { name: 'Its name' }).fill('Summer regatta');
  await intake.getByRole('button', { name: 'Make it' }).click();
  await page.getByTestId('scope-question').getByRole('button', { name: 'Continue' }).click();
  const { messages, context } = (await asked).postDataJSON();
  // The typed "Sailors" must arrive as the answer, in one line with its question.
  expect(messages[0].content).toContain('- Who will visit it? Sailors');
  expect(messages[0].content).toContain('<form data-lx-form="contact"></form>');
  // The first sentence stays as it was typed, without the answers, while the folder joins the
  // workspace and the given name: "harbour" and "Summer regatta" make "harbour/Summer regatta".
  // Fields not listed here may hold anything.
  expect(context).toMatchObject({
    originalPrompt: 'Make a page for the summer regatta',
    genTarget: { folderPath: 'harbour/Summer regatta' },
  });
  await intake.waitFor({ state: 'detached' });
});
