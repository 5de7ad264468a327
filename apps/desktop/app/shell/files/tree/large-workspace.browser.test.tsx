// A workspace of which the first list shows a part only, as that of one with more than 20,000 files and folders.
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { parentOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { pickablePages } from '../../../create/pages/pickable-pages.ts';
import { destinationItems } from '../../../drive/browser/destination-listing.ts';
import { atOnce } from '../../../drive/model/in-slices.ts';
import { contentsIn } from '../../../drive/model/page-folder.ts';
import { workspaceItems } from '../../../drive/search/found-items.ts';
import { pendingChoice } from '../../../motion/insert/insert-into-page.ts';
import { FILMS } from '../../creating/films.ts';
import { ExplainerScreens } from '../../explainers/explainer-screens.tsx';
import { openQuickOpen, ScreenAids } from '../../place/screen-aids.tsx';
import { folderTree, loadFolderTree, readWhenUnread, refreshTreeForPath } from './folder-tree.ts';
import { loadedSharedTrees } from './loaded-shares.ts';
import { allFolders, lookThroughAll, useLookingThrough } from './look-through.ts';
import { useListOf } from './use-list-of.ts';
import { useWayTo } from './use-way-to.ts';

/**
 * Full paths of files only. A folder exists just as the beginning of such a path, so it is gone
 * once the last file below it is deleted.
 */
let files: Set<string>;
/** So many levels of each folder fit in a list. */
let room: number;
/**
 * Folders asked for through importFolder, in order. Set anew for each test, so the expectations
 * can count requests exactly.
 */
let reads: string[];
/**
 * Folders asked for through fetch, which answers with a single level.
 */
let levels: string[];

/**
 * The names directly in a folder, each once: below ws/Archive the three files leave 2019, 2019 and
 * 2020, which the set makes into two. The slash keeps out a folder whose name merely begins the
 * same.
 */
const inFolder = (folder: string): string[] => {
  const below = [...files].filter((path) => path.startsWith(`${folder}/`));
  return [...new Set(below.map((path) => path.slice(folder.length + 1).split('/')[0]!))];
};
/**
 * At the last level a folder gets no children key at all, rather than an empty list; that is how
 * it counts as unread. With two levels, ws gives Archive with 2019 and 2020, both unread, and
 * Plans with d.html.
 */
const listOf = (folder: string, depth: number): TreeNode[] =>
  inFolder(folder).map((name) => {
    const path = `${folder}/${name}`;
    if (files.has(path)) return { name, path, type: 'file', size: 1 };
    return { name, path, type: 'folder', ...(depth > 1 && { children: listOf(path, depth - 1) }) };
  });

beforeEach(async () => {
  // Three files lie too deep for the first list of ws; only d.html, added below, fits into its two
  // levels.
  files = new Set(['ws/Archive/2019/May/a.html', 'ws/Archive/2019/May/b.html', 'ws/Archive/2020/c.html']);
  files.add('ws/Plans/d.html');
  [room, reads, levels] = [2, [], []];
  vi.stubGlobal('veskarune', {
    async importFolder(path: string) {
      reads.push(path);
      const tree = listOf(path, room);
      // A folder without files doesn't exist here, so it answers as one that is gone.
      return tree.length > 0 ? { success: true, tree } : { success: false, status: 404 };
    },
  });
  vi.stubGlobal('fetch', async (address: string) => {
    const url = new URL(address, location.href);
    const path = url.searchParams.get('path');
    // The request for the page of top-level folders has no path. An empty page without a cursor
    // leaves the folders to come from the tree alone.
    if (!path) return Response.json({ myDrive: [], nextCursor: null });
    levels.push(path);
    return Response.json({ items: listOf(path, 1) });
  });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Mine' } as WorkspaceSummary);
  await loadFolderTree();
  // Forgets the read of ws made by the setup, so that a test sees only what it causes itself.
  reads = [];
});
afterEach(async () => {
  activeWorkspace.set(null);
  await loadFolderTree();
  localStorage.clear();
  vi.unstubAllGlobals();
});

/** What a place of the drive lists. */
function listed(dest: string, folderPath: string | null, paths: string[] = []): string[] {
  const { folders, workspaceRootFiles: rootFiles } = folderTree.get();
  const input = { wsSlug: 'ws', folders, rootFiles, showAll: false, sharedRoots: [], sharedTrees: new Map() };
  // The same paths serve as both lists, so one helper does for either place.
  const lists = { recentPaths: paths, starredPaths: paths };
  return destinationItems({ dest, folderPath, input, ...lists }).map(({ path }) => path);
}

test('a folder that the list had no room for is read when it is shown, also by its address before there is a list', async () => {
  // Back to the state before any list, as when the app opens at the address of a deep folder.
  folderTree.update((tree) => ({ ...tree, folders: [], driveFoldersLoadedWs: null }));
  const shown = await renderHook(() => useListOf('ws/Archive/2019/May'));
  await loadFolderTree();
  expect(shown.result.current).toEqual({ isReading: true });
  await vi.waitFor(() => expect(shown.result.current).toEqual({ isReading: false }));
  // May itself is never asked for: the nearest unread folder is 2019, and its two levels bring May
  // along with both files.
  expect(listed('files', 'ws/Archive/2019/May')).toHaveLength(2);
  // Nothing else was read for it, and nothing is read again.
  expect(reads).toEqual(['ws', 'ws/Archive/2019']);
});

test('a film can be made of pages in folders that nobody has looked into', async () => {
  const shown = await renderHook(() => FILMS.useFolders(true));
  const paths = () => pickablePages(shown.result.current).map(({ path }) => path);
  await vi.waitFor(() => expect(paths().sort()).toEqual([...files].sort()));
});

test('a folder that can’t be read is asked for once, until the person tries again', async () => {
  const { importFolder } = window.veskarune;
  // Resolves to undefined, with neither a tree nor a status, yet still notes the request.
  window.veskarune.importFolder = async (path) => void reads.push(path) as never;
  const shown = await renderHook(() => useListOf('ws/Archive/2019'));
  await vi.waitFor(() => expect(shown.result.current.retry).toBeDefined());
  expect(reads).toEqual(['ws/Archive/2019']);
  // The working answer has to be back before the retry, which asks again at once.
  window.veskarune.importFolder = importFolder;
  await shown.act(() => shown.result.current.retry!());
  await vi.waitFor(() => expect(shown.result.current).toEqual({ isReading: false }));
  expect(listed('files', 'ws/Archive/2019')).toEqual(['ws/Archive/2019/May']);
});

// The list of ws is complete at its top level, so a name missing there needs no request to be
// known as gone.
test('at the address of a top-level folder that is gone, nothing is read', async () => {
  const shown = await renderHook(() => useListOf('ws/Gone'));
  expect(shown.result.current).toEqual({ isReading: false });
  expect(reads).toEqual([]);
});

test('what was read stays when what lies around it is read again, and follows changes', async () => {
  await readWhenUnread('ws/Archive/2019/May');
  // A list of ws ends at 2019 and one of ws/Archive ends at May, both without children. The two
  // files are still there only if what was read earlier is kept.
  await Promise.all([loadFolderTree(), refreshTreeForPath('ws/Archive')]);
  expect(listed('files', 'ws/Archive/2019/May')).toHaveLength(2);
  files.delete('ws/Archive/2019/May/a.html');
  await refreshTreeForPath('ws/Archive/2019/May/a.html');
  expect(listed('files', 'ws/Archive/2019/May')).toEqual(['ws/Archive/2019/May/b.html']);
  // This was the last file below 2019, so May and 2019 vanish with it, the read of 2019 gets a
  // 404, and Archive is left with 2020.
  files.delete('ws/Archive/2019/May/b.html');
  await refreshTreeForPath('ws/Archive/2019');
  expect(listed('files', 'ws/Archive')).toEqual(['ws/Archive/2020']);
});

test('a folder deep in what somebody else shares is read when it is shown, and follows changes', async () => {
  const deep = 'them/Fair/2025/May/Stalls';
  for (const name of ['a.html', 'b.html']) files.add(`${deep}/${name}`);
  const shown = () =>
    contentsIn({ folders: [], sharedTrees: loadedSharedTrees.get() })(deep)?.map(({ name }) => name);
  loadedSharedTrees.set(new Map([['them/Fair', listOf('them/Fair', room)]]));
  // The store outlives the test, and the shared cleanup doesn't empty it.
  onTestFinished(() => loadedSharedTrees.set(new Map()));
  await readWhenUnread(deep);
  expect(shown()).toEqual(['a.html', 'b.html']);
  files.delete(`${deep}/a.html`);
  await refreshTreeForPath(`${deep}/a.html`);
  expect(shown()).toEqual(['b.html']);
  // Two levels from here reach Stalls but not what it holds, so b.html must come from the earlier
  // read.
  await refreshTreeForPath('them/Fair/2025');
  expect(shown()).toEqual(['b.html']);
});

test.each(['recent', 'starred'])('“%s” finds its items, and reads one level of their folders', async (dest) => {
  const paths = ['ws/Archive/2019/May/b.html', 'ws/Plans/d.html', 'other/x.html', 'ws/Archive/2020/gone.html'];
  expect(listed(dest, null, paths)).toEqual(['ws/Plans/d.html']);
  const way = await renderHook(() => useWayTo(paths));
  expect(way.result.current).toBe(true);
  await vi.waitFor(() => expect(way.result.current).toBe(false));
  // The third path belongs to another workspace and the fourth names a file that isn't in its
  // folder, so the first two remain, in the order given.
  expect(listed(dest, null, paths)).toEqual(paths.slice(0, 2));
  expect(levels.sort()).toEqual(['ws/Archive/2019', 'ws/Archive/2019/May', 'ws/Archive/2020']);
  // No whole trees were read, and the three levels have two parents between them: ws/Archive and
  // ws/Archive/2019.
  expect([reads, new Set(levels.map(parentOf)).size]).toEqual([[], 2]);
});

test('what goes through all of the workspace has all folders read, once, those at the top first', async () => {
  const pages = () =>
    [...atOnce(workspaceItems(folderTree.get(), String))].filter(({ type }) => type === 'file');
  expect(pages()).toHaveLength(1);
  const published = await renderHook(() => useLookingThrough(true));
  await vi.waitFor(() => expect(published.result.current).toBe(false));
  expect(pages()).toHaveLength(files.size);
  // One read of ws/Archive fills 2020 and shows May still unread; one of 2019 then fills May.
  // Asking for 2019 and 2020 separately would also take two reads, but not these.
  expect(reads).toEqual(['ws/Archive', 'ws/Archive/2019']);
  await lookThroughAll();
  expect(reads).toHaveLength(2);
});

test('the search for files by their names finds those of all folders', async () => {
  await render(<ScreenAids />);
  openQuickOpen();
  // Keys go to whatever has the focus, so typing has to wait for it.
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  await userEvent.keyboard('b');
  const found = () => document.querySelector('[role="option"]')?.textContent;
  await expect.poll(found).toBe('bArchive / 2019 / May');
});

test('the list of pages to put a picture into has those of all folders, and says before that it is loading', async () => {
  const { importFolder } = window.veskarune;
  const { promise: read, resolve } = Promise.withResolvers<void>();
  // Holds back every read until the promise resolves, which keeps the loading state on screen long
  // enough to be checked.
  window.veskarune.importFolder = (path) => read.then(() => importFolder(path));
  onTestFinished(() => {
    // Resolving twice does no harm; this one releases the reads when the test fails before its own
    // call.
    resolve();
    pendingChoice.set(null);
  });
  await render(<ExplainerScreens />);
  pendingChoice.set({ kind: 'image' });
  const picker = page.getByTestId('page-picker');
  await expect.element(picker.getByRole('combobox')).toHaveFocus();
  await userEvent.keyboard('b');
  await expect.poll(() => picker.element().textContent).toContain('Loading');
  resolve();
  await expect.poll(() => picker.element().textContent).toContain('Archive / 2019 / May');
});

test('whoever chooses a file for the open document, or another one to compare it with, has those of all folders', async () => {
  // An unread folder has no children and counts by its own name. Without further reads that makes
  // three names, 2019, 2020 and d.html, instead of four.
  const names = (nodes: readonly TreeNode[]): string[] =>
    nodes.flatMap(({ name, children }) => (children ? names(children) : [name]));
  expect((await allFolders()).flatMap(({ tree }) => names(tree))).toHaveLength(files.size);
});
