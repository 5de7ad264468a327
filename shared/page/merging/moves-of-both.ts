// What one has moved isn't gone for the other, who may have written in it.
import { movedElements, withElementsAs } from '#shared/page/moved-elements.ts';
import { readingOnce } from '#shared/page/placed-elements.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import type { Texts } from './both.ts';
import { joinedParagraphs, withJoinedBehind } from './joined-paragraphs.ts';
import { withTagsOfBoth } from './tags-of-both.ts';

/**
 * All three with the elements in their places that either has moved, and with the attributes of both. A paragraph that either has joined to another one stands behind that in
 * all of them.
 */
export function withMovesOfBoth([base, mine, theirs]: Texts): Texts {
  const read = readingOnce();
  const [myEdit, theirEdit] = [mine, theirs].map((text) => computeMinimalEdit(base, text));
  const myMoves = movedElements(base, mine, myEdit, read);
  const [from, there] = withElementsAs(mine, myMoves, [base, theirs], 'lines', read);
  const theirMoves = movedElements(from, there, myMoves.size > 0 ? undefined : theirEdit, read);
  const [old, here] = withElementsAs(there, theirMoves, [from, mine], 'lines', read);
  const placed = withTagsOfBoth([old, here, there]);
  const joined = [
    ...joinedParagraphs(base, theirs, theirEdit!, read),
    ...joinedParagraphs(base, mine, myEdit!, read),
  ];
  if (joined.length === 0) return placed;
  return placed.map((text) => withJoinedBehind(text, joined, read(base))) as Texts;
}
