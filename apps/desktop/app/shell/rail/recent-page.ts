// A page to show something on, for tips that need one while none is open.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { driveSearchPool } from '../../drive/model/listings.ts';
import { readLastOpened, recentlyOpened } from '../../drive/places/last-opened.ts';
import { folderTree } from '../files/tree/folder-tree.ts';

export interface RecentPageInput {
  /** Empty for every workspace. */
  wsSlug: string;
  /** Newest first. */
  recentPaths: readonly string[];
  pool: readonly { path: string; updatedAt?: number; editable: boolean }[];
}

export function findRecentPage(): string | null {
  const wsSlug = activeWorkspace.get()?.slug ?? '';
  const { folders, workspaceRootFiles: rootFiles } = folderTree.get();
  const pool = driveSearchPool({
    wsSlug,
    folders,
    rootFiles,
    showAll: false,
    sharedRoots: [],
    sharedTrees: new Map(),
  })
    .filter(
      ({ type, externalWorkspace, isWorkspaceHome }) =>
        type === 'file' && !externalWorkspace && !isWorkspaceHome,
    )
    .map(({ path, updatedAt, permissions }) => ({ path, updatedAt, editable: permissions.write !== false }));
  return pickRecentPage({ wsSlug, recentPaths: recentlyOpened(readLastOpened()), pool });
}

/** Of the workspace's pages that the person may edit: the one opened last, else the one changed last. */
export function pickRecentPage({ wsSlug, recentPaths, pool }: RecentPageInput): string | null {
  const pages = pool.filter(
    ({ path, editable }) => editable && isHtmlName(path) && (!wsSlug || path.startsWith(`${wsSlug}/`)),
  );
  const paths = new Set(pages.map(({ path }) => path));
  const byChange = () => pages.toSorted((a, b) => (b.updatedAt ?? 0) - (a.updatedAt ?? 0));
  return recentPaths.find((path) => paths.has(path)) ?? byChange()[0]?.path ?? null;
}
