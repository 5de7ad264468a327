/*
 * Checks isOnWeb and itemsOnWeb against one small tree: a folder whose subfolder holds a published
 * page beside a draft, and a published page at the root of the workspace.
 */
import { expect, test } from 'vitest';
import type { FolderEntry } from './folder-entry.ts';
import { isOnWeb, itemsOnWeb } from './on-web.ts';

const LIVE = { type: 'file', publishStatus: 'PUBLISHED_UNLISTED' } as const;
const tree = {
  folders: [
    {
      path: 'ben/Class',
      tree: [
        { name: 'Old', type: 'folder', children: [{ name: 'quiz.html', ...LIVE }] },
        { name: 'Old notes.html', type: 'file', publishStatus: 'DRAFT' },
      ],
    } as unknown as FolderEntry,
  ],
  workspaceRootFiles: [{ name: 'index.html', path: 'ben/index.html', ...LIVE }],
};

test.each([
  ['ben/Class', true],
  ['ben/Class/Old', true],
  ['ben/Class/Old/quiz.html', true],
  ['ben/index.html', true],
  ['ben/Class/Old notes.html', false],
  ['ben/Cla', false],
  ['ben/Class/Old notes.html ben/index.html', true],
])('of %s something is on the web: %s', (paths, expected) => {
  // A row can hold several paths in one string. The split falls only at a blank followed by "ben",
  // so the blank in "Old notes.html" stays in its name.
  expect(isOnWeb(tree, paths.split(/ (?=ben)/))).toBe(expected);
});

test('of several items, those are known that are on the web', () => {
  const paths = ['ben/Class/Old', 'ben/Class/Old notes.html', 'ben/index.html'];
  expect([...itemsOnWeb(tree, paths)].sort()).toEqual(['ben/Class/Old', 'ben/index.html']);
});
