// The comments on a page of a private copy: those that came with it, and those written on this phone.
import { type CommentSet, type LocalCommentRecord, readRecord } from '#shared/comments/comment-record.ts';
import { recordBytes } from '#shared/crypto/share/signed-comments.ts';

export function emptySet(page: string): CommentSet {
  return { v: 1, page, comments: {} };
}

/** What is no comment is left out; bytes that are no set give an empty one. */
export function parseCommentSet(bytes: Uint8Array | undefined, page: string): CommentSet {
  const { v, comments } = Object(readJson(bytes)) as { v?: unknown; comments?: unknown };
  const records = v === 1 ? Object.values(Object(comments)) : [];
  const clean = records.flatMap((one) => readRecord(one) ?? []);
  return { ...emptySet(page), comments: Object.fromEntries(clean.map((one) => [one.id, one])) };
}

/**
 * Of two versions of one comment the newer counts. But only its author changes what they have signed: `isAuthors` says
 * whether a comment surely comes from the person it names.
 */
export function mergeCommentSets(
  set: CommentSet,
  others: CommentSet,
  isAuthors: (record: LocalCommentRecord) => boolean,
): CommentSet {
  const comments = { ...set.comments };
  for (const other of Object.values(others.comments)) {
    const known = Object.hasOwn(comments, other.id) ? comments[other.id]! : other;
    const [newer, older] = other.rev > known.rev ? [other, known] : [known, other];
    comments[other.id] = saysTheSame(newer, older) || isAuthors(newer) ? newer : older;
  }
  return { ...set, comments };
}

export interface CommentThread {
  comment: LocalCommentRecord;
  replies: LocalCommentRecord[];
}

/** The oldest first, without those that were removed. */
export function threadsOf({ comments }: CommentSet): CommentThread[] {
  const live = Object.values(comments)
    .filter(({ deleted }) => !deleted)
    .sort((one, other) => one.createdAt.localeCompare(other.createdAt));
  const ids = new Set(live.map(({ id }) => id));
  return live
    .filter(({ parentCommentId: parent }) => !parent || !ids.has(parent))
    .map((comment) => ({
      comment,
      replies: live.filter(({ parentCommentId }) => parentCommentId === comment.id),
    }));
}

function saysTheSame(one: LocalCommentRecord, other: LocalCommentRecord): boolean {
  return one === other || String(recordBytes(one)) === String(recordBytes(other));
}

function readJson(bytes: Uint8Array | undefined): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    return null;
  }
}
