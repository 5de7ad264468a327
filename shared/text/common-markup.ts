// What two people have seen of the same markup: the words and tags that both of their texts have.
import { depthOf, isSpace, MOST_PIECES, partsOfWords, piecesOf, WORD } from './markup-pieces.ts';
import { computeMinimalEdit } from './text-merge.ts';
import { longestCommon } from './text-merge-words.ts';

/** The words and tags of both texts, in the order of both. Null when comparing them would take too long. */
export function commonMarkup(one: string, other: string): string | null {
  const parts = partsOfWords(one, other);
  const [mine, theirs] = [piecesOf(one, parts).list, piecesOf(other, parts).list];
  if (mine.length > MOST_PIECES || theirs.length > MOST_PIECES) return null;
  const placesIn = (list: string[]) => list.flatMap((piece, at) => (isSpace(piece) ? [] : [at]));
  const [here, there] = [placesIn(mine), placesIn(theirs)];
  const [told, toldThere] = [withStarts(mine), withStarts(theirs)];
  const pairs = longestCommon(
    here.map((at) => told[at]!),
    there.map((at) => toldThere[at]!),
  );
  let common = '';
  let [i, j] = [0, 0];
  for (const [x, y] of pairs ?? []) {
    const [at, otherAt] = [here[x]!, there[y]!];
    const gaps = [mine.slice(i, at), theirs.slice(j, otherAt)] as const;
    common += wordBegun(...gaps);
    // Between new words of both, each keeps its own space.
    if (gaps.every((gap) => gap.some(isSpace)) && gaps.some((gap) => gap.every(isSpace)))
      common += gaps[0]!.find(isSpace)!;
    common += mine[at]!;
    [i, j] = [at + 1, otherAt + 1];
  }
  return pairs && common;
}

/** One has seen less of a word than the other: both know that much of it. Empty where they have different words. */
function wordBegun(one: readonly string[], other: readonly string[]): string {
  const [words, others] = [one, other].map((gap) => gap.filter((piece) => !isSpace(piece))) as [
    string[],
    string[],
  ];
  const isOneEach = [words, others].every(([word, ...more]) => word && WORD.test(word) && !more.length);
  const edit = isOneEach ? computeMinimalEdit(words[0]!, others[0]!) : null;
  if (!edit || (edit.deleteCount && edit.insert) || words[0]!.length < 2 || others[0]!.length < 2) return '';
  return (edit.insert ? one : other).join('');
}

/** An end tag is the same as another one only if their elements begin alike. */
function withStarts(list: readonly string[]): string[] {
  const open: string[] = [];
  return list.map((piece) => {
    const depth = depthOf(piece);
    if (depth > 0) open.push(piece);
    return depth < 0 ? piece + (open.pop() ?? '') : piece;
  });
}
