/*
 * Runs table commands and Tab steps on tables in a real page, and checks the cells, the selection
 * and what undo brings back. Many cases go the same way: a page is opened from markup or from a
 * short notation of rows, a command goes through the toolbar's dispatcher, and the table is read
 * back in that notation. The selection, the undo stack and the element open for typing belong to
 * the page as a whole, so some tests reset them by hand before the next command. Where the content
 * of a colleague arrives, the result can come later and is polled for.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { noteDocumentApplied } from '../../core/collaboration/report-stamp.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { deleteMultiElements } from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { tabToTableCell } from '../keys/table-keys.ts';
import { editingElement } from '../session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { blockAnchorFor, buildPageTable } from './page-table.ts';
import { cellsInScope } from './table-cells.ts';
import { syncColgroup } from './table-structure.ts';

/** A table written as its rows: "ab/cd". Letters in capitals are selected, from the first to the last. */
function openTable(rows: string): WrittenPage {
  // One letter is one cell: "aB/cd" makes two rows of two cells with the caret before B.
  // "AB/CD/ef" selects from before A to behind D.
  const cells = (row: string) => [...row].map((cell) => `<td>${cell}</td>`).join('');
  const body = rows.split('/').map((row) => `<tr>${cells(row)}</tr>`);
  const page = openPage(`<p>before</p><table><tbody>${body.join('')}</tbody></table><p>after</p>`);
  const chosen = [...page.tab.querySelectorAll('td')].filter((cell) => /[A-Z]/.test(cell.textContent!));
  const last = chosen.at(-1)?.firstChild as Text;
  // The end offset 1 lies behind the single letter of the last cell, so that this cell belongs to
  // the selection as a whole.
  if (chosen.length > 1) getSelection()!.setBaseAndExtent(chosen[0]!.firstChild!, 0, last, 1);
  else getSelection()!.collapse(last, 0);
  return page;
}

/**
 * Reads a table back in the notation of openTable, with a dot for a cell without text. A row
 * without cells gives nothing between its slashes, and a page without a table gives the empty
 * string.
 */
const shown = ({ tab }: WrittenPage) => {
  const rows = [...(tab.querySelector('table')?.rows ?? [])];
  return rows.map((row) => [...row.cells].map((cell) => cell.textContent || '.').join('')).join('/');
};

// As many rows or columns come in as the selection touches: from B to D in "aB/cD/ef" that is two
// rows, which go below the second. Rows may differ in length: without its first column "Abc/d" is
// "bc/", the second row being left without cells. When the last row goes, so does the table. A
// merged cell is written once, and the row that it covers wholly stays as an empty one.
test.each([
  ['insertRowBelow', 'aB/cD/ef', 'aB/cD/../../ef'],
  ['insertRowAbove', 'ab/cD/eF', 'ab/../../cD/eF'],
  ['insertRowBelow', 'ab/C/ef', 'ab/C/./ef'],
  ['insertColumnLeft', 'aBC/def', 'a..BC/d..ef'],
  ['insertColumnRight', 'Ab/cd', 'A.b/c.d'],
  ['deleteRow', 'ab/cD/Ef/gh', 'ab/gh'],
  ['deleteRow', 'A/B', ''],
  ['deleteColumn', 'aBCd/efgh', 'ad/eh'],
  ['deleteColumn', 'Abc/d', 'bc/'],
  ['deleteTable', 'aB/Cd', ''],
  ['mergeCells', 'AB/CD/ef', 'A B C D//ef'],
])('%s on %s', (command, rows, changed) => {
  const page = openTable(rows);
  const before = page.tab.innerHTML;
  applyToolbarAction({ command: command as CommandName });
  expect(shown(page)).toBe(changed);
  // However many rows or cells a command changes, it is a single step, so the one undo below has
  // to restore all of it.
  expect(undoManager.undoStack).toHaveLength(1);
  expect(page.tab.contains(getSelection()!.anchorNode)).toBe(true);
  performUndo();
  // Ids that elements were given on the way may outlast the undo. They are taken out, as the
  // markup from before had none.
  expect(page.tab.innerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, '')).toBe(before);
});

// Columns are read back in the order of the markup. From right to left, the left side of B is the
// one behind it, so "aB" becomes "aB." and not "a.B".
test.each([
  ['insertColumnLeft', 'aB./cd.'],
  ['insertColumnRight', 'a.B/c.d'],
])('%s puts the column on that side of the cell where one reads from the right, too', (command, changed) => {
  const page = openTable('aB/cd');
  page.tab.querySelector('table')!.dir = 'rtl';
  applyToolbarAction({ command: command as CommandName });
  expect(shown(page)).toBe(changed);
});

