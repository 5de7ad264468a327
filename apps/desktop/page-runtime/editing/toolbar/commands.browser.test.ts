/*
 * Runs toolbar commands in a real browser on small written pages and checks the markup, the
 * selection, the undo history and the messages that come out. The `^` signs in the markup stand
 * for the selection: one is a caret, two are the ends of a range. `openPage` reads them, and
 * `page.shown()` writes them back where the selection is then. Commands go in through
 * `applyToolbarAction`, while `page.tab` gives the live elements and `page.posted` the messages
 * sent so far. The document, its selection and the undo history are shared state, so the order of
 * events, selection changes and commands within a test matters.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import { type CommandName, SIZE_WHERE_LEFT } from '#shared/frame/toolbar-action.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { describeSelected } from '../../core/selection/selection-description.ts';
import { setSavedRange } from '../session/editing-state.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';
import { installFormattingReport } from './formatting-report.ts';

/** A document, a command with its value, and the document afterwards. One undo takes the command back. */
test.each<[string, string, string | undefined, string]>([
  ['<p>one^</p>', 'setBlockType', 'h2', '<h2>one^</h2>'],
  [
    '<p>o^ne</p><h3>t^wo</h3>',
    'setBlockType',
    'title',
    '<p data-lx-style="title">o^ne</p><p data-lx-style="title">t^wo</p>',
  ],
  ['<p data-lx-style="title">one^</p>', 'setBlockType', 'p', '<p>one^</p>'],
  ['<p>a<br>b^</p>', 'setBlockType', 'pre', '<pre><code>a\nb^</code></pre>'],
  ['<p>a^</p><h2>b<br>c^</h2>', 'setBlockType', 'pre', '<pre><code>^a\nb\nc^</code></pre>'],
  // Code couldn't hold the picture.
  [
    '<p>a^</p><hr><p><img alt="a">b^</p>',
    'setBlockType',
    'pre',
    '<pre><code>a^</code></pre><hr><p><img alt="a">b^</p>',
  ],
  ['<pre><code>a\n\nb^</code></pre>', 'setBlockType', 'p', '<p>a<br><br>b^</p>'],
  ['<p>a^</p><p>b^</p><p>c</p>', 'insertOrderedList', undefined, '<ol><li>a^</li><li>b^</li></ol><p>c</p>'],
  [
    '<p>a^</p><p>b</p><hr><p>c^</p>',
    'insertUnorderedList',
    undefined,
    '<ul><li>a^</li><li>b</li></ul><hr><ul><li>c^</li></ul>',
  ],
  ['<ul><li>a^</li><li>b^</li></ul>', 'insertUnorderedList', undefined, '<p>a^</p><p>b^</p>'],
  [
    '<ol><li>a</li><li>^b<ol><li>c</li><li>d</li></ol></li><li>e^</li></ol>',
    'insertOrderedList',
    undefined,
    '<ol><li>a</li></ol><p>^b</p><p>c</p><p>d</p><p>e^</p>',
  ],
  [
    '<p>^a</p><ol><li>b<ul><li>c</li></ul></li></ol><p>d</p><p>e^</p>',
    'insertUnorderedList',
    undefined,
    '<ul><li>^a</li><li>b<ul><li>c</li></ul></li><li>d</li><li>e^</li></ul>',
  ],
  ['<p dir="rtl">a^</p>', 'insertOrderedList', undefined, '<ol dir="rtl"><li>a^</li></ol>'],
  [
    '<ol dir="rtl"><li>a^</li><li>b</li></ol>',
    'insertUnorderedList',
    undefined,
    '<ul dir="rtl"><li>a^</li><li>b</li></ul>',
  ],
  [
    '<ol dir="rtl"><li>a</li><li>b^</li></ol>',
    'insertOrderedList',
    undefined,
    '<ol dir="rtl"><li>a</li></ol><p dir="rtl">b^</p>',
  ],
  ['<ul data-lx-list="check"><li>a^</li></ul>', 'insertOrderedList', undefined, '<ol><li>a^</li></ol>'],
  ['<ol><li>a^</li></ol>', 'insertChecklist', undefined, '<ul data-lx-list="check"><li>a^</li></ul>'],
  [
    '<p>^a</p><table><tbody><tr><td>b</td><td>c^</td></tr></tbody></table>',
    'insertOrderedList',
    undefined,
    '<ol><li>^a</li></ol><table><tbody><tr><td><ol><li>b</li></ol></td><td><ol><li>c^</li></ol></td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>^a</td><td>b^</td></tr></tbody></table>',
    'insertChecklist',
    undefined,
    '<table><tbody><tr><td><ul data-lx-list="check"><li>^a</li></ul></td><td><ul data-lx-list="check"><li>b^</li></ul></td></tr></tbody></table>',
  ],
  [
    '<ul><li>^a<ul><li>b</li></ul></li><li>c^</li></ul>',
    'insertOrderedList',
    undefined,
    '<ol><li>^a<ol><li>b</li></ol></li><li>c^</li></ol>',
  ],
  ['<p>^one^ two</p>', 'fontSize', '20px', '<p><span style="font-size: 20px;">^one^</span> two</p>'],
  ['<p>^<b>on</b>e^</p>', 'bold', undefined, '<p><strong>^one^</strong></p>'],
  // Words stay chosen when a highlight is taken off them, and the rest keeps it.
  [
    '<p><span style="background-color: yellow">o<b>n^e</b></span><mark>two^s</mark></p>',
    'backColor',
    'transparent',
    '<p><span style="background-color: yellow">o<strong>n</strong></span><strong>^e</strong>two^<mark>s</mark></p>',
  ],
  [
    '<p><mark>o<a id="n">n</a>^e^</mark></p>',
    'backColor',
    'transparent',
    '<p><mark>o<a id="n">n</a></mark>^e^</p>',
  ],
  [
    '<p><span style="font-size: 20px; background-color: yellow">^one^</span></p>',
    'backColor',
    'transparent',
    '<p><span style="font-size: 20px;">^one^</span></p>',
  ],
  [
    '<p>a^ <span style="background-color: yellow">one</span> b^</p>',
    'backColor',
    'transparent',
    '<p>a^ one b^</p>',
  ],
  [
    '<p><b>^a</b><ins data-lx-suggestion="s">b<i>c^</i>d</ins></p>',
    'removeFormat',
    undefined,
    '<p>^a<ins data-lx-suggestion="s">bc^d</ins></p>',
  ],
  [
    '<p>o^<b>ne</b></p><pre><code>a^b</code></pre>',
    'removeFormat',
    undefined,
    '<p>o^ne</p><pre><code>a^b</code></pre>',
  ],
  ['<pre><code>a</code>b^</pre>', 'setBlockType', 'p', '<p>ab^</p>'],
  [
    '<pre><code>^a\nb</code></pre><p>c^</p>',
    'insertUnorderedList',
    undefined,
    '<ul><li><code>^a<br>b</code></li><li>c^</li></ul>',
  ],
  [
    '<p><a href="#a">^one</a> two <b><i>three^</i></b></p>',
    'fontSize',
    '20px',
    '<p><span style="font-size: 20px;">^<a href="#a">one</a> two <strong><em>three</em></strong>^</span></p>',
  ],
  [
    '<p>o^ne</p><p>t^wo</p>',
    'indent',
    undefined,
    '<p style="margin-left: 48px;">o^ne</p><p style="margin-left: 48px;">t^wo</p>',
  ],
  ['<p>one^</p>', 'justifyCenter', undefined, '<p style="text-align: center;">one^</p>'],
  ['<p>one^</p>', 'indent', undefined, '<p style="margin-left: 48px;">one^</p>'],
  [
    '<p>o^ne</p><p>t^wo</p>',
    'fillColor',
    'red',
    '<p style="background-color:red">o^ne</p><p style="background-color:red">t^wo</p>',
  ],
  [
    '<p>^one</p><h2>two^</h2>',
    'borderRadius',
    '4px',
    '<p style="border-radius:4px">^one</p><h2 style="border-radius:4px">two^</h2>',
  ],
  ['<p>one^</p>', 'insertHorizontalRule', undefined, '<p>one</p><hr><p>^<br></p>'],
  ['<p>one^</p><p>two</p>', 'insertHorizontalRule', undefined, '<p>one</p><hr><p>^<br></p><p>two</p>'],
])('%s %s %s', (start, command, value, end) => {
  // The stack length below is compared with 1 itself and not with an earlier length, so the
  // history has to be empty when a row begins.
  const page = openPage(start);
  // The undo is compared with what the page showed at first, not with the row's own markup, so
  // whatever opening the page changes in it doesn't count.
  const first = page.shown();
  // A row without a value sends an action that has no `value` key at all, instead of one that is
  // undefined.
  applyToolbarAction({ command: command as CommandName, ...(value === undefined ? {} : { value }) });
  expect(page.shown()).toBe(end);
  // Rows that change several blocks need this most: two paragraphs that become two list rows are
  // still one entry.
  expect(undoManager.undoStack.length).toBe(1);
  performUndo();
  // The carets are taken out on both sides, so a row asks only for the old content back, not for
  // the old selection.
  expect(page.shown().replaceAll('^', '')).toBe(first.replaceAll('^', ''));
});

