/*
 * Runs toolbar commands on a web page, with an element either selected or open for writing, and
 * checks the markup, the undo steps and the messages to the shell. A test calls open, which builds
 * the frame, gives out ids and clones the main part as the shell's copy. After a command, page()
 * lands the newly posted operations in that copy and expects it to equal what is shown, so an
 * unreported change fails even where the page looks right. The frame, the copy and the count of
 * landed operations are shared variables, which open sets anew.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { ensureTextHost } from '../session/text-hosts.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';
import { caretReport } from './formatting-report.ts';

let frame: TestFrame;
/** What the shell holds: the page as it was opened, with each posted operation put into it. */
let copy: HTMLElement;

beforeEach(() => void openPage(''));

/**
 * The order matters: text editing ends before the old page goes, and the ids are given out before
 * the clone is taken. Operations name their element by id, so a copy without the same ids could
 * not be changed by them.
 */
function open(html: string): void {
  stopTextEditing();
  frame = openFrame(`<main>${html}</main>`);
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  // The count belongs to the frame's list of posted operations, so a new frame starts again at
  // zero.
  landed = 0;
  assignIdsToDescendants(document.body);
  copy = frame.at('main').cloneNode(true) as HTMLElement;
}

/**
 * Takes out what the editor itself puts on elements, so that the expected markup can be written by
 * hand.
 */
const plain = (el: Element) =>
  el.innerHTML.replace(/ (data-lumivex-ele-id|contenteditable|class)="[^"]*"/g, '');

/** The page, which the shell's copy must equal. */
function page(): string {
  // Reads the full list of operations but lands just those behind the count. With two landed and
  // three posted, the third alone is applied, and a second call straight after changes nothing.
  const ops = frame.posted('operation') as EditOp[];
  for (const op of ops.slice(landed)) {
    // The copy gets a parent for the time of the change, because setting outerHTML needs one. This
    // also lets the search find the main element itself.
    const holder = document.createElement('div');
    holder.append(copy);
    const el = [...holder.querySelectorAll('*')].find((each) => elementIdOf(each) === op.elementId)!;
    if ('newInnerHTML' in op) el.innerHTML = op.newInnerHTML;
    else if ('newOuterHTML' in op) el.outerHTML = op.newOuterHTML;
    else if (op.type === 'attributeChange') el.setAttribute(op.attribute, op.newValue ?? '');
    // The main element may have been replaced by the operation, so the copy is taken from the
    // holder again.
    copy = holder.firstElementChild as HTMLElement;
  }
  landed = ops.length;
  const shown = plain(frame.at('main'));
  // Every call is a check as well as a reading: the test fails here when the shell would hold
  // something else than the page shows.
  expect(plain(copy)).toBe(shown);
  return shown;
}
let landed = 0;

/** What is on the page , a command for it, and the page afterwards. One undo takes it back. */
test.each<[string, string, string, string, 'selected' | 'open']>([
  [
    'a paragraph',
    '<p id="x">a</p><p>b</p>',
    'insertUnorderedList',
    '<ul><li id="x">a</li></ul><p>b</p>',
    'selected',
  ],
  [
    'a row within a row',
    '<ul><li>a<ul><li id="x">b</li></ul></li></ul>',
    'insertUnorderedList',
    '<ul><li>a</li></ul><p id="x">b</p>',
    'open',
  ],
  ['a row', '<ul><li id="x">a</li></ul>', 'insertOrderedList', '<ol><li id="x">a</li></ol>', 'selected'],
  [
    'a row within a row',
    '<ul><li>a<ul><li id="x">b</li></ul></li></ul>',
    'outdent',
    '<ul><li>a</li><li id="x">b</li></ul>',
    'selected',
  ],
  [
    'a line of a slide',
    '<section data-lumivex-slide=""><div data-lumivex-box=""><p id="x">a</p></div></section>',
    'insertHorizontalRule',
    '<section data-lumivex-slide=""><div data-lumivex-box=""><p id="x">a</p><hr><p><br></p></div></section>',
    'open',
  ],
  ['a list', '<ul id="x"><li>a</li><li>b</li></ul>', 'insertUnorderedList', '<p>a</p><p>b</p>', 'selected'],
  ['code', '<pre id="x">a</pre>', 'indent', '<pre id="x" style="margin-left: 48px;">a</pre>', 'open'],
  [
    'a paragraph',
    '<p id="x">a</p>',
    'justifyCenter',
    '<p id="x" style="text-align: center;">a</p>',
    'selected',
  ],
  ['a paragraph', '<p id="x">a</p>', 'indent', '<p id="x" style="margin-left: 48px;">a</p>', 'open'],
  ['a paragraph', '<p id="x">a</p>', 'justifyRight', '<p id="x" style="text-align: right;">a</p>', 'open'],
  [
    'words in a paragraph',
    '<p>a <b id="x">b</b></p>',
    'justifyRight',
    '<p style="text-align: right;">a <b id="x">b</b></p>',
    'selected',
  ],
  [
    'the words of a shape',
    '<div data-lx-shape="oval"><div data-lx-shape-text="" id="x" style="text-align: center;">a</div></div>',
    'justifyLeft',
    '<div data-lx-shape="oval"><div data-lx-shape-text="" id="x" style="text-align: left;">a</div></div>',
    'open',
  ],
])('%s: %s, %s', (_, before, command, after, how) => {
  open(before);
  const el = frame.at('#x');
  // The same command takes a different way for words that are open for writing than for a selected
  // element, so the table names which of the two is meant.
  if (how === 'open') startTextEditing(el);
  else selectElementForEdit(el);

  applyToolbarAction({ command: command as CommandName });
  expect(page()).toBe(after);
  // A command that changes several elements, such as a list that becomes two paragraphs, still has
  // to be one step.
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  // Writing ends after the undo, and the page is compared after that, so leaving the text must not
  // bring the change back.
  stopTextEditing();
  expect(page()).toBe(before);
});

