// Where the rail and the viewer lead, what the viewer may do, and a workspace that is made from the sidebar.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CHAT_NEW_EVENT } from '../../core/window-events.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { ASSIGNED_COLOURS } from '../../core/workspace/workspace-colour.ts';
import { folderRowToImported } from '../../drive/model/folder-entry.ts';
import { folderTree } from '../files/tree/folder-tree.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { NOWHERE, place } from '../place/place.ts';
import { onCreateWorkspace } from './new-workspace.ts';
import { offeredPlaces } from './offered-places.ts';
import { onGoDest } from './rail-callbacks.ts';
import { pickRecentPage } from './recent-page.ts';
import { onCloseViewer, viewerCanEdit } from './viewer-callbacks.ts';

/**
 * The cast lets the tests name just the fields they lean on; a test that needs a kind or a role
 * adds it.
 */
const WORKSPACE = { id: 'w', slug: 'ws', name: 'Studio' } as WorkspaceSummary;
/**
 * Going somewhere can push an address, so the one the tests began with is kept and put back after
 * each of them.
 */
const start = location.href;

// The stores belong to their modules and outlive a test. Each test therefore starts from one
// workspace, no place, and two folders that differ in whether things may be created in them.
beforeEach(() => {
  activeWorkspace.set(WORKSPACE);
  allWorkspaces.set([WORKSPACE]);
  place.set(NOWHERE);
  // The index.html in its tree makes the folder an item with a page of its own, which the case of
  // ws/Plan/index.html depends on.
  const folder = (name: string, create: boolean) => ({
    ...folderRowToImported({ name, slug: name, permissions: { create } }, 'ws'),
    tree: [{ name: 'index.html', type: 'file' as const }],
  });
  folderTree.update((tree) => ({ ...tree, folders: [folder('Plan', true), folder('Fixed', false)] }));
});
afterEach(() => {
  history.replaceState(null, '', start);
  vi.unstubAllGlobals();
});

// The first call only goes to the chat. The second finds driveDest already at 'chat' and sends the
// event instead, so the count is one after two calls.
test('the chat begins anew when it is asked for a second time', async () => {
  const begun = vi.fn();
  window.addEventListener(CHAT_NEW_EVENT, begun, { once: true });
  await onGoDest('chat');
  expect(begun).not.toHaveBeenCalled();
  await onGoDest('chat');
  expect([begun.mock.calls.length, place.get().driveDest]).toEqual([1, 'chat']);
});

test.each([
  ['EDITOR', true],
  ['VIEWER', false],
] as const)('what others have answered is in the rail of an %s: %s', (role, isThere) => {
  activeWorkspace.set({ ...WORKSPACE, kind: 'STANDARD', role });
  // Analytics is there for both roles, which shows that a viewer loses the answers and not the
  // whole list of the service.
  expect([offeredPlaces().includes('data'), offeredPlaces().includes('analytics')]).toEqual([isThere, true]);
});

// A null folder is the top of the workspace. ws/Plan/index.html stands for the folder Plan, so it
// is listed at the top and not inside Plan. A page of another workspace leads to 'shared', though
// 'files' was asked for.
test.each([
  ['ws/Trips/Japan/Kyoto.html', 'files', 'ws/Trips/Japan'],
  ['ws/Note.html', 'files', null],
  ['ws/Plan/index.html', 'files', null],
  ['theirs/Kit/About.html', 'shared', 'theirs/Kit'],
])('from %s, the files are where the page is listed', async (filePath, driveDest, driveFolderPath) => {
  openFile.set({ filePath } as OpenFile);
  await onGoDest('files');
  expect(place.get()).toMatchObject({ driveDest, driveFolderPath });
});

// The right to edit comes from the folder: media lies in Plan, which allows it, while Fixed does
// not. Nothing is loaded about theirs/Kit, and that counts as no.
test.each([
  ['ws/photo.png', null, true],
  ['ws/Plan/media/photo.png', 'ws/Plan/media', true],
  ['ws/Fixed/photo.png', 'ws/Fixed', false],
  ['theirs/Kit/photo.png', 'theirs/Kit', false],
])('the viewer of %s, come to by its address, closes to %s', async (viewedFile, folder, canEdit) => {
  expect(viewerCanEdit(viewedFile)).toBe(canEdit);
  place.set({ ...NOWHERE, viewedFile });
  await onCloseViewer();
  expect(place.get()).toMatchObject({ viewedFile: null, driveFolderPath: folder });
});

test('a refused workspace changes nothing; one that is made is gone to', async () => {
  // Every request of the test gets this one answer until the next call replaces it.
  const answer = (body: object, status: number) =>
    vi.stubGlobal('fetch', async () => Response.json(body, { status }));
  answer({ message: 'Too many' }, 403);
  expect(await onCreateWorkspace('Club')).toEqual({ error: 'Too many' });
  // A body without a message falls back to the sentence with the status, whereas the 403 above
  // showed the service's own words.
  answer({}, 500);
  expect(await onCreateWorkspace('Club')).toEqual({ error: 'Could not create workspace (HTTP 500).' });
  expect(allWorkspaces.get()).toEqual([WORKSPACE]);
  answer({ id: 'c', name: 'Club', slug: 'club' }, 201);
  expect(await onCreateWorkspace('Club')).toEqual({ ok: true });
  // The answer holds only id, name and slug; the other fields are filled in on this side, with the
  // slug as publicId.
  const made = { publicId: 'club', role: 'OWNER', kind: 'STANDARD', color: ASSIGNED_COLOURS[1] };
  expect(activeWorkspace.get()).toMatchObject(made);
});

test('the recent page is one of the workspace that the person may edit', () => {
  // The last three entries each break one rule: not editable, not a page, not in this workspace.
  // They also have the latest changes, so a missing filter would let one of them win.
  const pool = [
    { path: 'ws/old.HTML', updatedAt: 1, editable: true },
    { path: 'ws/new.html', updatedAt: 2, editable: true },
    { path: 'ws/fixed.html', updatedAt: 3, editable: false },
    { path: 'ws/photo.png', updatedAt: 4, editable: true },
    { path: 'other/a.html', updatedAt: 5, editable: true },
  ];
  const pick = (...recentPaths: string[]) => pickRecentPage({ wsSlug: 'ws', recentPaths, pool });
  // The first two recent paths are passed over, and the third counts although its ending is in
  // capitals.
  expect(pick('other/a.html', 'ws/fixed.html', 'ws/old.HTML')).toBe('ws/old.HTML');
  // No recent path is a page here, so the latest change decides: 2 for new.html against 1 for
  // old.HTML.
  expect(pick('ws/photo.png')).toBe('ws/new.html');
  expect(pickRecentPage({ wsSlug: 'ws', recentPaths: [], pool: [] })).toBeNull();
});
