/*
 * Lays out, edits and saves paged documents in a real browser. A test opens its markup with
 * `openPaged` or `openPage`, changes it by keys or through the DOM, and waits for frames, timers
 * or a polled state. Many then compare the pages that followed the change with pages laid out from
 * nothing, through `shape` and `expectAsLaidOutAnew`. Others check that the whole tab was not
 * measured, or that what is saved knows nothing of the pages. Styles and commands are installed
 * once for the whole run, and random edits come from a seeded generator, so that a failing story
 * can be played again.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { page as testWindow, userEvent } from 'vitest/browser';
import { COL_SPLIT_ATTR, PAGE_GAP_ATTR } from '#shared/documents/document-markup.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { beginFrame } from '../../core/frame/test-mode.ts';
import { installUndoHistory, performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { caretRect } from '../../editing/caret/caret-clearance.ts';
import { paste } from '../../editing/clipboard/test-clipboard.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { openPage } from '../../editing/written-page.ts';
import css from '../../page-styles/doc/doc-widget.css?raw';
import { installColumnCommands } from '../columns/column-commands.ts';
import { scheduleTocRefresh } from '../references/contents.ts';
import { keepingSelection } from './column-split.ts';
import { NEAR_PAGES } from './far-pages.ts';
import { asView } from './follow-writing.ts';
import { installPageCommands } from './page-commands.ts';
import { installPagination, paginateDocument, schedulePagination } from './paginate.ts';
import { docPageOffset } from './running-heads.ts';
import { clearPagination, isLaidOutForNow, repeatHeadsOf } from './tab-layout.ts';

const WORDS = 'The quick brown fox jumps over the lazy dog and runs on through the long grass. ';

beforeAll(() => {
  const styles = new CSSStyleSheet();
  styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
  document.adoptedStyleSheets.push(styles);
  installUndoHistory();
  installPagination();
  installPageCommands();
  installColumnCommands();
});

/** A report of about five pages, with all that pages can end in. */
function report(): string {
  // The length goes from two to eight repeats, so that page ends fall in different places: behind
  // a heading, between blocks and inside a text.
  const text = (i: number) => `<h2>Part ${i}</h2>\n<p>${i} ${WORDS.repeat(2 + (i % 7))}</p>\n`;
  const rows = Array.from({ length: 24 }, (_, i) => `<tr><td>${i}</td><td>${WORDS}</td></tr>`).join('');
  const list = Array.from({ length: 20 }, (_, i) => `<li>${i} ${WORDS.repeat(i % 4)}</li>`).join('');
  const texts = Array.from({ length: 14 }, (_, i) => text(i)).join('');
  return `<h1>Report</h1>\n${texts}<table><thead><tr><th>No</th><th>What</th></tr></thead><tbody>${rows}</tbody></table><ol>${list}</ol><p>${WORDS.repeat(30)}</p>`;
}

/** Each is higher than a page. */
const HIGH = `<ul><li>Point ${WORDS}<ul>${Array.from({ length: 60 }, (_, i) => `<li>${i} ${WORDS}</li>`).join('')}</ul></li></ul>
<section><h2>Boxed</h2>${Array.from({ length: 30 }, (_, i) => `<p>${i} ${WORDS.repeat(3)}</p>`).join('')}</section>`;

function openPaged(html: string) {
  const page = openPage(html);
  page.tab.parentElement!.setAttribute('data-lx-doc-mode', 'paged');
  // Laid out at once, not in a coming frame, so a test has its pages as soon as this returns.
  paginateDocument();
  return page;
}

/** With which text each page begins, and how far down. */
function shape(tab: HTMLElement): string[] {
  // Places are taken from the top of the tab, so scrolling doesn't change them.
  const top = tab.getBoundingClientRect().top;
  const gaps = [...tab.querySelectorAll<HTMLElement>(`[${PAGE_GAP_ATTR}]`)];
  const ends = gaps.map((gap) => {
    // Between rows the gap sits in a cell of a drawn row, and what comes next is the sibling of
    // that row, not of the gap.
    const next = (gap.closest('tr') ?? gap).nextElementSibling;
    // Places are rounded to steps of four pixels, which lets small differences in measuring pass:
    // 398 and 401 both give 100.
    return `${gap.getAttribute(PAGE_GAP_ATTR)} ${next?.localName} ${next?.textContent?.slice(0, 12)} at ${Math.round((gap.getBoundingClientRect().bottom - top) / 4)}`;
  });
  // The height of the tab comes last, in the same steps. It tells of a change behind the last page
  // end, and it is why the list is one longer than the number of gaps.
  return [...ends, `${tab.offsetHeight >> 2}`];
}

function expectAsLaidOutAnew(tab: HTMLElement, story?: string): void {
  // Written down first, as the next line takes the followed pages away. Afterwards the tab keeps
  // the new layout, so a test with many steps goes on from pages that were just laid out from
  // nothing.
  const followed = shape(tab);
  asView(() => clearPagination(tab));
  paginateDocument();
  expect(followed, story).toEqual(shape(tab));
}

/** It is called when the whole tab is measured, and not only what is near an edit. */
function watchMeasuring(tab: HTMLElement) {
  const measured = vi.fn();
  // `withoutMarks` sets this attribute on the tab and takes it off again within one call. The
  // observer is told of both changes although nothing is left to see, but not before the running
  // code has ended, so a test waits for a frame before it asks.
  new MutationObserver(measured).observe(tab, { attributeFilter: ['data-lxp-measured'] });
  return measured;
}

