// A page is renamed while it is being written, or while its form is filled in: it stays in its frame, and goes on finding
// what lies beside it. So it does when its workspace gets another address.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, startProgram } from './program.ts';
import { startSampleService } from './sample-service.ts';

/**
 * Making the media folder recursively makes the project folder too, so the page can be written
 * right after. The map and the list of stops are the neighbours that the tests ask for after a
 * rename.
 */
function writeProject(folder: string): void {
  mkdirSync(join(folder, 'media'), { recursive: true });
  writeFileSync(join(folder, 'index.html'), blankDocumentHtml('Trip'));
  writeFileSync(
    join(folder, 'media/map.svg'),
    '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>',
  );
  writeFileSync(join(folder, 'stops.json'), '[]');
}

async function renameAndAskAgain(page: Page): Promise<void> {
  // The same frame is used before and after the rename. If the window put a new iframe in its
  // place, the calls below would fail on the detached one.
  const frame = await documentFrame(page);
  await frame.locator('h1').click();
  await page.keyboard.type('Day one');
  await page.getByRole('button', { name: 'Rename' }).click();
  // The space and the "#" are on purpose: unless it is encoded, a "#" in an address begins the
  // fragment and cuts the path short.
  await page.getByRole('dialog').getByRole('textbox').fill('Journey #2');
  await page.keyboard.press('Enter');
  // The next keys go on in the text.
  await page.keyboard.type(' and two');
  const statuses = () =>
    frame.evaluate(async () => {
      // Until the frame's own address has the new name, null keeps the poll going. Without this,
      // the old address could answer with 200 and prove nothing.
      if (!location.pathname.includes('Journey')) return null;
      // The names are relative, so the browser resolves them against the address that the frame
      // has now.
      const answers = await Promise.all(['media/map.svg', 'stops.json'].map((name) => fetch(name)));
      return answers.map(({ status }) => status);
    });
  await expect.poll(statuses).toEqual([200, 200]);
  // The keys before and after the rename must have landed in one heading, with none lost between
  // them.
  expect(await frame.locator('h1').textContent()).toBe('Day one and two');
}

test('on this computer', async () => {
  const program = await startProgram();
  // Registered right after the start, so the program is ended also when a later step fails.
  onTestFinished(() => program.end());
  writeProject(join(program.workspace, 'Trip'));
  const page = await program.open();
  await page.goto(new URL('/app/~local/Trip/index.html', page.url()).href);
  await renameAndAskAgain(page);
});

test('on the service', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  writeProject(service.fileOf('ada/Trip'));
  await renameAndAskAgain(await service.open('ada', '/app/ada/Trip/index.html'));
});

