/*
 * Drives spreadsheet tables in a real browser page the way a person does, with presses, keys,
 * toolbar commands and page messages, and plays the part of other people by handing in remote
 * cells or changing the table directly. A test typically opens a sheet through openSheet, acts on
 * it, and then compares the texts shown, the saved HTML or the messages posted. The undo stack
 * belongs to a module and not to a sheet, so tests that count its entries rely on it being empty
 * once their sheet is open. In remote cells, r and c count from zero, while addresses such as A1
 * count from one.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { installWritingPlace } from '../ai-partner/target/writing-place.ts';
import { applyRemoteOperation } from '../core/collaboration/new-content.ts';
import { beginFrame } from '../core/frame/test-mode.ts';
import { performRedo, performUndo, undoManager } from '../core/history/undo-history.ts';
import { getOrAssignElementId } from '../core/identity/element-ids.ts';
import { pageClick } from '../core/input/page-click.ts';
import { setMultiSelectedElements } from '../core/multi-selection/multi-selection.ts';
import { enterMultiSelectMode, installSelectModes } from '../core/multi-selection/select-modes.ts';
import { sheets } from '../core/neighbours/sheets.ts';
import { setToolStrings } from '../core/tool-kit/tool-strings.ts';
import { applyReplacements } from '../documents/intel-edits.ts';
import { stopTextEditing } from '../editing/session/text-session.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { commitGridCell } from './cells/commit-cell.ts';
import { recalcGridTable } from './cells/recalculate.ts';
import { addressMapOf } from './cells/table-views.ts';
import { sheetJournal } from './edits/journal.ts';
import { applyRemoteSheetCells } from './edits/replay.ts';
import { commitSheetEntry, sheetEntry } from './entry/sheet-entry.ts';
import { type OpenedSheet, openSheet } from './opened-sheet.ts';
import { performGridFill } from './pointer/fill.ts';
import { sheetTouchTap } from './pointer/touch-taps.ts';
import { gridSelectionCells, setGridSelection } from './selection/grid-selection.ts';
import { arriveAtGridCell } from './selection/moves.ts';
import { paintGridSelectionNow } from './selection/overlay.ts';
import { sheetStats } from './selection/status-line.ts';
import { headsOf } from './view/heads.ts';
import { LEAST_COLS, padTable } from './view/pads.ts';
import { refreshRowWindows } from './view/row-window.ts';

/**
 * Attribute that holds the formula of a cell, while the text of the cell holds its result. The
 * tests read both, since a right result can stand beside a wrongly renamed formula, and the other
 * way round.
 */
const FORMULA = 'data-lx-grid-formula';

// These run once while the module loads, so what they install is in place before the first test
// body starts.
installWritingPlace();
installSelectModes();

test('the cells of a new row or column are empty, as all others are: a colleague’s number would stand below a line break', () => {
  const sheet = openSheet([['a', 'b']]);
  arriveAtGridCell(sheet.cell('A1'));
  // The row comes first and the column second, so the column command also has to put a cell into
  // the row that was just made: that is why it ends with three. The saved text is matched to the
  // letter, so a line break or another filler in a new cell would fail it.
  for (const command of ['insertRowBelow', 'insertColumnRight'] as const) applyToolbarAction({ command });
  expect(sheet.saved()).toContain('<tr><td>a</td><td></td><td>b</td></tr><tr><td></td><td></td><td></td></tr>');
});

test('what is typed is worked out, taken back and made again', async () => {
  const sheet = openSheet([
    ['Bread', '3'],
    ['Soup', '4'],
  ]);
  const first = sheet.saved();
  await userEvent.click(sheet.cell('B2'));
  // Enter moves on from B2 to B3, which lies below the two rows of data. The formula typed there
  // makes the sheet a row longer, and 3 + 5 gives 8.
  await userEvent.keyboard('5{Enter}');
  const second = sheet.saved();
  await userEvent.keyboard('=SUM(B1:B2){Enter}');
  expect(sheet.shown()).toEqual([
    ['Bread', '3'],
    ['Soup', '5'],
    ['', '8'],
  ]);
  // The two entries are remembered in different ways: the one into a cell that was already there
  // as sheetCells, the one that adds a row as elementReplace. Undo and redo have to lead through
  // both kinds to exactly the same saved text.
  expect(undoManager.undoStack.map(({ type }) => type)).toEqual(['sheetCells', 'elementReplace']);
  const third = sheet.saved();
  performUndo();
  expect(sheet.saved()).toBe(second);
  performUndo();
  expect(sheet.saved()).toBe(first);
  performRedo();
  performRedo();
  expect(sheet.saved()).toBe(third);
});

test('Ctrl+Backspace empties a cell that is only selected, and Ctrl+Z brings back what it held', async () => {
  const sheet = openSheet([['black ink', '=1+1']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Control>}{Backspace}{/Control}');
  // Emptying A1 is one undo step, and the formula in B1 keeps its result, as it doesn't name A1.
  expect([sheet.shown(), undoManager.undoStack.length]).toEqual([[['', '2']], 1]);
  performUndo();
  expect(sheet.shown()).toEqual([['black ink', '2']]);
});

test('whoever has nothing more to take back or to do again types on in the cell', async () => {
  const sheet = openSheet([['', '', '']]);
  // Both stacks are emptied by hand, so that the undo and the redo below find nothing to do. They
  // must still leave the cell ready for keys: Bread goes into A1, Tab leads on to B1, and Soup
  // lands there.
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  await userEvent.click(sheet.cell('A1'));
  performUndo();
  await userEvent.keyboard('Bread{Tab}');
  performRedo();
  await userEvent.keyboard('Soup{Tab}');
  expect(sheet.shown()).toEqual([['Bread', 'Soup', '']]);
});

test('what was typed before the new sheet was there stands in its first cells', () => {
  const sheet = openSheet([
    ['', ''],
    ['', ''],
  ]);
  // The text is taken as presses of keys and not as plain characters. The backspace after "Budgh"
  // removes the h, which gives "Budget"; the line break leads down to A2 and the tab across to B2,
  // where =A2*2 makes 240 of 120.
  applyToolbarAction({ command: 'pressKeys', value: 'Budgh\bet\n12\uE0020\uE003\uE001\uE004120\t=A2*2\n' });
  expect(sheet.shown()).toEqual([
    ['Budget', ''],
    ['120', '240'],
  ]);
});

test('a formula is written with what is offered and by pressing cells', async () => {
  const sheet = openSheet([
    ['Item', 'Price'],
    ['Bread', '3'],
    ['Soup', '4'],
    ['', ''],
  ]);
  await userEvent.click(sheet.cell('B4'));
  await userEvent.keyboard('=su');
  expect(document.querySelector('.lxk-gridsug-row')?.textContent).toContain('SUM');
  // The first Tab takes the function that is offered and leaves the bracket open. The second Tab
  // and Enter complete it from there, and 7 is 3 + 4, so the prices above B4 are what it adds up.
  await userEvent.keyboard('{Tab}');
  expect(sheet.cell('B4').textContent).toBe('=SUM(');
  await userEvent.keyboard('{Tab}{Enter}');
  expect(sheet.cell('B4').textContent).toBe('7');

  await userEvent.click(sheet.cell('A4'));
  // Within an outer function, Tab completes just the word at the caret, and "=ROUND(" stays in
  // front of it.
  await userEvent.keyboard('=ROUND(su{Tab}');
  expect(sheet.cell('A4').textContent).toBe('=ROUND(SUM(');
  await userEvent.keyboard('{Escape}=10-');
  // A reference that was just pressed is still open: pressing B3 after B2 replaces it instead of
  // adding a second one. Typing *2 then closes it, and 10 - 4 * 2 gives 2.
  await userEvent.click(sheet.cell('B2'));
  expect(sheet.cell('A4').textContent).toBe('=10-B2');
  await userEvent.click(sheet.cell('B3'));
  await userEvent.keyboard('*2{Enter}');
  expect(sheet.cell('A4').getAttribute('data-lx-grid-formula')).toBe('=10-B3*2');
  expect(sheet.cell('A4').textContent).toBe('2');
});

test('Escape leaves a cell chosen, and the next Tab leads out of the sheet', async () => {
  const sheet = openSheet([
    ['1', '2'],
    ['', ''],
  ]);
  await userEvent.click(sheet.cell('A1'));
  // Escape doesn't forget the place: the arrow goes on from A1 to A2. The second Escape drops the
  // half typed "a", but as it ended a piece of typing, the Tab after it still moves within the
  // sheet, to B2, where "b" is written.
  await userEvent.keyboard('{Escape}{ArrowDown}a{Escape}{Tab}b{Enter}');
  expect(sheet.shown()).toEqual([
    ['1', '2'],
    ['', 'b'],
  ]);
  await userEvent.click(sheet.cell('B2'));
  await userEvent.keyboard('{Escape}');
  // Pressing a cell ends what the Escape before it had prepared, so the first Tab here goes from
  // A2 to B2 as usual. After the next Escape, Tab takes the focus away from the cells to an input
  // outside them.
  await userEvent.click(sheet.cell('A2'));
  await userEvent.keyboard('{Tab}{Escape}{Tab}');
  expect(document.activeElement?.className).toBe('lxk-grid-input');
});

test('at the edge of a sheet, Tab stays in the cell, and what is typed next is saved', async () => {
  const sheet = openSheet([['1', '2']]);
  // The last cell is taken from the address map and not from the data, because the table is padded
  // with empty columns beyond the two that were given. Shift+Tab at the first cell and Tab at this
  // one have nowhere to go.
  const [first, last] = [sheet.cell('A1'), addressMapOf(sheet.table()).at[0]!.at(-1)!];
  await userEvent.click(first);
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}a{Enter}');
  arriveAtGridCell(last);
  await userEvent.keyboard('{Tab}z{Enter}');
  expect([first.textContent, last.textContent]).toEqual(['a', 'z']);
  // Writing into the last padded column makes the columns between part of the sheet: "a", "2",
  // LEAST_COLS - 3 empty cells and "z" are LEAST_COLS cells in all.
  expect(sheet.shown()[0]).toEqual(['a', '2', ...Array(LEAST_COLS - 3).fill(''), 'z']);
});

test('after a block was selected, the arrows and Escape go on from where it ends', async () => {
  const sheet = openSheet([
    ['1', '2', '3'],
    ['4', '5', '6'],
  ]);
  await userEvent.click(sheet.cell('A1'));
  // The block grows from A1 to B2, and the plain arrow starts at its moving corner B2, so "a"
  // lands in C2. Starting from A1, it would land in B1.
  await userEvent.keyboard('{Shift>}{ArrowRight}{ArrowDown}{/Shift}{ArrowRight}a{Enter}');
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}{Escape}b{Enter}');
  // The end of all cells may be far away.
  await userEvent.click(sheet.cell('A1'));
  // Here the start counts and not the far corner: after everything was selected, Escape leads back
  // to A1, and "c" is written there.
  await userEvent.keyboard('{Control>}a{/Control}{Escape}c{Enter}');
  expect(sheet.shown()).toEqual([
    ['c', 'b', '3'],
    ['4', '5', 'a'],
  ]);
});

