/*
 * Checks in a browser how pasted text, markup and copied cells end up in a sheet. The first cases
 * call pastedGridRows alone and compare its rows; the later ones open a sheet, paste into it and
 * compare what it shows, saves or gives back on undo. A copy goes through three steps in a fixed
 * order: select cells, take them with gridCopyPayload, hand them to setGridClipboard. Only then is
 * the target chosen, because the payload is read from the selection. That clipboard outlasts a
 * single paste, so one copy or cut can be pasted several times.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { paste } from '../../editing/clipboard/test-clipboard.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { commitSheetEntry } from '../entry/sheet-entry.ts';
import { type OpenedSheet, openSheet } from '../opened-sheet.ts';
import { applyToGridBlock, type GridCopyPayload, gridCopyPayload } from '../selection/block.ts';
import { setGridSelection } from '../selection/grid-selection.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { padTable } from '../view/pads.ts';
import { asTable } from './copied-table.ts';
import { pasteIntoGrid, setGridClipboard } from './paste.ts';
import { pastedGridRows } from './pasted-rows.ts';
import { cellsBefore } from './place-cell.ts';

// A dot stands for an empty cell.
test.each([
  ['side by side', '<tr><td colspan=2>a<td>b<tr><td>1<td>2<td>3', 'a . b|1 2 3'],
  ['downwards', '<tr><td rowspan=2>a<td>b<tr><td>c<tr><td>1<td>2', 'a b|. c|1 2'],
  ['downwards at the end', '<tr><td>a<td rowspan=3>b<tr><td>c<tr><td>d', 'a b|c .|d .'],
  ['both ways', '<tr><td>a<td colspan=2 rowspan=2>b<td>c<tr><td>d<td>e', 'a b . c|d . . e'],
])('cells that are merged %s keep their columns', (_, rows, placed) => {
  // The text is empty, so the rows can come from the markup alone. With a colspan of 2, placedRows
  // puts "a" in the first column and an empty cell in the second, which moves "b" to the third: "a
  // . b". A rowspan of 3 in the last column is filled up after a row's own cells have run out,
  // hence "c ." and "d .".
  const pasted = pastedGridRows('', `<table>${rows}</table>`)!;
  expect(pasted.map((row) => row.map(({ text }) => text || '.').join(' ')).join('|')).toBe(placed);
});

// "/" parts the lines of a cell, "_" the words of one among others.
test.each([
  [
    'all tables of a page, and the words around them',
    '<h2>May</h2><table><caption>Rents</caption><tr><td>Ada<td>5</table><div>June</div><table><tr><td>Ben<td>6</table><p>Paid\nby <b>Ada</b>.<p>Bye',
    'May|Rents|Ada 5|June|Ben 6|Paid by Ada.|Bye',
  ],
  [
    'a mail, which is laid out in tables',
    '<table><tr><td> <td><table><tr><td>Order 7<tr><td><table><tr><td>Chair<td>2<td>€80<tr><td>Total<td><td>€160</table></table><td> </table>',
    'Order 7|Chair 2 €80|Total . €160',
  ],
  [
    'lists, notes and raised figures in cells',
    '<table><tr><td>Cities<ul><li>A<li>B</ul><td>1,204<sup><a href="#1">2</a></sup><td>10<sup>6</sup><td>Ada<sup><a href="#1">[1]</a></sup><td>€7<sup data-lx-fn="a">1</sup></table>',
    'Cities/A/B 1204 10⁶ Ada[1] €7',
  ],
  [
    'words that are set apart by their layout',
    '<table><tr><td style="display: flex"><s>€100</s><b>€80</b><td><span style="display: block">Street 5</span><span>12345</span></table>',
    '€100_€80 Street_5/12345',
  ],
])('%s come into a sheet', (_, html, placed) => {
  // In the case with notes, the raised 2 behind "1,204" is dropped because a digit stands before
  // it in a table cell, and the text becomes the number 1204. "[1]" behind "Ada" stays, as no
  // amount precedes it, and the 6 behind 10 is no note at all, so it becomes ⁶.
  const rows = pastedGridRows('', html)!;
  const shown = ({ text }: { text: string }) => text.replaceAll('\n', '/') || '.';
  const line = (row: readonly { text: string }[]) =>
    row.length === 1 ? shown(row[0]!) : row.map((cell) => shown(cell).replaceAll(' ', '_')).join(' ');
  expect(rows.map(line).join('|')).toBe(placed);
});

// A quoted cell counts only if its closing quote is followed by a tab, a line end or the end of
// the text. So "Hi" he said keeps its quotes, and so does the lone quote behind 5. The poem has no
// tab: it is split at its line end into two rows, and its quotes are never looked at.
test.each([
  ['Ada\t"two\nlines"\t5\nBen\t"a ""b"""\t6\n', 'Ada|two/lines|5\nBen|a "b"|6'],
  ['"Hi" he said\t5"\n"x\ty', '"Hi" he said|5"\n"x|y'],
  ['"Roses are red,\nviolets are blue."', '"Roses are red,\nviolets are blue."'],
])('a cell of several lines stays one in the plain text of a spreadsheet: %j', (text, placed) => {
  const rows = pastedGridRows(text)!;
  // Within a cell a line end becomes "/", so that it can't be taken for the one that parts two
  // rows here.
  expect(rows.map((row) => row.map((cell) => cell.text.replace('\n', '/')).join('|')).join('\n')).toBe(placed);
});

test('without a table, the lines of a page are those of its text, with its words apart', () => {
  const rows = (html: string, text: string) => pastedGridRows(text, html)!.map((row) => row[0]!.text);
  const label = (words: string) => `<b style="display: inline-block">${words}</b>`;
  // The text has "BreadTea" and "106", the markup "Bread Tea" and "10⁶". Without spaces and with
  // raised figures made plain, both have the same letters, so the lines of the markup win. The
  // blank line is gone because partsOf leaves out empty lines.
  expect(rows(`<p>${label('Bread')}${label('Tea')}</p><p>10<sup>6</sup></p>`, 'BreadTea\n\n106')).toEqual([
    'Bread Tea',
    '10⁶',
  ]);
  // Outside a table cell a raised number is not taken for a note, so it is kept as ² and not
  // removed.
  expect(rows('<b>1,204</b><sup><a href="#1">2</a></sup>', '1,2042')).toEqual(['1,204²']);
  // A single line that reads the same in text and markup is no set of rows, hence null.
  expect(pastedGridRows('7', '<b>7</b>')).toBeNull();
  // The text has no line end, so the two lines seen in the markup are joined by a space into one
  // cell.
  expect(rows('<div>Street 5</div><div>Town</div>', 'Street 5Town')).toEqual(['Street 5 Town']);
  // The list numbers are in the text but not in the words of the markup. The letters differ, so
  // the lines of the text are kept.
  expect(rows('<ol><li>one</li><li>two</li></ol>', '1. one\n2. two')).toEqual(['1. one', '2. two']);
});

test('two prices in one cell are no number', () => {
  const sheet = openSheet([['', '=SUM(A1:A9)']]);
  pasteIntoGrid('€100 €80\n$5 $4\n€7', sheet.cell('A1'));
  // The three lines fill A1 to A3, all within the range of the sum. Were "€100 €80" or "$5 $4"
  // read as an amount, the result would be more than 7.
  expect(sheet.cell('B1').textContent).toBe('7');
});

test('whoever is writing in a cell gets the pasted words on its line, and no blocks', async () => {
  const sheet = openSheet([['a', '']]);
  await userEvent.dblClick(sheet.cell('A1'));
  await userEvent.keyboard('{End}');
  paste({ html: '<h2 style="background: red">b</h2><table><tr><td>c<td>d</table>', text: 'b\nc\td' });
  // Only the space of the text arrives, not the bold x. The next paste is marked as our own and
  // keeps its bold.
  paste({ html: '<b>x</b>', text: ' ' });
  paste({ html: '<b>e</b>', text: 'e', own: '1' });
  await userEvent.keyboard('{Enter}');
  expect(sheet.cell('A1').innerHTML).toBe('ab c d <b>e</b>');
  // All three pastes belong to one entry, so a single undo brings back the "a" from before it.
  performUndo();
  expect(sheet.cell('A1').innerHTML).toBe('a');
});

/**
 * The sign is searched for in the markup as a string, since style elements are removed from the
 * parsed content before its words are read.
 */
