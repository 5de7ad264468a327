/*
 * Drives the insert menu in a browser with key presses and checks the rows it shows, the active
 * row and the HTML left in the page. Every test starts with write(), which sets the setting, opens
 * a page with the caret at "^" and installs the menu if that has not happened yet. What Vyr would
 * say comes from the autocomplete stub: it hands its callbacks to the variables answer and
 * suggest, and a test feeds them piece by piece. The variables, the spies and the one installed
 * menu are shared by all tests, so beforeEach closes what is open before it clears them.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { AiPartnerSetting } from '#shared/frame/frame-channels.ts';
import { askService } from '../../core/comments/service-access.ts';
import { setReadOnlyState } from '../../core/frame/frame-state.ts';
import { performUndo } from '../../core/history/undo-history.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import type { DocAutocompleteApi, ElementAsk } from '../asking/state.ts';
import { installInsertMenu } from './install-insert-menu.ts';

// With spy the real module stays in use and its exports are wrapped, so a test that sets no answer
// still runs the real askService.
vi.mock('../../core/comments/service-access.ts', { spy: true });

const ALONE: AiPartnerSetting = { enabled: false, ai: false, pagePath: '', locale: 'en', rows: {} };
/**
 * The keys are a kind and a source with a bar between them, and nothing behind the bar where a
 * kind has no source. "image|search" is off on purpose: the test of what can not be made here
 * takes that row.
 */
const HELPED: AiPartnerSetting = {
  enabled: true,
  ai: true,
  pagePath: '',
  locale: 'en',
  rows: { 'image|generate': 'on', 'image|search': 'off', 'chart|': 'on', 'table|': 'on', 'quiz|': 'on' },
};
/**
 * The installed menu reads this through a closure, so a new value counts from the next write() on
 * without installing anything again.
 */
let setting = ALONE;

/** What Vyr answers, as far as it has come. */
let answer: { ask: ElementAsk; send(text: string): void; end(): void } | null = null;
let suggest: ((text: string) => void) | null = null;
const asked = vi.fn();
const autocomplete: DocAutocompleteApi = {
  placeElement: () => false,
  // The promise never settles, so a suggestion stays under way and a test decides through suggest
  // when its text comes.
  forceHere: (onText) =>
    new Promise(() => {
      suggest = onText;
    }),
  askHere: async (text) => asked(text),
  // The promise ends when a test calls end(), so a test can look at the menu while an answer is
  // half there. Each send() passes the whole text so far, not just the new part.
  suggestElements: (ask, onText) =>
    new Promise((end) => {
      answer = { ask, send: onText, end };
    }),
  acceptShown: () => {},
  // prepare runs first, so that the trigger is out of the text before the words go in. The words
  // are fixed here and do not come from what suggest was given.
  acceptShownReplacing(prepare) {
    prepare();
    return document.execCommand('insertText', false, 'the quay is full');
  },
  dismiss: () => {},
  suppress: () => {},
  configure: () => {},
};
const opened = vi.fn((block: HTMLElement) => block);
const pending = { open: opened, setState() {}, start() {}, landed() {}, create: () => true };
/**
 * The menu is installed once for all tests; a second one would answer the same keys too.
 */
let isInstalled = false;

function write(inner: string, given = ALONE): WrittenPage {
  setting = given;
  const page = openPage(inner);
  if (!isInstalled)
    installInsertMenu({ autocomplete, pending, setting: () => setting, surfaceOf: () => 'doc' });
  isInstalled = true;
  return page;
}

const type = (keys: string) => userEvent.keyboard(keys);
/**
 * A menu that is on its way out can still be in the document, so one marked as leaving counts as
 * closed.
 */
const menu = () => document.querySelector('.lxk-im:not([data-lxk-leaving])');
const rows = () =>
  [...(menu()?.querySelectorAll('.lxk-im-row .lxk-im-label') ?? [])].map((el) => el.textContent);
const rowOf = (label: string) =>
  [...menu()!.querySelectorAll<HTMLElement>('[data-ai]')].find((row) => row.textContent?.startsWith(label))!;
const active = () => menu()?.querySelector('[data-active]')?.textContent;

// Escape comes first: closing a menu left by the test before may call the spies, and those calls
// must be cleared with the rest. clearAllMocks forgets calls but keeps what a spy was told to do.
beforeEach(async () => {
  await type('{Escape}');
  answer = null;
  suggest = null;
  vi.clearAllMocks();
});