test.each([
  ['deleteRow', 'ab/cD/ef'],
  ['deleteColumn', 'ab/cD/ef'],
  ['mergeCells', 'AB/CD/ef'],
  ['insertRowBelow', 'ab/cD/ef'],
  ['insertColumnRight', 'aB/cd/ef'],
])(
  'no cell is left alone when a colleague has written in what undo or redo of %s would take',
  (command, rows) => {
    // An insertion is threatened by its undo, a deletion or a merge by its redo. So a deletion is
    // undone first, and the colleague then writes in a cell that the redo would take away again.
    const page = openTable(rows);
    assignIdsToDescendants(document.body);
    applyToolbarAction({ command: command as CommandName });
    const isInsertion = command.startsWith('insert');
    if (!isInsertion) performUndo();
    noteDocumentApplied(++heard, null);
    const cells = [...page.tab.querySelectorAll('td')];
    // For an insertion this is the first new cell, the only kind without text here. Otherwise it
    // is the cell with the d, which lies in what the command took or merged.
    const theirs = cells.find(({ textContent }) => (isInsertion ? !textContent : /d/i.test(textContent)))!;
    theirs.append('x');
    const there = shown(page);
    // Both directions are tried, beginning with the one that would take the cell with the x.
    // Neither may change the table: if only the untouched cells went, the written one would stand
    // alone in its row or column.
    for (const step of isInsertion ? [performUndo, performRedo] : [performRedo, performUndo]) {
      step();
      expect(shown(page)).toBe(there);
    }
  },
);
/**
 * Stands below its use, which works because the tests run only after the module has been read to
 * its end. It goes on counting from case to case, so the first one reports 101.
 */
let heard = 100;

// The last two entries are the row that arrives and the table expected after it. After the
// insertion in "aB/cd" rows have three cells, so "ef" gets one more and "e" gets two. After the
// deletion in "aBx/cdy" the arriving "e.." loses its cell in that column.
test.each([
  ['has put in a column', 'insertColumnRight', 'aB/cd', 'ef', 'aB./cd./ef.'],
  ['has put in a column beside others', 'insertColumnRight', 'aB/cd', 'e', 'aB./cd./e..'],
  ['has taken out a column', 'deleteColumn', 'aBx/cdy', 'e..', 'ax/cy/e.'],
])('whoever %s sees to it that the row of a colleague has as many cells', async (...story) => {
  const [, command, rows, row, shape] = story;
  const page = openTable(rows);
  applyToolbarAction({ command: command as CommandName });
  const arrive = (row: string) => {
    const cells = row.replace(/./g, (letter) => `<td>${letter === '.' ? '<br>' : letter}</td>`);
    page.tab.querySelector('tbody')!.insertAdjacentHTML('beforeend', `<tr>${cells}</tr>`);
    // The row is put into the page first, and the message then carries the page as it stands, so
    // the row counts as having come from outside.
    page.hear('set-content', document.documentElement.outerHTML, { seq: 1 });
  };
  arrive(row);
  await expect.poll(() => shown(page)).toBe(shape);
  performUndo();
  const counts = Array.from(page.tab.querySelectorAll('tr'), (row) => row.cells.length);
  // The undo must reach the colleague's row too. The position of the first slash is the number of
  // cells that a row had at the start: 2 for "aB/cd" and 3 for "aBx/cdy".
  expect(new Set(counts)).toEqual(new Set([rows.indexOf('/')]));
});

test('rows are evened by somebody when two change the columns at once and a third keeps the cell in which they write', async () => {
  const page = openTable('aB/cd/ef');
  applyToolbarAction({ command: 'insertColumnRight' });
  const arrive = (change: () => void) => {
    change();
    page.hear('set-content', document.documentElement.outerHTML, { seq: 1 });
  };
  const rows = () => [...page.tab.querySelectorAll('tr')];
  // After the new column the rows are "aB.", "cd." and "ef.". The first change takes the first
  // cell from each, and the second brings back only the one with c. That leaves rows of 2, 3 and 2
  // cells.
  arrive(() => {
    for (const { cells } of rows()) cells[0]!.remove();
  });
  arrive(() => rows()[1]!.insertAdjacentHTML('afterbegin', '<td>c</td>'));
  expect(shown(page)).toBe('B./cd./f.');
  // The short rows are filled up at the front, where their cell is missing. Cells added at the end
  // would also give three to a row, but B and f would stand in the wrong column.
  await expect.poll(() => shown(page)).toBe('.B./cd./.f.');
});

