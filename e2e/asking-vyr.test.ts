// A request in a person's words becomes a page where it was asked for, and a request about the open page changes it.
import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Shared by all the tests below. Its aiPace returns at once, so writing is not slowed down.
 */
let service: SampleService;

beforeAll(async () => {
  service = await startSampleService({ aiPace: async () => {} });
}, 90_000);
afterAll(() => service?.end());

/**
 * A locator is looked up anew at each use, so it stays good when the page navigates or reloads.
 */
const documentOf = (page: Page) => page.frameLocator('iframe[src*="mode=edit"]');
const panelOf = (page: Page) => page.getByTestId('ai-folder-panel');

async function chooseNew(page: Page, entry: string): Promise<void> {
  // The main part can show more than one button of this name; the last one is taken.
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await page.getByRole('menuitem', { name: entry }).click();
}

test('a request that was put aside comes back, and becomes a page in its folder', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files&at=Spring+fair');
  const request = panelOf(page).getByRole('textbox');
  await chooseNew(page, 'Create with Vyr');
  await request.fill('Rules for the stalls');
  // Escape puts the request aside without sending it. The words have to be there when the panel is
  // opened again after the reload.
  await request.press('Escape');
  await page.reload();
  await chooseNew(page, 'Create with Vyr');
  await expect.poll(() => request.inputValue()).toBe('Rules for the stalls');
  await request.press('Enter');
  await page.getByTestId('file-name-question').getByRole('button', { name: 'Continue' }).click();

  await page.getByTestId('gen-stream-dock').getByRole('button', { name: 'Open' }).click();
  // The stream has to be gone, or the heading and the address could be checked while it still lies
  // over the page.
  await page.getByTestId('gen-stream').waitFor({ state: 'detached' });
  await documentOf(page).getByRole('heading', { name: 'Still open' }).waitFor();
  // The browser writes the space in 'Spring fair' as %20, so the address is decoded before it is
  // compared.
  await expect.poll(() => decodeURI(page.url())).toMatch(/\/harbour\/Spring fair\/rules-for-the-stalls\.html$/);
  expect(readdirSync(service.fileOf('harbour/Spring fair'))).toContain('rules-for-the-stalls.html');
  // Once sent, the draft is forgotten. A key left in the session would put old words into the next
  // request.
  await expect.poll(() => page.evaluate(() => Object.keys(sessionStorage).join())).not.toContain('unsent');
  await page.goBack();
  // One step back reaches the folder where the request was made, so the writing left no place of
  // its own in the history.
  await expect.poll(() => new URL(page.url()).search).toBe('?view=files&at=Spring+fair');
});

test('a request about the open page changes it', async () => {
  const page = await service.open('ada', '/app/harbour/Spring fair/Plan/index.html');
  await page.getByTestId('ask-vyr').click();
  await page.getByTestId('ai-panel-prompt').fill('Add a summary');
  await page.getByTestId('ai-panel-prompt').press('Enter');
  await documentOf(page).getByText('In short:').waitFor();
  // A function, so that each try reads the file again. The change shows in the frame before it is
  // sure to be on the disk.
  const saved = () => readFileSync(service.fileOf('harbour/Spring fair/Plan/index.html'), 'utf8');
  await expect.poll(saved).toContain('In short:');
  // The summary was added to the page and did not replace what stood there.
  expect(saved()).toContain('Forty stalls');
});

test('a selected element is changed once the answer has been seen', async () => {
  const page = await service.open('ada', '/app/harbour/Spring fair/At a glance/index.html');
  await page.getByTestId('ask-vyr').click();
  const panel = page.getByTestId('ai-panel');
  const words = documentOf(page).locator('p').first();
  // The measure for three moments: the text is the same while the answer is only offered,
  // different after Apply, and the same again after undoing.
  const before = await words.innerText();
  await words.click();
  await panel.getByText(/^About “/).waitFor();
  await panel.getByTestId('ai-panel-prompt').fill('In capitals, please');
  await panel.getByTestId('ai-panel-prompt').press('Enter');
  await panel.getByTestId('ai-panel-apply').waitFor();
  expect(await words.innerText()).toBe(before);
  await panel.getByTestId('ai-panel-apply').click();
  await expect.poll(() => words.innerText()).not.toBe(before);
  // The keyboard was last used in the panel. This click brings it back to the document, where
  // Control+z undoes the change.
  await words.click();
  await page.keyboard.press('Control+z');
  await expect.poll(() => words.innerText()).toBe(before);
});

test('a page that is named first is written under that name', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files');
  await chooseNew(page, 'New page');
  await page.getByLabel('Name', { exact: true }).fill('Autumn market');
  await page.getByLabel('What should Vyr write?').fill('A plan for October');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByTestId('scope-question').getByRole('button', { name: 'Continue' }).click();
  await documentOf(page).getByRole('heading', { name: 'Still open' }).waitFor();
  // A name given first is kept as it is, as a folder with an index.html. In the first test the
  // name came from the request and became rules-for-the-stalls.html.
  expect(readFileSync(service.fileOf('harbour/Autumn market/index.html'), 'utf8')).toContain(
    'A plan for October',
  );
});
