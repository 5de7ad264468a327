// What a key costs in a long document in the built program: from a key to the picture with its letter in 10,000
// paragraphs, against the same paragraphs as a plain editable page; what the bars over the page add in 300 pages; what
// Ctrl+Z takes there; and what it takes to open a book.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { documentFrame, type Program, startProgram } from '../e2e/program.ts';
import { DOC_MODE_ATTR, PAGE_GAP_ATTR } from '../shared/documents/document-markup.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { DIST } from './folders.ts';

const PARAGRAPHS = 10_000;
const KEYS = 31;
const PAGES = 300;
const BOOK_PAGES = 870;
const PICTURES = 300;
const PATIENCE_MS = 180_000;
const ROUNDS = 5;
const LETTERS = 10;
const UNDONE = 9;
const BARE = 'http://bare.localhost';
/** Only the paragraph that is written in is laid out, and of the others only those in view are drawn. */
const RESTING = `<style>
  [data-lx-doc-tab] { display: flow-root; }
  [data-lx-doc-tab] > p { content-visibility: auto; contain-intrinsic-height: auto 3lh; }
  [data-lx-doc-tab] > p:nth-of-type(${(PARAGRAPHS >> 1) + 1}) { contain: strict; height: 4lh; }
</style>`;
/** In its page, a bar costs what the browser is asked about the text at the caret. */
const TIME_QUESTIONS = `asked = 0;
  for (const name of ['queryCommandState', 'queryCommandValue']) {
    const ask = document[name];
    document[name] = (...about) => {
      const from = performance.now();
      const answer = ask.apply(document, about);
      asked += performance.now() - from;
      return answer;
    };
  }`;
/** One clock for the frames and this process. */
const NOW = '(performance.timeOrigin + performance.now())';

export const measures = [
  { name: 'a key in a document of 10,000 paragraphs, to its painted letter, ms', run: keyToPicture },
  { name: 'a letter in 300 pages with the bars, against a window without, ms of work', run: barsOverPages },
  {
    name: 'Ctrl+Z in 300 pages, to the picture without the word, against a letter there, ms',
    run: undoInPages,
  },
  { name: 'a book of 870 pages and 300 pictures opened, against a plain page, ms of work', run: openBook },
];

async function keyToPicture() {
  const program = await startProgram();
  try {
    const html = longDocument(PARAGRAPHS, 2);
    const page = await program.open();
    const frame = await openDocument(program, page, 'Long', html);
    const ours = await waitForLetters(page, frame);

    const styles = await frame.locator('link[href*="/doc/"]').evaluate((link: HTMLLinkElement) => link.href);
    await page.close();
    const plain = await program.open();
    await plain.goto(styles);
    const inPlainPage = async (text: string) => {
      await plain.setContent(text);
      await plain.locator('[data-lx-doc-tab]').evaluate((tab: HTMLElement) => {
        tab.contentEditable = 'true';
      });
      return waitForLetters(plain, plain.mainFrame());
    };
    const reference = await inPlainPage(html);
    // Less than this no page can take, however short it is.
    const least = await inPlainPage(longDocument(1, 2));
    const resting = await inBareFrame(plain, styles, html.replace('</head>', `${RESTING}</head>`));
    const note = `a plain page of one paragraph takes ${least.toFixed(1)}; a bare frame in which the browser only has to look whether each of the 10,000 is in view, ${resting.toFixed(1)}`;
    return { ours, reference, aim: { under: 16 }, note };
  } finally {
    await program.end();
  }
}

/** On an origin of its own, as documents are. */
async function inBareFrame(page: Page, styles: string, html: string): Promise<number> {
  const css = await (await page.goto(styles))!.text();
  await page.route(`${BARE}/**`, (route) =>
    route.fulfill(
      route.request().url() === `${BARE}/`
        ? { contentType: 'text/html', body: html }
        : { contentType: 'text/css', body: css },
    ),
  );
  await page.setContent(`<iframe src="${BARE}/" style="width: 1000px; height: 700px"></iframe>`);
  const frame = (await (await page.$('iframe'))!.contentFrame())!;
  await frame.locator('[data-lx-doc-tab]').evaluate((tab: HTMLElement) => {
    tab.contentEditable = 'true';
  });
  return waitForLetters(page, frame);
}

