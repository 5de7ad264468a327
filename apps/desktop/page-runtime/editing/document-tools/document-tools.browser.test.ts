/*
 * Runs the document tools on small pages written as HTML, in which "^" marks the caret, and
 * compares the markup, the undo stack and the messages to the shell with what is expected. Most
 * steps go through toolbar commands, as the shell would send them; others call a tool directly or
 * change the page by hand. What follows a change of the page by itself is polled for, since it
 * comes later than the change. Several tests undo what they did, to show that a command is one
 * step.
 */
import { expect, test } from 'vitest';
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { readOptions, setOptions } from './choice-chips.ts';
import { spokenText } from './dictation.ts';
import { pageLayoutKey } from './page-layout-key.ts';

/**
 * A string goes out as it is and anything else as JSON, so a list of sources that is already text
 * is not quoted twice.
 */
function run(command: CommandName, value?: unknown): void {
  if (value === undefined) applyToolbarAction({ command });
  else applyToolbarAction({ command, value: typeof value === 'string' ? value : JSON.stringify(value) });
}

const withoutCaret = (html: string) => html.replaceAll('^', '');

/**
 * The latest message counts. There is none before the first report, so a poll has to allow for
 * undefined.
 */
const told = (page: WrittenPage) =>
  page.posted.findLast(({ channel }) => channel === 'doc:ui')?.payload as DocUiMessage;

// Each row is the words said, the text before them, the result and perhaps a language. The last
// row has a malformed language tag, which must fall back to the plain capital and not throw.
test.each([
  ['hello. how', 'One.', ' Hello. How'],
  ['hello', '', 'Hello'],
  [', and', 'one', ', and'],
  ['two', 'one ', 'two'],
  ['(two', 'one', ' (two'],
  ['今日は', '明日。', '今日は', 'ja'],
  ['izmir', '', 'İzmir', 'tr'],
  ['izmir', '', 'Izmir', 'no language'],
])('%j said behind %j is written %j', (text, before, written, lang = 'en') => {
  expect(spokenText(text, before, lang)).toBe(written);
});

test('what is said is typed, with its breaks; without a caret at the end', () => {
  const page = openPage('<h1>one^</h1><p>two</p>');
  const pieces = [{ text: 'hello.' }, { paragraph: true }, { text: 'new' }, { line: true }, { text: 'line' }];
  run('docDictate', pieces);
  // "hello." goes on in a sentence and stays small, "new" begins a block and gets a capital, and
  // "line" gets neither capital nor space, as a line break ends no sentence.
  expect(page.shown()).toBe('<h1>one hello.</h1><p>New<br>line^</p><p>two</p>');
  run(
    'docDictate',
    Array.from({ length: 45 }, (_, i) => ({ text: `${i}` })),
  );
  // Of 45 pieces, 0 to 44, the first 40 are typed, so 39 is the last. The "two" behind it is the
  // next paragraph.
  expect(page.tab.textContent).toMatch(/ 39two$/);
});

test('what is said in front of a word stays apart from it', () => {
  const page = openPage('<p>a ^tent</p>');
  run('docDictate', [{ text: 'big' }]);
  // The caret was left in front of the space typed after "big", so the comma joins "big" and no
  // second space comes before "tent".
  run('docDictate', [{ text: ', warm' }]);
  expect(page.shown()).toBe('<p>a big, warm^ tent</p>');
  // The space in front of "tent" is deleted before the paragraph is split, or the new line would
  // begin with it.
  run('docDictate', [{ text: 'one' }, { paragraph: true }]);
  expect(page.shown()).toBe('<p>a big, warm one</p><p>^tent</p>');
});

test('what is said without a caret does not go into the footer', () => {
  const page = openPage('<p>one</p><footer data-lx-doc-footer=""><p>F</p></footer>');
  // With no range left, the text goes to the last line of the tab that is not beside the text. The
  // footer's paragraph comes later in the markup and must be skipped.
  getSelection()!.removeAllRanges();
  run('docDictate', [{ text: 'two' }]);
  expect(page.shown()).toBe('<p>one two^</p><footer data-lx-doc-footer=""><p>F</p></footer>');
});

