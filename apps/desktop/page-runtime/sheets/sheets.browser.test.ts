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
