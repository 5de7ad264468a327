// How long a person waits for the built program in a real browser: for its first screen, and for a page to type in.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { startSampleService } from '../e2e/sample-service.ts';
import { SETTLED, settle } from '../e2e/settled-person.ts';
import { FULL_BROWSER } from './test-browser.ts';

const PAGE = 'harbour/Spring%20fair/Plan/index.html';

export const measures = [
  { name: 'script time from navigation to the first screen, against the whole wait, ms', run: toFirstScreen },
  { name: 'from navigation to a page to type in, cold, against the bare page, ms', run: () => toTyping(0) },
  { name: 'the same, warm', run: () => toTyping(2) },
  { name: 'the same in a browser that keeps what it has compiled, as people’s do', run: toTypingAgain },
];

function toFirstScreen() {
  return inWindow(async (page, origin) => {
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Performance.enable');
    const reference = await timeUntil(page, `${origin}/app/harbour/?view=files`, '[data-drive-row]');
    const { metrics } = await devTools.send('Performance.getMetrics');
    const seconds = metrics.find(({ name }) => name === 'ScriptDuration')!.value;
    return { ours: seconds * 1000, reference, aim: { under: 150 } };
  });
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
  while (performance.now() - began < 30_000) {
    const found = page
      .frames()
      .map((frame) => frame.evaluate((s) => !!document.querySelector(s), selector).catch(() => false));
    if ((await Promise.all(found)).includes(true)) return performance.now() - began;
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  throw new Error(`${selector} never showed at ${address}`);
}
