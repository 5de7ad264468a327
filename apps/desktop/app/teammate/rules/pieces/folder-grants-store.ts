// How many folders and teams there are for which files go by a folder's own switch. Null until somebody has read the folders.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { grantedTeams } from '#shared/teammate/rules/rule-tests.ts';
import { createStore } from '../../../core/store.ts';

const count = createStore<number | null>(null);

export const folderGrantsStore = {
  get: count.get,
  subscribe: count.subscribe,
  /** What is no list counts as an empty one. */
  set: (folders: unknown): void =>
    count.set(
      Array.isArray(folders)
        ? folders.reduce((sum: number, folder: FolderRule) => sum + grantedTeams(folder).length, 0)
        : 0,
    ),
};