test('the options of a chip change in one step, and the choice stays if it can', () => {
  const start =
    '<p>It is <span data-lx-options="Open|Done" data-lx-value="Done" data-lx-tone="1">Done</span>^</p>';
  const page = openPage(start);
  const chip = page.tab.querySelector('span')!;
  // Empty lines are dropped and spaces trimmed. A "|" becomes "/", because "|" separates the
  // options in the attribute.
  expect(readOptions('a\n\n b | c ')).toEqual(['a', 'b / c']);
  // Fifteen lines give twelve options: the rest is cut off.
  expect(readOptions(Array.from({ length: 15 }, (_, i) => i).join('\n')).length).toBe(12);
  // The tone is the place of the choice in the list: "Done" moves from 1 to 2 when an option is
  // put before it.
  setOptions(chip, ['New', 'Old', 'Done']);
  expect([chip.textContent, chip.dataset.lxTone, chip.dataset.lxOptions]).toEqual([
    'Done',
    '2',
    'New|Old|Done',
  ]);
  // "Done" is no longer offered, so the first option is chosen, with tone 0.
  setOptions(chip, ['New', 'Old']);
  expect([chip.textContent, chip.dataset.lxTone]).toEqual(['New', '0']);
  expect(undoManager.undoStack.length).toBe(2);
  performUndo();
  performUndo();
  expect(page.shown().replace('^', '')).toBe(start.replace('^', ''));
});

test('an option that gets another name stays chosen', () => {
  const page = openPage('<p><span data-lx-options="Open|Dnoe" data-lx-value="Dnoe">Dnoe</span>^</p>');
  // No option is called "Dnoe" any more, but the new list has "Done" in the same place, and the
  // chip takes that instead of falling back to "Open".
  setOptions(page.tab.querySelector('span')!, ['Open', 'Done']);
  expect(page.tab.textContent).toBe('Done');
});

test('a press on a chip offers its words', async () => {
  const page = openPage('<p><span data-lx-options="Open|Done" data-lx-value="Open">Open</span></p>');
  page.tab.querySelector('span')!.click();
  // The card is looked up in the document and not in the tab, as it is an overlay and no part of
  // the text.
  const card = document.querySelector<HTMLElement>('[data-veskarune-overlay="chip-card"]')!;
  expect([...card.querySelectorAll('button')].map((button) => button.textContent)).toEqual([
    'Open',
    'Done',
    'Edit options',
  ]);
  card.querySelectorAll('button')[1]!.click();
  expect(page.tab.querySelector('span')!.dataset.lxValue).toBe('Done');
});

test('a watermark stands on every page of a paged document, and is gone with an undo', async () => {
  // Two gaps part the text into stretches of 300, 200 and 79 pixels, and two marks are expected.
  // The heights matter to that count, so a change of them may change the result.
  const gap = '<div data-lxp-page-gap style="height: 20px"></div>';
  const page = openPage(
    `<p style="height: 300px">one</p>${gap}<p style="height: 200px">two</p>${gap}<p style="height: 79px; margin: 0">three</p>`,
  );
  page.tab.style.cssText = 'position: relative; padding: 0';
  const root = page.tab.parentElement!;
  root.setAttribute('data-lx-doc-mode', 'paged');
  const marks = () => [...page.tab.querySelectorAll('.lx-doc-watermark')].map((mark) => mark.textContent);
  run('docWatermark', 'Draft');
  await expect.poll(marks).toEqual(['Draft', 'Draft']);
  performUndo();
  await expect.poll(marks).toEqual([]);
  // The undo must also clear what was set on the root element of the page, not just the marks.
  expect(document.documentElement.hasAttribute('data-lx-editor-watermarks')).toBe(false);
});

test('a tab is laid out again when a block has another height, not for other words', () => {
  const page = openPage('<p>one</p><p hidden>two</p><hr data-lx-break="page">');
  // The hidden paragraph has no height and no display, so it adds nothing to the key.
  const key = () => pageLayoutKey(page.tab, isOverlayElement, 'data-lxp-split');
  const before = key();
  page.tab.firstElementChild!.textContent = 'two';
  expect(key()).toBe(before);
  // A second line makes the block higher, and the height is part of the key.
  page.tab.firstElementChild!.append(document.createElement('br'), 'three');
  expect(key()).not.toBe(before);
  // Columns are balanced by the layout itself, so there is no key to compare and the answer is
  // null.
  page.tab.firstElementChild!.setAttribute('data-lxp-split', '');
  expect(key()).toBeNull();
});

