// The folders and pages of the active workspace, as every list, picker and file operation reads them. What was seen
// last shows at once; the workspace's answer takes its place.
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { nextTask } from '#shared/values/next-task.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { laterTries } from '../../../core/service/later-tries.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { createStore } from '../../../core/store.ts';
import { prepareAges } from '../../../core/words/dates.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import type { FolderEntry } from '../../../drive/model/folder-entry.ts';
import {
  holdsAtMost,
  readFoldersCache,
  type WorkspaceFolders,
  writeFoldersCache,
} from '../../../drive/model/folders-cache.ts';
import { unreadAt, unreadIn, withListOf, withTree } from '../../../drive/model/unread-folders.ts';
import { newsBelow, subtreeBytes } from '../../../drive/model/visible-files.ts';
import { keptNodes } from './kept-nodes.ts';
import { loadWorkspaceTreeData } from './load-tree.ts';
import { isUnreadIn, readShareAgain, sharesAround } from './loaded-shares.ts';

export interface FolderTree extends WorkspaceFolders {
  /** Whose tree it is. */
  workspaceId: string | null;
  driveTreeFetching: boolean;
  /** The workspace whose load has ended last. */
  driveFoldersLoadedWs: string | null;
  /** Where the next page of top-level folders begins; null when all are there. */
  nextCursor: string | null;
  /** What lies in the folders of the pages to come. */
  unlisted: readonly TreeNode[];
  /** Folders of a very large workspace, at any depth, for which its list has no room. Each is read by itself. */
  unread: ReadonlySet<string>;
}

const EMPTY: FolderTree = {
  workspaceId: null,
  folders: [],
  workspaceRootFiles: [],
  driveTreeFetching: false,
  driveFoldersLoadedWs: null,
  nextCursor: null,
  unlisted: [],
  unread: new Set(),
};

export const folderTree = createStore<FolderTree>(EMPTY);

/** The workspaces whose tree could not be read, and of which nothing could be shown. */
export const treeLoadErrors = createStore<ReadonlySet<string>>(new Set());

/** Counts the times that the active workspace could not be read: it may be gone. */
export const failedReads = createStore(0);

const log = createLogger('folder-tree');
/**
 * Grows with each change that is shown before it was read. An answer that was asked for earlier may not know of it: that is asked for
 * again.
 */
let changes = 0;

let lastLoadAt = 0;
/** Each reading has a number. One that began earlier than another may end later, and knows less. */
let readings = 0;
let lastWholeReading = 0;
/** The last reading of each folder by itself. */
const foldersRead = new Map<string, { at: number; number: number }>();

/** Leaving a page for the drive reads nothing again that was read in this time. */
const FRESH_MS = 60_000;
const LARGE = 5000;

/** Follows the active workspace until the function that it answers is called. */
export function installFolderTree(): () => void {
  const isLoaded = folderTree.get().workspaceId === activeWorkspace.get()?.id;
  if (!isLoaded || Date.now() - lastLoadAt > FRESH_MS) void loadFolderTree();
  return activeWorkspace.subscribe(() => void loadFolderTree());
}

/** Something in the workspace has changed: all of it is read again. */
export function refreshWorkspaceTree(): void {
  void loadFolderTree();
}

/** Reads the active workspace's tree. Never fails; what is on screen stays until the new one is there. */
export async function loadFolderTree(): Promise<void> {
  const workspace = activeWorkspace.get();
  if (!workspace) return folderTree.set(EMPTY);
  const { id } = workspace;
  if (folderTree.get().workspaceId !== id) {
    foldersRead.clear();
    folderTree.set({ ...EMPTY, ...readFoldersCache(id), workspaceId: id });
  }
  folderTree.update((tree) => ({ ...tree, driveTreeFetching: true }));
  return readNow(workspace);
}

function readNow(workspace: WorkspaceSummary): Promise<void> {
  lastLoadAt = Date.now();
  return readAnew(workspace.id, () => readWorkspace(workspace));
}

/** What stands there meanwhile stays: the words for the failure, with their button, or what was seen last. */
const noteReading = laterTries(() => {
  const workspace = activeWorkspace.get();
  if (workspace && workspace.id === folderTree.get().workspaceId) void readNow(workspace);
});

