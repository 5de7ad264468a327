// What was renamed by others while the person wasn't there is found by its old path: a star, a recent page, a link to a folder.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  LAST_OPENED_KEY,
  readLastOpened,
  recentlyOpened,
  repointLastOpened,
  stampLastOpened,
} from '../../drive/places/last-opened.ts';
import { boundFolders, endBrowserSync, setupBrowserSync } from '../../drive/sync/browser-sync.ts';
import { followArrivalLinks } from '../workspaces/arrival-links.ts';
import { followMovesMeanwhile } from './moved-meanwhile.ts';
import { repointStar, starredPaths, toggleStar } from './stars.ts';
import { loadedSharedTrees } from './tree/loaded-shares.ts';

beforeEach(() => {
  // Stands in for the service: whatever begins with ws/Plan has moved, so ws/Plan/old.html is now
  // ws/Year/new.html. Other paths are left out of the answer, which means that they are where they
  // were.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (!address.endsWith('/items/places')) return Response.json({ folders: [] });
    const { paths }: { paths: string[] } = await new Response(body).json();
    const moved = paths.filter((path) => path.startsWith('ws/Plan'));
    return Response.json({
      places: Object.fromEntries(
        moved.map((path) => [path, path.replace('Plan', 'Year').replace('/old', '/new')]),
      ),
    });
  });
});
afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
});

it('stars and recent pages go where their items have gone', async () => {
  // The folder and a page in it both have new names. The page has to be repointed first, while its
  // star still has the path that was asked about.
  for (const path of ['ws/Plan', 'ws/Plan/old.html', 'ws/Menu.html']) toggleStar(path);
  stampLastOpened('ws/Plan/index.html');
  await followMovesMeanwhile();
  expect(starredPaths.get()).toEqual(['ws/Year', 'ws/Year/new.html', 'ws/Menu.html']);
  expect(Object.keys(readLastOpened())).toEqual(['ws/Year/index.html']);
});

it('an item that gets the name of a deleted one is starred once, and as recent as before', () => {
  for (const path of ['ws/List.html', 'ws/New list.html', 'ws/Menu.html']) toggleStar(path);
  // The renamed page was opened last, and the deleted one, whose name it gets, first. If the older
  // time won, ws/List.html would come behind ws/Menu.html.
  const opened = {
    'ws/New list.html': Date.now(),
    'ws/Menu.html': Date.now() - 1000,
    'ws/List.html': Date.now() - 2000,
  };
  localStorage.setItem(LAST_OPENED_KEY, JSON.stringify(opened));
  repointStar('ws/New list.html', 'ws/List.html');
  repointLastOpened('ws/New list.html', 'ws/List.html');
  expect(starredPaths.get()).toEqual(['ws/List.html', 'ws/Menu.html']);
  expect(recentlyOpened(readLastOpened())).toEqual(['ws/List.html', 'ws/Menu.html']);
});

it('a synced folder stays tied to the one on this computer', async () => {
  const folder = await navigator.storage.getDirectory();
  // The browser's private file system provides a real folder handle without a picker.
  await setupBrowserSync('ws/Plan', folder);
  await followMovesMeanwhile();
  expect(await boundFolders()).toEqual(['ws/Year']);
  // The clean-up after each test empties only localStorage, so the tie is undone here, under its
  // new path.
  await endBrowserSync('ws/Year');
});

it('the link to a shared folder opens it under its new name', async () => {
  vi.stubGlobal('veskarune', {
    // Only the new path can be loaded. Opening the old one, as the link has it, would answer 404.
    importFolder: async (path: string) =>
      path === 'ws/Year' ? { success: true, tree: [] } : { success: false, status: 404 },
  });
  await followArrivalLinks({ remix: null, folder: 'ws/Plan' });
  expect([...loadedSharedTrees.get().keys()]).toEqual(['ws/Year']);
});
