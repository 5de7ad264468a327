/**
 * What typing costs in a sheet of 10,000 rows, against the same keys in a sheet of one screen; and what a format costs for many
 * cells, against giving each a style by hand.
 */
import type { Figures, Measure } from '#shared/measure.ts';

/**
 * Sizes the big sheet for typing, widening and undo, while `formatAll` reads it as a number of
 * cells and divides it by the columns of a row.
 */
const ROWS = 10_000;
const KEYS = 20;

/**
 * The page's modules are imported inside the functions, when a measure runs, so reading this list
 * loads none of them.
 */
export const measures: Measure[] = [
  {
    name: 'a figure typed in a sheet of 10,000 rows with a formula in each, until it is laid out, ms',
    run: () => compare('letter'),
  },
  { name: 'Enter after it, which works out the formula and records the step, ms', run: () => compare('Enter') },
  { name: 'the first word in a new column of that sheet, ms', run: () => widen('word') },
  { name: 'Ctrl+Z after it, ms', run: () => widen('undo') },
  {
    name: 'Ctrl+Z of a deleted row of that sheet, in which somebody else has written since, ms',
    run: undoBeside,
  },
  { name: '"bold" on 10,000 selected cells, ms', run: () => formatAll('bold') },
  { name: '"foreColor" on 10,000 selected cells, ms', run: () => formatAll('foreColor', '#cc0000') },
];

/**
 * Row 5, for instance, is "5", "word 4", "28" and "=A5*C5", which makes 140 until a figure is
 * typed in C5. The checks in `typeInto` and `formatAll` rely on this layout of four columns.
 */
const DATA = Array.from({ length: ROWS }, (_, r) => [
  String(r + 1),
  `word ${r % 97}`,
  String((r * 7) % 1000),
  `=A${r + 1}*C${r + 1}`,
]);

/**
 * Either choice types both keys in both sheets; `what` decides which of the two times is reported.
 */
async function compare(what: 'letter' | 'Enter'): Promise<Figures> {
  const reference = await typeInto(DATA.slice(0, 30), what);
  return { ours: await typeInto(DATA, what), reference, aim: { under: 16 } };
}

/** Against the same in a sheet of one screen. */
async function widen(what: 'word' | 'undo'): Promise<Figures> {
  const { openSheet } = await import('./opened-sheet.ts');
  const { arriveAtGridCell } = await import('./selection/moves.ts');
  const { performUndo } = await import('../core/history/undo-history.ts');
  const { refreshRowWindows } = await import('./view/row-window.ts');
  // One run yields both times, since the undo needs the new column that the word has made.
  const widenOne = async (rows: string[][]) => {
    const sheet = openSheet(rows);
    refreshRowWindows();
    // The data ends at column D, so E5 is a cell of the padding that `openSheet` adds.
    arriveAtGridCell(sheet.cell('E5'));
    writeSeven();
    await quiet();
    // The letter is already in the cell by now, so the time is that of taking it over with Enter.
    const word = timed(() => press('Enter'));
    await quiet();
    // These checks keep a key or an undo that did nothing from passing as a fast one. A saved row
    // has four cells before the word, at least five after it and four again after the undo.
    if (sheet.shown()[0]!.length < 5) throw new Error('there is no new column');
    const undo = timed(performUndo);
    if (sheet.shown()[0]!.length > 4) throw new Error('the column is still there');
    return { word, undo }[what];
  };
  const reference = await widenOne(DATA.slice(0, 30));
  return { ours: await widenOne(DATA), reference, aim: { under: 2000 } };
}

