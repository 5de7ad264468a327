// The trees of the other workspaces that the person has unfolded beside the active one.
import { useMemo } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore, useStore } from '../../../core/store.ts';
import {
  activeWorkspace,
  allWorkspaces,
  expandedWorkspaceIds,
  type WorkspaceSummary,
} from '../../../core/workspace/active-workspace.ts';
import {
  readFoldersCache,
  type WorkspaceFolders,
  writeFoldersCache,
} from '../../../drive/model/folders-cache.ts';
import type { OtherWorkspaces } from '../../../drive/tree/workspaces-beside.tsx';
import { markTreeError, treeLoadErrors } from './folder-tree.ts';
import { loadWorkspaceTreeData } from './load-tree.ts';

/** By workspace id. */
export const otherWorkspaceTrees = createStore<ReadonlyMap<string, WorkspaceFolders>>(new Map());

/**
 * Names only this module's debug lines; no message to the person comes from here.
 */
const log = createLogger('ws-tree');

/** Loads the trees whenever the person unfolds one or changes workspace, until the function that it answers is called. */
export function installOtherWorkspaceTrees(): () => void {
  // Counts the runs of `follow`. A load is current only while its own number is still the highest,
  // so an answer that comes after a newer change is dropped.
  let round = 0;
  const follow = (): void => {
    const mine = ++round;
    // Every change reads all the unfolded ones again, because the new round has made their earlier
    // loads stale. With A unfolded, unfolding B reads both A and B. The active workspace is left
    // out even if its id is in the set.
    const unfolded = allWorkspaces
      .get()
      .filter(({ id }) => expandedWorkspaceIds.get().has(id) && id !== activeWorkspace.get()?.id);
    for (const workspace of unfolded) void load(workspace, () => mine === round);
  };
  const ends = [allWorkspaces, expandedWorkspaceIds, activeWorkspace].map((store) => store.subscribe(follow));
  // Those that are unfolded already are loaded now, without waiting for a change.
  follow();
  return () => {
    // No load can have this number, so those still under way show nothing when they end.
    round++;
    for (const end of ends) end();
  };
}

/** For the sidebar. From the workspace on this computer the others aren't reached. */
export function useOtherWorkspaces(active: WorkspaceSummary): Omit<OtherWorkspaces, 'onGo'> | undefined {
  const all = useStore(allWorkspaces);
  const workspaces = useMemo(() => all.filter(({ id }) => id !== active.id), [all, active.id]);
  const unfolded = useStore(expandedWorkspaceIds);
  const trees = useStore(otherWorkspaceTrees);
  const unread = useStore(treeLoadErrors);
  // The check stands after the hooks, since React needs them to run in the same order at each
  // render.
  return isLocalContext() ? undefined : { workspaces, unfolded, trees, unread, onUnfold };
}

/**
 * Loads nothing itself: the change of the set makes `follow` run, as long as the trees are
 * installed.
 */
function onUnfold(id: string, isUnfolded: boolean): void {
  expandedWorkspaceIds.update((ids) => {
    const others = [...ids].filter((one) => one !== id);
    return new Set(isUnfolded ? [...others, id] : others);
  });
}

/**
 * Shows what is there soonest: the cached tree, or else the folders that come early, and then the
 * whole tree in place of either.
 */
async function load(workspace: WorkspaceSummary, isCurrent: () => boolean): Promise<void> {
  const { id } = workspace;
  const isShown = (): boolean => otherWorkspaceTrees.get().has(id);
  const cached = readFoldersCache(id);
  // A tree that is shown already may be newer than the cache, so it stays until the reading has
  // ended.
  if (cached && !isShown()) show(id, cached);
  try {
    const showEarly = (folders: WorkspaceFolders['folders']): void => {
      // The files at the top aren't known yet. The whole tree fills them in.
      if (isCurrent() && !isShown()) show(id, { folders, workspaceRootFiles: [] });
    };
    const tree = await loadWorkspaceTreeData(workspace, cached ? undefined : showEarly);
    // Asked again after the wait: a stale answer must change neither the list, the cache nor the
    // error mark.
    if (!isCurrent()) return;
    const { folders, workspaceRootFiles } = tree;
    show(id, { folders, workspaceRootFiles });
    writeFoldersCache(id, { folders, workspaceRootFiles });
    markTreeError(id, false);
  } catch {
    if (log.isEnabled('debug')) log.debug('[ws-tree] lazy load failed', id.slice(0, 8));
    // With a cached tree on screen a failed reading stays silent, and the person keeps that tree.
    if (isCurrent() && !cached) markTreeError(id, true);
  }
}

/**
 * Replaces the whole entry of one workspace in a copy of the map. Folding takes nothing out here,
 * so unfolding again has a tree to show at once.
 */
function show(id: string, tree: WorkspaceFolders): void {
  otherWorkspaceTrees.update((trees) => new Map(trees).set(id, tree));
}
