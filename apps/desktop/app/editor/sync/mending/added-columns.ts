// Somebody puts columns into a table, or takes some out, while this person adds rows or moves some: each row is to have all columns, and each
// cell to stand in its own.
import type * as Y from 'yjs';
import { cellsUnderColumns } from '#shared/page/cells-of-columns.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import { lettersOf } from '../letters.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import type { TakenStep } from './after-step.ts';
import type { Changes } from './changed-places.ts';
import { isOwnRow } from './new-rows.ts';

/** Whether cells have come or gone, perhaps `onlyInRows` that stay. What is typed in them is no such thing. */
export function changeCells(changes: Changes, onlyInRows: boolean): boolean {
  return changes.some(({ removed, arrived }) => {
    const changed = removed || arrived;
    return CELL_TAG.test(changed) && !(onlyInRows && ROW_TAG.test(changed));
  });
}

/**
 * Somebody has changed a table's columns, and couldn't know of rows that this person has just added: these get them, too. They may be in the
 * room already. Whoever had seen them would have changed them with the others, and takes along what they have changed in one that has only
 * moved.
 */
export function widenOwnRows(memory: PageMemory, shared: Y.Text, { before, inRoom }: TakenStep): void {
  if (inRoom === null) return;
  const now = textNow(shared);
  const known = new Set(inRoom.match(ID_IN_TAG));
  // By itself, each of 50,000 rows would be looked for in the whole page.
  const [rows, idOf] = [new Set(before.match(WHOLE_ROW)), lettersOf(shared)];
  const isRead = memory.readByAll();
  const isNews = (mark: string, id: Y.ID) =>
    !isRead({ id }) && !memory.lost.get(mark.split('"')[1]!)?.from.cameWith({ id });
  const own = new Set<string>();
  const theirs = now.replace(WHOLE_ROW, (row, mark: string, at: number) => {
    const id = idOf(at);
    const isOwn = memory.broughtBack.has(mark) || memory.authors.has(id.client);
    const isAdded = isOwn && rows.has(row) && (!known.has(mark) || isNews(mark, id));
    if (isAdded) own.add(mark);
    return isAdded ? '' : row;
  });
  // The columns of earlier steps they have by now. Others' new rows tell nothing: they are getting theirs, too.
  const base = before.replace(WHOLE_ROW, (row, mark: string) =>
    own.has(mark) || memory.latestRows.has(mark) ? '' : row,
  );
  if (own.size > 0) splice(shared, rowsBesideColumns(base, now, theirs, now));
}

/** Whoever has written a new row sees to it that its cells stand in their columns. */
export function putUnderColumns(memory: PageMemory, shared: Y.Text): void {
  const text = textNow(shared);
  const isOwn = (at: number) => {
    const [mark = ''] = text.slice(at, text.indexOf('>', at)).match(ID_IN_TAG) ?? [];
    return isOwnRow(memory, shared, mark, at);
  };
  splice(shared, cellsUnderColumns(text, isOwn));
}

const WHOLE_ROW = new RegExp(`<tr\\b[^<>]*( ${ELEMENT_ID_ATTR}="[^"]*").*?</tr>`, 'gis');
const CELL_TAG = /<t[dh]\b/i;
const ROW_TAG = /<tr\b/i;
