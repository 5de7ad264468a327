// A person's letters go on right behind those that they have just written. The shared text's own insertion first passes over all
// that was deleted there. Two people who write in place of the same thing, such as what holds an empty line open, would then
// have each other's letters between their own.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { itemOf } from './letters.ts';
import { BEGUN, isValue } from './mending/whole-values.ts';

/**
 * Puts in what follows on something that this window has written, under one of these numbers, also where somebody has taken that away
 * since. Does nothing, and answers false, where it follows on something else.
 */
export function insertBehindOwn(
  text: Y.Text,
  index: number,
  insert: string,
  authors: ReadonlySet<number>,
): boolean {
  // Of what they have written, the end may have gone: there they go on.
  const gone = lastGone(text, index, authors);
  const found = gone || index === 0 ? null : letterBefore(text, index);
  const isOwn = found !== null && found.letter !== '>' && authors.has(found.id.client);
  const last = gone ?? (isOwn ? found.id : null);
  if (last) insertBehind(text, last, insert, text.doc!.clientID);
  return last !== null;
}

/**
 * Somebody has emptied the line in which this person is writing, and a break holds it open. What they write next in its place goes behind
 * it: there stood their last letters, and there the line comes back around it.
 */
export function behindBreak(
  text: Y.Text,
  now: string,
  splices: readonly TextSplice[],
  authors: ReadonlySet<number>,
): readonly TextSplice[] {
  return splices.flatMap((splice) => {
    const { index, deleteCount, insert } = splice;
    const end = index + deleteCount;
    const isInstead = insert !== '' && !/[<>]/.test(insert) && BREAK.test(now.slice(index, end));
    if (!isInstead || !lastGone(text, end, authors)) return [splice];
    return [
      { index: end, deleteCount: 0, insert },
      { index, deleteCount, insert: '' },
    ];
  });
}

const BREAK = /^<br(?:\s[^<>]*)?>$/i;

/** The last letter that this person has written, if it stood in that place and is gone. */
function lastGone(text: Y.Text, index: number, authors: ReadonlySet<number>): Y.ID | null {
  const last = lastOf(text, authors);
  if (!itemOf(text, last)?.deleted) return null;
  return placeBehind(text, last!) === index ? last : null;
}

function lastOf({ doc }: Y.Text, authors: ReadonlySet<number>): Y.ID | null {
  const { store } = doc!;
  const author = [...authors].findLast((one) => !isValue(one) && Y.getState(store, one) > 0);
  return author === undefined ? null : Y.createID(author, Y.getState(store, author) - 1);
}

function placeBehind({ doc }: Y.Text, letter: Y.ID): number {
  const behind = Y.createRelativePositionFromJSON({ item: letter, assoc: -1 });
  return Y.createAbsolutePositionFromRelativePosition(behind, doc!)?.index ?? -1;
}

/**
 * Puts in a word that is begun right behind one of somebody else's. They may be in the middle of it, and cut off: their next letters belong
 * in front of it, however late they come. Does nothing, and answers false, where it is something else.
 */
export function insertBehindWord(
  text: Y.Text,
  index: number,
  insert: string,
  authors: ReadonlySet<number>,
): boolean {
  const found = index > 0 && /^(?:\s|&nbsp;)/.test(insert) ? letterBefore(text, index) : null;
  if (!found || authors.has(found.id.client) || !/[\p{L}\p{M}\p{N}]/u.test(found.letter)) return false;
  insertBehind(text, found.id, insert, BEGUN + text.doc!.clientID);
  return true;
}

function insertBehind(text: Y.Text, letter: Y.ID, insert: string, author: number): void {
  const { store } = text.doc!;
  text.doc!.transact((transaction) => {
    const left = Y.getItemCleanEnd(transaction, store, letter) as Y.Item;
    const { right } = left;
    const id = Y.createID(author, Y.getState(store, author));
    const content = new Y.ContentString(insert);
    const item = new Y.Item(id, left, left.lastId, right, right?.id ?? null, text, null, content);
    item.integrate(transaction, 0);
    // It finds places by marks that it keeps.
    if (text._searchMarker) text._searchMarker.length = 0;
  });
}

/**
 * "a" became "anna": that reads as "nna" behind it and as "ann" in front of it. Whoever has just written the "a" goes on behind it. Null
 * where there is no such choice.
 */
export function goingOn(
  text: Y.Text,
  now: string,
  { index, deleteCount, insert }: TextSplice,
  authors: ReadonlySet<number>,
): TextSplice | null {
  const isUncertain = insert !== '' && (insert.at(-1) === now[index - 1] || insert[0] === now[index]);
  if (deleteCount > 0 || !isUncertain || /[<>]/.test(insert) || isInTag(now, index)) return null;
  const last = lastOf(text, authors);
  if (!last) return null;
  const at = placeBehind(text, last);
  const [start, end] = [Math.min(index, at), Math.max(index, at)];
  if (at < 0 || at === index || end - start > insert.length) return null;
  const next = now.slice(start, index) + insert + now.slice(index, end);
  const turned = next.slice(at - start, at - start + insert.length);
  return now.slice(start, at) + turned + now.slice(at, end) === next
    ? { index: at, deleteCount, insert: turned }
    : null;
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