const SEPARATORS =
  '<style><!--table {mso-displayed-decimal-separator:"\\,"; mso-displayed-thousand-separator:"\\.";}--></style>';

// In the last case "1,5" has no number beside it, so its decimal sign has to be found from the
// texts of the cells.
test.each([
  ['a program that names its decimal sign', `${SEPARATORS}<table><tr><td>12.500<td>19%<td>1,5</table>`],
  [
    'one that writes numbers beside',
    '<table><tr><td sdval="12500">12.500<td sdval="0.19">19%<td sdval="1.5">1,5</table>',
  ],
  [
    'one that writes them in braces',
    `<table><tr><td data-sheets-value='{"1":3,"3":12500}'>12.500<td data-sheets-value='{"1":3,"3":0.19}'>19%<td>1,5</table>`,
  ],
])('German numbers from %s keep their look and their value', (_, html) => {
  const sheet = openSheet([['', '', '', '=SUM(A1:C1)']]);
  arriveAtGridCell(sheet.cell('A1'));
  pasteIntoGrid('12.500\t19%\t1,5', sheet.cell('A1'), html);
  // The sum shows that the values came along and not just the looks: 12500 + 0.19 + 1.5 =
  // 12501.69.
  expect(sheet.shown()).toEqual([['12.500', '19%', '1,5', '12501.69']]);
});

