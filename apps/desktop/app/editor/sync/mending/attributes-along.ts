// Somebody writes a formula in a cell, or gives it a colour, while a colleague moves its row: the cell stands elsewhere then, without what
// its tag has just got. Whoever gave it that takes it there.
import { isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { TextStep } from './homeless-words.ts';
import { cellAround, type NamedCell, placeIn } from './left-in-rows.ts';

export interface LeftAttribute {
  cell: NamedCell;
  /** With the space before it. */
  text: string;
}

/**
 * Those of this person among the strays that a move has left, from the end of the text `now` to its start. `steps` have led to it from `before`.
 */
export function ownLeftAttributes(
  before: string,
  now: string,
  steps: readonly TextStep[],
  strays: readonly TextSplice[],
  isOwn: (at: number) => boolean,
): LeftAttribute[] {
  return strays.flatMap(({ index, deleteCount }) => {
    const was = isOwn(index) ? placeBefore(steps, index) : null;
    const cell = was !== null && isInTag(before, was) ? cellAround(before, was) : null;
    return cell ? [{ cell, text: now.slice(index, index + deleteCount) }] : [];
  });
}

/** What puts them into the tags of their cells, as far as these are there, from the end of the text to its start. */
export function attributesAlong(now: string, left: readonly LeftAttribute[]): TextSplice[] {
  return left
    .flatMap(({ cell, text }) => {
      const place = placeIn(now, cell);
      if (place < 0) return [];
      const start = now.lastIndexOf('<', place);
      const tag = now.slice(start, now.indexOf('>', place));
      const name = text.slice(0, text.indexOf('=') + 1);
      const at = tag.indexOf(name);
      const old = at < 0 ? '' : tag.slice(at, tag.indexOf('"', at + name.length + 1) + 1);
      return old === text
        ? []
        : [{ index: start + (at < 0 ? tag.length : at), deleteCount: old.length, insert: text }];
    })
    .sort((one, other) => other.index - one.index);
}

/** Null for what has only come with the steps. */
function placeBefore(steps: readonly TextStep[], at: number): number | null {
  let [was, is] = [0, 0];
  for (const { retain = 0, insert, delete: gone = 0 } of steps) {
    if (at < is + retain) break;
    const length = typeof insert === 'string' ? insert.length : 0;
    was += retain + gone;
    is += retain + length;
    if (at < is) return null;
  }
  return was + at - is;
}
