// Two people have made the same row of a sheet at once, and one of them has joined both. What a third had just put into the row
// that is gone belongs in the same cell of the one that is left.
import { ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { LeavingDeletion } from './homeless-words.ts';

/** The splices that take them there, from the end of `now` to its start. Null when they stood in no such row. */
export function putIntoCells(
  now: string,
  { before, left }: LeavingDeletion,
  isMine: (at: number) => boolean,
): TextSplice[] | null {
  const splices: TextSplice[] = [];
  for (const { was, is, length } of left) {
    const cell = cellAround(before, was);
    const isTwin = cell !== null && before.indexOf(cell) < before.lastIndexOf(cell);
    const place = isTwin ? now.indexOf(cell) : -1;
    if (place < 0) return null;
    if (!isMine(is)) continue;
    const words = now.slice(is, is + length);
    const tagEnd = now.indexOf('>', place);
    const isAttribute = isInTag(before, was);
    const isFree = isAttribute
      ? !now.slice(now.lastIndexOf('<', place), tagEnd).includes(words.trim())
      : now.startsWith('</', tagEnd + 1);
    if (isFree) splices.push({ index: isAttribute ? tagEnd : tagEnd + 1, deleteCount: 0, insert: words });
    splices.push({ index: is, deleteCount: length, insert: '' });
  }
  return splices.sort((one, other) => other.index - one.index);
}

/** The id of the cell that a place lies in, as it stands in its tag. */
function cellAround(text: string, at: number): string | null {
  const end = isInTag(text, at) ? text.indexOf('>', at) + 1 : at;
  const [tag] = [...text.slice(text.lastIndexOf('<tr', at), end).matchAll(/<\/?t[dh]\b[^<>]*>/g)].at(-1) ?? [];
  return tag?.match(ID_IN_TAG)?.[0] ?? null;
}
