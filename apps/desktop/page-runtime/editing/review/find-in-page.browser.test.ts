/*
 * Drives the page's search and replace in a real browser, through the messages that the shell
 * would send. A test opens a page from markup, lets it hear find:highlight, find:step,
 * find:replace or find:replaceAll, and compares the marks in the page and the last posted
 * find:result with what is expected. The search keeps its state between messages, so a step or a
 * replacement acts on the query before it. An empty query ends the search and takes the marks off,
 * which is why it comes before comparisons of plain markup. A ^ in the markup stands for the
 * caret.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { FindQuery, FindResult } from '#shared/frame/find-in-page.ts';
import { highlightCommented } from '../../core/comments/comment-marks.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { paste } from '../clipboard/test-clipboard.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';

/**
 * Returns what is marked right after the query. With very many matches that is fewer than the
 * reported total, because the remaining marks follow after a pause.
 */
function find(page: WrittenPage, query: string, options: Partial<FindQuery> = {}): string[] {
  page.hear('find:highlight', { query, ...options });
  return marked(page);
}

/** The words in marks; the active one in brackets. */
function marked(page: WrittenPage): string[] {
  // The active mark is known only by its inline background colour, so another colour in the
  // painting code would take the brackets away here. A match that runs over several formats gives
  // one entry for each part, and each of them is bracketed while it is active.
  return [...page.tab.querySelectorAll<HTMLElement>('mark[data-lxp-find="true"]')].map((mark) =>
    mark.style.backgroundColor === 'rgb(251, 146, 60)' ? `[${mark.textContent}]` : mark.textContent,
  );
}

/**
 * Each query, step and replacement posts a new result, so only the latest one tells the present
 * state.
 */
function result(page: WrittenPage): FindResult | undefined {
  return page.posted.findLast(({ channel }) => channel === 'find:result')?.payload as FindResult | undefined;
}

const TEXT = '<p>A.b a.B <strong>cab</strong> a+b</p><p>ab 👩‍👧 a</p>';

// Words are taken literally unless useRegex is set, so "a.b" doesn't find "a+b". A broken pattern
// such as "a(" and the empty matches of "x*" count as nothing found. Each line is searched by
// itself, so ^ matches at the start of the second paragraph. The emoji is made of several joined
// characters: [^a-c] takes the whole first one, not half of it.
test.each<[string, Partial<FindQuery>, string[]]>([
  ['a.b', {}, ['[A.b]', 'a.B']],
  ['a.b', { caseSensitive: true }, []],
  ['a.b', { useRegex: true }, ['[A.b]', 'a.B', 'a+b']],
  ['ab', {}, ['[ab]', 'ab']],
  ['ab', { wholeWord: true }, ['[ab]']],
  ['a(', { useRegex: true }, []],
  ['x*', { useRegex: true }, []],
  ['^.b', { useRegex: true }, ['[ab]']],
  ['b [^a-c]', { useRegex: true }, ['[b 👩]']],
  ['', {}, []],
])('finds %j %j', (query, options, words) => {
  const page = openPage(TEXT);
  expect(find(page, query, options)).toEqual(words);
  expect(result(page)).toEqual({ total: words.length, active: words.length ? 0 : -1, dynamic: 0 });
});

// Typed signs also find their typographic forms, but a sign that is looked for alone finds only
// itself, and a regular expression is taken as written. Two typed spaces need at least two in the
// text. In code and sheet cells a line break is no space, so "a\nb c" has one match for a blank,
// not two. The hidden row isn't searched.
test.each<[string, string, Partial<FindQuery>, string[]]>([
  ['<p>ma maïs, Ma!</p>', 'ma', { wholeWord: true }, ['[ma]', 'Ma']],
  ['<p>über darüber</p>', 'über', { wholeWord: true }, ['[über]']],
  ['<p>in two\n  lines, in\u00A0two</p>', 'in two', {}, ['[in two]', 'in\u00A0two']],
  ['<p>a b</p><pre><code>a\nb</code></pre>', 'a b', {}, ['[a b]']],
  ['<p>a  b c</p>', '  ', {}, ['[  ]']],
  ['<p>isn’t it? “yes” 2025–2026</p>', "isn't", {}, ['[isn’t]']],
  ['<p>isn’t it? “yes” 2025–2026</p>', '"yes" 2025-2026', {}, ['[“yes” 2025–2026]']],
  ['<p>il dit «\u202Foui\u202F» 「はい」 «да»</p>', 'dit "oui" ', {}, ['[dit «\u202Foui\u202F» ]']],
  ['<p>il dit «\u202Foui\u202F» 「はい」 «да»</p>', '"はい" "да"', {}, ['[「はい」 «да»]']],
  ["<p>isn’t it’s isn't</p>", "'", {}, ["[']"]],
  ['<p>2025–2026</p>', '2025-2026', { useRegex: true }, []],
  ['<div data-lx-sheet-tab=""><table><tbody><tr><td>a\nb c</td></tr></tbody></table></div>', ' ', {}, ['[ ]']],
  ['<table><tbody><tr><td>Ann</td></tr><tr hidden><td>Ann</td></tr></tbody></table>', 'ann', {}, ['[Ann]']],
])('in %j, %j %j is found as it is read', (html, query, options, words) => {
  const page = openPage(html);
  expect(find(page, query, options).map((word) => word.replace(/\n */, ' '))).toEqual(words);
});

