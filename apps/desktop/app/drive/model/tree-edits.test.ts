/*
 * Compares trees changed by insertNodeInTree and removeNodeFromTree with trees built afresh by
 * treeOf from the same paths. A long run of insertions and removals checks content and order; a
 * second test checks that untouched branches keep their identity.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { insertNodeInTree, removeNodeFromTree } from './tree-edits.ts';

/** "A/b.html" and the like, as a tree with every folder in between. */
function treeOf(paths: string[], level = 'ws'): TreeNode[] {
  const names = [...new Set(paths.map((path) => path.split('/')[0]!))];
  const nodes = names.map((name): TreeNode => {
    const below = paths
      .filter((path) => path.startsWith(`${name}/`))
      .map((path) => path.slice(name.length + 1));
    const path = `${level}/${name}`;
    if (name.includes('.')) return { name, path, type: 'file' };
    // "A/" leaves an empty string below A; filtering it out gives an empty folder instead of a
    // nameless child.
    return { name, path, type: 'folder', children: treeOf(below.filter(Boolean), path) };
  });
  // Folders come first, then names in order. An inserted node has to land in that place, since
  // toEqual compares the order too.
  return nodes.sort(
    (a, b) => Number(b.type === 'folder') - Number(a.type === 'folder') || (a.name < b.name ? -1 : 1),
  );
}

const FOLDERS = ['A/', 'A/B/', 'A/B/C/', 'D/'];

test('inserting and removing gives the tree that would have been loaded', () => {
  const files: string[] = [];
  let tree: readonly TreeNode[] = treeOf(FOLDERS);
  for (let step = 0; step < 60; step++) {
    // Folder and name repeat together every ten steps, so steps 0 to 9 insert ten files, 10 to 19
    // remove them, and so on.
    const folder = ['', ...FOLDERS][(step * 7) % 5]!;
    const name = `${'qwertyuiop'[(step * 3) % 10]}.html`;
    const at = files.indexOf(folder + name);
    const path = `ws/${folder}${name}`;
    if (at === -1) {
      files.push(folder + name);
      tree = insertNodeInTree(tree, `ws/${folder}`, 'ws', { name, path, type: 'file' });
    } else {
      files.splice(at, 1);
      tree = removeNodeFromTree(tree, `${path}/`);
    }
    expect(tree, `after step ${step}`).toEqual(treeOf([...FOLDERS, ...files]));
  }
});

test('what a change does not touch stays the same, and so does a folder that was never loaded', () => {
  // E has no children key, which stands for a folder not yet loaded. Inserting there must not make
  // it look loaded with a single file.
  const tree: TreeNode[] = [...treeOf(['A/a.html', 'D/d.html']), { name: 'E', path: 'ws/E', type: 'folder' }];
  const file = (path: string): TreeNode => ({ name: 'new.html', path, type: 'file' });
  const after = insertNodeInTree(tree, 'ws/A', 'ws', file('ws/A/new.html'));
  expect([after[0] === tree[0], after[1] === tree[1]]).toEqual([false, true]);
  expect(insertNodeInTree(tree, 'ws/E', 'ws', file('ws/E/new.html'))).toEqual(tree);
  const level = tree[0]!.children!;
  // The file is already in this level, so the very same array has to come back.
  expect(insertNodeInTree(level, 'ws/A', 'ws/A/', file('ws/A/a.html'))).toBe(level);
});
