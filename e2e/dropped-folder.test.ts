// A folder of the computer is dropped on a folder of the drive in the running program, and the line breaks meanwhile.
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Program, startProgram } from './program.ts';

// Others use the machine, too.
vi.setConfig({ testTimeout: 60_000 });

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(join(program.workspace, 'Trips'), { recursive: true });
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

test('it arrives whole, and what was refused is named until it is sent', async () => {
  // The folder lies beside the workspace and not in it, so whatever is found in Trips later has
  // come through the upload.
  const site = join(dirname(program.workspace), 'Site');
  // A name with a blank, a folder in a folder, an empty file and one of 2.5 million bytes.
  const files: Record<string, Buffer> = {
    'index.html': Buffer.from('<!doctype html><title>Rome</title><p>Rome</p>'),
    'notes/day one/plan.txt': Buffer.from('Walk'),
    'notes/nothing.txt': Buffer.alloc(0),
    'pictures/big.bin': Buffer.alloc(2_500_000, 'picture '),
  };
  for (const [path, bytes] of Object.entries(files)) {
    mkdirSync(dirname(join(site, path)), { recursive: true });
    writeFileSync(join(site, path), bytes);
  }
  mkdirSync(join(site, 'later'));
  let refuses = true;
  // Only the request that announces plan.txt is turned down, and only while refuses is true; the
  // others go on to the program.
  await page.route('**/uploads/init', (route) =>
    refuses && route.request().postData()?.includes('plan.txt')
      ? route.fulfill({ status: 413, json: { message: ['No room for this file'] } })
      : route.continue(),
  );

  await dropOn(page.locator('[data-drive-row][aria-label="Trips"]'), site);
  await page.getByTestId('start-upload').waitFor();
  // The line is cut before the upload starts, so it has to wait from its very beginning and go on
  // by itself afterwards.
  await page.context().setOffline(true);
  await page.getByTestId('start-upload').click();
  await page.getByText('Keep working').click();
  await page.getByText('Waiting for the connection').waitFor();
  await page.context().setOffline(false);

  const uploads = page.getByTestId('uploads');
  await uploads.getByText('No room for this file').waitFor();
  expect(await uploads.innerText()).toContain('notes/day one/plan.txt');
  // This has to change before the retry, or the file would be refused again.
  refuses = false;
  await page.getByTestId('retry-uploads').click();
  await uploads.getByText('have arrived').waitFor();

  const landed = join(program.workspace, 'Trips/Site');
  // The pattern wants a dot in the name, which the four files have and the folders do not.
  const found = globSync('**/*.*', { cwd: landed }).sort();
  expect(found).toEqual(Object.keys(files).sort());
  for (const path of found) expect(readFileSync(join(landed, path)).equals(files[path]!), path).toBe(true);
  // The empty folder holds no file that could give it away above, so the folders are listed
  // separately.
  expect(globSync('*/', { cwd: landed }).sort()).toEqual(['later', 'notes', 'pictures']);
});

test('on the sidebar’s tree it arrives the same: empty folders come, hidden files stay, names are made fit', async () => {
  const talk = join(dirname(program.workspace), 'Talk');
  // One hidden folder, and names with signs that are replaced on arrival: "Q: why?" becomes "Q -
  // why", "12:30.txt" becomes "12-30.txt".
  for (const path of ['.git/HEAD', 'Q: why?/12:30.txt']) {
    mkdirSync(dirname(join(talk, path)), { recursive: true });
    writeFileSync(join(talk, path), 'x');
  }
  mkdirSync(join(talk, 'later'));
  await dropOn(page.getByRole('treeitem', { name: 'Trips' }), talk);
  const landed = join(program.workspace, 'Trips/Talk');
  const paths = () => globSync('**/*', { cwd: landed }).sort();
  await expect.poll(paths).toEqual(['Q - why', 'Q - why/12-30.txt', 'later']);
  // Asked for by name, so the check does not depend on how the pattern above treats names that
  // begin with a dot.
  expect(existsSync(join(landed, '.git'))).toBe(false);
});

/** As the desktop hands over what is dragged from it. */
async function dropOn(folder: Locator, path: string): Promise<void> {
  const box = (await folder.boundingBox())!;
  const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  const devTools = await page.context().newCDPSession(page);
  // The three events come in the order of a real drag, all at the middle of the folder. The
  // browser itself reads the path, so it has to exist on this machine.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await devTools.send('Input.dispatchDragEvent', { type, ...place, data });
  }
}
