/*
 * Checks that aligning a 150-row sheet to a version with one more column carries an existing cell
 * along.
 */
import { expect, test } from 'vitest';
import { alignColumns } from './align-columns.ts';

function tableOf(heads: readonly string[], firstId = ''): HTMLTableElement {
  // Only the very first cell, where `c + r` is 0, gets `firstId`.
  const row = (r: number) =>
    heads.map((head, c) => `<td${c + r ? '' : firstId}>${head && `${head}${r}`}</td>`).join('');
  const rows = Array.from({ length: 150 }, (_, r) => `<tr data-lumivex-ele-id="r${r}">${row(r)}</tr>`);
  document.body.innerHTML = `<section data-lx-sheet-tab><table data-lx-grid><tbody>${rows.join('')}</tbody></table></section>`;
  return document.querySelector('table')!;
}

test.each(['', ' data-lumivex-ele-id="pressed"'])(
  'in a long sheet, each cell goes along with its column (first cell with "%s")',
  (id) => {
    const heads = Array.from('abcdefghij');
    const next = tableOf(['a', '', ...heads.slice(1)]);
    // This second call replaces the body, leaving `next` detached and `table` in the page.
    const table = tableOf(heads, id);
    const cell = table.rows[7]!.cells[3]!;
    alignColumns(table, next);
    // The same node, d7, goes from index 3 to 4, past the blank column after a.
    expect(cell.cellIndex).toBe(4);
  },
);
