// The routes of a page's comments, which the service and the workspace on this computer answer alike.
import type { CommentAnchor } from './comment-record.ts';

/** A comment as its readers get it; replies have none of their own. */
export interface PageComment extends CommentAnchor {
  id: string;
  parentCommentId: string | null;
  body: string;
  resolved: boolean;
  /** None of its elements is on the page any more. */
  isDetached: boolean;
  user: { id: string; displayName: string | null; avatarUrl: string | null };
  guestName: string | null;
  createdAt: string;
  updatedAt: string;
  permissions: Record<'resolve' | 'reopen' | 'edit' | 'delete' | 'reply' | 'react', boolean>;
  reactions: { emoji: string; count: number; mine: boolean; sample: string[] }[];
  replies?: PageComment[];
}

/** With an id, a comment that is sent once more stands there once. */
type NewWords = { body: string; id?: string };
type NewComment = NewWords & Partial<CommentAnchor>;

export interface CommentRoutes {
  'GET /pages/:page/comments': {
    /** Without it, people may add to them. */
    answer: { comments: PageComment[]; commentsWorkspaceEnabled?: boolean };
  };
  'POST /pages/:page/comments': { body: NewComment; answer: PageComment };
  'PATCH /pages/:page/comments/:comment': { body: { body: string }; answer: PageComment };
  'DELETE /pages/:page/comments/:comment': { answer: { success: true; id: string } };
  'POST /pages/:page/comments/:comment/replies': { body: NewWords; answer: PageComment };
  'PATCH /pages/:page/comments/:comment/resolve': { body: { resolved: boolean }; answer: PageComment };
  'PATCH /pages/:page/comments/:comment/anchor-summary': { body: object; answer: PageComment };
  'PATCH /pages/:page/comments/:comment/reanchor': { body: object; answer: PageComment };
  'POST /pages/:page/comments/:comment/reactions': { body: { emoji: string }; answer: PageComment };
  /** Tells which elements are on the page, so that comments on others are marked. */
  'POST /pages/:page/comments/reconcile': {
    body: { presentElementIds: string[] };
    answer: { reconciled: boolean; detachedCount: number; prunedCount: number };
  };
  'GET /pages/:page/comments/mentionable': { answer: { id: string; displayName: string }[] };
  'POST /pages/:page/comments/ui-events': { body: object; answer: { ok: boolean } };
  'POST /pages/:page/comments/summarize-element': { body: object; answer: { summary: string | null } };
  'POST /pages/:page/comments/tasks': { body: object; answer: { summary: string | null } };
}