test('a size that was typed beside the page is for the words chosen before, wherever the person has pressed since', async () => {
  const page = openPage('<p>^one^ two</p><p>three</p>');
  // The blur on the window stands for the keyboard going to a field beside the page. What is
  // chosen at this moment, "one", is what the later size is for.
  dispatchEvent(new Event('blur'));
  const three = page.tab.lastElementChild!.firstChild!;
  // It has to bubble, so that listeners further up than the paragraph hear of the press as well.
  three.parentElement!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // A press made by script doesn't move the selection, so the caret is put between "th" and "ree"
  // by hand.
  getSelection()!.collapse(three, 2);
  applyToolbarAction({ command: SIZE_WHERE_LEFT, value: '20px' });
  // The typed plus shows two things: the caret stayed in the third word's paragraph while "one"
  // was styled elsewhere, and the letter typed there didn't take the 20px.
  await userEvent.keyboard('+');
  expect(page.shown()).toBe('<p><span style="font-size: 20px;">one</span> two</p><p>th+^ree</p>');
  // At a bare caret it was for the next letter there.
  dispatchEvent(new Event('blur'));
  // The caret stands behind the plus when the page loses the keyboard. The press and the move to "
  // two" then leave that place, so the 40px has no next letter to wait for.
  dispatchEvent(new PointerEvent('pointerdown'));
  getSelection()!.collapse(page.tab.firstElementChild!.lastChild!, 1);
  applyToolbarAction({ command: SIZE_WHERE_LEFT, value: '40px' });
  // 40px shows up nowhere: neither at the old caret, nor at the new one, nor in place of the 20px
  // that "one" already has.
  expect(page.shown()).toBe('<p><span style="font-size: 20px;">one</span> ^two</p><p>th+ree</p>');
});

