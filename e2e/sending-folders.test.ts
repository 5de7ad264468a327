// Folders leave their place on the service: as a zip file, to another workspace of one's own, and to somebody else's, whose
// owner decides. A version is kept under a name and brought back while a colleague is on the page. Private copies reach phones.
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';
import { testComputer } from '../apps/service/private-share/test-computer.ts';
import { SHARE_ROUTES } from '../shared/crypto/share/service-routes.ts';
import { documentFrame, fromShareMenu } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const STUDIO = '/app/harbour/?view=files';
const PLAN = 'harbour/Spring fair/Plan/index.html';
/**
 * Holds the windows of the running test, so that they are closed after it even when it fails
 * halfway.
 */
const windows: Page[] = [];
let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
}, 60_000);
// splice(0) hands out the windows and empties the list in one go, so the next test starts with
// none. Closing the context also closes windows that a page opened by itself, such as the live
// page further down.
afterEach(() => Promise.all(windows.splice(0).map((page) => page.context().close())));
afterAll(() => service?.end());

const open: SampleService['open'] = async (...wish) => {
  const page = await service.open(...wish);
  windows.push(page);
  return page;
};

/**
 * Reads again and again until the matcher holds, or fails after a time. The result has to be
 * awaited, otherwise the test goes on without the check.
 */
const soon = <T>(read: () => T) => expect.poll(read);
const row = (page: Page, name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);
/**
 * The exact name matters: without it, 'Keep' would also find 'Keep this version'.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const isThere = (path: string): boolean => existsSync(service.fileOf(path));

/**
 * Right-clicks the row and presses the entries one after the other; several lead through a
 * submenu, as 'more' and then 'zip'.
 */
async function choose(page: Page, item: string, ...entries: string[]): Promise<void> {
  await row(page, item).click({ button: 'right' });
  for (const entry of entries) await page.getByTestId(`menu-${entry}`).click();
}

/**
 * Writes straight to the service's disk, beside the app. The tests call it before they open a
 * window, so the folder is there when the list is first read.
 */
function addFolder(path: string): void {
  mkdirSync(service.fileOf(path), { recursive: true });
  for (const name of ['Soup', 'Bread']) writeFileSync(service.fileOf(`${path}/${name}.html`), `<p>${name}</p>`);
}

test('a folder is downloaded as a zip file that holds all of it', async () => {
  const ada = await open('ada', STUDIO);
  // Listening starts before the press, as a download that began earlier than the wait would be
  // missed.
  const downloading = ada.waitForEvent('download');
  await choose(ada, 'Spring fair', 'more', 'zip');
  const download = await downloading;
  expect(download.suggestedFilename()).toBe('Spring fair.zip');
  const files = unzipSync(readFileSync(await download.path()));
  expect(Buffer.from(files['Spring fair/Plan/index.html']!)).toEqual(readFileSync(service.fileOf(PLAN)));
  // The path is given as an array because a plain string would be split at the dot of quay.svg.
  expect(files).toHaveProperty(['Spring fair/media/quay.svg']);
});

test('a folder moves to another workspace of the same person', async () => {
  addFolder('ben/Lunches');
  const ben = await open('ben', '/app/ben/?view=files');
  await choose(ben, 'Lunches', 'move');
  await ben.getByRole('dialog').locator('select').selectOption('harbour');
  await ben.getByTestId('pick-folder').click();
  await ben.getByTestId('transfer').getByRole('button', { name: 'Move', exact: true }).click();
  await ben.getByTestId('transfer').waitFor({ state: 'detached' });
  expect([isThere('harbour/Lunches/Soup.html'), isThere('ben/Lunches')]).toEqual([true, false]);
});

