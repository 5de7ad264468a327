import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performRedo, performUndo, undoManager } from '../core/history/undo-history.ts';
import { openSheet } from './opened-sheet.ts';

test('what is typed is worked out, taken back and made again', async () => {
  const sheet = openSheet([
    ['Bread', '3'],
    ['Soup', '4'],
  ]);
  const first = sheet.saved();
  await userEvent.click(sheet.cell('B2'));
  await userEvent.keyboard('5{Enter}');
  const second = sheet.saved();
  await userEvent.keyboard('=SUM(B1:B2){Enter}');
  expect(sheet.shown()).toEqual([
    ['Bread', '3'],
    ['Soup', '5'],
    ['', '8'],
  ]);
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
  await userEvent.keyboard('{Tab}');
  expect(sheet.cell('B4').textContent).toBe('=SUM(');
  await userEvent.keyboard('{Tab}{Enter}');
  expect(sheet.cell('B4').textContent).toBe('7');

  await userEvent.click(sheet.cell('A4'));
  await userEvent.keyboard('=10-');
  await userEvent.click(sheet.cell('B2'));
  expect(sheet.cell('A4').textContent).toBe('=10-B2');
  await userEvent.click(sheet.cell('B3'));
  await userEvent.keyboard('*2{Enter}');
  expect(sheet.cell('A4').getAttribute('data-lx-grid-formula')).toBe('=10-B3*2');
  expect(sheet.cell('A4').textContent).toBe('2');
});
