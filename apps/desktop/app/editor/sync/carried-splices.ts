// A change that was made in one text, put into another that somebody else's changes have parted from it.
import type { TextSplice } from '#shared/text/text-merge.ts';

/** A stretch of the text that is written anew, with all changes of one's own in it. */
interface Stretch {
  start: number;
  end: number;
  mine: TextSplice[];
}

/**
 * `mine` and `theirs` start from the same text, each from its end to its start. Answers `mine` as it belongs where `theirs`
 * have been made already: where both have changed a place, it then says what I made of it. Null for splices in another order.
 */
export function carriedSplices(
  text: string,
  mine: readonly TextSplice[],
  theirs: readonly TextSplice[],
): TextSplice[] | null {
  if (![mine, theirs].every(isFromEndToStart)) return null;
  return stretchesOf(mine, theirs).map(({ start, end, mine }) => {
    let [shift, grown] = [0, 0];
    for (const { index, deleteCount, insert } of theirs) {
      if (index + deleteCount <= start) shift += insert.length - deleteCount;
      else if (index < end) grown += insert.length - deleteCount;
    }
    const insert = mine.reduce(
      (now, { index, deleteCount, insert }) =>
        now.slice(0, index - start) + insert + now.slice(index - start + deleteCount),
      text.slice(start, end),
    );
    return { index: start + shift, deleteCount: end - start + grown, insert };
  });
}

/** Each holds the whole of all changes that meet in it. */
function stretchesOf(mine: readonly TextSplice[], theirs: readonly TextSplice[]): Stretch[] {
  const stretches: Stretch[] = [];
  for (const splice of mine) {
    let [start, end] = [splice.index, splice.index + splice.deleteCount];
    for (const { index, deleteCount } of theirs) {
      if (index >= end || index + deleteCount <= start) continue;
      start = Math.min(start, index);
      end = Math.max(end, index + deleteCount);
    }
    const behind = stretches.at(-1);
    if (behind && behind.start < end) {
      behind.start = Math.min(behind.start, start);
      behind.mine.push(splice);
    } else stretches.push({ start, end, mine: [splice] });
  }
  return stretches;
}

function isFromEndToStart(splices: readonly TextSplice[]): boolean {
  return splices.every(({ index, deleteCount }, at) => !at || index + deleteCount <= splices[at - 1]!.index);
}
