// Tells the service through which control of a toolbar the comments of a page were opened. Only the count matters: a
// failed report is not repeated, and the person sees nothing of it.

import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';

/** The controls, each with the name under which the service counts it. */
export const TOOLBAR_COMMENTS_VIA = {
  commentButton: 'toolbar_comment',
  commentsList: 'toolbar_comments_list',
  commentsView: 'toolbar_comments_view',
} as const;

const log = createLogger('comment-ui');

export function reportToolbarCommentsOpen(pageId: string | null | undefined, control: unknown): void {
  if (!pageId || typeof control !== 'string' || !Object.hasOwn(TOOLBAR_COMMENTS_VIA, control)) return;
  const { path, body } = toolbarOpenRequest(pageId, control as keyof typeof TOOLBAR_COMMENTS_VIA);
  apiFetch('POST', path, body, { silent: true, noRetry: true }).catch((error) => {
    log.warn('[comment-ui] toolbar open not recorded', { status: statusOf(error) ?? 0 });
  });
}

function toolbarOpenRequest(pageId: string, control: keyof typeof TOOLBAR_COMMENTS_VIA) {
  return {
    path: `/pages/${encodeURIComponent(pageId)}/comments/opens`,
    body: { via: TOOLBAR_COMMENTS_VIA[control] },
  };
}
