// The menus of the folder tree. A row has the menu that it has in the drive's lists, with the tree's own ways to rename
// it, to delete it and to tell of it.

import {
  FilePlus,
  FolderPlus,
  GitCommitHorizontal,
  GitPullRequestArrow,
  Link2,
  RefreshCw,
  Unlink,
  Upload,
} from 'lucide-react';
import { isFolderHome, parentOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import type { MenuAnchor } from '../../core/kit/menus/menu-placement.ts';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { type SyncedFolder, sendWindowEvent, TRIGGER_RELINK_EVENT } from '../../core/window-events.ts';
import type { Translate } from '../../core/words/translate.ts';
import { uploadWord } from '../../core/words/upload-word.ts';
import { type ExplainerMenu, type RowActions, rowMenuRows } from '../browser/menu/row-menu.tsx';
import { type Permission, rowMenuFacts, rowMenuPlan } from '../browser/menu/row-menu-plan.ts';
import { type DriveItem, itemFromNode } from '../model/drive-item.ts';
import { readFolderSync, showSync } from './folder-root.tsx';
import { TREE_SORT_MODES, type TreeSortMode } from './rules/tree-order.ts';
import type { TreeRow } from './rules/tree-rows.ts';
import type { TreeHost } from './tree-host.ts';

const MENU_MARGIN_PX = 16;

/** A menu at the pointer, kept inside the window. */
export function clampMenuPos({ x, y }: { x: number; y: number }): MenuAnchor {
  // The point goes on unchanged. The margin travels with it to whatever opens the menu.
  return { x, y, margin: MENU_MARGIN_PX };
}

export interface RowMenuOptions {
  host: TreeHost;
  /** What the tree does itself. */
  own: RowActions;
  explainer?: ExplainerMenu | null;
  /** The folder's tie to one on the computer leads nowhere. */
  isBroken?: boolean;
  /** The row is one of those that show such a tie. */
  showsTie?: boolean;
}

/**
 * Builds the usual rows from a plan of what the item allows, then puts in what only the tree has:
 * the sync row among them, and the rows for a broken tie and for GitHub above them.
 */
export function treeRowMenu(row: TreeRow, options: RowMenuOptions, t: Translate): DriveMenuItem[] {
  const { host, own, explainer, isBroken, showsTie } = options;
  const item = { ...itemOf(row), starred: host.isStarred?.(row.file?.path ?? row.path) };
  const plan = rowMenuPlan(factsOf(row, host));
  // The tree's own actions come last and win. That holds for undefined ones too: a rename that the
  // tree doesn't allow also removes a rename of the host's.
  const actions = { ...host.actions, ...own };
  const rows = rowMenuRows(plan, item, actions, t, { explainer, isSheet: isPhone() });
  if (showsTie && !isBroken && mayTie(row)) {
    // The sync row goes right before "more". If that is at place 5, sync takes 5 and "more" moves
    // to 6. Without it, sync goes to the end.
    const place = rows.findIndex(({ id }) => id === 'more');
    rows.splice(place === -1 ? rows.length : place, 0, syncRow(row, t));
  }
  // A broken tie gets relink and stop rows in place of the sync row, so the two kinds don't appear
  // together.
  const ties = [...(isBroken ? brokenTieRows(row, t) : []), ...gitHubRows(row, host, t)];
  return ties.length > 0 ? [...ties, { separator: true }, ...rows] : rows;
}

/** A folder's main page has its folder's name. */
export function mayRename(row: TreeRow, host: TreeHost): boolean {
  return Boolean(host.onRenameItem) && !isFolderHome(row.path) && may('rename', row, host);
}

/**
 * Needs both a host that can delete and the permission. The menu and the Delete key both get their
 * trash action through this check.
 */
export function mayDelete(row: TreeRow, host: TreeHost): boolean {
  return Boolean(host.onDeleteItem) && may('delete', row, host);
}

/** The shell asks before it deletes, except about a view of collected data: that question is the tree's. */
export async function deleteRow({ path, entry }: TreeRow, host: TreeHost, t: Translate): Promise<void> {
  // For example, sales/.data/orders.html is such a view. A folder inside .data is not, nor is a
  // file there with another ending.
  const isDataView = entry.type === 'file' && path.includes('/.data/') && entry.name.endsWith('.html');
  if (!isDataView) return host.onDeleteItem?.(path);
  const isConfirmed = await showConfirmOverlay(t('tree.deleteDataViewBody', { name: entry.name }), {
    title: t('tree.deleteDataViewTitle'),
    confirmLabel: t('tree.delete'),
    danger: true,
  });
  // The person has just answered, so skipConfirm keeps the shell from asking a second time.
  if (isConfirmed) host.onDeleteItem?.(path, { skipConfirm: true });
}

/**
 * One radio row for each mode, in the order of TREE_SORT_MODES. The label's key is built from the
 * mode, so a new mode also needs its words under tree.sort.
 */
export function sortRows(
  mode: TreeSortMode,
  select: (mode: TreeSortMode) => void,
  t: Translate,
): DriveMenuItem[] {
  return [
    { header: t('drive.sortBy') },
    ...TREE_SORT_MODES.map((one) => ({
      id: `tree-sort-${one}`,
      label: t(`tree.sort.${one}`),
      radio: true,
      checked: one === mode,
      onSelect: () => select(one),
    })),
  ];
}

/**
 * Each id is both the row's id and the key of the host's action that it runs, so it has to match
 * the name in the host's actions.
 */
const AT_THE_ROOT = [
  ['new-page-in', 'drive.newBlankPage', FilePlus],
  ['new-folder-in', 'tree.newFolder', FolderPlus],
  ['upload-in', 'drive.uploadFiles', Upload],
] as const;

/** What can be made at the top of a workspace. */
export function workspaceRootRows(slug: string, { actions }: TreeHost, t: Translate): DriveMenuItem[] {
  // The actions expect an item, and the top of a workspace has no row to make one from. A folder
  // whose name and path are both the slug stands in for it.
  const root = itemFromNode({ name: slug, path: slug, type: 'folder' }, '', { source: 'mine', showAll: false });
  return AT_THE_ROOT.flatMap(([id, label, Icon]) => {
    // An action that the host lacks leaves its row out. With none of the three, the list is empty.
    const run = actions?.[id];
    return run
      ? [{ id, label: t(uploadWord(label)), icon: <Icon size={17} />, onSelect: () => run(root) }]
      : [];
  });
}

/** As the drive lists it: a folder that is there for one page is that page, under the folder's name. */
function itemOf({ entry, path, file, permissions }: TreeRow): DriveItem {
  // The row's path and permissions come after the entry's fields and replace them.
  const item = itemFromNode({ ...entry, path, permissions }, parentOf(path), {
    source: 'mine',
    showAll: false,
  });
  // A plain folder or a file stays as it is. A folder entry named Plan that has a file becomes the
  // page Plan.html, with the file's path in place of the folder's.
  if (!file || entry.type === 'file') return item;
  return {
    ...item,
    path: file.path,
    name: `${entry.name}.html`,
    type: 'file',
    kind: 'page',
    isFolderHome: true,
  };
}

function factsOf(row: TreeRow, host: TreeHost) {
  // A row that stands for a page is asked about by the page's path, as with its star. A host that
  // can't tell counts as not locked.
  const isLocked = host.isLocked?.(row.file?.path ?? row.path) ?? false;
  return rowMenuFacts(itemOf(row), { inTrash: false, canTransfer: false, isLocked });
}

function may(permission: Permission, row: TreeRow, host: TreeHost): boolean {
  const facts = factsOf(row, host);
  // A home is neither renamed nor deleted, whatever its permissions say.
  return !facts.isHome && facts.can(permission);
}

function mayTie({ entry, file, permissions }: TreeRow): boolean {
  // Only an explicit false forbids it: a folder whose write permission isn't known still counts as
  // one's own.
  const isOwnFolder = entry.type === 'folder' && !file && permissions.write !== false;
  // Tying needs the browser's own folder picker, which not every browser has.
  return isOwnFolder && 'showDirectoryPicker' in window && !isPhone() && !isLocalContext();
}

function syncRow({ path, entry }: TreeRow, t: Translate): DriveMenuItem {
  const folder: SyncedFolder = { cloudPath: path, folderName: entry.name };
  return {
    id: 'sync',
    label: t('tree.sync.start'),
    icon: <RefreshCw size={17} />,
    async onSelect() {
      // The tie is read when the row is chosen, not when the menu is built, so the menu opens
      // without waiting for it. A working tie is shown; a missing or broken one leads to choosing
      // a folder.
      const tie = await readFolderSync(path);
      if (tie && !tie.broken) await showSync({ ...folder, localPath: tie.localPath });
      else sendWindowEvent(TRIGGER_RELINK_EVENT, folder);
    },
  };
}

function brokenTieRows({ path, entry }: TreeRow, t: Translate): DriveMenuItem[] {
  const folder: SyncedFolder = { cloudPath: path, folderName: entry.name };
  return [
    {
      id: 'relink',
      label: t('tree.sync.relink'),
      icon: <Link2 size={17} />,
      onSelect: () => sendWindowEvent(TRIGGER_RELINK_EVENT, folder),
    },
    {
      id: 'end-sync',
      label: t('sync.stop'),
      icon: <Unlink size={17} />,
      // The code for ending a sync is loaded only once someone chooses this.
      onSelect: () => void import('../sync/end-sync.ts').then(({ endSync }) => endSync(folder)),
    },
  ];
}

/**
 * The first of each three is the name of the host's method, used both to see whether the row is
 * offered and to run it.
 */
const WITH_GITHUB = [
  ['onGitHubCommit', 'tree.githubCommit', GitCommitHorizontal],
  ['onGitHubPull', 'tree.githubPull', GitPullRequestArrow],
] as const;

function gitHubRows({ path, entry }: TreeRow, host: TreeHost, t: Translate): DriveMenuItem[] {
  // Rows appear only for an entry with GitHub data, and only for those methods that the host has.
  // Otherwise the list is empty and adds no separator.
  return WITH_GITHUB.filter(([door]) => entry.github && host[door]).map(([door, label, Icon]) => ({
    label: t(label),
    icon: <Icon size={17} />,
    onSelect: () => host[door]?.(path, entry.name),
  }));
}
