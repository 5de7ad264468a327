/*
 * Checks how folders that nobody has looked into are found, filled in and shown as rows, on one
 * small tree that the tests share. A folder without a list of children is unknown, while one with
 * an empty list is known to be empty. `withListOf` answers with new lists, so the shared tree
 * stays as it was from test to test.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { itemFromFolder, itemFromNode } from './drive-item.ts';
import { type FolderEntry, folderRowToImported } from './folder-entry.ts';
import { unreadAt, unreadIn, withListOf, withTree } from './unread-folders.ts';

const file = (name: string): TreeNode => ({ name, type: 'file', size: 5 });
const folder = (name: string, children?: TreeNode[]): TreeNode => ({ name, type: 'folder', children });
const top = (name: string, tree?: TreeNode[]): FolderEntry =>
  withTree(folderRowToImported({ name, slug: name }, 'ws'), tree);

const folders = [
  top('Archive', [folder('2019', [folder('May'), file('a')]), folder('2020'), folder('Empty', [])]),
  top('Later'),
];

// The walk stops at the first folder without a list: June can't be looked for before 2020 is read,
// so 2020 is the answer.
test.each([
  ['ws/Archive', null],
  ['ws/Archive/2019', null],
  ['ws/Archive/2019/May', 'ws/Archive/2019/May'],
  ['ws/Archive/2020/June/x.html', 'ws/Archive/2020'],
  ['ws/Archive/Empty', null],
  // Nobody has to look for what isn't there, nor read the whole workspace for it.
  ['ws/Archive/2021/x.html', null],
  ['ws/Gone', null],
  ['ws/Later/x.html', 'ws/Later'],
])('who goes to %s has to look into %s first', (path, expected) => {
  expect(unreadAt({ folders }, path)).toBe(expected);
});

test('what was found in a folder is in its place, and nothing else has changed', () => {
  expect(unreadIn(folders[0]!.tree, 'ws/Archive')).toEqual(['ws/Archive/2019/May', 'ws/Archive/2020']);
  const [archive, later] = withListOf(folders, 'ws/Archive/2019/May', () => [file('b')]);
  expect(archive!.tree[0]).toEqual(folder('2019', [folder('May', [file('b')]), file('a')]));
  expect([archive!.tree[1], later]).toEqual([folders[0]!.tree[1], folders[1]]);
  // An empty list is an answer too: it takes the unread mark away.
  expect(unreadAt({ folders: withListOf(folders, 'ws/Later', () => []) }, 'ws/Later')).toBeNull();
  expect(withListOf(folders, 'ws/Archive/2019', (before) => before!)).toBe(folders);
  // 2020 has no list to search for June, so the change isn't called and the same array comes back.
  expect(withListOf(folders, 'ws/Archive/2020/June', () => [file('b')])).toBe(folders);
});

test('a row tells neither size nor number as long as something in it is unknown', () => {
  const facts = ({ size, childCount }: { size?: number; childCount: number | undefined }) => [size, childCount];
  const rowOf = (node: TreeNode) => facts(itemFromNode(node, 'ws/A', { source: 'mine', showAll: false }));
  expect(rowOf(folder('x'))).toEqual([undefined, undefined]);
  expect(rowOf(folder('x', [file('a'), folder('y')]))).toEqual([undefined, 2]);
  // 5 bytes each from a and b, none from the empty y; z counts as one child, whatever it holds.
  expect(rowOf(folder('x', [file('a'), folder('y', []), folder('z', [file('b')])]))).toEqual([10, 3]);
  expect(facts(itemFromFolder(folders[1]!, 'ws', false))).toEqual([undefined, undefined]);
});
