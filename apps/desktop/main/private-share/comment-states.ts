// Which comments the others have of a shared item. What was said, answered or settled since is news for them, also while the
// page itself stays as it is.
import type { ShareContext } from './context.ts';
import { liveComments, readJson } from './private-copy.ts';
import type { ShareRecord } from './records.ts';

/** Comment to its revision. */
export type CommentStates = Record<string, number>;

export function commentStates(sets: Iterable<unknown>): CommentStates {
  const comments = [...sets].flatMap(liveComments);
  // Those that have come may be called anything.
  const states = comments.flatMap(({ id, rev }): [string, number][] =>
    typeof id === 'string' && typeof rev === 'number' ? [[id, rev]] : [],
  );
  return Object.fromEntries(states);
}

/** The same of sets as they travel. */
export function sentStates(sets: ReadonlyMap<string, Uint8Array>): CommentStates {
  return commentStates([...sets.values()].map(readJson));
}

/** Whether something was said, answered or settled on a page here that the others don't know of. */
export async function hasUnsentComments(
  { comments, store }: ShareContext,
  { comments: known = {} }: ShareRecord,
  page: string,
): Promise<boolean> {
  if (!(await store.exists(page))) return false;
  const here = commentStates([await comments.read(page)]);
  return Object.entries(here).some(([id, rev]) => known[id] !== rev);
}

export function areSameComments(one: CommentStates, other: CommentStates): boolean {
  const ids = Object.keys(one);
  return ids.length === Object.keys(other).length && ids.every((id) => one[id] === other[id]);
}
