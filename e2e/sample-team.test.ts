// Somebody who has nobody to ask yet plays with a sample team, up to deleting the account there. Afterwards all that is theirs is
// as it was, byte for byte.
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { FOLDERS_CACHE_KEY } from '../apps/desktop/app/drive/model/folders-cache.ts';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let program: Program;
let service: SampleService;

beforeAll(async () => {
  [program, service] = await Promise.all([startProgram(), startSampleService()]);
  const notes = join(program.workspace, 'Notes');
  mkdirSync(notes, { recursive: true });
  writeFileSync(join(notes, 'Roofer in the attic.txt'), 'Two tiles are missing');
}, 90_000);
afterAll(async () => {
  await Promise.all([program?.end(), service?.end()]);
});

test('on this computer, a sample team is a press away, and leaves nothing behind', async () => {
  const page = await program.open();
  await page.getByRole('button', { name: 'Tiravel' }).first().click();
  await page.getByTestId('demo-door').waitFor();
  const folders = [program.workspace, join(program.home, 'settings', 'teammate')];
  // The program has found its own folders by then.
  await expect.poll(() => digests(folders[1]!).some((file) => file.includes('own-folders.json'))).toBe(true);
  const before = await settled(page, folders);
  await page.getByTestId('demo-door').click();
  await play(page.frameLocator('[data-testid="demo-over"] iframe'));
  await page.getByTestId('demo-close').click();
  await page.getByTestId('demo-over').waitFor({ state: 'detached' });
  expect(await settled(page, folders)).toEqual(before);
  await page.goBack();
  await expect.poll(() => new URL(page.url()).pathname).not.toBe('/teammate');
}, 120_000);

test('in a browser, the account that is signed in stays, whatever becomes of the sample one', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files');
  await page.getByTestId('place-teammate').waitFor();
  const folder = dirname(service.fileOf('.'));
  const before = await settled(page, [folder]);
  const demo = await page.context().newPage();
  await demo.goto(`http://demo.localhost:${new URL(service.origin).port}/`);
  await play(demo);
  await demo.close();
  expect(await settled(page, [folder])).toEqual(before);
  await page.reload();
  await page.getByTestId('place-teammate').waitFor();
}, 120_000);

async function play(demo: Page | FrameLocator): Promise<void> {
  await demo.getByTestId('teammate-need').fill('the signed lease');
  await demo.getByTestId('teammate-need').press('Enter');
  await demo.getByText('Lease Harbour Street 7, signed').first().waitFor();
  await demo.getByRole('button', { name: 'Send to Ben' }).click();
  await demo.getByRole('button', { name: 'Settings' }).click();
  await demo.getByRole('tab', { name: 'Account' }).click();
  await demo.getByText('Delete account…').click();
  await demo.getByRole('dialog').last().getByRole('textbox').fill('ada@harbour.example');
  await demo.getByTestId('delete-account').click();
  // It has begun anew: what was asked is gone.
  await demo.getByRole('dialog').first().waitFor({ state: 'detached' });
  await demo.getByTestId('teammate-thread').waitFor();
  expect(await demo.getByText('Lease Harbour Street 7, signed').count()).toBe(0);
}

/** What the app's own origin keeps in the browser, and these folders hold, once nothing changes any more by itself. */
async function settled(page: Page, folders: readonly string[]): Promise<object> {
  // The list of folders is kept a while after it was read.
  await page.waitForFunction((key) => localStorage.getItem(key), FOLDERS_CACHE_KEY);
  for (let last = ''; ; ) {
    const { origin } = new URL(page.url());
    const now = {
      cookies: (await page.context().cookies(origin)).sort((a, b) => a.name.localeCompare(b.name)),
      // The list of files says when it was last read.
      kept: JSON.stringify(await page.evaluate(KEPT)).replace(/\\"at\\":\d+/g, ''),
      files: folders.flatMap(digests),
    };
    if (JSON.stringify(now) === last) return now;
    last = JSON.stringify(now);
    await page.waitForTimeout(1500);
  }
}

function digests(folder: string): string[] {
  return (
    readdirSync(folder, { recursive: true, withFileTypes: true })
      // The search's index goes on by itself: it is made of the other files.
      .filter((entry) => entry.isFile() && !/\.db(?:-\w+)?$/.test(entry.name))
      .map(({ parentPath, name }) => {
        const path = join(parentPath, name);
        return `${path} ${createHash('sha256').update(readFileSync(path)).digest('hex')}`;
      })
      .sort()
  );
}

/** Runs in the page: its storage, its databases with all that is in them, and its private files. */
const KEPT = `(async () => {
  const plain = (value) => value instanceof ArrayBuffer ? plain(new Uint8Array(value))
    : ArrayBuffer.isView(value) ? [...value].join() : value instanceof CryptoKey ? value.algorithm.name
    : value instanceof Blob ? value.size : value && typeof value === 'object'
    ? Object.fromEntries(Object.entries(value).map(([name, one]) => [name, plain(one)])) : value;
  const done = (asked) => new Promise((resolve, reject) => {
    asked.onsuccess = () => resolve(asked.result);
    asked.onerror = () => reject(asked.error);
  });
  const databases = {};
  for (const { name } of await indexedDB.databases()) {
    const database = await done(indexedDB.open(name));
    for (const store of database.objectStoreNames) {
      const rows = database.transaction(store).objectStore(store);
      databases[name + ' ' + store] = plain([await done(rows.getAllKeys()), await done(database.transaction(store).objectStore(store).getAll())]);
    }
    database.close();
  }
  const files = [];
  for await (const name of (await navigator.storage.getDirectory()).keys()) files.push(name);
  return { local: Object.entries(localStorage).sort(), session: Object.entries(sessionStorage).sort(), databases, files: files.sort() };
})()`;
