// Which comments the others have of a shared item. What was said, answered or settled since is news for them, also while the
// page itself stays as it is.
import { liveComments } from './private-copy.ts';

/** Comment to its revision. */
export type CommentStates = Record<string, number>;

export function commentStates(sets: Iterable<unknown>): CommentStates {
  const comments = [...sets].flatMap(liveComments);
  return Object.fromEntries(comments.map(({ id, rev }) => [String(id), Number(rev)]));
}

export function areSameComments(one: CommentStates, other: CommentStates): boolean {
  const ids = Object.keys(one);
  return ids.length === Object.keys(other).length && ids.every((id) => one[id] === other[id]);
}