test('page numbers change what differs, and stand where they are asked to', () => {
  const page = openPage('<p>one</p><footer data-lx-doc-footer>1</footer>');
  page.tab.setAttribute('data-lx-page-number-format', 'roman');
  run('docPageNumbers', { numbering: 'restart', format: 'decimal', firstPage: false, align: 'right' });
  const settings = () => page.tab.getAttributeNames().filter((name) => /page-number|first-page/.test(name));
  // Decimal is the default and is stored as no attribute, so the roman format disappears instead
  // of being overwritten.
  expect(settings()).toEqual(['data-lx-page-numbering', 'data-lx-first-page-different']);
  expect(page.tab.querySelector('footer')!.style.textAlign).toBe('right');
  expect(undoManager.undoStack.length).toBe(1);
  // These settings are in place already, and a command that changes nothing must not add an undo
  // step.
  run('docPageNumbers', { numbering: 'restart', align: 'right' });
  expect(undoManager.undoStack.length).toBe(1);
  run('docPageNumbers', { align: 'left' });
  // Left is the default too: the whole style attribute goes, not just the value in it.
  expect(page.tab.querySelector('footer')!.hasAttribute('style')).toBe(false);
  performUndo();
  performUndo();
  expect(settings()).toEqual(['data-lx-page-number-format']);
});

test('another style of citing is one step, with the words that it changes', () => {
  const start = '<p>one^ <span data-lx-cite="s1" data-lx-cite-at="4">(Ann, 4)</span></p>';
  const page = openPage(start);
  // The place "4" is a single page, so sepOne is used: "[1" + ", p. " + "4" + "]".
  const forms = { s1: { pre: '[1', sepOne: ', p. ', sepMany: ', pp. ', post: ']' } };
  // Without "was", the whole text of the citation counts as the old words and is replaced.
  run('docSetCitations', { sources: '[{"id":"s1"}]', style: 'ieee', forms });
  expect(page.tab.textContent).toBe('one [1, p. 4]');
  performUndo();
  expect(page.shown().replace('^', '')).toBe(start.replace('^', ''));
  expect(page.tab.parentElement!.hasAttribute('data-lx-cite-style')).toBe(false);
  // The attributes on the root and the words in the text went back together, so one undo empties
  // the stack.
  expect(undoManager.undoStack).toEqual([]);
});

test('another style of citing leaves the words that somebody has written in a citation', () => {
  const cite = (words: string) => `<span data-lx-cite="s1">${words}</span>`;
  const page = openPage(`<p>^x ${cite('(Ann) shows <b>that</b>')}</p><p>${cite('Ann herself')}</p>`);
  const form = (pre: string, post: string) => ({ s1: { pre, sepOne: '', sepMany: '', post } });
  // The old form gives "(Ann)", which is found at the start of the first citation, and only those
  // five characters are replaced. The second does not contain it and is left alone.
  run('docSetCitations', {
    sources: '[{"id":"s1"}]',
    style: 'mla',
    forms: form('[1', ']'),
    was: form('(Ann', ')'),
  });
  expect(withoutCaret(page.shown())).toBe(
    `<p>x ${cite('[1] shows <b>that</b>')}</p><p>${cite('Ann herself')}</p>`,
  );
});