test('two people write on while their workspace gets another address, of which one hears late', async () => {
  const service = await startSampleService();
  onTestFinished(() => service.end());
  const address = '/app/harbour/Spring%20fair/Plan/index.html';
  // Both have the same page open, each in a window signed in as themselves.
  const [ada, ben] = await Promise.all([service.open('ada', address), service.open('ben', address)]);
  // Adds words at the end of the first such block. The frame is looked up on each call, so this
  // also works after a reload.
  const writeAfter = async (page: Page, block: string, words: string) => {
    const written = (await documentFrame(page)).locator(block).first();
    // On its last line, wherever its words break.
    const { height = 0 } = (await written.boundingBox()) ?? {};
    // The End key goes only to the end of the visible line, so the click must hit the last one: in
    // a block 60 pixels high, it lands at 52.
    await written.click({ position: { x: 20, y: height - 8 } });
    await page.keyboard.press('End');
    await page.keyboard.type(words);
  };
  await writeAfter(ada, 'h1', ' in May');
  await writeAfter(ben, 'li', ' and sails');
  // From here on Ben can neither save nor hear of the new address, so these words must wait in his
  // window.
  await ben.context().setOffline(true);
  await ben.keyboard.type(', and ropes');

  await ada.getByRole('button').filter({ hasText: /^AL$/ }).last().click();
  await ada.getByText('Workspace settings').click();
  await ada.getByLabel('Address', { exact: true }).fill('quay-side');
  await ada.getByTestId('workspace-settings').getByRole('button', { name: 'Save', exact: true }).click();
  await ada.waitForURL(/quay-side/);
  await ada.keyboard.press('Escape');
  await ada.getByTestId('workspace-settings').waitFor({ state: 'detached' });
  // There is no click into the text first: the caret must be back where it was once the settings
  // are closed.
  await ada.keyboard.type(' or June');
  await ben.context().setOffline(false);
  await ben.waitForURL(/quay-side/);
  // Ben's window has moved by itself, and his caret must have survived that as well.
  await ben.keyboard.type(', and tar');

  // The file is still looked up under "harbour": a new address leaves the folder on disk where it
  // was.
  const stored = () => readFileSync(service.fileOf('harbour/Spring fair/Plan/index.html'), 'utf8');
  // The "<" at the end of each pattern demands that the words close their element, so a part that
  // is doubled or out of order fails.
  const words = [/fair in May or June</, /boat builders and sails, and ropes, and tar</];
  for (const part of words) await expect.poll(stored).toMatch(part);
  // After a reload, each window must show the words of both people, not only its own.
  for (const page of [ada, ben]) {
    await page.reload();
    const text = await (await documentFrame(page)).locator('body').innerHTML();
    for (const part of words) expect(text).toMatch(part);
  }

  // Whoever loads the page again before the window has heard of it finds the way, with the words that weren't saved.
  await writeAfter(ben, 'li', ', and twine');
  // All so far must be stored before Ben goes offline, so that ", and nails" alone is left
  // unsaved.
  await expect.poll(stored).toMatch(/tar, and twine</);
  await ben.context().setOffline(true);
  await ben.keyboard.type(', and nails');
  // Sets off by hand what the page does as it is left, while Ben is still offline and the address
  // is still the old one.
  await ben.evaluate(() => window.dispatchEvent(new Event('pagehide')));
  const former = ben.url();
  // Sent from Ada's page, so that it goes with her session. The workspace is named by its id,
  // which doesn't change with the address.
  await ada.evaluate(() => {
    const headers = { 'Content-Type': 'application/json' };
    return fetch('/api/v1/workspaces/ws-harbour', { method: 'PATCH', headers, body: '{"slug":"the-pier"}' });
  });
  await ada.waitForURL(/the-pier/);
  await ben.context().setOffline(false);
  await ben.goto(former);
  await ben.waitForURL(/the-pier/);
  // The offer to restore may come late or not at all, so each round presses the button if it is
  // there and then reads the file.
  await expect
    .poll(async () => {
      const restore = ben.getByRole('button', { name: 'Restore my text' });
      if (await restore.isVisible()) await restore.click();
      return stored();
    })
    .toMatch(/twine, and nails</);
}, 120_000);

test('a form that somebody fills in keeps its answers when the page is renamed in another window', async () => {
  const program = await startProgram();
  onTestFinished(() => program.end());
  writeProject(join(program.workspace, 'Trip'));
  // The closing tag is part of the replacement, so the form becomes the last thing inside the
  // article.
  const form = '<form data-lx-form="trip"><input name="who" aria-label="Who"></form></article>';
  const file = join(program.workspace, 'Trip/index.html');
  writeFileSync(file, blankDocumentHtml('Trip').replace('</article>', form));
  const page = await program.open();
  // It hears of the new name also while the rest of its window is still loading.
  const { promise: isRenamed, resolve: release } = Promise.withResolvers<void>();
  // Requests for this part of the window are held until "release" is called, which keeps the
  // window half loaded throughout the rename.
  await page.route(/around-screens/, async (route) => {
    await isRenamed;
    await route.continue();
  });
  // On a busy machine, the window has loaded only once that part is there, too.
  await page.goto(new URL('/app/~local/preview/Trip/index.html', page.url()).href, { waitUntil: 'commit' });
  const preview = page.frameLocator('iframe[src*="mode=preview"]');
  await preview.getByLabel('Who').fill('Ada');

  // The hold above belongs to the first page alone, so this second window loads as usual.
  const other = await program.open();
  await other.goto(new URL('/app/~local/Trip/index.html', page.url()).href);
  await documentFrame(other);
  await other.getByRole('button', { name: 'Rename' }).click();
  await other.getByRole('dialog').getByRole('textbox').fill('Journey #2');
  await other.keyboard.press('Enter');
  await other.waitForURL(/Journey/);
  // Let go only once the other window has the new address, so the rename surely fell into the time
  // of loading.
  release();

  await page.waitForURL(/Journey/);
  const picture = () =>
    preview.locator('body').evaluate(async () => {
      if (!location.pathname.includes('Journey')) return null;
      return (await fetch('media/map.svg')).status;
    });
  await expect.poll(picture).toBe(200);
  // The answer lives only in the field and not in the file. Had the frame loaded the page afresh,
  // the field would be empty.
  expect(await preview.getByLabel('Who').inputValue()).toBe('Ada');
});
