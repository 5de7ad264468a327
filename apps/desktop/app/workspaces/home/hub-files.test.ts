import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { collectHubFiles, countPagesDeep, creatorHandle, friendlyPageName, recentPages } from './hub-files.ts';

const t = (key: string): string => `<${key}>`;
const file = (path: string, updatedAt?: number): TreeNode => ({
  type: 'file',
  name: path.split('/').at(-1)!,
  path,
  updatedAt,
});
const folder = (name: string, ...children: TreeNode[]): TreeNode => ({ type: 'folder', name, children });

const TREE = [
  file('w/Fair/index.html', 3),
  folder('Plans', file('w/Fair/Plans/a.html', 9), folder('__old', file('w/Fair/Plans/__old/b.html', 99))),
  folder('.posts-media', file('w/Fair/.posts-media/c.html', 99)),
  { type: 'file', name: 'no-path.html' } as TreeNode,
];

test('pages are collected with the folder that holds them; what is the system’s own is left out', () => {
  const files = collectHubFiles(
    [
      { name: 'Fair', tree: TREE },
      { name: '.data', tree: [file('w/.data/x.html')] },
    ],
    [file('w/index.html', 5), file('w/picture.png', 50)],
  );
  expect(files.map(({ node, folderName }) => [node.path, folderName])).toEqual([
    ['w/Fair/index.html', 'Fair'],
    ['w/Fair/Plans/a.html', 'Plans'],
    ['w/index.html', undefined],
    ['w/picture.png', undefined],
  ]);
  expect(countPagesDeep(TREE)).toBe(2);
  expect(recentPages(files, 2).map(({ node }) => node.path)).toEqual(['w/Fair/Plans/a.html', 'w/index.html']);
});

test('a page without a path has the name of its file, or of the folder that it is the main page of', () => {
  const names = [['INDEX.HTM', 'Rome'], ['Index.html'], ['Diary.html', 'Rome']] as const;
  expect(names.map(([name, place]) => friendlyPageName({ name }, t, place))).toEqual([
    ...['Rome', '<tree.publicMainPage>', 'Diary'],
  ]);
  expect(creatorHandle({ owner: { name: ' ', email: 'ada@x.test' } })).toBe('ada');
  expect(creatorHandle({})).toBe('');
});
