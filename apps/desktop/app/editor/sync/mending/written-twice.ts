// While somebody was cut off, they and a colleague have written the same in the same place: both have put the same misspelt word
// right, or filled in the same missing one. It is to stand there once.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import type { LetterGap } from '../done-alike.ts';
import { lettersOf } from '../letters.ts';
import type { Changes } from './changed-places.ts';

export interface WrittenTwice {
  /** The person's own copy. */
  letters: Y.ID[];
  /** Where the second of both copies begins. */
  second: Y.ID;
}

/** `changes`, which have led to the text `now`, are the others'. `isOwn` tells the letters that these didn't know. */
export function writtenTwice(
  text: Y.Text,
  now: string,
  changes: Changes,
  isOwn: (letter: Y.ID) => boolean,
): WrittenTwice[] {
  const found: WrittenTwice[] = [];
  let idOf: ((place: number) => Y.ID) | null = null;
  for (const { is: start, arrived } of changes) {
    const end = start + arrived.length;
    if (!arrived || /[<>]/.test(arrived) || isInTag(now, start)) continue;
    for (const own of [start - arrived.length, end]) {
      if (own < 0 || !now.startsWith(arrived, own)) continue;
      idOf ??= lettersOf(text);
      const letters = Array.from(arrived, (_, place) => idOf!(own + place));
      // More than that would be something else.
      const beside = own < start ? own - 1 : own + arrived.length;
      const isAll = beside < 0 || beside >= now.length || !isOwn(idOf(beside));
      if (!isAll || !letters.every(isOwn)) continue;
      found.push({ letters, second: idOf(Math.max(own, start)) });
      break;
    }
  }
  return found;
}

/** Leaves the colleague's copy, and no gap that was to be opened between the two. */
export function dropWrittenTwice(
  text: Y.Text,
  twice: readonly WrittenTwice[],
  gaps: readonly LetterGap[],
): LetterGap[] {
  const gone = twice.flatMap(({ letters }) => letters);
  if (gone.length > 0) {
    text.doc!.transact((transaction) => {
      for (const letter of gone) {
        const item = Y.getItemCleanStart(transaction, letter) as Y.Item;
        Y.getItemCleanEnd(transaction, text.doc!.store, letter);
        item.delete(transaction);
      }
      // It finds places by marks that it keeps.
      if (text._searchMarker) text._searchMarker.length = 0;
    });
  }
  return gaps.filter((gap) => !twice.some(({ second }) => Y.compareIDs(second, gap.second)));
}