/** Something at or below a path has changed: the folder whose list has it is read again, or the shared one. Never fails. */
export async function refreshTreeForPath(path: string): Promise<void> {
  const folder = listedWith(path);
  await Promise.all([
    folder ? readAlone(folder) : loadFolderTree(),
    ...sharesAround(path).map((share) => readAnew(`shared ${share}`, () => readShareAgain(share, path))),
  ]);
}

const lookedInto = new Map<string, Promise<void>>();

/**
 * In a very large workspace, a folder is looked into when the person goes there. Before the workspace's own list is there, nobody knows
 * what that lacks.
 */
export async function readWhenUnread(path: string): Promise<void> {
  for (const share of sharesAround(path)) if (isUnreadIn(share, path)) await readShareAgain(share, path);
  const tree = folderTree.get();
  const isListed = tree.workspaceId === tree.driveFoldersLoadedWs && listedWith(path) !== undefined;
  if (!isListed || tree.unread.size === 0 || Date.now() - lastReadAt(path) < FRESH_MS) return;
  const folder = unreadAt(tree, path) ?? path;
  const read = () => readAlone(folder).finally(() => lookedInto.delete(folder));
  const looking = lookedInto.get(folder) ?? read();
  lookedInto.set(folder, looking);
  await looking;
  // There may have been no room for it there either.
  const next = unreadAt(folderTree.get(), path);
  if (next !== null && next !== folder) await readWhenUnread(path);
}

/** Reads what a folder holds, as far as one list has room for it. */
export function readAlone(folder: string): Promise<void> {
  return readAnew(folder, () => readFolder(folder));
}

/** By itself, or with a folder around it whose list has room for it. */
function lastReadAt(path: string): number {
  const { unread } = folderTree.get();
  let last = 0;
  for (let around = path; around; around = parentOf(around)) {
    last = Math.max(last, foldersRead.get(around)?.at ?? 0);
    if (unread.has(around)) return last;
  }
  return Math.max(last, lastLoadAt);
}

/** The folder that is read by itself for the sake of a path. */
function listedWith(path: string): string | undefined {
  const tree = folderTree.get();
  const unread = unreadAt(tree, path);
  if (unread) return unread;
  let around = path;
  while (around && !tree.unread.has(around)) around = parentOf(around);
  return around || tree.folders.find((folder) => isInside(path, folder.path))?.path;
}

/** Coming back to the window: another program may have changed the folder meanwhile. */
export function refreshOnReturn(shownFolder: string | null): void {
  if (Date.now() - lastLoadAt < 1000) return;
  // Reading all of a large workspace would be felt.
  const isLarge = !holdsAtMost(LARGE, folderTree.get());
  void (isLarge && shownFolder ? refreshTreeForPath(shownFolder) : loadFolderTree());
}

/** Shows a change that the workspace has already made, ahead of the reading that confirms it. */
export function changeTree(change: (tree: WorkspaceFolders) => Partial<WorkspaceFolders>): void {
  changes++;
  folderTree.update((tree) => ({ ...tree, ...change(tree) }));
}

export function markTreeError(workspaceId: string, hasFailed: boolean): void {
  treeLoadErrors.update((failed) => {
    if (failed.has(workspaceId) === hasFailed) return failed;
    const others = [...failed].filter((id) => id !== workspaceId);
    return new Set(hasFailed ? [...others, workspaceId] : others);
  });
}

const treeRefreshInFlight = new Map<string, { running: Promise<void>; next: Promise<void> | null }>();

/** Each caller gets a reading that began after its call; all who call meanwhile share it. */
function readAnew(what: string, read: () => Promise<void>): Promise<void> {
  const slot = treeRefreshInFlight.get(what) ?? { running: Promise.resolve(), next: null };
  treeRefreshInFlight.set(what, slot);
  slot.next ??= slot.running
    .catch(() => {})
    .then(() => {
      slot.next = null;
      slot.running = read();
      return slot.running;
    });
  return slot.next;
}

