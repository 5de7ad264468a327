// A person crops a picture and keeps a copy, takes back a save over it, and finds their way through a folder by its
// hub and its map.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;
/**
 * The bytes of bay.png as first written. Both picture tests compare the file with them.
 */
let original: Buffer;

/**
 * An empty name gives the Trips folder itself, since join drops empty parts. The setup uses that
 * to make the folder.
 */
const fileOf = (name: string): string => join(program.workspace, 'Trips', name);
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The path starts with a slash, so it replaces the path and query of the current address and keeps
 * the origin. A page must therefore be open already.
 */
const visit = (below: string) => page.goto(new URL(`/app/~local/${below}`, page.url()).href);

/**
 * Reads the size from the file itself: a PNG keeps its width in the four bytes from 16 and its
 * height in the four from 20, the high byte first.
 */
function sizeOf(name: string): string {
  const png = readFileSync(fileOf(name));
  return `${png.readUInt32BE(16)} × ${png.readUInt32BE(20)}`;
}

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(fileOf(''), { recursive: true });
  // The index is what the hub calls the home page, and these three pages are what the map draws.
  for (const name of ['index', 'Rome', 'Lisbon'])
    writeFileSync(fileOf(`${name}.html`), `<!doctype html><p>${name}</p>`);
  page = await program.open();
  page.setDefaultTimeout(90_000);
  await page.locator('[data-drive-row][aria-label="Trips"]').waitFor();
  // A screenshot serves as a real picture of known size, 300 by 200. The tests below count on
  // these figures.
  original = await page.screenshot({ clip: { x: 0, y: 0, width: 300, height: 200 } });
  writeFileSync(fileOf('bay.png'), original);
});
afterAll(() => program.end());

test('a picture is cropped and saved as a copy, and the copy opens', async () => {
  await visit('Trips/bay.png');
  await button('Edit picture').click();
  await button('1:1').click();
  // A square inside 300 × 200 can be 200 wide at most. The four presses on its right edge must
  // leave it at 140, with the height following the width.
  for (let step = 0; step < 4; step++) await button('Right edge of the crop').press('Shift+ArrowLeft');
  await button('Save a copy').click();
  await page.locator('.ie-dot[data-tone="saved"]').waitFor();
  expect(sizeOf('bay (2).png')).toBe('140 × 140');
  // The copy took the name bay (2).png, and the picture it came from has not changed by a single
  // byte.
  expect(readFileSync(fileOf('bay.png')).equals(original)).toBe(true);

  await visit('Trips/bay (2).png');
  await page.getByRole('img', { name: 'bay (2).png' }).waitFor();
});

test('a save over the picture is taken back, byte for byte', async () => {
  await visit('Trips/bay.png');
  await button('Edit picture').click();
  await button('Turn right').click();
  await button('Save').click();
  await page.getByText('Adjustments saved').waitFor();
  // A quarter turn swaps the sides, so 300 × 200 becomes 200 × 300. This proves that the file
  // really was overwritten before the undo.
  expect(sizeOf('bay.png')).toBe('200 × 300');

  await button('Undo').first().click();
  await button('Done').click();
  await button('Edit picture').waitFor();
  // Polled because the file may be written back a moment after the editor closes. Bytes are
  // compared, since a picture encoded anew could have the right size and still differ.
  await expect.poll(() => readFileSync(fileOf('bay.png')).equals(original)).toBe(true);
});

test("a folder's hub opens by its address and leads to the map, and the map to a page", async () => {
  await visit('?view=folder&at=Trips');
  const hub = page.getByTestId('folder-hub');
  await hub.getByText('Home page').waitFor();
  await hub.getByRole('button', { name: 'All files' }).click();
  await button('Map').click();
  // Three pages are joined by two lines. The map draws them after the press, so the count is
  // polled.
  await expect.poll(() => page.locator('.react-flow__edge').count()).toBe(2);
  await page
    .locator('.sm')
    .getByRole('button', { name: /^Lisbon/ })
    .click();
  await page.waitForURL(/Trips\/Lisbon\.html/);
});