// Unlike the test before, no press follows the blur, so the chosen words and the selection are
// still the same. "one" gets the size and stays chosen.
test('a size that was left where the keyboard went elsewhere in the shell is for the selection', () => {
  const page = openPage('<p>^one^ two</p>');
  dispatchEvent(new Event('blur'));
  applyToolbarAction({ command: SIZE_WHERE_LEFT, value: '20px' });
  expect(page.shown()).toBe('<p><span style="font-size: 20px;">^one^</span> two</p>');
});

test('the two halves of a link that a style cuts through have ids of their own', () => {
  // The selection begins inside the link, behind "o", so the size has to split it: "o" stays
  // outside the styled part and "ne" goes into it.
  const page = openPage('<p><a href="#a" data-lumivex-ele-id="link">o^ne</a> t^wo</p>');
  applyToolbarAction({ command: 'fontSize', value: '20px' });
  const ids = [...page.tab.querySelectorAll('a')].map((half) => half.getAttribute('data-lumivex-ele-id'));
  // The first half keeps the old id. If the second kept it too, one id would name two elements; it
  // gets a new one, which begins with "r".
  expect(ids).toEqual(['link', expect.stringMatching(/^r/)]);
});

test('a size leaves the inside of an equation alone', () => {
  const formula = '<div data-lx-equation="block" contenteditable="false"><math><mi>x</mi></math></div>';
  // The selection runs from the paragraph before the equation to the one behind it, so the
  // equation lies wholly within what the size is applied to.
  const page = openPage(`<p>^a</p>${formula}<p>b^</p>`);
  applyToolbarAction({ command: 'fontSize', value: '20px' });
  // The whole markup is looked for as one string, so a single span or style added anywhere inside
  // the equation would fail here.
  expect(page.shown()).toContain(formula);
});

