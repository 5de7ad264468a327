// A folder of the computer is uploaded and kept in sync, and files are dropped beside an open page.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
let page: Page;

beforeAll(async () => {
  service = await startSampleService();
  page = await service.open('ada', '/app/harbour/?view=files');
});
afterAll(() => service.end());

/**
 * Null means that there is no such file, which keeps it apart from a file that is empty.
 */
const inCloud = (path: string): string | null =>
  existsSync(service.fileOf(`harbour/${path}`))
    ? readFileSync(service.fileOf(`harbour/${path}`), 'utf8')
    : null;

/** The browser's own private folder stands in for one of the disk. Reads a file, after writing it when a text is given. */
const onDisk = (name: string, text?: string): Promise<string> =>
  page.evaluate(
    async ([name, text]) => {
      // The folder is made by the first call and found again by later ones, so files written
      // earlier stay in it.
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('Notes', {
        create: true,
      });
      // Playwright cannot work the system's folder chooser, so the page is handed this folder
      // instead. The replacement lives in the window and is gone after a navigation.
      window.showDirectoryPicker = async () => folder;
      const file = await folder.getFileHandle(name, { create: true });
      // Compared with undefined, so that an empty text is written too and not taken for a plain
      // read.
      if (text !== undefined) {
        const writing = await file.createWritable();
        await writing.write(text);
        // What was written reaches the file only when the stream is closed, so the read below has
        // to come after it.
        await writing.close();
      }
      return (await file.getFile()).text();
    },
    [name, text] as const,
  );

test('an uploaded folder stays tied: changes are sent, and the person settles what changed on both sides', async () => {
  await page.locator('[data-drive-row]').first().waitFor();
  await onDisk('a.txt', 'one');
  await onDisk('b.txt', 'two');
  await page.getByTestId('rail-new').click();
  await page.getByRole('menuitem', { name: 'Upload files' }).click();
  await page.getByTestId('choose-folder').click();
  await page.getByRole('checkbox', { name: 'Sync with the folder' }).check();
  // The listener is set before the upload starts, as the event could otherwise pass unheard. It
  // leaves an attribute on the body because a locator can wait for that; an empty value is enough
  // for body[data-tied] to match.
  await page.evaluate(() =>
    addEventListener('veskarune:sync-changed', () => (document.body.dataset.tied = '')),
  );
  await page.getByTestId('start-upload').click();
  await page.locator('body[data-tied]').waitFor();
  expect(inCloud('Notes/b.txt')).toBe('two');

  // The file a.txt changes on the disk alone, while b.txt changes on both sides and so needs a
  // decision.
  await onDisk('a.txt', 'one, changed here');
  await onDisk('b.txt', 'two, changed here');
  writeFileSync(service.fileOf('harbour/Notes/b.txt'), 'two, changed there');
  await page.locator('.ft-sync').click();
  await page.getByRole('button', { name: 'Send this computer’s files' }).click();
  await page.getByRole('button', { name: 'Choose what to keep' }).click();
  // Checked before anything is chosen: a.txt has been sent, and b.txt in the cloud still has its
  // own text and was not overwritten.
  expect([inCloud('Notes/a.txt'), inCloud('Notes/b.txt')]).toEqual(['one, changed here', 'two, changed there']);
  await page.getByRole('button', { name: 'Keep the cloud’s' }).click();
  await page.getByRole('img', { name: 'Settled' }).waitFor();
  // Without a text, onDisk only reads. The choice for the cloud has to replace the text on the
  // disk as well.
  expect(await onDisk('b.txt')).toBe('two, changed there');
});

test('a folder that is only in the cloud comes to this computer', async () => {
  await page.goto(`${service.appOrigin}/app/harbour/?view=files`);
  // The navigation above dropped the earlier chooser, so a new one is set, this time with a folder
  // that has another name than the one in the cloud.
  await page.evaluate(async () => {
    const disk = await navigator.storage.getDirectory();
    const folder = await disk.getDirectoryHandle('Fair', { create: true });
    window.showDirectoryPicker = async () => folder;
  });
  await page.getByRole('treeitem', { name: 'Spring fair' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Sync with this computer' }).click();
  await page.getByText('“Spring fair” is in sync.').waitFor();
  const brought = await page.evaluate(async () => {
    let place = await navigator.storage.getDirectory();
    // Nothing is created on this walk, so a missing folder rejects and fails the test. The path is
    // Fair/Plan: the content of "Spring fair" lands in the chosen folder without a level of its
    // own.
    for (const name of ['Fair', 'Plan']) place = await place.getDirectoryHandle(name);
    return (await (await place.getFileHandle('index.html')).getFile()).text();
  });
  expect(brought).toBe(inCloud('Spring fair/Plan/index.html'));
});

test('a file dropped on the window lands beside the open page', async () => {
  await page.goto(`${service.appOrigin}/app/harbour/Spring%20fair/Plan/index.html`);
  await documentFrame(page);
  // The file starts outside the folder of the page, so finding it there at the end shows that the
  // drop brought it.
  const path = service.fileOf('../stalls.txt');
  writeFileSync(path, 'Twelve stalls');
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  // A script in the page cannot make a drag that carries files of the disk. The DevTools protocol
  // takes their paths and lets the browser make it.
  const devTools = await page.context().newCDPSession(page);
  const drag = (type: 'dragEnter' | 'dragOver' | 'drop') =>
    devTools.send('Input.dispatchDragEvent', { type, x: 700, y: 10, data });
  // A person sees by the pointer when the window takes files.
  await page.evaluate(() =>
    window.addEventListener('dragover', ({ dataTransfer }) =>
      document.documentElement.toggleAttribute('data-takes-files', dataTransfer?.dropEffect === 'copy'),
    ),
  );
  await drag('dragEnter');
  await expect
    .poll(async () => {
      // Sent again at each try, because one that comes before the page is listening would be lost.
      // The drop follows only once the page shows that it would copy.
      await drag('dragOver');
      return page.locator('html[data-takes-files]').count();
    })
    .toBe(1);
  await drag('drop');
  await expect.poll(() => inCloud('Spring fair/Plan/stalls.txt')).toBe('Twelve stalls');
});
