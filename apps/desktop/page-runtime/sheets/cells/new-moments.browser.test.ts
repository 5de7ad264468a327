/** Days and times that come into a sheet are numbers where those around them are, and where the cell is shown as a day. */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { pasteIntoGrid } from '../commands/paste.ts';
import { type OpenedSheet, openSheet } from '../opened-sheet.ts';
import { setGridSelection } from '../selection/grid-selection.ts';
import { arriveAtGridCell } from '../selection/moves.ts';

/** A workbook of hours, with what was worked since 20 March, and the last day. */
function openHours(): OpenedSheet {
  // Both formulas reach down to row 9, past the rows filled here, so a day entered further down
  // can change them without the formulas being edited.
  const sheet = openSheet([
    ['Day', 'Hours', '=SUMIFS(B2:B9,A2:A9,">=20/03/2026")', '=MAX(A2:A9)'],
    ['18/03/2026', '8', '', ''],
    ['20/03/2026', '9.75', '', ''],
    ['', '', '', ''],
  ]);
  // The cells have no format, only the day's number beside the text: 18 March is 46099 and 20
  // March, two days on, is 46101.
  sheet.cell('A2').setAttribute('data-lx-grid-value', '46099');
  sheet.cell('A3').setAttribute('data-lx-grid-value', '46101');
  return sheet;
}

/**
 * The keys go through the keyboard parser, where braces and square brackets name keys, so `text`
 * must not contain them as plain characters. Enter ends the entry, so callers can check results
 * straight after awaiting.
 */
async function type(sheet: OpenedSheet, at: string, text: string) {
  arriveAtGridCell(sheet.cell(at));
  await userEvent.keyboard(`${text}{Enter}`);
}

test.each([
  ['the next free row', 'A4', () => {}],
  [
    'a row that is put in',
    'A3',
    (sheet: OpenedSheet) => {
      // The new row takes the place of row 3 and 20 March moves down to row 4, so A3 and B3 mean
      // the empty row once `prepare` has run.
      arriveAtGridCell(sheet.cell('A3'));
      applyToolbarAction({ command: 'insertRowAbove' });
    },
  ],
])('a day that is written into %s of a workbook counts', async (_, at, prepare) => {
  const sheet = openHours();
  prepare(sheet);
  // The hours go in first, beside a cell that is still empty. They can join the sum only when the
  // day arrives.
  await type(sheet, at.replace('A', 'B'), '12');
  await type(sheet, at, '22/03/2026');
  expect(sheet.cell(at).textContent).toBe('22/03/2026');
  // 9.75 + 12 = 21.75. The 8 hours of 18 March stay out because that day is before the 20th. A day
  // left as mere text would change neither figure.
  expect(sheet.shown()[0]!.slice(2)).toEqual(['21.75', 'Mar 22, 2026']);
});

test('"Date" makes days of what stands in a column, and of what is written there from then on', async () => {
  const sheet = openSheet([
    ['Day', ''],
    ['5/3/2026', '=A3-A2'],
    ['22/3/2026', '=MAX(A2:A9)'],
    ['open', ''],
  ]);
  // Taken before the format is set, so that the two undos below must bring back everything, the
  // results of the formulas included.
  const before = sheet.saved();
  // 22 can be no month, which settles the order for 5/3/2026 as well: from 5 to 22 March is 17
  // days.
  expect(sheet.cell('B2').textContent).toBe('17');
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"date"}', scope: 'column' });
  expect(sheet.shown().slice(0, 4)).toEqual([
    ['Day', ''],
    ['Mar 5, 2026', '17'],
    ['Mar 22, 2026', 'Mar 22, 2026'],
    ['open', ''],
  ]);
  // "open" was no day and stayed as it was, but its cell got the column's format. What replaces it
  // is therefore shown as a day, and the maximum in B3 follows.
  await type(sheet, 'A4', '2026-04-01');
  expect([sheet.cell('A4').textContent, sheet.cell('B3').textContent]).toEqual(['Apr 1, 2026', 'Apr 1, 2026']);
  // One undo for the typed day, one for the format.
  performUndo();
  performUndo();
  expect(sheet.saved()).toBe(before);
});

