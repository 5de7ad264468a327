// What people say in the comments of the open page is sent from here. A page's own scripts can ask for it, too: nothing is sent unless the
// person has just pressed something, and while the comments are closed they are told of it.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { pause } from '../../../core/pause.ts';
import { ApiError, apiFetch, NO_ANSWER } from '../../../core/service/api-client.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { thisOpening } from '../../../editor/frame/page-opening.ts';
import { hasPressed } from '../../../editor/frame/pressed-in-page.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { commentCount } from './comment-count.ts';
import { commentsShown, showComments } from './comments-shown.ts';

/** Works until the function that it answers is called. */
export function installCommentChanges(): () => void {
  let told: { dismiss(): void } | null = null;
  const endReports = onFrameReport('comment:change', async (change) => {
    const page = thisOpening();
    const answer = await send(change);
    page.send('comment:changed', { id: change.id, ...answer });
    if (!answer.ok || commentsShown.get()) return;
    // Beside a document they open by themselves, once the first of them is counted.
    await commentCount.get().refresh?.();
    await pause(0);
    if (commentsShown.get() || !page.isOpen()) return;
    const action = { label: t('commentsButton.show'), onClick: () => showComments(true) };
    told = showToast(t('commentsButton.changed'), { kind: 'info', action });
  });
  const endShown = commentsShown.subscribe(() => commentsShown.get() && told?.dismiss());
  return () => {
    endReports();
    endShown();
  };
}

interface Answer {
  ok: boolean;
  status: number;
  data: unknown;
}

async function send({ method, path, body }: FrameToHost['comment:change']): Promise<Answer> {
  const { pageId } = pageIdentity.get();
  const isBelow = typeof path === 'string' && /^(?:\/[\w-]+){0,2}$/.test(path);
  if (!pageId || !isBelow || !(await hasPressed())) return { ok: false, status: 403, data: null };
  const address = `/pages/${encodeURIComponent(pageId)}/comments${path}`;
  try {
    return { ok: true, status: 200, data: await apiFetch(method, address, body, { credentials: 'include' }) };
  } catch (error) {
    const { status, data } = error instanceof ApiError ? error : { status: NO_ANSWER, data: null };
    return { ok: false, status, data };
  }
}
