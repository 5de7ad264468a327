// A page's shared document after another program has written the page's file: the same document with the file's text in it. To
// compare two long pages takes seconds, in which nobody else would be answered: a thread of its own does that.
import * as Y from 'yjs';
import { FILE_AUTHORS, SHARED_TEXT } from '#shared/service/sync-events.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { startThread } from '../../desktop/main/threads/asked-thread.ts';

export interface ChangedText {
  /** The document, which says what the file held `before`. */
  state: Uint8Array;
  before: string;
  now: string;
}

export interface ChangedDocument {
  state: Uint8Array;
  /** What is new in it. */
  update: Uint8Array;
}

export type ChangedTextTasks = { change: { task: ChangedText; result: ChangedDocument } };

/** Shorter pages are done before a thread has begun. */
const LONG = 200_000;

export async function documentWith(change: ChangedText): Promise<ChangedDocument> {
  if (change.before.length + change.now.length < LONG) return changedDocument(change);
  const thread = startThread<ChangedTextTasks>(new URL('./changed-text-thread.ts', import.meta.url));
  try {
    return await thread.ask('change', change);
  } finally {
    thread.end();
  }
}

export function changedDocument({ state, before, now }: ChangedText): ChangedDocument {
  const doc = new Y.Doc();
  doc.clientID += FILE_AUTHORS;
  Y.applyUpdate(doc, state);
  const known = Y.encodeStateVector(doc);
  splice(doc.getText(SHARED_TEXT), splicesBetween(before, now));
  return { state: Y.encodeStateAsUpdate(doc), update: Y.encodeStateAsUpdate(doc, known) };
}

function splice(shared: Y.Text, splices: readonly TextSplice[]): void {
  shared.doc!.transact(() => {
    for (const { index, deleteCount, insert } of fromTheStart(splices)) {
      // What is new goes before what it replaces, as in the windows of those on the page.
      shared.insert(index, insert);
      shared.delete(index + insert.length, deleteCount);
    }
  });
}

/**
 * The same splices in another order. They come from the end of the text to its start, and each would have the document move all
 * that it has cut behind it: seconds for a long page that is another one now. Those that touch each other keep their order.
 */
function fromTheStart(splices: readonly TextSplice[]): TextSplice[] {
  const ordered: TextSplice[] = [];
  let touching: TextSplice[][] = [];
  const turn = () => {
    let moved = 0;
    for (const some of touching.reverse()) {
      ordered.push(...some.map((one) => ({ ...one, index: one.index + moved })));
      for (const { deleteCount, insert } of some) moved += insert.length - deleteCount;
    }
    touching = [];
  };
  let start = Infinity;
  for (const one of splices) {
    const end = one.index + one.deleteCount;
    // They begin at the end once more: the ids of a page come after its words.
    if (end > start) turn();
    if (end === start) touching.at(-1)!.push(one);
    else touching.push([one]);
    start = one.index;
  }
  turn();
  return ordered;
}
