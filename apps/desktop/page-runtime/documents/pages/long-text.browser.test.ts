import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installUndoHistory } from '../../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { openPage } from '../../editing/written-page.ts';
import css from '../../page-styles/doc/doc-widget.css?raw';
import { asView } from './follow-writing.ts';
import { keepAwake, restAfterCuts } from './long-text.ts';
import { installPagination, paginateDocument } from './paginate.ts';
import { clearPagination, isLaidOutForNow } from './tab-layout.ts';

const WORDS = 'The quick brown fox jumps over the lazy dog and runs on through the long grass. ';

beforeAll(() => {
  const styles = new CSSStyleSheet();
  styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
  document.adoptedStyleSheets.push(styles);
  installUndoHistory();
  installPagination();
});

function openLong(mode: string, picture = ''): HTMLElement {
  const text = Array.from({ length: 400 }, (_, i) => `<p>${i} ${WORDS.repeat(1 + ((i * 7) % 6))}</p>`);
  text[18] = text[18]!.replace('18', `18${picture}`);
  const { tab } = openPage(text.join('\n'));
  tab.parentElement!.setAttribute('data-lx-doc-mode', mode);
  paginateDocument();
  return tab;
}

/** The browser reads a text that rests only near the window. */
const rests = (tab: HTMLElement) => !tab.querySelector('p:last-of-type')!.matches(LAID_OUT);
const LAID_OUT = '[data-lxp-awake] > *, :not([data-lxp-long]) > *';

const heights = (tab: HTMLElement) => [...tab.children].map((el) => (el as HTMLElement).offsetHeight);

const nextFrames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

test.each(['pageless', 'paged'])('a long text that rests has its true heights (%s)', async (mode) => {
  const tab = openLong(mode);
  const before = heights(tab);
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  expect(getComputedStyle(tab.querySelector('p:last-of-type')!).contentVisibility).toBe('auto');
  await nextFrames();
  expect(heights(tab)).toEqual(before);
  expect(stripTransientEditorChrome(tab.outerHTML)).not.toContain('data-lxp');
});

test('a long text in pages comes to rest also while somebody writes on without a pause', async () => {
  const tab = openLong('paged');
  const write = () => tab.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
  const writing = setInterval(write, 50);
  onTestFinished(() => clearInterval(writing));
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
});

test.each(['pageless', 'paged'])(
  'words come whole into an empty line that is out of sight (%s)',
  async (mode) => {
    const tab = openLong(mode);
    const line = document.createElement('p');
    line.append(document.createElement('br'));
    tab.children[300]!.after(line);
    await vi.waitFor(() => expect(rests(tab)).toBe(true));
    getSelection()!.collapse(line, 0);
    await nextFrames();
    scrollTo(0, 0);
    await nextFrames();
    await userEvent.keyboard('Storm');
    expect(line.textContent).toBe('Storm');
  },
);

test('justified paragraphs rest, too, and have their true heights when they are set otherwise', async () => {
  const tab = openLong('pageless');
  const lines = [...tab.querySelectorAll('p')].slice(-4);
  const styles = [
    'text-align: justify',
    'margin-left: 36pt; text-indent: -18pt',
    'position: relative',
    'line-height: 10pt',
  ];
  for (const [at, line] of lines.entries()) line.setAttribute('style', styles[at]!);
  const seen = () => lines.map((line) => getComputedStyle(line).contentVisibility);
  // What hangs out of its paragraph would be cut off.
  const asWanted = [true, 'auto', 'visible', 'visible', 'visible'];
  await vi.waitFor(() => expect([rests(tab), ...seen()]).toEqual(asWanted));
  lines[0]!.style.lineHeight = '3';
  await nextFrames();
  const height = lines[0]!.offsetHeight;
  await vi.waitFor(() => expect(seen()[0]).toBe('auto'));
  await nextFrames();
  expect(lines[0]!.offsetHeight).toBe(height);
  tab.setAttribute('data-lxp-awake', '');
  expect(lines[0]!.offsetHeight).toBe(height);
});

