/*
 * Runs paragraph commands on a real page in the browser and compares the markup, the caret and the
 * undo stack with what is expected. Pages are written as HTML in which `^` marks the caret or the
 * ends of a selection, and `shown()` gives the page back in the same notation. Simple cases go
 * through `after`, which also takes the command back; longer ones drive the selection, the
 * keyboard and the clipboard themselves. The cases cover first-line indents, borders, list
 * numbering and change of case.
 */
import { describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { copied, paste } from '../clipboard/test-clipboard.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { readBorder } from './paragraph-border.ts';

/** The command on the page, and that one undo takes all of it back. */
function after(inner: string, command: CommandName, value?: string | object): string {
  // The page has to be opened and read before the command runs, because that first reading is the
  // measure both for "nothing changed" and for the undo.
  const page = openPage(inner);
  const first = bare(page);
  applyToolbarAction({
    command,
    ...(value === undefined ? {} : { value: typeof value === 'string' ? value : JSON.stringify(value) }),
  });
  const result = bare(page);
  // A command that leaves the markup alone must not leave an undo step either; one that changes it
  // must leave exactly one.
  expect(undoManager.undoStack).toHaveLength(result === first ? 0 : 1);
  if (result !== first) {
    performUndo();
    expect(bare(page)).toBe(first);
  }
  return result;
}

function bare(page: WrittenPage): string {
  // Without the caret marks, a selection that moved doesn't count as a change of the page.
  return page.shown().replaceAll('^', '');
}

const HANGING = 'padding-left: 36pt; text-indent: -36pt;';

// Going from hanging to another kind must take away the padding as well as the negative indent, or
// the whole paragraph would stay set in. The pasted case shows that a pair in pixels is recognised
// too, and that an unrelated colour survives. Where nothing is left, the style attribute itself
// goes.
test.each([
  ['none to first', '', 'first', ' style="text-indent: 36pt;"'],
  ['first to none', 'text-indent: 36pt', 'none', ''],
  ['first to hanging', 'text-indent: 36pt', 'hanging', ` style="padding-left: 36pt; text-indent: -36pt;"`],
  ['hanging to first', HANGING, 'first', ' style="text-indent: 36pt;"'],
  [
    'a pasted hanging indent',
    'padding-left: 18px; text-indent: -18px; color: red',
    'none',
    ' style="color: red;"',
  ],
])('%s', (_name, style, kind, expected) => {
  expect(after(`<p style="${style}">on^e</p>`, 'setFirstLineIndent', kind)).toBe(`<p${expected}>one</p>`);
});

// The steps build on each other: border on top of a hanging indent, indent off, indent on again,
// border reduced to one side, border off. After each one the padding must hold just what the
// remaining owner needs.
test('a border and a hanging indent leave each other their room, on the side where lines begin', () => {
  const page = openPage(
    `<p style="${HANGING}">one^</p><p dir="rtl" style="padding-right: 36pt; text-indent: -36pt">אחד</p>`,
  );
  const [ltr, rtl] = page.tab.querySelectorAll('p') as unknown as [HTMLElement, HTMLElement];
  const border = (spec: object) => applyToolbarAction({ command: 'docBorder', value: JSON.stringify(spec) });
  getSelection()!.setBaseAndExtent(ltr.firstChild!, 0, rtl.firstChild!, 2);
  border({ sides: 'box', width: 10, color: 'red', padPt: 6, fill: '#eef' });
  // On the side where lines begin the two rooms add up: 6pt for the border and 36pt for the
  // hanging indent make 42pt. That is the left for the first paragraph and the right for the
  // second.
  expect([ltr.style.padding, rtl.style.padding]).toEqual(['6pt 6pt 6pt 42pt', '6pt 42pt 6pt 6pt']);
  expect(ltr.style.border).toBe('6pt solid rgb(32, 33, 36)');
  // Reading back gives the limits and fallbacks that were applied: width 10 has become 6, and the
  // colour given as a word has become #202124. The padding reads as 6, not 42, because the hanging
  // part is told apart.
  const box = { sides: 'box', width: 6, color: '#202124', padPt: 6, fill: '#eeeeff' };
  expect([readBorder(ltr), readBorder(rtl)]).toEqual([box, box]);
  applyToolbarAction({ command: 'setFirstLineIndent', value: 'none' });
  expect([ltr.style.padding, rtl.style.padding]).toEqual(['6pt', '6pt']);
  applyToolbarAction({ command: 'setFirstLineIndent', value: 'hanging' });
  border({ sides: 'bottom' });
  expect(ltr.getAttribute('data-lx-border')).toBe('bottom');
  // The fill stays although the new call names only a side. The `padding` shorthand reads as empty
  // because the four sides are no longer all set, while the left one still holds the hanging
  // indent.
  expect([ltr.style.padding, ltr.style.paddingLeft, ltr.style.backgroundColor]).toEqual([
    '',
    '36pt',
    'rgb(238, 238, 255)',
  ]);
  border({ sides: 'diagonal', fill: 'none' });
  // An unknown side together with no fill removes the border entirely. Just the hanging pair may
  // remain, in either order of its declarations.
  expect(ltr.getAttribute('style')).toMatch(
    /^(padding-left: 36pt; text-indent: -36pt|text-indent: -36pt; padding-left: 36pt);$/,
  );
});

const six = '<li>a</li><li>b</li><li>c^</li><li>d</li>';

// A list that is split off takes over the number format but not the id or the foreign attribute,
// so ids stay unique. Starting at 1 drops the `start` attribute. A page gap ahead of the row is
// not a row, so no list is split there. Going on counts the rows above: 3 plus 4 rows gives 7, and
// the format comes along.
test.each([
  [
    'a row in the middle begins a new list',
    `<ol id="x" data-qz-y="1" data-lx-list-format="lower-alpha">${six}</ol>`,
    'docRestartNumbering',
    '5',
    '<ol id="x" data-qz-y="1" data-lx-list-format="lower-alpha"><li>a</li><li>b</li></ol><ol data-lx-list-format="lower-alpha" start="5"><li>c</li><li>d</li></ol>',
  ],
  ['the first row', '<ol start="4"><li>a^</li></ol>', 'docRestartNumbering', '1', '<ol><li>a</li></ol>'],
  [
    'the first row, in which a page ends',
    '<ol start="4"><div data-veskarune-overlay="doc-page-gap"></div><li>a^</li></ol>',
    'docRestartNumbering',
    '1',
    '<ol><div data-veskarune-overlay="doc-page-gap"></div><li>a</li></ol>',
  ],
  ['no numbers', `<ul>${six}</ul>`, 'docRestartNumbering', '5', `<ul>${six.replace('^', '')}</ul>`],
  [
    'going on',
    `<ol start="3" data-lx-list-format="upper-roman">${six.replace('^', '')}</ol><p>x</p><ol><li>e^</li></ol>`,
    'docContinueNumbering',
    undefined,
    `<ol start="3" data-lx-list-format="upper-roman">${six.replace('^', '')}</ol><p>x</p><ol start="7" data-lx-list-format="upper-roman"><li>e</li></ol>`,
  ],
  [
    'nothing to go on from',
    '<ul><li>a</li></ul><ol><li>e^</li></ol>',
    'docContinueNumbering',
    undefined,
    '<ul><li>a</li></ul><ol><li>e</li></ol>',
  ],
])('numbering: %s', (_name, inner, command, value, expected) => {
  expect(after(inner, command as CommandName, value)).toBe(expected);
});

// Here the caret marks are compared too, unlike in `after`: undo and redo must bring back the
// place of writing along with the numbers.
test.each(['docContinueNumbering', 'docRestartNumbering'])(
  'whoever takes %s back writes on in the row',
  (command) => {
    const page = openPage('<ol><li>a</li></ol><p>x</p><ol><li>^b</li><li>c</li></ol>');
    const start = page.shown();
    applyToolbarAction({ command: command as CommandName, value: '5' });
    const done = page.shown();
    expect(done).toContain('<li>^b');
    performUndo();
    expect(page.shown()).toBe(start);
    performRedo();
    expect(page.shown()).toBe(done);
  },
);

describe('numbers that go on', () => {
  // The `start` property is 1 for a list without the attribute, so lists that were never numbered
  // by hand can be compared as well.
  const firstNumbers = (page: WrittenPage) => [...page.tab.querySelectorAll('ol')].map(({ start }) => start);
  const caretBehind = (page: WrittenPage, words: string) => {
    // The row is found by its whole text and the first match wins. Its first child must be a text
    // node, since the caret offset is counted in characters.
    const row = [...page.tab.querySelectorAll('li')].find(({ textContent }) => textContent === words)!;
    getSelection()!.collapse(row.firstChild, words.length);
  };

  test('follow the rows above', async () => {
    const page = openPage(
      '<ol><li>a</li></ol><p>x</p><ol><li>b^</li></ol><p>y</p><ol><li>c</li><li>d</li></ol>',
    );
    applyToolbarAction({ command: 'docContinueNumbering' });
    caretBehind(page, 'c');
    applyToolbarAction({ command: 'docContinueNumbering' });
    expect(firstNumbers(page)).toEqual([1, 2, 3]);
    const steps = undoManager.undoStack.length;
    caretBehind(page, 'a');
    await userEvent.keyboard('{Enter}e');
    // The new row in the first list pushes both followers on by one, the third through the second:
    // 1, 3, 4.
    expect(firstNumbers(page)).toEqual([1, 3, 4]);
    applyToolbarAction({ command: 'bold' });
    // However many steps the typing and the bold command left, the loop goes back to the noted
    // count, and the numbers must return with them.
    while (undoManager.undoStack.length > steps) performUndo();
    expect(firstNumbers(page)).toEqual([1, 2, 3]);

    caretBehind(page, 'b');
    applyToolbarAction({ command: 'docRestartNumbering', value: '7' });
    // The restarted list holds its 7, and the list behind it still follows, now at 8.
    expect(firstNumbers(page)).toEqual([1, 7, 8]);
    caretBehind(page, 'a');
    applyToolbarAction({ command: 'insertOrderedList' });
    // The command takes the first list off, so two lists are left. The 7 depends on nothing above
    // it and stays.
    expect(firstNumbers(page)).toEqual([7, 8]);
  });

  test('follow a row that is deleted as a whole, in its step', () => {
    const page = openPage('<ol><li>a</li><li>b</li></ol><p>x</p><ol><li>^c</li></ol>');
    applyToolbarAction({ command: 'docContinueNumbering' });
    const steps = undoManager.undoStack.length;
    page.tab.querySelector('li')!.id = 'a';
    applyToolbarAction({ command: 'deleteSingleElement', value: '#a' });
    // Renumbering belongs to the deletion: one step more, not two, so that a single undo brings
    // back both the row and the 3.
    expect([firstNumbers(page), undoManager.undoStack.length]).toEqual([[1, 2], steps + 1]);
    performUndo();
    expect([firstNumbers(page), page.tab.querySelectorAll('li').length]).toEqual([[1, 3], 3]);
  });

  test('are those behind a paragraph that parts a list, too', async () => {
    const page = openPage('<ol><li>a</li><li>^b</li><li>c</li></ol>');
    await userEvent.keyboard('{Backspace}');
    // Backspace at the start of the middle row turns it into a paragraph, and the part behind it
    // becomes a list that goes on at 2 without any numbering command.
    expect(firstNumbers(page)).toEqual([1, 2]);
    caretBehind(page, 'a');
    await userEvent.keyboard('{Enter}e');
    expect(firstNumbers(page)).toEqual([1, 3]);
    // A list for itself between them is nothing to go on from.
    getSelection()!.collapse(page.tab.querySelector('p'), 0);
    applyToolbarAction({ command: 'insertOrderedList' });
    // The middle list starts at 1 for itself, and the last one still counts the rows a and e
    // before it.
    expect(firstNumbers(page)).toEqual([1, 1, 3]);
  });

  test.each([
    ['go on from the list before that', '<p>x</p>', [1, 3]],
    ['begin anew under another heading', '<h2>x</h2>', [1, 1]],
  ])('%s when theirs is deleted', async (_what, between, expected) => {
    // Backspace makes a paragraph of d, which leaves c and e in separate lists, with e's going on
    // from c's.
    const page = openPage(`<ol><li>a</li><li>b</li></ol>${between}<ol><li>c</li><li>^d</li><li>e</li></ol>`);
    await userEvent.keyboard('{Backspace}');
    const c = page.tab.querySelectorAll('ol')[1]!;
    getSelection()!.selectAllChildren(c);
    await userEvent.keyboard('{Delete}');
    // The emptied list may or may not still be there after the key; removing it by hand makes both
    // cases the same.
    c.remove();
    caretBehind(page, 'e');
    await userEvent.keyboard('{Enter}f');
    // The two rows of the first list give 3, unless a heading stands between, which makes the
    // count begin again at 1.
    expect(firstNumbers(page)).toEqual(expected);
  });

  test('go on in a copy from what was copied along', async () => {
    const page = openPage('<ol><li>^a</li></ol><p>x</p><ol><li>b</li></ol><p>y</p><p>z</p>');
    caretBehind(page, 'b');
    applyToolbarAction({ command: 'docContinueNumbering' });
    const [first, , second, , last] = page.tab.children;
    getSelection()!.setBaseAndExtent(first!.firstChild!.firstChild!, 0, second!.firstChild!.firstChild!, 1);
    const both = copied('copy');
    getSelection()!.collapse(last!, 1);
    paste(both);
    // The pasted pair counts within itself: its second list goes on from its own first, not from
    // the originals above.
    expect(firstNumbers(page)).toEqual([1, 2, 1, 2]);
    caretBehind(page, 'a');
    await userEvent.keyboard('{Enter}e');
    // `caretBehind` finds the original a first, so the row is added there. Its follower moves to 3
    // while the copy keeps 2.
    expect(firstNumbers(page)).toEqual([1, 3, 1, 2]);
  });
});

// A caret inside a word takes the whole word and leaves it selected; behind a word it changes
// nothing. In title case a selection that begins within a word leaves that rest small, as in "ne",
// and a word that runs on from bold into plain text counts as one, so "ree" stays small. The
// German row grows by a letter, and the selection must grow with it.
test.each([
  ['the word with the caret', 'lower', '<p>ONE DO^N’T</p>', '<p>ONE ^don’t^</p>'],
  ['a caret behind a word', 'lower', '<p>ONE^ TWO</p>', '<p>ONE^ TWO</p>'],
  [
    'words end with their line',
    'upper',
    '<ul><li>o^ne<br>two<ul><li>three</li></ul></li></ul>',
    '<ul><li>^ONE^<br>two<ul><li>three</li></ul></li></ul>',
  ],
  [
    'across markup and blocks',
    'title',
    '<p>o^ne <b>two th</b>ree</p><p>four fi^ve</p>',
    '<p>o^ne <b>Two Th</b>ree</p><p>Four Fi^ve</p>',
  ],
  ['a longer word stays selected', 'upper', '<p lang="de">^Maß^ halten</p>', '<p lang="de">^MASS^ halten</p>'],
  [
    'signed and set text stays',
    'upper',
    '<p>^a <span contenteditable="false">x</span> b^</p>',
    '<p>^A <span contenteditable="false">x</span> B^</p>',
  ],
])('change case: %s', (_name, mode, inner, expected) => {
  const page = openPage(inner);
  applyToolbarAction({ command: 'docChangeCase', value: mode });
  expect(page.shown()).toBe(expected);
});
