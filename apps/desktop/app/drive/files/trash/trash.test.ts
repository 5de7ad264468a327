/*
 * Checks what surrounds a delete: the question asked before it, the search for the item in the
 * trash, the undo with its messages, and the removal from loaded shared trees. The undo test runs
 * the real chain from `createTrashUndo` through `undo-target.ts` to the notices, with `window` and
 * `fetch` stubbed. Toasts and stubbed globals would outlive a test, so both are cleared after each
 * one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { currentNotices, dismissToast, takeOfferedUndo } from '../../../core/kit/notices/notices.ts';
import { deleteManyPrompt, deletePrompt, type OwningFolder, owningFolderOf } from './delete-prompt.ts';
import { pruneSharedTrees } from './shared-trees.ts';
import { createTrashUndo, type RestoredItem } from './trash-undo.ts';
import { newestWrapperTarget, undoTargetFromResponse } from './undo-target.ts';

/**
 * Writes the key and its parameters out, as in `trash.restoredToast name=a`, so that expectations
 * don't depend on real wording.
 */
const t = (key: string, more: Record<string, unknown> = {}) =>
  [key, ...Object.entries(more).map(([name, value]) => `${name}=${value}`)].join(' ');

afterEach(() => {
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.unstubAllGlobals();
});

test('the newest wrapper of the person’s own delete is the one to undo', () => {
  // For user 7 and item `A`, stamp 250 beats 100. The others drop out in turn: another user's
  // prefix, the item `AB`, and a stamp that isn't digits.
  const names = ['u-7-100-A', 'u-7-250-A', 'u-8-900-A', 'u-7-300-AB', 'u-7-x-A'];
  const target = (path: string, user: string | null = '7') => newestWrapperTarget(path, user, names)?.trashKey;
  expect(target('ws/A/x.html')).toBe('ws/.trash/u-7-250-A/x.html');
  expect(target('/ws/A/')).toBe('ws/.trash/u-7-250-A');
  expect([target('ws'), target('ws/A', null), target('ws/C')]).toEqual([undefined, undefined, undefined]);
  // The key lies in the trash of `other` while the item was in `ws`, so the answer is not used.
  expect(undoTargetFromResponse('ws/A', { trashKey: 'other/.trash/u-7-1-A' })).toBeNull();
});

test('an undo brings back what it can and says honestly what came of it', async () => {
  const back: RestoredItem[][] = [];
  // `undo` reads `window.veskarune` for every entry, even when the response already names the
  // trash key, so the stub must be there.
  vi.stubGlobal('window', { veskarune: { importFolder: async () => ({ success: true, tree: [] }) } });
  // The request body decides the answer: `bad` is refused, and `-c` matches only the trash key
  // ending in `u-7-1-c`. An empty answer makes `restoredTo` fall back to the old path.
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) =>
    body.includes('bad')
      ? new Response('', { status: 500 })
      : Response.json(body.includes('-c') ? { restoredTo: 'ws/c (2)' } : {}),
  );
  const { offerUndo, undo } = createTrashUndo(() => ({
    userId: '7',
    t,
    afterRestore: (items) => back.push(items),
  }));
  const entry = (name: string) => ({
    name,
    itemPath: `ws/${name}`,
    response: { trashKey: `ws/.trash/u-7-1-${name}` },
  });
  await undo([entry('a'), entry('bad'), entry('c')]);
  await undo([entry('a')]);
  const a = { itemPath: 'ws/a', restoredTo: 'ws/a' };
  expect(back).toEqual([[a, { itemPath: 'ws/c', restoredTo: 'ws/c (2)' }], [a]]);
  // One entry that can't come back takes the undo from the whole message, so it says deleted
  // instead of moved and has no action.
  offerUndo([entry('a'), { ...entry('b'), undoable: false }]);
  expect(currentNotices().toasts.map(({ message, action }) => [message, action?.label])).toEqual([
    ['fileOps.restoreFailed', undefined],
    ['trash.restoredToast name=a', undefined],
    ['trash.deletedManyToast count=2', undefined],
  ]);
  expect(takeOfferedUndo()).toBe(false);
  offerUndo([entry('a')]);
  expect([takeOfferedUndo(), takeOfferedUndo()]).toEqual([true, false]);
  // The toast's click handler starts `undo` without handing back its promise, so the result has to
  // be polled for.
  await expect.poll(() => back[2]).toEqual([a]);
});

