import { afterEach, expect, test, vi } from 'vitest';
import { pageIdentity } from '../changes/page-identity.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { commentCount, installCommentCount } from './comment-count.ts';
import { commentingSwitches, onSetCommentToggle } from './commenting-switch.ts';

afterEach(() => {
  vi.restoreAllMocks();
  openFile.set(null);
  pageIdentity.set({ pageId: null, publicId: null });
});

test('a count that was on its way doesn’t turn comments on again', async () => {
  const count = Promise.withResolvers<Response>();
  vi.spyOn(window, 'fetch').mockImplementation(async (_address, init) =>
    init?.method === 'PATCH' ? Response.json({ commentsWorkspaceEnabled: false }) : count.promise,
  );
  openFile.set({ filePath: 'ada/Plan.html' } as OpenFile);
  const end = installCommentCount();
  pageIdentity.set({ pageId: 'p1', publicId: 'p1' });
  await onSetCommentToggle('workspace', false);
  count.resolve(Response.json({ comments: [], commentsWorkspaceEnabled: true }));
  await expect.poll(() => commentCount.get().pageId).toBe('p1');
  expect(commentingSwitches.get().commentsWorkspaceEnabled).toBe(false);
  end();
});
