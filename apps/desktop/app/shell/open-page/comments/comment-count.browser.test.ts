/*
 * Checks two races around the first reading of a page's comments: against a switch that is pressed
 * meanwhile, and against the frame that asks for the same comments. Both install the count before
 * the page is known, so that the new identity starts the reading.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { pageIdentity } from '../changes/page-identity.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { commentCount, commentsAtStart, installCommentCount } from './comment-count.ts';
import { commentingSwitches, onSetCommentToggle } from './commenting-switch.ts';

afterEach(() => {
  vi.restoreAllMocks();
  openFile.set(null);
  pageIdentity.set({ pageId: null, publicId: null });
});

test('a count that was on its way doesn’t turn comments on again', async () => {
  const count = Promise.withResolvers<Response>();
  // The switch is answered at once, while the count hangs until the test resolves it.
  vi.spyOn(window, 'fetch').mockImplementation(async (_address, init) =>
    init?.method === 'PATCH' ? Response.json({ commentsWorkspaceEnabled: false }) : count.promise,
  );
  openFile.set({ filePath: 'ada/Plan.html' } as OpenFile);
  const end = installCommentCount();
  pageIdentity.set({ pageId: 'p1', publicId: 'p1' });
  await onSetCommentToggle('workspace', false);
  count.resolve(Response.json({ comments: [], commentsWorkspaceEnabled: true }));
  // The id is set after readCount has decided about the switch, so once it is there, the switch
  // can be checked.
  await expect.poll(() => commentCount.get().pageId).toBe('p1');
  expect(commentingSwitches.get().commentsWorkspaceEnabled).toBe(false);
  end();
});

test('the count and the frame of a page that has just opened ask for its comments once', async () => {
  const comments = [{ id: 'c1', anchorElementId: 'intro' }];
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ comments }));
  const end = installCommentCount();
  pageIdentity.set({ pageId: 'p2', publicId: 'p2' });
  expect(await commentsAtStart('p2')).toEqual({ comments, isOpen: true });
  expect([asked.mock.calls.length, commentCount.get().count]).toEqual([1, 1]);
  // Loaded anew, the frame wants to know what has changed.
  await commentsAtStart('p2');
  // The first call took the shared reading and cleared it, so this one has to fetch again.
  expect(asked).toHaveBeenCalledTimes(2);
  end();
});