test('a border’s first colour draws the width that the panel shows, and none takes it away', () => {
  const page = openPage('<p>one^</p>');
  const style = () => page.tab.querySelector('p')!.getAttribute('style');
  // Each call reads the newest report, so it tells what the panel was told after the latest
  // command, not what the style attribute says.
  const look = () => {
    const told = page.posted.findLast(({ channel }) => channel === 'formatting-state')!;
    return (told.payload as unknown as FormattingState).paragraph!.look;
  };
  // Taking away a border that isn't there must leave no trace: no style attribute, and no undo
  // step that would do nothing.
  applyToolbarAction({ command: 'borderColor', value: 'transparent' });
  expect([style(), undoManager.undoStack.length]).toEqual([null, 0]);
  // Only a colour is given, yet a width of 2px comes with it, since a colour without a width would
  // draw nothing.
  applyToolbarAction({ command: 'borderColor', value: '#ff0000' });
  expect(look()).toMatchObject({ borderWidth: '2px', borderColor: 'rgb(255, 0, 0)' });
  // A new width leaves the colour alone.
  applyToolbarAction({ command: 'borderWidth', value: '4px' });
  expect(look()).toMatchObject({ borderWidth: '4px', borderColor: 'rgb(255, 0, 0)' });
  applyToolbarAction({ command: 'borderColor', value: 'transparent' });
  expect(look().borderWidth).toBe('0px');
  // The width was 4px before the border was taken away, but a colour starts again at 2px: the old
  // width isn't remembered.
  applyToolbarAction({ command: 'borderColor', value: '#0000ff' });
  expect(look()).toMatchObject({ borderWidth: '2px', borderColor: 'rgb(0, 0, 255)' });
});

test('a book gets its border as one change, not as one for each paragraph', () => {
  const page = openPage(`<p>^a</p>${'<p>b</p>'.repeat(500)}<p>c^</p>`);
  applyToolbarAction({ command: 'docBorder', value: '{"sides":"box"}' });
  // 500 paragraphs in the middle and one at each end make 502.
  expect(page.tab.querySelectorAll('[data-lx-border]')).toHaveLength(502);
  // The messages aren't emptied after the page is opened, so this also counts on opening it
  // without posting an operation.
  expect(page.posted.filter(({ channel }) => channel === 'operation')).toHaveLength(1);
  performUndo();
  // The undo has to take away both the marking attribute and any style that the border put on a
  // paragraph.
  expect(page.tab.querySelector('[data-lx-border], p[style]')).toBeNull();
});

test('a command without a selection, a remembered one and an open element does nothing', () => {
  const page = openPage('<p>one</p>');
  // Each of these steps closes one way in which the command could find a target: the open text,
  // the live selection, and the range that was kept for later.
  stopTextEditing();
  getSelection()!.removeAllRanges();
  setSavedRange(null);
  // Emptied last, because ending the text session above may itself post something.
  page.posted.length = 0;
  applyToolbarAction({ command: 'bold' });
  expect(page.posted).toEqual([]);
});