test.each([
  ['B4', ['2', '4', '6', '8']],
  ['B3', ['2', '4', '6', '']],
])('a copied formula fills the selected cells down to %s', (last, results) => {
  const sheet = openSheet([
    ['1', '=A1*2'],
    ['2', ''],
    ['3', ''],
    ['4', ''],
  ]);
  arriveAtGridCell(sheet.cell('B1'));
  setGridClipboard(gridCopyPayload()!);
  arriveAtGridCell(sheet.cell('B2'));
  setGridSelection(sheet.cell('B2'), sheet.cell(last));
  // With an empty text, what setGridClipboard holds is pasted. The one copied cell is repeated
  // over the selection, and its formula moves along: B3 gets =A3*2, which is 6.
  pasteIntoGrid('', sheet.cell('B2'));
  expect(sheet.shown().map((row) => row[1])).toEqual(results);
  performUndo();
  expect(sheet.shown().map((row) => row[1])).toEqual(['2', '', '', '']);
});

/** An empty one on a tab of its own, with the id "other". */
function addOtherSheet(): void {
  document
    .querySelector('article')!
    .insertAdjacentHTML(
      'beforeend',
      '<section data-lx-sheet-tab data-lx-sheet-tab-title="B"><table data-lx-grid="" data-lumivex-ele-id="other"><tbody><tr><td></td></tr></tbody></table></section>',
    );
  // The markup above has a single cell. Spare rows and columns have to be added before the tests
  // can paste further down or across.
  sheets.padSheetRows();
}

test('a name that begins with "=" is a name, typed or pasted', () => {
  const sheet = openSheet([['Name', 'Price']]);
  commitSheetEntry(sheet.cell('A2'), '=Multitool 12= Pro');
  pasteIntoGrid('=Multitool 12= Pro\t=1+2', sheet.cell('A3'));
  const shown = ['A2', 'A3', 'B3'].map((at) => sheet.cell(at).textContent);
  expect(shown).toEqual(['=Multitool 12= Pro', '=Multitool 12= Pro', '3']);
  // Just B3 may carry a formula; the two names are saved as words.
  expect(sheet.saved().match(/grid-formula=/g)).toHaveLength(1);
});

