// A person works with their files in the running program: whatever they do with mouse and keyboard is so on the disk.
import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

// Others use the machine, too.
vi.setConfig({ testTimeout: 60_000 });

/**
 * The scenarios share one workspace and one window and run in order. The folder "Old", for
 * instance, is made while moving two letters and renamed two scenarios later.
 */
let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  // Each page carries its first path as title and text. These words stay the same when the file
  // moves, which the search at the end relies on.
  for (const path of [
    'Trips/Rome.html',
    'Trips/Paris.html',
    'Plan/index.html',
    'Letters/one.html',
    'Letters/two.html',
  ]) {
    const place = join(program.workspace, path);
    mkdirSync(dirname(place), { recursive: true });
    writeFileSync(place, `<!doctype html><title>${path}</title><p>${path}</p>`);
  }
  // The window opens when the files are already there. The limit at the end of this hook is its
  // own, as the setting above covers tests and not hooks.
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

const row = (name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);
/**
 * The paths are relative to the workspace and sorted, so they do not depend on the order in which
 * the disk lists them.
 */
const files = () => globSync('**/*.html', { cwd: program.workspace }).sort();
/**
 * The disk follows an action with some delay, so what is expected is asked for repeatedly instead
 * of once.
 */
const soon = (has: () => unknown) => expect.poll(has);

test('a page with a folder to itself is one page; dragged onto a folder, it is there', async () => {
  await row('Plan').dragTo(row('Trips'));
  // The page is a folder with an index file, and it has to move as a whole: the row shows one
  // name, the disk gets the folder.
  await soon(files).toContain('Trips/Plan/index.html');
  await row('Trips').click();
  await row('Plan').click();
  await soon(() => page.url()).toContain('/Trips/Plan/index.html');
  // Going back leads to the list of the folder "Trips", where the next scenario finds its row.
  await page.goBack();
  await row('Plan').waitFor();
});

test('F2 renames, and the name fits the disk', async () => {
  await row('Rome').focus();
  await page.keyboard.press('F2');
  await page.getByTestId('rename').waitFor();
  // The old name is not deleted first, so the field must have it selected. In the new one the
  // slash becomes a hyphen and the question mark is dropped: "Rome 2026/27?" is stored as "Rome
  // 2026-27".
  await page.keyboard.type('Rome 2026/27?');
  await page.keyboard.press('Enter');
  await row('Rome 2026-27').waitFor();
  await soon(files).toContain('Trips/Rome 2026-27.html');
});

test('several picked items move together into a folder that is made on the way', async () => {
  await page.getByTestId('place-files').click();
  await row('Letters').click();
  // Control picks an item instead of opening it, and Shift extends the picking to the second one.
  await row('one').click({ modifiers: ['Control'] });
  await row('two').click({ modifiers: ['Shift'] });
  await page.getByTestId('selected-move').click();
  await page.getByTestId('folder-search').fill('Old');
  // No folder has this name yet, so Enter makes it, and the next click chooses it. The scenario
  // below moves into a folder that exists and needs no Enter.
  await page.keyboard.press('Enter');
  await page.getByTestId('pick-folder').click();
  await soon(files).toEqual(expect.arrayContaining(['Old/one.html', 'Old/two.html']));
});

test('a page and its picture that are picked move together, and the page still shows it', async () => {
  const stalls = join(program.workspace, 'Fair');
  mkdirSync(stalls);
  writeFileSync(join(stalls, 'Stall.html'), '<!doctype html><title>Stall</title><img src="sea.svg">');
  writeFileSync(join(stalls, 'sea.svg'), '<svg xmlns="http://www.w3.org/2000/svg"/>');
  // The files were put on the disk behind the program's back, so the page is loaded afresh before
  // they are looked for.
  await page.reload();
  await page.getByTestId('place-files').click();
  await row('Fair').click();
  await row('Stall').click({ modifiers: ['Control'] });
  await row('sea.svg').click({ modifiers: ['Control'] });
  await page.getByTestId('selected-move').click();
  await page.getByTestId('folder-search').fill('Trips');
  await page.getByTestId('pick-folder').click();
  // The small letter keeps "Stall.html" out of this list where case counts. One single match means
  // that the picture has arrived and is no longer in the old folder.
  await soon(() => globSync('{Fair,Trips}/s*', { cwd: program.workspace })).toEqual(['Trips/sea.svg']);
  await soon(files).toContain('Trips/Stall.html');
  await soon(() => readFileSync(join(program.workspace, 'Trips/Stall.html'), 'utf8')).toContain(
    'src="sea.svg"',
  );
});

test('an open page follows when its folder gets another name in another window', async () => {
  await page.getByTestId('place-files').click();
  await row('Old').click();
  await row('one').click();
  const other = await program.open();
  await other.locator('[data-drive-row][aria-label="Old"]').focus();
  // The renaming is begun here but finished only after the other window has been written in. The
  // name is thus changed right behind the typing, with no wait for the words to be saved.
  await other.keyboard.press('F2');
  await other.getByTestId('rename').waitFor();
  await page.bringToFront();
  const frame = (await (await page.locator('iframe[src*="mode=edit"]').elementHandle())!.contentFrame())!;
  await frame.locator('p').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and more');
  await other.bringToFront();
  await other.keyboard.type('Post');
  await other.keyboard.press('Enter');
  await soon(() => page.url()).toContain('/Post/one.html');
  await soon(() => readFileSync(join(program.workspace, 'Post/one.html'), 'utf8')).toContain('and more');
  // A late save to the old path would bring the old folder back, so nothing may be left under that
  // name.
  expect(files().filter((path) => path.startsWith('Old'))).toEqual([]);
  await other.close();
});

test('a new page at the top of the workspace is listed as one page, with what was typed', async () => {
  await page.bringToFront();
  await page.locator('.sh-home').click();
  await page.getByTestId('drive-new').click();
  await page.getByTestId('menu-c-page').click();
  await documentFrame(page);
  await page.keyboard.type('Hello');
  // The page is left straight after the typing, without a wait for the file, and the words must be
  // there when it is opened again.
  await page.locator('.sh-home').click();
  await row('Untitled document').click();
  const frame = await documentFrame(page);
  expect(await frame.locator('h1').textContent()).toBe('Hello');
});

test('a page is found by its words, in the bar and in the sidebar', async () => {
  await page.locator('.sh-home').click();
  for (const field of [
    page.getByPlaceholder('Search your files'),
    page.getByPlaceholder('Find', { exact: true }),
  ]) {
    // The file lies in "Post" by now, so these words are no longer in its path but still in its
    // title and text.
    await field.fill('letters/one');
    await page.getByRole('option', { name: /one/ }).waitFor();
    await page.keyboard.press('Escape');
  }
});
