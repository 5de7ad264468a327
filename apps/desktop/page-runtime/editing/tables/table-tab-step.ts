/** Where Tab leads in a table. Past the last cell it adds an empty copy of the last row. */

const COMPUTED = ['data-lx-grid-formula', 'data-lx-grid-value', 'data-lx-grid-error', 'rowspan'];

export interface TabStep {
  next: HTMLTableCellElement | null;
  addedRow: HTMLTableRowElement | null;
}

/** Null for a cell outside a table. A new row carries none of the id attributes. */
export function tableTabStep(
  cell: HTMLTableCellElement,
  backwards: boolean,
  idAttributes: readonly string[],
): TabStep | null {
  const table = cell.closest('table');
  const row = cell.closest('tr');
  if (!table || !row) return null;
  const cells = [...table.querySelectorAll<HTMLTableCellElement>('td, th')].filter(
    (each) => each.closest('table') === table,
  );
  const next = cells[cells.indexOf(cell) + (backwards ? -1 : 1)] ?? null;
  if (next || backwards) return { next, addedRow: null };
  const addedRow = row.cloneNode(true) as HTMLTableRowElement;
  addedRow.removeAttribute('hidden');
  for (const el of [addedRow, ...addedRow.querySelectorAll('*')]) {
    for (const name of ['id', ...idAttributes]) el.removeAttribute(name);
  }
  for (const each of addedRow.cells) {
    for (const name of COMPUTED) each.removeAttribute(name);
    each.replaceChildren(document.createElement('br'));
  }
  row.after(addedRow);
  return { next: addedRow.cells[0] ?? null, addedRow };
}
