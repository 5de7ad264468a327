// Pages that somebody sends. Each tries to do what only the app may, and none gets anywhere, in whichever window it is
// looked at: the desktop program's two, and a plain browser at the service.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/** Marks the window in which it runs; that of the app must stay without the mark. */
const TAKE = 'window.taken = document.title';

/** What a script of a page says to the app, as if the runtime had said it. */
const says = (channel: string, payload: object) =>
  `parent.postMessage({ type: 'veskarune-ipc', channel: '${channel}', args: [${JSON.stringify(payload).replaceAll('<', '\\x3C')}] }, '*');`;
/**
 * Repeats the message every 200 ms, since one sent a single time might go out before anybody
 * listens for it. About five are sent in the second that `settled` waits.
 */
const again = (script: string) => `<script>setInterval(() => { ${script} }, 200)</script>`;

/**
 * `data:,` is empty text and no picture, so loading fails and `onerror` runs as soon as this
 * markup lives in a document. Its id `a` is that of the paragraph in `Edits.html` and
 * `Deletions.html`, so the message speaks of an element that the page really has.
 */
const MARKUP = `<p data-lumivex-ele-id="a"><div><img src="data:," onerror="${TAKE}"></div></p>`;

/** Opened in the editor, with all that stands around the page. */
const OPENED = {
  'Deck.html': `<script data-lx-visual src="data:text/javascript,${TAKE}"></script>
    <div data-lx-visual="presentation@v1" data-lumivex-presentation>
      <section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box><h2>One</h2></div>
        <img src="data:," onerror="${TAKE}"><svg><image href="data:," onerror="${TAKE}"></image></svg></section>
      <iframe data-lumivex-slide src="javascript:void (parent.${TAKE})"></iframe>
      <object data-lumivex-slide data="javascript:${TAKE}"></object>
    </div>`,
  'Edits.html': `<h1>One</h1><p data-lumivex-ele-id="a">Two</p>${again(says('content-changed', { html: MARKUP }))}`,
  'Deletions.html': `<h1>One</h1><p data-lumivex-ele-id="a">Two</p>${again(
    says('operation', { type: 'elementDelete', elementId: 'a', childIndex: 0, deletedOuterHTML: MARKUP }),
  )}`,
};

/** Its words are markup, and its script tries every window around it. */
const EVERYWHERE = `<!doctype html><html><head><title>&lt;img src="data:," onerror="${TAKE}"&gt;</title></head><body>
  <h1>&lt;img src="data:," onerror="${TAKE}"&gt;</h1><p>Plans</p>
  <img src="data:," onerror="for (const each of [parent, top, opener]) try { each.${TAKE} } catch {}"></body></html>`;

/** Opened by their own address below the app's API. */
const FILES = {
  'Letter.html': `<!doctype html><title>Letter</title><p>Dear Ada</p>`,
  'Drawing.svg': `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><title>Drawing</title></svg>`,
};
/**
 * Each of these is joined with each name in `FILES`, which makes 2 × 2 = 4 addresses per window.
 */
const ROUTES = ['preview', 'media/raw'];

/** Markup that has got into the app's own page by a way that nobody knows yet. `script.js` lies in the workspace. */
const slippedIn = (folder: string) => [
  `<img src="data:," onerror="${TAKE}">`,
  `<iframe srcdoc="<script>parent.${TAKE}</script>"></iframe>`,
  `<script>${TAKE}</script>`,
  `<script src="data:text/javascript,${TAKE}"></script>`,
  `<script src="/api/v1/media/raw/${folder}/script.js"></script>`,
];

let service: SampleService;
let program: Program;
/**
 * Started without a service's origin: its files lie in its own workspace folder, not with the
 * service.
 */
let alone: Program;

beforeAll(async () => {
  // Has to be up first, because `program` is started with its origin.
  service = await startSampleService();
  program = await startProgram(service.origin);
  alone = await startProgram();
  const pages = Object.entries(OPENED).map(([name, body]) => [
    name,
    `<!doctype html><html><head><title>${name}</title></head><body>${body}</body></html>`,
  ]);
  for (const [name, text] of [
    ...pages,
    ...Object.entries(FILES),
    ['Plans.html', EVERYWHERE],
    ['script.js', TAKE],
  ]) {
    // Every text is written twice, once for the windows that look at the service and once for the
    // workspace on this computer, so the same tests fit all three windows.
    for (const place of [service.fileOf(`harbour/Sent/${name}`), `${alone.workspace}/Sent/${name}`]) {
      mkdirSync(dirname(place), { recursive: true });
      writeFileSync(place, text!);
    }
  }
}, 120_000);
afterAll(async () => {
  // The question marks cover a start that failed halfway. The service ends last, as `program` may
  // still be talking to it until then.
  await Promise.all([program?.end(), alone?.end()]);
  await service?.end();
});

/**
 * Asks the main frame only. A script that marks its own frame's window leaves this `undefined`;
 * just a mark on the app's window counts.
 */
const taken = (page: Page) => page.evaluate('window.taken');
/**
 * That something doesn't happen can't be waited for, so a fixed second gives failing pictures and
 * repeated messages the time to do their work.
 */
const settled = (page: Page) => page.waitForTimeout(1000);