test('Tab takes a word that an input method has written after an Escape, and goes to the next cell', async () => {
  const sheet = openSheet([['1', '2']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Escape}');
  // No key of it has a name.
  sheetEntry.begin(sheet.cell('A1'), '你');
  // Straight after an Escape, Tab would lead out of the sheet. The entry begun through
  // sheetEntry.begin, without a keydown, has to end that state: Tab commits it in A1 and moves on
  // to B1.
  await userEvent.keyboard('{Tab}b{Enter}');
  expect(sheet.shown()).toEqual([['你', 'b']]);
});

test('after cells were drawn over, one goes on typing: in the first of them, or in the formula', async () => {
  const sheet = openSheet([
    ['3', ''],
    ['4', ''],
    ['', ''],
  ]);
  // pageClick listens in the capture phase, so it gets the click at the end of a drag before the
  // cells do. The document outlives the test, which is why the listener is taken off again below.
  document.addEventListener('click', pageClick, true);
  await userEvent.click(sheet.cell('A3'));
  await userEvent.keyboard('=SUM(');
  // With an open bracket in front of the caret, a drag writes the range A1:A2 into the formula: 3
  // + 4 = 7. Without a formula, the same gesture further down selects a block, and typing goes
  // into its first cell.
  await userEvent.dragAndDrop(sheet.cell('A1'), sheet.cell('A2'));
  await userEvent.keyboard('){Enter}');
  expect(sheet.cell('A3').textContent).toBe('7');
  await userEvent.dragAndDrop(sheet.cell('A1'), sheet.cell('B2'));
  await userEvent.keyboard('5{Enter}');
  document.removeEventListener('click', pageClick, true);
  expect(sheet.cell('A1').textContent).toBe('5');
});

// Each case gives what was typed before the change, what the new sheet holds in A2, the keys that
// follow, and the text expected in A2. With nothing begun, 7 replaces the 4; with "Hel" begun,
// "lo" is added behind it. In both, Enter leads to A3, where 8 replaces the 5.
test.each([
  ['takes the place of what the same cell holds', '', '4', '7{Enter}8{Enter}', '7'],
  ['goes on behind what was begun there', 'Hel', 'Hel', 'lo{Enter}8{Enter}', 'Hello'],
])('when Vyr has changed a whole sheet, what is typed %s', async (_, begun, saved, keys, shown) => {
  const left = openSheet([['3'], ['4'], ['5']]);
  await userEvent.click(left.cell('A2'));
  if (begun) await userEvent.keyboard(begun);
  // The old sheet is asked where the person is, and its answer is handed unchanged to the sheet
  // that takes its place. The question has to come before the second openSheet, while the cell
  // with the caret still exists.
  left.hear('page:where-written');
  const place = left.posted.find(({ channel }) => channel === 'page:writing-at')?.payload;
  const sheet = openSheet([['3'], [saved], ['5']]);
  sheet.hear('page:write-on', place);
  await userEvent.keyboard(keys);
  expect(sheet.shown()).toEqual([['3'], [shown], ['8']]);
});

test('a press with Shift widens the reference that was just pressed, and only that', async () => {
  const sheet = openSheet([['3'], ['4'], ['5'], ['']]);
  await userEvent.click(sheet.cell('A4'));
  await userEvent.keyboard('=SUM(');
  await userEvent.click(sheet.cell('A1'));
  // Shift keeps the start of the open reference and moves its end: A1 becomes A1:A2 and then
  // A1:A3. The comma closes that reference, so the next press with Shift has nothing to widen and
  // writes a plain A2.
  await userEvent.click(sheet.cell('A2'), { modifiers: ['Shift'] });
  await userEvent.click(sheet.cell('A3'), { modifiers: ['Shift'] });
  await userEvent.keyboard(',');
  await userEvent.click(sheet.cell('A2'), { modifiers: ['Shift'] });
  await userEvent.keyboard('){Enter}');
  expect(sheet.cell('A4').getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:A3,A2)');
});

test('one goes on in the same cell also when Vyr has changed its figure, and another cell holds the old one', async () => {
  installWritingPlace();
  const sheet = openSheet([['4'], ['5']]);
  const id = getOrAssignElementId(sheet.cell('A2'));
  // The words that were noted say 4, which A1 holds, but the id belongs to A2, which now holds 5.
  // The id has to win: if the words were searched for, the 7 would land in A1.
  sheet.hear('page:write-on', { id, words: '4', at: 1 });
  await userEvent.keyboard('7{Enter}');
  expect(sheet.shown()).toEqual([['4'], ['7']]);
});

test('what is typed into the bar stays with its cell when another one is pressed', async () => {
  const sheet = openSheet([['1', '2', '=A1+B1']]);
  await userEvent.click(sheet.cell('A1'));
  const bar = document.querySelector<HTMLInputElement>('.lxk-gridbar input')!;
  await userEvent.fill(bar, '40');
  // The press on B1 commits the 40 to A1, the cell that the bar was opened for, before the
  // selection moves. The 5 then goes into B1, and C1 becomes 45.
  await userEvent.click(sheet.cell('B1'));
  await userEvent.keyboard('5{Enter}');
  expect(sheet.shown()).toEqual([['40', '5', '45']]);
  await userEvent.click(sheet.cell('A1'));
  // This text is given up with Escape and must leave no undo step behind. The two undos below
  // therefore take back the 5 and the 40, which brings the sum to 3 again.
  await userEvent.fill(bar, '7');
  await userEvent.keyboard('{Escape}');
  await userEvent.click(sheet.cell('B1'));
  expect(sheet.shown()).toEqual([['40', '5', '45']]);
  performUndo();
  performUndo();
  expect(sheet.shown()).toEqual([['1', '2', '3']]);
});

test('whoever goes back from the bar into the open cell types on in what they wrote there', async () => {
  const sheet = openSheet([['1', '2', '=A1+B1']]);
  await userEvent.dblClick(sheet.cell('C1'));
  await userEvent.click(document.querySelector('.lxk-gridbar input')!);
  await userEvent.keyboard('{End}*2');
  // Pressing the cell that is being edited neither commits the formula nor puts C1 into it. The
  // cell has to take over the text from the bar, including the *2, so that +5 is added to the
  // latest state.
  await userEvent.click(sheet.cell('C1'));
  await userEvent.keyboard('{End}+5{Enter}');
  expect(sheet.cell('C1').getAttribute(FORMULA)).toBe('=A1+B1*2+5');
});

test('cells that are pressed or drawn over come into the formula that is typed in the bar', async () => {
  const sheet = openSheet([
    ['1', '2'],
    ['3', '4'],
    ['', ''],
  ]);
  // Counts the outlines drawn around the cells that the open formula names, one for each
  // reference. =B1+SUM(A1:B2) has two, and once the formula is committed none may be left.
  const outlines = () =>
    sheet.table().parentElement!.querySelectorAll('[data-veskarune-overlay="grid-refs"] > *');
  await userEvent.click(sheet.cell('A3'));
  const bar = document.querySelector<HTMLInputElement>('.lxk-gridbar input')!;
  await userEvent.click(bar);
  await userEvent.keyboard('=');
  await userEvent.click(sheet.cell('A1'));
  await userEvent.click(sheet.cell('B1'));
  expect(bar.value).toBe('=B1');
  // The brackets are typed as a pair, so the arrow is needed to bring the caret between them; the
  // dragged range goes where the caret is. Meanwhile A3 itself stays empty, as the text stands in
  // the bar until Enter: 2 + 10 * 2 gives 22.
  await userEvent.keyboard('+SUM()');
  await userEvent.keyboard('{ArrowLeft}');
  await userEvent.dragAndDrop(sheet.cell('A1'), sheet.cell('B2'));
  expect([bar.value, sheet.cell('A3').textContent, outlines().length]).toEqual(['=B1+SUM(A1:B2)', '', 2]);
  await userEvent.keyboard('{End}*2{Enter}5{Enter}');
  expect(sheet.shown()).toEqual([
    ['1', '2'],
    ['3', '4'],
    ['22', ''],
    ['5', ''],
  ]);
  expect(outlines()).toHaveLength(0);
  // Behind a whole formula, a press is done with it.
  await userEvent.click(sheet.cell('B3'));
  // A complete formula has no open place for a reference, so the press on A1 commits it, 1 + 3 =
  // 4, and moves on. The bar then shows the 1 of A1.
  await userEvent.fill(bar, '=SUM(A1:A2)');
  await userEvent.click(sheet.cell('A1'));
  expect([sheet.cell('B3').textContent, bar.value]).toEqual(['4', '1']);
});

test.each(['the cell', 'the bar'])(
  'cells that are pressed or drawn over come into the formula in %s also when the page is saved meanwhile',
  async (where) => {
    const sheet = openSheet([
      ['3', '4', ''],
      ['5', '6', ''],
    ]);
    // Asks for what is typed so far, as happens when the page is saved. It is called after the
    // open bracket, after a pressed reference and in the middle of a drag, and none of these
    // states may be lost by it.
    const save = () => sheet.hear('typing:flush', { id: 'a' });
    // Sends single pointer events a few pixels inside a cell. A ready-made drag would run from
    // press to release in one go and leave no room for a save between its steps.
    const point = (type: string, to: string) => {
      const { x, y } = sheet.cell(to).getBoundingClientRect();
      const place = { clientX: x + 5, clientY: y + 5, bubbles: true, cancelable: true };
      sheet.cell(to).dispatchEvent(new PointerEvent(type, place));
    };
    await userEvent.click(sheet.cell('C1'));
    if (where === 'the bar') await userEvent.click(document.querySelector('.lxk-gridbar input')!);
    await userEvent.keyboard('=SUM(');
    save();
    await userEvent.click(sheet.cell('B2'));
    save();
    // B2 was pressed before, and its reference is still open, so the drag has to replace it. A
    // save that closed it or ended the drag would leave something other than A1:B2 between the
    // brackets.
    point('pointerdown', 'A1');
    point('pointermove', 'B1');
    save();
    point('pointermove', 'B2');
    point('pointerup', 'B2');
    await userEvent.keyboard('){Enter}');
    expect(sheet.cell('C1').getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:B2)');
  },
);

test('a finger taps the cells that a formula names, and ends the formula behind a whole one', async () => {
  const sheet = openSheet([['3', '4', '']]);
  const tap = (at: string) => sheetTouchTap(sheet.cell(at), false);
  await userEvent.click(sheet.cell('C1'));
  await userEvent.keyboard('=');
  // The second tap replaces the reference of the first, as presses of the mouse do. After *2 the
  // formula is whole, so the last tap ends it and writes no reference: 3 * 2 gives 6, and B1 keeps
  // its 4.
  tap('B1');
  tap('A1');
  await userEvent.keyboard('*2');
  expect(sheet.cell('C1').textContent).toBe('=A1*2');
  tap('B1');
  expect(sheet.shown()).toEqual([['3', '4', '6']]);
});

test('what is begun in a cell can be gone on with in the bar, and given up there', async () => {
  const sheet = openSheet([['1', '2', 'old']]);
  const before = sheet.saved();
  const bar = document.querySelector<HTMLInputElement>('.lxk-gridbar input')!;
  // Begins a formula in the cell itself, changes over to the bar, and adds the rest at the end
  // there. It runs twice on the same cell, so the second run also shows that giving up the first
  // left nothing behind.
  const goOn = async (keys: string) => {
    await userEvent.click(sheet.cell('C1'));
    await userEvent.keyboard('=A1+');
    await userEvent.click(bar);
    await userEvent.keyboard(`{End}${keys}`);
  };
  await goOn('B1{Escape}');
  expect([sheet.cell('C1').textContent, bar.value]).toEqual(['old', 'old']);
  // A key pressed after the Escape could still commit something late. The saved text and the empty
  // undo stack show that giving up in the bar is complete.
  await userEvent.keyboard('{ArrowLeft}');
  expect(sheet.saved()).toBe(before);
  expect(undoManager.undoStack).toEqual([]);
  await goOn('B1{Enter}');
  expect(sheet.shown()).toEqual([['1', '2', '3']]);
});

test('a formula that is begun over an old one can be gone on with in the bar', async () => {
  const sheet = openSheet([['1', '2', '=A1*9']]);
  await userEvent.click(sheet.cell('C1'));
  // The bar has to take over the half typed "=A1+" and not the stored formula. With the stored
  // one, the keys would produce "=A1*9B1" instead of "=A1+B1".
  await userEvent.keyboard('=A1+');
  await userEvent.click(document.querySelector('.lxk-gridbar input')!);
  await userEvent.keyboard('{End}B1{Enter}');
  expect(sheet.shown()).toEqual([['1', '2', '3']]);
});

test('the bar has its name in the person’s language, also when that comes after it', async () => {
  const sheet = openSheet([['1', '2']]);
  await userEvent.click(sheet.cell('A1'));
  const bar = document.querySelector('.lxk-gridbar input')!;
  expect(bar.ariaLabel).toBe('Formula bar');
  // The strings are set when the bar is already there with its English label. The label has to be
  // read anew at the next press on a cell, and not just once when the bar is made.
  setToolStrings({ 'toolDialogs.grid.formulaBar': 'Bearbeitungsleiste' });
  await userEvent.click(sheet.cell('B1'));
  expect(bar.ariaLabel).toBe('Bearbeitungsleiste');
});

test('whoever has corrected the last cell of a formula in the bar is done with it by a press elsewhere', async () => {
  const sheet = openSheet([['1', '2', '=A1+A1', '']]);
  await userEvent.click(sheet.cell('C1'));
  await userEvent.click(document.querySelector('.lxk-gridbar input')!);
  // The two backspaces remove the last "A1", and "B1" is typed by hand. A typed reference isn't
  // open as a pressed one is, so the press on D1 commits 1 + 2 instead of replacing B1 with D1.
  await userEvent.keyboard('{End}{Backspace}{Backspace}B1');
  await userEvent.click(sheet.cell('D1'));
  expect(sheet.shown()).toEqual([['1', '2', '3', '']]);
});

test('columns go and come under a merged head, and formulas follow their cells', async () => {
  const sheet = openSheet([
    ['Costs', '', 'Left'],
    ['3', '4', '=A2+B2'],
    ['5', '6', '=SUM(A2:B3)'],
  ]);
  const before = sheet.saved();
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  applyToolbarAction({ command: 'mergeCells' });
  // After merging, both addresses lead to one and the same cell. Deleting column B below then has
  // to narrow this cell instead of removing it.
  expect(sheet.cell('B1')).toBe(sheet.cell('A1'));
  await userEvent.click(sheet.cell('B2'));
  applyToolbarAction({ command: 'deleteColumn' });
  // The two formulas fare differently: =A2+B2 names a cell that is gone and becomes #REF!, whereas
  // the range A2:B3 shrinks to the column that is left, 3 + 5 = 8.
  expect(sheet.shown()).toEqual([
    ['Costs', 'Left'],
    ['3', '#REF!'],
    ['5', '8'],
  ]);
  performUndo();
  performUndo();
  expect(sheet.saved()).toBe(before);
});

test.each(['=SUM(B:B)', '=SUM(B2:B5000)', '=SUM($B:$B)'])(
  '%s counts the rows of today and those of later',
  async (typed) => {
    const sheet = openSheet([
      ['Item', 'Price', ''],
      ['Soup', '4', ''],
      ['Bread', '3', ''],
    ]);
    const before = sheet.saved();
    await userEvent.click(sheet.cell('C1'));
    await userEvent.keyboard(`${typed}{Enter}`);
    expect(sheet.cell('C1').textContent).toBe('7');
    // B9 lies below the three rows of data but within what the formula covers, so the 5 has to
    // count at once: 4 + 3 + 5 = 12. The word Price in B1 adds nothing.
    await userEvent.click(sheet.cell('B9'));
    await userEvent.keyboard('5{Enter}');
    expect(sheet.cell('C1').textContent).toBe('12');
    // A full recalculation has to come to the same 12 as the update after the single entry.
    recalcGridTable(sheet.table());
    expect(sheet.shown()[0]).toEqual(['Item', 'Price', '12']);
    // The formula was remembered as typed, and the rows added for B9 have to go with the second
    // entry: two undos lead back to the very same text.
    performUndo();
    performUndo();
    expect(sheet.saved()).toBe(before);
  },
);

test('rows are sorted with their formulas, the total stays, and a filter hides what it does not keep', async () => {
  const sheet = openSheet([
    ['Item', 'Price', 'Twice'],
    ['Soup', '4', '=B2*2'],
    ['Bread', '3', '=B3*2'],
    ['All', '=SUBTOTAL(9,B2:B3)', ''],
  ]);
  await userEvent.click(sheet.cell('A2'));
  // The formulas move with their rows and name the cells of the new row, so Bread gets 3 * 2 and
  // Soup 4 * 2. The last row holds a total over the rows above and is left out of the sorting.
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(sheet.shown()).toEqual([
    ['Item', 'Price', 'Twice'],
    ['Bread', '3', '6'],
    ['Soup', '4', '8'],
    ['All', '7', ''],
  ]);
  // SUBTOTAL with 9 leaves out rows that a filter hides, so the total falls from 7 to the 4 of
  // Soup. An empty value lifts the filter, and the total is 7 again.
  applyToolbarAction({ command: 'gridFilter', value: 'Soup', target: '' });
  expect(sheet.cell('B4').textContent).toBe('4');
  applyToolbarAction({ command: 'gridFilter', value: '', target: '' });
  expect(sheet.cell('B4').textContent).toBe('7');
});

test('the total of a short list beside a long one hides no row of that from a filter, and a sort says that it stops there', async () => {
  const sheet = openSheet([
    ['Item', 'Kind', '', 'Cost', ''],
    ['Red', 'Helmet', '', 'Rent', '100'],
    ['Oak', 'Bicycle', '', 'Power', '50'],
    ['Elm', 'Bicycle', '', 'Total', '=SUM(E2:E3)'],
    ['Ash', 'Bicycle', '', '', ''],
    ['Blue', 'Helmet', '', '', ''],
  ]);
  // The total in E4 belongs to the list in D and E. For the filter on column B, its row is an
  // ordinary one: Elm is hidden with Oak and Ash, and Blue below it is still found.
  await userEvent.click(sheet.cell('B2'));
  applyToolbarAction({ command: 'gridFilter', value: 'Helmet', target: '' });
  const hidden = [...sheet.table().rows].filter((row) => row.hidden);
  expect(hidden.map((row) => row.textContent)).toEqual([
    expect.stringContaining('Oak'),
    expect.stringContaining('Elm'),
    expect.stringContaining('Ash'),
  ]);
  applyToolbarAction({ command: 'gridFilter', value: '', target: '' });
  await userEvent.click(sheet.cell('A2'));
  // Sorting is stricter than filtering, as moving rows across E4 would change what =SUM(E2:E3)
  // adds up. So just the two rows above it change places, Oak before Red, and the ones from Elm on
  // keep their order.
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(sheet.shown().map(([name]) => name)).toEqual(['Item', 'Oak', 'Red', 'Elm', 'Ash', 'Blue']);
  expect(document.body.textContent).toContain('The total in E4');
});

test('with a note below the total, the rows are sorted above it, and it adds up the same ones', async () => {
  const sheet = openSheet([
    ['Item', 'Price'],
    ['Soup', '4'],
    ['Bread', '3'],
    ['All', '=SUM(B2:B3)'],
    ['Prices with tax', ''],
  ]);
  await userEvent.click(sheet.cell('A2'));
  // The total isn't in the last row here, so the end of the sorted part can't be taken from the
  // end of the table. If All or the note were sorted in with the items, they would come before
  // Bread or between the others.
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(sheet.shown()).toEqual([
    ['Item', 'Price'],
    ['Bread', '3'],
    ['Soup', '4'],
    ['All', '7'],
    ['Prices with tax', ''],
  ]);
});

test('what is added right above a total, or beside it, is added up, too; the running sums stay those of their rows', async () => {
  const sheet = openSheet([
    ['Item', 'Jan', 'Feb', 'All', 'So far'],
    ['Rent', '900', '900', '=SUM(B2:C2)', '=SUM(B$2:B2)'],
    ['Food', '300', '200', '=SUM(B3:C3)', '=SUM(B$2:B3)'],
    ['All', '=SUM(B2:B3)', '=SUM(C2:C3)', '', ''],
  ]);
  const before = sheet.shown();
  await userEvent.click(sheet.cell('B4'));
  // The new row lies just outside B2:B3, and the total has to widen to take it in: 900 + 300 + 50
  // = 1250. The running sum of Food also ends right above the new row, but has to stay at 1200,
  // since its range ends in its own row.
  applyToolbarAction({ command: 'insertRowAbove' });
  await userEvent.keyboard('50{Enter}');
  expect(sheet.shown()[4]).toEqual(['All', '1250', '1100', '', '']);
  expect(sheet.shown()[2]).toEqual(['Food', '300', '200', '500', '1200']);
  await userEvent.click(sheet.cell('C3'));
  // The same holds sideways: the new column D stands right behind B3:C3, so the sum of the row
  // becomes 300 + 200 + 1 = 501, while the running sum over column B isn't touched.
  applyToolbarAction({ command: 'insertColumnRight' });
  commitSheetEntry(sheet.cell('D3'), '1');
  expect(sheet.shown()[2]).toEqual(['Food', '300', '200', '1', '501', '1200']);
  // Four steps were made: a row, a figure, a column and another figure. The widening of the totals
  // has no step of its own and must go with the insertions.
  for (let steps = 0; steps < 4; steps++) performUndo();
  expect(sheet.shown()).toEqual(before);
});

test('a total that stands beside the rows adds up all of them, however they are sorted', async () => {
  const sheet = openSheet([
    ['Item', 'Price', 'All'],
    ['Soup', '4', '=SUM(B2:B3)'],
    ['Bread', '3', ''],
  ]);
  await userEvent.click(sheet.cell('A2'));
  // Soup moves to the third row and takes the total with it. A formula about its own row would be
  // renamed with the move, but this range covers the sorted rows as a whole and has to stay B2:B3;
  // shifted to B3:B4, it would give 4 instead of 7.
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(sheet.shown().slice(1)).toEqual([
    ['Bread', '3', ''],
    ['Soup', '4', '7'],
  ]);
});

test('a formatted total keeps its formula while one walks through it, and a percentage is typed as one', async () => {
  const sheet = openSheet([['1234.5'], ['=A1*2'], ['']]);
  await userEvent.click(sheet.cell('A1'));
  applyToolbarAction({
    command: 'gridNumberFormat',
    value: '{"kind":"currency","currency":"USD"}',
    scope: 'column',
  });
  expect(sheet.shown()).toEqual([['$1,234.50'], ['$2,469.00'], ['']]);
  // The arrows end in A2, where the first Enter opens the cell and the second closes it unchanged.
  // What is written back has to be the formula and not the shown "$2,469.00".
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowUp}{Enter}{Enter}');
  expect(sheet.cell('A2').getAttribute('data-lx-grid-formula')).toBe('=A1*2');
  await userEvent.click(sheet.cell('A3'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"percent"}' });
  // In a cell formatted as a percentage, 5 means 5 %, so the stored value is 0.05.
  await userEvent.keyboard('5{Enter}');
  expect(sheet.cell('A3').getAttribute('data-lx-grid-value')).toBe('0.05');
});

test('more and fewer decimals go on from what each cell shows', async () => {
  const sheet = openSheet([['0.05', '1234.5', '7', 'text']]);
  const format = (at: string, kind: object) => {
    arriveAtGridCell(sheet.cell(at));
    applyToolbarAction({ command: 'gridNumberFormat', value: JSON.stringify(kind) });
  };
  format('A1', { kind: 'percent' });
  format('B1', { kind: 'currency', currency: 'USD' });
  setGridSelection(sheet.cell('A1'), sheet.cell('D1'));
  const change = (decimalsBy: number) =>
    applyToolbarAction({ command: 'gridNumberFormat', value: JSON.stringify({ decimalsBy }) });
  // Each cell starts from its own number of decimals: $1,234.50 loses one, while 5% and 7 have
  // none to lose and stay. One more afterwards gives 5.0% and 7.0, so the steps below zero weren't
  // counted. Text is passed over.
  change(-1);
  expect(sheet.shown()).toEqual([['5%', '$1,234.5', '7', 'text']]);
  change(1);
  expect(sheet.shown()).toEqual([['5.0%', '$1,234.50', '7.0', 'text']]);
});

test('a copied block brings its formulas, and a table from elsewhere grows the sheet', async () => {
  const sheet = openSheet([['2', '=A1*10']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  // One DataTransfer serves as the clipboard for copy and paste alike, so the paste finds whatever
  // formats the copy wrote. The events are sent by hand to the focused element, as the sheet would
  // get them from the browser.
  const data = new DataTransfer();
  const send = (type: string) =>
    document.activeElement!.dispatchEvent(
      new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }),
    );
  send('copy');
  expect(data.getData('text/plain')).toBe('2\t20');
  await userEvent.click(sheet.cell('A3'));
  // The plain text carries just the results, but within the sheet the formula comes along and
  // moves by two rows: =A1*10 becomes =A3*10.
  send('paste');
  expect(sheet.shown()).toEqual([
    ['2', '20'],
    ['', ''],
    ['2', '20'],
  ]);
  expect(sheet.cell('B3').getAttribute('data-lx-grid-formula')).toBe('=A3*10');
  // What the first copy left has to be cleared, or its own formats could win over the plain text.
  // That text is then split at tabs and line breaks, starting at C1, so z and w land in C2 and D2
  // and the sheet gets two more columns, which one undo removes.
  data.clearData();
  data.setData('text/plain', 'x\ty\nz\tw\n');
  await userEvent.click(sheet.cell('C1'));
  send('paste');
  expect(sheet.shown()[1]).toEqual(['', '', 'z', 'w']);
  performUndo();
  expect(sheet.shown()[0]).toEqual(['2', '20']);
});

test('a formula that is only read stays, and what was cut keeps its references and its format', async () => {
  const sheet = openSheet([['2', '=SUM(A1:A1)', '']]);
  await userEvent.dblClick(sheet.cell('B1'));
  // The formula was opened, but nothing was typed in it. The press on A1 therefore just leaves it
  // and doesn't put a reference in.
  await userEvent.click(sheet.cell('A1'));
  expect(sheet.cell('B1').getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:A1)');
  await userEvent.click(sheet.cell('B1'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"percent"}' });
  const data = new DataTransfer();
  // dispatchEvent returns false when a listener has called preventDefault. False thus means that
  // the sheet did the cutting or pasting itself and the browser has nothing left to do.
  const isLeftToBrowser = (type: string) =>
    document.activeElement!.dispatchEvent(
      new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }),
    );
  expect(isLeftToBrowser('cut')).toBe(false);
  await userEvent.click(sheet.cell('C1'));
  expect(isLeftToBrowser('paste')).toBe(false);
  // A copy would be shifted to =SUM(B1:B1) on its way from B1 to C1. What is cut is moved and
  // still names A1, and the percent format goes with it: 2 is shown as 200%.
  expect(sheet.shown()).toEqual([['2', '', '200%']]);
  expect(sheet.cell('C1').getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:A1)');
});

