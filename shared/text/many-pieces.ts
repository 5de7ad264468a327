// A shared document keeps its text in pieces, in the order in which each author has written them. A new column in a long sheet cuts tens of
// thousands of them, and for each cut the library would move all that stand behind it: seconds in which a service and its windows answer
// nobody. Here they are cut before the change, in one walk.
import * as Y from 'yjs';

/** Fewer are cut as quickly by the library alone. */
const MANY = 1000;
/** In bytes: no change that is shorter cuts as many. */
const LONG = 8 * MANY;

/** Places in what an author has ever written, by their number. */
type Cuts = Map<number, number[]>;

/** Takes in a change of others, as `Y.applyUpdate` does. */
export function applyChange(doc: Y.Doc, change: Uint8Array, from?: unknown): void {
  if (change.length < LONG) {
    Y.applyUpdate(doc, change, from);
    return;
  }
  doc.transact((transaction) => {
    const cuts = cutsOf(doc, change);
    if (cuts.values().some(({ length }) => length >= MANY)) cutAll(transaction, cuts);
    Y.applyUpdate(doc, change, from);
  }, from);
}

/**
 * To be called in a transaction that will put something in at these places of the text, or take it out there. From the first place to the last,
 * that is quick for all of them; in another order for a few thousand, as the library looks through pieces that nothing has parted yet.
 */
export function cutText(text: Y.Text, places: readonly number[]): void {
  const cuts: Cuts = new Map();
  const sorted = places.toSorted((one, other) => one - other);
  let next = 0;
  let start = 0;
  for (let item = text._start; item && next < sorted.length; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const end = start + item.length;
    for (; next < sorted.length && sorted[next]! < end; next++)
      note(cuts, item.id.client, item.id.clock + sorted[next]! - start);
    start = end;
  }
  text.doc!.transact((transaction) => cutAll(transaction, cuts));
}

function cutsOf(doc: Y.Doc, change: Uint8Array): Cuts {
  const { structs, ds } = Y.decodeUpdate(change);
  const cuts: Cuts = new Map();
  for (const struct of structs) {
    const isKnown = struct.id.clock + struct.length <= Y.getState(doc.store, struct.id.client);
    if (isKnown || !(struct instanceof Y.Item)) continue;
    const { origin, rightOrigin } = struct;
    if (origin) note(cuts, origin.client, origin.clock + 1);
    if (rightOrigin) note(cuts, rightOrigin.client, rightOrigin.clock);
  }
  for (const [author, gone] of ds.clients)
    for (const { clock, len } of gone) {
      note(cuts, author, clock);
      note(cuts, author, clock + len);
    }
  return cuts;
}

function note(cuts: Cuts, author: number, clock: number): void {
  const known = cuts.get(author);
  if (known) known.push(clock);
  else cuts.set(author, [clock]);
}

function cutAll(transaction: Y.Transaction, cuts: Cuts): void {
  const { clients } = transaction.doc.store;
  for (const [author, clocks] of cuts) {
    const whole = clients.get(author);
    if (!whole) continue;
    clocks.sort((one, other) => one - other);
    // The library cuts the last piece of a list that ends there: nothing has to move.
    const pieces: typeof whole = [];
    clients.set(author, pieces);
    let next = 0;
    for (const piece of whole) {
      const { clock } = piece.id;
      const end = clock + piece.length;
      pieces.push(piece);
      for (; next < clocks.length && clocks[next]! < end; next++)
        if (clocks[next]! > clock) Y.getItemCleanStart(transaction, Y.createID(author, clocks[next]!));
    }
  }
}