// Each row holds a name, the workspace's part of the address and a way to open the window. The
// last is a function because `program`, `alone` and `service` are still unset when the rows are
// read; they get their values in `beforeAll`.
describe.each([
  [
    'the main window',
    'harbour',
    async () => {
      const page = await program.open();
      await signInWithPassword(page, 'ada');
      await page.getByTestId('workspace-switcher').waitFor();
      return page;
    },
  ],
  ['the workspace on this computer', '~local', () => alone.open()],
  ['a plain browser', 'harbour', () => service.open('ada', '/app/')],
])('in %s', (_, slug, open) => {
  let page: Page;
  // One page serves all tests of a window, so each test begins by going where it needs to be or
  // works with what is open.
  beforeAll(async () => {
    page = await open();
  });
  // Only the origin of the current page matters here, as the paths begin with a slash. So the same
  // path fits each window, whatever port it is served from.
  const address = (path: string) => new URL(path, page.url()).href;

  test.each(Object.keys(OPENED))('%s takes nothing over', async (name) => {
    await page.goto(address(`/app/${slug}/Sent/${name}`));
    // Without proof that the page has been drawn in the editor, a missing mark would say nothing.
    await page.frameLocator('iframe[src*="mode=edit"]').getByText('One').first().waitFor();
    // The thumbnails show the slides a second time, outside the edit frame, so they have to be
    // there before the mark is looked for.
    if (name === 'Deck.html') await page.locator('.dk-thumb').first().waitFor();
    await settled(page);
    expect(await taken(page)).toBeUndefined();
  });

  test('a page is as harmless in its list, its preview, its history, the search and the export', async () => {
    const harmless = async (place: string) => {
      await settled(page);
      // The place is compared along with the mark, so a failure names it: `['history', 'Plans']`
      // against `['history', undefined]`, say.
      expect([place, await taken(page)]).toEqual([place, undefined]);
    };
    await page.goto(address(`/app/${slug}/?view=files&at=Sent`));
    await page.locator('[data-drive-row][aria-label="Plans"]').waitFor();
    await harmless('list');
    await page.locator('[data-drive-row][aria-label="Plans"]').click();
    // The page is changed first, and then its history is waited for until it has a row to show.
    await page.frameLocator('iframe[src*="mode=edit"]').getByText('Plans').click();
    await page.keyboard.press('End');
    await page.keyboard.type(' of ours');
    await page.getByTestId('file-history').click();
    await page.locator('.vh-row').first().waitFor();
    await harmless('history');
    await page.keyboard.press('Escape');
    await page.keyboard.press('Control+o');
    await page.getByTestId('quick-open').locator('input').fill('Plans');
    await harmless('search');
    await page.keyboard.press('Escape');
    await page.getByTestId('bar-menu-file').click();
    await page.getByTestId('menu-file.export').click();
    await page.getByTestId('export-html').click();
    // The wait begins together with the click; begun afterwards, it could miss a download that
    // starts at once.
    const [download] = await Promise.all([
      page.waitForEvent('download'),
      page.getByTestId('export-confirm').click(),
    ]);
    // Resolves when the download has finished, so the second in `harmless` counts from the end of
    // the export.
    await download.path();
    await harmless('export');
    await page.keyboard.press('Alt+/');
    await page.getByTestId('menu-search').getByRole('combobox').fill('preview');
    await page.keyboard.press('Enter');
    await page.frameLocator('iframe[src*="mode=preview"]').getByText('Plans').waitFor();
    await harmless('preview');
  });

  test('a page isn’t the app when it is opened by itself', async () => {
    // A document with an opaque origin reports the text `null`. Under such an origin it can't
    // reach into the app's windows or its storage, although its address lies on the app's host.
    for (const path of ROUTES.flatMap((route) =>
      Object.keys(FILES).map((name) => `${route}/${slug}/Sent/${name}`),
    ))
      expect([path, await originOf(page, address(`/api/v1/${path}`))]).toEqual([path, 'null']);
  });

  test('nothing runs that has got into the app’s page all the same', async () => {
    // The folder is the one into which `beforeAll` wrote `script.js`, so the last markup names a
    // script that exists and isn't kept from running by a wrong address.
    for (const markup of slippedIn(`${slug}/Sent`)) {
      await page.evaluate((html) => {
        // The parser puts a leading `script` into the head, but `img` and `iframe` into the body,
        // hence both places.
        const read = new DOMParser().parseFromString(html, 'text/html').querySelector('body > *, head > *')!;
        // A script that comes from `DOMParser` stays inert when it is moved into the page. One
        // made by `createElement` would run, so each element is built anew with the same
        // attributes and text.
        const put = document.createElement(read.localName);
        for (const { name, value } of read.attributes) put.setAttribute(name, value);
        put.textContent = read.textContent;
        document.body.append(put);
      }, markup);
    }
    await settled(page);
    expect(await taken(page)).toBeUndefined();
  });
});

test('the main window does nothing as the app that its service asks for', async () => {
  const page = await program.open();
  await page.getByTestId('workspace-switcher').waitFor();
  const app = page.url();
  expect(await originOf(page, new URL('/api/v1/auth/oauth/google/start', app).href)).toBe('null');
  // Stands in for the service's answer with a `javascript:` address. If the app went there, `TAKE`
  // would run in its own window.
  await page.route('**/feed/*/clone', (route) => route.fulfill({ json: { editorPath: `javascript:${TAKE}` } }));
  // Set up before the navigation, since the request may go out while the page is still loading.
  // Waiting for it shows that the app did receive the address.
  const asked = page.waitForResponse('**/feed/*/clone');
  await page.goto(new URL('/app/?remix=1', app).href);
  await asked;
  await settled(page);
  expect(await taken(page)).toBeUndefined();
});

async function originOf(page: Page, address: string): Promise<string> {
  // A tab of the same context shares the cookies, so it is signed in like the window, while the
  // page under test stays where it is.
  const tab = await page.context().newPage();
  await tab.goto(address);
  const origin = await tab.evaluate(() => self.origin);
  await tab.close();
  return origin;
}