test('a copy for somebody else waits until its owner accepts it, and the sender hears of that', async () => {
  addFolder('chiara/Recipes');
  const chiara = await open('chiara', '/app/chiara/?view=files');
  await choose(chiara, 'Recipes', 'copy', 'xws-copy');
  // She may only read in the studio, so there is nothing to pick from.
  await chiara.getByTestId('transfer').getByRole('textbox').fill('harbour studio');
  await button(chiara, 'Send').click();
  await chiara.getByTestId('transfer-sent').waitFor();
  expect(isThere('harbour/Recipes')).toBe(false);

  // Ada is in her own workspace, not in the studio, and is told of it all the same. Open then
  // takes her to the folder that has arrived, where Soup is a row.
  const ada = await open('ada', '/app/ada/?view=files');
  await ada.getByTestId('notifications').click();
  await ada.getByText('wants to send you Recipes').click();
  await button(ada, 'Accept').click();
  await ada.getByTestId('folder-delivery').getByRole('button', { name: 'Open' }).click();
  await row(ada, 'Soup').waitFor();
  expect([isThere('harbour/Recipes/Bread.html'), isThere('chiara/Recipes/Bread.html')]).toEqual([true, true]);

  await button(chiara, 'OK').click();
  await chiara.getByTestId('notifications').click();
  await chiara.getByText('accepted Recipes').waitFor();
});

test('a named version comes back for everybody on the page', async () => {
  const ada = await open('ada', `/app/${PLAN}`);
  const ben = await open('ben', `/app/${PLAN}`);
  const [hers, his] = await Promise.all([documentFrame(ada), documentFrame(ben)]);
  const heading = await his.locator('h1').first().textContent();
  await ada.getByTestId('file-history').click();
  await button(ada, 'Keep this version').click();
  await ada.getByLabel('Name', { exact: true }).fill('Before Ben');
  await button(ada, 'Keep').click();
  // The version has to be in the list before Ben types, otherwise it could hold his words too.
  await ada.locator('.vh-row', { hasText: 'Before Ben' }).waitFor();
  await ada.getByTestId('version-history').getByRole('button', { name: 'Close' }).click();

  await his.locator('h1').first().click();
  await ben.keyboard.press('End');
  await ben.keyboard.type(' at night');
  // His words must have reached the file and Ada's window first. Otherwise the checks after
  // bringing the version back could pass with nothing undone.
  await soon(() => readFileSync(service.fileOf(PLAN), 'utf8')).toContain('at night');
  await soon(() => hers.locator('h1').first().textContent()).toContain('at night');

  await ada.getByTestId('file-history').click();
  await ada.locator('.vh-row', { hasText: 'Before Ben' }).click();
  await button(ada, 'Bring it back').click();
  await ada.getByRole('group').getByRole('button', { name: 'Bring it back' }).click();
  // The frames are looked up anew at each reading, so it does not matter if a window loads its
  // document again. The page has a second heading, Notes, which has to be there too.
  for (const page of [ada, ben]) {
    await soon(() => page.frameLocator('iframe[src*="mode=edit"]').locator('h1').allTextContents()).toEqual([
      heading,
      'Notes',
    ]);
  }
  await soon(() => readFileSync(service.fileOf(PLAN), 'utf8')).not.toContain('at night');
});

test('the link of a published page is copied, and shows the page to everybody', async () => {
  // Without these the page's script could not read the clipboard.
  const permissions = ['clipboard-read', 'clipboard-write'];
  const ada = await open('ada', '/app/ada/Reading list/index.html', { permissions });
  await fromShareMenu(ada, 'Copy published link');
  const copied = () => ada.evaluate(() => navigator.clipboard.readText());
  // The press may return before the link is in the clipboard, so the text is read until it fits.
  await soon(copied).toContain('.sites.');
  const link = await copied();

  const opening = ada.context().waitForEvent('page');
  await fromShareMenu(ada, 'View live');
  const live = await opening;
  await live.getByRole('heading', { name: 'Reading list' }).waitFor();
  expect(live.url()).toBe(link);
});

