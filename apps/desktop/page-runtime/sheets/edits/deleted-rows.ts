/** The rows that the person has deleted of late, and their table as it was before. */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { type GridOrder, gridOrderOf } from '../cells/grid-order.ts';

export interface DeletedRows {
  tableId: string;
  /** The table before the deletion. */
  markup: string;
  before: GridOrder;
  after: GridOrder;
}

/** To be called right after an edit of the table's shape, with what it was before. */
export function noteDeletedRows(table: HTMLTableElement, before: GridOrder, markup: string): void {
  const after = gridOrderOf(table);
  const left = new Set(after.rows);
  const tableId = elementIdOf(table);
  if (!tableId || before.rows.every((id) => left.has(id))) return;
  deletions.push({ tableId, markup, before, after });
  if (deletions.length > MOST_DELETIONS) deletions.shift();
}

/** Answers the deletions in this table whose rows are back, with the ids of these. They are no longer known afterwards. */
export function takeReturned(table: HTMLTableElement): [DeletedRows, ReadonlySet<string>][] {
  const tableId = elementIdOf(table);
  const ofTable = deletions.filter((one) => one.tableId === tableId);
  if (!ofTable.length) return [];
  const now = new Set(gridOrderOf(table).rows);
  const returned = ofTable.flatMap((one): [DeletedRows, ReadonlySet<string>][] => {
    const back = one.before.rows.filter((id) => now.has(id) && !one.after.rows.includes(id));
    return back.length ? [[one, new Set(back)]] : [];
  });
  const gone = new Set(returned.map(([one]) => one));
  deletions = deletions.filter((one) => !gone.has(one));
  return returned;
}

let deletions: DeletedRows[] = [];
const MOST_DELETIONS = 5;
