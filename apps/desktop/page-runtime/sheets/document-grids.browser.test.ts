/*
 * Drives tables in a document page with real keys, pointer drags and clipboard events, and checks
 * what the cells show, which formulas they hold, what is selected and what undo brings back. A
 * test opens its own markup, in which `^` stands for the caret and a pair of them for a selection,
 * then acts and looks at the table again. Results are often worked out only after the caret has
 * left a cell, so many checks poll instead of looking once. All tests share one window and one set
 * of installed listeners, so modes and scrolling that a test changes have to be put back before
 * the next one.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SIZE_WHERE_LEFT } from '#shared/frame/toolbar-action.ts';
import { installElementEdits } from '../core/ai-edits/element-edit.ts';
import { installUndoHistory, performRedo, performUndo } from '../core/history/undo-history.ts';
import { deleteMultiElements } from '../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../core/multi-selection/multi-selection.ts';
import { sheets } from '../core/neighbours/sheets.ts';
import { selectElementForEdit } from '../core/selection/element-selection.ts';
import { paste } from '../editing/clipboard/test-clipboard.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { openPage } from '../editing/written-page.ts';
import { setGridClipboard } from './commands/paste.ts';
import { sortGridTable } from './commands/sort-and-filter.ts';
import { documentBlock } from './selection/document-blocks.ts';
import { gridSelectionSummary } from './selection/status-line.ts';
import { startSheetPresses, startSheets } from './start-sheets.ts';

// Runs once for all tests below: listeners, undo history and selection state live on from one test
// to the next, while the page's markup is opened anew by each test.
beforeAll(() => {
  installUndoHistory();
  startSheetPresses();
  startSheets();
  installElementEdits();
});

// The formula is typed at the caret mark in A2, which is cell 2 of the flat list of `td`s. The
// table has no grid attribute at first, so the first formula has to be enough to make it
// calculate.
test('a formula in a document’s table shows its result, follows its cells, and is one step', async () => {
  const page = openPage(
    '<table><tbody><tr><td>3</td><td>4</td></tr><tr><td>^<br></td><td>x</td></tr></tbody></table><p>Behind</p>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  await userEvent.keyboard('=SUM(A1:B1)');
  await userEvent.click(cell(0));
  await expect.poll(() => cell(2).textContent).toBe('7');
  // Makes 30 out of the 3 in A1. The sum is 30 + 4 = 34 once the caret has left the table, which
  // is why the paragraph is clicked before the check.
  await userEvent.keyboard('{End}0');
  await userEvent.click(page.tab.querySelector('p')!);
  await expect.poll(() => cell(2).textContent).toBe('34');
  // One undo takes back the typed 0 together with the sum that followed from it. The check doesn't
  // poll, so the old result has to be there as soon as the undo returns.
  performUndo();
  expect(cell(2).textContent).toBe('7');
});

// The expected figures are the same for one step and for two: a second undo or redo must not spoil
// what the first one brought back.
test.each([1, 2])(
  'a number typed over a result is there again after %i steps back and forth',
  async (steps) => {
    const page = openPage(
      '<table data-lx-grid=""><tbody><tr><td>3</td><td data-lx-grid-formula="=A1*2">6</td><td data-lx-grid-formula="=B1+1">7</td></tr></tbody></table><p>Behind^</p>',
    );
    const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
    const figures = () => [1, 2].map((at) => cell(at).textContent);
    // Selects the whole content of B1, so that 50 replaces the 6 instead of standing beside it. C1
    // is then 50 + 1 = 51.
    getSelection()!.selectAllChildren(cell(1));
    await userEvent.keyboard('50');
    await userEvent.click(page.tab.querySelector('p')!);
    await expect.poll(figures).toEqual(['50', '51']);
    for (let at = 0; at < steps; at++) {
      performUndo();
      // The checks after the loops look only once. The short wait lets work that an undo sets off
      // later come to its end first, so that a late recalculation would be noticed.
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
    expect(figures()).toEqual(['6', '7']);
    for (let at = 0; at < steps; at++) {
      performRedo();
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
    expect(figures()).toEqual(['50', '51']);
    // The typed number has taken the formula's place. If the redo left the attribute on the cell,
    // the next calculation would write 3 * 2 = 6 over the 50.
    expect(cell(1).hasAttribute('data-lx-grid-formula')).toBe(false);
  },
);

test.each(['{Delete}', '{Backspace}', 'x'])(
  'results that are deleted with what stands around them (%s) take their formulas along, and one undo brings both back',
  async (key) => {
    const page = openPage(
      '<table data-lx-grid=""><tbody><tr><td>3</td><td data-lx-grid-formula="=A2*2">10</td><td data-lx-grid-formula="=A2+1">6</td></tr><tr><td>5</td><td>b</td><td>c</td></tr></tbody></table><p>Behind^</p>',
    );
    // An undo makes them anew.
    const cells = () => [...page.tab.querySelectorAll('td')];
    // Joins the shown text and the formula of the three cells in the upper row. An empty string
    // therefore proves that both are gone, and `10=A2*2` that both are back.
    const shown = () =>
      cells()
        .slice(0, 3)
        .map((cell) => cell.textContent + (cell.getAttribute('data-lx-grid-formula') ?? ''));
    // Selects from before the 3 in A1 to behind the 6 in C1, across the cell borders. A typed
    // letter then lands in the first cell, and the other two are left empty.
    getSelection()!.setBaseAndExtent(cells()[0]!.firstChild!, 0, cells()[2]!.firstChild!, 1);
    await userEvent.keyboard(key);
    const left = [key === 'x' ? 'x' : '', '', ''];
    expect(shown()).toEqual(left);
    performUndo();
    expect(shown()).toEqual(['3', '10=A2*2', '6=A2+1']);
    performRedo();
    expect(shown()).toEqual(left);
  },
);

// One pass through writing a formula in place: a name is offered, cells are dragged in, the result
// is previewed, Enter takes it, and Escape gives up a change.
test('a formula in a document’s table is written with the help and the keys of a sheet', async () => {
  const page = openPage(
    '<p>Before</p><table><tbody><tr><td>3</td><td>4</td><td>old^</td></tr><tr><td>5</td><td>6</td><td>below</td></tr></tbody></table>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  const offered = () => document.querySelector('.lxk-gridsug:not([hidden]) .lxk-gridsug-name')?.textContent;
  getSelection()!.selectAllChildren(cell(2));
  await userEvent.keyboard('=su');
  expect(offered()).toContain('SUM');
  // Tab takes the offered name and opens the bracket, so that the drag on the next line has a
  // place to write its range. In a table three columns wide, cells 0 and 4 are A1 and B2.
  await userEvent.keyboard('{Tab}');
  expect(cell(2).textContent).toBe('=SUM(');
  await userEvent.dragAndDrop(cell(0), cell(4));
  expect(cell(2).textContent).toBe('=SUM(A1:B2');
  await userEvent.keyboard(')*2');
  // The preview works out the formula before it is entered: (3 + 4 + 5 + 6) * 2 = 36. One range is
  // named in it, so one frame is drawn over the cells.
  expect(document.querySelector('.lxk-gridval:not([hidden])')?.textContent).toBe('36');
  expect(page.tab.querySelectorAll('[data-veskarune-overlay="grid-refs"] > *')).toHaveLength(1);
  // Enter finishes the formula and goes on to the cell below, C2. The `!` shows where the caret
  // has landed: behind the word that stood there.
  await userEvent.keyboard('{Enter}!');
  expect([cell(2).textContent, cell(5).textContent]).toEqual(['36', 'below!']);
  expect(page.tab.querySelectorAll('[data-veskarune-overlay="grid-refs"] > *')).toHaveLength(0);
  await userEvent.click(cell(2));
  // F2 puts the formula in the place of the result, and Escape drops the added `+1`. The text has
  // to be 36 again at once, and after the press elsewhere the attribute must still hold the
  // formula without the `+1`.
  await userEvent.keyboard('{F2}+1{Escape}');
  expect(cell(2).textContent).toBe('36');
  await userEvent.click(cell(3));
  await expect.poll(() => cell(2).getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:B2)*2');
  // The same for a cell without a formula: Escape brings back the words that the started formula
  // had replaced.
  getSelection()!.selectAllChildren(cell(5));
  await userEvent.keyboard('=A1{Escape}');
  expect(cell(5).textContent).toBe('below!');
});

test('a double click on a word of a formula leaves what has been typed there', async () => {
  const page = openPage(
    '<p>Before</p><table data-lx-grid=""><tbody><tr><td>3</td><td data-lx-grid-formula="=A1*2">6</td></tr></tbody></table>',
  );
  const cell = page.tab.querySelectorAll('td')[1]!;
  await userEvent.click(cell);
  await userEvent.keyboard('{F2}+1');
  const twice = new MouseEvent('dblclick', { bubbles: true });
  // The double click reaches the cell as an event and is then also handed to the grid directly. If
  // that opened the formula anew from its attribute, the typed `+1` would be lost.
  cell.dispatchEvent(twice);
  sheets.gridDoubleClick(twice);
  expect(cell.textContent).toBe('=A1*2+1');
});

test('three presses on a formula select it, also where the rows have moved under the pointer', async () => {
  const page = openPage(
    '<p>Before</p><table data-lx-grid=""><tbody><tr><td data-lx-grid-formula="=1+1">2</td></tr><tr><td data-lx-grid-formula="=2*2">4</td></tr></tbody></table>',
  );
  const [above, cell] = page.tab.querySelectorAll('td');
  await userEvent.click(cell!);
  sheets.gridDoubleClick({ target: cell } as never);
  // The third press arrives at the upper cell, although the double click had opened the formula of
  // the lower one. It has to select the formula that is open, so that typing replaces all of it:
  // the lower cell becomes 9, and the upper one keeps its 2.
  above!.dispatchEvent(new MouseEvent('mousedown', { detail: 3, bubbles: true, cancelable: true }));
  await userEvent.keyboard('=3*3{Enter}');
  expect([above, cell].map((one) => one!.textContent)).toEqual(['2', '9']);
});

test('in a document, too, a pressed cell comes into the formula that is typed in the bar', async () => {
  const page = openPage(
    '<p>Before</p><table data-lx-grid=""><tbody><tr><td>3</td><td>4</td><td>x^</td></tr><tr><td>5</td><td>6</td><td>below</td></tr></tbody></table>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  const bar = () => document.querySelector<HTMLInputElement>('.lxk-gridbar input')!;
  // The bar takes up the words of the cell with the caret, here C1. Only then can it be clicked,
  // so this wait has to come first.
  await expect.poll(() => bar()?.value).toBe('x');
  await userEvent.click(bar());
  await userEvent.keyboard('{Control>}a{/Control}=SUM(');
  await userEvent.dragAndDrop(cell(0), cell(4));
  // The range is written into the bar, and the bar keeps the focus. If the drag moved the focus
  // into the table, the closing bracket typed next would go into a cell.
  expect([bar().value, document.activeElement]).toEqual(['=SUM(A1:B2', bar()]);
  // Enter in the bar works as it does in the cell: C1 shows 3 + 4 + 5 + 6 = 18, and typing goes on
  // in C2 below.
  await userEvent.keyboard('){Enter}!');
  expect([cell(2).textContent, cell(5).textContent]).toEqual(['18', 'below!']);
});

// The same row is pasted twice, first with a formula in its second cell and then with a plain 3,
// because the two are put into the table in different ways.
test('copied cells keep their exact numbers in a table that calculates, and formulas their own cells', async () => {
  const page = openPage(
    '<table data-lx-grid=""><tbody><tr><td>^<br></td><td><br></td><td data-lx-grid-formula="=SUM(A1:B1)">0</td></tr></tbody></table><p>Behind</p>',
  );
  const row = (second: string) =>
    `<table data-lx-grid=""><tbody><tr><td data-lx-grid-value="1.254" data-lx-grid-format="currency">$1.25</td><td ${second}</td></tr></tbody></table>`;
  const cells = () => [...page.tab.querySelectorAll('td')];
  paste({ html: row('data-lx-grid-formula="=A1*2">2.508'), text: '$1.25\t2.508', own: 'x' });
  // With a formula, the copied row stands as a table of its own inside the first cell. Its `=A1*2`
  // thus goes on naming the cell that it was copied with, not A1 of the table around it.
  expect(cells()[0]!.querySelector('[data-lx-grid-formula="=A1*2"]')).not.toBeNull();
  performUndo();
  paste({ html: row('>3'), text: '$1.25\t3', own: 'x' });
  await userEvent.click(page.tab.querySelector('p')!);
  // Without a formula, the values go into the cells themselves. The sum counts the held 1.254 and
  // not the shown $1.25: 1.254 + 3 = 4.254, where the text alone would give 4.25.
  await expect.poll(() => cells().map((cell) => cell.textContent)).toEqual(['$1.25', '3', '4.254']);
  expect(cells()[0]!.getAttribute('data-lx-grid-format')).toBe('currency');
});

test('a sum follows a figure that Vyr has changed, and again when that is taken back', async () => {
  const page = openPage(
    '<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="price">3</td><td data-lx-grid-formula="=A1*2">6</td></tr></tbody></table>',
  );
  const sum = () => page.tab.querySelectorAll('td')[1]!.textContent;
  const cssSelector = '[data-lumivex-ele-id="price"]';
  // The edit changes the markup from outside, without a key press in the cell. The result still
  // has to follow, 5 * 2 = 10, and one undo has to take back the figure and its result together.
  page.hear('apply-ai-edit', { cssSelector, newHtml: '5', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  await expect.poll(sum).toBe('10');
  performUndo();
  await expect.poll(sum).toBe('6');
  performRedo();
  await expect.poll(sum).toBe('10');
});

/**
 * A cell that shows $1,250.00 holds its exact number beside the text. The tests that use this
 * check which of the two counts after a change.
 */
