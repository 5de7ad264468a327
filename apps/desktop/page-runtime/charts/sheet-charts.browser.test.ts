import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { SheetChartEdit } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { performRedo, performUndo, undoManager } from '../core/history/undo-history.ts';
import { selectElementForEdit } from '../core/selection/element-selection.ts';
import { selectedElement } from '../core/selection/selected-element.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { pasteIntoGrid, setGridClipboard } from '../sheets/commands/paste.ts';
import { type OpenedSheet, openSheet } from '../sheets/opened-sheet.ts';
import { applyToGridBlock, gridCopyPayload } from '../sheets/selection/block.ts';
import { setGridSelection } from '../sheets/selection/grid-selection.ts';
import { arriveAtGridCell } from '../sheets/selection/moves.ts';
import { startCharts } from './start-charts.ts';

beforeAll(() => {
  openSheet([['']]);
  startCharts();
});

const SALES = [
  ['Month', 'Sales', 'Costs'],
  ['Jan', '10', '4'],
  ['Feb', '20', '5'],
  ['Mar', '15', '6'],
];

const figure = () => document.querySelector<HTMLElement>('figure[data-lx-sheet-chart]')!;
const lastEdit = (sheet: OpenedSheet) =>
  sheet.posted.findLast(({ channel }) => channel === 'sheet-chart:edit')!.payload as unknown as SheetChartEdit;
const titles = () => [...figure().querySelectorAll('title')].map(({ textContent }) => textContent);

async function charted(rows = SALES): Promise<OpenedSheet> {
  const sheet = openSheet(rows);
  await userEvent.click(sheet.cell('A1'));
  applyToolbarAction({ command: 'insertSheetChart' });
  return sheet;
}

test('a list is drawn without the heading above it and the total below', async () => {
  const rows = [
    ['Budget', ''],
    ['', ''],
    ['Item', 'Cost'],
    ['Rent', '900'],
    ['Food', '300'],
    ['All', '=SUM(B4:B5)'],
  ];
  const { spec } = lastEdit(await charted(rows));
  expect(spec).toMatchObject({ range: 'A3:B5', x: 0, series: [1], headers: true, title: 'Cost by Item' });
  expect(titles()).toEqual(['Rent, Cost: 900', 'Food, Cost: 300']);
});

test('a forecast, each year from the one before it, is drawn to its end', async () => {
  const rows = [
    ['Growth', '0.5'],
    ['Year', 'Value'],
    ['one', '100'],
    ['two', '=B3*(1+B$1)'],
    ['three', '=B4+B$1'],
  ];
  const { spec } = lastEdit(await charted(rows));
  expect(spec.range).toBe('A1:B5');
});

test('the cells that are filled become a chart, which follows them', async () => {
  const sheet = await charted();
  const { selector, spec, columns } = lastEdit(sheet);
  expect(spec).toEqual({
    type: 'line',
    range: 'A1:C4',
    x: 0,
    series: [1, 2],
    headers: true,
    title: 'Sales and Costs',
    legend: 'bottom',
  });
  expect(columns.map(({ letter, name }) => `${letter} ${name}`)).toEqual(['A Month', 'B Sales', 'C Costs']);
  applyToolbarAction({
    command: 'updateSheetChart',
    target: selector,
    value: JSON.stringify({ ...spec, type: 'column' }),
  });
  expect(titles()).toContain('Feb, Sales: 20');

  await userEvent.click(sheet.cell('B3'));
  await userEvent.keyboard('33{Enter}');
  await expect.poll(titles).toContain('Feb, Sales: 33');
  // The shell's copy of the page shows the new drawing, too.
  const report = sheet.posted.findLast(({ channel }) => channel === 'content-changed')!.payload;
  expect(JSON.stringify(report)).toContain('Feb, Sales: 33');

  performUndo();
  await expect.poll(titles).toContain('Feb, Sales: 20');
  performUndo();
  expect(figure().getAttribute('data-lx-chart-type')).toBe('line');
  performUndo();
  expect(figure()).toBeNull();
});

test('whoever cuts while a chart is selected doesn’t lose the cell behind it', async () => {
  const sheet = await charted();
  await userEvent.click(sheet.cell('B2'));
  await userEvent.click(figure());
  await userEvent.keyboard('{Control>}x{/Control}');
  expect(sheet.cell('B2').textContent).toBe('10');
  expect(figure()).toBeTruthy();
  await userEvent.click(sheet.cell('B2'));
  await userEvent.keyboard('{Control>}x{/Control}');
  await expect.poll(() => sheet.cell('B2').textContent).toBe('');
});

