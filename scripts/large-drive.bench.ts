// A folder of 20,000 pages in the running program: the longest stretch in which the window's thread does nothing else,
// while the person opens the folder, sorts it, searches and scrolls, in the drive's list and in the tree. The time is the
// thread's own, so that a busy machine changes little. The reference is the same with 20 pages.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startProgram } from '../e2e/program.ts';

const WORDS = ['Letter', 'Report', 'Plan', 'Minutes', 'Budget', 'Trip'];
/** Whatever a step sets going has ended by then. */
const SETTLE_MS = 1500;

const LIST = { x: 800, y: 500 };
const TREE = { x: 130, y: 600 };

/** Each gives what is measured; what it does before that is not. They are played in this order. */
const STEPS: Record<string, (page: Page) => Promise<() => Promise<unknown>>> = {
  'the list opens': (page) => press(page, '[data-drive-row][aria-label="Archive"]'),
  'the list is sorted by name': (page) => press(page, '.db-columns button'),
  'the list scrolls': async (page) => () => scroll(page, LIST),
  "the bar's search is typed in": (page) => search(page, 'drive-search'),
  async 'the tree opens'(page) {
    await page.keyboard.press('Escape');
    return press(page, '.ft-twist');
  },
  async 'the tree is sorted'(page) {
    await page.getByRole('button', { name: 'Sort the tree' }).click();
    return press(page, '[data-testid="menu-tree-sort-name-desc"]');
  },
  'the tree scrolls': async (page) => () => scroll(page, TREE),
  "the tree's search is typed in": (page) => search(page, 'tree-search'),
};

let played: Promise<Record<string, number>[]> | undefined;

export const measures = Object.keys(STEPS).map((step) => ({
  name: `20,000 pages, longest task while ${step}, ms`,
  async run() {
    played ??= (async () => [await play(20_000), await play(20)])();
    const [many, few] = await played;
    return { ours: many![step]!, reference: few![step]!, aim: { under: 16 } };
  },
}));

/** The middle of three rounds for each step. */
async function play(count: number): Promise<Record<string, number>> {
  const program = await startProgram();
  try {
    const folder = join(program.workspace, 'Archive');
    mkdirSync(folder, { recursive: true });
    for (let n = 0; n < count; n++)
      writeFileSync(join(folder, `${WORDS[n % WORDS.length]} ${n}.html`), '<p>A page');
    const times: Record<string, number[]> = {};
    for (let round = 0; round < 3; round++) {
      const page = await program.open();
      // Their pictures are painted by another process.
      await page.route(/thumbnail/, (route) => route.abort());
      await page.getByRole('treeitem', { name: 'Archive' }).waitFor();
      await page.waitForTimeout(SETTLE_MS);
      for (const [name, prepare] of Object.entries(STEPS)) {
        times[name] = [...(times[name] ?? []), await longestTask(page, await prepare(page))];
      }
      await page.evaluate('localStorage.clear()');
      await page.close();
    }
    return Object.fromEntries(
      Object.entries(times).map(([name, all]) => [name, all.sort((a, b) => a - b)[1]!]),
    );
  } finally {
    await program.end();
  }
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** In microseconds. */
  tdur?: number;
  args?: { name?: string };
}

async function longestTask(page: Page, act: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline'] });
  await act();
  await page.waitForTimeout(SETTLE_MS);
  const events: TraceEvent[] = JSON.parse(String(await browser.stopTracing())).traceEvents;
  const threadOf = ({ pid, tid }: TraceEvent): string => `${pid}:${tid}`;
  const windows = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf));
  const tasks = events.filter((event) => event.name === 'RunTask' && windows.has(threadOf(event)));
  return tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur), 0) / 1000;
}

/** Finding the element is work of the measure's own: it is done beforehand. */
async function press(page: Page, selector: string): Promise<() => Promise<void>> {
  const { x, y, width, height } = (await page.locator(selector).first().boundingBox())!;
  return () => page.mouse.click(x + width / 2, y + height / 2);
}

async function search(page: Page, field: string): Promise<() => Promise<void>> {
  const enter = await press(page, `[data-testid="${field}"]`);
  return async () => {
    await enter();
    await page.keyboard.type('report 12', { delay: 80 });
  };
}

async function scroll(page: Page, { x, y }: { x: number; y: number }): Promise<void> {
  await page.mouse.move(x, y);
  for (let turn = 0; turn < 40; turn++) await page.mouse.wheel(0, 240);
}
