import { expect, onTestFinished, test, vi } from 'vitest';
import { accessibleShares, forgetAccessibleFolders } from '../../../drive/model/accessible-folders.ts';
import { loadedSharedTrees } from './loaded-shares.ts';
import { isUnshared } from './shared-trees.ts';

test('a shared folder is closed once the list is read without it, unless a link has led the person there', async () => {
  const listed = { defaultLocalPath: 'them/Fair', accessSource: 'folder_member' };
  vi.stubGlobal('fetch', async () => Response.json({ folders: [listed] }));
  onTestFinished(() => {
    forgetAccessibleFolders();
    loadedSharedTrees.set(new Map());
    vi.unstubAllGlobals();
  });
  forgetAccessibleFolders();
  expect(isUnshared('them/Plans')).toBe(false);
  await accessibleShares().refresh({ force: true });
  expect(['them/Fair/Stalls', 'them/Plans'].map(isUnshared)).toEqual([false, true]);
  loadedSharedTrees.set(new Map([['them/Plans', []]]));
  expect(isUnshared('them/Plans')).toBe(false);
});
