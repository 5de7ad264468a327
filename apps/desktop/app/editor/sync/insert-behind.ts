// A person's letters go on right behind those that they have just written. The shared text's own insertion first passes over all
// that was deleted there. Two people who write in place of the same thing, such as what holds an empty line open, would then
// have each other's letters between their own.
import * as Y from 'yjs';

/** Puts in what follows on something that this window has written. Does nothing, and answers false, where it follows on something else. */
export function insertBehindOwn(text: Y.Text, index: number, insert: string): boolean {
  const { clientID, store } = text.doc!;
  const found = index > 0 ? letterBefore(text, index) : null;
  if (found?.id.client !== clientID || found.letter === '>') return false;
  text.doc!.transact((transaction) => {
    const left = Y.getItemCleanEnd(transaction, store, found.id) as Y.Item;
    const { right } = left;
    const id = Y.createID(clientID, Y.getState(store, clientID));
    const content = new Y.ContentString(insert);
    const item = new Y.Item(id, left, left.lastId, right, right?.id ?? null, text, null, content);
    item.integrate(transaction, 0);
    // It finds places by marks that it keeps.
    if (text._searchMarker) text._searchMarker.length = 0;
  });
  return true;
}

function letterBefore(text: Y.Text, index: number): { id: Y.ID; letter: string } | null {
  let start = 0;
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) continue;
    const at = index - start - 1;
    const { client, clock } = item.id;
    if (at < item.length) return { id: Y.createID(client, clock + at), letter: item.content.str[at]! };
    start += item.length;
  }
  return null;
}
