/*
 * Checks how threads are picked out of a list of comments, and how the switch for commenting
 * behaves when the service agrees or refuses. The service is replaced by a mocked fetch, while the
 * stores are the real ones, so each case sets them first.
 */
import { expect, test, vi } from 'vitest';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { anchorOf, type CommentRecord, openThreadsOf } from './comment-threads.ts';
import { commentingSwitches, onSetCommentToggle } from './commenting-switch.ts';

/**
 * Replies come in both shapes: a1 is nested in its thread, c1 stands beside its own in the list.
 */
const THREADS: CommentRecord[] = [
  {
    id: 'a',
    anchorElementId: 'intro',
    replies: [{ id: 'a1', parentCommentId: 'a', anchorElementId: 'intro' }],
  },
  { id: 'b', anchorElementId: 'table', resolved: true },
  { id: 'c', anchorElementId: 'end' },
  { id: 'c1', anchorElementId: 'end', parentCommentId: 'c' },
];

test('replies and resolved threads are not counted', () => {
  expect(openThreadsOf(THREADS).map(({ id }) => id)).toEqual(['a', 'c']);
});

test.each([
  ['c', 'end'],
  ['a1', 'intro'],
  ['gone', null],
])('the comment %s is about %s', (id, anchor) => {
  expect(anchorOf(THREADS, id)).toBe(anchor);
});

test.each([
  [200, false],
  [403, true],
])('a choice that is answered with %s leaves commenting at %s', async (status, isOn) => {
  openFile.set({ filePath: 'ada/Plan.html' } as OpenFile);
  commentingSwitches.set({ commentsWorkspaceEnabled: true, commentsPublishedEnabled: true });
  // The word 'yes' is no boolean, so the published switch must stay as it was.
  const body = { commentsWorkspaceEnabled: false, commentsPublishedEnabled: 'yes' };
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json(body, { status }));
  const done = onSetCommentToggle('workspace', false);
  // Checked before the wait: the choice shows before the service has answered.
  expect(commentingSwitches.get().commentsWorkspaceEnabled).toBe(false);
  await done;
  expect(commentingSwitches.get()).toEqual({ commentsWorkspaceEnabled: isOn, commentsPublishedEnabled: true });
  expect(currentNotices().toasts).toHaveLength(isOn ? 1 : 0);
  fetched.mockRestore();
});