test('a text that gets narrower while it rests has its true heights again', async () => {
  const tab = openLong('pageless');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  tab.style.width = '400px';
  await vi.waitFor(() => expect(rests(tab)).toBe(false));
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  await nextFrames();
  const resting = heights(tab);
  tab.setAttribute('data-lxp-awake', '');
  expect(resting).toEqual(heights(tab));
});

test('a text that is selected from end to end rests once it no longer is', async () => {
  const tab = openLong('pageless');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  getSelection()!.collapse(tab.firstChild!.firstChild, 0);
  await userEvent.keyboard('{Control>}{Shift>}{End}{/Shift}{/Control}');
  expect(getSelection()!.toString().length).toBeGreaterThan(10_000);
  // Its heights are learnt anew.
  tab.style.width = '400px';
  await vi.waitFor(() => expect(rests(tab)).toBe(false));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(rests(tab)).toBe(false);
  getSelection()!.collapseToStart();
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
});

test('what was done to all of a long text is undone and done again with all of it selected', async () => {
  const tab = openLong('pageless');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  getSelection()!.collapse(tab.firstChild!.firstChild, 0);
  await userEvent.keyboard('{Control>}a{/Control}');
  const all = getSelection()!.toString();
  expect(all.length).toBeGreaterThan(20_000);
  for (const [key, count] of [
    ['b', 400],
    ['z', 0],
    ['y', 400],
  ] as const) {
    await userEvent.keyboard(`{Control>}${key}{/Control}`);
    expect([tab.querySelectorAll('strong').length, getSelection()!.toString() === all], key).toEqual([
      count,
      true,
    ]);
  }
});

test.each(['pageless', 'paged'])('keys that jump lead through a %s text that rests', async (mode) => {
  const tab = openLong(mode);
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  const blocks = [...tab.querySelectorAll(':scope > p')];
  const line = () => blocks.findIndex((block) => block.contains(getSelection()!.focusNode));
  const awake = () => tab.querySelectorAll('[data-lxp-awake]').length;
  const before = awake();
  blocks[2]!.scrollIntoView();
  getSelection()!.collapse(blocks[2]!.firstChild, 1);
  const jump = async (keys: string) => {
    await userEvent.keyboard(keys);
    const there = line();
    await nextFrames();
    await nextFrames();
    const { top, bottom } = blocks[there]!.getBoundingClientRect();
    expect([top < innerHeight, bottom > 0], keys).toEqual([true, true]);
    return there;
  };
  expect(await jump('{Control>}{End}{/Control}')).toBe(399);
  expect(await jump('{PageUp}')).toBeLessThan(399);
  expect(await jump('{Control>}{Home}{/Control}')).toBe(0);
  const next = await jump('{PageDown}');
  expect(next).toBeGreaterThan(1);
  // From out of sight, too.
  scrollTo(0, document.documentElement.scrollHeight / 2);
  await nextFrames();
  expect(await jump('{PageDown}')).toBeGreaterThan(next);
  expect(rests(tab)).toBe(true);
  await vi.waitFor(() => expect(awake()).toBeLessThan(before + 10));
});

const COMING: [name: string, come: (line: HTMLElement) => unknown][] = [
  ['a picture', (line) => line.before(made('<figure data-lx-flow="wrap-left"></figure>'))],
  ['text around a picture', (line) => line.previousElementSibling!.setAttribute('data-lx-flow', 'wrap-right')],
];

function made(html: string): Element {
  const holder = document.createElement('template');
  holder.innerHTML = html;
  return holder.content.firstElementChild!;
}

test.each(['pageless', 'paged'])('a %s text no longer rests once it flows around things', async (mode) => {
  for (const [name, come] of COMING) {
    const tab = openLong(mode);
    const line = tab.querySelectorAll('p')[9]!;
    await vi.waitFor(() => expect(rests(tab)).toBe(true));
    come(line);
    await nextFrames();
    expect(getComputedStyle(line).contentVisibility, name).toBe('visible');
    await new Promise((resolve) => setTimeout(resolve, 1500));
    expect(getComputedStyle(line).contentVisibility, name).toBe('visible');
  }
});