// ArrowUp at the first row stays there, index 0, and ArrowDown then goes to index 1, "Heading 2".
// Typing "head" afterwards lets go of that choice, so Enter takes the first row that fits,
// "Heading 1".
test('without an AI, blocks are made by keys, and one undo takes each back', async () => {
  const page = write('<p>one^</p>');
  await type('{Enter}/');
  expect(rows()).toContain('Table');
  await type('{ArrowUp}{ArrowDown}');
  expect(active()).toBe('Heading 2');
  await type('head{Enter}');
  expect(page.shown()).toBe('<p>one</p><h1>^<br></h1>');
  performUndo();
  // Who meant the slash has it again.
  expect(page.shown()).toMatch(/^<p>one<\/p><p>\/head\^?<\/p>$/);
});

// Behind a word and a space a lone "/" opens nothing, but "/t" does, while "@" opens at once.
// Right behind a word nothing opens, even when the word stands in another element, as with
// "<b>and</b>/or". A line after a br counts as a fresh start, and code is left alone. A space or a
// second slash closes the menu again.
test.each([
  ['<p>a^</p>', '/', 0],
  ['<p>a&nbsp;^</p>', '/', 0],
  ['<p>a&nbsp;^</p>', '/t', 1],
  ['<p><b>and</b>^</p>', '/or', 0],
  ['<p>a<br>^<br></p>', '/', 1],
  ['<pre><code>a ^</code></pre>', '/ta', 0],
  ['<p>a&nbsp;^</p>', '@', 1],
  ['<p>^<br></p>', '/ ', 0],
  ['<p>^<br></p>', '//', 0],
  ['<p>write to&nbsp;^</p>', '@anna soon', 0],
])('in %s typing %j opens %i menus', async (inner, keys, count) => {
  const page = write(inner);
  await type(keys);
  expect(menu() ? 1 : 0).toBe(count);
  // The second slash is taken back, so whoever wants a plain slash ends up with one.
  if (keys === '//') expect(page.shown()).toBe('<p>/^</p>');
});

// "form" is also how "formula" begins, yet the kind that is called so wins. The whole word
// "formula" is another word for the equation block.
test.each([
  ['form', 'Form'],
  ['formula', 'Equation'],
  ['table', 'Table'],
])('Enter behind "/%s" takes what is called so: %s', async (query, first) => {
  write('<p>^<br></p>', { ...HELPED, rows: { 'form|': 'on', 'table|': 'on' } });
  await type(`/${query}`);
  await expect.poll(active).toBe(first);
});

// Escape remembers the place of the slash, so the letters that follow open nothing there. The two
// Backspaces take out the "x" and the slash; with the slash gone the place is forgotten, and a new
// one opens the menu.
test('after Escape the words stay words, until the trigger is typed anew', async () => {
  const page = write('<p>^<br></p>', HELPED);
  await type('/quiz{Escape} is a word{Enter}');
  expect(menu()).toBeNull();
  expect(page.shown()).toBe('<p>/quiz is a word</p><p>^<br></p>');
  await type('/x{Escape}{Backspace}{Backspace}/');
  expect(menu()).not.toBeNull();
});

// The menu is still open here but has no active row, so it does not take Enter and the editor
// splits the paragraph.
test('Enter behind words that name nothing ends the line', async () => {
  const page = write('<p>ask&nbsp;^</p>', HELPED);
  await type('@anna about it');
  expect(menu()).not.toBeNull();
  await type('{Enter}');
  expect(page.shown().replaceAll('&nbsp;', ' ')).toBe('<p>ask @anna about it</p><p>^<br></p>');
});

// A page comes first when its whole title is typed. With "annual pla" it is listed, but the first
// thing to make stays in front. With "quiz" the kind wins over a page titled "Quiz", so no link is
// made.
test.each([
  ['Annual plan', 'Annual plan', 'Annual plan'],
  ['annual pla', 'Annual plan', 'Drawn picture'],
  ['quiz', 'Quiz', 'Quiz'],
])(
  'what is called %j is meant before all that could be made, where the page %j is there',
  async (typed, title, first) => {
    vi.mocked(askService).mockResolvedValue({
      ok: true,
      status: 200,
      data: {
        items: [
          { path: 'w/Sea/index.html', title: 'Sea' },
          { path: 'w/Plans/x.html', title },
        ],
      },
    });
    // The page lies in "w/Here", so the link to "w/Plans/x.html" has to be written relative to it,
    // as "../Plans/x.html".
    const page = write('<p>^<br></p>', { ...HELPED, pagePath: 'w/Here/index.html' });
    await type(`/${typed}`);
    await expect.poll(rows).toContain(title);
    answer?.end();
    await expect.poll(() => active()?.startsWith(first)).toBe(true);
    await type('{Enter}');
    const links = [...page.tab.querySelectorAll('a')].map((link) => link.getAttribute('href'));
    expect(links).toEqual(typed === title ? ['../Plans/x.html'] : []);
  },
);