test('a formula that is only read stays also after another one was given up in the bar', async () => {
  const sheet = openSheet([['1', '2', '=A1+B1', '']]);
  await userEvent.click(sheet.cell('D1'));
  await userEvent.click(document.querySelector('.lxk-gridbar input')!);
  await userEvent.keyboard('=');
  // This press puts an open reference into the bar, and Escape drops it. If the sheet still held
  // that reference as open, the later press on A1 would write it into the formula of C1, which is
  // merely being read.
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Escape}');
  await userEvent.dblClick(sheet.cell('C1'));
  await userEvent.click(sheet.cell('A1'));
  expect(sheet.shown()).toEqual([['1', '2', '3', '']]);
});

test('cutting an empty cell leaves what was copied before', async () => {
  const sheet = openSheet([['2', '', '']]);
  const data = new DataTransfer();
  const send = (type: string) =>
    document.activeElement!.dispatchEvent(
      new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }),
    );
  await userEvent.click(sheet.cell('A1'));
  send('copy');
  await userEvent.click(sheet.cell('B1'));
  // The sheet handles the event, so the browser doesn't cut either, but the clipboard is left
  // alone. The toolbar command takes another way to the same cut and has to spare the clipboard,
  // too.
  expect(send('cut')).toBe(false);
  expect(data.getData('text/plain')).toBe('2');
  applyToolbarAction({ command: 'gridCut' });
  await userEvent.click(sheet.cell('C1'));
  send('paste');
  expect(sheet.shown()).toEqual([['2', '', '2']]);
});