const folder = (more: Partial<OwningFolder>): OwningFolder => ({
  path: 'ws/A',
  sharedBy: { name: 'Ben' },
  hasOtherMembers: false,
  isOwner: false,
  viewerIsWorkspaceMember: false,
  ...more,
});

// The count leaves out the owner: 5 members give 4, and other members without a known number give
// 1. In the fifth row the shared folder is the item itself, trailing slash aside.
test.each([
  [folder({}), 'fileOps.deleteForEveryoneBody name=x owner=Ben'],
  [folder({ viewerIsWorkspaceMember: true }), 'fileOps.trashForEveryoneBody name=x owner=Ben'],
  [folder({ isOwner: true, memberCount: 5 }), 'fileOps.deleteSharedBody_other count=4'],
  [folder({ isOwner: true, hasOtherMembers: true }), 'fileOps.deleteSharedBody_one count=1'],
  [folder({ isOwner: true, memberCount: 2, path: 'ws/A/x/' }), 'fileOps.deleteSharedFolderBody_one count=1'],
  [folder({ isOwner: true }), 'fileOps.trashBody'],
  [null, 'fileOps.trashBody'],
])('the question for an item of %j says %s', (owning, body) => {
  expect(deletePrompt(owning, 'x', 'ws/A/x', t).body).toBe(body);
});

test('several items are asked about as gravely as the gravest of them', () => {
  expect(deleteManyPrompt([null, folder({})], 0, t).confirmLabel).toBe('fileOps.deleteForEveryone');
  expect(deleteManyPrompt([null, null], 1, t).body).toBe(
    'drive.trashManyBody count=2\n\ndrive.trashManySharedWarning count=1',
  );
});

test('the deepest folder around an item owns it', async () => {
  // `ws/A/Bc` begins like `ws/A/B` but isn't around the file, and the empty path must not pass for
  // a folder around everything.
  const known = [{ path: 'ws/A' }, { path: 'ws/A/B/' }, { path: '' }, { path: 'ws/A/Bc' }];
  const lookUp = async (path: string) =>
    path === 'ws/Z' ? { path: 'found' } : Promise.reject(new Error('off'));
  const failed = vi.fn();
  expect(await owningFolderOf('ws/A/B/c.html', known, lookUp)).toBe(known[1]);
  expect(await owningFolderOf('ws/Z', known, lookUp)).toEqual({ path: 'found' });
  expect([await owningFolderOf('ws/Y', known, lookUp, failed), failed.mock.calls.length]).toEqual([null, 1]);
});

test('a deleted item leaves the shared trees; all else stays the same object', () => {
  const tree: TreeNode[] = [
    { name: 'B', type: 'folder', children: [{ name: 'c.html', type: 'file' }] },
    { name: 'D', type: 'folder', children: [] },
  ];
  const trees = new Map([
    ['ws/A', tree],
    ['ws/E', []],
  ]);
  // The nodes carry no `path`, so `prune` builds it from the root and the names: `ws/A`, `ws/A/B`,
  // `ws/A/B/c.html`.
  const after = pruneSharedTrees(trees, 'ws/A/B/c.html/');
  expect(after.get('ws/A')![0]!.children).toEqual([]);
  expect([after.get('ws/A')![1] === tree[1], after.get('ws/E') === trees.get('ws/E')]).toEqual([true, true]);
  expect(pruneSharedTrees(trees, 'ws/A/B/x.html')).toBe(trees);
  expect([...pruneSharedTrees(trees, 'ws/A').keys()]).toEqual(['ws/E']);
});
