// A comment as the widget gets it, in the hosted service's shape.
import type { AuthorVerdict } from '#shared/comments/comment-author.ts';
import type {
  CommentAnchor,
  CommentPerson,
  CommentReaction,
  LocalCommentRecord,
} from '#shared/comments/comment-record.ts';

/**
 * Fields typed as a single literal have the same value for every comment built here; the rest come
 * from the record, its verdict and the viewer.
 */
export interface CommentDTO extends CommentAnchor {
  id: string;
  scope: 'WORKSPACE';
  pagePublicId: null;
  parentCommentId: string | null;
  body: string;
  resolved: boolean;
  resolvedAt: string | null;
  isDetached: boolean;
  isAI: false;
  isGuest: false;
  guestName: null;
  user: { id: string; displayName: string; avatarUrl: null };
  /** Whether the comment surely comes from the person it names. */
  verified: boolean;
  createdAt: string;
  updatedAt: string;
  /**
   * Only editing and deleting depend on the viewer; the other actions are open to everyone.
   */
  permissions: { resolve: true; reopen: true; edit: boolean; delete: boolean; reply: boolean; react: true };
  /**
   * `sample` holds up to three names, so `count` can be larger than its length.
   */
  reactions: { emoji: string; count: number; mine: boolean; sample: string[] }[];
  assignee: null;
  /**
   * Left out, not empty, when there are no replies.
   */
  replies?: CommentDTO[];
}

/**
 * Replies go through this same function with an empty list of their own, so threads are one level
 * deep. `verify` runs once for each record, replies included.
 */
export function commentView(
  record: LocalCommentRecord,
  replies: LocalCommentRecord[],
  viewer: CommentPerson | null,
  verify: (record: LocalCommentRecord) => AuthorVerdict,
): CommentDTO {
  const verdict = verify(record);
  // Without a viewer this is false, so nothing can be edited or deleted.
  const isMine = viewer?.id === record.author.id;
  return {
    id: record.id,
    scope: 'WORKSPACE',
    pagePublicId: null,
    parentCommentId: record.parentCommentId,
    anchorElementId: record.anchorElementId,
    anchorElementIds: record.anchorElementIds,
    anchorMode: record.anchorMode,
    anchorText: record.anchorText,
    anchorLabel: record.anchorLabel,
    anchorSummary: record.anchorSummary,
    anchorContext: record.anchorContext ?? null,
    body: record.body,
    resolved: record.resolved,
    resolvedAt: record.resolvedAt,
    isDetached: record.isDetached,
    isAI: false,
    isGuest: false,
    guestName: null,
    user: { id: record.author.id, displayName: shownName(record, verdict), avatarUrl: null },
    verified: verdict === 'verified',
    createdAt: record.createdAt,
    updatedAt: record.updatedAt,
    permissions: { resolve: true, reopen: true, edit: isMine, delete: isMine, reply: true, react: true },
    reactions: countedReactions(record.reactions, viewer),
    assignee: null,
    ...(replies.length ? { replies: replies.map((reply) => commentView(reply, [], viewer, verify)) } : {}),
  };
}

/**
 * A carried comment by Ann, brought by Ben, shows as "Ann · via Ben", or as plain "Ann" when no
 * carrier is recorded. Any verdict other than "verified" or "carried" marks the name as
 * unverified.
 */
function shownName({ author, via }: LocalCommentRecord, verdict: AuthorVerdict): string {
  if (verdict === 'verified') return author.name;
  if (verdict === 'carried') return via ? `${author.name} · via ${via.name}` : author.name;
  return `${author.name} (unverified)`;
}

function countedReactions(reactions: CommentReaction[], viewer: CommentPerson | null): CommentDTO['reactions'] {
  // Grouping keeps the order in which reactions were given, so the sample names the first three.
  // The most used emoji comes first, and equal counts are ordered by the emoji itself, which keeps
  // the order steady between views.
  return [...Map.groupBy(reactions, (reaction) => reaction.emoji)]
    .map(([emoji, given]) => ({
      emoji,
      count: given.length,
      mine: given.some((reaction) => reaction.userId === viewer?.id),
      sample: given.slice(0, 3).map((reaction) => reaction.name || 'Someone'),
    }))
    .sort((a, b) => b.count - a.count || a.emoji.localeCompare(b.emoji));
}
