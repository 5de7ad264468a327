// What is done to gigabytes on a slow disk is answered after the last byte. Whoever hears before that it has failed does it again.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { handleCopyItem } from './copy-item.ts';
import { handleCreateSnapshot } from './take-snapshot.ts';
import { handleTransferItems } from './transfer-items.ts';

const HALF_AN_HOUR = 1_800_000;

beforeEach(() => {
  // The clock only moves when a test advances it, so the half hour takes no real time.
  vi.useFakeTimers();
  vi.stubGlobal('veskarune', { importFolder: async () => ({ success: true, tree: [] }) });
  // Rejects as soon as the caller's signal aborts, as the real fetch does. The answer that comes
  // due later changes nothing then, because a promise settles once.
  vi.stubGlobal('fetch', (_address: string, { signal }: RequestInit = {}) => {
    const { promise, resolve, reject } = Promise.withResolvers<Response>();
    signal?.addEventListener('abort', () => reject(signal.reason));
    setTimeout(() => resolve(Response.json({ destPath: 'ws/B/Films' })), HALF_AN_HOUR);
    return promise;
  });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  activeWorkspace.set(null);
  // Notices outlast a test. One that stayed would be counted in the next case, which expects
  // exactly one.
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

test.each<[what: string, act: () => Promise<unknown>]>([
  ['copied', () => handleCopyItem('ws/A', 'ws/B', 'Films', true)],
  ['copied to another workspace', () => handleTransferItems('ws/A', 'A', 'copy', 'other')],
  ['moved there', () => handleTransferItems('ws/A', 'A', 'move', 'other')],
  ['kept as a version', () => handleCreateSnapshot('Before the fair', 'ws/A')],
])('a folder that is %s for half an hour is told as done', async (_, act) => {
  const done = act();
  // The second on top leaves time for what the operation still does after the answer has come.
  await vi.advanceTimersByTimeAsync(HALF_AN_HOUR + 1000);
  await done;
  // The whole list is compared, so an error that was shown before the success fails the case, too.
  expect(currentNotices().toasts.map(({ kind }) => kind)).toEqual(['success']);
});