const PICTURE = '<span data-lx-flow="wrap-right" style="width: 200px; height: 700px"></span>';

test.each(['pageless', 'paged'])(
  'in a %s text with a picture that it flows around, all but what may stand beside it rests',
  async (mode) => {
    const tab = openLong(mode, PICTURE);
    const before = heights(tab);
    await vi.waitFor(() => expect(rests(tab)).toBe(true));
    await nextFrames();
    expect(heights(tab)).toEqual(before);
    const seen = () =>
      [...tab.querySelectorAll(':scope > p')].map((line) => getComputedStyle(line).contentVisibility);
    expect([3, 18, 30, 100].map((at) => seen()[at])).toEqual(['auto', 'visible', 'visible', 'auto']);
    // The next ones come up beside it.
    for (const line of [...tab.querySelectorAll(':scope > p')].slice(19, 90)) line.remove();
    await vi.waitFor(() => expect(seen()[19]).toBe('visible'));
  },
);

test.each(['pageless', 'paged'])('in a %s text with footnotes, all but their paragraphs rest', async (mode) => {
  const tab = openLong(mode);
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  const [line, next] = [...tab.querySelectorAll('p')].slice(9);
  line!.append(made('<sup data-lx-fn="f1"></sup>'));
  await nextFrames();
  const { contain, contentVisibility } = getComputedStyle(line!);
  // Otherwise each note would be the first.
  expect([contain, contentVisibility]).toEqual(['none', 'visible']);
  expect(getComputedStyle(next!).contentVisibility).toBe('auto');
});

test('a paragraph that gets a style counts by itself as before: the browser would count through the whole text for each', async () => {
  const tab = openLong('pageless');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  const line = tab.querySelector('p')!;
  line.style.textAlign = 'center';
  expect(getComputedStyle(line).contain).toBe('style');
  line.style.counterIncrement = 'step';
  expect(getComputedStyle(line).contain).toBe('none');
});

test('what comes back into a text that was emptied is laid out whole', async () => {
  const tab = openLong('paged');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  const text = [...tab.childNodes];
  tab.replaceChildren(...lines(1));
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await nextFrames();
  tab.replaceChildren(...text);
  expect(getComputedStyle(tab.querySelectorAll('p')[300]!).contentVisibility).toBe('visible');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
});

test('a paragraph that is whole again while others go to rest has its true height then', async () => {
  const tab = openLong('paged');
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  const whole = [...tab.querySelectorAll<HTMLElement>(':scope > p:not([data-lxp-cut])')].slice(-150);
  const [second, third, ...others] = whole;
  const height = second!.offsetHeight;
  document.adoptedStyleSheets.at(-1)!.insertRule('.cut { height: 900px }');
  keepAwake(second!);
  keepAwake(third!);
  second!.classList.add('cut');
  await vi.waitFor(() => expect(rests(tab)).toBe(false));
  await vi.waitFor(() => expect(rests(tab)).toBe(true));
  restAfterCuts(others.splice(70));
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await nextFrames();
  await new Promise((resolve) => setTimeout(resolve));
  second!.removeAttribute('data-lxp-awake');
  second!.removeAttribute('class');
  third!.classList.add('cut');
  restAfterCuts([second!, ...others]);
  await vi.waitFor(() => expect(second!.hasAttribute('data-lxp-awake')).toBe(false));
  await nextFrames();
  // Another one would have all pages laid out anew.
  expect([rests(tab), second!.offsetHeight]).toEqual([true, height]);
});

/** Letters have the browser lay out their paragraph alone. */
const KEYS =
  'writ|ing |on a|nd o|n, u|ntil| a l|ine |is f|ull |and |the |next| one| beg|ins |with| a w|ord |{Backspace>9}|' +
  '{Backspace>9}|{Backspace>9}|a|b|{Shift>}{Enter}{/Shift}|c|d|{Enter}|e|f|g|{Control>}b{/Control}|h|i|j|' +
  '{Home}{Backspace}|k|l|{Control>}z{/Control}|m|n|{ArrowDown}|o|p|q';

