import { expect, onTestFinished, test, vi } from 'vitest';
import { session } from '../../../core/session/session.ts';
import { noteFailedRun } from '../../ai-runs/failed-run.ts';
import { serveForTest } from '../../ai-runs/test-service.ts';
import { closeOpenFile } from '../../open-page/close-page.ts';
import { build } from './run-request.ts';

test('a build that is taken up after a reload asks for the same kind of page, with the answers', async () => {
  const service = serveForTest({ 'w/fair/index.html': '<!doctype html><html><body></body></html>' });
  onTestFinished(async () => {
    await closeOpenFile({ discard: true });
    vi.unstubAllGlobals();
  });
  session.set({ user: { id: 'ada' } as never, authChecked: true });
  const aiPrompt = 'A site for the fair\n\nVisitors: Guests\n\nFormat: webpage';
  noteFailedRun({
    folderPath: 'w/fair',
    aiPrompt,
    originalPrompt: 'A site for the fair',
    stopped: true,
    errorKind: 'unknown',
    errorMessage: '',
    attemptCount: 1,
    when: 0,
  });
  // All that the window still knows is the person's own words.
  const end = build({ folderPath: 'w/fair' }, 'A site for the fair', { isAgain: true });
  const { request } = await service.answer('=== FILE: index.html ===\n<h1>Fair</h1>');
  expect(request.messages).toEqual([{ role: 'user', content: aiPrompt }]);
  expect((await end)?.outcome).toBe('done');
});