test('merged cells keep their pictures, links and formats', () => {
  const page = openPage(
    '<table><tbody><tr><td>^a <b>b</b></td><td><img alt="" src="data:,"><br></td><td><a href="#x">c</a>^</td></tr></tbody></table>',
  );
  applyToolbarAction({ command: 'mergeCells' });
  const [cell, ...others] = page.tab.querySelectorAll('td');
  expect(others).toEqual([]);
  // The contents are joined by one space each, and the line break behind the picture is dropped.
  // The markup within the cells stays as it was.
  expect(cell!.innerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, '')).toBe(
    'a <b>b</b> <img alt="" src="data:,"> <a href="#x">c</a>',
  );
});

test('a merged cell is parted into the cells that it covered', () => {
  const page = openTable('AB/CD/ef');
  applyToolbarAction({ command: 'mergeCells' });
  const merged = page.tab.querySelector<HTMLTableCellElement>('td[colspan]')!;
  expect([merged.colSpan, merged.rowSpan]).toEqual([2, 2]);
  getSelection()!.collapse(merged, 0);
  applyToolbarAction({ command: 'splitCell' });
  // The text stays together in the first of the four cells, since nothing records which word came
  // from which cell. The other three come back empty.
  expect(shown(page)).toBe('A B C D./../ef');
});

test('the caret goes on in a merged cell, whatever becomes of its row', () => {
  const page = openTable('AB/CD/ef');
  // Each command starts from the caret that the one before it left. The deletion takes one of the
  // two rows that the merged cell covers, and the cell lives on in the other. It is still two
  // columns wide, so the split at the end gives one empty cell behind the text.
  for (const command of ['mergeCells', 'deleteRow', 'insertColumnLeft', 'splitCell']) {
    applyToolbarAction({ command: command as CommandName });
    expect(getSelection()!.anchorNode?.textContent).toBe('A B C D');
  }
  expect(shown(page)).toBe('.A B C D./.ef');
});

test('where a page ends in a table, what is drawn there is no row of it', () => {
  const page = openTable('AB/CD/ef');
  const [first, second] = page.tab.querySelectorAll('tr');
  first!.insertAdjacentHTML(
    'afterend',
    '<tr data-veskarune-overlay="doc-page-row" contenteditable="false"><td colspan="2">Page 7</td></tr>',
  );
  tabToTableCell(first!.cells[1]!, false);
  expect(getSelection()!.toString()).toBe('C');
  // The drawn row now lies between the two selected ones. The merge must count two rows, not
  // three, and must not take "Page 7" into the text.
  getSelection()!.setBaseAndExtent(first!.cells[0]!, 0, second!.cells[1]!, 1);
  applyToolbarAction({ command: 'mergeCells' });
  const { rowSpan, colSpan, textContent } = first!.cells[0]!;
  expect([rowSpan, colSpan, textContent]).toEqual([2, 2, 'A B C D']);
});

test('widths in percent go on filling the table', () => {
  const page = openPage(
    '<table><colgroup><col span="2" style="width: 25%"><col width="50%"></colgroup><tbody><tr><td>^a</td><td>b</td><td>c</td></tr></tbody></table>',
  );
  // The first col stands for two columns of 25% and has to be parted. With a new column of 50% the
  // sum is 150%, so each width is multiplied by 2/3: 25 becomes 16.67 and 50 becomes 33.33.
  syncColgroup(page.tab.querySelector('table')!, { kind: 'insertCol', index: 2 });
  const widths = [...page.tab.querySelectorAll('col')].map(({ style }) => style.width);
  expect(widths).toEqual(['16.67%', '16.67%', '33.33%', '33.33%']);
});

