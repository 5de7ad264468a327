// A change that was made in one text, put into another that somebody else's changes have parted from it.
import type { TextSplice } from '#shared/text/text-merge.ts';

/**
 * `mine` and `theirs` start from the same text, each from its end to its start. Answers `mine` as it belongs where `theirs`
 * have been made already; null where both have changed a part of the same place.
 */
export function carriedSplices(
  mine: readonly TextSplice[],
  theirs: readonly TextSplice[],
): TextSplice[] | null {
  if (![mine, theirs].every(isFromEndToStart)) return null;
  const carried: TextSplice[] = [];
  for (const { index, deleteCount, insert } of mine) {
    const end = index + deleteCount;
    let [shift, grown] = [0, 0];
    for (const their of theirs) {
      const theirEnd = their.index + their.deleteCount;
      const growth = their.insert.length - their.deleteCount;
      if (theirEnd <= index) shift += growth;
      // What I have written instead of the whole of it stands for both.
      else if (their.index >= index && theirEnd <= end && their.index < end) grown += growth;
      else if (their.index < end) return null;
    }
    carried.push({ index: index + shift, deleteCount: deleteCount + grown, insert });
  }
  return carried;
}

function isFromEndToStart(splices: readonly TextSplice[]): boolean {
  return splices.every(({ index, deleteCount }, at) => !at || index + deleteCount <= splices[at - 1]!.index);
}