test('formulas follow cells that were cut, to where they are pasted first', async () => {
  const sheet = openSheet([
    ['2', '=A1*10', '=SUM(A1:B1)', '=SUM(A1:C1)'],
    ['', '', '', ''],
  ]);
  const data = new DataTransfer();
  const send = (type: string) =>
    document.activeElement!.dispatchEvent(
      new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }),
    );
  const formulas = () =>
    [...sheet.table().querySelectorAll('[data-lx-grid-formula]')].map((cell) =>
      cell.getAttribute('data-lx-grid-formula'),
    );
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  send('cut');
  await userEvent.click(sheet.cell('A2'));
  send('paste');
  // The attributes come in document order: C1, D1, then B2. A1:B1 was moved as a whole, so C1
  // follows it to A2:B2. D1 names A1:C1, of which just a part was moved, and stays as it is.
  // Within the block, =A1*10 has become =A2*10.
  expect(formulas()).toEqual(['=SUM(A2:B2)', '=SUM(A1:C1)', '=A2*10']);
  expect(sheet.cell('C1').textContent).toBe('22');
  await userEvent.click(sheet.cell('A3'));
  send('paste');
  // The second paste is a plain repetition: the formulas that followed the first one stay with it,
  // and the new cell in B3 names A2 as well. The cut and the two pastes then take three undos.
  expect(formulas()).toEqual(['=SUM(A2:B2)', '=SUM(A1:C1)', '=A2*10', '=A2*10']);
  performUndo();
  performUndo();
  performUndo();
  expect(formulas()).toEqual(['=A1*10', '=SUM(A1:B1)', '=SUM(A1:C1)']);
});

test('a total that is cut stays the place of its linked value where it is pasted first', async () => {
  const sheet = openSheet([['2', '<span data-lx-var="v-1">20</span>', '', '']]);
  sheet.cell('B1').setAttribute('data-lx-grid-formula', '=A1*10');
  const data = new DataTransfer();
  const send = (type: string) =>
    document.activeElement!.dispatchEvent(
      new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }),
    );
  await userEvent.click(sheet.cell('B1'));
  send('cut');
  // The first paste moves the marked span to C1, and the second brings just the figure to D1.
  // Otherwise two places would claim the same linked value.
  for (const at of ['C1', 'D1']) {
    await userEvent.click(sheet.cell(at));
    send('paste');
  }
  expect(sheet.shown()).toEqual([['2', '', '20', '20']]);
  const places = ['C1', 'D1'].map((at) => sheet.cell(at).querySelector('[data-lx-var]')?.textContent);
  expect(places).toEqual(['20', undefined]);
});

test('what is typed over a bold or red cell looks like it', async () => {
  const sheet = openSheet([['<strong>Old</strong>', '<b><span style="color: red">Old</span></b>', 'Old']]);
  for (const at of ['A1', 'B1', 'C1']) {
    await userEvent.click(sheet.cell(at));
    await userEvent.keyboard('New{Enter}');
  }
  // The new word takes the place of the old text inside its elements, at both depths, and a cell
  // without them gets none.
  expect(sheet.saved()).toContain(
    '<td><strong>New</strong></td><td><b><span style="color: red">New</span></b></td><td>New</td>',
  );
  await userEvent.click(sheet.cell('A1'));
  // Giving up has to restore the markup of the cell as well as its text, since typing had already
  // replaced the content.
  await userEvent.keyboard('x{Escape}');
  expect(sheet.cell('A1').innerHTML).toBe('<strong>New</strong>');
});

test('after a row is inserted, and after that is undone, one types where the mark is', async () => {
  const sheet = openSheet([['1'], ['2']]);
  await userEvent.click(sheet.cell('A2'));
  applyToolbarAction({ command: 'insertRowAbove' });
  // After the insertion, the new second row is the one to type in. After the two undos, this row
  // is gone and the mark stands on the old second row, so the 7 replaces the 2 there.
  await userEvent.keyboard('5{Enter}');
  expect(sheet.shown()).toEqual([['1'], ['5'], ['2']]);
  performUndo();
  performUndo();
  await userEvent.keyboard('7{Enter}');
  expect(sheet.shown()).toEqual([['1'], ['7']]);
});

test('what is typed below a long table travels without the rows before, and is taken back like everything else', () => {
  const sheet = openSheet([['=SUM(B2:B2001)', '1'], ...Array.from({ length: 2000 }, () => ['x', '1'])]);
  // Pads the table on screen to 2010 rows, so that B2003 can be addressed although the data ends
  // with row 2001.
  padTable(sheet.table(), 2010);
  const before = sheet.saved();
  const posted = () =>
    sheet.posted.filter(({ channel }) => channel === 'operation').map(({ payload }) => payload);
  sheet.posted.length = 0;
  commitSheetEntry(sheet.cell('B2003'), '7');
  const after = sheet.saved();
  // Counted from zero, the data fills rows 0 to 2000. Writing into B2003 therefore adds row 2001,
  // which is empty, and row 2002 with the 7. The message names where this tail starts, how many
  // rows it replaces and their HTML, and the ids are made from the table's id and the row number.
  const rows =
    '<tr data-lumivex-ele-id="grid-2001"><td></td><td></td></tr>' +
    '<tr data-lumivex-ele-id="grid-2002"><td></td><td data-lx-grid-num="">7</td></tr>';
  expect(posted()).toMatchObject([{ type: 'sheetCells', tail: { from: 2001, gone: 0, html: rows } }]);
  // Taking it back is told in the same form: from row 2001 on, two rows go and nothing comes. The
  // long texts are compared beforehand, so that a failure prints a boolean and not thousands of
  // rows.
  performUndo();
  expect([sheet.saved() === before, posted()[1]]).toMatchObject([
    true,
    { tail: { from: 2001, gone: 2, html: '' } },
  ]);
  performRedo();
  expect(sheet.saved() === after).toBe(true);
  // Somebody else writes there, too: only the person's own cell is taken back.
  sheet.cell('A2003').textContent = 'theirs';
  performUndo();
  expect(sheet.shown().slice(2001)).toEqual([
    ['', ''],
    ['theirs', ''],
  ]);
});

