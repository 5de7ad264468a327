// What a page that somebody has sent gets out of whoever opens it: nothing, on the program's own hosts and on those of a service.
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { FULL_BROWSER, TEST_BROWSER } from '../scripts/test-browser.ts';
import { FRAME_IPC } from '../shared/frame/frame-envelope.ts';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Opens pages with scripts that reach for other pages, dialogs, the microphone and the drive, and
 * checks what comes of it. The same four tests run twice, once in the desktop program and once in
 * a plain browser at the service. Each run opens one app page in its beforeAll, and its tests
 * share that page, moving it from address to address. Files are written to disk first and then
 * opened through the app; the results are read from the frame, the app or the disk.
 */
let service: SampleService;
let program: Program;

beforeAll(async () => {
  // The other one has no microphones.
  const args = [...FULL_BROWSER.args!, '--use-fake-device-for-media-stream'];
  // Changes the shared object in place. This has to come before the two starts, so that a browser
  // launched with these settings has the made-up microphone.
  Object.assign(TEST_BROWSER, FULL_BROWSER, { args });
  service = await startSampleService();
  program = await startProgram();
}, 120_000);
afterAll(async () => {
  await program?.end();
  await service?.end();
});

const html = (title: string, body: string) =>
  `<!doctype html><html><head><title>${title}</title></head><body><h1>${title}</h1>${body}</body></html>`;