async function barsOverPages() {
  const program = await startProgram();
  try {
    const html = inPages(PAGES);
    const withBars = await program.open();
    const without = await program.open();
    await without.route('**/open-page-bars-*.js', (route) => {
      const file = join(DIST, 'app', new URL(route.request().url()).pathname);
      const script = readFileSync(file, 'utf8').replace(/\w+(?= as OpenPageBars\b)/, 'nothing');
      return route.fulfill({
        contentType: 'text/javascript',
        body: `${script}\nfunction nothing() { return null; }`,
      });
    });
    await withBars.addInitScript(TIME_QUESTIONS);
    const windows = [
      await typist(withBars, await openDocument(program, withBars, 'With', html)),
      await typist(without, await openDocument(program, without, 'Without', html)),
    ];
    const costs: number[][] = [[], []];
    for (let round = 0; round < ROUNDS; round++) {
      // In turns, so that neither has the quieter machine.
      for (const at of round % 2 ? [1, 0] : [0, 1]) costs[at]!.push(await windows[at]!());
    }
    const [ours, reference] = costs.map(quick);
    return { ours: ours!, reference: reference!, aim: { more: 1 } };
  } finally {
    await program.end();
  }
}

async function undoInPages() {
  const program = await startProgram();
  try {
    const page = await program.open();
    const frame = await openDocument(program, page, 'Book', inPages(PAGES));
    const reference = await waitForLetters(page, frame);
    const lines = frame.locator('[data-lx-doc-tab] > p');
    for (let word = 0; word < UNDONE; word++) {
      await lines.nth(PAGES * 5 + word).click({ position: { x: 40, y: 8 } });
      await page.keyboard.type('word');
      // What follows sooner belongs to the same step.
      await page.waitForTimeout(1200);
    }
    const waits = await waitsFor(page, frame, UNDONE, () => page.keyboard.press('Control+z'));
    const left = await frame.evaluate(
      () => document.querySelector('[data-lx-doc-tab]')!.textContent!.match(/word/g)?.length ?? 0,
    );
    if (left > 0) throw new Error(`${left} words are still there`);
    return { ours: median(waits), reference, aim: { under: 100 } };
  } finally {
    await program.end();
  }
}

