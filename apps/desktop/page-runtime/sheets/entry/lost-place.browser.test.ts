import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { applyNewContent } from '../../core/collaboration/new-content.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { openSheet } from '../opened-sheet.ts';
import { arriveAtGridCell } from '../selection/moves.ts';

test.each<[string, (row: HTMLTableRowElement) => void, string[][]]>([
  [
    'whose column others delete goes on in it',
    ({ cells }) => {
      cells[1]!.remove();
      cells[1]!.setAttribute('data-lx-grid-formula', '=#REF!*2');
    },
    [
      ['1', '2', '4'],
      ['3', '75', '150'],
    ],
  ],
  [
    'whose cell others merge into the one before goes on in that',
    ({ cells }) => {
      cells[1]!.remove();
      cells[0]!.colSpan = 2;
    },
    [
      ['1', '0'],
      ['3 75', '0'],
    ],
  ],
])('whoever is in the middle of a number and %s', async (_, change, shown) => {
  for (const marked of ['tr, td:not([data-lxp-padcol])', 'tr']) {
    const sheet = openSheet([
      ['1', '2', '=B1*2'],
      ['3', '4', '=B2*2'],
    ]);
    for (const el of sheet.table().querySelectorAll(marked)) getOrAssignElementId(el);
    const page = document.createElement('body');
    page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
    page.querySelectorAll('tr').forEach(change);
    arriveAtGridCell(sheet.cell('B2'));
    await userEvent.keyboard('7');
    applyNewContent(page.outerHTML, { seq: 1 } as never);
    await userEvent.keyboard('5{Enter}');
    expect(sheet.shown()).toEqual(shown);
  }
});