async function readWorkspace(workspace: WorkspaceSummary): Promise<void> {
  const { id } = workspace;
  const number = ++readings;
  const seen = changes;
  const isCurrent = (): boolean => folderTree.get().workspaceId === id;
  const hasSomething = isCurrent() && hasAnything(folderTree.get());
  const showEarly = (folders: FolderEntry[]): void => {
    if (isCurrent()) folderTree.update((tree) => ({ ...tree, folders }));
  };
  try {
    const isFirst = !hasSomething && !treeLoadErrors.get().has(id);
    const reading = loadWorkspaceTreeData(workspace, isFirst ? showEarly : undefined);
    // Nothing else is done until the answer comes, and the rows will need it.
    if (!hasSomething) setTimeout(prepareAges, 0, detectLocale());
    const tree = await reading;
    if (!isCurrent()) return;
    if (seen !== changes) return await readWorkspace(workspace);
    const shown = folderTree.get();
    const known = new Map(shown.folders.map((folder) => [folder.path, folder]));
    const isOlder = (path: string) => (foldersRead.get(path)?.number ?? 0) > number;
    const now = tree.folders.map((folder) => {
      const before = known.get(folder.path);
      const isKept = before && !before.isUnread && (folder.isUnread || isOlder(folder.path));
      return isKept ? withTree(folder, before.tree) : folder;
    });
    lastWholeReading = number;
    const folders = keptNodes(shown.folders, now);
    const workspaceRootFiles = keptNodes(shown.workspaceRootFiles, tree.workspaceRootFiles);
    folderTree.set({ ...shown, ...tree, folders, workspaceRootFiles });
    writeFoldersCache(id, { folders, workspaceRootFiles });
    markTreeError(id, false);
    noteReading(false);
  } catch (error) {
    log.warn('[folder-tree] could not be read', String(error).slice(0, 120));
    lastLoadAt = 0;
    if (!isCurrent()) return;
    // Each refusal would ask the person to sign in once more. When they have, all is read again.
    noteReading(statusOf(error) !== 401);
    failedReads.update((count) => count + 1);
    if (hasSomething) return;
    folderTree.update((tree) => ({ ...tree, folders: [], workspaceRootFiles: [] }));
    markTreeError(id, true);
  } finally {
    if (isCurrent()) {
      folderTree.update((tree) => ({ ...tree, driveTreeFetching: false, driveFoldersLoadedWs: id }));
    }
  }
}

async function readFolder(path: string): Promise<void> {
  const known = changes;
  const number = ++readings;
  const answer = await window.veskarune.importFolder(path).catch(() => null);
  // A very large folder takes long enough to be taken in, and so does what its row sums up: drawing it comes after the next frame.
  await nextTask();
  if (answer?.tree && unreadAt(folderTree.get(), path) !== null) {
    subtreeBytes(answer.tree);
    newsBelow(answer.tree);
    await nextTask();
  }
  if (known !== changes) return readFolder(path);
  const list = answer?.success && answer.tree;
  if (list && lastWholeReading > number && !folderTree.get().unread.has(path)) return;
  if (list) {
    foldersRead.set(path, { at: Date.now(), number });
    return keepListOf(path, list);
  }
  if (log.isEnabled('debug')) log.debug('refreshTreeForPath: importFolder failed', answer?.status);
  // The folder itself has gone, or has another name.
  if (answer?.status === 404) await refreshTreeForPath(parentOf(path));
}

/** What somebody has found in a folder. */
export function keepListOf(path: string, list: TreeNode[]): void {
  folderTree.update((shown) => {
    const folders = withListOf(shown.folders, path, (before) =>
      before ? (keptNodes(before, list) as TreeNode[]) : list,
    );
    const others = [...shown.unread].filter((one) => one === path || !isInside(one, path));
    const unread = new Set([...others, ...unreadIn(list, path)]);
    const isSame = folders === shown.folders && unread.symmetricDifference(shown.unread).size === 0;
    return isSame ? shown : { ...shown, folders, unread };
  });
}

function hasAnything({ folders, workspaceRootFiles }: WorkspaceFolders): boolean {
  return folders.length + workspaceRootFiles.length > 0;
}
