import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../core/history/undo-history.ts';
import { openPage } from '../editing/written-page.ts';
import { installDocumentGrids } from './entry/document-grids.ts';

test('a formula in a document’s table shows its result, follows its cells, and is one step', async () => {
  installDocumentGrids();
  const page = openPage(
    '<table><tbody><tr><td>3</td><td>4</td></tr><tr><td>^<br></td><td>x</td></tr></tbody></table><p>Behind</p>',
  );
  const cell = (at: number) => page.tab.querySelectorAll('td')[at]!;
  await userEvent.keyboard('=SUM(A1:B1)');
  await userEvent.click(cell(0));
  await expect.poll(() => cell(2).textContent).toBe('7');
  await userEvent.keyboard('{End}0');
  await userEvent.click(page.tab.querySelector('p')!);
  await expect.poll(() => cell(2).textContent).toBe('34');
  performUndo();
  expect(cell(2).textContent).toBe('7');
});