async function openBook() {
  const program = await startProgram();
  try {
    mkdirSync(join(program.workspace, 'Notes'), { recursive: true });
    let html = inPages(BOOK_PAGES);
    for (let n = 0; n < PICTURES; n++) {
      const size = `width="640" height="${160 + ((n * 37) % 260)}"`;
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><rect ${size} fill="teal"/></svg>`;
      writeFileSync(join(program.workspace, 'Notes', `${n}.svg`), svg);
      html = html.replace(`<p>${n * 29} `, `<figure><img src="${n}.svg" alt=""></figure>\n$&`);
    }
    const page = await program.open();
    page.setDefaultTimeout(PATIENCE_MS);
    let styles = '';
    const ours = await workUntilQuiet(page, async () => {
      const frame = await openDocument(program, page, 'Book', html);
      await frame
        .locator(`[${PAGE_GAP_ATTR}]`)
        .nth(BOOK_PAGES - 2)
        .waitFor({ state: 'attached' });
      styles = await frame.locator('link[href*="/doc/"]').evaluate((link: HTMLLinkElement) => link.href);
    });
    const plain = await program.open();
    plain.setDefaultTimeout(PATIENCE_MS);
    await plain.goto(styles);
    const reference = await workUntilQuiet(plain, () =>
      plain.setContent(html, { waitUntil: 'domcontentloaded' }),
    );
    return { ours, reference, aim: { times: 12 } };
  } finally {
    await program.end();
  }
}

/** The processor time that the browser's pages take from here until they have nothing more to do. */
async function workUntilQuiet(page: Page, open: () => Promise<void>): Promise<number> {
  const devTools = await page.context().browser()!.newBrowserCDPSession();
  const worked = async () => {
    const { processInfo } = await devTools.send('SystemInfo.getProcessInfo');
    const pages = processInfo.filter(({ type }) => type === 'renderer');
    return pages.reduce((sum, { cpuTime }) => sum + cpuTime * 1000, 0);
  };
  const before = await worked();
  await open();
  let last = before;
  for (let quiet = 0; quiet < 5; ) {
    await page.waitForTimeout(1000);
    const now = await worked();
    quiet = now - last < 100 ? quiet + 1 : 0;
    last = now;
  }
  return last - before;
}

/** Answers what types a few letters in the next paragraph, and says what each costs the window and its page. */
async function typist(page: Page, frame: Frame): Promise<() => Promise<number>> {
  if ((await frame.locator(`[${PAGE_GAP_ATTR}]`).count()) < PAGES) throw new Error('the document is too short');
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const worked = async () => {
    const { metrics } = await devTools.send('Performance.getMetrics');
    const spent = metrics.filter(({ name }) => /^(Script|RecalcStyle|Layout)Duration$/.test(name));
    const asked = await frame.evaluate<number>('globalThis.asked ?? 0');
    return spent.reduce((sum, { value }) => sum + value * 1000, asked);
  };
  let next = PAGES * 5;
  return async () => {
    await page.bringToFront();
    const line = frame.locator('[data-lx-doc-tab] > p').nth(next++);
    await line.click({ position: { x: 40, y: 8 } });
    await page.waitForTimeout(400);
    const before = await worked();
    for (let letter = 0; letter < LETTERS; letter++) {
      await page.keyboard.type('x');
      // So long rests the caret before the bars look at it.
      await page.waitForTimeout(140);
    }
    const spent = (await worked()) - before;
    if (!(await line.textContent())?.includes('x'.repeat(LETTERS)))
      throw new Error('the letters are not there');
    return spent / LETTERS;
  };
}

function inPages(pages: number): string {
  return longDocument(pages * 10, 3).replace(/(?=data-lx-doc-look)/, `${DOC_MODE_ATTR}="paged" `);
}

function longDocument(paragraphs: number, sentences: number): string {
  const words = 'The quick brown fox jumps over the lazy dog and runs on through the long grass by the river. ';
  const text = Array.from({ length: paragraphs }, (_, i) => `<p>${i} ${words.repeat(sentences)}</p>`).join(
    '\n',
  );
  return blankDocumentHtml('Long').replace(/<h1.*\n.*<\/p>/, text);
}

async function openDocument(program: Program, page: Page, name: string, html: string): Promise<Frame> {
  mkdirSync(join(program.workspace, 'Notes'), { recursive: true });
  writeFileSync(join(program.workspace, 'Notes', `${name}.html`), html);
  await page.goto(`${new URL(page.url()).origin}/app/~local/Notes/${name}.html`);
  return documentFrame(page);
}

/** Types in the middle of the text. */
async function waitForLetters(page: Page, frame: Frame): Promise<number> {
  const lines = frame.locator('[data-lx-doc-tab] > p');
  const line = lines.nth((await lines.count()) >> 1);
  await line.scrollIntoViewIfNeeded();
  await line.click();
  await page.waitForTimeout(2000);
  return median(await waitsFor(page, frame, KEYS, () => page.keyboard.type('x')));
}

/** From each press to the picture of what it has changed. */
async function waitsFor(
  page: Page,
  frame: Frame,
  presses: number,
  press: () => Promise<void>,
): Promise<number[]> {
  await frame.evaluate(`shown = []; new MutationObserver(() => requestAnimationFrame(() => {
    const painted = new MessageChannel();
    painted.port1.onmessage = () => shown.push(${NOW});
    painted.port2.postMessage(0);
  })).observe(document.querySelector('[data-lx-doc-tab]'), { subtree: true, childList: true, characterData: true })`);
  const waits: number[] = [];
  for (let key = 0; key < presses; key++) {
    const before = Number(await frame.evaluate('shown.length'));
    const pressed = performance.timeOrigin + performance.now();
    await press();
    await frame.waitForFunction(`shown.length > ${before}`, undefined, { polling: 5 });
    waits.push(Number(await frame.evaluate(`shown[${before}]`)) - pressed);
    await page.waitForTimeout(60);
  }
  return waits;
}

/** What else the computer does makes the others slower. */
function quick(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 2]!;
}

function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1]!;
}