/**
 * The second callback is asked for inside the first, so it runs one frame later. Whatever was
 * waiting for the next frame when this was called has run by then.
 */
const nextFrames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

const EDITS = [
  'x',
  ' and on',
  '{Enter}',
  '{Enter}{Enter}',
  '{Backspace}',
  '{Delete}{Delete}',
  '{Control>}z{/Control}',
];

/** Presses some keys at the beginning or the end of a line. */
async function editSomewhere(
  tab: HTMLElement,
  random: (below: number) => number,
  edits = EDITS,
): Promise<string> {
  // Lines that the runtime drew are left out, such as the cells of a repeated table head. Where
  // the same seed plays on a paged and on a plain document, counting them would have the same
  // number pick different lines.
  const lines = [...tab.querySelectorAll('p, li, td, h2')].filter((el) => !isOverlayElement(el));
  const line = lines[random(lines.length)]!;
  getSelection()!.selectAllChildren(line);
  // Two times of three the caret goes to the end of the line. The numbers are drawn in a fixed
  // order, line, side and keys, on which the replay of a seed depends.
  if (random(3)) getSelection()!.collapseToEnd();
  else getSelection()!.collapseToStart();
  const keys = edits[random(edits.length)]!;
  // Put together before the keys are pressed, since they may change the line or join it with
  // another.
  const story = `${line.localName} ${line.textContent!.slice(0, 8)}: ${keys}`;
  await userEvent.keyboard(keys);
  await nextFrames();
  return story;
}

function generator(seed: number): (below: number) => number {
  let state = seed * 7919;
  return (below) => {
    // The product stays far below 2^53, so the remainder is exact and the same seed gives the same
    // row of numbers on every machine. Seed 1 starts from 7919, and its first state is 382258049,
    // of which `random(10)` gives 9. A seed of 0 would stay at 0 for good, so the tests begin at
    // 1.
    state = (state * 48271) % 2147483647;
    return state % below;
  };
}

/** Texts can't all be cut in the same way: some have a box before them, or flow around a picture. */
const REPORTS: Record<number, string> = {
  1: report(),
  2: report().replaceAll('<ol>', '<ol data-lx-list="check">'),
  3: report().replace('<h2>Part 4', '<div style="float: right; width: 200px; height: 150px"></div><h2>Part 4'),
  4: report().replace('<table>', `${HIGH}<table>`),
};

test.each([1, 2, 3, 4])('pages follow every edit as if they were laid out anew (seed %d)', async (seed) => {
  const { tab } = openPaged(REPORTS[seed]!);
  const random = generator(seed);
  const log: string[] = [];
  for (let step = 0; step < 25; step++) {
    log.push(await editSomewhere(tab, random));
    // Checked after each step and not once at the end, so the log stops at the very edit that led
    // to a difference.
    expectAsLaidOutAnew(tab, log.join(' | '));
  }
});

test('the caret goes from one page into the empty first cell of the next', async () => {
  const cells = '<tr><td><br></td><td><br></td></tr><tr><td>x</td><td>y</td></tr>';
  // The paragraph is as high as the text of a page, so the table has to begin the next one.
  const { tab } = openPaged(`<p style="height: 9in">^one</p><table><tbody>${cells}</tbody></table>`);
  getSelection()!.collapse(tab.querySelector('p')!.firstChild, 3);
  await userEvent.keyboard('{ArrowRight}');
  await nextFrames();
  // A page end between rows brings a cell of its own, which may stand before the first written
  // one. The selector passes over cells inside drawn elements.
  expect(getSelection()!.anchorNode).toBe(tab.querySelector('td:not([data-veskarune-overlay] td)'));
});

test('back from a page that follows a picture, the caret stands behind it', async () => {
  const { tab } = openPaged('<p style="height: 9in"><img alt="" width="20" height="20"></p><p>^two</p>');
  const end = tab.querySelector(`[${PAGE_GAP_ATTR}]`)!;
  await userEvent.keyboard('{Shift}');
  // The caret is put right before the first drawn mark that has the gap's index, a place between
  // blocks where nothing is written. It is expected to move into the paragraph above, to offset 1,
  // which is behind its single child, the picture.
  getSelection()!.collapse(tab, [...tab.childNodes].indexOf(end));
  await nextFrames();
  const { anchorNode, anchorOffset } = getSelection()!;
  expect([anchorNode, anchorOffset]).toEqual([tab.querySelector('p'), 1]);
});