test('what was cut is pasted into another sheet of the page, and its formulas name each other there, too', () => {
  const sheet = openSheet([
    ['', ''],
    ['', '5'],
    ['', '=B2*2'],
  ]);
  addOtherSheet();
  arriveAtGridCell(sheet.cell('B2'));
  setGridSelection(sheet.cell('B2'), sheet.cell('B3'));
  // The payload has to be taken before the cells are cleared, or there would be nothing left to
  // paste.
  setGridClipboard({ ...gridCopyPayload()!, isCut: true });
  applyToGridBlock('clearCells');
  const other = document.querySelector<HTMLTableElement>('[data-lumivex-ele-id="other"]')!;
  const cellAt = (row: number) => addressMapOf(other).at[row]![0]!;
  arriveAtGridCell(cellAt(0));
  pasteIntoGrid('', cellAt(0));
  expect([0, 1].map((row) => cellAt(row).textContent)).toEqual(['5', '10']);
  // B2 lands in A1 and B3 in A2, so =B2*2 becomes =A1*2 and still doubles the 5 that moved with
  // it.
  expect(cellAt(1).getAttribute('data-lx-grid-formula')).toBe('=A1*2');
});

test('what is cut into another sheet of the page takes its colours along, and one undo brings both back', () => {
  const sheet = openSheet([
    ['1', '2'],
    ['3', '4'],
  ]);
  addOtherSheet();
  colour(sheet, 'A1', 'B1', 'A2');
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('B1'));
  setGridClipboard({ ...gridCopyPayload()!, isCut: true });
  applyToGridBlock('clearCells');
  // Looks the table up at each call, so that no step relies on an element from before an undo or
  // redo.
  const other = () => document.querySelector<HTMLTableElement>('[data-lumivex-ele-id="other"]')!;
  const cellAt = (row: number, column: number) => addressMapOf(other()).at[row]![column]!;
  const pasteInto = (row: number) => {
    arriveAtGridCell(cellAt(row, 0));
    pasteIntoGrid('', cellAt(row, 0));
  };
  const looks = () => ['A1', 'B1', 'A2'].map((place) => sheet.cell(place).getAttribute('style'));
  const coloured = looks();
  pasteInto(0);
  expect([0, 1].map((column) => cellAt(0, column).getAttribute('style'))).toEqual([RED, RED]);
  // The colours leave A1 and B1 with the paste, but their width stays. A2 was not cut and keeps
  // everything.
  expect(looks()).toEqual(['width: 90px;', 'width: 90px;', coloured[2]]);
  performUndo();
  expect([looks(), cellAt(0, 0).textContent]).toEqual([coloured, '']);
  pasteInto(1);
  expect(looks()[0]).toBe('width: 90px;');
  // The first undo takes back the paste, the second the clearing of the cut cells, which returns
  // the "1". The two redos then go the same way forward.
  performUndo();
  performUndo();
  expect(sheet.cell('A1').textContent).toBe('1');
  performRedo();
  performRedo();
  expect([cellAt(1, 1).textContent, looks()[0]]).toEqual(['2', 'width: 90px;']);
  // What they are given after that is theirs.
  sheet.cell('A1').setAttribute('style', 'background-color: blue;');
  pasteInto(3);
  expect(looks()[0]).toBe('background-color: blue;');
});

test('the words of two lines in a cell stay apart when it is copied', () => {
  const sheet = openSheet([['Main Street 5<br>Berlin', '']]);
  arriveAtGridCell(sheet.cell('A1'));
  const copied = gridCopyPayload() as GridCopyPayload;
  expect(copied.text).toBe('Main Street 5 Berlin');
  setGridClipboard(copied);
  arriveAtGridCell(sheet.cell('B1'));
  pasteIntoGrid('', sheet.cell('B1'));
  // The line break survives the copy as a character, although the copied text has a space there:
  // writeLines puts a sheet's text into the cell in one piece, without a br.
  expect(sheet.cell('B1').textContent).toBe('Main Street 5\nBerlin');
  arriveAtGridCell(sheet.cell('A1'));
  expect(document.querySelector<HTMLInputElement>('.lxk-grid-input')!.value).toBe('Main Street 5 Berlin');
});

