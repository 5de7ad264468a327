// What somebody writes right of a long sheet makes a column of it: each of its rows gets a cell at its end. These have no names, and two people
// who write there at once would put in one each. So whoever makes a row longer does it as everybody would, empty cell by empty cell, and then
// writes into these.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { authorOf, itemsBefore, putAlike } from './done-alike.ts';
import { textNow } from './shared-text.ts';

/** Makes the rows longer, and answers what is left of the splices, from the end of the text as it is then to its start. */
export function growRows(shared: Y.Text, splices: readonly TextSplice[]): readonly TextSplice[] {
  const isInOrder = splices.every(
    ({ index, deleteCount }, at) => !at || index + deleteCount <= splices[at - 1]!.index,
  );
  if (!isInOrder || !splices.some(({ insert }) => insert.startsWith('<td'))) return splices;
  const text = textNow(shared);
  const all = splices.map((splice, at) => asCells(text, splice, splices[at - 1]?.index ?? text.length));
  const grown = all.filter(({ cells }) => cells !== null);
  // Otherwise, it is a column between others.
  if (grown.length === 0 || !grown.every(({ index }) => text.startsWith('</tr', index))) return splices;
  shared.doc!.transact((transaction) => {
    const lefts = itemsBefore(
      transaction,
      shared,
      grown.map(({ index }) => index),
    );
    const rows = lefts.map((left, at) => ({ left, right: nextOf(left), more: grown[at]!.cells!.length }));
    for (let longer = rows; longer.length > 0; longer = longer.filter((row) => --row.more > 0))
      for (const group of groupsOf(longer)) addCell(transaction, shared, group);
  });
  const rest: TextSplice[] = [];
  let shift = 0;
  for (const { cells, ...splice } of all.toReversed()) {
    const index = splice.index + shift;
    if (!cells) rest.push({ ...splice, index });
    for (const [at, { attributes, words }] of (cells ?? []).entries()) {
      const inTag = index + at * EMPTY.length + '<td'.length;
      if (attributes) rest.push({ index: inTag, deleteCount: 0, insert: attributes });
      if (words) rest.push({ index: inTag + 1, deleteCount: 0, insert: words });
    }
    shift += (cells?.length ?? 0) * EMPTY.length;
  }
  return rest.reverse();
}

interface NewCell {
  attributes: string;
  words: string;
}

/** With the cells without names that it puts in, or null. Of several empty ones, the last is new. `end` is where the next splice begins. */
function asCells(text: string, splice: TextSplice, end: number): TextSplice & { cells: NewCell[] | null } {
  const { deleteCount, insert } = splice;
  if (deleteCount > 0 || !insert.startsWith('<td') || !CELLS.test(insert)) return { ...splice, cells: null };
  const cells = Array.from(insert.matchAll(CELL), ([, attributes = '', words = '']) => ({ attributes, words }));
  const one = cells.every(({ attributes, words }) => !attributes && !words) ? EMPTY : insert;
  let { index } = splice;
  while (text.startsWith(one, index) && index + one.length <= end) index += one.length;
  return { ...splice, index, cells };
}

const CELL = new RegExp(`<td((?![^<>]* ${ELEMENT_ID_ATTR}=)[^<>]*)>([^<]*)</td>`, 'g');
const CELLS = new RegExp(`^(?:${CELL.source})+$`);
const EMPTY = '<td></td>';

/** The end of a row, and what stands right behind it. */
interface RowEnd {
  left: Y.Item;
  right: Y.Item;
}

/** What others have taken out between the two is passed over: not everybody may know of it. */
function nextOf(item: Y.Item): Y.Item {
  let next = item.right;
  while (next?.deleted) next = next.right;
  return next!;
}

/** Rows that came with the file get theirs at once, as thousands of numbers are slow. Of those that people have added, somebody may not know all. */
function groupsOf<T extends RowEnd>(rows: readonly T[]): T[][] {
  return [...Map.groupBy(rows, ({ right }) => right.id.client).values()].flatMap((group) =>
    group.length > MOST_APART ? [group] : group.map((row) => [row]),
  );
}

const MOST_APART = 100;

/** What is put in next goes behind it. */
function addCell(transaction: Y.Transaction, shared: Y.Text, rows: readonly RowEnd[]): void {
  const { store } = transaction.doc;
  const pieces = rows.map(({ left, right }) => ({ left, right, insert: EMPTY }));
  let author = authorOf(pieces);
  // There has been one before, and somebody has taken it away.
  for (let times = 1; Y.getState(store, author) > 0; times++) author = authorOf(pieces, times);
  putAlike(transaction, shared, pieces, author);
  for (const [at, row] of rows.entries())
    row.left = Y.getItemCleanEnd(transaction, store, Y.createID(author, (at + 1) * EMPTY.length - 1)) as Y.Item;
}