test('the head of a table stands above its rows on every page, as it is written now', async () => {
  const rows = Array.from({ length: 60 }, (_, i) => `<tr><td>${i}</td></tr>`).join('');
  const { tab } = openPaged(`<table><thead><tr><th>No</th></tr></thead><tbody>${rows}</tbody></table>`);
  // A page that has just opened is laid out once more, which is no work of the letter.
  await nextFrames();
  const beginnings = () =>
    [...tab.querySelectorAll(`[${PAGE_GAP_ATTR}]`)].map((gap) => gap.closest('tr')!.nextElementSibling!);
  // Kept to compare the first page end after the letter: a changed head must be copied anew
  // without moving the gap by a pixel.
  const pageOfRows = tab.querySelector<HTMLElement>(`[${PAGE_GAP_ATTR}]`)!.getBoundingClientRect();
  expect(beginnings().map((row) => row.textContent)).toEqual(['No', 'No']);
  getSelection()!.selectAllChildren(tab.querySelector('th')!);
  getSelection()!.collapseToEnd();
  const measured = watchMeasuring(tab);
  await userEvent.keyboard('s');
  await expect.poll(() => beginnings().map((row) => row.textContent)).toEqual(['Nos', 'Nos']);
  // A letter moves no page.
  expect(measured).not.toHaveBeenCalled();
  expect(tab.querySelector(`[${PAGE_GAP_ATTR}]`)!.getBoundingClientRect()).toEqual(pageOfRows);
  // The two copies are gone from the cleaned markup, and the one head that was written remains.
  expect(stripTransientEditorChrome(tab.innerHTML).match(/Nos/g)).toHaveLength(1);
  tab.insertAdjacentHTML('beforeend', '<style>th { color: rgb(1, 2, 3) !important }</style>');
  tab.parentElement!.setAttribute('data-lx-doc-theme', 'sand');
  schedulePagination();
  await nextFrames();
  // This reads the style attribute of the copies and not their computed colour. So it holds only
  // when the copies were made again with the new look written into them, though the text of the
  // head is unchanged.
  const heads = beginnings().map((row) => row.querySelector('th')!.style.color);
  expect(heads).toEqual(['rgb(1, 2, 3)', 'rgb(1, 2, 3)']);
});

test('rows that go right after a word in the head of their table stop nothing', () => {
  const rows = '<tr><td>1</td></tr>'.repeat(60);
  const { tab } = openPaged(`<table><thead><tr><th>No</th></tr></thead><tbody>${rows}</tbody></table>`);
  // The selector also matches the rows that were drawn between the written ones, so the page ends
  // and the copies of the head go with them. The next call comes in the same task, before any
  // observer could be told of it.
  for (const row of tab.querySelectorAll('tbody tr')) row.remove();
  expect(() => repeatHeadsOf(tab)).not.toThrow();
});

test('the first row of a table stands on the page of the second', () => {
  const rows = '<tr><th>No</th></tr><tr><td>1</td></tr><tr><td>2</td></tr>';
  const { tab } = openPaged(`<p>x</p><table><tbody>${rows}</tbody></table>`);
  const [first, head] = [tab.querySelector('p')!, tab.querySelector('tr')!];
  // What the page has left below the first row. The text of a page is 9 inches high, at 96 pixels
  // each: if paragraph and row take 60 together, 804 are left.
  const room = 9 * 96 - (head.getBoundingClientRect().bottom - first.getBoundingClientRect().top);
  // The paragraph grows by all but 10 pixels of that, so the first row still fits and the second
  // doesn't. An end between the two would leave the head alone at the foot of the page.
  first.style.height = `${first.offsetHeight + room - 10}px`;
  asView(() => clearPagination(tab));
  paginateDocument();
  expect(shape(tab)[0]).toMatch(/ (?:table|tbody|tr) No/);
});

/** A text of many pages, and its lines from the one with which the fourth page begins. */
function longReport() {
  const text = Array.from({ length: 400 }, (_, i) => `<p>${i} ${WORDS.repeat(1 + ((i * 7) % 6))}</p>`);
  const { tab } = openPaged(text.join('\n'));
  // The third gap ends the third page, so what follows it stands on the fourth.
  const gap = tab.querySelectorAll(`[${PAGE_GAP_ATTR}]`)[2]!;
  const lines = [...tab.querySelectorAll('p')];
  // The position is a set of bits, of which one says that the line comes behind the gap. The first
  // such line counts as 0 for `writeAt`: -2 is the second line above it, and 2 is the third on the
  // fourth page.
  const first = lines.findIndex((line) => gap.compareDocumentPosition(line) & Node.DOCUMENT_POSITION_FOLLOWING);
  const writeAt = (line: number) => {
    const written = lines[first + line]!;
    written.scrollIntoView({ block: 'center' });
    getSelection()!.selectAllChildren(written);
    getSelection()!.collapseToEnd();
  };
  return { tab, writeAt };
}

test('in a long document, the pages far below an edit follow in the next pause', async () => {
  const { tab, writeAt } = longReport();
  const before = shape(tab);
  writeAt(-2);
  // Taken as the first pages are laid out: on a busy machine the pause comes before the next picture.
  let soon: string[] = [];
  // The first change that brings a new gap is the moment when the near pages are laid out. The
  // observer leaves at once, so later work doesn't overwrite what was noted.
  const laidOut = new MutationObserver((changes) => {
    const isGap = (node: Node) => node instanceof Element && node.hasAttribute(PAGE_GAP_ATTR);
    if (!changes.some(({ addedNodes }) => [...addedNodes].some(isGap))) return;
    laidOut.disconnect();
    soon = shape(tab);
  });
  laidOut.observe(tab, { childList: true, subtree: true });
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => soon.length).toBeGreaterThan(0);
  // The ends far below are still in the text at this moment. They are moved later, not taken out
  // in the meantime.
  expect(soon.length).toBeGreaterThan(3 * NEAR_PAGES);
  await expect.poll(() => isLaidOutForNow(tab)).toBe(false);
  const followed = shape(tab);
  expectAsLaidOutAnew(tab);
  // The first four ends were right at once, and the pause has not moved them again.
  expect(soon.slice(0, 4)).toEqual(followed.slice(0, 4));
  // Without this the test would also pass if the edit had moved no page at all.
  expect(followed).not.toEqual(before);
});

