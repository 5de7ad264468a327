// What others have done, as the room tells it: taken in, and told for what it is.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import type { TextStep } from './homeless-words.ts';
import type { TextRun } from './moved-words.ts';

/** Marks what came from the room, which must not go back there. */
export const FROM_ROOM = 'room';

/** Takes in what others have done, and answers what that has changed. */
export function takeIn(shared: Y.Text, updates: Uint8Array[]): TextStep[] {
  const doc = shared.doc!;
  let steps: TextStep[] = [];
  const note = (event: Y.YTextEvent) => {
    steps = event.delta;
  };
  shared.observe(note);
  try {
    doc.transact(() => {
      for (const update of updates) Y.applyUpdate(doc, update, FROM_ROOM);
    }, FROM_ROOM);
  } finally {
    shared.unobserve(note);
  }
  return steps;
}

/** In their order. What isn't a move is taken in together. */
export function withMovesApart(updates: Uint8Array[]): Uint8Array[][] {
  const parts: Uint8Array[][] = [];
  let last: Uint8Array[] | null = null;
  for (const update of updates) {
    if (isMove(update)) {
      parts.push([update]);
      last = null;
    } else if (last) last.push(update);
    else parts.push((last = [update]));
  }
  return parts;
}

/** Elements are taken out or put in, and perhaps both. */
export function isMove(update: Uint8Array): boolean {
  const { structs, ds } = Y.decodeUpdate(update);
  const isElement = (struct: unknown) =>
    struct instanceof Y.Item &&
    struct.content instanceof Y.ContentString &&
    struct.content.str.includes(ELEMENT_ID_ATTR);
  return ds.clients.size > 0 && structs.some(isElement);
}

/** The shared text, and what has been taken out of it since the page was opened. */
export function runsOf(shared: Y.Text): TextRun[] {
  const runs: TextRun[] = [];
  for (let item = shared._start; item; item = item.right) {
    if (item.content instanceof Y.ContentString) runs.push({ text: item.content.str, isGone: item.deleted });
  }
  return runs;
}
