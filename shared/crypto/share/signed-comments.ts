// Comments that travel with a private copy: the bytes that their author signs, and who has carried them.
import {
  type CommentPerson,
  type CommentSet,
  type LocalCommentRecord,
  readRecord,
} from '#shared/comments/comment-record.ts';
import { canonicalJson } from '../canonical-json.ts';

/** What is the author's own. Answers, marks and places may change on the way; these may not. */
export function recordBytes(record: LocalCommentRecord): Uint8Array<ArrayBuffer> {
  const { id, parentCommentId, author, body, anchorText, createdAt, deleted } = readRecord(record) ?? record;
  const signed = { id, parentCommentId, author, body, anchorText, createdAt, deleted };
  return new TextEncoder().encode(`lx-comment-v1\n${canonicalJson(signed)}`);
}

/** Marks what others have written with the person who brings it; earlier marks go. */
export function markCarried(set: CommentSet, carrier: { id: string; name?: string | null }): CommentSet {
  const via: CommentPerson = { id: carrier.id, name: (carrier.name ?? '').slice(0, NAME_MAX) };
  const comments = Object.entries(set.comments ?? {}).map(([id, { via: _earlier, ...comment }]) => {
    const isCarried = comment.author?.id && comment.author.id !== carrier.id;
    return [id, isCarried ? { ...comment, via } : comment] as const;
  });
  return { ...set, comments: Object.fromEntries(comments) };
}

const NAME_MAX = 80;
