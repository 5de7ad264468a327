// What a page that somebody has sent gets out of whoever opens it: nothing, on the program's own hosts and on those of a service.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { FRAME_IPC } from '../shared/frame/frame-envelope.ts';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
let program: Program;

beforeAll(async () => {
  service = await startSampleService();
  program = await startProgram();
}, 120_000);
afterAll(async () => {
  await program?.end();
  await service?.end();
});

const html = (title: string, body: string) =>
  `<!doctype html><html><head><title>${title}</title></head><body><h1>${title}</h1>${body}</body></html>`;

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
    write(`Sent/${name}.html`, html(name, `<p>Dear Ada</p><script>${script}</script>`));
    await page.goto(new URL(`/app/${slug}/Sent/${name}.html`, page.url()).href);
    const element = await page.locator(`iframe[src*="Sent/${name}"]`).elementHandle();
    // To look into it from here would count as a press in it.
    await page.getByTestId('page-skeleton').waitFor({ state: 'detached' });
    return (await element!.contentFrame())!;
  }

  async function pressInPage(clickCount = 1): Promise<void> {
    const { x, y, width, height } = (await page.locator('iframe[src*="Sent/"]').boundingBox())!;
    await page.mouse.click(x + width / 2, y + height / 2, { clickCount });
  }

  test('a page that puts another into a frame sees that it is there, and hears nothing of what it says', async () => {
    const form = '<form><input name="pin" value="4711"><button id="send">Send</button></form>';
    write('Papers/Diary.html', html('Diary', `<p>Nobody knows this.</p>${form}`));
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
    await diary.locator('#send').click();
    await page.waitForTimeout(500);
    expect(await spy.evaluate('heard.map(({ channel }) => channel)')).toEqual([]);
  });

  test('a page that asks for the shell’s dialogs gets none by itself, and one for a press, which stays closed', async () => {
    const asks = [
      ['open-media-gallery', { mediaType: 'image', intent: 'insert' }],
      ['doc:ui', { open: 'emailCollaborators' }],
      ['doc:ui', { open: 'openFile' }],
      ['autocomplete:off'],
    ];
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
    await pressInPage(2);
    await dialogs.first().waitFor();
    await page.waitForTimeout(500);
    expect(await dialogs.count()).toBe(1);
    expect(await page.getByText('Email collaborators').count()).toBe(0);
    // For seconds after the press.
    await page.waitForTimeout(5000);
    await page.keyboard.press('Escape');
    await dialogs.waitFor({ state: 'detached' });
    await page.waitForTimeout(1500);
    expect(await dialogs.count()).toBe(0);
  });
});