test('code becomes a paragraph again', () => {
  open('<pre id="x">a\nb</pre>');
  startTextEditing(frame.at('#x'));
  applyToolbarAction({ command: 'setBlockType', value: 'p' });
  // The line break within the code has to become a br, since a paragraph would show a plain
  // newline as a space.
  expect(page()).toBe('<p id="x">a<br>b</p>');
});

test('a table beside chosen words of a box goes into the box, and can be taken back', () => {
  open('<section data-lumivex-slide=""><div data-lumivex-box="" id="x"><p>one</p><p>two</p></div></section>');
  startTextEditing(frame.at('#x'));
  // The words of the first paragraph are chosen and not just a caret, and the table is expected
  // behind that paragraph, within the box.
  getSelection()!.selectAllChildren(frame.at('#x p'));
  applyToolbarAction({ command: 'insertTable', value: '1x1' });
  expect([...frame.at('#x').children].map(({ localName }) => localName)).toEqual(['p', 'table', 'p']);
  performUndo();
  expect(document.querySelector('table')).toBeNull();
});

test('a heading for all lines of a box is one step', () => {
  const box = '<div data-lumivex-box="" id="x"><p>a</p><p>b</p></div>';
  open(`<section data-lumivex-slide="">${box}</section>`);
  selectElementForEdit(frame.at('#x'));
  applyToolbarAction({ command: 'setBlockType', value: 'h3' });
  // The text is compared too, because two headings alone would not show whether a line was lost or
  // doubled.
  expect(frame.at('#x').textContent).toBe('ab');
  expect(document.querySelectorAll('h3')).toHaveLength(2);
  performUndo();
  expect(document.querySelectorAll('h3')).toHaveLength(0);
});

test('a block that came in while somebody writes is taken back before their words', () => {
  open('<p id="x">a</p>');
  startTextEditing(frame.at('#x'));
  getSelection()!.selectAllChildren(frame.at('#x'));
  // execCommand replaces the chosen "a" and fires the input events of real typing, so these words
  // are still being written when the block arrives.
  document.execCommand('insertText', false, 'abc');
  applyToolbarAction({ command: 'insertGeneratedBlock', value: '<blockquote>new</blockquote>' });
  expect(frame.at('main').textContent).toBe('abcnew');
  performUndo();
  // The undo takes the quotation and stops at "abc". Had the typing and the block become one step,
  // "a" would stand here.
  expect(frame.at('main').textContent).toBe('abc');
});

