// What one person does to files on the service, the other's window follows: on the open page and in the drive.
import { copyFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
  // Made anew below harbour, so that renaming and deleting it touches none of the sample's own
  // folders.
  mkdirSync(service.fileOf('harbour/Notes'));
  for (const day of ['Monday', 'Tuesday']) {
    copyFileSync(service.fileOf('ada/Reading list/index.html'), service.fileOf(`harbour/Notes/${day}.html`));
  }
}, 60_000);
afterAll(() => service?.end());

const soon = <T>(read: () => T) => expect.poll(read);
const row = (page: Page, name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);
/**
 * An editor may write a space at the end of a text as &nbsp;, so both forms are made equal before
 * comparing.
 */
const saved = (folder: string): string =>
  readFileSync(service.fileOf(`harbour/${folder}/Monday.html`), 'utf8').replaceAll('&nbsp;', ' ');

/** A window hears of changes once its socket is in the service's namespace. */
async function openListening(person: string, address: string): Promise<Page> {
  // Opens an address outside the app first, so that the listener is in place before the app makes
  // its socket.
  const page = await service.open(person, '/api/v1/version');
  const isListening = new Promise((resolve) => {
    page.on('websocket', (socket) =>
      socket.on('framereceived', ({ payload }) => String(payload).startsWith('40/') && resolve(true)),
    );
  });
  await page.goto(service.appOrigin + address);
  await isListening;
  return page;
}

test('a folder is renamed and deleted while one person writes in it and another looks into it', async () => {
  const ben = await openListening('ben', '/app/harbour/Notes/Monday.html');
  const chiara = await openListening('chiara', '/app/harbour/?view=files&at=Notes');
  const ada = await service.open('ada', '/app/harbour/?view=files');
  await (await documentFrame(ben)).locator('h1').click();
  await ben.keyboard.press('End');
  await ben.keyboard.type(' before');
  // The first words must be in the file before the rename starts, so that what follows tests the
  // moved page alone.
  await soon(() => saved('Notes')).toContain('before');

  await row(ada, 'Notes').click({ button: 'right' });
  await ada.getByTestId('menu-rename').click();
  await ada.getByTestId('rename').getByRole('textbox').fill('Minutes');
  await ada.getByTestId('rename').getByRole('button', { name: 'Rename' }).click();
  await soon(() => ben.url()).toContain('/Minutes/Monday.html');
  await soon(() => chiara.url()).toContain('at=Minutes');
  await row(chiara, 'Tuesday').waitFor();

  // Ben types on without clicking: his caret has to outlive the rename. The \s below also accepts
  // a non-breaking space.
  await ben.keyboard.type(' after');
  await soon(() => saved('Minutes')).toMatch(/before\safter/);
  // Checked after the second save, so a save to the old path would show as a folder that has come
  // back.
  expect(existsSync(service.fileOf('harbour/Notes'))).toBe(false);

  await row(ada, 'Minutes').click({ button: 'right' });
  await ada.getByTestId('menu-trash').click();
  await ada.getByTestId('delete').locator('.qd-primary').click();
  for (const page of [ben, chiara]) {
    // “Spring fair” lies directly in harbour, so both windows have to end up in the folder above
    // the deleted one.
    await row(page, 'Spring fair').waitFor();
    await soon(() => page.url()).not.toContain('Minutes');
  }
});
