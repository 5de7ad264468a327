/** The rows that the person has deleted of late, and their table as it was before. */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { type GridOrder, gridOrderOf } from '../cells/grid-order.ts';

export interface DeletedRows {
  tableId: string;
  /** The table before the deletion. */
  markup: string;
  before: GridOrder;
  after: GridOrder;
  time: number;
}

/** To be called right after an edit of the table's shape, with what it was before. */
export function noteDeletedRows(table: HTMLTableElement, before: GridOrder, markup: string): void {
  const after = gridOrderOf(table);
  const left = new Set(after.rows);
  const tableId = elementIdOf(table);
  if (!tableId || before.rows.every((id) => left.has(id))) return;
  deletions = [...recentOnes().slice(1 - MOST_DELETIONS), { tableId, markup, before, after, time: Date.now() }];
}

/** Answers the deletions in this table whose rows are back, with the ids of these. They are no longer known afterwards. */
export function takeReturned(table: HTMLTableElement): [DeletedRows, ReadonlySet<string>][] {
  const tableId = elementIdOf(table);
  deletions = recentOnes();
  const ofTable = deletions.filter((one) => one.tableId === tableId);
  if (!ofTable.length) return [];
  const now = new Set(gridOrderOf(table).rows);
  const returned = ofTable.flatMap((one): [DeletedRows, ReadonlySet<string>][] => {
    const left = new Set(one.after.rows);
    const back = one.before.rows.filter((id) => now.has(id) && !left.has(id));
    return back.length ? [[one, new Set(back)]] : [];
  });
  const gone = new Set(returned.map(([one]) => one));
  deletions = deletions.filter((one) => !gone.has(one));
  return returned;
}

function recentOnes(): DeletedRows[] {
  return deletions.filter(({ time }) => time > Date.now() - UNHEARD_MS);
}

let deletions: DeletedRows[] = [];
const MOST_DELETIONS = 5;
/** Later on, rows come back with an older version of the page, and are to be as they were then. */
const UNHEARD_MS = 60_000;