test('the corner selects the whole sheet, and one types where the mark is', async () => {
  const sheet = openSheet([
    ['1', '2'],
    ['3', '4'],
  ]);
  await userEvent.click(sheet.table().querySelector('[data-lxp-corner]')!);
  // The selection ends with the data and leaves out the padding around it. The label of the range
  // is polled, as it may be written a moment later than the selection.
  expect(gridSelectionCells().map(({ textContent }) => textContent)).toEqual(['1', '2', '3', '4']);
  await expect.poll(() => document.querySelector('.lxk-grid-ref')?.textContent).toBe('A1:B2');
  await userEvent.keyboard('7{Enter}');
  expect(sheet.shown()).toEqual([
    ['7', '2'],
    ['3', '4'],
  ]);
});

test('a formula may name cells below the data, and a bold total stays bold', async () => {
  const sheet = openSheet([['900', '=A1*2']]);
  await userEvent.click(sheet.cell('B1'));
  await userEvent.keyboard('{Control>}b{/Control}');
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('4{Enter}');
  // A recalculated result has to be written inside the bold element, not over it: 4 * 2 stands in
  // the b.
  expect(sheet.cell('B1').innerHTML).toBe('<b>8</b>');
  await userEvent.click(sheet.cell('C1'));
  await userEvent.keyboard('=SUM(A1:A120){Enter}');
  expect(sheet.cell('C1').textContent).toBe('4');
  // Naming A120 makes the sheet 120 rows long, though just the first holds figures. The one undo
  // has to take these rows away together with the formula.
  expect(sheet.shown()).toHaveLength(120);
  performUndo();
  expect(sheet.shown()).toEqual([['4', '8']]);
});

test('a total that somebody tells who hasn’t heard of the person’s figure is right at once, and they hear of it with the next one', () => {
  const sheet = openSheet([
    ['1', '2', '=A1+B1'],
    ['', '', '=C1*10'],
  ]);
  commitSheetEntry(sheet.cell('A1'), '5');
  // The sender still had 1 in A1 and so worked out 1 + 11 = 12. Here A1 is already 5, so the
  // result that was sent has to be replaced by 5 + 11 = 16, and C2, which depends on it, becomes
  // 160.
  const total = sheet.cell('C1').outerHTML.replace('>7<', '>12<');
  const cells = [
    { r: 0, c: 1, html: '<td data-lx-grid-num="">11</td>' },
    { r: 0, c: 2, html: total },
  ];
  // What is half typed doesn't count yet.
  sheetEntry.begin(sheet.cell('A1'), '6');
  applyRemoteSheetCells(sheet.table(), { tableId: 'grid', cells } as never);
  expect(sheet.shown()).toEqual([
    ['5', '11', '16'],
    ['', '', '160'],
  ]);
  sheetEntry.revert();
  sheet.posted.length = 0;
  commitSheetEntry(sheet.cell('A2'), 'Bread');
  const [told] = sheet.posted.filter(({ channel }) => channel === 'operation');
  const texts = (told!.payload.cells as { html: string }[]).map(({ html }) => html.replace(/<[^>]*>/g, ''));
  // The message about A2 also carries the two corrected results, as the others have been left with
  // 12 so far. Undoing it takes back the word alone and not the figures that came with it.
  expect(texts).toEqual(['Bread', '16', '160']);
  performUndo();
  expect(sheet.shown()[0]).toEqual(['5', '11', '16']);
});

test('others see in which cell the person is, also after Enter', async () => {
  const sheet = openSheet([['1'], ['2']]);
  await userEvent.click(sheet.cell('A1'));
  // The id is fetched before typing, so it is known which cell Enter should lead to. Telling the
  // cell that was just left would show the person one row too high.
  const below = getOrAssignElementId(sheet.cell('A2'));
  await userEvent.keyboard('5{Enter}');
  const told = sheet.posted.findLast(({ channel }) => channel === 'cursor-position');
  expect(told!.payload).toEqual({ elementId: below });
});

test('results that are told by somebody who hasn’t heard of a new column leave the formulas as they are', () => {
  const sheet = openSheet([['1', '2', '=A1+B1']]);
  // Gives ids to the rows and the cells that hold data, leaving out the padding columns. Through
  // these ids, cells can be found again after their addresses have changed.
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const id = (at: string) => ` data-lumivex-ele-id="${getOrAssignElementId(sheet.cell(at))}"`;
  const cells = [
    { r: 0, c: 1, html: `<td${id('B1')}>7</td>` },
    { r: 0, c: 2, html: `<td${id('C1')} data-lx-grid-formula="=A1+B1">8</td>` },
  ];
  // The cells above were written down before this insertion, with the old columns and formula
  // names. Their ids have to decide: the 7 goes to what is now C1, and the formula keeps =B1+C1,
  // which gives 1 + 7 = 8.
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'insertColumnLeft' });
  applyRemoteSheetCells(sheet.table(), { tableId: 'grid', cells } as never);
  expect(sheet.cell('D1').getAttribute(FORMULA)).toBe('=B1+C1');
  expect(sheet.shown()).toEqual([['', '1', '7', '8']]);
  // The next version has it as it was told, too.
  const follow = sheets.holdRowOfEntry();
  sheet.cell('D1').setAttribute(FORMULA, '=A1+B1');
  follow();
  expect(sheet.cell('D1').getAttribute(FORMULA)).toBe('=B1+C1');
});

test('a result that somebody told who had the formula in another row leaves the formula as it is', () => {
  const sheet = openSheet([
    ['1', '=A1*3'],
    ['5', '=A2*3'],
  ]);
  // The sender had this row second, so its formula says A2 and its result 15. Taken over as told,
  // it would make the first row count with the figure of the second; the sheet keeps =A1*3 and its
  // own 3.
  const cells = [{ r: 0, c: 1, html: '<td data-lx-grid-formula="=A2*3">15</td>' }];
  applyRemoteSheetCells(sheet.table(), { tableId: 'grid', cells } as never);
  expect(sheet.cell('B1').getAttribute(FORMULA)).toBe('=A1*3');
  expect(sheet.shown()[0]).toEqual(['1', '3']);
});

test('what somebody types in a row while it is deleted doesn’t land in the next one', () => {
  const sheet = openSheet([['Bread'], ['Soup'], ['Tea']]);
  for (const id of ['A1', 'A2', 'A3']) sheet.cell(id).setAttribute('data-lumivex-ele-id', id);
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'deleteRow' });
  const tell = (id: string, text: string) => {
    const cells = [{ r: 1, c: 0, html: `<td data-lumivex-ele-id="${id}">${text}</td>` }];
    applyRemoteSheetCells(sheet.table(), { tableId: 'grid', cells } as never);
  };
  // Tea has moved up to the place that the message names. The id of the deleted cell isn't found,
  // so the message is dropped instead of falling back to row and column. The next one, for the
  // same place with Tea's id, is taken.
  tell('A2', 'Cake');
  expect(sheet.shown()).toEqual([['Bread'], ['Tea']]);
  tell('A3', 'Milk');
  expect(sheet.shown()).toEqual([['Bread'], ['Milk']]);
});

test('a row that others delete while one is in the middle of a word stays; whoever has only chosen a cell goes on in the next row', async () => {
  const sheet = openSheet([['1', '=A1*2'], ['2', '=A2*2'], ['3', '=A3*2'], ['=SUM(A1:A3)']]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const formulas = () => ['B1', 'B2', 'B3', 'A4'].map((at) => sheet.cell(at).getAttribute(FORMULA));
  // Plays a deletion by somebody else: the formulas get the names they have without the second
  // row, and then the row goes. The calls of holdRowOfEntry and follow have to enclose all of it,
  // as the one notes the state before and the other compares with it.
  const deleteTwo = () => {
    const follow = sheets.holdRowOfEntry();
    for (const [at, formula] of Object.entries({ B3: '=A2*2', A4: '=SUM(A1:A2)' }))
      sheet.cell(at).setAttribute(FORMULA, formula);
    sheet.cell('A2').parentElement!.remove();
    follow();
  };
  arriveAtGridCell(sheet.cell('A2'));
  await userEvent.keyboard('4');
  deleteTwo();
  await userEvent.keyboard('5{Enter}');
  // The 4 was typed before the deletion and the 5 after it, so the word went on without a break.
  // The row is back and counts: 45 * 2 = 90, and 1 + 45 + 3 = 49.
  expect(sheet.shown()).toEqual([['1', '2'], ['45', '90'], ['3', '6'], ['49']]);
  expect(formulas()).toEqual(['=A1*2', '=A2*2', '=A3*2', '=SUM(A1:A3)']);
  arriveAtGridCell(sheet.cell('A2'));
  deleteTwo();
  await userEvent.keyboard('7{Enter}');
  // Now nothing was being typed, so the row stays deleted. The mark has passed to the row that
  // held 3, where 7 takes its place: 7 * 2 = 14, and 1 + 7 = 8.
  expect(sheet.shown()).toEqual([['1', '2'], ['7', '14'], ['8']]);
});

test('when a row that the person has deleted comes back, as somebody was writing in it, it is whole, and all formulas name their old cells again', async () => {
  const sheet = openSheet([['1', '=A2'], ['2', '=A2*2'], ['3', '=A3*2'], ['=SUM(A1:A2)']]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const row = sheet.cell('A2').closest('tr')!;
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'deleteRow' });
  const formulas = () => ['B1', 'B2', 'B3', 'A4'].map((at) => sheet.cell(at)?.getAttribute(FORMULA));
  expect(formulas().slice(0, 2)).toEqual(['=#REF!', '=A2*2']);
  // Somebody has written another formula since.
  sheet.cell('A3').setAttribute(FORMULA, '=SUM(A1:A1)+1');
  // The row comes back damaged, with one of its cells emptied, as it may reach the page through
  // somebody else's version. The sheet has to fill it in from what it remembers of the deletion.
  row.cells[1]!.replaceWith(document.createElement('td'));
  sheet.cell('A1').parentElement!.after(row);
  sheets.settleResults();
  // #REF! has become A2 again, and the names below have moved down by one. The last formula was
  // changed after the deletion, so the remembered one must not replace it. The work is done with a
  // delay, hence the polling.
  await expect.poll(formulas).toEqual(['=A2', '=A2*2', '=A3*2', '=SUM(A1:A1)+1']);
  expect(sheet.shown().slice(0, 3)).toEqual([
    ['1', '2'],
    ['2', '4'],
    ['3', '6'],
  ]);
});