test('in a German sheet, days are written with the names of months there, too', async () => {
  const sheet = openSheet(
    [
      ['5. März 2026', '=A2-A1'],
      ['', ''],
    ],
    'lang="de"',
  );
  arriveAtGridCell(sheet.cell('A1'));
  // A2 is still empty here and gets its format through the column. From 5 March to 1 April is 27
  // days.
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"date"}', scope: 'column' });
  await type(sheet, 'A2', '1. April 2026');
  expect(sheet.shown()).toEqual([
    ['05.03.2026', '27'],
    ['01.04.2026', ''],
  ]);
  // In a cell formatted as a day, "2.4" is 2 April of the current year and not the number 2.4.
  await type(sheet, 'A2', '2.4');
  expect(sheet.cell('A2').textContent).toBe(`02.04.${new Date().getFullYear()}`);
});

test('times fare alike', async () => {
  const sheet = openSheet([
    ['9:30', '=A2-A1'],
    ['', ''],
  ]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('A2'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"time"}' });
  await type(sheet, 'A2', '5:30 pm');
  // 17:30 less 09:30 is 08:00. B1 was outside the selection and shows a time all the same.
  expect(sheet.shown()).toEqual([
    ['09:30', '08:00'],
    ['17:30', ''],
  ]);
});

test.each(['=SUM(A1:A3)', '=A1+A2+A3'])(
  'the hours of some days are as many with "Time" before %s and behind it',
  async (total) => {
    const shown: string[] = [];
    // The first round formats the empty A4 along with the column before the total is typed, the
    // second formats it with the total already there.
    for (const isFirst of [true, false]) {
      const sheet = openSheet([['8:30'], ['8:30'], ['8:30'], ['']]);
      const show = () => {
        arriveAtGridCell(sheet.cell('A1'));
        applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"time"}', scope: 'column' });
      };
      if (isFirst) show();
      await type(sheet, 'A4', total);
      if (!isFirst) show();
      shown.push(sheet.cell('A4').textContent!);
    }
    // Three times 8:30 is 25:30. A time of day would start again at midnight and show 01:30.
    expect(shown).toEqual(['25:30', '25:30']);
  },
);

test('hours that are added up go on beyond a day, and a shift ends in the morning', async () => {
  const sheet = openSheet([
    ['22:00', '=A1+8/24'],
    ['', '=SUM(A1:A2)'],
  ]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('B2'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"time"}' });
  await type(sheet, 'A2', '30:15');
  // 22:00 plus 8/24 passes midnight and shows as 06:00, while the sum of 22:00 and 30:15 keeps its
  // full 52:15. Both cells have the same format, so the difference comes from the formulas.
  expect(sheet.shown()).toEqual([
    ['22:00', '06:00'],
    ['30:15', '52:15'],
  ]);
  // Whoever only looks at the total leaves it a total.
  arriveAtGridCell(sheet.cell('B2'));
  // F2 opens the cell and Enter closes it with nothing changed, which must leave the formula in
  // place.
  await userEvent.keyboard('{F2}{Enter}');
  expect(sheet.cell('B2').getAttribute('data-lx-grid-formula')).toBe('=SUM(A1:A2)');
});

test('pasted days are all read in the order that one of them tells', () => {
  const sheet = openSheet([
    ['', '=A1+0'],
    ['', '=A2+0'],
    ['', '=A3+0'],
  ]);
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"date"}', scope: 'column' });
  pasteIntoGrid('13/02/2026\n05/03/2026\n06/03/2026', sheet.cell('A1'));
  // Only 13/02/2026 tells the order, as there is no month 13. Read by itself, 05/03/2026 could
  // also be 3 May.
  expect(sheet.shown().map(([, number]) => number)).toEqual(['Feb 13, 2026', 'Mar 5, 2026', 'Mar 6, 2026']);
});