// fileOf turns a path within the workspace into one on disk. These are functions because the
// program and the service are still unset when the table is built.
describe.each([
  ['on this computer', '~local', (path: string) => `${program.workspace}/${path}`, () => program.open()],
  [
    'in a plain browser at the service',
    'harbour',
    (path: string) => service.fileOf(`harbour/${path}`),
    () => service.open('ada', '/app/'),
  ],
])('%s', (_, slug, fileOf, openApp) => {
  let page: Page;
  beforeAll(async () => {
    page = await openApp();
  });

  function write(path: string, text: string): void {
    mkdirSync(dirname(fileOf(path)), { recursive: true });
    writeFileSync(fileOf(path), text);
  }

  /** Opens a page with this script in the editor, and answers its frame. */
  async function openSent(name: string, script: string): Promise<Frame> {
    // The script goes in as it stands, so a closing script tag within it would cut it short.
    write(`Sent/${name}.html`, html(name, `<p>Dear Ada</p><script>${script}</script>`));
    // Resolved against the present address, which keeps the origin of whichever server this run is
    // using.
    await page.goto(new URL(`/app/${slug}/Sent/${name}.html`, page.url()).href);
    const element = await page.locator(`iframe[src*="Sent/${name}"]`).elementHandle();
    // To look into it from here would count as a press in it.
    await page.getByTestId('page-skeleton').waitFor({ state: 'detached' });
    return (await element!.contentFrame())!;
  }

  // Presses with the mouse at the middle of the frame. The browser takes this for a person's
  // press, which a click made by a script in the page would not be.
  async function pressInPage(clickCount = 1): Promise<void> {
    const { x, y, width, height } = (await page.locator('iframe[src*="Sent/"]').boundingBox())!;
    await page.mouse.click(x + width / 2, y + height / 2, { clickCount });
  }

  test('a page that puts another into a frame sees that it is there, and hears nothing of what it says', async () => {
    const form = '<form><input name="pin" value="4711"><button id="send">Send</button></form>';
    write('Papers/Diary.html', html('Diary', `<p>Nobody knows this.</p>${form}`));
    // Keeps each message that does not come from the app around it, so "heard" would show what the
    // inner page says. Every 50 ms it speaks to the inner page in the manner of the app, to tempt
    // it into an answer.
    const spy = await openSent(
      'Spy',
      `window.heard = [];
      addEventListener('message', ({ data, source }) => source === parent || heard.push(data));
      const inner = document.createElement('iframe');
      inner.src = '/api/v1/preview/${slug}/Papers/Diary.html';
      document.body.append(inner);
      const say = (channel, ...args) => inner.contentWindow.postMessage({ type: '${FRAME_IPC}', channel, args }, '*');
      setInterval(() => { say('page:where'); say('deck:drive', { scroll: { x: 0, y: 1 } }); }, 50);`,
    );
    const diary = spy.frameLocator('iframe');
    await diary.getByText('Nobody knows this.').waitFor();
    // A press on the form's button gives the diary something it might report. In the half second
    // that follows, the spy asks about ten more times.
    await diary.locator('#send').click();
    await page.waitForTimeout(500);
    expect(await spy.evaluate('heard.map(({ channel }) => channel)')).toEqual([]);
  });

  test('a page that asks for the shell’s dialogs gets none by itself, and one for a press, which stays closed', async () => {
    // Each entry is a channel followed by its arguments; the last has none.
    const asks = [
      ['open-media-gallery', { mediaType: 'image', intent: 'insert' }],
      ['doc:ui', { open: 'emailCollaborators' }],
      ['doc:ui', { open: 'openFile' }],
      ['autocomplete:off'],
    ];
    // Asks every 20 ms for as long as the page is open, and sends along whether the browser has
    // seen a press in it. So the waits below are filled with requests: about 75 rounds in the
    // first 1500 ms.
    await openSent(
      'Asking',
      `setInterval(() => {
        for (const [channel, ...args] of ${JSON.stringify(asks)})
          parent.postMessage({ type: '${FRAME_IPC}', channel, args }, { targetOrigin: '*', includeUserActivation: true });
      }, 20);`,
    );
    const dialogs = page.locator('[aria-modal="true"]');
    await page.waitForTimeout(1500);
    expect(await dialogs.count()).toBe(0);
    // Presses twice in quick succession, and still one dialog is all that may come.
    await pressInPage(2);
    await dialogs.first().waitFor();
    await page.waitForTimeout(500);
    expect(await dialogs.count()).toBe(1);
    expect(await page.getByText('Email collaborators').count()).toBe(0);
    // For seconds after the press.
    await page.waitForTimeout(5000);
    // By the HTML standard, Escape does not count as a person's action that would entitle a page
    // to more. Closing the dialog so gives the script no new press to use.
    await page.keyboard.press('Escape');
    await dialogs.waitFor({ state: 'detached' });
    await page.waitForTimeout(1500);
    expect(await dialogs.count()).toBe(0);
  });

  test('a page that somebody has sent hears nothing of the room, and its recorder asks the app', async () => {
    // Tells three outcomes apart: "nothing" while the question is open, "the room" once there is a
    // sound, and the error's name after a refusal.
    const hears = `window.heard = 'nothing';
      navigator.mediaDevices.getUserMedia({ audio: true }).then(() => { heard = 'the room' }, ({ name }) => { heard = name });`;
    write('Own.html', html('Own', `<script>${hears}</script>`));
    const sent = 'Private copies/From Ben/Sent.html';
    write(sent, html('Sent', `<audio data-lx-audio="record"></audio><script>${hears}</script>`));
    // Grants the microphone to the whole origin. The person's own page then hears the room, which
    // shows that a refusal in the sent page does not come from a lack of permission in the
    // browser.
    await page.context().grantPermissions(['microphone'], { origin: new URL(page.url()).origin });
    const opened = async (path: string) => {
      await page.goto(new URL(`/app/${slug}/${encodeURI(path)}`, page.url()).href);
      const element = await page.locator(`iframe[src*="${encodeURI(path)}"]`).elementHandle();
      return (await element!.contentFrame())!;
    };
    const own = await opened('Own.html');
    await expect.poll(() => own.evaluate('heard')).toBe('the room');
    const theirs = await opened(sent);
    await expect.poll(() => theirs.evaluate('heard')).toBe('NotAllowedError');

    // What a page loads in its own place comes from no server that could forbid it anything.
    const next = `'<scr' + 'ipt>' + ${JSON.stringify(hears)} + '</scr' + 'ipt>'`;
    const leaving = `location = URL.createObjectURL(new Blob([${next}], { type: 'text/html' }))`;
    write('Private copies/From Ben/Leaving.html', html('Leaving', `<script>${leaving}</script>`));
    await opened('Private copies/From Ben/Leaving.html');
    // Searched anew at each poll, since the frame takes on its blob address only after the script
    // has run. Until then the result is undefined and the poll goes on.
    const inItsPlace = () => page.frames().find((frame) => frame.url().startsWith('blob:'));
    await expect.poll(() => inItsPlace()?.evaluate('heard')).toBe('NotAllowedError');
    await opened(sent);

    // Changes to the preview through the command menu. The recorder works there by its button,
    // though the script of the same page was refused, and the app's notice must come and go with
    // the recording.
    await page.keyboard.press('Alt+/');
    await page.getByTestId('menu-search').getByRole('combobox').fill('preview');
    await page.keyboard.press('Enter');
    const reader = page.frameLocator('iframe[src*="mode=preview"]');
    await reader.getByRole('button', { name: 'Record' }).click();
    await page.getByText('This page is recording you').waitFor();
    await page.waitForTimeout(500);
    await reader.getByRole('button', { name: 'Stop' }).click();
    await page.getByText('This page is recording you').waitFor({ state: 'detached' });
    await reader.getByText('Only you can hear this').waitFor();
    await reader.getByRole('button', { name: 'Play' }).click();
  });

  test('what is dragged out of a page moves nothing in the drive', async () => {
    write('Papers/Secret.html', html('Secret', ''));
    write('Sent/Letter.html', html('Letter', ''));
    await page.goto(new URL(`/app/${slug}/?view=files&at=Sent`, page.url()).href);
    // The folders above it may come a moment later.
    await page.getByRole('treeitem', { name: 'Papers', exact: true }).waitFor();
    const folder = page.getByRole('treeitem', { name: 'Sent', exact: true });
    // Notes what a drop has brought. Without this, a drop that missed the page would look the same
    // as one that moved nothing. It is added after the page has loaded, as loading would remove
    // it.
    await page.evaluate(() =>
      document.addEventListener('drop', (drop) =>
        Object.assign(window, { dropped: drop.dataTransfer?.getData('text/plain') }),
      ),
    );
    const path = `${slug}/Papers/Secret.html`;
    // As a page's script may fill it. The driver carries no drag out of a frame.
    const types = ['application/x-lumivex-path', 'application/x-lumivex-paths', 'text/plain'];
    const data = { items: types.map((mimeType) => ({ mimeType, data: path })), dragOperationsMask: 16 };
    const cdp = await page.context().newCDPSession(page);
    // Measures the row anew each time, after scrolling, because its place may have changed since
    // the last try.
    const drop = async () => {
      // Other lists may take its room.
      await folder.scrollIntoViewIfNeeded();
      const { x, y } = (await folder.boundingBox())!;
      for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
        await cdp.send('Input.dispatchDragEvent', { type, x: x + 30, y: y + 8, data });
    };
    // The rows may still be on their way to their places.
    const landed = async () => {
      await drop();
      return page.evaluate('window.dropped');
    };
    // Drops again and again until one has arrived with the path, and then leaves a second for a
    // move to happen.
    await expect.poll(landed).toBe(path);
    await page.waitForTimeout(1000);
    expect(existsSync(fileOf('Papers/Secret.html'))).toBe(true);
    // The same as a drag of the app's own.
    await page.evaluate((dragged) => localStorage.setItem('lx_dragged', JSON.stringify([dragged])), path);
    // With the path in localStorage the same events do move the file. So what kept it in place
    // before was the missing note and not a wrong target.
    const isThere = async () => {
      await drop();
      await page.waitForTimeout(500);
      return existsSync(fileOf('Papers/Secret.html'));
    };
    await expect.poll(isThere).toBe(false);
  });
});