test('there, also the end of the written page follows only when it is seen, or in the next pause', async () => {
  const { tab, writeAt } = longReport();
  // The places are cut off, so that an end counts as unmoved while the same text follows it, even
  // if the new lines have pushed it down.
  const begins = () => shape(tab).map((page) => page.replace(/ at .*/, ''));
  const before = begins();
  writeAt(2);
  // Animation frames stay real, so the layout after a key runs as usual. What is put off by a
  // timer waits until the test moves the clock, and the two can be told apart.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    await userEvent.keyboard('{Enter}{Enter}{Enter}');
    await nextFrames();
    // Three new lines stand on the fourth page, yet each end still has the same text behind it.
    // The last entry is the height of the tab and is left out.
    expect(begins().slice(0, -1)).toEqual(before.slice(0, -1));
    scrollBy(0, 600);
    await nextFrames();
    const seen = shape(tab);
    // Index 3 is the end of the written page. Scrolling brought it into view, and that alone has
    // it follow, as no timer has run yet.
    expect(begins()[3]).not.toBe(before[3]);
    vi.advanceTimersByTime(3000);
    expect(shape(tab)[3]).toBe(seen[3]);
    expectAsLaidOutAnew(tab);
  } finally {
    // Also after a failure, or the waits of the tests that come next would stand still.
    vi.useRealTimers();
  }
});

test.each([
  ['write', (line: Element) => line.append(WORDS.repeat(9))],
  ['delete', (line: Element) => line.remove()],
])('there, the pages are right when others %s something while they follow', async (_what, change) => {
  const { tab, writeAt } = longReport();
  writeAt(-2);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    await userEvent.keyboard('{Enter}');
    await nextFrames();
    // The ninth gap from the end is far below the written line, where the pages have not followed
    // yet. Going on past the drawn elements leads to the first written line behind it.
    let line = [...tab.querySelectorAll(`:scope > [${PAGE_GAP_ATTR}]`)].at(-9)!;
    while (isOverlayElement(line)) line = line.nextElementSibling!;
    change(line);
    // Gives way to the observers of the text, which are told of the change before this goes on.
    // The clock is moved only after that.
    await Promise.resolve();
    vi.advanceTimersByTime(3000);
    await nextFrames();
    // A second pause, for work that the change or the frame before has put off once more.
    vi.advanceTimersByTime(3000);
    expectAsLaidOutAnew(tab);
  } finally {
    vi.useRealTimers();
  }
});

test.each(['x', WORDS.repeat(3)])(
  'there, what others write (%s) has only their lines measured',
  async (words) => {
    const { tab, writeAt } = longReport();
    await nextFrames();
    writeAt(-2);
    await userEvent.keyboard('{Enter}');
    await nextFrames();
    const measured = watchMeasuring(tab);
    // First far below the written line, then near the top of the document, above it. Each time the
    // edit before may still have pages waiting.
    for (const place of [300, 2]) {
      tab.querySelectorAll(':scope > p')[place]!.append(words);
      // As each of their changes does.
      schedulePagination();
      await nextFrames();
    }
    expect(measured).not.toHaveBeenCalled();
    await expect.poll(() => isLaidOutForNow(tab)).toBe(false);
    expectAsLaidOutAnew(tab);
  },
);

/** The lines and the page ends in the window. */
function seen(tab: HTMLElement): string[] {
  const shown = [...tab.querySelectorAll<HTMLElement>(`p, [${PAGE_GAP_ATTR}]`)].flatMap((el) => {
    const { top, bottom } = el.getBoundingClientRect();
    const name = el.localName === 'p' ? el.textContent.slice(0, 8) : 'end';
    // An element counts when some part of it is in the window. Lines directly inside a drawn
    // element, such as those of a running header, are left out.
    return bottom > 0 && top < innerHeight && !isOverlayElement(el.parentElement!)
      ? [`${name} at ${Math.round(top / 4)}`]
      : [];
  });
  return shown;
}

test.each([1, 2])('there, what is seen is right after every edit (seed %d)', async (seed) => {
  const { tab } = longReport();
  const random = generator(seed);
  const log: string[] = [];
  for (let round = 0; round < 4; round++) {
    // Four rounds at places far apart, with six edits close together in each. A round thus begins
    // while pages of the one before may still have to follow.
    const place = 20 + random(300);
    for (let step = 0; step < 6; step++) {
      const lines = [...tab.querySelectorAll('p')];
      const line = lines[place + random(6)]!;
      line.scrollIntoView({ block: 'nearest' });
      getSelection()!.selectAllChildren(line);
      if (random(2)) getSelection()!.collapseToEnd();
      else getSelection()!.collapseToStart();
      const keys = EDITS[random(EDITS.length)]!;
      log.push(`${line.textContent.slice(0, 8)}: ${keys}`);
      await userEvent.keyboard(keys);
      await nextFrames();
    }
    // Taken right after the last edit, without waiting for the pause. So the test compares what a
    // reader has before their eyes, and says nothing of pages further down.
    const [pages, top] = [seen(tab), scrollY];
    asView(() => clearPagination(tab));
    paginateDocument();
    // Laying everything out anew may shift the scrolling, and both lists hold places in the
    // window.
    scrollTo(0, top);
    expect(pages, log.join(' | ')).toEqual(seen(tab));
  }
});