test('an empty sheet has nothing to chart', async () => {
  await charted([['', '']]);
  expect(figure()).toBeNull();
  expect(document.querySelector('[data-veskarune-overlay="toast"]')?.textContent).toContain('nothing to chart');
});

test('what is changed in the editor is one undo step, and what cannot be read changes nothing', async () => {
  const sheet = await charted();
  const { selector, spec } = lastEdit(sheet);
  const steps = undoManager.undoStack.length;
  const update = (part: object) =>
    applyToolbarAction({
      command: 'updateSheetChart',
      target: selector,
      value: JSON.stringify({ ...spec, ...part }),
    });
  for (const title of ['S', 'Sa', 'Sales']) update({ title });
  update({ title: 'Sales', legend: 'top' });
  update({ range: 'A1:' });
  expect(undoManager.undoStack.length).toBe(steps + 1);
  expect(lastEdit(sheet).spec).toEqual({ ...spec, title: 'Sales', legend: 'top' });
  performUndo();
  expect(figure().getAttribute('data-lx-chart-title')).toBe('Sales and Costs');
  performRedo();
  expect(figure().getAttribute('data-lx-chart-title')).toBe('Sales');
});

test('a chart stays on its cells when columns go, in the same undo step', async () => {
  const sheet = await charted();
  await userEvent.click(sheet.cell('B2'));
  const before = figure().getAttribute('data-lx-chart-series');
  const steps = undoManager.undoStack.length;
  applyToolbarAction({ command: 'deleteColumn' });
  const told = () => ['range', 'x', 'series'].map((name) => figure().getAttribute(`data-lx-chart-${name}`));
  expect(told()).toEqual(['A1:B4', '0', '1']);
  expect(undoManager.undoStack.length).toBe(steps + 1);
  performUndo();
  expect(told()).toEqual(['A1:C4', '0', before]);
  expect(sheet.cell('B2').textContent).toBe('10');
  performRedo();
  expect(told()).toEqual(['A1:B4', '0', '1']);
});

test('a chart goes along when its cells are cut and pasted elsewhere, in the same undo step', async () => {
  const sheet = await charted(SALES.map((row) => [...row, '', '', '', '']));
  const { selector, spec } = lastEdit(sheet);
  const asColumns = JSON.stringify({ ...spec, type: 'column' });
  applyToolbarAction({ command: 'updateSheetChart', target: selector, value: asColumns });
  const range = () => figure().getAttribute('data-lx-chart-range');
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('C4'));
  setGridClipboard({ ...gridCopyPayload()!, isCut: true });
  applyToGridBlock('clearCells');
  await expect.poll(titles).toEqual([]);
  arriveAtGridCell(sheet.cell('E1'));
  pasteIntoGrid('', sheet.cell('E1'));
  expect(range()).toBe('E1:G4');
  await expect.poll(titles).toContain('Feb, Sales: 20');
  performUndo();
  expect([range(), sheet.cell('E1').textContent]).toEqual(['A1:C4', '']);
});

test('whoever goes on in the cells is done with the chart that a menu was about', async () => {
  const sheet = await charted();
  selectElementForEdit(figure());
  await userEvent.click(sheet.cell('A1'));
  expect(selectedElement).toBe(null);
  selectElementForEdit(figure());
  await userEvent.keyboard('{ArrowDown}x{Enter}');
  expect([selectedElement, sheet.cell('A2').textContent]).toEqual([null, 'x']);
});

test('a copied chart is a picture of it elsewhere, and stays with its cells', async () => {
  const sheet = await charted();
  const clipboardData = new DataTransfer();
  sheet.cell('A1').dispatchEvent(new ClipboardEvent('cut', { clipboardData, bubbles: true, cancelable: true }));
  const picture = new DOMParser().parseFromString(clipboardData.getData('text/html'), 'text/html').images[0]!;
  expect(picture.alt).toBe('Sales and Costs');
  const shown = Object.assign(new Image(), { src: picture.src });
  await shown.decode();
  expect([shown.naturalWidth, shown.naturalHeight]).toEqual([600, 371]);
  expect(figure()).not.toBeNull();
});