test('a page with a form goes on the web for those who have its link; a stranger answers, and the link can be changed', async () => {
  const ada = await open('ada', '/app/harbour/Open day/Boat trips/index.html');
  const frame = await documentFrame(ada);
  await ada.getByTestId('page-live').waitFor();
  await frame.locator('h1').first().click();
  await ada.keyboard.press('End');
  await ada.keyboard.type(' and back');
  await ada.getByTestId('toolbar-share-chevron').click();
  await ada.getByTestId('menu-tree.publish').click();
  const sheet = ada.getByTestId('publish-overlay');
  const address = () => sheet.getByTestId('published-url').getAttribute('href');
  await sheet.getByText('Only with the link').click();
  await sheet.getByTestId('publish-now').click();
  await soon(address).toContain('/_/');

  // A context of its own has none of Ada's cookies, so the service sees somebody who is not signed
  // in. The window does not come from open, so it is noted for closing by hand.
  const stranger = await (await ada.context().browser()!.newContext()).newPage();
  windows.push(stranger);
  const first = (await address())!;
  await stranger.goto(first);
  expect(await stranger.locator('h1').textContent()).toContain('and back');
  // Not awaited yet: the promise settles only when the event comes, which the answer below brings
  // about. Awaiting it here would block the test before anything is sent.
  const heard = ada.evaluate(
    () => new Promise((resolve) => addEventListener('lx:submission-new', () => resolve('heard'))),
  );
  await stranger.getByLabel('Very much').check();
  await stranger.getByRole('button', { name: 'Send' }).click();
  await stranger.getByText('Your answers have been sent').waitFor();
  expect(await heard).toBe('heard');

  await sheet.getByRole('button', { name: 'Reset link' }).click();
  await ada.getByTestId('question').getByRole('button', { name: 'Reset' }).click();
  // The reset is done once the sheet shows another address. The old one then leads nowhere (404),
  // the new one to the page (200).
  await soon(address).not.toBe(first);
  expect((await stranger.goto(first))!.status()).toBe(404);
  expect((await stranger.goto((await address())!))!.status()).toBe(200);

  await sheet.getByRole('button', { name: 'Done' }).click();
  await frame.locator('h1').first().click();
  await ada.keyboard.press('End');
  await ada.keyboard.type(' again');
  await ada.getByTestId('update-live').click();
  // The button goes when the update is out, so one reload is enough to see 'and back again'.
  await ada.getByTestId('update-live').waitFor({ state: 'detached' });
  await stranger.reload();
  expect(await stranger.locator('h1').textContent()).toContain('and back again');
});

test('a gallery and live data are put into a page, stay there, and are seen by everybody on the web', async () => {
  const ada = await open('ada', '/app/ada/Reading list/index.html');
  const frame = await documentFrame(ada);
  const file = () => readFileSync(service.fileOf('ada/Reading list/index.html'), 'utf8');
  await frame.getByText('How harbours grow').click();
  const insert = async (what: string): Promise<void> => {
    await ada.getByTestId('toolbar-more').click();
    await ada.getByTestId(`toolbar-${what}`).click();
  };
  await insert('liveData');
  await ada.getByRole('radio', { name: 'Weather' }).check();
  await ada.getByLabel('Place').fill('Bergen');
  await ada.getByTestId('live-data-preview').getByText('14 °C').waitFor();
  await ada.keyboard.press('Enter');
  await frame.getByText('Weather in Bergen').waitFor();

  await insert('gallery');
  // The locator finds its element anew at each use, so it still works if the settings or an undo
  // draw the gallery again.
  const gallery = frame.locator('[data-lumivex-card="gallery"]');
  await gallery.getByText('Book evening').waitFor();
  await gallery.click();
  await frame.getByRole('button', { name: 'Gallery settings' }).click();
  await button(ada, 'Only some').click();
  await ada.getByRole('checkbox', { name: 'Reading list' }).check();
  await ada.getByTestId('gallery-save').click();
  await gallery.getByText('Book evening').waitFor({ state: 'detached' });
  // Waits until the file is saved with the choice in it. The check below, for what must be
  // missing, could pass too early without that.
  await soon(file).toContain('data-lumivex-gallery-folders="Reading list"');
  // Only where they come from is kept.
  expect(file()).not.toMatch(/14 °C|lx-gallery|<iframe/);
  // The press brings the focus back into the document, so that Control+Z reaches it and takes back
  // the choice of folders.
  await frame.getByText('A history of knots').click();
  await ada.keyboard.press('Control+z');
  await gallery.getByText('Book evening').waitFor();

  await ada.getByTestId('update-live').click();
  await ada.getByTestId('update-live').waitFor({ state: 'detached' });
  const stranger = await (await ada.context().browser()!.newContext()).newPage();
  windows.push(stranger);
  // The service is started on port 0, which means any free one, so the site's address has to take
  // the port from its origin.
  await stranger.goto(`http://ada.sites.localhost:${new URL(service.origin).port}/Reading%20list/`);
  await stranger.getByText('14 °C').waitFor();
  await stranger.getByRole('link', { name: 'Book evening' }).click();
  await stranger.getByRole('heading', { name: 'An evening about one book' }).waitFor();
});