test('Enter waits a moment for a page that is still being looked for; whoever types on does not', async () => {
  // That moment is short, and a slow computer takes longer for the next key.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // One promise serves all three rounds, so it has to stay open until the last one.
  const found = Promise.withResolvers<Awaited<ReturnType<typeof askService>>>();
  vi.mocked(askService).mockReturnValue(found.promise);
  const begin = async () => {
    const page = write('<p>^<br></p>', { ...HELPED, pagePath: 'w/Here/index.html' });
    await type('/Annual plan');
    // This fires the timers that typing has set, up to 500 ms. The clock does not move after that,
    // so the wait that Enter starts can not run out by itself; a key or the found page has to end
    // it.
    vi.advanceTimersByTime(500);
    answer!.end();
    await expect.poll(active).toMatch(/^Drawn picture/);
    return page;
  };
  // Escape during the wait calls the whole thing off, and nothing is made.
  await begin();
  await type('{Enter}{Escape}');
  expect(opened).not.toHaveBeenCalled();

  // Any other key ends the wait at once, and the active row is taken as it stands.
  await begin();
  await type('{Enter}x');
  expect(opened).toHaveBeenCalledOnce();

  // The page is found during the wait and comes to the front, so a link is made. The one call of
  // opened is still that of the second round.
  const page = await begin();
  await type('{Enter}');
  const data = { items: [{ path: 'w/Plans/x.html', title: 'Annual plan' }] };
  found.resolve({ ok: true, status: 200, data });
  await expect.poll(() => page.tab.querySelector('a')?.textContent).toBe('Annual plan');
  expect(opened).toHaveBeenCalledOnce();
});

// The first word picks the kind, and the rest becomes the text of the pending block. One undo
// brings back the typed words and not just an empty line.
test('an element is made of what was typed behind its kind', async () => {
  const page = write('<p>^<br></p>', HELPED);
  await type('/quiz on tides{Enter}');
  const block = opened.mock.calls[0]![0];
  expect([block.dataset.lxPending, block.textContent]).toEqual(['quiz', 'on tides']);
  expect(page.shown()).toMatch(/^<figure.*<\/figure><p>\^<br><\/p>$/);
  performUndo();
  expect(page.shown().replace('^', '')).toBe('<p>/quiz on tides</p>');
});

// After two ideas the menu still shows that it is finding. The third idea counts although its
// brace is not closed yet, and its row follows in the order of the answer; rows without an idea
// come behind.
test('rows wait for what Vyr finds, and come in that order; their descriptions are used', async () => {
  // They wait for a moment only, and a slow computer takes longer for the key.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  write('<p>^<br></p>', HELPED);
  await type('/');
  expect(menu()!.querySelector('.lxk-im-finding')).not.toBeNull();
  expect(answer!.ask).toEqual({ rank: true });
  answer!.send('::: quiz Who knows the harbour?\n::: table Fares');
  expect(menu()!.querySelector('.lxk-im-finding')).not.toBeNull();
  answer!.send('::: quiz Who knows the harbour?\n::: table Fares\n::: chart Visitors {dataset="Vis');
  const made = ['Quiz', 'Filled table', 'Chart', 'Drawn picture', 'Empty drawing', 'Photo'];
  expect(rows().slice(-7)).toEqual([...made, 'More…']);
  rowOf('Quiz').click();
  expect(opened.mock.calls[0]![0].textContent).toBe('Who knows the harbour?');
});

// Two ideas of one kind with different datasets turn the row into a choice between them. Backspace
// leaves that choice without touching the text, so the slash is still there.
test('of several tables the person says which, and Backspace goes back to the menu', async () => {
  const page = write('<p>^<br></p>', HELPED);
  await type('/');
  answer!.send('::: chart Visitors {dataset="Visitors"}\n::: chart Fares {dataset="Fares"}\n::: quiz Tides');
  rowOf('Chart').click();
  expect(rows()).toEqual(['Visitors', 'Fares']);
  await type('{Backspace}');
  expect([page.tab.textContent, rows().length > 2]).toEqual(['/', true]);
  rowOf('Chart').click();
  await type('{ArrowDown}{Enter}');
  expect(opened.mock.calls[0]![0].dataset.lxPendingDataset).toBe('Fares');
});