describe('the look of cells', () => {
  let page: WrittenPage;
  const styles = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.getAttribute('style') ?? '');
  beforeEach(() => {
    page = openTable('aB/Cd');
  });

  test('covers the selected block, the row or the column, in one step', () => {
    applyToolbarAction({ command: 'cellFill', value: 'red' });
    // From B to C in "aB/Cd" are the two cells that follow each other in the text. The square
    // around them, which would be all four, is not meant.
    expect(styles()).toEqual(['', 'background-color: red;', 'background-color: red;', '']);
    expect(undoManager.undoStack).toHaveLength(1);
    performUndo();
    expect(styles()).toEqual(['', '', '', '']);
    getSelection()!.collapse(page.tab.querySelector('td')!.firstChild, 0);
    applyToolbarAction({ command: 'cellAlign', value: 'right', scope: 'row' });
    applyToolbarAction({ command: 'cellWrap', value: 'wrap', scope: 'column' });
    // With the caret in the first cell, the row is a and B, and the column is a and C. Only the
    // first cell lies in both and has both styles.
    expect(styles()).toEqual([
      'text-align: right; white-space: pre-wrap;',
      'text-align: right;',
      'white-space: pre-wrap;',
      '',
    ]);
  });

  test('borders have a line of their own unless one is given', () => {
    applyToolbarAction({ command: 'cellBorderAll', value: 'default' });
    expect(page.tab.querySelectorAll('td')[1]!.style.border).toBe('1px solid rgb(95, 99, 104)');
    applyToolbarAction({ command: 'cellBorderTop', value: '2px solid red' });
    expect(page.tab.querySelectorAll('td')[1]!.style.borderTop).toBe('2px solid red');
    applyToolbarAction({ command: 'cellBorderNone' });
    applyToolbarAction({ command: 'cellFill', value: 'none' });
    // No border takes away the single top line as well as those set for all sides. The value
    // "none" must leave no background behind, not even a transparent one.
    expect(styles()).toEqual(['', '', '', '']);
  });

  test('of a column leaves the heads and the spare rows of a sheet', () => {
    openPage(
      '<table><tbody><tr data-lxp-sheet-head><th data-lxp-sheet-head></th><th>A</th></tr><tr><th data-lxp-sheet-head>1</th><td>^x</td></tr><tr data-lxp-pad><th data-lxp-sheet-head></th><td>y</td></tr></tbody></table>',
    );
    const cell = document.querySelector('td')!;
    // The head with the A, the row's number and the cell in the spare row are all left out,
    // although they share a column or a row with x.
    expect(cellsInScope(cell, 'column')).toEqual([cell]);
    expect(cellsInScope(cell, 'row')).toEqual([cell]);
  });
});

// The numbers are held within limits: 50 by 50 becomes 20 rows of 10 cells, and 0 rows become one.
// Without numbers it is 3 by 3. The head row is among the rows counted.
test.each([
  [4, 2, '2/2/2/2'],
  [50, 50, Array(20).fill(10).join('/')],
  [0, 3, '3'],
  [undefined, undefined, '3/3/3'],
])('a table of %s rows and %s columns', (rows, columns, cells) => {
  const table = buildPageTable(document, rows, columns);
  expect([...table.rows].map((row) => row.cells.length).join('/')).toBe(cells);
  expect(table.tHead!.rows).toHaveLength(1);
});

test('a new table stands behind the list with the caret, which then is in its first cell', () => {
  const page = openPage('<ul><li>a^</li><li>b</li></ul>');
  expect(blockAnchorFor(getSelection()!.anchorNode)?.localName).toBe('ul');
  const film = document.createElement('figure');
  film.innerHTML = '<video></video><figcaption>Salt</figcaption>';
  document.body.append(film);
  expect(blockAnchorFor(film.firstChild)).toBe(film);
  film.innerHTML =
    '<div class="veska-rune-form-group"><p>Which?</p><label><input type="checkbox"> One</label></div>';
  const question = film.querySelector('p')!;
  expect(blockAnchorFor(question.firstChild), 'a question and its choices stay together').toBe(film.firstChild);
  // The same question now lies in a cell, and the answer moves outwards from its group to the
  // whole table.
  film.innerHTML = `<table><tr><td>${film.innerHTML}</td></tr></table>`;
  expect(blockAnchorFor(film.querySelector('p')), 'no table comes into another one').toBe(film.firstChild);
  film.remove();
  applyToolbarAction({ command: 'insertTable', value: '2 × 1' });
  // The paragraph at the end comes with the table, as there would be no place for the caret below
  // it otherwise.
  expect([...page.tab.children].map((el) => el.localName)).toEqual(['ul', 'table', 'p']);
  expect(getSelection()!.anchorNode).toBe(page.tab.querySelector('th'));
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(page.tab.querySelector('table')).toBe(null);
});