test('bold words and links stay so in a sheet when their cells are copied', () => {
  const sheet = openSheet([['<b>Rent</b>', '<a href="https://example.org/">Offer</a>', '', '']]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('B1'));
  setGridClipboard(gridCopyPayload()!);
  arriveAtGridCell(sheet.cell('C1'));
  pasteIntoGrid('', sheet.cell('C1'));
  expect(sheet.saved()).toContain('<td><b>Rent</b></td><td><a href="https://example.org/">Offer</a></td></tr>');
});

/**
 * Has no width on purpose of comparison: colour() adds one to each cell, and a paste has to bring
 * this part without it.
 */
const RED = 'background-color: red; text-align: center;';

function colour(sheet: OpenedSheet, ...places: string[]): void {
  for (const place of places) sheet.cell(place).setAttribute('style', `${RED} width: 90px;`);
}

test('colours and formats of cells come along with a copy, and go with what is cut', () => {
  const sheet = openSheet([['1', '<b>2</b>', '', ''], ['3']]);
  commitSheetEntry(sheet.cell('B1'), '=A1*2');
  colour(sheet, 'A1', 'B1');
  const held = () =>
    Array.from(
      sheet.table().querySelectorAll('td'),
      ({ style, textContent }) => style.cssText + textContent,
    ).join('|');
  const before = held();
  const pasteAt = (place: string, isCut: boolean) => {
    arriveAtGridCell(sheet.cell('A1'));
    setGridSelection(sheet.cell('A1'), sheet.cell('B1'));
    setGridClipboard({ ...gridCopyPayload()!, isCut });
    if (isCut) applyToGridBlock('clearCells');
    arriveAtGridCell(sheet.cell(place));
    pasteIntoGrid('', sheet.cell(place));
  };
  const styleOf = (place: string) => sheet.cell(place).getAttribute('style');
  pasteAt('C1', false);
  // The copied =A1*2 has become =C1*2 in D1. C1 holds 1, so the result is 2 again, in the bold of
  // the original.
  expect([styleOf('C1'), styleOf('D1'), sheet.cell('D1').innerHTML]).toEqual([RED, RED, '<b>2</b>']);
  performUndo();
  expect(held()).toBe(before);
  pasteAt('A4', true);
  expect([styleOf('A1'), styleOf('A4')]).toEqual(['width: 90px;', RED]);
  expect(sheet.saved()).toContain('<b>2</b></td></tr></tbody>');
  // One undo for the paste and one for the clearing before it.
  performUndo();
  performUndo();
  expect(held()).toBe(before);
});

test.each([
  [
    ['A1', 'B1'],
    '<td style="X"><b>Rent</b></td><td data-lx-grid-num=""><a href="https://example.org/">5</a></td>',
  ],
  [['A1', 'A1'], '<td style="X"><b>Rent</b></td><td></td>'],
])('cells %s of another sheet bring their formats, links and colours', (block, placed) => {
  const other = openSheet([['<b>Rent</b>', '<a href="https://example.org/">5</a>']]);
  colour(other, 'A1');
  arriveAtGridCell(other.cell(block[0]!));
  setGridSelection(other.cell(block[0]!), other.cell(block[1]!));
  const copied = gridCopyPayload()!;
  const sheet = openSheet([['', '']]);
  // The held copy no longer matches the pasted text, so the cells have to come from the markup, as
  // they would from another window.
  setGridClipboard({ ...copied, text: 'something older' });
  // placeMarkup writes no markup with an img into a sheet, so nothing of this picture may turn up
  // in what is saved.
  const html = asTable(copied).replace('</b>', '<img src="x" onerror="alert(1)"></b>');
  pasteIntoGrid(copied.text, sheet.cell('A1'), asTable(copied));
  expect(sheet.saved()).toContain(`<tr>${placed.replace('X', RED)}</tr>`);
  pasteIntoGrid(copied.text, sheet.cell('A1'), html);
  expect(sheet.saved()).not.toContain('alert');
});