test.each(['pageless', 'paged'])(
  'while somebody writes, each picture has the paragraph as high as its text (%s)',
  async (mode) => {
    const tab = openLong(mode);
    await vi.waitFor(() => expect(rests(tab)).toBe(true));
    const line = tab.querySelectorAll('p')[20]!;
    line.scrollIntoView({ block: 'center' });
    getSelection()!.selectAllChildren(line);
    getSelection()!.collapseToEnd();
    let times = 0;
    for (const keys of KEYS.split('|')) {
      await userEvent.keyboard(keys);
      await nextFrames();
      const held = [...tab.querySelectorAll<HTMLElement>(HELD)];
      const shown = held.map((el) => el.offsetHeight);
      tab.setAttribute('data-lxp-awake', '');
      expect(shown, keys).toEqual(held.map((el) => el.offsetHeight));
      tab.removeAttribute('data-lxp-awake');
      if (held.length && !times++) expect(stripTransientEditorChrome(tab.innerHTML)).not.toContain('data-lxp');
    }
    expect(times).toBeGreaterThan(15);
    await vi.waitFor(() => expect(tab.querySelector(HELD)).toBeNull());
  },
);

const HELD = '[data-lxp-held]';

const EDITS: [name: string, edit: (tab: HTMLElement) => unknown][] = [
  ['Enter', () => userEvent.keyboard('{Enter}')],
  ['Enter in the next line, twice', () => userEvent.keyboard('{ArrowDown}{Enter}{Enter}one more')],
  ['a joined paragraph', () => userEvent.keyboard('{Home}{Backspace}')],
  ['a joined paragraph below', () => userEvent.keyboard('{Delete}')],
  [
    'words that somebody else writes far below',
    (tab) => tab.querySelectorAll('p')[390]!.append(WORDS.repeat(9)),
  ],
  ['paragraphs that somebody else adds', (tab) => tab.querySelectorAll('p')[300]!.after(...lines(30))],
];

function lines(count: number): HTMLElement[] {
  return Array.from({ length: count }, (_, i) => {
    const line = document.createElement('p');
    line.textContent = `New ${i} ${WORDS.repeat(i % 5)}`;
    return line;
  });
}

const AROUND_PICTURE = EDITS.slice(0, 4).map(
  ([name, edit]) => [`${name}, beside a picture`, edit, PICTURE] as const,
);

test.each([...EDITS, ...AROUND_PICTURE])(
  'pages end where they should while their text rests: %s',
  async (_, edit, picture?: string) => {
    const tab = openLong('paged', picture);
    await vi.waitFor(() => expect(rests(tab)).toBe(true));
    const line = tab.querySelectorAll('p')[20]!;
    line.scrollIntoView({ block: 'center' });
    await nextFrames();
    getSelection()!.selectAllChildren(line);
    getSelection()!.collapseToEnd();
    for (let time = 0; time < 3; time++) {
      await edit(tab);
      await nextFrames();
    }
    // The pages far below follow in a pause.
    await vi.waitFor(() => expect([isLaidOutForNow(tab), rests(tab)]).toEqual([false, true]));
    await nextFrames();
    const followed = ends(tab);
    asView(() => clearPagination(tab));
    paginateDocument();
    const anew = ends(tab);
    expect(followed.map(({ next }) => next)).toEqual(anew.map(({ next }) => next));
    // Each page end may be a third of a pixel off.
    for (const [page, { at }] of anew.entries()) expect(Math.abs(followed[page]!.at - at)).toBeLessThan(16);
  },
);

/** With which text each page begins, and how far down. */
function ends(tab: HTMLElement): { next: string | undefined; at: number }[] {
  const top = tab.getBoundingClientRect().top;
  const gaps = [...tab.querySelectorAll<HTMLElement>('[data-lxp-page-gap]')];
  return gaps.map((gap) => ({
    next: gap.nextElementSibling?.textContent?.slice(0, 8),
    at: gap.getBoundingClientRect().bottom - top,
  }));
}