test('one can write on below a table with which the document ends, also where the end of its last page is drawn', () => {
  const page = openPage('<p>a^</p><div data-veskarune-overlay="doc-page-fill"></div>');
  applyToolbarAction({ command: 'insertTable', value: '1x1' });
  // The new paragraph goes before the drawn end of the page, which has to stay last.
  expect([...page.tab.children].map((el) => el.localName)).toEqual(['p', 'table', 'p', 'div']);
});

test('on a free page the table is one step of the element around it', () => {
  openPage('');
  document.body.innerHTML = '<main><p>a</p><p id="b">b</p></main>';
  assignIdsToDescendants(document.body);
  const main = document.querySelector('main')!;
  // Taken after the ids were given, so the comparison at the end can be exact without taking them
  // out.
  const before = main.innerHTML;
  startTextEditing(document.querySelector<HTMLElement>('#b')!);
  applyToolbarAction({ command: 'insertTable', value: '2x2' });
  expect([...main.children].map((el) => el.localName)).toEqual(['p', 'p', 'table']);
  expect(editingElement?.localName).toBe('th');
  applyToolbarAction({ command: 'insertRowBelow' });
  applyToolbarAction({ command: 'cellFill', value: 'red' });
  expect(main.querySelectorAll('tr')).toHaveLength(3);
  expect(undoManager.undoStack).toHaveLength(3);
  while (undoManager.undoStack.length) performUndo();
  expect(main.innerHTML).toBe(before);
});

test('Tab behind the last cell adds a whole row, also where a merged cell reaches down', () => {
  const page = openPage(
    '<table><tbody><tr><td rowspan="2">a</td><td>b</td><td rowspan="2">c</td></tr><tr><td>d^</td></tr></tbody></table>',
  );
  tabToTableCell(page.tab.querySelector('tr:last-child td')!, false);
  const added = page.tab.querySelector('table')!.rows[2]!;
  // The last row owns only d, while a and c reach into it from above. The new row needs a cell for
  // each of the three columns, each one row high and without text, hence three times "1".
  expect([...added.cells].map(({ rowSpan, textContent }) => `${rowSpan}${textContent}`)).toEqual([
    '1',
    '1',
    '1',
  ]);
});

test('a new row is no translation of the one above it', () => {
  const page = openPage(
    '<table><tbody><tr><td data-lx-pair="p" data-lx-pair-lang="en">one^</td><td data-lx-pair="p" data-lx-pair-lang="de">eins</td></tr></tbody></table>',
  );
  applyToolbarAction({ command: 'insertRowAbove' });
  tabToTableCell(page.tab.querySelector('tr:last-child td:last-child')!, false);
  expect(page.tab.querySelectorAll('tr')).toHaveLength(3);
  // Of three rows only the one in the middle still has the two marks. Neither the command nor Tab
  // may copy them, or more than two cells would claim to be the same pair.
  expect(page.tab.querySelectorAll('[data-lx-pair]')).toHaveLength(2);
});

test('of a table that is filled in at one go, each undo takes back one cell', () => {
  const page = openPage('<table><tbody><tr><td>^<br></td><td><br></td><td><br></td></tr></tbody></table>');
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent).join('|');
  for (const [at, word] of ['Boats', '12', '1800'].entries()) {
    // The first word goes where the caret already is. Before each later one Tab leaves the
    // previous cell, which has to close the typing step there, or one undo would take several
    // words.
    if (at) tabToTableCell(page.tab.querySelectorAll('td')[at - 1]!, false);
    document.execCommand('insertText', false, word);
  }
  expect(cells()).toBe('Boats|12|1800');
  performUndo();
  expect(cells()).toBe('Boats|12|');
  performUndo();
  expect(cells()).toBe('Boats||');
});

test('selected cells are emptied, and the others of its row stay in their columns', () => {
  const row = (first: string) => `<table><tbody><tr><td>${first}</td><td>b</td></tr></tbody></table>`;
  const page = openPage(row('a'));
  stopTextEditing();
  selectElementForEdit(page.tab.querySelector('td')!);
  applyToolbarAction({ command: 'deleteSingleElement' });
  // A removed cell would pull b into the first column, so the cell stays and holds only a line
  // break.
  expect(page.shown()).toBe(row('<br>'));
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(row('a'));
  setMultiSelectedElements([...page.tab.querySelectorAll('td')]);
  deleteMultiElements();
  expect(page.shown().replaceAll('^', '')).toBe(row('<br>').replace('b</td>', '<br></td>'));
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(row('a'));
});