test('Enter measures only what is near it, also when the last page has a single paragraph', async () => {
  const text = Array.from({ length: 40 }, (_, i) => `<p>${i} ${WORDS.repeat(4)}</p>`).join('');
  const { tab } = openPaged(`${text}<hr data-lx-break="page"><p>The end</p>`);
  // A page that has just opened is laid out once more, and a busy machine may take the key before that.
  await nextFrames();
  getSelection()!.selectAllChildren(tab.querySelectorAll('p')[3]!);
  getSelection()!.collapseToEnd();
  const measured = watchMeasuring(tab);
  const place = tab.querySelectorAll('p')[6]!.getBoundingClientRect().top;
  await userEvent.keyboard('{Enter}');
  await nextFrames();
  // Enter has put one paragraph in between, so what was number 6 is now number 7. It has to stand
  // lower, which shows that the edit was followed and not just left unmeasured.
  expect(tab.querySelectorAll('p')[7]!.getBoundingClientRect().top).toBeGreaterThan(place);
  expect(measured).not.toHaveBeenCalled();
});

test.each([
  ['a line more', '{Enter}', true],
  ['a word that moves the columns', ` ${'Donaudampfschifffahrt'.repeat(3)}`, false],
])('in a table of hundreds of rows, %s has the pages right', async (_, keys, isQuick) => {
  const rows = Array.from(
    { length: 450 },
    (__, i) => `<tr><td>${i}</td><td>${WORDS.repeat(i % 3)}</td><td>${WORDS}</td></tr>`,
  );
  const head = '<thead><tr><th>No</th><th>What</th><th>Why</th></tr></thead>';
  const { tab } = openPaged(`<p>one</p><table>${head}<tbody>${rows.join('')}</tbody></table><p>end</p>`);
  await nextFrames();
  // Found by its number and not by its place, since drawn rows stand among the written ones and
  // would shift an index.
  const cell = [...tab.querySelectorAll('tbody tr')].find((row) => row.firstChild!.textContent === '4')!
    .children[1]!;
  getSelection()!.selectAllChildren(cell);
  getSelection()!.collapseToEnd();
  const measured = watchMeasuring(tab);
  await userEvent.keyboard(keys);
  await nextFrames();
  // A long word without a break can widen its column and so change the height of rows anywhere in
  // the table. There a whole measurement is allowed, and only the result is checked.
  if (isQuick) expect(measured).not.toHaveBeenCalled();
  await expect.poll(() => isLaidOutForNow(tab)).toBe(false);
  expectAsLaidOutAnew(tab);
});

test('pages that have just followed the text are not laid out anew for who asks for them', async () => {
  const { tab } = openPaged(report());
  await nextFrames();
  await new Promise((resolve) => setTimeout(resolve, 50));
  const measured = watchMeasuring(tab);
  tab.querySelector('p')!.append(WORDS.repeat(9));
  // Observers of the text hear of the new words before the pages are asked for. The order matters
  // here: the request comes when the change is already known, and must not start a whole
  // measurement.
  await Promise.resolve();
  schedulePagination();
  await nextFrames();
  expect(measured).not.toHaveBeenCalled();
  expectAsLaidOutAnew(tab);
});

test('whoever changes the text and needs its pages at once has them, also after somebody has written', async () => {
  const { tab } = openPaged(report());
  tab.querySelector('p')!.append(WORDS.repeat(2));
  await nextFrames();
  await new Promise((resolve) => setTimeout(resolve, 50));
  const lines = Array.from({ length: 30 }, (_, i) => `<p>${i} entry</p>`).join('');
  tab.querySelector('h1')!.insertAdjacentHTML('afterend', lines);
  // Called in the same task as the insertion, before an observer could tell of the new lines. The
  // pages are compared with no frame in between, so they must be right when this returns.
  paginateDocument();
  expectAsLaidOutAnew(tab);
});

test('a line more leaves the ends and the feet of the pages above it alone', async () => {
  const text = Array.from({ length: 60 }, (_, i) => `<p>${i} ${WORDS.repeat(4)}</p>`).join('');
  const foot = '<footer data-lx-doc-footer><p><span data-lx-field="page">1</span></p></footer>';
  const { tab } = openPaged(text + foot);
  await nextFrames();
  const line = tab.querySelectorAll('p')[45]!;
  getSelection()!.selectAllChildren(line);
  getSelection()!.collapseToEnd();
  // Counts changes inside a gap that stands before the written line, such as a number set again in
  // its footer. A gap that is put in or taken out changes its parent instead, and isn't counted.
  const isAbove = ({ target }: MutationRecord) =>
    (target as Element).closest(`[${PAGE_GAP_ATTR}]`) !== null &&
    target.compareDocumentPosition(line) === Node.DOCUMENT_POSITION_FOLLOWING;
  const touched: MutationRecord[] = [];
  const watch = new MutationObserver((records) => touched.push(...records.filter(isAbove)));
  watch.observe(tab, { subtree: true, childList: true, attributes: true });
  const pages = shape(tab).length;
  // Enter is pressed until the document has one page more, so the ends below have surely moved.
  // The footers show just the page's own number, so nothing in those above has to change.
  while (shape(tab).length === pages) {
    await userEvent.keyboard('{Enter}');
    await nextFrames();
  }
  expect(touched).toEqual([]);
});