test('days that were typed below a workbook while they stayed texts count as soon as another one does', async () => {
  const sheet = openHours();
  // Setting the text directly bypasses the entry of a value, so A4 holds a day without a number
  // beside it.
  for (const [at, text] of Object.entries({ A4: '21/03/2026', B4: '1' })) sheet.cell(at).textContent = text;
  const before = sheet.saved();
  await type(sheet, 'A5', '22/03/2026');
  // 9.75 + 1 = 10.75: the hour in B4 counts only because typing A5 also gave A4 its number. A5 has
  // no hours of its own.
  expect(sheet.shown()[0]!.slice(2)).toEqual(['10.75', 'Mar 22, 2026']);
  // A single undo has to take back the typed day and the number that A4 got with it.
  performUndo();
  expect(sheet.saved()).toBe(before);
});

test('so do those that stand far below the workbook', async () => {
  const texts = Array.from({ length: 150 }, () => ['01/04/2026', '']);
  const sheet = openSheet([['20/03/2026', '=COUNT(A1:A152)'], ...texts, ['', '']]);
  sheet.cell('A1').setAttribute('data-lx-grid-value', '46101');
  sheet.cell('A2').textContent = '';
  await type(sheet, 'A2', '22/03/2026');
  // A1, the typed A2 and the 149 texts left below make 151. The last row of the range is empty.
  expect(sheet.cell('B1').textContent).toBe('151');
});

test('whoever names a day that may be two in a condition is asked for it', async () => {
  const sheet = openSheet([
    ['1', ''],
    ['', ''],
  ]);
  // 46082 is 1 March 2026. The text set next names its month, so it gives no hint how 4/2/2026 is
  // to be read.
  sheet.cell('A1').setAttribute('data-lx-grid-value', '46082');
  sheet.cell('A1').textContent = 'Mar 1, 2026';
  await type(sheet, 'B1', '=COUNTIF(A1:A2,">=4/2/2026")');
  expect(sheet.cell('B1').textContent).toBe('#VALUE!');
  const notice = document.querySelector('[data-veskarune-overlay="toast"]')!;
  expect(notice.textContent).toBe('4/2/2026 may be two days. Write 2026-02-04 or 2026-04-02 instead.');
  await type(sheet, 'B1', '=COUNTIF(A1:A2,">=2026-02-01")');
  expect(sheet.cell('B1').textContent).toBe('1');
  // So is whoever asks about such days.
  await type(sheet, 'B2', '6/1/2026');
  // Here the condition is clear and the cell is not: 1 June would meet it, 6 January would not.
  await type(sheet, 'A2', '=COUNTIF(B2:B2,">=2026-03-01")');
  expect(sheet.cell('A2').textContent).toBe('#VALUE!');
  await expect.poll(() => document.body.textContent).toContain('6/1/2026 may be two days. Write 2026-01-06');
});

test('a formula for today shows a day and no number, unless the cell has a format; Ctrl+Z takes back both', async () => {
  const sheet = openSheet([
    ['Offer of', ''],
    ['Days left', ''],
  ]);
  const before = sheet.saved();
  // Set directly and after `before` was taken, so no undo removes it. The test takes it off itself
  // before comparing.
  sheet.cell('B2').setAttribute('data-lx-grid-format', 'integer');
  await type(sheet, 'B1', '=TODAY()');
  expect(sheet.cell('B1').textContent).toContain(String(new Date().getFullYear()));
  await type(sheet, 'B2', '=TODAY()');
  // The integer format shows the day's number with its thousands separated, in the manner of
  // 46,101.
  expect(sheet.cell('B2').textContent).toMatch(/^\d\d,\d{3}$/);
  performUndo();
  performUndo();
  sheet.cell('B2').removeAttribute('data-lx-grid-format');
  expect(sheet.saved()).toBe(before);
});
