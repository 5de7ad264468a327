// One person comments on words of a page, a colleague hears of it, follows the notice and answers.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { fromShareMenu } from './program.ts';
import { SETTLED, settle } from './settled-person.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-service-'));
/** Its own addresses lead elsewhere; its comments must not. */
const PAGE = `<!DOCTYPE html><html><head><base href="https://elsewhere.invalid/"></head>
<body><h1>The stage</h1><p>We rent it again.</p></body></html>`;
let service: Service;
let browser: Browser;

beforeAll(async () => {
  // Port 0 lets the system pick a free port, so the tests take the address from `appOrigin`.
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  // This comes after the start: writing a file doesn't make its folders, and nothing here makes
  // them.
  writeFileSync(join(folder, 'workspaces/harbour/Spring fair/Stage.html'), PAGE);
  browser = await chromium.launch(TEST_BROWSER);
}, 90_000);
afterAll(async () => {
  // When the start fails, either of the two can still be undefined. The folder goes last, once the
  // service has let go of it.
  await browser?.close();
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * A context of its own keeps the cookies of each person apart, so Ada and Ben can be signed in at
 * the same time. `place` goes into the address as it is, so callers encode its spaces, as in
 * `Spring%20fair`.
 */
async function signedIn(person: string, place: string): Promise<Page> {
  const context = await browser.newContext();
  await context.addInitScript(settle, SETTLED);
  const page = await context.newPage();
  page.setDefaultTimeout(20_000);
  await page.goto(`${service.appOrigin}/sign-in/${person}?next=/app/harbour/${place}`);
  return page;
}

/**
 * A frame locator looks the frame up anew at each use, so what it returns still works after a
 * reload.
 */
const documentOf = (page: Page) => page.frameLocator('iframe[src*="mode=edit"]');

/** Behind the words of a line, none is under the pointer. */
const ON_ITS_FIRST_WORD = { position: { x: 20, y: 15 } };

async function followNews(page: Page, news: string): Promise<void> {
  await page.getByTestId('notifications').click();
  await page.getByTestId('notification-panel').getByRole('button', { name: news }).click();
}

test('a comment reaches a colleague, and the answer comes back', async () => {
  const ada = await signedIn('ada', 'Spring%20fair/Stage.html');
  const adasPage = documentOf(ada);
  await adasPage.locator('h1').dblclick(ON_ITS_FIRST_WORD);
  // The selected word is read from the page and kept, to be compared with the text before the
  // caret later on.
  const words = await adasPage.locator('body').evaluate(() => String(getSelection()));
  await adasPage.locator('[data-veskarune-overlay="selection-pill"] button').click();
  await ada.keyboard.type('Which one?');
  await adasPage.getByRole('button', { name: 'Comment', exact: true }).last().click();
  await adasPage.getByPlaceholder('Write a comment').waitFor({ state: 'hidden' });
  // One goes on behind the words that it is about, and not in place of them.
  const wordsBeforeCaret = () =>
    adasPage.locator('h1').evaluate((title) => {
      const { anchorNode, anchorOffset, isCollapsed } = getSelection()!;
      // While words are still selected, or the caret is elsewhere, null keeps the poll going.
      // Otherwise the text from the start of the title to the caret is returned: with the caret at
      // offset 3 of "The stage" that is "The".
      if (!isCollapsed || !title.contains(anchorNode)) return null;
      const before = document.createRange();
      before.setStart(title, 0);
      before.setEnd(anchorNode!, anchorOffset);
      return before.toString();
    });
  await expect.poll(wordsBeforeCaret).toBe(words);

  const ben = await signedIn('ben', '?view=files');
  await followNews(ben, 'Ada Lindqvist commented on Stage');
  const bensPage = documentOf(ben);
  await bensPage.getByText('Which one?').click();
  await bensPage.getByPlaceholder('Reply').click();
  await ben.keyboard.type('The small');
  // What isn't sent yet is still there after a reload.
  await ben.reload();
  await bensPage.locator('h1').waitFor();
  await ben.getByTestId('comments').click();
  await bensPage.getByText('Which one?').click();
  // The draft is polled for, as the field can be there before its text is.
  await expect.poll(() => bensPage.getByPlaceholder('Reply').inputValue()).toBe('The small');
  await bensPage.getByPlaceholder('Reply').click();
  // The caret goes behind the draft, so that the two halves make "The small one."
  await ben.keyboard.press('End');
  await ben.keyboard.type(' one.');
  await bensPage.getByRole('button', { name: 'Reply', exact: true }).click();
  await expect.poll(() => new URL(ben.url()).search).toBe('');

  await followNews(ada, 'Ben Okafor replied to a comment on Stage');
  await adasPage.getByText('The small one.').waitFor();
  // The count stays at 1 with an answer there: a comment and its replies count as one.
  await expect.poll(() => ada.getByTestId('comments').textContent()).toBe('1');
}, 120_000);

test('the comments of a page are turned off, and on again', async () => {
  const ada = await signedIn('ada', 'Spring%20fair/Stage.html');
  await fromShareMenu(ada, 'Turn comments off');
  const stage = documentOf(ada);
  await ada.getByTestId('comments').click();
  // The same sentence can be in the page more than once, so the visible one is picked.
  await stage.getByText('Comments are turned off for this page.').filter({ visible: true }).waitFor();
  // Whoever writes there goes on where they are.
  await stage.getByText('We rent it again.').dblclick();
  await ada.keyboard.press('End');
  await fromShareMenu(ada, 'Turn comments on');
  // Six characters with 100 ms between them stretch the typing over about half a second, so a page
  // that changes just after the menu would disturb it.
  await ada.keyboard.type(' Soon.', { delay: 100 });
  await stage.getByText('We rent it again. Soon.').waitFor();
  await stage.locator('h1').dblclick(ON_ITS_FIRST_WORD);
  await stage.locator('[data-veskarune-overlay="selection-pill"] button').waitFor();
});

test('a deck’s rail counts the comments of each slide, also when nobody has edited the deck', async () => {
  const ada = await signedIn('ada', 'Spring%20fair/Pitch/index.html');
  // `data-slide` counts from 0, so "1" is the slide that the rail calls "Slide 2" below.
  const slide = ada.locator('[data-slide="1"]');
  await slide.click();
  const title = documentOf(ada).locator('[data-lxp-on-stage] h2', { hasText: 'Why the harbour' });
  const anchorElementId = await title.getAttribute('data-lumivex-ele-id');
  // The comment is posted from within the page, so that Ada's cookies go along. The function runs
  // in the browser and can't see the variables of the test; the anchor is therefore handed over as
  // an argument.
  await ada.evaluate(async (anchor) => {
    const page = await (
      await fetch('/api/v1/pages/resolve?filePath=harbour/Spring fair/Pitch/index.html')
    ).json();
    const body = JSON.stringify({ body: 'Shorter?', anchorElementId: anchor });
    await fetch(`/api/v1/pages/${page.id}/comments`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
    });
  }, anchorElementId);
  await ada.reload();
  await ada.getByRole('button', { name: /^Slide 2.*comment/i }).waitFor();
});