// Inline formats don't part a word, but a line break, a picture, a field, a cell or another block
// does. "the end" runs over a link, a blank and italics: three marks, yet one match.
test.each<[string, string, Partial<FindQuery>, string[]]>([
  ['<p><b>Hel</b>lo you</p>', 'hello', {}, ['[Hel]', '[lo]']],
  ['<p>to <a href="https://a.b">the</a> <i>end</i></p>', 'the end', {}, ['[the]', '[ ]', '[end]']],
  ['<p><b>Hel</b>lo</p>', 'hel', { wholeWord: true }, []],
  ['<p>Hel<br>lo</p><p>Hel</p><p>lo</p><p>Hel<img alt="">lo</p>', 'hello', {}, []],
  ['<p>Hel<span data-lx-field="page">7</span>lo Hel<span data-lx-field="page"></span>lo</p>', 'hello', {}, []],
  ['<p><span style="display:block">Hel</span>lo</p>', 'hel', { wholeWord: true }, ['[Hel]']],
  ['<table><tbody><tr><td>Hel</td><td>lo</td></tr></tbody></table>', 'hello', {}, []],
])('in %j, %j %j is found whatever its formats, and never over two lines', (html, query, options, words) => {
  const page = openPage(html);
  expect(find(page, query, options)).toEqual(words);
  // The total counts matches, not marks, however many parts a match has.
  expect(result(page)?.total).toBe(words.length ? 1 : 0);
});

test.each<[string, string, string]>([
  ['<p><b>Hel</b>lo one <i>hello</i></p>', 'Bye', '<p><b>Bye</b> one <i>Bye</i></p>'],
  ['<p>a Hel<b>lo</b> b</p><p><u>hello</u></p>', 'Bye', '<p>a Bye b</p><p><u>Bye</u></p>'],
  ['<p><b>hello</b> you</p><p><b>Hel</b><i>lo</i></p>', '', '<p> you</p><p><br></p>'],
])('in %j, what changes its format midway is replaced by %j as a whole, and comes back', (html, by, result) => {
  // There are two matches in each case, so one by one takes two messages and two undo steps, while
  // replacing all takes one of each. Stepping forward and back first has to end on the first match
  // again.
  for (const way of ['find:replaceAll', 'find:replace']) {
    const page = openPage(html);
    find(page, 'hello');
    page.hear('find:step', { by: 1 });
    page.hear('find:step', { by: -1 });
    page.hear(way, { replacement: by });
    if (way === 'find:replace') page.hear(way, { replacement: by });
    const shown = () => page.shown().replaceAll('^', '');
    find(page, '');
    expect(shown()).toBe(result);
    performUndo();
    if (way === 'find:replace') performUndo();
    expect(shown()).toBe(html);
  }
});

test('a match never leaves a linked value, a suggestion or a note, and a comment stays with the new words', () => {
  const page = openPage(
    '<p><span data-lx-var="v">big</span> budget</p><p><ins data-lx-suggestion="s">big</ins> budget</p><p>big<sup data-lx-fn="1">1</sup> budget</p><p>big <span data-lumivex-ele-id="said">budget</span></p>',
  );
  // The comment lies on "budget" only, the second part of the match. The new words must go into
  // that part; put in place of the first part, they would leave the commented element empty.
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  find(page, 'big budget');
  expect([result(page)?.total, marked(page)]).toEqual([1, ['[big ]', '[budget]']]);
  page.hear('find:replaceAll', { replacement: 'plan' });
  find(page, '');
  expect(page.tab.querySelector('[data-lumivex-ele-id="said"]')?.textContent).toBe('plan');
  expect(page.tab.lastElementChild?.textContent).toBe('plan');
});

test('a replaced word takes on the look of the words around it, and the next one becomes active', () => {
  const page = openPage('<p>one two <em>one</em></p><p>one</p>');
  find(page, 'one');
  // Stepping wraps around: from the first of three matches, (0 - 1 + 3) % 3 gives 2, the last one.
  page.hear('find:step', { by: -1 });
  expect(marked(page)).toEqual(['one', 'one', '[one]']);
  // The replacement is plain text: neither $& nor the tag has a meaning in it. Once the last match
  // is gone, place 2 no longer exists among the two that are left, so the first becomes active.
  page.hear('find:replace', { replacement: '$& <b>' });
  expect([marked(page), result(page)]).toEqual([['[one]', 'one'], { total: 2, active: 0, dynamic: 0 }]);
  page.hear('find:replace', { replacement: '1' });
  find(page, '');
  expect(page.shown().replaceAll('^', '')).toBe('<p>1 two <em>one</em></p><p>$&amp; &lt;b&gt;</p>');
});