test('a bold name in a comment that is pressed says nothing of the text', async () => {
  installFormattingReport();
  const page = openPage('<p>o^ne</p><p>two</p>');
  const comment = chromeElement('aside', 'comments');
  comment.innerHTML = '<b>Ben</b>';
  document.body.append(comment);
  const heard = () =>
    page.posted.flatMap(({ channel, payload }) => (channel === 'formatting-state' ? [payload.bold] : []));
  // The caret goes into the bold name, which stands in the app's own comments and not in the
  // document. If it were taken for text, the shell would hear that bold is on.
  getSelection()!.collapse(comment.querySelector('b')!.firstChild, 1);
  // A report may come with a delay. Moving on at once could replace a wrong one before it was
  // sent, and the test would pass without having seen it.
  await new Promise((resolve) => setTimeout(resolve, 200));
  getSelection()!.collapse(page.tab.querySelectorAll('p')[1]!.firstChild, 1);
  // At least one report has to arrive, so that the missing `true` below isn't just silence.
  await vi.waitFor(() => expect(heard()).toContain(false));
  expect(heard()).not.toContain(true);
});

test('the shell hears which formats the caret stands in', () => {
  const page = openPage('<ul data-lx-list="check"><li>one <b>t^wo</b></li></ul>');
  // The caret is bare, so no letter changes. Bold is reported because the caret stands in `<b>`,
  // italic because it was just switched on for what is typed next.
  applyToolbarAction({ command: 'italic' });
  const state = page.posted.findLast(({ channel }) => channel === 'formatting-state')
    ?.payload as unknown as FormattingState;
  expect(state).toMatchObject({
    bold: true,
    italic: true,
    editing: expect.any(String),
    paintFormat: { mode: 'off' },
  });
  expect(state.doc).toMatchObject({ block: 'li', list: 'check', align: 'left', lineSpacing: '1.15' });
});

test.each([
  ['cut at both ends', 'l^ine', '3^9', /^ine 0[\s\S]*line 3$/],
  ['from end to end', '^line', '39^', /^line 0[\s\S]*line 39$/],
])('a whole chapter is formatted and plain again, selected %s', (_how, start, end, selected) => {
  const lines = Array.from({ length: 40 }, (_, i) => `<p>line <em>${i}</em></p>`);
  // `replace` with a string changes only the first match. "line" is therefore marked in the first
  // paragraph alone, and "39</em>" occurs only in the last one.
  const page = openPage(lines.join('').replace('line', start).replace('39</em>', `${end}</em>`));
  applyToolbarAction({ command: 'bold' });
  const bold = page.tab.querySelectorAll('p > strong');
  expect([bold.length, bold[20]!.innerHTML, page.tab.querySelector('p')!.textContent]).toEqual([
    40,
    expect.stringMatching(/^line <em [^>]*>20<\/em>$/),
    'line 0',
  ]);
  expect(getSelection()!.toString()).toMatch(selected);
  applyToolbarAction({ command: 'bold' });
  expect(page.tab.querySelector('strong')).toBeNull();
  // Once for taking bold away and once for setting it.
  performUndo();
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(lines.join(''));
});

test('a whole chapter is formatted with the rows that have others below them', () => {
  const list = `<ul>${'<li>one<ul><li>two</li></ul></li>'.repeat(40)}</ul>`;
  const page = openPage(`<p>^a</p>${list}<p>b^</p>`);
  applyToolbarAction({ command: 'italic' });
  // 40 outer rows and 40 inner ones give 80, each with an `<em>` as its direct child.
  expect(page.tab.querySelectorAll('li > em')).toHaveLength(80);
  // An outer row's text is wrapped without the list below it. An `<em>` around a `<ul>` would make
  // the inner rows italic through their parent and not by their own element.
  expect(page.tab.querySelector('em ul, span')).toBeNull();
  applyToolbarAction({ command: 'italic' });
  expect(page.tab.querySelector('em')).toBeNull();
  performUndo();
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(`<p>a</p>${list}<p>b</p>`);
});

