// Whether the panel with the page's comments is open.
import { createStore } from '../../../core/store.ts';
import { commentView, setCommentView } from '../../../editor/comments/comment-view.ts';

export const commentsShown = createStore(false);

export function showComments(isShown: boolean): void {
  commentsShown.set(isShown);
  // Comments that were made small or hidden come back with their panel.
  if (isShown && commentView() !== 'expand') setCommentView('expand');
}