test.each(['replace', 'replaceAll'] as const)('a line that %s leaves empty can be written in', async (way) => {
  const page = openPage('<p>^one</p><p>two</p>');
  find(page, 'one');
  page.hear(`find:${way}`, { replacement: '' });
  find(page, '');
  // Typing only lands in the paragraph if the emptied line was kept open and the caret is still in
  // it.
  await userEvent.keyboard('x');
  expect(page.shown()).toBe('<p>x^</p><p>two</p>');
});

test('all places are replaced in one step; computed ones stay, and nothing posted holds a mark', () => {
  const start =
    '<p>7 and 7</p><ul><li>7<ul><li>7</li></ul></li></ul><p><span data-lx-field="page">7</span></p><table><tbody><tr><td data-lx-grid-formula="=3+4">7</td></tr></tbody></table>';
  const page = openPage(start);
  find(page, '7');
  // Two in the paragraph, two in the nested list, one in the field and one in the formula cell
  // make six. The last two are computed: they are counted and marked, but left out of a
  // replacement.
  expect(result(page)).toEqual({ total: 6, active: 0, dynamic: 2 });
  page.hear('find:replaceAll', { replacement: 'x' });
  expect([marked(page), result(page)]).toEqual([['[7]', '7'], { total: 2, active: 0, dynamic: 2 }]);
  expect(undoManager.undoStack.map((step) => 'label' in step && step.label)).toEqual(['Replace all']);
  expect(page.posted.filter(({ channel }) => channel === 'operation').length).toBe(2);
  expect(JSON.stringify(page.posted)).not.toContain('lxp-find');
  performUndo();
  // Undoing searches the page again by itself, so the words that came back are marked and reported
  // without a new query.
  expect([marked(page).length, result(page)]).toEqual([6, { total: 6, active: 0, dynamic: 2 }]);
  performRedo();
  expect(result(page)).toEqual({ total: 2, active: 0, dynamic: 2 });
  performUndo();
  find(page, '');
  expect(page.shown().replaceAll('^', '')).toBe(start);
});

test('the caret stays on its letter while words around it are marked, and typing goes on there', async () => {
  const page = openPage('<p>one on^e one</p>');
  find(page, 'one');
  // Each new query unwraps the old marks and wraps others, which splits and joins the text around
  // the caret.
  find(page, 'e');
  find(page, 'one');
  await userEvent.keyboard('x');
  find(page, '');
  expect(page.shown()).toBe('<p>one onx^e one</p>');
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe('<p>one one one</p>');
});

test('whoever ends a search writes on behind the match that they look at, unless they went elsewhere since', async () => {
  const page = openPage('<p>on^e</p><p>a <b>tw</b>o b</p><p>two</p>');
  find(page, 'two');
  // The match ends outside of the bold part, so the caret has to come behind the "o", not behind
  // "tw".
  find(page, '');
  await userEvent.keyboard('x');
  expect(page.shown()).toBe('<p>one</p><p>a <b>tw</b>ox^ b</p><p>two</p>');
  find(page, 'two');
  // Arrow keys and letters count as going elsewhere. Ending the search must then leave the caret
  // where it is, and z follows y.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}y');
  find(page, '');
  await userEvent.keyboard('z');
  expect(page.shown()).toContain('yz^');
  expect(page.shown()).toContain('<p>two</p>');
});

test('of very many matches the last one can be reached at once, and all are replaced', async () => {
  const page = openPage(Array.from({ length: 300 }, (_, i) => `<p>${i}: a a</p>`).join(''));
  // About a hundred matches are marked at once, here those of the first fifty lines. Stepping back
  // marks just the last line in addition, and the poll below waits for the rest, which come in
  // portions after a pause.
  expect(find(page, 'a').length).toBeLessThan(300);
  page.hear('find:step', { by: -1 });
  expect(result(page)).toEqual({ total: 600, active: 599, dynamic: 0 });
  expect(marked(page).at(-1)).toBe('[a]');
  await expect.poll(() => marked(page).length).toBe(600);
  page.hear('find:replaceAll', { replacement: 'b' });
  expect(page.tab.lastElementChild?.textContent).toBe('299: b b');
  expect(result(page)).toEqual({ total: 0, active: -1, dynamic: 0 });
});

