// Somebody gives an element an attribute while a colleague takes its tag away, or puts another one in its place. What is left of that
// tag would stand among the words.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { letterAt } from '../letters.ts';
import { fromEnd } from '../shared-text.ts';
import type { Changes } from './changed-places.ts';

/** What takes away the attributes that stand in no tag after these changes have led to this text, from its end to its start. */
export function strayAttributes(text: Y.Text, now: string, changes: Changes): TextSplice[] {
  /** By their ends. What stands before the first may be read as its space, and two changes may meet there. */
  const starts = new Map<number, number>();
  for (const { is: start, arrived } of changes) {
    ATTRIBUTES.lastIndex = start + arrived.length;
    const changed = arrived + ATTRIBUTES.exec(now)![0];
    // Most of what comes is a letter.
    if (!changed.includes('="') || isInTag(now, start)) continue;
    for (const { 0: found, 1: name, index } of changed.matchAll(TAG_OR_ATTRIBUTE)) {
      const [from, end] = [start + index, start + index + found.length];
      if (name && !starts.has(end) && wasInTag(text, end - 1)) starts.set(end, from);
    }
  }
  return fromEnd(Array.from(starts, ([end, index]) => ({ index, deleteCount: end - index, insert: '' })));
}

const ATTRIBUTES = /(?:\s+[a-z][\w:-]*="[^"<>]*")*/iy;
const TAG_OR_ATTRIBUTE = /<[^<>]*>?|\s([a-z][\w:-]*)="[^"<>]*"/gi;

/** What was taken away behind it is the rest of a tag. Words that read like an attribute stand in front of another tag. */
function wasInTag(text: Y.Text, at: number): boolean {
  const last = letterAt(text, at)!;
  let item: unknown = Y.getItem(text.doc!.store, last);
  // Nor does it keep those of a thousand rows: nobody writes words in the middle of what is gone.
  if (item instanceof Y.Item && isForgotten(item.left) && isForgotten(item.right)) return true;
  let from = item instanceof Y.Item ? last.clock + 1 - item.id.clock : 0;
  for (let steps = 0; item instanceof Y.Item && steps < MOST_STEPS; steps++) {
    // Of what was taken away before this window came, the room has forgotten the letters.
    const known = item.content instanceof Y.ContentString ? item.content.str : '';
    const [bracket] = /[<>]/.exec(known.slice(from)) ?? [];
    if (bracket) return item.deleted && bracket === '>';
    item = item.right;
    from = 0;
  }
  return false;
}

const MOST_STEPS = 1000;

function isForgotten(item: unknown): boolean {
  return item instanceof Y.Item && item.deleted && !(item.content instanceof Y.ContentString);
}
