/*
 * Checks when a shared folder counts as closed to the person, and which words tell that one can't
 * be opened. The list of shares comes from a replaced `fetch`, the folder itself from a replaced
 * bridge. Shares, loaded trees and toasts outlive a test, so each one clears what it has touched.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { currentNotices, dismissToast } from '../../../core/kit/notices/notices.ts';
import { accessibleShares, forgetAccessibleFolders } from '../../../drive/model/accessible-folders.ts';
import { loadedSharedTrees } from './loaded-shares.ts';
import { isUnshared, onOpenSharedFolder } from './shared-trees.ts';

test('a shared folder is closed once the list is read without it, unless a link has led the person there', async () => {
  const listed = { defaultLocalPath: 'them/Fair', accessSource: 'folder_member' };
  vi.stubGlobal('fetch', async () => Response.json({ folders: [listed] }));
  onTestFinished(() => {
    forgetAccessibleFolders();
    loadedSharedTrees.set(new Map());
    vi.unstubAllGlobals();
  });
  forgetAccessibleFolders();
  // Before the list has been read, no folder counts as closed.
  expect(isUnshared('them/Plans')).toBe(false);
  await accessibleShares().refresh({ force: true });
  // `them/Fair/Stalls` is open because it lies in the listed `them/Fair`; nothing listed holds
  // `them/Plans`.
  expect(['them/Fair/Stalls', 'them/Plans'].map(isUnshared)).toEqual([false, true]);
  // An empty tree is enough, for only the paths of the loaded trees count.
  loadedSharedTrees.set(new Map([['them/Plans', []]]));
  expect(isUnshared('them/Plans')).toBe(false);
});

test.each([
  [403, 'isn’t shared with you any more'],
  [500, 'couldn’t be opened'],
  [0, 'couldn’t be opened'],
])('of a shared folder that is refused with %i, the person reads that it %s', async (status, words) => {
  // `onOpenSharedFolder` reads the list of shares again after a refusal, so this needs an answer
  // too.
  vi.stubGlobal('fetch', async () => Response.json({ folders: [] }));
  vi.stubGlobal('veskarune', { importFolder: async () => ({ success: false, status }) });
  onTestFinished(() => {
    for (const { id } of currentNotices().toasts) dismissToast(id);
    forgetAccessibleFolders();
    vi.unstubAllGlobals();
  });
  await onOpenSharedFolder('them/Fair', 'Fair');
  // Compares the whole list: one refusal gives exactly one toast.
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual([expect.stringContaining(words)]);
});