test('where nothing stands but a table, its deletion leaves a line to write in', () => {
  const page = openPage('<table><tbody><tr><td>a^</td></tr></tbody></table>');
  applyToolbarAction({ command: 'deleteTable' });
  expect(page.shown()).toBe('<p>^<br></p>');
});

test('a table that is deleted from a slide takes its own box along, and an undo brings back both', () => {
  const table = '<table><tbody><tr><td>a</td></tr></tbody></table>';
  openPage('');
  for (const command of ['deleteTable', 'deleteRow', 'deleteSingleElement']) {
    stopTextEditing();
    document.body.innerHTML = `<section data-lumivex-slide><div data-lumivex-box>${table}</div><div data-lumivex-box><p>b</p>${table}</div></section>`;
    assignIdsToDescendants(document.body);
    const boxes = () => [...document.querySelectorAll('[data-lumivex-box]')].map((box) => box.textContent);
    // The first round deletes the table that is alone in its box, and the box goes with it. The
    // second round then finds the table beside the paragraph, and there the box has to stay for
    // the b.
    for (const left of [['ba'], ['b']]) {
      // Emptied for each round, so that the single entry expected below is that of this command.
      undoManager.undoStack = [];
      getSelection()!.removeAllRanges();
      selectElementForEdit(document.querySelector('table')!);
      applyToolbarAction({ command: command as CommandName });
      expect(boxes()).toEqual(left);
      expect(undoManager.undoStack).toHaveLength(1);
      if (left[0] === 'b') continue;
      performUndo();
      expect(boxes()).toEqual(['a', 'ba']);
      performRedo();
      expect(boxes()).toEqual(left);
    }
  }
});

test.each([
  ['insertTable', '2x2'],
  ['insertHorizontalRule', ''],
  ['pasteElement', ''],
])(
  'on a slide, %s within a table puts something beside that table, which can be taken back',
  (command, value) => {
    openPage('');
    stopTextEditing();
    document.body.innerHTML =
      '<section data-lumivex-slide><table data-lumivex-box><tbody><tr><td>a</td></tr></tbody></table></section>';
    assignIdsToDescendants(document.body);
    // What the paste takes as copied. It is set for all three cases, though only that one needs
    // it.
    (window as { __veskaruneCopiedElementsList?: string[] }).__veskaruneCopiedElementsList = ['<p>b</p>'];
    const table = document.querySelector('table')!;
    startTextEditing(table);
    getSelection()!.collapse(table.querySelector('td')!.firstChild, 1);
    applyToolbarAction({ command: command as CommandName, value });
    // The table is itself the box on the slide. The new element has to become its neighbour, not
    // land in the cell with the caret.
    expect(document.querySelector('section')!.children).toHaveLength(2);
    expect(undoManager.undoStack.map(({ type }) => type)).toEqual(['elementInsert']);
    performUndo();
    expect([...document.querySelector('section')!.children]).toEqual([table]);
  },
);

test.each(['', ' hidden=""'])(
  'a row below the head of a table is one like the others, and seen where the next one is%s',
  (next) => {
    const row = `<tr${next}><td>b</td></tr>`;
    const page = openPage(`<table><thead><tr><th>a^</th></tr></thead><tbody>${row}</tbody></table>`);
    applyToolbarAction({ command: 'insertRowBelow' });
    // The caret is in the head, but the new row opens the body and has a td instead of a th. It
    // also must not take over the hidden attribute of the row that it is put before.
    expect(page.shown()).toContain(`</thead><tbody><tr><td><br></td></tr>${row}</tbody>`);
  },
);

test.each(['deleteTable', 'deleteRow', 'insertRowBelow'] as const)(
  '%s is for the table that is selected, wherever somebody wrote last',
  (command) => {
    const table = (words: string) => `<table><tbody><tr><td>${words}</td></tr></tbody></table>`;
    const { tab } = openPage(`${table('on^e')}<p>between</p>${table('two')}`);
    // The browser reports a changed selection only later. Sent by hand, the event lets listeners
    // note the first table before the second one is selected.
    document.dispatchEvent(new Event('selectionchange'));
    stopTextEditing();
    selectElementForEdit(tab.querySelectorAll('table')[1]!);
    applyToolbarAction({ command });
    expect(tab.firstElementChild!.textContent).toBe('one');
    expect(tab.firstElementChild!.querySelectorAll('tr')).toHaveLength(1);
    // The text of the second table survives only the insertion. Both deletions take the table
    // away, since its one row is all it has.
    expect(tab.textContent.includes('two')).toBe(command === 'insertRowBelow');
  },
);