// The commands differ in kind: an inline tag, an inline style, a block type and a list. The last
// row repeats bold on elements that come without ids.
test.each([
  ['bold', '', 'named'],
  ['foreColor', '#cc0000', 'named'],
  ['setBlockType', 'h2', 'named'],
  ['insertUnorderedList', '', 'named'],
  ['bold', '', 'not named yet'],
])(
  '%s %s for a book leaves the frame as it stands, and can be undone and redone: %s',
  (command, value, names) => {
    const id = (name: string) => (names === 'named' ? ` data-lumivex-ele-id="${name}"` : '');
    const lines = Array.from(
      { length: 500 },
      (_, i) => `<p${id(`p${i}`)}>line <em${id(`e${i}`)}>${i}</em></p>`,
    );
    const page = openPage(lines.join('').replace('line', '^line').replace('499</em>', '499^</em>'));
    const ems = () => [...page.tab.querySelectorAll('em')].map((em) => em.getAttribute('data-lumivex-ele-id'));
    const before = page.shown().replaceAll('^', '');
    // From here on only what the command itself posts is counted.
    page.posted.length = 0;
    applyToolbarAction({ command: command as CommandName, value });
    const after = page.tab.innerHTML;
    const named = ems();
    // Elements without an id would all give null and make a set of 1, so 500 proves that each
    // `<em>` has an id of its own, also in the row that began without any.
    expect(new Set(named).size).toBe(500);
    // One operation for the whole book, and the markup it carries equals the frame's own to the
    // letter. If they differed, in an id for instance, the receiver would hold another document
    // than the one on screen.
    expect(page.posted.filter(({ channel }) => channel === 'operation').map(({ payload }) => payload)).toEqual([
      expect.objectContaining({ type: 'formatChange', newInnerHTML: after }),
    ]);
    performUndo();
    expect(page.shown().replaceAll('^', '')).toBe(before);
    // Undo puts the content back but keeps the ids, also those that were given only during the
    // command. Later operations can go on naming the same elements.
    expect(ems()).toEqual(named);
    performRedo();
    expect(page.tab.innerHTML).toBe(after);
  },
);

test('an equation comes into the line or between the blocks, and takes another source', () => {
  const page = openPage('<p>one ^two</p>');
  const run = (command: CommandName, value: object) =>
    applyToolbarAction({ command, value: JSON.stringify(value) });
  // Three things for each equation: the element it stands in, the source kept in its attribute,
  // and the first letter actually drawn. Source and drawing could otherwise drift apart unnoticed.
  const sources = () =>
    [...page.tab.querySelectorAll('[data-lx-equation]')].map(
      (el) =>
        `${el.parentElement!.localName} ${el.getAttribute('data-lx-tex')} ${el.querySelector('mi')!.textContent}`,
    );
  run('insertEquation', { display: 'inline', tex: 'x^2' });
  run('insertEquation', { display: 'block', tex: 'y' });
  // The inline equation stands in the paragraph. The block one has the `section` around the blocks
  // as its parent, so it lies between them.
  expect(sources()).toEqual(['p x^2 x', 'section y y']);
  run('editEquation', { selector: '[data-lx-equation="inline"]', tex: 'z' });
  expect(sources()[0]).toBe('p z z');
  // Two insertions and one edit, each a step of its own.
  for (let i = 0; i < 3; i++) performUndo();
  expect(page.shown().replaceAll('^', '')).toBe('<p>one two</p>');
});

test('a menu is about what it was opened on, whoever writes above it in the meantime', () => {
  const page = openPage('<p>one^</p><p>two</p><p>three</p>');
  const [, two, three] = page.tab.children;
  // Describing an element gives its selector and also ties that selector to this very element for
  // the commands that follow.
  const target = describeSelected(two!).cssSelector;
  // Everything moves down by one. The selector goes by position, so looked up afresh it would now
  // find "one".
  page.tab.prepend(document.createElement('p'));
  applyToolbarAction({ command: 'deleteSingleElement', value: target });
  expect([two!.isConnected, page.tab.textContent]).toEqual([false, 'onethree']);
  // What has been told by the same selector since is meant then.
  expect(describeSelected(three!).cssSelector).not.toBe(target);
  // With the new line first and "two" gone, "one" is at index 1, the place "two" had at the start.
  // It gets the same selector, which from now on stands for "one".
  expect(describeSelected(page.tab.children[1]!).cssSelector).toBe(target);
  applyToolbarAction({ command: 'deleteSingleElement', value: target });
  expect(page.tab.textContent).toBe('three');
  // A colleague may have deleted it before: what stands in its place now isn't meant.
  const last = describeSelected(three!).cssSelector;
  three!.replaceWith(document.createElement('p'));
  // An empty paragraph has taken the place of "three" and would match the selector. It must stay,
  // so two children remain: this one and the one put in front earlier.
  applyToolbarAction({ command: 'deleteSingleElement', value: last });
  expect(page.tab.children).toHaveLength(2);
});

