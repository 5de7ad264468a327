// What several windows do at once, each by itself and all alike, is to stand in the shared text once. Written under the number of
// a window, it would stand there as often as there are windows. So it goes under a number that follows from what is done and
// where: to the shared text, all of them are then one author telling the same thing.
import * as Y from 'yjs';
import { secondHash } from '#shared/text/content-hash.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';

/** `inserts` take nothing away and come from the end of the text to its start, none of them at the start itself. */
export function insertAlike(text: Y.Text, inserts: readonly TextSplice[]): void {
  const doc = text.doc!;
  doc.transact((transaction) => {
    const lefts = itemsBefore(
      transaction,
      text,
      inserts.map(({ index }) => index),
    );
    const places = lefts.map(({ lastId, right }) =>
      [lastId, right?.id].map((id) => id && [id.client, id.clock]),
    );
    const author = secondHash(JSON.stringify([places, inserts.map(({ insert }) => insert)])) >>> 0;
    // Somebody else's have come already.
    if (Y.getState(doc.store, author) > 0) return;
    for (const [at, { insert }] of inserts.entries()) {
      const left = lefts[at]!;
      const id = Y.createID(author, Y.getState(doc.store, author));
      const content = new Y.ContentString(insert);
      new Y.Item(id, left, left.lastId, left.right, left.right?.id ?? null, text, null, content).integrate(
        transaction,
        0,
      );
    }
    // It finds places by marks that it keeps.
    if (text._searchMarker) text._searchMarker.length = 0;
  });
}

/** The items that end right before these places, which come from the last to the first. */
function itemsBefore(transaction: Y.Transaction, text: Y.Text, places: readonly number[]): Y.Item[] {
  const found: Y.Item[] = [];
  let start = 0;
  let item = text._start;
  for (const place of places.toReversed()) {
    while (item && (item.deleted || start + item.length < place)) {
      if (!item.deleted) start += item.length;
      item = item.right;
    }
    if (!item) throw new RangeError(`Place ${place} lies behind the text`);
    const { client, clock } = item.id;
    const last = Y.createID(client, clock + place - start - 1);
    found.unshift(Y.getItemCleanEnd(transaction, text.doc!.store, last) as Y.Item);
  }
  return found;
}