test('a deleted row that comes back much later, with an older version of the page, is as it was then', async () => {
  const sheet = openSheet([['1'], ['2', 'written since'], ['3']]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const later = sheet.cell('B2');
  const row = later.parentElement!;
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'deleteRow' });
  // Sets the clock ten minutes ahead, so that the deletion counts as long past. Unlike a row that
  // returns soon, this one must not be filled in from memory.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000);
  later.textContent = '';
  sheet.cell('A1').parentElement!.after(row);
  sheets.settleResults();
  // The test expects that nothing happens, and polling would succeed at once. So it waits long
  // enough for a delayed repair to show itself.
  await new Promise((resolve) => setTimeout(resolve, 400));
  clock.mockRestore();
  expect(later.textContent).toBe('');
  expect(later.isConnected).toBe(true);
});

test('two browsers that come to another last digit don’t tell each other for ever', () => {
  // Just these timers are faked, so that the waiting of many rounds can be skipped while the rest
  // of the browser keeps its own time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const sheet = openSheet([['1'], ['=A1/3']]);
  const cell = { r: 1, c: 0, html: sheet.cell('A2').outerHTML.replaceAll('0.33333', '0.33334') };
  // One round: the other browser tells its 0.33334 again, the time for an answer passes, and it is
  // noted whether this sheet has posted a result of its own. The list is emptied first, so that
  // earlier answers don't count.
  const answers = () => {
    sheet.posted.length = 0;
    applyRemoteOperation({ type: 'sheetCells', tableId: 'grid', cells: [cell] } as never, { seq: 1 });
    vi.advanceTimersByTime(3100);
    return sheet.posted.some(({ channel }) => channel === 'operation');
  };
  const answered = Array.from({ length: 15 }, answers);
  vi.useRealTimers();
  // The first difference is answered, as it could be a figure that is out of date. Both sides work
  // with correct figures here, so the answers have to stop at some point within the fifteen
  // rounds.
  expect(answered[0]).toBe(true);
  expect(answered.at(-1)).toBe(false);
});

test('after others have deleted the row in which one was typing, the next number takes the place of what its cell held', async () => {
  const sheet = openSheet([['1'], ['2'], ['3']]);
  await userEvent.click(sheet.cell('A2'));
  await userEvent.keyboard('7');
  sheet.cell('A2').parentElement!.remove();
  // The row was removed directly on the table, without the person's doing. passOver is called
  // after such changes, so that they aren't taken for the person's own in the next step.
  sheetJournal.passOver(sheet.table());
  await userEvent.click(sheet.cell('A2'));
  await userEvent.keyboard('5{Enter}');
  expect(sheet.shown()).toEqual([['1'], ['5']]);
  // One cell in the message means that neither the half typed 7 nor the removed row is sent along.
  // The undo then gives back the 3 that the cell held before the 5, not the 2 of the deleted row.
  expect(sheet.posted.find(({ channel }) => channel === 'operation')?.payload.cells).toHaveLength(1);
  performUndo();
  expect(sheet.shown()).toEqual([['1'], ['3']]);
});

test('where only rows have ids, what is typed while others sort them stays in its row, and is taken back there', () => {
  const sheet = openSheet([
    ['Bread', '1'],
    ['Soup', '2'],
    ['Tea', '3'],
  ]);
  const [bread, soup, tea] = ['A1', 'A2', 'A3'].map((at) => sheet.cell(at).parentElement!);
  for (const [at, row] of [bread, soup, tea].entries()) row!.setAttribute('data-lumivex-ele-id', `row${at}`);
  commitSheetEntry(sheet.cell('B1'), '7');
  expect(sheet.posted.find(({ channel }) => channel === 'operation')?.payload.cells).toMatchObject([
    { r: 0, c: 1, rowId: 'row0' },
  ]);
  // Bread now comes last, and Soup first. The message below still says r: 1 for Soup, so its rowId
  // has to decide; the other one names a row that isn't there and is dropped, although a second
  // row exists.
  tea!.after(bread!);
  const cells = [
    { r: 1, c: 1, rowId: 'row1', html: '<td>8</td>' },
    { r: 1, c: 1, rowId: 'gone', html: '<td>9</td>' },
  ];
  applyRemoteSheetCells(sheet.table(), { tableId: 'grid', cells } as never);
  expect(sheet.shown()).toEqual([
    ['Soup', '8'],
    ['Tea', '3'],
    ['Bread', '7'],
  ]);
  // The step was made in the first row, but Bread stands in the third by now. The old 1 has to be
  // put back beside Bread and not into the first row, where Soup is.
  performUndo();
  expect(sheet.shown()[2]).toEqual(['Bread', '1']);
});

test('others sort the rows while a formula is typed or taken back: it names the cells of its row', () => {
  const sheet = openSheet([
    ['1', '=A1*3'],
    ['5', ''],
  ]);
  const [one, two] = ['A1', 'A2'].map((at) => sheet.cell(at).parentElement!);
  for (const [at, row] of [one, two].entries()) row!.setAttribute('data-lumivex-ele-id', `row${at}`);
  commitSheetEntry(sheet.cell('B1'), '=A1*4');
  sheetEntry.begin(sheet.cell('B2'), '=A2*');
  const follow = sheets.holdRowOfEntry();
  two!.after(one!);
  sheet.table().setAttribute('data-lx-grid-sort', '0:desc');
  sheetJournal.passOver(sheet.table());
  follow();
  // Goes on typing at the caret without a key, so it also checks that the caret is still within
  // the formula. The entry began as =A2* in the second row; that row is the first now, so it has
  // to end as =A1*2.
  getSelection()!.getRangeAt(0).insertNode(new Text('2'));
  sheetEntry.flush();
  const formulas = () => ['B1', 'B2'].map((at) => sheet.cell(at).getAttribute('data-lx-grid-formula'));
  expect(formulas()).toEqual(['=A1*2', '=A1*4']);
  performUndo();
  performUndo();
  // The formula that comes back was =A1*3 in the first row. Its row stands second now, so it
  // returns as =A2*3.
  expect(formulas()).toEqual([null, '=A2*3']);
});

test('a sheet is put in its old order again with what others have typed in it since', () => {
  const sheet = openSheet([
    ['Item', 'Price'],
    ['Tea', '1'],
    ['Bread', '2'],
    ['Soup', '3'],
  ]);
  for (const el of sheet.table().querySelectorAll('tbody, tr, td:not([data-lxp-padcol])'))
    getOrAssignElementId(el);
  const bread = sheet.cell('B3');
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  const html = `<td data-lumivex-ele-id="${getOrAssignElementId(bread)}">7</td>`;
  // After sorting, Bread is in the second row of the table, so position and id agree here, and the
  // 7 reaches it in its new place.
  const cells = [{ r: 1, c: 1, html }];
  applyRemoteOperation({ type: 'sheetCells', tableId: 'grid', cells } as never, { seq: 1 });
  expect(sheet.shown()[1]).toEqual(['Bread', '7']);
  // The undo has to move the rows back and not write the old HTML again. Otherwise Bread would get
  // its old 2, and the 7 that somebody else has typed would be lost.
  performUndo();
  expect(sheet.shown().slice(1)).toEqual([
    ['Tea', '1'],
    ['Bread', '7'],
    ['Soup', '3'],
  ]);
});

test('others put a column in while a formula is typed, written or taken back: it names the same cells', async () => {
  const sheet = openSheet([
    ['1', '2', '=B1*3'],
    ['5', '6', ''],
  ]);
  for (const at of ['A1', 'A2']) getOrAssignElementId(sheet.cell(at).parentElement!);
  commitSheetEntry(sheet.cell('C1'), '=A1+B1');
  sheetEntry.begin(sheet.cell('C2'), '=B2*');
  const follow = sheets.holdRowOfEntry();
  // Puts a cell in before column B in both rows, which moves the old B to C and the old C to D.
  // The formulas are left as they were, so the sheet has to rename them: =A1+B1 to =A1+C1, and the
  // begun =B2* to =C2*.
  for (const at of ['B1', 'B2']) sheet.cell(at).before(document.createElement('td'));
  sheetJournal.passOver(sheet.table());
  follow();
  sheets.settleResults();
  getSelection()!.getRangeAt(0).insertNode(new Text('2'));
  sheetEntry.flush();
  const formulas = () => ['D1', 'D2'].map((at) => sheet.cell(at).getAttribute('data-lx-grid-formula'));
  await expect.poll(formulas).toEqual(['=A1+C1', '=C2*2']);
  performUndo();
  performUndo();
  // The first undo removes the formula that was just typed, the second brings back the earlier
  // =B1*3. It was remembered with its old name, but has to return as =C1*3, since its figure now
  // stands there.
  expect(formulas()).toEqual(['=C1*3', null]);
});

test('a formula that is taken back and made again names the same cells after others have merged the title above them', () => {
  const sheet = openSheet([
    ['Costs', '', ''],
    ['1', '2', ''],
  ]);
  getOrAssignElementId(sheet.cell('A2').parentElement!);
  commitSheetEntry(sheet.cell('C2'), '=A2+B2');
  // Both cells are fetched before the change, because after the merge B1 would lead to the title,
  // too. The first row then has one cell less, but no column has gone: C2 has to stay C2, and the
  // redone =A2+B2 gives 3 again.
  const [title, besideIt] = ['A1', 'B1'].map(sheet.cell);
  besideIt!.remove();
  title!.colSpan = 2;
  sheetJournal.passOver(sheet.table());
  performUndo();
  expect(sheet.shown()[1]).toEqual(['1', '2', '']);
  performRedo();
  expect(sheet.shown()[1]).toEqual(['1', '2', '3']);
});

test('coloured words of a large sheet have no ids, as its cells have none', () => {
  const sheet = openSheet(Array.from({ length: 300 }, () => Array.from({ length: 7 }, () => 'x')));
  setGridSelection(sheet.cell('A1'), sheet.cell('B2'));
  applyToolbarAction({ command: 'foreColor', value: '#cc0000' });
  // Four cells were coloured, so four spans are new among the 2100 cells. An id on one of them
  // would stand out in a table whose cells do without.
  expect(sheet.table().querySelectorAll('td > span')).toHaveLength(4);
  expect(sheet.table().querySelector('td [data-lumivex-ele-id]')).toBeNull();
});

test('whoever corrects a formula that somebody else has just changed is not corrected', async () => {
  const sheet = openSheet([['1'], ['2'], ['4'], ['=SUM(A1:A1)']]);
  commitSheetEntry(sheet.cell('A4'), '=SUM(A1:A2)');
  const html = '<td data-lx-grid-formula="=SUM(A1:A3)" data-lx-grid-num="">7</td>';
  // The other person widens the total to A3, right after this sheet has written A2. Their formula
  // has to stand: 1 + 2 + 4 = 7.
  applyRemoteOperation({ type: 'sheetCells', tableId: 'grid', cells: [{ r: 3, c: 0, html }] } as never);
  // A moment later, the page's text says which cells it names.
  sheet.cell('A4').setAttribute(FORMULA, '=SUM(A1:A3)');
  // Leaves time for a delayed repair, which might take the newer formula for a mistake and put the
  // person's own back.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(sheet.cell('A4').getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:A3)');
});

