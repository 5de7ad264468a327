// What an open page costs that nobody touches, and what is left in memory of a day of work: 200 pages opened, and 50,000 letters
// written in the last one.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Browser, Frame, Page } from 'playwright-core';
import { type Program, startProgram } from '../e2e/program.ts';
import { startSampleService } from '../e2e/sample-service.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { ROOT } from './folders.ts';

/** What follows an opening has ended by then. */
const SETTLES_MS = 60_000;
const MINUTE_MS = 60_000;
const PAGES = 200;
const LETTERS = 50_000;
/** On a busy machine, a page can take four seconds to open, and a letter eight milliseconds. */
const PATIENCE_MS = 2_400_000;
const LINE = 'The quick brown fox jumps over the lazy dog and runs on along the river.\n';

export const measures = [
  { name: 'an open page that nobody touches, % of one core, against a bare page', run: idleOnComputer },
  { name: 'the same on the service', run: idleOnService },
  dayOfWork('in the window', 'window', 5),
  // Its text, and the way back through it.
  dayOfWork('in the page that 50,000 letters were written in', 'page', 30),
  dayOfWork('in the program', 'program', 10),
];

async function idleOnComputer() {
  const program = await startTold('');
  try {
    const page = await program.open();
    await openPage(page, pageNames(program, 1)[0]!);
    return await idleShare(page, async () => lastTold(program).seconds);
  } finally {
    await program.end();
  }
}

async function idleOnService() {
  const service = await startSampleService();
  try {
    const page = await service.open('ada', '/app/harbour/Spring%20fair/Plan/index.html');
    await writableFrame(page, 'Plan');
    // The service runs in this process.
    return await idleShare(page, async () => {
      const { user, system } = process.cpuUsage();
      return (user + system) / 1e6;
    });
  } finally {
    await service.end();
  }
}

/** Of all the browser's processes together with the one that serves the page. */
async function idleShare(page: Page, served: () => Promise<number>) {
  await page.waitForTimeout(SETTLES_MS);
  const browser = page.context().browser()!;
  const spent = async () => (await browserSeconds(browser)) + (await served());
  const ours = await shareOf(page, spent);
  await page.goto('data:text/html,<p contenteditable>A page');
  await page.locator('p').click();
  await page.waitForTimeout(5000);
  const reference = await shareOf(page, () => browserSeconds(browser));
  // The caret blinks in both.
  return { ours, reference, aim: { more: 1 } };
}

async function shareOf(page: Page, spent: () => Promise<number>): Promise<number> {
  const before = await spent();
  await page.waitForTimeout(MINUTE_MS);
  return (((await spent()) - before) * 100_000) / MINUTE_MS;
}

async function browserSeconds(browser: Browser): Promise<number> {
  const devTools = await browser.newBrowserCDPSession();
  const { processInfo } = await devTools.send('SystemInfo.getProcessInfo');
  await devTools.detach();
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

interface Memory {
  window: number;
  page: number;
  program: number;
}

let day: Promise<{ before: Memory; after: Memory }> | undefined;

function dayOfWork(where: string, of: keyof Memory, more: number) {
  return {
    name: `a day of work, memory ${where}, against its first minute, MB`,
    patienceMs: PATIENCE_MS,
    async run() {
      day ??= playDay();
      const { before, after } = await day;
      return { ours: after[of], reference: before[of], aim: { more } };
    },
  };
}

async function playDay() {
  const program = await startTold('--expose-gc');
  try {
    const names = pageNames(program, PAGES);
    const page = await program.open();
    await page.goto(new URL('/app/~local', page.url()).href);
    for (const name of names.slice(0, 5)) await openPage(page, name);
    // The code of other screens, which a window gets ready once nobody does anything, belongs to its first minute.
    await page.waitForTimeout(SETTLES_MS);
    const first = await memoryOf(program, page, names[4]!);
    for (const name of names) {
      await openPage(page, name);
      await page.keyboard.type('x ');
    }
    const frame = await writableFrame(page, names.at(-1)!);
    const { page: unwritten } = await memoryOf(program, page, names.at(-1)!);
    const text = frame.locator('[data-lx-doc-tab]');
    await text.click();
    await write(page);
    const written = (await text.textContent())!.length;
    // What begins a line isn't in it.
    if (written < LETTERS * 0.97) throw new Error(`only ${written} letters are there`);
    return { before: { ...first, page: unwritten }, after: await memoryOf(program, page, names.at(-1)!) };
  } finally {
    await program.end();
  }
}

/** Letter by letter, as fast as the page takes them. */
async function write(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  for (let letters = 0; letters < LETTERS; letters += LINE.length) {
    const keys = [...LINE].map((key) =>
      key === '\n' ? { key: 'Enter', text: '\r', windowsVirtualKeyCode: 13 } : { key, text: key },
    );
    await Promise.all(keys.map((key) => devTools.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key })));
  }
  await devTools.detach();
}

async function memoryOf(program: Program, page: Page, name: string): Promise<Memory> {
  // A frame that waits for the next page is there by then, and what was written is saved.
  await page.waitForTimeout(10_000);
  const frame = await writableFrame(page, name);
  return { window: await heapOf(page, page), page: await heapOf(page, frame), program: lastTold(program).heap };
}

async function heapOf(page: Page, of: Page | Frame): Promise<number> {
  const devTools = await page.context().newCDPSession(of);
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  await devTools.detach();
  return usedSize / 1e6;
}

function startTold(flags: string): Promise<Program> {
  const preload = `--import=${pathToFileURL(join(ROOT, 'scripts/process-uses.ts')).href}`;
  return startProgram('', { NODE_OPTIONS: `${flags} ${preload}` });
}

function lastTold(program: Program): { seconds: number; heap: number } {
  return JSON.parse(
    program
      .printed()
      .match(/(?<=\[uses\] ).*(?=\n)/g)!
      .at(-1)!,
  );
}

function pageNames(program: Program, count: number): string[] {
  mkdirSync(join(program.workspace, 'Notes'), { recursive: true });
  return Array.from({ length: count }, (_, n) => {
    writeFileSync(join(program.workspace, 'Notes', `Note ${n}.html`), blankDocumentHtml(`Note ${n}`));
    return `Note ${n}`;
  });
}

/** As from a row or a link: the window isn't loaded anew. */
async function openPage(page: Page, name: string): Promise<void> {
  await page.evaluate(
    (address) => {
      history.pushState(null, '', address);
      dispatchEvent(new PopStateEvent('popstate', { state: null }));
    },
    `/app/~local/Notes/${encodeURIComponent(name)}.html`,
  );
  await writableFrame(page, name);
}

/** A handle of an element would keep its frame in memory. */
async function writableFrame(page: Page, name: string): Promise<Frame> {
  for (let tries = 0; tries < 6000; tries++) {
    const frame = page.frames().find((one) => isEdited(one, name));
    const isThere = await frame
      ?.evaluate(() => document.querySelector('[contenteditable="true"]') !== null)
      .catch(() => false);
    if (frame && isThere) return frame;
    await page.waitForTimeout(10);
  }
  throw new Error(`${name} can't be written in`);
}

function isEdited(frame: Frame, name: string): boolean {
  const address = decodeURI(frame.url());
  return address.includes('mode=edit') && new RegExp(`/${name}[./]`).test(address);
}
