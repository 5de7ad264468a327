/*
 * Pins the wording and the sums of the details panel's facts, with a translator that returns its
 * key so that no dictionary is needed.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { folderRowToImported } from '../model/folder-entry.ts';
import { bytes, roleLabel, workspaceFigures } from './drive-details-facts.ts';

// Units step by 1024, so 1536 reads 1.5 KB, and they end at GB: five times 1024 to the fourth
// stays 5120 GB.
test.each([
  [0, '0 B'],
  [500, '500 B'],
  [1536, '1.5 KB'],
  [10_240, '10 KB'],
  [5 * 1024 ** 4, '5120 GB'],
])('%d bytes read %s', (count, text) => {
  expect(bytes(count)).toBe(text);
});

test.each([
  ['viewer', 'tree.roleCanView'],
  ['EDITOR', 'tree.roleCanEdit'],
  ['ADMIN', 'shareDialog.roleOwner'],
])('%s is worded', (role, key) => {
  expect(roleLabel(role, (text) => text)).toBe(key);
});

test('a workspace is counted without its trash and what only serves pages', () => {
  const file = (path: string, more = {}): TreeNode => ({
    name: path.split('/').at(-1)!,
    path,
    type: 'file',
    size: 10,
    ...more,
  });
  const folder = (slug: string, tree: TreeNode[]) => ({
    ...folderRowToImported({ name: slug, slug }, 'ws'),
    tree,
  });
  const input = {
    wsSlug: 'ws',
    rootFiles: [file('ws/home.html', { publishStatus: 'PUBLISHED' }), file('ws/look.css')],
    folders: [
      folder('Trips', [file('ws/Trips/a.html'), file('ws/Trips/b.pdf')]),
      folder('.trash', [file('ws/.trash/c.html')]),
    ],
    showAll: false,
    sharedRoots: [],
    sharedTrees: new Map(),
  };
  // home.html, a.html and b.pdf make three files of 10 bytes each. look.css is not counted, and
  // .trash adds neither a folder nor its file.
  expect(workspaceFigures(input)).toEqual({ files: 3, folders: 1, published: 1, bytes: 30 });
});
