/*
 * Runs single row and column edits against one chart of B2:D5 and compares the complete
 * description that comes back, so a field that should have stayed as it was is checked too.
 */
import { expect, test } from 'vitest';
import { chartAfterEdit } from './follow-lines.ts';
import type { SheetChartSpec } from './sheet-chart-spec.ts';

// Indexes count from 0 over the sheet, so row index 5 is the sixth row, right below D5. The label
// column and the plotted ones count from the left edge of the range instead.
test.each([
  ['a row inside', { kind: 'insertRow', index: 3 }, 'B2:D6', 0, [1, 2], true],
  ['a row right below', { kind: 'insertRow', index: 5 }, 'B2:D6', 0, [1, 2], true],
  ['a row further down', { kind: 'insertRow', index: 6 }, 'B2:D5', 0, [1, 2], true],
  ['a row above', { kind: 'insertRow', index: 0 }, 'B3:D6', 0, [1, 2], true],
  ['the row of names goes', { kind: 'deleteRow', index: 1 }, 'B2:D4', 0, [1, 2], false],
  ['a column before it', { kind: 'insertCol', index: 1 }, 'C2:E5', 0, [1, 2], true],
  ['a column between the plotted ones', { kind: 'insertCol', index: 3 }, 'B2:E5', 0, [1, 3], true],
  ['a plotted column goes', { kind: 'deleteCol', index: 2 }, 'B2:C5', 0, [1], true],
  ['the labels go', { kind: 'deleteCol', index: 1 }, 'B2:C5', -1, [0, 1], true],
] as const)('a chart of B2:D5 when %s', (_, edit, range, x, series, headers) => {
  const spec: SheetChartSpec = {
    type: 'line',
    range: 'B2:D5',
    x: 0,
    series: [1, 2],
    headers: true,
    title: 'Costs',
    legend: 'right',
  };
  expect(chartAfterEdit(spec, edit)).toEqual({ ...spec, range, x, series, headers });
});