test('numbers of another sheet are there in full, whatever their cells show, and so are its amounts and days', () => {
  // Each pair is what a cell shows and the number it holds. They differ in precision, in the
  // thousands sign, or because a day is held as a number.
  const numbers = [
    ['1,3', '1.256'],
    ['1.200', '1200'],
    ['03.04.2025', '45750'],
  ];
  const other = openSheet([numbers.map(([shown]) => `<b>${shown}</b>`)], 'lang="de"');
  for (const [at, [, value]] of numbers.entries())
    other.table().querySelectorAll('td')[at]!.setAttribute('data-lx-grid-value', value!);
  setGridSelection(other.cell('A1'), other.cell('C1'));
  const copied = gridCopyPayload()!;
  const sheet = openSheet([['', '', '']], 'lang="de"');
  setGridClipboard({ ...copied, text: 'something older' });
  pasteIntoGrid(copied.text, sheet.cell('A1'), asTable(copied));
  const held = ['A1', 'B1', 'C1'].map((place) => sheet.cell(place));
  expect(held.map((cell) => [cell.textContent, cell.getAttribute('data-lx-grid-value')])).toEqual(numbers);
  expect(held.every((cell) => cell.querySelector('b'))).toBe(true);
});

// The look stays as typed, while the doubled result tells which number arrived. "1.200" typed in
// the sheet without a language is 1.2, so the German one shows 2,4; typed in German it is 1200, so
// the other shows 2400.
test.each([
  ['', '1.200', 'lang="de"', '2,4'],
  ['', '1,200', 'lang="de"', '2400'],
  ['lang="de"', '1.200', '', '2400'],
  ['lang="de"', '1,200', '', '2.4'],
])('in a sheet %s, %s is the same number in one %s', (from, amount, to, twice) => {
  const other = openSheet([['']], from);
  commitSheetEntry(other.cell('A1'), amount);
  arriveAtGridCell(other.cell('A1'));
  const copied = gridCopyPayload()!;
  const sheet = openSheet([['', '=A1*2']], to);
  setGridClipboard({ ...copied, text: 'something older' });
  pasteIntoGrid(copied.text, sheet.cell('A1'), asTable(copied));
  expect(sheet.shown()).toEqual([[amount, twice]]);
});

test('a whole column is pasted once, also when its sheet has twice as many spare rows by now', () => {
  const sheet = openSheet([['1'], ['2']]);
  const select = (first: string, last: string) => {
    arriveAtGridCell(sheet.cell(first));
    setGridSelection(sheet.cell(first), sheet.cell(last));
  };
  select('A1', 'A100');
  setGridClipboard(gridCopyPayload()!);
  padTable(sheet.table(), 200);
  // The target has 200 rows and the copy 100. Repeating it to fill the selection would write 1 and
  // 2 a second time further down.
  select('B1', 'B200');
  pasteIntoGrid('', sheet.cell('B1'));
  expect(sheet.shown()).toEqual([
    ['1', '1'],
    ['2', '2'],
  ]);
});

test('where a picture was copied last, the cells that were copied before it are not pasted', () => {
  const sheet = openSheet([['1', '2']]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridClipboard(gridCopyPayload()!);
  arriveAtGridCell(sheet.cell('B1'));
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(['x'], 'screen.png', { type: 'image/png' }));
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  sheet.cell('B1').dispatchEvent(paste);
  // The paste event is still handled, as its default is prevented, but B1 keeps its 2 and doesn't
  // get the 1 copied earlier.
  expect([sheet.shown(), paste.defaultPrevented]).toEqual([[['1', '2']], true]);
});

test('a sheet of any length can take in its formulas', () => {
  const sheet = openSheet([['1']]);
  const formulas = Array<string>(150_000).fill('=A1');
  // An empty list means that the table need not grow, since A1 is there; null would mean that it
  // must. So many formulas would be too many to pass as separate arguments of one call.
  expect(cellsBefore(sheet.cell('A1').closest('table')!, [], formulas)).toEqual([]);
});