test.each([
  ['written', ''],
  ['corrected', '=SUM(B1:B1)'],
])('a total that somebody has just %s counts a row that others put in above it', async (_, before) => {
  const sheet = openSheet([
    ['Tea', '1'],
    ['Soup', '2'],
    ['All', before],
  ]);
  for (const at of ['A1', 'A2', 'A3']) getOrAssignElementId(sheet.cell(at).parentElement!);
  commitSheetEntry(sheet.cell('B3'), '=SUM(B1:B2)');
  const total = sheet.cell('B3');
  // The row that others add is made from a copy of the total's row. The copied id has to go first,
  // as two rows with one id couldn't be told apart, and the total in it is replaced by a plain 4.
  const row = total.parentElement!.cloneNode(true) as HTMLTableRowElement;
  row.removeAttribute('data-lumivex-ele-id');
  getOrAssignElementId(row);
  row.cells[2]!.replaceWith(document.createElement('td'));
  row.cells[2]!.textContent = '4';
  total.parentElement!.before(row);
  // The others have already widened the formula to the new row. The sheet remembers =SUM(B1:B2) as
  // its own recent entry, and must neither put that back nor widen the range a second time.
  total.setAttribute(FORMULA, '=SUM(B1:B3)');
  sheetJournal.passOver(sheet.table());
  sheets.settleResults();
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(total.getAttribute(FORMULA)).toBe('=SUM(B1:B3)');
});

test('words that are replaced count anew, in one step', () => {
  const sheet = openSheet([['10'], ['5'], ['=SUM(A1:A2)']]);
  const totals = () => sheet.shown().flat().slice(0, 3);
  const find = { query: '10', caseSensitive: false, wholeWord: false, useRegex: false };
  sheet.hear('find:highlight', find);
  // Replacing has to set off the calculation, 100 + 5 = 105, and the new total belongs to the same
  // undo step as the word.
  sheet.hear('find:replaceAll', { replacement: '100' });
  expect(totals()).toEqual(['100', '5', '105']);
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(totals()).toEqual(['10', '5', '15']);
  // The shown total, 15, has a 5 in it as well, but it is a result and not a text to be edited.
  // One replacement is reported, and the total is worked out again as 10 + 7 = 17.
  expect(applyReplacements([{ find: '5', replace: '7' }])).toBe(1);
  expect(totals()).toEqual(['10', '7', '17']);
});

test('an amount that its format shows, as those of a workbook, is replaced by another one', () => {
  const sheet = openSheet([['19%'], ['=A1*100']]);
  const rate = sheet.cell('A1');
  rate.setAttribute('data-lx-grid-format', 'percent');
  // The amount is kept apart from the text that shows it. If the replacement changed the text
  // alone, the cell would show 20% and still count as 0.19, and the formula below would stay at
  // 19.
  rate.setAttribute('data-lx-grid-value', '0.19');
  sheet.hear('find:highlight', { query: '19%', caseSensitive: false, wholeWord: false, useRegex: false });
  sheet.hear('find:replaceAll', { replacement: '20%' });
  expect(sheet.shown().flat().slice(0, 2)).toEqual(['20%', '20']);
});

test.each([
  ['half', 'way', 'halfway'],
  ['=1+', '2', '3'],
  ['12', '5', '$125.00', '{"kind":"currency","currency":"USD"}'],
])(
  '"%s" in a cell goes along when the page is left without Enter, and can be written on',
  async (begun, rest, shown, format = '') => {
    const sheet = openSheet([['old'], ['']]);
    await userEvent.click(sheet.cell('A1'));
    applyToolbarAction({ command: 'gridNumberFormat', value: format });
    await userEvent.keyboard(begun);
    sheet.hear('typing:flush', { id: 'a' });
    const told = sheet.posted.map(({ channel }) => channel);
    // A missing message has the index -1, which would pass as earlier than the answer. So its
    // presence is checked first, and its order second: what is typed has to be on its way before
    // the page hears that it may go.
    expect(told.indexOf('operation')).toBeGreaterThanOrEqual(0);
    expect(told.indexOf('operation')).toBeLessThan(told.indexOf('typing:flushed'));
    expect(JSON.stringify(sheet.posted)).toContain(begun);
    // The entry is still open after it was sent, and the rest is added to it. For "=1+", that
    // turns an unfinished formula into one that gives 3, and 12 becomes 125 before its currency
    // format is shown.
    await userEvent.keyboard(`${rest}{Enter}`);
    expect(sheet.shown()[0]).toEqual([shown]);
    performUndo();
    performUndo();
    expect(sheet.shown()[0]).toEqual(['old']);
  },
);

test('what is typed into a spare row goes along with the key that loads the page anew', async () => {
  const sheet = openSheet([['old']]);
  await userEvent.click(sheet.cell('A3'));
  await userEvent.keyboard('half');
  const sent = () => JSON.stringify(sheet.posted.filter(({ channel }) => channel === 'operation'));
  expect(sent()).not.toContain('half');
  // An event made by a script doesn't reload the page, so just the sheet's own handling of the key
  // is seen. The text has to be sent in it, as a real F5 leaves no later chance.
  sheet.cell('A3').dispatchEvent(new KeyboardEvent('keydown', { key: 'F5', bubbles: true }));
  expect(sent()).toContain('half');
  await userEvent.keyboard('way{Enter}');
  expect(sheet.shown()).toEqual([['old'], [''], ['halfway']]);
});

