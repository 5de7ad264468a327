// How long a person waits for the built program in a real browser: for its first screen, and for a page to type in.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { BrowserPipe } from '../apps/desktop/platform/windows/browser-pipe.ts';
import { startSampleService } from '../e2e/sample-service.ts';
import { SETTLED, settle } from '../e2e/settled-person.ts';
import { FULL_BROWSER, TEST_BROWSER } from './test-browser.ts';
import { untilThere } from './until-there.ts';

const PAGE = 'harbour/Spring%20fair/Plan/index.html';
const DRIVE = '/app/harbour/?view=files';
const DRIVE_ROW = '[data-drive-row]';

export const measures = [
  { name: 'script time from navigation to the first screen, against the whole wait, ms', run: toFirstScreen },
  { name: 'from navigation to a page to type in, cold, against the bare page, ms', run: () => toTyping(0) },
  { name: 'the same, warm', run: () => toTyping(2) },
  { name: 'the same in a browser that keeps what it has compiled, as people’s do', run: toTypingAgain },
];

/**
 * A test tool listens to all that a page logs, asks for and throws. For each of these the browser reads whole scripts again, to say
 * where it came from: a third of the script time, which people's browsers don't spend.
 */
async function toFirstScreen() {
  const { ours, reference } = await toFirstScreenUnwatched();
  const watched = await inWindow(async (page, origin) => {
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Performance.enable');
    await timeUntil(page, `${origin}${DRIVE}`, DRIVE_ROW);
    return scriptTime(await devTools.send('Performance.getMetrics'));
  });
  return { ours, reference, aim: { under: 150 }, note: `${watched.toFixed(0)} under a test tool` };
}

/** The same in a browser that is only told where to go, and asked what is there. */
async function toFirstScreenUnwatched() {
  const service = await startSampleService();
  const profile = await mkdtemp(join(tmpdir(), 'lx-profile-'));
  const { executablePath = '', args = [] } = TEST_BROWSER;
  const browser = new BrowserPipe(executablePath, ['--no-sandbox', `--user-data-dir=${profile}`, ...args]);
  try {
    const { targetId } = await browser.send('Target.createTarget', { url: 'about:blank' });
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
    const tell = (method: string, params = {}) => browser.send(method, params, sessionId);
    const until = (expression: string) =>
      untilThere(expression, async () => {
        const { result } = await tell('Runtime.evaluate', { expression }).catch(() => ({ result: {} }));
        return result.value === true;
      });
    const source = `(${settle})(${JSON.stringify(SETTLED)})`;
    await tell('Page.addScriptToEvaluateOnNewDocument', { source });
    await tell('Page.navigate', { url: `${service.appOrigin}/sign-in/ada?next=/api/v1/version` });
    await until('location.pathname === "/api/v1/version" && document.readyState === "complete"');
    await tell('Performance.enable');
    await tell('Page.navigate', { url: service.origin + DRIVE });
    const reference = await until(`document.querySelector('${DRIVE_ROW}') !== null`);
    return { ours: scriptTime(await tell('Performance.getMetrics')), reference };
  } finally {
    await browser.send('Browser.close').catch(() => {});
    await browser.ended;
    await service.end();
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}

function scriptTime({ metrics }: { metrics: { name: string; value: number }[] }): number {
  return metrics.find(({ name }) => name === 'ScriptDuration')!.value * 1000;
}

/** The other windows here have no profile on disk: they compile everything anew each time. */
async function toTypingAgain() {
  const service = await startSampleService();
  const profile = await mkdtemp(join(tmpdir(), 'lx-profile-'));
  const context = await chromium.launchPersistentContext(profile, FULL_BROWSER);
  try {
    await context.addInitScript(settle, SETTLED);
    const page = await context.newPage();
    await page.goto(`${service.appOrigin}/sign-in/ada?next=/api/v1/version`);
    return await untilTyping(page, service.origin, 3);
  } finally {
    await context.close();
    await service.end();
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}

function toTyping(visitsBefore: number) {
  return inWindow((page, origin) => untilTyping(page, origin, visitsBefore));
}

async function untilTyping(page: Page, origin: string, visitsBefore: number) {
  const open = () => timeUntil(page, `${origin}/app/${PAGE}`, '[contenteditable="true"]');
  for (let visit = 0; visit < visitsBefore; visit++) await open();
  const ours = await open();
  const reference = await timeUntil(page, `${origin}/api/v1/preview/${PAGE}?mode=preview`, 'h1');
  return { ours, reference, aim: { under: visitsBefore > 0 ? 400 : 600 } };
}

/** A window that is signed in and has loaded nothing of the app. */
async function inWindow<T>(measure: (page: Page, origin: string) => Promise<T>): Promise<T> {
  const service = await startSampleService();
  try {
    return await measure(await service.open('ada', '/api/v1/version'), service.origin);
  } finally {
    await service.end();
  }
}

/** From asking for the address until any frame of the window holds such an element. */
async function timeUntil(page: Page, address: string, selector: string): Promise<number> {
  const began = performance.now();
  await page.goto(address, { waitUntil: 'commit' });
  await untilThere(`${selector} at ${address}`, async () => {
    const found = page
      .frames()
      .map((frame) => frame.evaluate((s) => !!document.querySelector(s), selector).catch(() => false));
    return (await Promise.all(found)).includes(true);
  });
  return performance.now() - began;
}