/** Against the same in a sheet of one screen. */
async function undoBeside(): Promise<Figures> {
  const { openSheet } = await import('./opened-sheet.ts');
  const { changeGrid } = await import('./edits/transaction.ts');
  const { installNewContent } = await import('../core/collaboration/new-content.ts');
  const { performUndo } = await import('../core/history/undo-history.ts');
  const { nameNewCells } = await import('./view/new-row-ids.ts');
  installNewContent();
  const undoOne = (rows: string[][]) => {
    const sheet = openSheet(rows);
    nameNewCells(sheet.table());
    // The other person's write must come after this deletion and before the undo, or the undo
    // would have nothing foreign to keep.
    changeGrid(sheet.table(), 'Delete', null, () => sheet.cell('A5').parentElement!.remove());
    const cells = [{ r: 0, c: 1, html: '<td>theirs</td>' }];
    sheet.hear('apply-remote-operation', { type: 'sheetCells', tableId: 'grid', cells }, { seq: 1 });
    const undo = timed(performUndo);
    // Both halves matter: the deleted row has to return, and B1 has to keep "theirs".
    if (sheet.shown().length < rows.length || sheet.shown()[0]![1] !== 'theirs')
      throw new Error('the row is not back beside the word');
    return undo;
  };
  const reference = undoOne(DATA.slice(0, 30));
  return { ours: undoOne(DATA), reference, aim: { under: 2000 } };
}

async function formatAll(command: string, value?: string): Promise<Figures> {
  const { openSheet } = await import('./opened-sheet.ts');
  const { applyToGridBlock } = await import('./selection/block.ts');
  const { setGridSelection } = await import('./selection/grid-selection.ts');
  // 10,000 cells in four columns make 2,500 rows, so the block runs from A1 to D2500.
  const rows = ROWS / DATA[0]!.length;
  const sheet = openSheet(DATA.slice(0, rows));
  const cells = [...sheet.table().querySelectorAll('td')];
  // Layout left over from opening the sheet is done here, outside the time of the reference; the
  // same call after the selection does this for `ours`.
  document.body.getBoundingClientRect();
  const reference = timed(() => {
    for (const cell of cells) cell.style.padding = '4pt';
  });
  setGridSelection(sheet.cell('A1'), sheet.cell(`D${rows}`));
  document.body.getBoundingClientRect();
  const ours = timed(() => applyToGridBlock(command, value));
  // Column B holds plain words, so an element inside B2500 shows that the command got as far as
  // the last row.
  if (!sheet.cell(`B${rows}`).firstElementChild) throw new Error(`"${command}" changed nothing`);
  return { ours, reference, aim: { under: 1000 } };
}

async function typeInto(rows: string[][], what: 'letter' | 'Enter'): Promise<number> {
  const { openSheet } = await import('./opened-sheet.ts');
  const { arriveAtGridCell } = await import('./selection/moves.ts');
  const sheet = openSheet(rows);
  arriveAtGridCell(sheet.cell('C5'));
  // Each round needs both keys, so both lists are filled whatever is asked for.
  const spent = { letter: [] as number[], Enter: [] as number[] };
  for (let n = 0; n < KEYS; n++) {
    spent.letter.push(timed(writeSeven));
    await quiet();
    spent.Enter.push(timed(() => press('Enter')));
    await quiet();
  }
  // A5 holds 5 and the typed figure is 7, so D5 must have gone from 140 to 35.
  if (sheet.cell('D5').textContent !== '35') throw new Error('the figure was not taken');
  return typical(spent[what]);
}

/** The browser announces a key's letter, but not what a script inserts. */
function writeSeven(): void {
  // Three steps stand for one real key: the keydown, the announcement of the text, and the
  // insertion. The focused element is looked up again for the second, as the keydown may have
  // moved the focus.
  press('7');
  const init = { inputType: 'insertText', data: '7', bubbles: true, cancelable: true };
  document.activeElement!.dispatchEvent(new InputEvent('beforeinput', init));
  document.execCommand('insertText', false, '7');
}

/**
 * Gives false when a handler has prevented the default, as `dispatchEvent` does.
 */
function press(key: string): boolean {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  return document.activeElement!.dispatchEvent(event);
}

/**
 * Reading a box forces the pending layout, so that counts too. `run` has to do its work
 * synchronously: what it leaves to a timer or a promise falls outside the time.
 */
function timed(run: () => unknown): number {
  const begun = performance.now();
  run();
  document.body.getBoundingClientRect();
  return performance.now() - begun;
}

/**
 * Takes the middle time, so a single slow key doesn't decide the figure. Of 20 times it is the
 * eleventh in order. The list is sorted in place.
 */
function typical(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1]!;
}

/**
 * Gives work that a key has put off 60 ms to finish, so that it doesn't fall into the time of the
 * next key.
 */
function quiet(): Promise<void> {
  return new Promise((done) => setTimeout(done, 60));
}