test('a private copy is read and commented on a phone, and the comment reaches the computer it came from', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-computer-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // Here ada is not a window but the side of a computer, driven by calls instead of presses.
  const ada = await testComputer({ origin: service.origin, folder }, 'ada', 'Ada Lindqvist');
  // The id 'a' comes back below as the anchor of the comment, which shows that it hangs on this
  // paragraph.
  ada.write('Plan.html', '<p data-lumivex-ele-id="a">We sail at <a href="/app">dawn</a>.</p>');
  await ada.sharing.send('Plan.html', [{ email: 'chiara@lumivex.test', role: 'comment' }], {});

  const phone = await open('chiara', '/app', { viewport: { width: 390, height: 780 }, hasTouch: true });
  await button(phone, 'Search and account').tap();
  await phone.getByTestId('notifications').tap();
  await phone.getByText('sent you a private copy').tap();
  await phone.getByText('as soon as Lumivex is open on their computer').waitFor();
  // Until this has run, the phone only says that it waits for Ada's computer. The result of 1
  // stands for the one copy sent.
  expect(await ada.sharing.reseal()).toBe(1);
  // The tap falls on a link, but a comment has to be possible there all the same.
  await phone.frameLocator('iframe[title="Plan"]').getByText('dawn').tap();
  await phone.getByTestId('phone-copy-comment').tap();
  await phone.keyboard.type('Rather at seven');
  await phone.getByTestId('phone-copy-compose-post').tap();
  await phone.getByTestId('phone-comment-body').getByText('Rather at seven').waitFor();
  await phone.touchscreen.tap(200, 80);
  await phone.getByTestId('phone-copy-send-back').tap();
  await phone.getByTestId('phone-copy-send-go').tap();
  await phone.getByText('Sent to Ada Lindqvist').waitFor();

  expect(await ada.sharing.receive()).toMatchObject([{ kind: 'reply', from: 'Chiara Rossi', comments: 1 }]);
  // The reply received above is found again here, with the two ids that the review needs.
  const [reply] = (await ada.sharing.status('Plan.html'))!.pendingReplies;
  // No pages and no files are chosen, and still the comment arrives in the list below.
  const choice = { decision: 'accept' as const, pages: {}, takeFiles: [] };
  await ada.sharing.reviewData(reply!.shareId, reply!.packageId);
  await ada.sharing.applyReview(reply!.shareId, reply!.packageId, choice);
  await ada.refreshKeys();
  expect((await ada.comments.list('Plan.html')).comments).toMatchObject([
    { body: 'Rather at seven', anchorElementId: 'a', verified: true, user: { displayName: 'Chiara Rossi' } },
  ]);

  const [said] = (await ada.comments.list('Plan.html')).comments;
  await ada.comments.reply('Plan.html', said!.id, { body: 'Seven it is' });
  expect(await ada.sharing.update('Plan.html')).toMatchObject({ ok: true });
  // Whoever opens the copy before the new version has come sees that as soon as it is there.
  const isOpen = Promise.withResolvers<void>();
  // Holds back the phone's request to the inbox until isOpen is resolved. It has to stand before
  // the reload, which could otherwise send the request unhindered.
  await phone.route(`**${SHARE_ROUTES.inbox}`, (route) => isOpen.promise.then(() => route.continue()));
  await phone.reload();
  await button(phone, 'Search and account').tap();
  await button(phone, 'Your account').tap();
  await phone.getByRole('menuitem', { name: 'Private copies' }).tap();
  await phone.getByTestId('phone-copies').getByText('Plan').tap();
  await phone.getByTestId('phone-copy-comments').tap();
  await phone.getByTestId('phone-comment-body').getByText('Rather at seven').waitFor();
  // So far the phone showed the copy without the reply. Now the request goes through, and the
  // reply has to appear with no further tap.
  isOpen.resolve();
  await phone.getByTestId('phone-comment-body').getByText('Seven it is').waitFor();
});
