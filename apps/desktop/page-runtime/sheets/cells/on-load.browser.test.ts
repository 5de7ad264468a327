/*
 * Checks in a browser what recalculating on load writes and posts, and that a cell with a figure
 * raised behind others counts as no number.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openSheet } from '../opened-sheet.ts';
import { gridSelectionSummary } from '../selection/status-line.ts';
import { recalcAllGridsOnLoad } from './on-load.ts';

test('a sheet that another program has written is saved by its opening only where it shows other results', () => {
  const sheet = openSheet([['2', '=A1*2']]);
  const opened = (result: string) => {
    const attributes = `data-lx-grid-value="${result}" data-lx-grid-format="thousands" data-lx-grid-decimals="0" data-lx-grid-num=""`;
    sheet.cell('B1').outerHTML =
      `<td data-lx-grid-formula="=A1*2" ${attributes} data-lumivex-ele-id="b">${result}</td>`;
    // Emptied so that only what this opening posts is counted.
    sheet.posted.length = 0;
    // The first call writes the results into the cells; the function it answers tells the changes.
    recalcAllGridsOnLoad()();
    return sheet.posted.filter(({ channel }) => channel === 'operation').length;
  };
  // A1 holds 2, so B1 works out to 4: a stored 4 posts nothing, a stored 5 is rewritten and posts
  // one operation.
  expect([opened('4'), opened('5')]).toEqual([0, 1]);
  expect(sheet.shown()).toEqual([['2', '4']]);
});

test('a figure that is raised behind others is no digit of theirs', async () => {
  const sheet = openSheet([['10<sup>6</sup>', '<sup>5</sup>', '', '=SUM(A1:C1)']]);
  recalcAllGridsOnLoad()();
  expect(sheet.cell('D1').textContent).toBe('5');
  expect(gridSelectionSummary([sheet.cell('A1'), sheet.cell('B1')])[0]).toEqual({ key: 'sum', value: '5' });
  await userEvent.dblClick(sheet.cell('C1'));
  await userEvent.keyboard('72{Shift>}{ArrowLeft}{/Shift}');
  applyToolbarAction({ command: 'superscript' });
  await userEvent.keyboard('{Enter}');
  expect(sheet.cell('C1').innerHTML).toBe('7<sup>2</sup>');
  // Read as 72, C1 would make this 77, and read as 7 it would make 12.
  expect(sheet.cell('D1').textContent).toBe('5');
});