test('a source that a colleague has added meanwhile stays when the list is written', async () => {
  const page = openPage('<p>one^</p>');
  const root = page.tab.parentElement!;
  const source = (id: string) => ({ id, title: id });
  const listed = () =>
    JSON.parse(root.getAttribute('data-lx-cite-sources')!).map(({ id }: { id: string }) => id);
  const form = { pre: '(', sepOne: '', sepMany: '', post: ')' };
  root.setAttribute('data-lx-cite-sources', JSON.stringify(['a', 'b', 'theirs'].map(source)));
  // The shell has to hear of a change that no command made, or its panel would go on with an old
  // list.
  await expect.poll(() => told(page)?.citations?.sources).toContain('theirs');
  // Tells which sources the person's list was read with. "b" is among them but no longer chosen,
  // so it was removed on purpose; "theirs" is not, so it is kept and put last.
  const was = { a: form, b: form };
  run('docSetCitations', { sources: JSON.stringify([source('a'), source('mine')]), style: 'apa', was });
  expect(listed()).toEqual(['a', 'mine', 'theirs']);
});

// "none" is no JSON and "{}" is no list. Both count as an empty list and must not stop the
// command.
test.each(['none', '{}'])('a first source is kept in a page that came with %j for a list', (list) => {
  const root = openPage('<p>one^</p>').tab.parentElement!;
  root.setAttribute('data-lx-cite-sources', list);
  const sources = '[{"id":"s1","title":"Salt"}]';
  run('docSetCitations', { sources, style: 'apa', was: {} });
  expect(root.getAttribute('data-lx-cite-sources')).toBe(sources);
});

/** Without what each line of a bibliography remembers of itself. */
const listed = (page: WrittenPage) => withoutCaret(page.shown()).replace(/ data-lx-bib-put-in="\w+"/g, '');
const list = (...lines: string[]) =>
  `<section data-lx-bibliography=""><h2>Sources</h2>${lines.join('')}</section>`;
/**
 * The entry attribute sets a work apart from a plain line that somebody has written.
 */
const work = (name: string, id = 's1') => `<p data-lx-bib-entry="${id}">${name}</p>`;

test('a new bibliography keeps the lines that somebody has written below its works', () => {
  const page = openPage(`<p>^one</p>${list(work('Ann'), '<p>All read in May.</p>')}`);
  // The new block brings only Ben. The plain line below the works is carried over from the old
  // one.
  run('insertGeneratedBlock', list(work('Ben')));
  expect(listed(page)).toBe(`<p>one</p>${list(work('Ben'), '<p>All read in May.</p>')}`);
  performUndo();
  expect(listed(page)).toBe(`<p>one</p>${list(work('Ann'), '<p>All read in May.</p>')}`);
});

test('a new bibliography leaves the works as they are that somebody has changed by hand', () => {
  const page = openPage('<p>one^</p>');
  // Put in by the command, so that each line remembers how it read then. Markup written straight
  // into the page has no such memory.
  run('insertGeneratedBlock', list(work('Ann, <em>Salt</em>'), work('Ben', 's2')));
  const [ann] = page.tab.querySelectorAll('[data-lx-bib-entry]');
  ann!.append(' (2nd ed.)');
  page.tab.querySelector('h2')!.textContent = 'Read';
  // Ann's line differs from what was put in and stays, without the new "1999". Ben's is untouched
  // and is brought up to date, Cid is added, and the heading keeps its new name.
  run(
    'insertGeneratedBlock',
    list(work('Ann, <em>Salt</em>. 1999'), work('Ben. 2001', 's2'), work('Cid', 's3')),
  );
  const all = list(work('Ann, <em>Salt</em> (2nd ed.)'), work('Ben. 2001', 's2'), work('Cid', 's3'));
  expect(listed(page)).toContain(`<p>one</p>${all.replace('Sources', 'Read')}`);
});

test('in a bibliography from long ago, what reads otherwise than it was put in stays, if any of it reads so', () => {
  const old = list(work('Ann, <em>Salt</em> (2nd ed.)'), work('Ben', 's2'));
  const page = openPage(`<p>one^</p>${old}`);
  // These lines carry no memory, so lists as they may have been put in are handed over first. Ben
  // reads as in one of them, which shows that the bibliography came from such a list; Ann's line
  // matches none and counts as changed by hand.
  run('docListedWorks', [
    list(work('ann'), work('Ben', 's2')),
    list(work('Ann, <em>Salt</em>'), work('BEN', 's2')),
  ]);
  expect(page.posted.filter(({ channel }) => channel === 'operation')).toHaveLength(3);
  run('insertGeneratedBlock', list(work('Ann. Salt'), work('Ben. 2001', 's2')));
  expect(listed(page)).toContain(list(work('Ann, <em>Salt</em> (2nd ed.)'), work('Ben. 2001', 's2')));

  // Here no line reads as in the list, so nothing tells changes by hand from an older wording, and
  // all of it is replaced.
  const other = openPage(`<p>one^</p>${old}`);
  run('docListedWorks', [list(work('Cid'), work('Dan', 's2'))]);
  run('insertGeneratedBlock', list(work('Cid'), work('Dan', 's2')));
  expect(listed(other)).toContain(list(work('Cid'), work('Dan', 's2')));
});

