// Ada and Ben, each at a computer of their own, work on a page that nobody between them can read.
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { everythingBelow } from '../scripts/everything-below.ts';
import { DIST } from '../scripts/folders.ts';
import { type Computer, computerOf, enterLocal } from './computer.ts';
import { documentFrame } from './program.ts';

/** With the window on the workspace of this computer. */
interface Entered extends Computer {
  local: Page;
}

let folder: string;
let service: Service;
let ada: Entered;
/**
 * Ben has not entered his own workspace yet. The first test does that after the page was sent and
 * stores the result here, and the second test relies on it.
 */
let ben: Computer;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-sealed-'));
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  // Both computers start side by side, but only Ada enters at once.
  [ada, ben] = await Promise.all([computerOf('ada', service).then(enter), computerOf('ben', service)]);
}, 120_000);
afterAll(async () => {
  await Promise.all([ada?.program.end(), ben?.program.end()]);
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Returns a new object and leaves the given one as it was, so a caller has to keep the result to
 * have the local window.
 */
async function enter(computer: Computer): Promise<Entered> {
  return { ...computer, local: await enterLocal(computer) };
}

const bar = ({ local }: Entered) => local.getByTestId('private-copy-bar');

/**
 * Clicks the line that contains the given words and adds to its end. The words to add bring their
 * own leading space. The frame is asked for at each call, so one that was replaced in the meantime
 * does no harm.
 */
async function write(at: Entered, after: string, words: string): Promise<void> {
  await at.local.bringToFront();
  await (await documentFrame(at.local)).getByText(after).click();
  await at.local.keyboard.press('End');
  await at.local.keyboard.type(words);
}

test('a page goes to another computer, comes back changed, and both people’s words are in it', async () => {
  const { workspace } = ada.program;
  mkdirSync(join(workspace, 'Trips'), { recursive: true });
  // The picture lies outside the folder of the page and is reached by '../Pictures/boat.svg', so
  // sending the page alone would leave a gap in Ben's copy.
  mkdirSync(join(workspace, 'Pictures'));
  writeFileSync(
    join(workspace, 'Pictures', 'boat.svg'),
    '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="60"><path d="M0 0h90v60z"/></svg>',
  );
  const page = join(workspace, 'Trips', 'Secret regatta.html');
  writeFileSync(
    page,
    `<!doctype html><html><head><title>Secret regatta</title><link rel="stylesheet" href="/static/doc/doc-widget.css"></head><body>
<article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab><h1>Secret regatta</h1><p>We sail at dawn.</p><p>Bring oilskins.</p><p><img src="../Pictures/boat.svg" alt="A boat"></p></section></article></body></html>`,
  );
  await ada.local.goto(new URL('/app/~local/Trips/Secret regatta.html', ada.local.url()).href);
  await documentFrame(ada.local);
  await ada.local.getByTestId('toolbar-share-link').click();
  const sheet = ada.local.getByTestId('private-share');
  await sheet.getByRole('textbox').fill('ben@lumivex.test ');
  await sheet.getByText('Ben Okafor').waitFor();
  // A page is sealed for the devices that are known when it is sent.
  await expect.poll(() => ben.program.printed()).toContain('device registered');
  await sheet.getByTestId('private-share-send').click();
  await sheet.getByText('Sent to Ben Okafor').waitFor();
  await sheet.getByRole('button', { name: 'Done' }).click();
  await bar(ada).getByText('Shared privately with Ben Okafor').waitFor();

  // It is told of on entering, whenever it came.
  const his = await enter(ben);
  ben = his;
  await his.local.getByTestId('toast').getByRole('button', { name: 'Open' }).click();
  await bar(his).getByText('Your private copy of a page of Ada Lindqvist').waitFor();
  const picture = (await documentFrame(his.local)).getByAltText('A boat');
  // An image that has not loaded has a natural width of 0; 90 is the width written in the drawing,
  // so the picture itself has arrived.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(90);
  // Two lines are changed, which gives two choices in the review. Ada later writes in the second
  // of them as well, so that one is changed on both sides.
  await write(his, 'We sail at dawn.', ' Ben steers.');
  await write(his, 'Bring oilskins.', ' Ben has ropes.');
  await bar(his).getByRole('button', { name: 'Send back' }).click();
  const back = his.local.getByTestId('private-copy-send-back');
  await back.getByRole('textbox').fill('Two lines of mine');
  await back.getByRole('button', { name: 'Send back' }).click();
  await back.waitFor({ state: 'detached' });

  await write(ada, 'Bring oilskins.', ' Ada has tea.');
  // The program looks for what has arrived whenever its main window says who the person is.
  await ada.main.reload();
  await ada.local.bringToFront();
  await ada.local.getByTestId('private-copy-review').click();
  const review = ada.local.getByTestId('private-review');
  await review.getByText('Two lines of mine').waitFor();
  const choices = review.getByRole('checkbox');
  // The line that Ben alone changed is ticked beforehand, the one that both changed is not.
  // Accepting without touching the boxes thus brings in 'Ben steers.' and leaves out the ropes.
  expect(await choices.evaluateAll((boxes) => boxes.map((box) => (box as HTMLInputElement).checked))).toEqual([
    true,
    false,
  ]);
  await review.getByTestId('review-accept').click();
  await review.waitFor({ state: 'detached' });
  // She goes on writing at once, while the page is still being replaced.
  await ada.local.keyboard.type(' Sugar, too.');
  const written = () => readFileSync(page, 'utf8');
  // These words were typed last, so once they are in the file the others can be checked without
  // waiting.
  await expect.poll(written).toContain('Sugar, too.');
  expect(written()).toContain('We sail at dawn. Ben steers.');
  expect(written()).toContain('Bring oilskins. Ada has tea. Sugar, too.');
  expect(written()).not.toContain('ropes');
  await (await documentFrame(ada.local)).getByText('Ben steers.').waitFor();

  const kept = everythingBelow(join(folder, 'private-share'));
  // An empty or misplaced folder would pass the search below without proving anything, so there
  // has to be something kept.
  expect(kept.length).toBeGreaterThan(1000);
  // The words come from the title, both paragraphs, the name of the picture and Ben's message.
  // Each is also the text of its assertion, so a failure tells which one could be read.
  for (const word of ['regatta', 'dawn', 'oilskins', 'boat', 'Two lines'])
    expect(kept.includes(word), word).toBe(false);
});

test('a whole folder goes from its menu, and its notice leads to the copy', async () => {
  // Holds because the first test replaced ben with the computer that has entered; run alone, this
  // test would have no local window for him.
  const his = ben as Entered;
  mkdirSync(join(ada.program.workspace, 'Menus'));
  writeFileSync(join(ada.program.workspace, 'Menus', 'Dinner.html'), '<p>Herring</p>');
  await ada.local.goto(new URL('/app/~local/?view=files', ada.local.url()).href);
  await ada.local.locator('[data-drive-row]', { hasText: 'Menus' }).click({ button: 'right' });
  await ada.local.getByRole('menuitem', { name: 'Share' }).click();
  const sheet = ada.local.getByTestId('private-share');
  await sheet.getByRole('textbox').fill('ben@lumivex.test ');
  await sheet.getByText('Ben Okafor').waitFor();
  await sheet.getByTestId('private-share-send').click();
  await sheet.getByText('Sent to Ben Okafor').waitFor();

  await his.main.reload();
  // The content reaches Ben's workspace before he opens the notice; the steps after this merely
  // lead him to it.
  await expect.poll(() => everythingBelow(his.program.workspace)).toContain('Herring');
  await his.main.getByTestId('notifications').click();
  // The page sent in the first test may have left a notice of the same wording, so the first in
  // the list is taken, and the address at the end proves that it was the one for the folder.
  await his.main.getByTestId('notification-panel').getByText('sent you a private copy').first().click();
  await his.main.getByTestId('private-copies-here').getByRole('button', { name: 'Go there' }).click();
  // The button is pressed in the main window, but it is the window of his own workspace that goes
  // to the page.
  await his.local.waitForURL(/Menus\/Dinner\.html$/);
});