// The row is listed although its source is off; taking it posts a message to the shell that names
// the kind and the source.
test('what can not be made here says so', async () => {
  const page = write('<p>^<br></p>', HELPED);
  await type('/photo of the quay{Enter}');
  expect(page.posted.find(({ channel }) => channel === 'element-create:unavailable')?.payload).toEqual({
    kind: 'image',
    source: 'search',
  });
});

// The suggestion comes in as the first row, but the person has moved by then, so the active row
// stays the same one. Its stars are not shown. Tab takes the suggestion even though another row is
// active.
test('Tab takes what Vyr would write, in the place of the at-sign', async () => {
  const page = write('<p>Today&nbsp;^</p>', HELPED);
  await type('@');
  await type('{ArrowDown}{ArrowDown}');
  const before = active();
  suggest!('the quay is **full**');
  expect([rows()[0], active()]).toEqual(['the quay is full', before]);
  await type('{Tab}');
  expect(page.tab.textContent!.replace(/\u00A0/g, ' ')).toBe('Today the quay is full');
  expect(menu()).toBeNull();
});

// The at-sign goes, the words are sent without it, and the keyboard is back in the page.
test('a wish goes to Vyr from the field, at the place of the trigger', async () => {
  const page = write('<p>Today&nbsp;^</p>', HELPED);
  await type('@');
  const field = menu()!.querySelector('input')!;
  field.focus();
  await type('three reasons{Enter}');
  expect(asked).toHaveBeenCalledWith('three reasons');
  expect([page.tab.textContent!.trim(), document.activeElement, menu()]).toEqual(['Today', page.tab, null]);
});

// Without a trigger the menu holds on to the exact caret, so the first typed letter closes it and
// stays in the text. Read-only is state outside the page, so it is turned off again for the tests
// that follow.
test('nothing opens where nobody may write; the door without a trigger opens it at the caret', async () => {
  const page = write('<p>one^</p>');
  aiPartner.openInsertMenu();
  expect(rows()).toContain('Table');
  await type('x');
  expect([menu(), page.tab.textContent]).toEqual([null, 'onex']);
  setReadOnlyState(true, 'offline');
  aiPartner.openInsertMenu();
  expect(menu()).toBeNull();
  setReadOnlyState(false, 'offline');
});

// With the quiz on offer the menu lists that kind and no plain blocks. In the second half the
// setting has no rows, so the wish for a quiz is passed over and the full menu opens.
test('the door opens it for one kind of element, where that can be had', async () => {
  const page = write('<p>one^</p>', HELPED);
  aiPartner.openInsertMenu('quiz');
  expect(active()).toMatch(/^Quiz/);
  expect(rows()).not.toContain('Heading 1');
  await type('{Enter}');
  expect([menu(), page.tab.textContent]).toEqual([null, 'one']);
  write('<p>one^</p>');
  aiPartner.openInsertMenu('quiz');
  expect(rows()).toContain('Heading 1');
});

// The caret is set by script, and the plus follows it a little later, hence the polling. The
// padding makes room for the plus to the left of the line.
test('the plus beside an empty line opens the menu there, and goes while it is open or somebody writes', async () => {
  const page = write('<p>one</p><p>^<br></p>');
  page.tab.style.padding = '0 60px';
  const plus = () => document.querySelector<HTMLElement>('[data-veskarune-overlay="insert-plus"]');
  getSelection()!.collapse(page.tab.firstElementChild!.firstChild, 1);
  await expect.poll(plus).toBeNull();
  getSelection()!.collapse(page.tab.lastElementChild, 0);
  await expect.poll(plus).not.toBeNull();
  const [button, line] = [plus()!.getBoundingClientRect(), page.tab.lastElementChild!.getBoundingClientRect()];
  expect(button.right).toBeLessThan(line.left);
  expect(Math.abs(button.top + button.height / 2 - line.top - line.height / 2)).toBeLessThan(1);
  // A colleague writes above it.
  page.tab.firstElementChild!.append(document.createElement('br'), 'two');
  // The new line pushes the empty paragraph down. The plus has to move along, so its distance from
  // the paragraph must stay what it was, to within a pixel.
  const away = () =>
    plus()!.getBoundingClientRect().top - page.tab.lastElementChild!.getBoundingClientRect().top;
  await expect.poll(() => Math.abs(away() - (button.top - line.top))).toBeLessThan(1);
  page.tab.firstElementChild!.textContent = 'one';
  await userEvent.click(plus()!);
  expect(rows()).toContain('Table');
  expect(plus()).toBeNull();
  await type('{Escape}');
  await expect.poll(plus).not.toBeNull();
  await type('x');
  await expect.poll(plus).toBeNull();
  expect(page.tab.textContent).toBe('onex');
});
