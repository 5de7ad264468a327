// How tests play what was built for a page: in a real browser, with a mouse or a finger, and looked over by axe.
import axe from 'axe-core';
import { type Browser, type BrowserContext, chromium, type Locator, type Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { TEST_BROWSER } from '../../../../../scripts/test-browser.ts';

export interface Hands {
  press(thing: Locator): Promise<void>;
  /** Brings a thing to where another one is. */
  carry(page: Page, thing: Locator, to: Locator): Promise<void>;
}

export const MOUSE: Hands = {
  press: (thing) => thing.click(),
  async carry(page, thing, to) {
    const [from, there] = [await middleOf(thing), await middleOf(to)];
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(there.x, there.y, { steps: 8 });
    await page.mouse.up();
  },
};

export const FINGER: Hands = {
  press: (thing) => thing.tap(),
  async carry(page, thing, to) {
    const [from, there] = [await middleOf(thing), await middleOf(to)];
    const line = await page.context().newCDPSession(page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x: number, y: number) =>
      line.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] });
    await touch('touchStart', from.x, from.y);
    for (let i = 1; i <= 8; i++) {
      await touch('touchMove', from.x + ((there.x - from.x) * i) / 8, from.y + ((there.y - from.y) * i) / 8);
    }
    await touch('touchEnd', there.x, there.y);
  },
};

let browser: Browser;
export let desk: BrowserContext;
export let phone: BrowserContext;

/** For a test file: opens a browser with a desk and a phone, and closes it at the end. */
export function playInBrowser(): void {
  beforeAll(async () => {
    browser = await chromium.launch(TEST_BROWSER);
    desk = await browser.newContext({ viewport: { width: 900, height: 900 } });
    phone = await browser.newContext({
      viewport: { width: 320, height: 1200 },
      hasTouch: true,
      isMobile: true,
      reducedMotion: 'reduce',
    });
  });
  afterAll(() => browser.close());
}

export async function showPage(context: BrowserContext, html: string): Promise<Page> {
  const page = await context.newPage();
  page.on('pageerror', (error) => {
    throw error;
  });
  await page.setContent(
    '<!doctype html><html lang="en"><title>Test</title><meta name="viewport" content="width=device-width">' +
      `<body style="margin:0"><main style="padding:0 10px"><h1>Page</h1>${html}</main>`,
  );
  return page;
}

/** What axe finds on the page, by all its rules or by these. */
export async function faultsOf(page: Page, rules?: string[]): Promise<string[]> {
  await page.evaluate(`window.axe ?? (0, eval)(${JSON.stringify(axe.source)})`);
  const { violations } = (await page.evaluate(
    `axe.run(document, ${JSON.stringify(rules ? { runOnly: rules } : {})})`,
  )) as axe.AxeResults;
  return violations.map(
    ({ id, nodes }) => `${id}: ${nodes[0]!.html.slice(0, 120)} ${nodes[0]!.failureSummary}`,
  );
}

/** The pieces' colours follow the page's paper: what can't be read on light, dark and strong ones. */
export async function hardToRead(page: Page): Promise<string[]> {
  const faults: string[] = [];
  for (const paper of ['#ffffff', '#15181d', '#0b6e63', '#ffcf33']) {
    await page.locator('main').evaluate(async (main, colour) => {
      main.style.setProperty('--lx-doc-paper', colour);
      // Some colours pass into the new ones.
      const changes: { finished: Promise<unknown>; transitionProperty?: string }[] = main.getAnimations({
        subtree: true,
      });
      await Promise.allSettled(changes.map((one) => one.transitionProperty && one.finished));
    }, paper);
    for (const fault of await faultsOf(page, ['color-contrast'])) faults.push(`${paper} ${fault}`);
  }
  return faults;
}

async function middleOf(thing: Locator): Promise<{ x: number; y: number }> {
  const box = (await thing.boundingBox())!;
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}