/** Everything in the main part is selected. */
test.each([
  ['bold', '', '<p>a</p><p><b>b</b></p>', '<p><b>a</b></p><p><b>b</b></p>'],
  ['bold', '', '<p><b>a</b></p><p><b>b</b></p>', '<p>a</p><p>b</p>'],
  ['docChangeCase', 'upper', '<p>a b</p><h2>c</h2>', '<p>A B</p><h2>C</h2>'],
  ['superscript', '', '<p>a</p><p>b</p>', '<p><sup>a</sup></p><p><sup>b</sup></p>'],
  [
    'justifyCenter',
    '',
    '<p>a</p><hr><div>b</div>',
    '<p style="text-align: center;">a</p><hr><div style="text-align: center;">b</div>',
  ],
  [
    'fontSize',
    '20px',
    '<p>a</p><h2>b</h2>',
    '<p><span style="font-size: 20px;">a</span></p><h2><span style="font-size: 20px;">b</span></h2>',
  ],
  [
    'fillColor',
    'red',
    '<p>a</p><hr>',
    '<p style="background-color:red">a</p><hr style="background-color:red">',
  ],
])('%s %s is for all selected elements', (command, value, before, after) => {
  // The paragraph with z is not among the selected and must come through unchanged. The first two
  // rows show how bold decides: with one of two paragraphs bold both become bold, and with both
  // bold neither stays so.
  open(`${before}<p>z</p>`);
  const last = frame.at('main > :last-child') as HTMLElement;
  // Somebody was writing elsewhere.
  startTextEditing(last, { quiet: true });
  const several = [...document.querySelectorAll('main > :not(:last-child)')];
  setMultiSelectedElements(several);
  applyToolbarAction({ command: command as CommandName, value });
  // A style attribute that was emptied but left on its element counts as no style.
  const shown = plain(frame.at('main')).replace(/ style=""/g, '');
  expect(shown).toBe(`${after}<p>z</p>`);
  // The selection has to outlast the command, and no message may tell the shell that a single
  // element is selected now.
  expect(multiSelectedElements).toEqual(several);
  expect(frame.posted('element-selected')).toEqual([]);
  performUndo();
  expect(plain(frame.at('main')).replace(/ style=""/g, '')).toBe(`${before}<p>z</p>`);
});

test('numbers that go on from another list follow its rows', async () => {
  open('<ol><li id="x">a</li></ol><p>b</p><ol><li id="y">c</li></ol>');
  const last = () => document.querySelectorAll('ol')[1]!.start;
  startTextEditing(frame.at('#y'));
  applyToolbarAction({ command: 'docContinueNumbering' });
  // The first list has one row, so the second goes on with 2.
  expect(last()).toBe(2);
  startTextEditing(frame.at('#x'));
  // Offset 1 is behind the "a", so Enter adds a row to the first list and the second has to begin
  // with 3.
  getSelection()!.collapse(frame.at('#x').firstChild, 1);
  const steps = undoManager.undoStack.length;
  await userEvent.keyboard('{Enter}');
  // The new number belongs to the step of the Enter. As a step of its own it would need a second
  // undo.
  expect([last(), undoManager.undoStack.length]).toEqual([3, steps + 1]);
  expect(page()).toContain('start="3"');
  performUndo();
  expect(last()).toBe(2);
});

test('a size for a selected picture leaves the words alone that are still chosen elsewhere', () => {
  open('<p>a</p><img alt="" id="x">');
  getSelection()!.selectAllChildren(frame.at('p'));
  selectElementForEdit(frame.at('#x'));
  // The words are chosen once more after the picture was selected, so the browser's selection lies
  // in the paragraph when the size arrives.
  getSelection()!.selectAllChildren(frame.at('p'));
  applyToolbarAction({ command: 'fontSize', value: '20px' });
  expect(page()).toBe('<p>a</p><img alt="" id="x">');
});

test.each([
  ['bold', '', '', '<b>w</b>'],
  ['bold', '', '<br>', '<b>w</b>'],
  ['fontSize', '20px', '', '<span style="font-size: 20px;">w</span>'],
  ['fontSize', '20px', '<br>', '<span style="font-size: 20px;">w</span>'],
] as const)(
  '%s, chosen in an empty line, is for its first words, and nothing without them',
  async (command, value, empty, written) => {
    // The line is tried with and without a br, since an empty paragraph can have either, and the
    // undo must give back the one it had.
    const start = `<p id="x">${empty}</p><p>b</p>`;
    open(start);
    startTextEditing(frame.at('#x'));
    applyToolbarAction({ command, value });
    await userEvent.keyboard('w');
    stopTextEditing();
    expect(page()).toBe(`<p id="x">${written}</p><p>b</p>`);
    performUndo();
    // An empty stack shows that the format and the letter were one step.
    expect([page(), undoManager.undoStack]).toEqual([start, []]);
    // The second half chooses the format again but leaves without typing. Neither an empty b or
    // span nor an undo step may remain.
    startTextEditing(frame.at('#x'));
    applyToolbarAction({ command, value });
    stopTextEditing();
    expect([page(), undoManager.undoStack]).toEqual([start, []]);
  },
);