test.each(['plain', 'columns', 'high blocks'])('what is typed in pages can be undone (%s)', async (kind) => {
  const columns = Array.from({ length: 12 }, (_, i) => `<p>${i} ${WORDS.repeat(4)}</p>`).join('');
  const more = { plain: '', columns: `<div data-lx-doc-columns="2">${columns}</div>`, 'high blocks': HIGH };
  const { tab } = openPaged(report().replace('<table>', `${more[kind as keyof typeof more]}<table>`));
  const first = written(tab);
  const random = generator(1);
  const log: string[] = [];
  for (let step = 0; step < 25; step++) log.push(await editSomewhere(tab, random));
  stopTextEditing();
  // Goes back to the opened document however the edits were grouped into steps, Undo among the
  // keys included.
  while (undoManager.undoStack.length) performUndo();
  expect(written(tab), log.join(' | ')).toBe(first);
});

/** They go on on the next page. */
const LONG_COLUMNS = Array.from({ length: 30 }, (_, i) => `<p>${i} ${WORDS.repeat(4)}</p>`).join('');

test.each([
  ['[x]', 'behind', 'li'],
  ['##', 'behind', 'h2'],
  ['-', 'in', 'li'],
  ['>', 'in', 'blockquote'],
])('"%s" and a Space, %s parted columns, can be undone and done again', async (marker, place, made) => {
  const line = `<p>${marker}^</p>`;
  const [inside, behind] = place === 'in' ? [line, ''] : ['', line];
  const { tab } = openPaged(`<div data-lx-doc-columns="2">${LONG_COLUMNS}${inside}</div>${behind}<p>end</p>`);
  // Makes sure that the columns really go over a page end. If they fitted on one page, the test
  // would say nothing about parted ones.
  expect(tab.querySelector(`[${COL_SPLIT_ATTR}]`)).not.toBeNull();
  const first = written(tab);
  await userEvent.keyboard(' ');
  const last = written(tab);
  expect(last).toContain(`<${made}`);
  // The space was typed before.
  for (const _ of [1, 2]) performUndo();
  expect(written(tab)).toBe(first);
  for (const _ of [1, 2]) performRedo();
  expect(written(tab)).toBe(last);
});

test('a line that a letter begins above a table, behind parted columns, comes back there', async () => {
  const table = '<table><tbody><tr><td>one</td></tr></tbody></table>';
  const { tab } = openPaged(`<div data-lx-doc-columns="2">${LONG_COLUMNS}</div>${table}<p>end</p>`);
  // The index is looked up among the present children, as the parts of the columns and the page
  // ends count too. The caret then stands in the tab itself, in no block, and the letter has to
  // make its own paragraph.
  getSelection()!.collapse(tab, [...tab.childNodes].indexOf(tab.querySelector('table')!));
  await userEvent.keyboard('x');
  const last = written(tab);
  expect(last).toContain(`<p>x</p>${table}`);
  performUndo();
  performRedo();
  expect(written(tab)).toBe(last);
});

const STORY = ['x', ' and on', '{Enter}new ', '{Backspace}', '{Delete}{Delete}y', '{Shift>}{Enter}{/Shift}z'];

/** The pages are only shown: whoever writes in them saves what they would have saved without any. */
test.each([1, 2, 3, 4])('a paged document is saved as the same text without pages (seed %d)', async (seed) => {
  const more = seed % 2 ? `<div data-lx-doc-columns="2">${LONG_COLUMNS}</div>` : HIGH;
  const html = report().replace('<table>', `${more}<table>`);
  const saved: string[] = [];
  const log: string[] = [];
  // The same markup is played twice, first with pages and then without. A new generator from the
  // same seed picks the same lines and keys both times, as long as the written lines agree.
  for (const open of [openPaged, openPage]) {
    const { tab } = open(html);
    const random = generator(seed);
    // Only the run without pages is in the log at the end. Both have the same story unless they
    // went apart.
    log.length = 0;
    for (let step = 0; step < 15; step++) log.push(await editSomewhere(tab, random, STORY));
    saved.push(written(tab));
  }
  expect(saved[0], log.join(' | ')).toBe(saved[1]);
});

test('pasted paragraphs are followed to the next page', async () => {
  const { tab } = openPaged(Array.from({ length: 30 }, (_, i) => `<p>${i} ${WORDS.repeat(3)}</p>`).join(''));
  const line = tab.querySelectorAll('p')[3]!;
  getSelection()!.collapse(line.firstChild, 3);
  paste({ text: Array.from({ length: 25 }, (_, i) => `Line ${i}`).join('\n') });
  // The paste may take more than one round of layout and scrolling to settle, so this waits twice.
  await nextFrames();
  await nextFrames();
  const caret = caretRect(getSelection())!;
  expect(caret.bottom).toBeLessThan(innerHeight);
  expect(caret.top).toBeGreaterThan(0);
});

/** What is saved of a tab, without ids and the line breaks between blocks. */
function written(tab: HTMLElement): string {
  return stripTransientEditorChrome(tab.innerHTML)
    .replace(/ data-(?:lumivex-ele-id|lx-list-continues)="[^"]*"/g, '')
    .replace(/>\s+</g, '><');
}

test('the pages of a tab go on from those of the tab before it, also while that one is hidden', () => {
  const page = openPaged(`<p>${WORDS.repeat(150)}</p>`);
  const { tab } = page;
  const count = Number(tab.getAttribute('data-lxp-page-count'));
  const second = document.createElement('section');
  second.setAttribute('data-lx-doc-tab', '');
  second.innerHTML = '<p>b</p><footer data-lx-doc-footer><p><span data-lx-field="page">1</span></p></footer>';
  tab.after(second);
  tab.style.display = 'none';
  paginateDocument();
  // The second run finds the first tab hidden, when it can no longer be measured, and must still
  // know its number of pages. If it has three, the second tab's own pages go on behind 3.
  paginateDocument();
  expect([count > 1, docPageOffset(second)]).toEqual([true, count]);
  tab.parentElement!.removeAttribute('data-lx-doc-mode');
  paginateDocument();
  // Without pages the counts have to go from both tabs.
  expect(document.querySelectorAll('[data-lxp-page-count]')).toHaveLength(0);
});