const PRICED = 'data-lx-grid-format="currency" data-lx-grid-value="1250"';

test('an amount that Vyr has changed stays changed, and can be taken back', async () => {
  const page = openPage(
    `<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="price" ${PRICED}>$1,250.00</td><td data-lx-grid-formula="=A1*2">2500</td></tr></tbody></table>`,
  );
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  const cssSelector = '[data-lumivex-ele-id="price"]';
  // Changes the words but not the held 1250. The new words have to win: 1300 * 2 = 2600. If the
  // held number won, the cell would go back to its old amount and the result would stay 2500.
  page.hear('apply-ai-edit', { cssSelector, newHtml: '$1,300.00', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  await expect.poll(cells).toEqual(['$1,300.00', '2600']);
  performUndo();
  await expect.poll(cells).toEqual(['$1,250.00', '2500']);
});

// Runs with and without a date format, as a day may be held as a number without naming one. Here
// 46086 is Mar 5 and 46087 the day after, so `=A1+1` goes from Mar 6 to Mar 8 when the first cell
// becomes Mar 7.
test.each(['', 'data-lx-grid-format="date"'])('so does a day: %s', async (format) => {
  const page = openPage(
    `<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="day" ${format} data-lx-grid-value="46086">Mar 5, 2026</td><td data-lx-grid-formula="=A1+1" data-lx-grid-value="46087">Mar 6, 2026</td></tr></tbody></table>`,
  );
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  const cssSelector = '[data-lumivex-ele-id="day"]';
  page.hear('apply-ai-edit', { cssSelector, newHtml: 'Mar 7, 2026', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  await expect.poll(cells).toEqual(['Mar 7, 2026', 'Mar 8, 2026']);
  performUndo();
  await expect.poll(cells).toEqual(['Mar 5, 2026', 'Mar 6, 2026']);
});

// The edit is in the paragraph, yet it makes the table calculate. The texts alone would lose the
// time of the first cell and the day of the second, so the held numbers have to count: 46101.75 +
// 46101.395833 = 92203.145833.
test('a moment that is shown as its day or its time alone keeps both when Vyr has written elsewhere', async () => {
  const page = openPage(
    '<p data-lumivex-ele-id="before">Before^</p><table data-lx-grid=""><tbody><tr><td data-lx-grid-value="46101.75">20/03/2026</td><td data-lx-grid-value="46101.395833">9:30</td><td data-lx-grid-formula="=A1+B1">?</td></tr></tbody></table>',
  );
  const cssSelector = '[data-lumivex-ele-id="before"]';
  page.hear('apply-ai-edit', { cssSelector, newHtml: 'After', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  await expect.poll(() => page.tab.querySelectorAll('td')[2]!.textContent).toBe('92203.145833');
});

test('an amount that Vyr has written as another language does stays the same', async () => {
  const page = openPage(
    '<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lumivex-ele-id="price" data-lx-grid-format="thousands" data-lx-grid-value="1250">1,250</td><td data-lx-grid-formula="=A1*2">?</td></tr></tbody></table>',
  );
  const cssSelector = '[data-lumivex-ele-id="price"]';
  // In this table `1.250` could be read as one and a quarter. As it is the held 1250 in another
  // way of writing, the number stays, the cell is written as 1,250 again, and the result is 2500.
  page.hear('apply-ai-edit', { cssSelector, newHtml: '1.250', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  await expect.poll(cells).toEqual(['1,250', '2500']);
});

test('an amount that somebody is typing stays when Vyr has written elsewhere', async () => {
  const page = openPage(
    `<p data-lumivex-ele-id="before">Before</p><table data-lx-grid=""><tbody><tr><td ${PRICED}>$1^,250.00</td><td data-lx-grid-formula="=A1*2">2500</td></tr></tbody></table>`,
  );
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  // The 3 goes in behind the 1, so the text says $13,250.00 while the cell still holds 1250. The
  // caret stays in the cell when the edit arrives elsewhere, and the calculation must not write
  // the held amount over the unfinished one.
  await userEvent.keyboard('3');
  const cssSelector = '[data-lumivex-ele-id="before"]';
  page.hear('apply-ai-edit', { cssSelector, newHtml: 'After', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  // A poll would be content at once, since the text is right from the start. A fixed wait gives an
  // unwanted overwrite the time to happen.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(cells()[0]).toBe('$13,250.00');
  await userEvent.click(page.tab.querySelector('p')!);
  // Once the caret has left, the typed amount counts: 13250 * 2 = 26500.
  await expect.poll(cells).toEqual(['$13,250.00', '26500']);
});

test.each([
  ['en', '1.250', ['1,250', '2500']],
  ['de', '1,250', ['1.250', '2500']],
])('pasted amounts of a page in another language stay: %s, %s', async (lang, text, shown) => {
  const page = openPage('<p data-lumivex-ele-id="before">Before^</p>');
  // Put straight into the page, so the table stands there as it was written elsewhere, with a text
  // that its own language would read as 1.25. The edit in the paragraph sets off the calculation,
  // which has to keep the held 1250 and write it as the table's `lang` does.
  page.tab.insertAdjacentHTML(
    'beforeend',
    `<div lang="${lang}"><table data-lx-grid=""><tbody><tr><td data-lx-grid-format="integer" data-lx-grid-value="1250">${text}</td><td data-lx-grid-formula="=A1*2">2500</td></tr></tbody></table></div>`,
  );
  const cssSelector = '[data-lumivex-ele-id="before"]';
  page.hear('apply-ai-edit', { cssSelector, newHtml: 'After', sessionId: 'a' });
  page.hear('apply-ai-edit-done', { sessionId: 'a' });
  await expect.poll(() => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent)).toEqual(shown);
});

test.each(['one', 'several'])(
  'a selected cell that is emptied is not worked out again, and counts no more: %s',
  async (selected) => {
    const page = openPage(
      '<p>Before^</p><table data-lx-grid=""><tbody><tr><td data-lx-grid-formula="=1+1">2</td><td data-lx-grid-formula="=A1+5">7</td></tr></tbody></table>',
    );
    const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
    const cell = page.tab.querySelector('td')!;
    // A selection of several elements and a single selected one are deleted by different code, and
    // both have to take the formula along with the text.
    if (selected === 'several') {
      setMultiSelectedElements([cell]);
      deleteMultiElements();
    } else {
      selectElementForEdit(cell);
      applyToolbarAction({ command: 'deleteSingleElement' });
    }
    // If the formula were left in the emptied cell, the 2 would come back. Without it the cell
    // counts as nothing, so `=A1+5` shows 5.
    await expect.poll(cells).toEqual(['', '5']);
    performUndo();
    await expect.poll(cells).toEqual(['2', '7']);
  },
);

test('a size that is left by a press elsewhere is for all cells that were selected', async () => {
  const page = openPage(
    '<table><tbody><tr><td>a^</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></tbody></table><p>Behind</p>',
  );
  const cells = [...page.tab.querySelectorAll('td')];
  await userEvent.dragAndDrop(cells[0]!, cells[2]!);
  await expect.poll(() => documentBlock()?.length).toBe(2);
  // The order matters: the window loses the focus while A1 and A2 are selected, then a press moves
  // the caret to the paragraph, and only then does the size arrive. It has to go to the two cells
  // from before the press.
  dispatchEvent(new Event('blur'));
  await userEvent.click(page.tab.querySelector('p')!);
  applyToolbarAction({ command: SIZE_WHERE_LEFT, value: '20px' });
  const isLarge = () => cells.map((cell) => cell.querySelector('[style*="20px"]') !== null);
  expect(isLarge()).toEqual([true, false, true, false]);
  // Setting the size must not take the caret back into the table: what is typed next belongs to
  // the paragraph that was pressed.
  await userEvent.keyboard('{End}!');
  expect(page.tab.querySelector('p')!.textContent).toBe('Behind!');
});

test('the amounts of a German document count as they are written, also those from before the first formula', async () => {
  const page = openPage(
    '<p style="height: 60px">Before</p><table lang="de"><tbody><tr><td>1.200</td><td>1.250.000 €</td></tr><tr><td>850</td><td>0,125</td></tr><tr><td>^<br></td><td><br></td></tr></tbody></table><p>Behind</p>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  await userEvent.keyboard('=SUM(A1:A2)');
  await userEvent.click(cell(5));
  // The dot parts thousands here: 1200 + 850 = 2050. These amounts were written before the table
  // had any formula, so the first one has to make them count as well.
  await expect.poll(() => cell(4).textContent).toBe('2050');
  await userEvent.keyboard('=B1*2');
  await userEvent.click(cell(0));
  await expect.poll(() => cell(5).textContent).toBe('2500000');
  // Turns 1.200 into 1.205, so the sum becomes 1205 + 850 = 2055. The changed text is read by the
  // same rule as the old one.
  await userEvent.keyboard('{End}{Backspace}5');
  await userEvent.click(page.tab.querySelector('p')!);
  await expect.poll(() => cell(4).textContent).toBe('2055');
  // Six undos reach back to before the first formula. The numbers that were put beside the texts
  // for calculating have to be gone again too.
  for (let at = 0; at < 6; at++) performUndo();
  expect(page.tab.querySelector('[data-lx-grid-value]')).toBeNull();
});

test('amounts that were copied from a sheet count in full in a German table that works nothing out', () => {
  const held = '<td data-lx-grid-format="decimal" data-lx-grid-value="1.125">1,13</td>';
  const rows = ['<td>1.200^</td>', held, '<td>850</td>'].map((cell) => `<tr>${cell}</tr>`).join('');
  const { tab } = openPage(`<table lang="de"><tbody>${rows}</tbody></table><p>Behind</p>`);
  const table = tab.querySelector('table')!;
  // The held 1.125 counts and not the shown 1,13: 1200 + 1.125 + 850 = 2051.125, written with a
  // comma.
  expect(gridSelectionSummary([...tab.querySelectorAll('td')])[0]).toEqual({ key: 'sum', value: '2051,125' });
  // The first row stays on top, and below it 1.125 comes before 850. Sorting reads only the cells
  // without a held number as German; read that way, 1.125 would be 1125 and would come behind 850.
  sortGridTable(table, 0, 'asc', 1);
  expect(Array.from(table.rows, (row) => row.textContent)).toEqual(['1.200', '1,13', '850']);
});

test('what is offered for a formula stays beside its cell when the page is scrolled', async () => {
  const page = openPage(
    '<p style="height: 120px">Before</p><table><tbody><tr><td>^</td></tr></tbody></table><p style="height: 3000px">Behind</p>',
  );
  const cell = page.tab.querySelector('td')!;
  await userEvent.keyboard('=su');
  // The distance from the lower edge of the cell to the top of the list. It is measured before and
  // after the scrolling, so the test doesn't depend on where on the screen the two stand.
  const gap = () => {
    const list = document.querySelector('.lxk-gridsug:not([hidden])')!.getBoundingClientRect();
    return Math.round(list.top - cell.getBoundingClientRect().bottom);
  };
  const [before, top] = [gap(), cell.getBoundingClientRect().top];
  document.scrollingElement!.scrollBy({ top: 60, behavior: 'instant' });
  // Makes sure that the page has really scrolled, as an unchanged distance would prove nothing
  // otherwise. The list may follow a moment later, so the next check polls.
  expect(cell.getBoundingClientRect().top).toBeLessThan(top);
  await expect.poll(gap).toBe(before);
  await userEvent.keyboard('{Escape}');
  // The window is shared, and later tests drag by position, so the page goes back to its top.
  scrollTo(0, 0);
});

test('a German table that never calculates is sorted, and its selected cells added up, as it reads', () => {
  const rows = ['Miete', '1.200', '850', '1.250.000'].map((text) => `<tr><td>${text}</td></tr>`).join('');
  const page = openPage(`<p>^<br></p><table lang="de"><tbody>${rows}</tbody></table>`);
  const table = page.tab.querySelector('table')!;
  const cells = () => [...table.querySelectorAll('td')];
  // Leaves out the heading and adds 1.200 and 850. In the sort below, 1.200 taken for one and a
  // fifth would come before 850; read as German, it comes behind.
  expect(gridSelectionSummary(cells().slice(1, 3))[0]!.value).toBe('2050');
  sortGridTable(table, 0, 'asc', 1);
  expect(cells().map(({ textContent }) => textContent)).toEqual(['Miete', '850', '1.200', '1.250.000']);
});

test('in an Arabic table, the arrow to the right selects to the right', async () => {
  const page = openPage(
    '<table dir="rtl"><tbody><tr><td>أ</td><td>ب^</td><td>ت</td></tr></tbody></table><p>Behind</p>',
  );
  // Text runs from right to left, so the right arrow goes back over the letter before the caret.
  // The first press selects that letter and no cells; the second leaves the cell for the one to
  // its right, which is the first in the markup.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect([getSelection()!.toString(), documentBlock()]).toEqual(['ب', null]);
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect(documentBlock()?.map(({ textContent }) => textContent)).toEqual(['أ', 'ب']);
  await userEvent.click(page.tab.querySelector('p')!);
});

// Goes through a block made with keys and then one made by dragging, since typing, deleting and
// formatting have to reach the cells of both in the right way.
test('cells of a document’s table are selected as a block, and keys act on all of them', async () => {
  const page = openPage(
    '<table><tbody><tr><td>a^b</td><td>c</td></tr><tr><td>d</td><td>e</td></tr></tbody></table><p>Behind</p>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  const chosen = () => documentBlock()?.map(({ textContent }) => textContent);
  const before = page.tab.querySelector('table')!.outerHTML;
  // The words of a cell come first.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect([getSelection()!.toString(), chosen()]).toEqual(['b', undefined]);
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect(chosen()).toEqual(['ab', 'c']);
  // The block grows by the row below, so bold goes to all four cells, and Delete then empties
  // them. These are two steps, hence the two undos.
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}{Control>}b{/Control}');
  expect(page.tab.querySelectorAll('td b, td strong').length).toBe(4);
  await userEvent.keyboard('{Delete}');
  expect(page.tab.querySelector('table')!.textContent).toBe('');
  performUndo();
  performUndo();
  expect(page.tab.querySelector('table')!.textContent).toBe('abcde');
  // After both undos, the markup inside the table has to be the old one. Attributes that start
  // with `data-` are left out of the comparison on both sides, and so is the table's own tag.
  expect(page.tab.querySelector('table')!.innerHTML.replace(/ data-[\w-]+="[^"]*"/g, '')).toBe(
    before.replace(/^<table[^>]*>|<\/table>$/g, '').replace(/ data-[\w-]+="[^"]*"/g, ''),
  );

  // Drags from B1 down to A2, against the reading direction. The block is the rectangle between
  // the two corners, so it holds all four cells in the order of the table.
  await userEvent.dragAndDrop(cell(1), cell(2));
  await expect.poll(chosen).toEqual(['ab', 'c', 'd', 'e']);
  await userEvent.keyboard('x');
  // Typing replaces only the cell where the drag began: the c becomes x, the other cells keep
  // their words, and the block is given up.
  expect(page.tab.querySelector('table')!.textContent).toBe('abxde');
  expect(chosen()).toBeUndefined();
  await expect.poll(() => page.tab.querySelector('[data-veskarune-overlay="grid-selection"]')).toBeNull();
});

test('where a page ends in a document’s table, sums and selected cells go on as if it didn’t', async () => {
  // Such a row stands among the real ones in the markup but belongs to the page's layout. If it
  // counted, the row with c would no longer be row 3, and B1:B3 would leave out the 4.
  const end =
    '<tr data-veskarune-overlay="doc-page-row" contenteditable="false"><td colspan="2"><div style="height: 20px"></div></td></tr>';
  const page = openPage(
    `<p style="height: 120px">Before</p><table data-lx-grid=""><tbody><tr><td>a^</td><td>1</td></tr><tr><td>b</td><td>2</td></tr>${end}<tr><td>c</td><td>4</td></tr><tr><td>d</td><td data-lx-grid-formula="=SUM(B1:B3)">7</td></tr></tbody></table><p>Behind</p>`,
  );
  // Finds cells by their words, as the row at the page's end has a `td` too and would shift a
  // count.
  const cell = (words: string) =>
    [...page.tab.querySelectorAll('td')].find(({ textContent }) => textContent === words)!;
  await userEvent.dragAndDrop(cell('a'), cell('c'));
  await expect.poll(() => documentBlock()?.map(({ textContent }) => textContent)).toEqual(['a', 'b', 'c']);
  const sum = cell('7');
  await userEvent.click(cell('1'));
  await userEvent.keyboard('{End}0');
  await userEvent.click(page.tab.querySelector('p')!);
  // The 1 has become 10, so the sum is 10 + 2 + 4 = 16, with figures from both sides of the page's
  // end.
  await expect.poll(() => sum.textContent).toBe('16');
});

test('the sum, average and count of a document’s cells are told together, as its language writes them', async () => {
  const page = openPage(
    '<table lang="de"><tbody><tr><td>1^</td><td>2</td></tr><tr><td>x</td><td></td></tr></tbody></table>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  const told = () => document.querySelector('.lxk-gridstat:not([hidden])')?.textContent;
  await userEvent.dragAndDrop(cell(0), cell(3));
  // The average is taken over the two numbers alone, 3 / 2, and written with a comma. The count
  // also takes in the cell with x but not the empty one, so it is 3.
  await expect.poll(told).toMatch(/^Sum 3\s*Average 1,5\s*Count 3$/);
  await userEvent.keyboard('{Escape}');
  await expect.poll(told).toBeUndefined();
});

test('the fill handle goes on with the selected cells of a document’s table, in one step', async () => {
  const page = openPage(
    '<p>Before</p><table><tbody><tr><td>1</td><td><b>x</b>^</td></tr><tr><td>2</td><td>y</td></tr><tr><td><br></td><td><br></td></tr><tr><td><br></td><td><br></td></tr></tbody></table>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  const cells = () => [...page.tab.querySelectorAll('td')].map(({ innerHTML }) => innerHTML).join('|');
  await userEvent.dragAndDrop(cell(0), cell(3));
  await expect.poll(() => documentBlock()?.length).toBe(4);
  const handle = () => page.tab.querySelector('[data-lxp-fill-handle]');
  await expect.poll(handle).not.toBeNull();
  await userEvent.dragAndDrop(handle()!, cell(7));
  // The two rows are carried on down two more: 1 and 2 go on to 3 and 4, while the words repeat in
  // turn and keep their bold. The block then covers all eight cells.
  expect(cells().replace(/ data-[\w-]+="[^"]*"/g, '')).toBe('1|<b>x</b>|2|y|3|<b>x</b>|4|y');
  expect(documentBlock()).toHaveLength(8);
  performUndo();
  expect(cells()).toContain('2|y|<br>|<br>|<br>|<br>');
});

test('a document’s table that calculates has a bar with the formula of the cell in hand', async () => {
  const page = openPage(
    '<p>Before</p><table data-lx-grid=""><tbody><tr><td>3^</td><td data-lx-grid-formula="=A1*2">6</td></tr></tbody></table>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  await userEvent.click(cell(1));
  const input = () => document.querySelector<HTMLInputElement>('.lxk-gridbar:not([hidden]) input');
  // Measured before the bar is there. The bar must find room below the paragraph without pushing
  // the table down, or the cell would slip away from under the pointer.
  const { top } = cell(1).getBoundingClientRect();
  await expect.poll(() => input()?.value).toBe('=A1*2');
  const bar = document.querySelector('.lxk-gridbar')!.getBoundingClientRect();
  expect(bar.top).toBeGreaterThanOrEqual(page.tab.querySelector('p')!.getBoundingClientRect().bottom);
  expect(cell(1).getBoundingClientRect().top).toBeCloseTo(top, 0);
  await userEvent.fill(input()!, '=A1*5');
  await userEvent.keyboard('{Enter}');
  expect(cell(1).textContent).toBe('15');
  // The undo keys come right after Enter in the bar, without a press in the table. They have to
  // take back the formula and its result, 15 to 6, as if it had been typed in the cell.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(() => cell(1).textContent).toBe('6');
  await userEvent.click(page.tab.querySelector('p')!);
  await expect.poll(input).toBeNull();
});

test('cells that are copied in a document go into other cells, and while suggesting there are no blocks', async () => {
  const page = openPage(
    '<table><tbody><tr><td>a^</td><td>b</td><td>c</td></tr><tr><td>d</td><td>e</td><td>f</td></tr></tbody></table>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  const words = () => [...page.tab.querySelectorAll('td')].map(({ textContent }) => textContent).join(' ');
  // One clipboard for both events: what the copy writes into it is what the paste finds there.
  const data = new DataTransfer();
  const send = (type: string) =>
    cell(0).dispatchEvent(new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }));
  // The caret stands behind the only letter, so a single press already leaves the cell and selects
  // A1 and B1. Pasted at B2, they fill B2 and C2.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  send('copy');
  await userEvent.click(cell(4));
  send('paste');
  expect(words()).toBe('a b c d a b');
  performUndo();
  expect(words()).toBe('a b c d e f');

  // While changes are suggested, neither a drag nor the keys may make a block of cells. The mode
  // is switched off at the end, as it would last into the next test.
  applyToolbarAction({ command: 'docSuggesting', value: JSON.stringify({ on: true, by: 'Ann' }) });
  await userEvent.dragAndDrop(cell(0), cell(1));
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect(documentBlock()).toBeNull();
  applyToolbarAction({ command: 'docSuggesting', value: JSON.stringify({ on: false, by: '' }) });
});

test.each([
  ['<p>to ^Ben</p>', '<p>to <b>Rent^</b>Ben</p>'],
  [
    '<table><tbody><tr><td>to ^</td></tr></tbody></table>',
    '<table><tbody><tr><td>to <b>Rent^</b></td></tr></tbody></table>',
  ],
])('one cell of a sheet is pasted into a text as its words: %s', (text, expected) => {
  const page = openPage(text);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Rent');
  clipboardData.setData(
    'text/html',
    '<table><tbody><tr><td style="color: red"><b>Rent</b></td></tr></tbody></table>',
  );
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  page.tab.querySelector('p, td')!.dispatchEvent(paste);
  // The bold belongs to the words and comes along; the red belongs to the copied cell and stays
  // behind with it. No table is put into the text or into the other cell, and the caret ends
  // behind the pasted word.
  expect(page.shown()).toBe(expected);
});

test('the words of a copied slide look like those of the text that they are pasted into', () => {
  const page = openPage('<p>to ^</p>');
  const clipboardData = new DataTransfer();
  const words = '<p style="color: white" data-lumivex-plain-style="">Words</p>';
  const slide = `<section data-lumivex-slide="" data-lumivex-carried-from="/a"><p>Some</p>${words}</section>`;
  clipboardData.setData('text/html', slide);
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  page.tab.querySelector('p')!.dispatchEvent(paste);
  expect(page.tab.textContent).toContain('Words');
  // The colour has to go along with the attribute that marks it, so neither may be left anywhere
  // in the page.
  expect(page.tab.innerHTML).not.toMatch(/white|plain-style/);
});

test('a picture beside a table of one cell in a quoted mail comes along with it', () => {
  const page = openPage('<p>to ^</p>');
  const clipboardData = new DataTransfer();
  const picture = '<img src="data:image/png;base64,AA==">';
  clipboardData.setData(
    'text/html',
    `<blockquote>${picture}<table><tbody><tr><td>Rent</td></tr></tbody></table></blockquote>`,
  );
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  page.tab.querySelector('p')!.dispatchEvent(paste);
  // The table has one cell, but it isn't all that was copied. Treated as that cell's words alone,
  // the paste would lose the picture.
  expect(page.tab.querySelectorAll('img')).toHaveLength(1);
  expect(page.tab.textContent).toContain('Rent');
});

test('cells that are cut in a document keep their formats, links and pictures where they are pasted', async () => {
  const [bold, link, picture] = [
    '<b>a</b>',
    '<a href="https://example.org/">b</a>',
    '<img src="data:image/png;base64,AA==">',
  ];
  const page = openPage(
    `<table style="width:600px"><tbody><tr><td style="background-color: red"><b>a^</b></td><td>${link}</td><td>${picture}</td><td><div>c</div><div>d</div></td></tr><tr>${'<td><br></td>'.repeat(4)}</tr></tbody></table>`,
  );
  const cells = () =>
    [...page.tab.querySelectorAll('td')].map(({ innerHTML }) => innerHTML.replace(/ data-[\w-]+="[^"]*"/g, ''));
  const data = new DataTransfer();
  // The events go to the first cell each time, yet the paste has to land where the caret or the
  // block is, in the lower row.
  const send = (type: string) =>
    page.tab
      .querySelector('td')!
      .dispatchEvent(new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }));
  await userEvent.keyboard('{Shift>}{ArrowRight}{ArrowRight}{ArrowRight}{/Shift}');
  send('cut');
  // A cut empties the cells but leaves them standing, each with a line break. The red background
  // belongs to the cell, so it stays in the upper row and doesn't travel with the words.
  expect(cells()).toEqual(Array(8).fill('<br>'));
  await userEvent.click(page.tab.querySelectorAll('td')[4]!);
  send('paste');
  const pasted = [...Array(4).fill('<br>'), bold, link, picture, '<p>c</p><p>d</p>'];
  expect(cells()).toEqual(pasted);
  expect(page.tab.querySelector('td')!.style.backgroundColor).toBe('red');
  // Takes back the paste but not the cut. The grid's own clipboard is then given other content, so
  // the second paste has to bring formats, link and picture from the event's data alone.
  performUndo();
  // In the frame of another document, only the system's clipboard is known.
  setGridClipboard({ text: 'older', rows: [], corners: [] });
  send('paste');
  expect(cells()).toEqual(pasted);
});

// The last column is how the table reads afterwards, with rows parted by `|`. It is null where the
// pasted content isn't cells and the table must not grow: plain lines, a lone tab, or a table with
// words around it.
test.each([
  [
    'the cells of a spreadsheet program',
    '<html><head><title></title><style>td { color: red }</style></head><body><table><colgroup width="85"></colgroup><tr><td>1<td sdval="1.256">1.3<td>x<br>y</table></body></html>',
    '1\t1.3\t"x\ny"',
    'a b|c 1 1.3 x/y',
  ],
  ['lines of cells without markup', '', '1\t2\n3\t4\n', 'a b|c 1 2|. 3 4'],
  ['two lines of text', '', 'one\ntwo', null],
  ['a tab alone', '', '\t', null],
  ['a table among words', '<p>Look:</p><table><tr><td>1<td>2</table>', 'Look:\n1\t2', null],
])('pasted into the last cell of a document’s table: %s', async (_, html, text, shown) => {
  const page = openPage(
    '<table><tbody><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>^<br></td></tr></tbody></table>',
  );
  const table = () => page.tab.querySelector('table')!;
  const markup = () => table().innerHTML.replace(/ data-[\w-]+="[^"]*"/g, '');
  const before = markup();
  const data = new DataTransfer();
  data.setData('text/plain', text);
  if (html) data.setData('text/html', html);
  table().rows[1]!.cells[1]!.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }),
  );
  if (shown === null) {
    // Two cells in the first row and two rows make 4: the table has got neither a column nor a
    // row.
    expect(table().rows[0]!.cells.length + table().rows.length).toBe(4);
    return;
  }
  // Writes an empty cell as a dot and a line break as a slash, so that a row fits into one short
  // line.
  const cellOf = (cell: Element) => cell.innerHTML.replace(/^<br>$/, '.').replace('<br>', '/');
  const rows = [...table().rows].map((row) => [...row.cells].map(cellOf).join(' '));
  // Drops the empty cells at the end of a row, which were added to make all rows equally long. An
  // empty cell at the start stays, as in `. 3 4`, where the pasted rows begin in the second
  // column.
  expect(rows.join('|').replace(/ (?:\. ?)+(?=\||$)/g, '')).toBe(shown);
  // The paste has added columns and, in one case, a row. One undo has to remove these along with
  // the words.
  performUndo();
  expect(markup()).toBe(before);
});

test('a sum counts a suggested figure once it is accepted, and the old one until then', async () => {
  const page = openPage(
    '<table data-lx-grid=""><tbody><tr><td>^100^</td><td data-lx-grid-formula="=A1*2">200</td></tr></tbody></table><p>Behind</p>',
  );
  const cells = () => [...page.tab.querySelectorAll('td')].map((cell) => cell.textContent);
  applyToolbarAction({ command: 'docSuggesting', value: JSON.stringify({ on: true, by: 'Ann' }) });
  // Replaces the selected 100 while suggesting: the old figure is marked as deleted and the new
  // one as inserted, so the cell's text reads 100150. The result has to stay 100 * 2 = 200,
  // neither 300 nor 200300.
  await userEvent.keyboard('150');
  applyToolbarAction({ command: 'docSuggesting', value: JSON.stringify({ on: false, by: '' }) });
  await userEvent.click(page.tab.querySelector('p')!);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(cells()).toEqual(['100150', '200']);
  expect(page.tab.querySelectorAll('del, ins')).toHaveLength(2);
  // The list of ids is empty, and both marks in the page are settled. Accepted, 150 stays and the
  // result is 300; after the undo, refusing them leaves 100 and 200.
  applyToolbarAction({ command: 'docResolveSuggestions', value: '{"ids":[],"accept":true}' });
  expect(cells()).toEqual(['150', '300']);
  performUndo();
  expect(cells()).toEqual(['100150', '200']);
  applyToolbarAction({ command: 'docResolveSuggestions', value: '{"ids":[],"accept":false}' });
  expect(cells()).toEqual(['100', '200']);
});