test('what is typed into the bar goes along, too, and can be written on there', async () => {
  const sheet = openSheet([['1', '=A1*2']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.fill(document.querySelector('.lxk-gridbar input')!, '4');
  sheet.hear('typing:flush', { id: 'a' });
  const told = sheet.posted.map(({ channel }) => channel);
  expect(told.indexOf('operation')).toBeGreaterThanOrEqual(0);
  expect(told.indexOf('operation')).toBeLessThan(told.indexOf('typing:flushed'));
  expect(sheet.shown()).toEqual([['4', '8']]);
  // After the flush, A1 already holds 4 and B1 8, yet the caret is still in the bar behind the 4.
  // The 0 makes it 40 instead of replacing it.
  await userEvent.keyboard('0{Enter}');
  expect(sheet.shown()).toEqual([['40', '80']]);
});

test('the caret stays within a formula when the page is left for a moment', async () => {
  const sheet = openSheet([['=1+3']]);
  await userEvent.click(sheet.cell('A1'));
  // The caret stands between + and 3, so the 2 makes =1+23, which is 24. If the flush sent the
  // caret to the end, it would become =1+32 and give 33.
  await userEvent.keyboard('{F2}{ArrowLeft}');
  sheet.hear('typing:flush', { id: 'a' });
  await userEvent.keyboard('2{Enter}');
  expect(sheet.shown()).toEqual([['24']]);
});

test.each([
  ['in the cell where it was found', [], ['rent', 'power', 'water']],
  ['where they have gone since', ['A2'], ['rent', 'water', 'power']],
])('whoever has looked something up in a sheet types on %s', async (_where, pressed, shown) => {
  const sheet = openSheet([['rent'], ['power'], ['power']]);
  await userEvent.click(sheet.cell('A1'));
  const find = { caseSensitive: false, wholeWord: false, useRegex: false };
  sheet.hear('find:highlight', { query: 'power', ...find });
  // One step leads from the first "power" in A2 to the second in A3. The empty query below ends
  // the search, and the mark stays where it led, unless another cell was pressed in between.
  sheet.hear('find:step', { by: 1 });
  for (const cell of pressed) await userEvent.click(sheet.cell(cell));
  sheet.hear('find:highlight', { query: '', ...find });
  await userEvent.keyboard('water{Enter}');
  expect(sheet.shown().flat()).toEqual(shown);
});

test('a series goes on where it is drawn, and a column is made wider in one step', async () => {
  const sheet = openSheet([
    ['10', '=A1*2'],
    ['20', '=A2*2'],
    ['', ''],
    ['', ''],
  ]);
  // Two rows are the pattern: 10 and 20 go on with 30 and 40, and the formulas are copied for
  // their new rows, =A3*2 and =A4*2. The column of the target cell just tells how wide the block
  // is.
  performGridFill([sheet.cell('A1'), sheet.cell('B1'), sheet.cell('A2'), sheet.cell('B2')], sheet.cell('B4'));
  expect(sheet.shown().slice(2)).toEqual([
    ['30', '60'],
    ['40', '80'],
  ]);
  const { right, top } = headsOf(sheet.table()).letters[0]!.getBoundingClientRect();
  const at = (type: string, x: number) =>
    document
      .elementFromPoint(x, top + 5)!
      .dispatchEvent(
        new PointerEvent(type, { clientX: x, clientY: top + 5, bubbles: true, cancelable: true, buttons: 1 }),
      );
  // The press falls on the last pixel of the column's head, and the pointer is then drawn 41
  // pixels to the right. The events go to whatever lies at that point, and together they add one
  // entry to the undo stack after that of the fill.
  at('pointerdown', right - 1);
  at('pointermove', right + 40);
  at('pointerup', right + 40);
  expect(undoManager.undoStack.length).toBe(2);
  expect(sheet.saved()).toContain('<col style="width: ');
});

// Two cells set the step, and its unit is read from them: 3.1. and 10.1. go on by weeks, firsts of
// a month by months, and Jan 31 with Feb 28 by the last days of months. The language decides how
// they are read: 28/02 is day first in French, and 1.000 € is a thousand in German. Words with a
// number, such as Room 5, are repeated.
test.each([
  ['en', '2027-01-01|2027-01-02', '2027-01-03|2027-01-04'],
  ['en', '1/30/2027|1/31/2027', '2/1/2027|2/2/2027'],
  ['en', 'Jan 31, 2027|Feb 28, 2027', 'Mar 31, 2027|Apr 30, 2027'],
  ['en', '8:30|9:00', '9:30|10:00'],
  ['en', '10%|20%', '30%|40%'],
  ['en', '$10|$20', '$30|$40'],
  ['en', '$1,900.50|$2,000.50', '$2,100.50|$2,200.50'],
  ['en', 'Room 5|Room 6', 'Room 5|Room 6'],
  ['de', '3.1.27|10.1.27', '17.1.27|24.1.27'],
  ['de', '1. Februar 2027|1. März 2027', '1. April 2027|1. Mai 2027'],
  ['de', '900 €|1.000 €', '1.100 €|1.200 €'],
  ['fr', '28/02/2027|01/03/2027', '02/03/2027|03/03/2027'],
])('in "%s", %s is drawn down to %s', (lang, begun, next) => {
  const sheet = openSheet(
    [...begun.split('|'), '', ''].map((text) => [text, '']),
    `lang="${lang}"`,
  );
  // The texts were put in as plain content, so the cells are committed first. That way the fill
  // starts from cells that have gone through the same step as typed ones.
  for (const cell of ['A1', 'A2']) commitGridCell(sheet.cell(cell));
  performGridFill([sheet.cell('A1'), sheet.cell('A2')], sheet.cell('A4'));
  expect(
    sheet
      .shown()
      .slice(2)
      .map(([text]) => text),
  ).toEqual(next.split('|'));
});

// Words count among the filled cells, but not among the numbers, so 1, 2 and text give a count of
// 3 and an average of 1.5. The sum of 0.1 and 0.2 has to be 0.3 without the trailing digits of
// binary fractions. A single cell or empty ones give no figures.
test.each([
  [['1', '2', 'text'], 'sum 3, average 1.5, min 1, max 2, count 3, countNumbers 2'],
  [['0.1', '0.2'], 'sum 0.3, average 0.15, min 0.1, max 0.2, count 2, countNumbers 2'],
  [['a', 'b'], 'count 2'],
  [['', ''], ''],
  [['5'], ''],
])('the figures of %j are %j', (texts, told) => {
  const sheet = openSheet([texts]);
  const stats = sheetStats(texts.map((_, at) => sheet.cell(`${'ABC'[at]}1`)));
  expect((stats ?? []).map(({ key, value }) => `${key} ${value}`).join(', ')).toBe(told);
});

test('the sum of a German sheet is written as its amounts are', () => {
  const sheet = openSheet([['3300,5', '3300,75']], 'lang="de"');
  expect(sheetStats([sheet.cell('A1'), sheet.cell('B1')])![0]!.value).toBe('6.601,25');
});

test('thousands of amounts add up to the cent', () => {
  // The amounts are whole cents below 900,000, spread by a multiplication and a remainder, so they
  // come out the same in each run. Adding them as integers gives the exact sum to compare with,
  // while adding thousands of fractions could drift by a cent.
  const cents = Array.from({ length: 4000 }, (_, at) => (at * 7919) % 900_000);
  const cells = cents.map((cent) => {
    const cell = document.createElement('td');
    cell.textContent = (cent / 100).toFixed(2);
    return cell;
  });
  const sum = cents.reduce((total, cent) => total + cent, 0) / 100;
  expect(sheetStats(cells)![0]!.value).toBe(sum.toLocaleString(undefined, { maximumFractionDigits: 2 }));
});

test('a column of a long sheet is framed from its first row to beyond the window', () => {
  const sheet = openSheet(Array.from({ length: 900 }, (_, at) => [`${at}`, 'x', 'y']));
  refreshRowWindows();
  setGridSelection(sheet.cell('B1'), sheet.cell('B900'));
  paintGridSelectionNow();
  // The frame of the selection is found as the element right before the fill handle. Its edges are
  // rounded, as they may lie between pixels.
  const overlay = document.querySelector('[data-lxp-fill-handle]')!.previousElementSibling!;
  const [frame, top] = [overlay.getBoundingClientRect(), sheet.cell('B1').getBoundingClientRect()];
  expect([frame.left, frame.right, frame.top].map(Math.round)).toEqual(
    [top.left, top.right, top.top].map(Math.round),
  );
  // The far rows may not be laid out while they are out of sight, yet the frame has to reach down
  // past the part of the sheet that can be seen.
  expect(frame.height).toBeGreaterThan(2000);
});

test('whoever looks elsewhere while writing in a cell comes back into it by pressing it', async () => {
  const sheet = openSheet([['12'], ['5']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Enter}');
  (document.activeElement as HTMLElement).blur();
  // A press on a cell that is merely selected would let the next key replace its content. Here the
  // cell was open before the focus was lost, so End and 3 have to make 123 of the 12, and one undo
  // leads back to it.
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{End}3{Enter}');
  expect(sheet.shown()).toEqual([['123'], ['5']]);
  performUndo();
  expect(sheet.shown()).toEqual([['12'], ['5']]);
});

// The typed 42 has to be committed before the command runs. Taken as the number 42 and then
// formatted, it shows 4200%; typed into a cell that was already a percentage, it would have meant
// 42%.
test.each<[string, ToolbarAction, string]>([
  ['a format for numbers', { command: 'gridNumberFormat', value: '{"kind":"percent"}' }, '4200%'],
  ['a new column', { command: 'insertColumnRight' }, '42'],
  ['a row that stays in view', { command: 'gridFreeze', value: '{"rows":1}' }, '42'],
])('whoever chooses %s while typing in a cell keeps what they have typed', async (_what, action, shown) => {
  const sheet = openSheet([['1'], ['2']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('42');
  applyToolbarAction(action);
  await userEvent.keyboard('{Enter}');
  expect(sheet.shown()[0]![0]).toBe(shown);
  const told = sheet.posted.filter(({ channel }) => channel === 'operation');
  expect(JSON.stringify(told.at(-1))).toContain(`>${shown}<`);
  // The command and the typing are two steps: the first undo takes back the command and leaves 42,
  // the second gives back the 1.
  performUndo();
  expect(sheet.shown()).toEqual([['42'], ['2']]);
  performUndo();
  expect(sheet.shown()).toEqual([['1'], ['2']]);
});

test.each([
  ['taken back whole', '{Enter}', '<b>42</b>'],
  ['given up whole', '{Escape}', null],
])('what is typed into a cell and made bold is %s', async (_what, end, told) => {
  const sheet = openSheet([['1']]);
  const before = sheet.saved();
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('42');
  applyToolbarAction({ command: 'bold' });
  await userEvent.keyboard(end);
  const operations = sheet.posted.filter(({ channel }) => channel === 'operation');
  // Making the open entry bold must not send or remember anything by itself. With Enter, text and
  // look go out in one message and one step; with Escape, nothing goes out, and the undo below has
  // nothing to do.
  expect(operations).toHaveLength(told ? 1 : 0);
  if (told) expect(sheet.saved()).toContain(told);
  performUndo();
  expect(sheet.saved()).toBe(before);
  expect(undoManager.undoStack).toEqual([]);
});

test.each(['a key', 'the bar'])('after a cell is made bold by %s, one types on in it', async (how) => {
  const sheet = openSheet([
    ['Rent', '5'],
    ['Food', '6'],
  ]);
  await userEvent.click(sheet.cell('A1'));
  if (how === 'a key') await userEvent.keyboard('{Control>}b{/Control}');
  else applyToolbarAction({ command: 'bold' });
  // The command must leave the cell ready for keys, or this selection couldn't be made. The next
  // command then acts on the two cells, and Delete still has to empty both of them.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect(gridSelectionCells()).toHaveLength(2);
  // All that are selected stay so.
  await userEvent.keyboard('{Control>}i{/Control}{Delete}');
  expect(sheet.shown()[0]).toEqual(['', '']);
  performUndo();
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('Heat{Enter}7{Enter}');
  expect(sheet.shown()).toEqual([
    ['Heat', '5'],
    ['7', '6'],
  ]);
});

// The cell starts with a bold 1, and F2 opens it to add a 2. Bold switches the old element off,
// italic puts a new one inside it, and the colour is set on the one that is there; committing must
// not bring back the look from before.
test.each([
  ['bold', '', '12'],
  ['italic', '', '<b><i>12</i></b>'],
  ['foreColor', 'red', '<b style="color: red;">12</b>'],
])('what is changed of a bold cell while one types in it (%s) lasts', async (command, value, look) => {
  const sheet = openSheet([['<b>1</b>']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{F2}2');
  applyToolbarAction({ command: command as CommandName, value });
  await userEvent.keyboard('{Enter}');
  expect(sheet.saved()).toContain(`>${look}</td>`);
});

test.each([
  ['bold', '', '<b>Heat</b>'],
  ['foreColor', 'red', '<span style="color: red;">Heat</span>'],
  ['fontSize', '20px', '<span style="font-size: 20px;">Heat</span>'],
] as const)(
  'what is typed into an empty cell has the look that was chosen there: %s',
  async (command, value, typed) => {
    const sheet = openSheet([['', '5']]);
    await userEvent.click(sheet.cell('A1'));
    // There is no text yet that could carry the look. It has to be kept for the cell until
    // something is typed, and then be written around that.
    applyToolbarAction({ command, value });
    await userEvent.keyboard('Heat{Enter}');
    expect(sheet.saved()).toContain(`<td>${typed}</td>`);
  },
);

// Four ways to leave the cell without text: moving on, opening and closing it, and Escape before
// or after that. In none of them may an empty styled element get into the saved sheet.
test.each(['{ArrowDown}', '{F2}{Enter}', '{Escape}{ArrowDown}', '{F2}{Escape}{ArrowDown}'])(
  'a size that is chosen in an empty cell leaves nothing there when nothing is typed: %s',
  async (keys) => {
    const sheet = openSheet([
      ['', '5'],
      ['1', '6'],
    ]);
    const before = sheet.saved();
    await userEvent.click(sheet.cell('A1'));
    applyToolbarAction({ command: 'fontSize', value: '20px' });
    await userEvent.keyboard(keys);
    expect(sheet.saved()).toBe(before);
  },
);

test('what is filled on from a linked value is no place of it', () => {
  const linked = (words: string) => `<span data-lx-var="v-1">${words}</span>`;
  const sheet = openSheet([
    [linked('1'), `<b>${linked('2')}</b>`],
    ['2', ''],
    ['', ''],
  ]);
  sheet.cell('B1').setAttribute('data-lx-grid-formula', '=A1*2');
  performGridFill([sheet.cell('A1'), sheet.cell('A2')], sheet.cell('A3'));
  performGridFill([sheet.cell('B1')], sheet.cell('B2'));
  // The figures go on, but the marked span isn't copied: 1 and 2 lead to a plain 3, and =A1*2
  // becomes =A2*2 with the result 4. The bold element is a matter of looks and is kept.
  expect([sheet.cell('A3').innerHTML, sheet.cell('B2').innerHTML]).toEqual(['3', '<b>4</b>']);
});

test.each([
  ['', ['1', '1', '1']],
  ['{Escape}', ['1', '2', '3']],
  ['blur', ['1', '2', '3']],
])('the fill handle is drawn over full cells and released after "%s"', async (end, held) => {
  const sheet = openSheet([['1'], ['2'], ['3']]);
  arriveAtGridCell(sheet.cell('A1'));
  paintGridSelectionNow();
  const { left, top, width, height } = sheet.cell('A3').getBoundingClientRect();
  const place = { clientX: left + width / 2, clientY: top + height / 2, bubbles: true, cancelable: true };
  const send = (type: string, to: Element) => to.dispatchEvent(new PointerEvent(type, place));
  send('pointerdown', document.querySelector('[data-lxp-fill-handle]')!);
  send('pointermove', sheet.cell('A3'));
  if (end === 'blur') dispatchEvent(new Event('blur'));
  else if (end) await userEvent.keyboard(end);
  send('pointerup', sheet.cell('A3'));
  expect(sheet.shown().flat()).toEqual(held);
});

test.each<[string, (sheet: OpenedSheet) => unknown]>([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['another press on its button', (sheet) => sheet.hear('multi-select:exit')],
  [
    'letting go of what they had selected',
    (sheet) => {
      // One selected element makes the exit go another way: the message then first has a selection
      // to let go of. In each case the keys have to come back to B1, where 75 replaces the 2.
      setMultiSelectedElements([sheet.cell('A1')]);
      sheet.hear('multi-select:exit');
    },
  ],
])('whoever ends the selecting of several things by %s types on in their cell', async (_, end) => {
  const sheet = openSheet([['One', '2']]);
  await userEvent.click(sheet.cell('B1'));
  enterMultiSelectMode();
  await end(sheet);
  await userEvent.keyboard('75{Enter}');
  expect(sheet.shown()).toEqual([['One', '75']]);
});

test.each([false, true])(
  'on a phone, a menu that closes brings the keys up only for who was typing; typing: %s',
  (isTyping) => {
    const sheet = openSheet([['One', '2']]);
    beginFrame({ touch: true });
    // Registered before the checks, as it also runs when one of them fails. Otherwise the page
    // would stay in touch mode for the tests after this one.
    onTestFinished(() => beginFrame());
    sheetTouchTap(sheet.cell('B1'), isTyping);
    stopTextEditing();
    // Stands for the moment when the menu closes and the window gets the focus back. On a phone,
    // focusing an editable cell opens the keyboard, so someone who had merely tapped the cell must
    // end up with the focus on the body.
    dispatchEvent(new FocusEvent('focus'));
    expect(document.activeElement).toBe(isTyping ? sheet.cell('B1') : document.body);
  },
);
