// How long a person waits for the built program in a real browser: for its first screen, and for a page to type in.
import type { Page } from 'playwright-core';
import { startSampleService } from '../e2e/sample-service.ts';

const PAGE = 'harbour/Spring%20fair/Plan/index.html';

export const measures = [
  { name: 'script time from navigation to the first screen, against the whole wait, ms', run: toFirstScreen },
  { name: 'from navigation to a page to type in, cold, against the bare page, ms', run: () => toTyping(0) },
  { name: 'the same, warm', run: () => toTyping(2) },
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

function toTyping(visitsBefore: number) {
  return inWindow(async (page, origin) => {
    const open = () => timeUntil(page, `${origin}/app/${PAGE}`, '[contenteditable="true"]');
    for (let visit = 0; visit < visitsBefore; visit++) await open();
    const ours = await open();
    const reference = await timeUntil(page, `${origin}/api/v1/preview/${PAGE}?mode=preview`, 'h1');
    return { ours, reference, aim: { under: visitsBefore > 0 ? 400 : 800 } };
  });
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