test('on a phone the text runs from edge to edge, and the page numbers in it stay', async () => {
  const [width, height] = [innerWidth, innerHeight];
  const gaps = () => tab.querySelectorAll(`[${PAGE_GAP_ATTR}]`).length;
  await testWindow.viewport(390, 844);
  const seePage = '<p id="end">See page <span data-lx-field="page-of" data-lx-ref="end">5</span></p>';
  const foot = '<footer data-lx-doc-footer><p><span data-lx-field="page">1</span></p></footer>';
  const listed = (id: string, page: string) =>
    `<a href="#${id}">${id}<span data-lx-field="page-of" data-lx-ref="${id}">${page}</span></a>`;
  const contents = `<nav data-lx-toc>${listed('One', '4')}${listed('Three', '6')}</nav>`;
  const headings = ['One', 'Two', 'Three'].map((id) => `<h1 id="${id}">${id}</h1>`).join('');
  const { tab } = openPage(`${contents}${headings}${report()}<hr data-lx-break="page">${seePage}${foot}`);
  tab.parentElement!.setAttribute('data-lx-doc-mode', 'paged');
  // The tab is set up as it is on a phone before the first layout, which then leaves the text as
  // wide as the window and puts in no gap.
  tab.setAttribute('data-lxp-on-stage', '');
  beginFrame({ touch: true });
  paginateDocument();
  expect([tab.offsetWidth, gaps()]).toEqual([390, 0]);
  // With no pages there is nothing to count, so the number in the text stays as it was written.
  expect(tab.querySelector('#end')!.textContent).toBe('See page 5');
  scheduleTocRefresh(tab, 0);
  // "Two" was missing from the contents and has no known page. It gets that of the heading before
  // it, 4, while the other two keep the numbers they had.
  await vi.waitFor(() => expect(tab.querySelector('nav')!.textContent).toMatch(/^One4Two4Three6/));
  for (const seen of tab.querySelectorAll<HTMLElement>('footer, hr'))
    expect(seen.offsetHeight).toBeGreaterThan(0);

  // Turned, it has room for pages.
  await testWindow.viewport(844, 390);
  await vi.waitFor(() => expect(gaps()).toBeGreaterThan(2));
  expect(tab.offsetWidth).toBeGreaterThan(700);
  beginFrame();
  // The window belongs to the whole run, so the tests that follow need its former size back.
  await testWindow.viewport(width, height);
});

test('contents are saved with the pages on which the headings are once the contents have taken their room', async () => {
  const few = Array.from({ length: 7 }, (_, i) => `<h2>Part ${i}</h2><p>z</p>`).join('');
  const { tab, posted } = openPaged(
    `<nav data-lx-toc></nav>${few}<p style="height: 40px">x^</p><h2>Last</h2><p>y</p>`,
  );
  // With empty contents everything fits on one page. The eight entries that come in push "Last"
  // over to the second, so a number worked out before they had their room would be 1.
  expect(tab.querySelector(`[${PAGE_GAP_ATTR}]`)).toBeNull();
  scheduleTocRefresh(tab, 0);
  const saved = () =>
    posted.map(({ payload }) => String(payload?.newInnerHTML)).find((html) => html.includes('Last'));
  // Looks at what was posted for saving and not at the tab, where a later layout could have put
  // the numbers right.
  await vi.waitFor(() => expect(saved()).toMatch(/Part 0<span[^>]*>1<.*Last<span[^>]*>2</));
});

test('so they are in a long document, with the pages of headings far below', async () => {
  const text = Array.from({ length: 400 }, (_, i) => {
    const heading = i % 20 ? '' : `<h2>Part ${i}</h2>`;
    // The power is taken before the remainder: even numbers give one repeat, and 3 gives 27 % 8 +
    // 1 = 4. The pages are filled unevenly, and a wrong place shows in the numbers.
    return `${heading}<p>${i} ${WORDS.repeat(1 + (i ** 3 % 8))}</p>`;
  });
  const { tab, posted } = openPaged(`<nav data-lx-toc></nav><p>x^</p>${text.join('')}`);
  scheduleTocRefresh(tab, 0);
  const saved = () =>
    posted.map(({ payload }) => String(payload?.newInnerHTML)).find((html) => html.includes('Part 380'));
  await expect.poll(saved).toBeDefined();
  // The numbers are read from the saved markup before the tab is laid out from nothing, and then
  // compared with what the contents show after that.
  const told = Array.from(saved()!.matchAll(/<span[^>]*>(\d+)</g), ([, page]) => page);
  asView(() => clearPagination(tab));
  paginateDocument();
  const pages = [...tab.querySelectorAll('nav [data-lx-field="page-of"]')].map((field) => field.textContent);
  expect(pages).toHaveLength(20);
  expect(told).toEqual(pages);
});

test.each([
  [1, 0],
  [2, 1],
])('a caret between blocks stays there when others are joined (%d)', (offset, after) => {
  const { tab } = openPage('<div><p>a</p></div><p>b</p>');
  // Offsets in the tab count its children. With the first one gone, 1 becomes 0 and 2 becomes 1,
  // which is the same place beside the paragraph that stays.
  getSelection()!.collapse(tab, offset);
  keepingSelection(() => tab.firstElementChild!.remove());
  expect([getSelection()!.anchorNode, getSelection()!.anchorOffset]).toEqual([tab, after]);
});