test.each([
  ['<p id="x"></p><p>b</p>', '<ul><li id="x">w</li></ul><p>b</p>'],
  ['<ul><li id="x"></li><li>b</li></ul>', '<p id="x">w</p><ul><li>b</li></ul>'],
])('what is typed once an empty line goes into a list, or out of it, stands there', async (start, written) => {
  // The first row goes into a list and the second comes out of one. In both, the element that
  // holds the caret is replaced by another, and the letter has to land in the new one.
  open(start);
  startTextEditing(frame.at('#x'));
  applyToolbarAction({ command: 'insertUnorderedList' });
  await userEvent.keyboard('w');
  stopTextEditing();
  expect(plain(frame.at('main'))).toBe(written);
});

test.each(['a', '<br>'])(
  'a letter that was told and is deleted again is in no copy of the page, also when one leaves at once: %s',
  async (start) => {
    open(`<p id="x">${start}</p>`);
    startTextEditing(frame.at('#x'));
    getSelection()!.selectAllChildren(frame.at('#x'));
    getSelection()!.collapseToEnd();
    await userEvent.keyboard('w');
    // Operations are posted some time after the key. Each poll lands what has come so far and
    // fails until the copy has the letter too, so the Backspace below deletes something that was
    // already told.
    await expect.poll(page).toContain('w</p>');
    await userEvent.keyboard('{Backspace}');
    // Writing ends right after the Backspace, without waiting, so leaving has to post the deletion
    // itself.
    stopTextEditing();
    expect(page()).toBe(`<p id="x">${start}</p>`);
  },
);

test('nor is one that was written in an empty box', async () => {
  open('<div data-lumivex-box="" id="x"></div>');
  // An empty box has no line to write in, so ensureTextHost supplies the element that is opened.
  startTextEditing(ensureTextHost(frame.at('#x'))!);
  // Reads the last operation alone, as this is the one that decides what the shell keeps.
  const told = () => JSON.stringify(frame.posted('operation').at(-1));
  await userEvent.keyboard('w');
  await expect.poll(told).toContain('>w</p>');
  await userEvent.keyboard('{Backspace}');
  stopTextEditing();
  expect(told()).not.toContain('>w</p>');
});

test('the bar hears which colour the words have, also where their page has mixed it', () => {
  open('<p style="color: color-mix(in srgb, white 90%, navy)">a</p>');
  startTextEditing(frame.at('p'));
  // White at 90 percent gives 0.9 × 255, about 230, for red and green, and navy's 128 adds about
  // 13 to blue, which makes 242. The pattern leaves room for rounding and asks for the rgb form,
  // whatever form the browser computes.
  expect(caretReport().caret?.color).toMatch(/^rgb\(2[23]\d, 2[23]\d, 24\d\)$/);
});

test('capitals are for all words of what is selected, wherever somebody wrote last', () => {
  open('<p>one</p><h2 id="x">two <b>three</b></h2>');
  // The caret stays in the first paragraph while the heading is selected, so a command that went
  // by the caret would change "one".
  getSelection()!.collapse(frame.at('p').firstChild, 1);
  selectElementForEdit(frame.at('#x'));
  applyToolbarAction({ command: 'docChangeCase', value: 'upper' });
  expect(page()).toBe('<p>one</p><h2 id="x">TWO <b>THREE</b></h2>');
  // Changing the words must not leave them chosen, or the next letter would replace them.
  expect(getSelection()!.isCollapsed).toBe(true);
  performUndo();
  expect(page()).toBe('<p>one</p><h2 id="x">two <b>three</b></h2>');
});

test.each(['cutElement', 'deleteSingleElement'] as const)(
  '%s from a menu is for all that are selected',
  (command) => {
    open('<p>a</p><p>b</p><p>c</p>');
    // Two of three paragraphs are selected, so "c" alone may remain, and one undo has to bring
    // both back.
    setMultiSelectedElements([...document.querySelectorAll('main > :not(:last-child)')]);
    applyToolbarAction({ command });
    expect(frame.at('main').textContent).toBe('c');
    performUndo();
    expect(frame.at('main').textContent).toBe('abc');
  },
);