test('a heading for a row of a list is none, and that is said', () => {
  const page = openPage('<ul><li>one^</li></ul>');
  applyToolbarAction({ command: 'setBlockType', value: 'h2' });
  // The list has to stay just as it was, caret included, and the toast below tells the person why
  // nothing happened.
  expect(page.shown()).toBe('<ul><li>one^</li></ul>');
  expect(document.querySelector('[data-veskarune-overlay="toast"]')?.textContent).toBe(
    'Nothing to change — block style applies to text blocks, not list rows or media.',
  );
});

test.each([
  // One letter, and Enter: the new line is not lost.
  [['fontSize 20px'], ['x', '{Enter}', 'y'], '<p>a[x]</p><p>[y^]</p><p>c</p>'],
  [['bold', 'fontSize 20px'], ['x'], '<p>a[<strong>x^</strong>]</p><p>c</p>'],
  [['fontSize 30px', 'fontSize 20px', 'italic'], ['x'], '<p>a[<em>x^</em>]</p><p>c</p>'],
  [['fontSize 20px'], ['{Backspace}', 'x'], '<p>x^</p><p>c</p>'],
  [['fontSize 20px'], ['{ArrowDown}', 'x'], '<p>a</p><p>cx^</p>'],
])(
  'after %s at the caret, %s is written in that size, and nothing else is left of it',
  async (formats, keys, html) => {
    const page = openPage('<p>a^</p><p>c</p>');
    // "bold" has no second word, so its value is undefined and the key is left out; "fontSize
    // 20px" gives both.
    for (const [command, value] of formats.map((format) => format.split(' ')))
      applyToolbarAction({ command: command as CommandName, ...(value && { value }) });
    for (const key of keys) await userEvent.keyboard(key);
    // Square brackets stand for a 20px span, to keep the rows readable. The match is lazy, so "x"
    // and "y" in two paragraphs become two pairs. Another size, such as the replaced 30px, would
    // stay visible as a span.
    expect(page.shown().replace(/<span style="font-size: 20px;">(.*?)<\/span>/g, '[$1]')).toBe(html);
  },
);

test('the invisible letter that parts the words of some languages stays while others are typed', async () => {
  // U+200B is a zero-width space. Here it is content that belongs to the text, so tidying up after
  // typing must not take it out.
  const page = openPage('<p>កក\u200Bខខ^</p>');
  await userEvent.keyboard('xy');
  expect(page.shown()).toBe('<p>កក\u200Bខខxy^</p>');
  const other = openPage('<p>one^</p><p>កក\u200Bខខ<b>so</b></p>');
  // A size is chosen at a bare caret and given up again through undo. Typing in the other
  // paragraph afterwards must still leave that paragraph's own U+200B in place.
  applyToolbarAction({ command: 'fontSize', value: '20px' });
  performUndo();
  getSelection()!.collapse(other.tab.querySelector('b')!.firstChild, 2);
  await userEvent.keyboard('x');
  expect(other.shown()).toBe('<p>one</p><p>កក\u200Bខខ<b>sox^</b></p>');
});

test('Backspace in an empty row leaves the list, also when a size was chosen there', async () => {
  const page = openPage('<ul><li>a</li><li>^<br></li></ul>');
  // The row is empty, so the size has no letters to go on. It must neither keep Backspace from
  // seeing an empty row nor leave a span in the new paragraph.
  applyToolbarAction({ command: 'fontSize', value: '20px' });
  await userEvent.keyboard('{Backspace}');
  expect(page.shown()).toBe('<ul><li>a</li></ul><p>^<br></p>');
  // One undo brings the row back into the list.
  performUndo();
  expect(page.tab.querySelectorAll('li')).toHaveLength(2);
});
