/*
 * Checks how loading the active workspace's tree goes on after a failure: a server error is tried
 * again by timer until an answer comes, a refused sign-in is not. Both the app's bridge and
 * `fetch` are replaced, and faked timers let minutes pass at once. The stores aren't reset between
 * the tests, so each one uses a workspace id of its own.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { folderTree, loadFolderTree, treeLoadErrors } from './folder-tree.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a workspace that can’t be read at the start comes by itself once the service answers again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const tree = [{ name: 'Letters', type: 'folder', children: [] }];
  const importFolder = vi.fn(async () => ({
    success: false,
    error: 'Internal error',
    tree: undefined as unknown,
  }));
  vi.stubGlobal('veskarune', { importFolder });
  vi.stubGlobal('fetch', async () => new Response('', { status: 500 }));
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Workspace' } as never);
  const hasFailed = () => treeLoadErrors.get().has('w');
  await loadFolderTree();
  expect(hasFailed()).toBe(true);

  await vi.advanceTimersByTimeAsync(20_000);
  // More than the first call: within twenty seconds at least one repeat has come, and the error
  // mark stays while the repeats fail too.
  expect(importFolder.mock.calls.length).toBeGreaterThan(1);
  expect(hasFailed()).toBe(true);
  importFolder.mockResolvedValue({ success: true, error: '', tree });
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.poll(hasFailed).toBe(false);
  expect(folderTree.get().folders.map(({ name }) => name)).toEqual(['Letters']);

  // Once the tree is there, ten more minutes must bring no further call.
  const asked = importFolder.mock.calls.length;
  await vi.advanceTimersByTimeAsync(600_000);
  expect(importFolder.mock.calls.length).toBe(asked);
});

test('who has to sign in again isn’t asked for it again and again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const importFolder = vi.fn(async () => ({ success: false, status: 401 }));
  vi.stubGlobal('veskarune', { importFolder });
  vi.stubGlobal('fetch', async () => new Response('', { status: 401 }));
  activeWorkspace.set({ id: 'v', slug: 'vs', name: 'Workspace' } as never);
  await loadFolderTree();
  await vi.advanceTimersByTimeAsync(600_000);
  // The same ten minutes with a 401 leave it at the one call that `loadFolderTree` made itself.
  expect(importFolder).toHaveBeenCalledOnce();
});
