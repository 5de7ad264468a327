/*
 * Checks where folderBeside puts something new, by what lies in the folder, who may see it and the
 * kind of workspace. The page and a picture in its media folder are both asked about and must get
 * the same answer.
 */
import { afterEach, expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { folderBeside } from './folder-beside.ts';
import { folderTree } from './tree/folder-tree.ts';

/**
 * Read once as the module loads, before a test has changed the stores.
 */
const before = { tree: folderTree.get(), workspace: activeWorkspace.get() };
afterEach(() => {
  folderTree.set(before.tree);
  activeWorkspace.set(before.workspace);
});

// The third row differs from the first two in being both PRIVATE and STANDARD. In the fourth,
// map.png means that the page does not have the folder to itself.
test.each([
  ['index.html media', 'OPEN', 'STANDARD', 'w'],
  ['index.html media', 'PRIVATE', 'LOCAL', 'w'],
  ['index.html media', 'PRIVATE', 'STANDARD', 'w/Rivers'],
  ['index.html map.png', 'OPEN', 'STANDARD', 'w/Rivers'],
])(
  'what is put beside the page in a folder with %s, %s in a %s workspace, goes to %s',
  (names, accessScope, kind, place) => {
    const tree = names.split(' ').map((name) => ({
      name,
      path: `w/Rivers/${name}`,
      type: name.includes('.') ? 'file' : 'folder',
    })) as TreeNode[];
    const folder = { path: 'w/Rivers', name: 'Rivers', tree, accessScope } as never;
    activeWorkspace.set({ slug: 'w', kind } as never);
    folderTree.set({ ...before.tree, folders: [folder] });
    for (const path of ['index.html', 'media/a.png']) expect(folderBeside(`w/Rivers/${path}`)).toBe(place);
  },
);
