// What the sidebar's rows and menus set going in the shell.

import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import type { RowActions } from '../../drive/browser/menu/row-menu.tsx';
import type { CreateDoorHost } from '../../drive/browser/rail/create-doors.ts';
import { readDraft } from '../../drive/files/drafts/page-draft.ts';
import { prefetchFile } from '../../drive/tree/rules/file-prefetch.ts';
import type { TreeHost } from '../../drive/tree/tree-host.ts';
import { motionDoors } from '../../motion/flags.ts';
import { genActive } from '../ai-runs/run-status.ts';
import { openCreatePanel } from '../creating/create-panel.ts';
import type { KitKind } from '../creating/designs/make-from-kit.ts';
import {
  type AiCreateKind,
  createInDrive,
  offeredAiDoors,
  offersAiCreate,
  offersAiEdit,
} from '../creating/drive-create.ts';
import { isRequestRefused, sendRequest } from '../creating/panel/send-request.ts';
import { EDIT_CALL } from '../creating/panel-calls.ts';
import { pendingSyncConflicts } from '../desktop/folder-sync-events.ts';
import { exportExplainer, insertExplainer } from '../explainers/explainer-doors.ts';
import { handleDeleteItem } from '../files/delete-items.ts';
import { moveSoon } from '../files/move-item.ts';
import { guardOfflineMutation } from '../files/offline-guard.ts';
import { onPathMove } from '../files/path-moves.ts';
import { renameTo } from '../files/rename-item.ts';
import { starredPaths, toggleStar } from '../files/stars.ts';
import { readWhenUnread } from '../files/tree/folder-tree.ts';
import { onCollapseSharedFolder, onNavigateShared, onOpenSharedFolder } from '../files/tree/shared-trees.ts';
import { namesIn } from '../files/uploads/names-in.ts';
import type { ItemDoors } from '../files/use-item-doors.ts';
import { genLockFor } from '../files/writing-guard.ts';
import { openFoundPage, showFoundWords } from '../open-page/found-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { openingPath } from '../open-page/open-file-path.ts';
import { writesEnded } from '../open-page/saving/write-page.ts';
import { showDrive } from '../place/landing.ts';
import { place, setPlace } from '../place/place.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import {
  gitHubCommitState,
  gitHubPullState,
  offersGitHubImport,
  onGitHubCommit,
  onGitHubPull,
} from '../sharing/github-doors.ts';
import { onOpenFolder } from './rail-callbacks.ts';
import { showSidebar } from './sidebar-state.ts';

/** Rows that the pointer only crosses, or that scroll by under it, are not fetched. */
const REST_MS = 60;

/**
 * One timer serves all rows, so at most one page is waiting to be fetched.
 */
let resting: ReturnType<typeof setTimeout> | undefined;

/**
 * Gathers what the tree may ask of the shell. An optional door is left out altogether when its
 * feature is off, and that is settled at the time of the call, so a changed flag shows only once
 * the host is built again. The questions at the end, such as isLocked, read their stores each time
 * they are asked.
 */
export function treeHost(slug: string, isOnDrive: boolean, actions: RowActions): TreeHost {
  return {
    onOpenFilePath: openFromTree,
    onMoveItem: moveSoon,
    followMoves: onPathMove,
    namesIn,
    onRenameItem: (path, name, isFolder) => void renameTo(path, name, isFolder),
    onDeleteItem: (path, options) => void handleDeleteItem(path, options),
    onFolderClick: selectFolder,
    onFolderSelect: selectFolder,
    onFolderExpand: (path) => void readWhenUnread(path),
    onShowFolder(path, isAskedFor) {
      // Looking into a folder takes nobody away from their page.
      if (!isOnDrive && !isAskedFor) return;
      // A folder that is merely looked into leaves the drawer open, so the person can go on
      // through the tree.
      if (isAskedFor) showSidebar('drawer', false);
      // With the slug 'ws', 'theirs/Kit' belongs to someone else and goes the way of shared
      // folders. 'ws/Plan' opens its own screen when asked for, and otherwise just shows in the
      // drive. The slash in the test keeps 'ws2/Plan' from passing for a folder of 'ws'.
      if (!path.startsWith(`${slug}/`)) void onNavigateShared(path);
      else void (isAskedFor ? onOpenFolder(path) : showDrive('files', path));
    },
    onPageHover(path) {
      // Each row that is entered cancels the one before it. A pointer that crosses three rows at
      // 20 ms each fetches at most the last, and only if it stays there for the full REST_MS.
      clearTimeout(resting);
      resting = setTimeout(fetchAhead, REST_MS, path);
    },
    onOpenSharedFolder: (path, label) => void onOpenSharedFolder(path, label),
    onCollapseSharedFolder,
    // The drawer would lie over the place that the guide leads to, so it closes first.
    onLaunchGuide(guide) {
      showSidebar('drawer', false);
      void showDrive(guide.place);
    },
    ...(offersAiEdit() && { onAskAi: askAboutFolder }),
    ...(gitHubCommitState.hasScreen() && { onGitHubCommit }),
    ...(gitHubPullState.hasScreen() && { onGitHubPull }),
    ...(motionDoors.get().explainers && {
      onExportExplainer: exportExplainer,
      onInsertExplainer: (path, name) => insertExplainer(path, name),
    }),
    actions: { ...actions, star: ({ path }) => toggleStar(path) },
    isLocked: (path) => genLockFor(path) !== null,
    isStarred: (path) => starredPaths.get().includes(path),
    hasSyncConflicts: (path) => pendingSyncConflicts.has(path),
  };
}

