// Somebody makes a row of a table, or moves one, while others change the columns before they can know of that. Whoever has put it there keeps
// its words under their headings until all have come.
import type * as Y from 'yjs';
import { cellsUnderColumns } from '#shared/page/cells-of-columns.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import {
  MOST_NEW_ROWS,
  newRowsIn,
  rowsBesideMoved,
  underHeads,
  type WordsOfRow,
  wordsGone,
  wordsOfRows,
} from '#shared/page/words-under-heads.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { letterAt } from '../letters.ts';
import { HEARD_AFTER_MS, type PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import type { Changes } from './changed-places.ts';

/** To be told after each change of this person's, with the smallest edit that leads to it. */
export function noteNewRows(
  memory: PageMemory,
  shared: Y.Text,
  [before, now]: [before: string, now: string],
  edit: TextSplice,
): void {
  const time = Date.now();
  const isRead = memory.readByAll();
  // The edit also holds the rows between those that have changed places.
  const hasMoved = (mark: string) => {
    const letter = letterAt(shared, textNow(shared).indexOf(mark));
    return letter !== null && memory.authors.has(letter.client) && !isRead({ id: letter });
  };
  for (const mark of rowsPutIn(memory, [before, now], edit.index, edit.insert, hasMoved)) {
    // Others may have told of theirs ahead of the text.
    if (!isOwnRow(memory, shared, mark)) continue;
    const hasMoved = before.includes(mark);
    const { isBesideMoved, isNew } = memory.newRows.get(mark) ?? { isBesideMoved: hasMoved, isNew: !hasMoved };
    memory.newRows.set(mark, { words: null, time, isNew, isBesideMoved, back: new Set() });
  }
  for (const [mark, row] of memory.newRows) if (row.time < time - HEARD_AFTER_MS) memory.newRows.delete(mark);
  noteWords(memory, now);
}

/** The tags of one that they have brought back are nobody's. */
export function isOwnRow(
  memory: PageMemory,
  shared: Y.Text,
  mark: string,
  at = textNow(shared).indexOf(mark),
): boolean {
  return at >= 0 && (memory.broughtBack.has(mark) || memory.hasWritten(shared, at));
}

export function noteOthersRows(memory: PageMemory, before: string, now: string, changes: Changes): void {
  // Somebody sorts a whole list.
  if (changes.filter(({ arrived }) => ROW_TAG.test(arrived)).length > MOST_NEW_ROWS) return;
  for (const { is, arrived } of changes) {
    // A whole table has no other rows.
    if (!/<table\b/i.test(arrived)) rowsPutIn(memory, [before, now], is, arrived);
  }
}

/** The marks of the rows that this has brought to a place in `now`: new ones, and those that have moved there. */
function rowsPutIn(
  memory: PageMemory,
  [before, now]: [before: string, now: string],
  at: number,
  insert: string,
  hasMoved?: (mark: string) => boolean,
): string[] {
  if (!ROW_TAG.test(insert)) return [];
  const time = Date.now();
  for (const [mark, since] of memory.latestRows)
    if (since < time - HEARD_AFTER_MS) memory.latestRows.delete(mark);
  // Two rows begin and end alike.
  const start = now.lastIndexOf('<tr', at);
  const inserted = now.slice(start, now.indexOf('>', at + insert.length) + 1);
  const isIn = (place: number) => place >= at && place < at + insert.length;
  const marks = newRowsIn(before, inserted, (mark, place) => hasMoved?.(mark) ?? isIn(start + place));
  for (const mark of marks) memory.latestRows.set(mark, time);
  return marks;
}

const ROW_TAG = /<\/?tr\b/i;

export function noteWords(memory: PageMemory, now: string): void {
  const words = wordsOfRows(now, new Set(memory.newRows.keys()), memory.latestRows);
  // While such a row stands there twice, neither of the two tells.
  for (const [mark, row] of memory.newRows)
    memory.newRows.set(mark, { ...row, words: words.get(mark) ?? row.words });
}

/** What is on its way may be made for other columns. Whoever has written a row keeps its words under their heads until all have come. */
export function putUnderHeads(memory: PageMemory, shared: Y.Text, before: string): void {
  if (memory.newRows.size === 0) return;
  const since = Date.now() - HEARD_AFTER_MS;
  forgetMoves(memory, shared);
  const rows = new Map(
    [...memory.newRows].flatMap(([mark, { words, time }]) => (words && time > since ? [[mark, words]] : [])),
  );
  if (rows.size === 0) return;
  const text = textNow(shared);
  const latest = memory.latestRows;
  for (const mark of rowsBesideMoved(text, rows, latest)) memory.newRows.get(mark)!.isBesideMoved = true;
  // Otherwise, whoever has made the same row at the same time puts both together. And whoever has moved a row since sees to it: two would go
  // on correcting each other.
  for (const mark of rows.keys())
    if (!memory.newRows.get(mark)!.isBesideMoved || !isOwnRow(memory, shared, mark)) rows.delete(mark);
  if (rows.size === 0) return;
  const justMoved = new Set(rowsBesideMoved(text, wordsOfRows(before, new Set(rows.keys()), latest), latest));
  const mends = underHeads(
    text,
    rows,
    latest,
    (mark, words) => justMoved.has(mark) && memory.newRows.get(mark)!.back.has(words),
  );
  if (!areTakenBack(text, mends, rows)) splice(shared, mends);
  for (const [mark, words] of wordsGone(text, rows, latest)) {
    const row = memory.newRows.get(mark)!;
    row.back = row.back.union(new Set(words));
  }
}

/** Others have seen where these rows are now, and change the columns with them: what is gone there is meant to be. */
function forgetMoves(memory: PageMemory, shared: Y.Text): void {
  const isRead = memory.readByAll();
  for (const [mark, { isNew }] of memory.newRows) {
    const letter = isNew ? null : letterAt(shared, textNow(shared).indexOf(mark));
    if (letter && isRead({ id: letter })) memory.newRows.delete(mark);
  }
}

/**
 * The first row may be new, too, and wider than those below: `putUnderColumns` would then undo these mends of the rows. Others would hear of
 * both each time, and answer with their own.
 */
function areTakenBack(
  text: string,
  mends: readonly TextSplice[],
  rows: ReadonlyMap<string, WordsOfRow>,
): boolean {
  if (mends.length === 0) return false;
  const mended = withSplices(text, mends);
  const isOneOfThem = (at: number) => {
    const [mark = ''] = mended.slice(at, mended.indexOf('>', at)).match(ID_IN_TAG) ?? [];
    return rows.has(mark);
  };
  return withSplices(mended, cellsUnderColumns(mended, isOneOfThem)) === text;
}

/** Somebody else has written in such a row, or taken a word out: that hasn't gone with a column. */
export function isInNewRow(memory: PageMemory, now: string, changes: Changes): boolean {
  if (memory.newRows.size === 0) return false;
  return changes.some(({ is }) => {
    const start = now.lastIndexOf('<tr', is);
    const [mark = ''] = now.slice(start, now.indexOf('>', start)).match(ID_IN_TAG) ?? [];
    return memory.newRows.has(mark);
  });
}
