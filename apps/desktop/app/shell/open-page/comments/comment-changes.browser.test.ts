/*
 * Sends comment changes as the page's frame would, and checks what reaches the network, what the
 * frame is told and which notices show. A stubbed fetch and a fake frame collect requests and
 * answers in two lists that grow through the whole test, so the order of the steps matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { installCommentChanges } from './comment-changes.ts';
import { showComments } from './comments-shown.ts';

test('a page says nothing in the comments unless the person has pressed something, and nothing unseen', async () => {
  onTestFinished(installCommentChanges());
  onTestFinished(() => {
    vi.restoreAllMocks();
    setEditorFrame(null);
    pageIdentity.set({ pageId: null, publicId: null });
    showComments(false);
  });
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get');
  const sent: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, init) => {
    sent.push(`${init?.method} ${new URL(String(address), location.href).pathname}`);
    return Response.json({ id: 'c1' });
  });
  const answers: unknown[] = [];
  const frame = document.createElement('iframe') as FrameTarget;
  frame.send = (_channel, ...[answer]) => void answers.push(answer);
  document.body.append(frame);
  setEditorFrame(frame);
  pageIdentity.set({ pageId: 'p/1', publicId: null });
  const say = async (path: string) => {
    // The answer lands at this index, so the poll waits for this call's own and not for an earlier
    // one.
    const next = answers.length;
    takeFrameReport('comment:change', { id: 'a', method: 'POST', path, body: { body: 'Pay it.' } });
    await expect.poll(() => answers[next]).toBeTruthy();
    return answers[next];
  };
  const refused = { id: 'a', ok: false, status: 403, data: null };

  press.mockReturnValue(false);
  expect(await say('')).toEqual(refused);
  press.mockReturnValue(true);
  // The press counts now, so the path alone is refused: its dots don't fit the pattern in send,
  // and fetch isn't reached.
  expect(await say('/../../../items')).toEqual(refused);
  expect([sent, currentNotices().toasts]).toEqual([[], []]);

  showComments(true);
  expect(await say('')).toEqual({ id: 'a', ok: true, status: 200, data: { id: 'c1' } });
  expect(currentNotices().toasts).toEqual([]);
  showComments(false);
  await say('/c1/replies');
  // The slash in p/1 becomes %2F, which keeps the id one segment of the address.
  expect(sent).toEqual(['POST /api/v1/pages/p%2F1/comments', 'POST /api/v1/pages/p%2F1/comments/c1/replies']);
  // The frame has its answer before the notice is made, so the notice must be waited for.
  await expect.poll(() => currentNotices().toasts[0]?.action?.label).toBeTruthy();
  showComments(true);
  expect(currentNotices().toasts).toEqual([]);
});
