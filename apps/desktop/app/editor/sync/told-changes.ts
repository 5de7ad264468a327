// What others have done, as the room tells it: taken in, and told for what it is.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { applyChange } from '#shared/text/many-pieces.ts';
import { type Changes, changedPlaces } from './mending/changed-places.ts';
import type { TextRun } from './mending/moved-words.ts';
import { textNow } from './shared-text.ts';

/** Marks what came from the room, which must not go back there. */
export const FROM_ROOM = 'room';

/** What a change has put in, and what it has taken away. */
export type DecodedChange = ReturnType<typeof Y.decodeUpdate>;

/** Changes that are taken in at once. */
export interface ChangesTogether {
  updates: Uint8Array[];
  changes: DecodedChange[];
  /** There is one, and it may be a move. */
  isMove: boolean;
}

/** Takes in what others have done, and answers what that has changed. */
export function takeIn(shared: Y.Text, updates: Uint8Array[]): Changes {
  const doc = shared.doc!;
  const before = textNow(shared);
  let changes: Changes = [];
  const note = (event: Y.YTextEvent) => {
    changes = changedPlaces(before, event.delta);
  };
  shared.observe(note);
  try {
    doc.transact(() => {
      for (const update of updates) applyChange(doc, update, FROM_ROOM);
    }, FROM_ROOM);
  } finally {
    shared.unobserve(note);
  }
  return changes;
}

/** In their order. What isn't a move is taken in together. */
export function withMovesApart(updates: readonly Uint8Array[]): ChangesTogether[] {
  const parts: ChangesTogether[] = [];
  for (const update of updates) {
    const change = Y.decodeUpdate(update);
    const isOne = isMove(change);
    const last = parts.at(-1);
    if (!last || isOne || last.isMove) parts.push({ updates: [update], changes: [change], isMove: isOne });
    else {
      last.updates.push(update);
      last.changes.push(change);
    }
  }
  return parts;
}

/** Elements are taken out or put in, and perhaps both. */
export function isMove({ structs, ds }: DecodedChange): boolean {
  const isElement = (struct: unknown) =>
    struct instanceof Y.Item &&
    struct.content instanceof Y.ContentString &&
    struct.content.str.includes(ELEMENT_ID_ATTR);
  const gone = [...ds.clients.values()].flat().reduce((sum, { len }) => sum + len, 0);
  // No element is as short as that. What a window knew when it last changed rows counts as one letter, and three may go at once.
  return gone > 3 && structs.some(isElement);
}

/** The shared text, and what has been taken out of it since the page was opened. */
export function runsOf(shared: Y.Text): TextRun[] {
  const runs: TextRun[] = [];
  for (let item = shared._start; item; item = item.right) {
    if (item.content instanceof Y.ContentString) runs.push({ text: item.content.str, isGone: item.deleted });
  }
  return runs;
}
