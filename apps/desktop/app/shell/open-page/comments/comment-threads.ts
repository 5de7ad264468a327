// The page's comments as the service lists them, and what the shell reads out of a list.
import { ask } from '../../../core/service/ask.ts';

export interface CommentRecord {
  id: string;
  /** The element that the thread is about. */
  anchorElementId?: string | null;
  resolved?: boolean;
  /** Set on replies. */
  parentCommentId?: string | null;
  replies?: CommentRecord[];
}

export interface PageDiscussion {
  comments: CommentRecord[];
  /** People may add to them. */
  isOpen: boolean;
}

/** The comments as they are now, never a stored copy of them. */
export async function readComments(pageId: string): Promise<PageDiscussion> {
  const answer = await ask(
    'GET /pages/:page/comments',
    { page: pageId },
    { silent: true, fetcher: (address, init) => fetch(address, { ...init, cache: 'no-store' }) },
  );
  const list: unknown = Array.isArray(answer) ? answer : answer?.comments;
  return { comments: Array.isArray(list) ? list : [], isOpen: answer?.commentsWorkspaceEnabled !== false };
}

export function openThreadsOf(comments: readonly CommentRecord[]): CommentRecord[] {
  return comments.filter(({ resolved, parentCommentId }) => !resolved && !parentCommentId);
}

/** The element that a comment or a reply is about; null when the comment isn't there or is about none. */
export function anchorOf(comments: readonly CommentRecord[], id: string): string | null {
  for (const comment of comments) {
    if (comment.id === id) return comment.anchorElementId || null;
    const below = anchorOf(comment.replies ?? [], id);
    if (below) return below;
  }
  return null;
}
