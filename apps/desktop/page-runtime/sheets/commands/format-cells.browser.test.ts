/*
 * Runs the inline formats over selected sheet cells in a real browser and checks what their texts
 * then look like. Each case opens a sheet, selects from A1 to the last cell and applies a format
 * to that selection. `shownWith` boils the table down to the distinct answers of its texts, so
 * `[true]` means that all of them have the format, and two answers mean a mix.
 */
import { expect, test } from 'vitest';
import { performUndo } from '../../core/history/undo-history.ts';
import { hasFormat, type InlineFormat } from '../../editing/blocks/inline-format.ts';
import { openSheet } from '../opened-sheet.ts';
import { applyToGridBlock } from '../selection/block.ts';
import { setGridSelection } from '../selection/grid-selection.ts';

/** Few cells are formatted by the browser, many at once by ourselves. */
const FEW = 3;
const MANY = 40;

test.each(
  (['bold', 'italic', 'underline', 'strikethrough'] as const).flatMap((format) =>
    [FEW, MANY].map((rows) => [format, rows] as const),
  ),
)('%s goes on all of %d rows, off again, and back by undo', (format, rows) => {
  // Each of the four formats is already on some of these texts but not on others, so the first
  // toggle has to switch it on everywhere.
  const row = ['one', '<b>two</b> <i>three</i>', '', '<span style="color: red"><u><s>4</s></u></span>'];
  const sheet = openSheet(Array.from({ length: rows }, () => row));
  // A title can be bold by itself.
  sheet.cell('A1').style.fontWeight = '700';
  // Taken after A1 is made bold, so the two undos have to bring that style back as well.
  const before = sheet.saved();
  setGridSelection(sheet.cell('A1'), sheet.cell(`D${rows}`));

  applyToGridBlock(format);
  expect(shownWith(format, sheet.table())).toEqual([true]);
  applyToGridBlock(format);
  expect(shownWith(format, sheet.table())).toEqual([false]);
  performUndo();
  expect(shownWith(format, sheet.table())).toEqual([true]);
  performUndo();
  expect(sheet.saved()).toBe(before);
});

test.each([FEW, MANY])('underlining %d cells leaves them struck through, whatever makes them so', (rows) => {
  // The second cell holds both lines in one declaration: taking the underline off must not drop
  // the `line-through` beside it.
  const struck = ['<s>one</s>', '<span style="text-decoration: line-through underline">two</span>'];
  const sheet = openSheet(Array.from({ length: rows }, () => struck));
  setGridSelection(sheet.cell('A1'), sheet.cell(`B${rows}`));
  for (const isOn of [true, false]) {
    applyToGridBlock('underline');
    expect(shownWith('underline', sheet.table())).toEqual([isOn]);
    expect(shownWith('strikethrough', sheet.table())).toEqual([true]);
  }
});

test('clearing the formats of many cells leaves their words', () => {
  const sheet = openSheet(Array.from({ length: MANY }, (_, r) => [`<b>${r} <i>words</i></b>`, `<u>${r}</u>`]));
  setGridSelection(sheet.cell('A1'), sheet.cell(`B${MANY}`));
  applyToGridBlock('removeFormat');
  expect(sheet.table().querySelector('b, i, u')).toBeNull();
  expect(sheet.shown()[7]).toEqual(['7 words', '7']);
});

/** What the table's texts say, each answer once. */
function shownWith(format: InlineFormat, table: HTMLTableElement): boolean[] {
  const answers = new Set<boolean>();
  const texts = document.createTreeWalker(table.tBodies[0]!, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const cell = text.parentElement!.closest('td');
    // Blank texts and those outside a `td` give no answer, since a toggle need not reach them.
    if (cell && /\S/.test(text.data)) answers.add(hasFormat(text.parentElement!, format, cell));
  }
  return [...answers];
}