test('words in texts that stand side by side are all replaced, whether they are marked yet or not', () => {
  const page = openPage(Array.from({ length: 200 }, (_, i) => `<p>${i ? 'a a' : 'a'}</p>`).join(''));
  // Parts "a a" into two neighbouring texts, "a" and " a". Taking a mark off joins such
  // neighbours, so places that were noted in an unmarked one could be lost.
  for (const line of page.tab.children)
    if (line.textContent!.length > 1) (line.firstChild as Text).splitText(1);
  find(page, 'a');
  // The replacement holds the searched letter and is longer than it: a place replaced twice, or
  // places shifted by an earlier replacement in the same text, would show in the result.
  page.hear('find:replaceAll', { replacement: 'ba' });
  expect(new Set([...page.tab.children].map((line) => line.textContent))).toEqual(new Set(['ba', 'ba ba']));
  performUndo();
  expect(new Set([...page.tab.children].map((line) => line.textContent))).toEqual(new Set(['a', 'a a']));
});

test('what was pasted over a match stays when all others are replaced', () => {
  const page = openPage('<p>a ^one^ b</p><p>one</p>');
  find(page, 'one');
  paste({ html: '<b>two</b>', text: 'two' });
  // The search still remembers the match that was pasted over. It has to notice that its words are
  // gone before it writes, or "two" would be replaced as well.
  page.hear('find:replaceAll', { replacement: '1' });
  find(page, '');
  expect([...page.tab.children].map((line) => line.textContent)).toEqual(['a two b', '1']);
});

test('whoever only suggests takes no words away by replacing all, also without a name', () => {
  const page = openPage('<p>one two</p>');
  const suggest = (on: boolean) =>
    applyToolbarAction({ command: 'docSuggesting', value: JSON.stringify({ on, by: '' }) });
  suggest(true);
  // Suggesting is a state of the editor, not of the page, so it would reach into the following
  // tests.
  onTestFinished(() => suggest(false));
  find(page, 'two');
  page.hear('find:replaceAll', { replacement: 'three' });
  // The struck word stays in the text beside the new one, and either may come first.
  expect(page.tab.textContent).toMatch(/^one (?:twothree|threetwo)$/);
  const other = openPage('<p><b>Hel</b>lo</p>');
  find(other, 'hello');
  other.hear('find:replaceAll', { replacement: 'Bye' });
  find(other, '');
  // Each format keeps its own struck part, while the new words are put in once.
  const struck = [...other.tab.querySelectorAll('del')].map((el) => el.textContent);
  expect([struck, other.tab.querySelector('ins')?.textContent]).toEqual([['Hel', 'lo'], 'Bye']);
});

test('what is done again in a cell comes back to its place, whatever is found there now', () => {
  const page = openPage('<table><tbody><tr><td>one<h2>a</h2><p>b^</p><p>e</p></td></tr></tbody></table>');
  paste({ html: '<p>c</p><ol><li>d</li></ol>' });
  find(page, 'one');
  // "one" stands directly in the cell, so its mark becomes a child of the cell after the paste was
  // recorded. Undo and redo must find the place of the blocks despite this additional neighbour.
  const blocks = () => [...page.tab.querySelectorAll('td > :not(mark)')].map((block) => block.textContent);
  expect(blocks()).toEqual(['a', 'bc', 'd', 'e']);
  performUndo();
  expect(blocks()).toEqual(['a', 'b', 'e']);
  performRedo();
  expect(blocks()).toEqual(['a', 'bc', 'd', 'e']);
});

test('words of a page that is no document are copied without the colours of their marks', async () => {
  const page = openPage('<p>one^</p>');
  // While a document is being typed in, the marks aren't taken off for copying, so typing has to
  // end first.
  stopTextEditing();
  const box = document.createElement('div');
  box.textContent = 'two one';
  document.body.append(box);
  find(page, 'one');
  getSelection()!.selectAllChildren(box);
  box.dispatchEvent(new ClipboardEvent('copy', { bubbles: true }));
  // Has to be checked at once: the marks are off only until the next timer, which searches again
  // and brings them back.
  expect(box.innerHTML).toBe('two one');
  await expect.poll(() => box.querySelector('mark')?.textContent).toBe('one');
});

test('replacing all in a book leaves no range behind for each line: they would slow down each change', () => {
  const page = openPage('<p>two <b>words</b> and <i>two</i> more</p>'.repeat(100));
  const ranges = vi.spyOn(document, 'createRange');
  onTestFinished(() => ranges.mockRestore());
  find(page, 'two');
  page.hear('find:replaceAll', { replacement: 'three' });
  expect(page.tab.textContent.match(/three/g)).toHaveLength(200);
  // The browser keeps each living range up to date on every change of the page. Fewer than 100 for
  // 200 matches in 100 lines rules out one for each line.
  expect(ranges.mock.calls.length).toBeLessThan(100);
});