test('a work that somebody has cut in two with Enter loses neither half with a new bibliography', () => {
  const page = openPage('<p>one^</p>');
  run('insertGeneratedBlock', list(work('Ann. Salt'), work('Ben', 's2')));
  const ann = page.tab.querySelector('[data-lx-bib-entry]')!;
  // The shallow copy has the same attributes, so both halves claim to be the same work with the
  // same memory, as after Enter.
  const half = ann.cloneNode() as Element;
  ann.after(half);
  ann.textContent = 'Ann.';
  half.textContent = 'Salt';
  run('insertGeneratedBlock', list(work('Ann. Salt'), work('Ben', 's2')));
  // The first half keeps the place of the work, and the second goes below the works.
  expect(listed(page)).toContain(list(work('Ann.'), work('Ben', 's2'), work('Salt')));
});

test('a new bibliography takes the place of the one that is there', () => {
  const start = `<p>one</p>${list('<p>Ann</p>')}<p>two</p>`;
  const page = openPage(start.replace('one', 'one^'));
  // The caret is in "one", yet the block lands where the old one stood. Neither has entries, so
  // the plain line "Ann" is replaced and not kept as a note.
  run('insertGeneratedBlock', list('<p>Ben</p>'));
  expect(page.shown()).toContain('<p>one^</p>');
  expect(listed(page)).toBe(start.replace('Ann', 'Ben'));
  performUndo();
  expect(listed(page)).toBe(start);
});

test('a task that is ticked off is done in the list, too', async () => {
  const page = openPage('<ul data-lx-list="check"><li data-lx-task="t1">Write^</li></ul>');
  run('docTasks');
  // Set on the page directly, without a command, so the news can only come from watching the
  // attributes.
  page.tab.querySelector('li')!.setAttribute('data-lx-checked', '');
  await expect.poll(() => told(page).tasks?.[0]?.done).toBe(true);
});

test('the shell hears of tasks and citations', () => {
  // The nested task has an empty id and must neither be listed nor add its "no" to the text of the
  // outer one. The name in the chip becomes the assignee and stays out of the text as well.
  const page = openPage(
    `<ul data-lx-list="check"><li data-lx-task="t1" data-lx-assignee="u1" data-lx-due="2026-05-04" data-lx-checked>Write
      <b>it</b><span data-lx-task-chip data-lx-chip="person"> Ann </span><ul><li data-lx-task="">no</li></ul></li></ul>
     <p>As said <span data-lx-cite="s2">(2)</span><span data-lx-cite="s1">(1)</span><span data-lx-cite="s2">(2)</span></p>`,
  );
  page.tab.setAttribute('data-lx-doc-tab-title', ' Plan ');
  run('docTasks');
  expect(told(page).tasks).toEqual([
    {
      id: 't1',
      text: 'Write it',
      assigneeId: 'u1',
      assignee: 'Ann',
      due: '2026-05-04',
      done: true,
      tab: 'Plan',
    },
  ]);
  const sources = '[{"id":"s1","title":"One"}]';
  run('docSetCitations', { sources, style: 'apa' });
  // Each source is named once, in the order in which the text first cites it: s2, s1, s2 gives s2,
  // s1.
  const citations = { sources, style: 'apa', cited: ['s2', 's1'], bibliography: false };
  // The message has no key for the panel, so setting citations does not open it.
  expect(told(page)).toEqual({ citations });
  run('docCitations', 'open');
  expect(told(page)).toEqual({ open: 'citations', citations });
});
