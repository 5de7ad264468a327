// This window was cut off and has gone on in its own document, as others have in the room. When the room answers again, all that they have done
// meanwhile is taken in as one more step of theirs. Here is what is particular about that one.
import * as Y from 'yjs';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { partTwinRows } from '#shared/page/twin-rows.ts';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { lettersOf } from './letters.ts';
import { splice, textNow } from './shared-text.ts';
import { isMove, withMovesApart } from './told-changes.ts';

/** What each of both had when they met again. */
export interface Absence {
  /** The page as both last had it; null where this window has changed nothing since. */
  base: string | null;
  /** The page of the others. */
  inRoom: string;
  /** The letters of each; null where this window has changed nothing, and in a sheet. */
  sides: readonly [mine: Y.Snapshot, theirs: Y.Snapshot] | null;
  /** What others have done. */
  theirs: Uint8Array;
  /** What the room lacks, in the order in which it is to hear of it. */
  news: readonly Uint8Array[];
}

/** `unstored` are this window's changes that may not be in the room yet, one by one; `known` is the page as the room held it until then. */
export function absenceOf(
  shared: Y.Text,
  room: Y.Doc,
  unstored: readonly Uint8Array[],
  known: string | null,
): Absence {
  const doc = shared.doc!;
  const inRoom = textNow(room.getText(SHARED_TEXT));
  const isSheet = isOfSheet(inRoom);
  const areParted = isSheet && partOwnRows(shared, room, inRoom, known);
  const hasChanged = unstored.length > 0;
  const sides = hasChanged && !isSheet ? ([Y.snapshot(doc), Y.snapshot(room)] as const) : null;
  const theirs = Y.encodeStateAsUpdate(room, Y.encodeStateVector(doc));
  const news: Uint8Array[] = [];
  room.on('update', (update: Uint8Array) => news.push(update));
  // Of several moves at once, others could not tell what belongs where.
  if (!areParted)
    for (const { updates } of withMovesApart(unstored)) Y.applyUpdate(room, Y.mergeUpdates(updates));
  Y.applyUpdate(room, Y.encodeStateAsUpdate(doc, Y.encodeStateVector(room)));
  return { base: hasChanged ? known : null, inRoom, sides, theirs, news };
}

/** How the room is told of all that at once: in one go, unless something has moved. */
export function toldTogether(changes: readonly Uint8Array[], unstored: readonly Uint8Array[]): Uint8Array[] {
  if (changes.length === 0) return [];
  const hasMoved = unstored.some((update) => isMove(Y.decodeUpdate(update)));
  const parts = hasMoved ? withMovesApart(changes).map(({ updates }) => updates) : [[...changes]];
  return parts.map((updates) => Y.mergeUpdates(updates));
}

/**
 * The rows that this person has added at the end of a sheet, when others have written something else in theirs. To be done before
 * anybody sees them, who would take both for one. Answers whether there are any.
 */
function partOwnRows(shared: Y.Text, room: Y.Doc, inRoom: string, known: string | null): boolean {
  const idOf = lettersOf(shared);
  const text = textNow(shared);
  const isNew = ({ client, clock }: Y.ID) => clock >= Y.getState(room.store, client);
  // Whoever has sorted the others has put these in anew.
  const isAdded = (at: number) =>
    !known?.includes(text.slice(at, text.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
  const mark = `-${shared.doc!.clientID.toString(36)}`;
  return splice(
    shared,
    partTwinRows(text, inRoom, (at) => isNew(idOf(at)) && isAdded(at), mark),
  );
}
