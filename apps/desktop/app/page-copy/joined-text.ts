// A text that a parser has made of several pieces of a page, such as what stands before a table, and what stands between its rows.
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { changedPieces } from '#shared/text/text-pieces.ts';

/** What each of the pieces says once all together say `now`: each change is made in the piece in which it begins. */
export function sharedAmong(pieces: readonly string[], now: string): string[] {
  const was = pieces.join('');
  const { index, deleteCount, insert } = computeMinimalEdit(was, now) ?? {
    index: 0,
    deleteCount: 0,
    insert: '',
  };
  const says = pieces.map(() => '');
  let [piece, at] = [0, 0];
  const pass = (length: number, isKept: boolean) => {
    for (let left = length; left > 0; ) {
      while (at === pieces[piece]!.length) [piece, at] = [piece + 1, 0];
      const words = pieces[piece]!.slice(at, at + left);
      if (isKept) says[piece] += words;
      at += words.length;
      left -= words.length;
    }
  };
  const lengthOf = (words: readonly string[]) => words.join('').length;

  pass(index, true);
  const [gone, come] = [wordsIn(was.slice(index, index + deleteCount)), wordsIn(insert)];
  let passed = 0;
  for (const { from, to, newFrom, newTo } of changedPieces(gone, come)) {
    pass(lengthOf(gone.slice(passed, from)), true);
    says[piece] += come.slice(newFrom, newTo).join('');
    pass(lengthOf(gone.slice(from, to)), false);
    passed = to;
  }
  pass(was.length - index - lengthOf(gone.slice(0, passed)), true);
  return says;
}

function wordsIn(text: string): string[] {
  return text.match(/[\p{L}\p{M}\d]+|./gsu) ?? [];
}