test('pictures that load late move the pages behind them, and only they are measured', async () => {
  const texts = Array.from({ length: 600 }, (_, i) => {
    const figure = i % 10 ? '' : `<figure><img alt=""><figcaption>Picture ${i}</figcaption></figure>`;
    return `<p>${i} ${WORDS.repeat(3 + (i % 5))}</p>${figure}`;
  });
  const { tab } = openPaged(texts.join('\n'));
  await nextFrames();
  const measured = watchMeasuring(tab);
  const pictures = [...tab.querySelectorAll('img')];
  // The 60 pictures come in five lots of twelve, with a layout after each, as on a slow line.
  for (let at = 0; at < pictures.length; at += 12) {
    const come = pictures.slice(at, at + 12);
    come.forEach((picture, n) => {
      // Heights lie between 80 and 339 and differ from one picture to the next: the second gets 80
      // + 37 = 117.
      const size = `width="500" height="${80 + (((at + n) * 37) % 260)}"`;
      picture.src = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" ${size}/>`)}`;
    });
    // A picture has its size once it is decoded. Without waiting for that, the frames could pass
    // before anything had moved.
    await Promise.all(come.map((picture) => picture.decode()));
    await nextFrames();
  }
  await expect.poll(() => isLaidOutForNow(tab), { timeout: 10_000 }).toBe(false);
  expect(measured).not.toHaveBeenCalled();
  expectAsLaidOutAnew(tab);
});

test('in a long document, too, every page shows its header as it is written now', async () => {
  const { tab } = longReport();
  await nextFrames();
  const header = document.createElement('header');
  header.setAttribute('data-lx-doc-header', '');
  header.innerHTML = '<p>Draft</p>';
  tab.prepend(header);
  // A set, so that one entry means that the gaps all show the same text, and an old header on a
  // single page would be a second one.
  const shown = () =>
    new Set([...tab.querySelectorAll(`[${PAGE_GAP_ATTR}]`)].map((gap) => gap.textContent.trim()));
  await expect.poll(shown).toEqual(new Set(['Draft']));
  // Changes the text node itself, with no element added or removed, which is a different kind of
  // change for an observer than the new header above.
  (header.firstChild!.firstChild as Text).data = 'Final';
  await expect.poll(shown).toEqual(new Set(['Final']));
});

test('a header and a footer that are higher than the margin are seen whole on every page, and the text makes room for them', async () => {
  const { tab } = openPaged(report());
  const before = shape(tab);
  const gap = () => tab.querySelector<HTMLElement>(`[${PAGE_GAP_ATTR}]`)!;
  const [header, footer] = (['header', 'footer'] as const).map((name) => {
    const head = document.createElement(name);
    head.setAttribute(`data-lx-doc-${name}`, '');
    head.innerHTML = '<p>Quay Lab</p>';
    return head;
  });
  tab.prepend(header!);
  tab.append(footer!);
  await expect.poll(() => gap().textContent).toContain('Quay Lab');
  // A header and footer of one line fit into the margins and take nothing from the text.
  expect(shape(tab)).toEqual(before);
  header!.innerHTML = Array.from({ length: 7 }, (_, at) => `<p>Line ${at}</p>`).join('');
  // The picture has no source yet and gets one later, so the footer grows when the pages have
  // already been laid out.
  footer!.innerHTML = '<p><img alt=""></p>';
  await expect.poll(() => gap().textContent).toContain('Line 6');
  const picture = footer!.querySelector('img')!;
  picture.src = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="200" height="160"/>')}`;
  // Seven header lines of at least 17 pixels and a picture of 160 need more than 279 together.
  await expect.poll(() => gap().offsetHeight).toBeGreaterThan(7 * 17 + 160);
  await nextFrames();
  // Nothing is cut off when the content is no higher than the box that shows it. The list holds
  // the header and the footer as written, and their two copies in the first gap.
  const isWhole = (head: Element) => head.scrollHeight <= head.clientHeight;
  const heads = [header!, footer!, ...gap().querySelectorAll('[data-lxp-running]')];
  expect(heads.map(isWhole)).toEqual([true, true, true, true]);
  const first = header!.nextElementSibling!.getBoundingClientRect();
  expect(first.top).toBeGreaterThan(header!.lastElementChild!.getBoundingClientRect().bottom);
  expectAsLaidOutAnew(tab);
  // The room that was made for them belongs to the layout, so no trace of it may be saved.
  expect(stripTransientEditorChrome(tab.outerHTML)).not.toContain('-room');
  const root = tab.parentElement!;
  root.setAttribute('data-lx-doc-cover', 'sea');
  const [paper, band] = [getComputedStyle(tab), getComputedStyle(tab, '::before')];
  // The band of the cover is pulled up by a negative margin, whose sign is cut off here. It has to
  // be as large as the padding, which has grown with the header, or the band would not reach the
  // edge of the paper.
  expect(paper.paddingTop).toBe(band.marginTop.slice(1));
  root.removeAttribute('data-lx-doc-cover');
  header!.innerHTML = footer!.innerHTML = '<p>Quay Lab</p>';
  // With low heads again the room is given back, and the pages end where they did at the
  // beginning.
  await expect.poll(() => shape(tab)).toEqual(before);
});