/** The doors of the rail's New menu, for one folder. */
export function createDoors(folder: string, { make, makesSheets }: ItemDoors): CreateDoorHost {
  // Both helpers answer a function, so nothing is created or opened while the menu is being put
  // together.
  const byAi = (kind: AiCreateKind) => () => createInDrive(kind, folder, { source: 'rail' });
  const fromTemplate = (kind: KitKind) => () => openOverlay('kitPicker', { kind, folderPath: folder });
  // A door that isn't offered has no key here: spreading false adds nothing.
  return {
    'doc-blank': () => make('page', folder),
    'deck-blank': () => make('deck', folder),
    ...(makesSheets && { 'sheet-blank': () => make('sheet', folder) }),
    ...(hasScreen('templates') && { templates: () => make('template', folder) }),
    ...(hasScreen('kitPicker') && {
      'doc-template': fromTemplate('doc-template'),
      'deck-template': fromTemplate('deck-template'),
    }),
    ...(motionDoors.get().slidesVideo && {
      'video-slides': () =>
        withRealAccount('video', (placeNow) =>
          // From the top of a workspace it goes beside its first page.
          openOverlay('videoFromFiles', {
            kind: 'create',
            ...(folder.includes('/') && { folderPath: placeNow(folder) }),
          }),
        ),
    }),
    folder: () => make('folder', folder),
    upload: () => make('upload', folder),
    ...(offersGitHubImport(folder) && { github: () => make('github', folder) }),
    ...Object.fromEntries(offeredAiDoors().map((door) => [door, byAi(door)])),
    ...(offersAiCreate() && {
      'doc-cowrite': byAi('doc-cowrite'),
      'deck-cowrite': byAi('deck-cowrite'),
    }),
  };
}

/** Whoever goes by the tree keeps it beside the page. The page that is open stays as it is. */
function openFromTree(path: string, words?: string): void {
  // Closing the drawer and keeping the tree beside pages are separate settings. Both are set
  // before the page opens, so the sidebar already stands right when the window turns from the
  // drive to the page.
  showSidebar('drawer', false);
  showSidebar('page', true);
  // The viewed file counts only while no page is open. If the path is already on show, just the
  // searched words are looked up in it and nothing is loaded again.
  if (path === (openFile.get()?.filePath ?? place.get().viewedFile)) void showFoundWords(path, words);
  else void openFoundPage(path, words);
}

/**
 * An empty path and null both mean that no folder is selected, and are stored as null.
 */
function selectFolder(path: string | null): void {
  setPlace({ selectedFolderPath: path || null });
}

/** In Private Mode the chat takes the request. */
function askAboutFolder(folderPath: string, request: string): boolean {
  // The request travels inside as initialPrompt, which is how the create panel gets it;
  // sendRequest is handed it a second time as its own argument.
  const about = { folderPath, initialPrompt: request, changesFolder: true };
  // False tells the tree that the request was not taken. The offline guard comes first and holds
  // in both modes, while the check for refusal is skipped in Private Mode, where sendRequest is
  // not used.
  if (guardOfflineMutation() || (!inPrivateMode() && isRequestRefused(about))) return false;
  if (inPrivateMode()) openCreatePanel(EDIT_CALL, about);
  else void sendRequest(about, request);
  // Only a request that was taken closes the drawer; after a refusal it stays as it was.
  showSidebar('drawer', false);
  return true;
}

/** The open page, and one with words that are not in its file yet, is read when it is opened. */
async function fetchAhead(path: string): Promise<void> {
  // A save of this page may still be under way, and fetching before its end could bring the older
  // text. The checks below come after the wait because the page may have been opened in the
  // meantime.
  await writesEnded(path);
  // A page that is still loading is known only by openingPath, and one that has loaded by
  // openFile, so both are asked.
  const isOpen = path === openingPath.get() || path === openFile.get()?.filePath;
  if (!isOpen && !readDraft(path) && !genActive(path)) await prefetchFile(path);
}
