// When an item gets another place, everything that knows it by its path follows: the open page, what was typed and not
// saved yet, the stars, the recent pages, a tie to a folder on this computer, and the place on screen.
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { moveTargets } from '../../chat/client/targets.ts';
import { moveDraftTargets } from '../../chat/store/drafts.ts';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { itemAddress, wsDrivePath, wsFolderHubPath } from '../../core/address/workspace-address.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { clearDraft, type DraftEntry, moveDraft } from '../../drive/files/drafts/page-draft.ts';
import type { RestoredItem } from '../../drive/files/trash/trash-undo.ts';
import { repointLastOpened } from '../../drive/places/last-opened.ts';
import { endTies, moveTies, tieAgain } from '../../drive/sync/move-ties.ts';
import { giveUpTexts, moveTexts } from '../../drive/viewer/text/open-texts.ts';
import { followRename } from '../open-page/changes/follow-rename.ts';
import { followChangedFile } from '../open-page/changes/reload-page.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { giveUpPage, type LivePage, livePage, pagesIn } from '../open-page/live-page.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { afterLastWords } from '../open-page/saving/last-words.ts';
import { holdSaving } from '../open-page/saving/while-moving.ts';
import { showDrive } from '../place/landing.ts';
import { place, setPlace } from '../place/place.ts';
import { displayNameOf } from './item-name.ts';
import { draftsIn, moveDrafts } from './move-drafts.ts';
import { pauseForMove, tellOfPathGone, tellOfPathMove } from './path-moves.ts';
import { repointStar } from './stars.ts';
import { showMoved, showRemoved } from './tree/show-change.ts';

/** Runs a move or a rename. `move` answers the new path, or null when the item stays where it is. */
export async function relocating(path: string, move: () => Promise<string | null>): Promise<string | null> {
  const goOnSaving = await holdSaving(() => pagesIn(path), { of: path });
  const endPause = pauseForMove();
  try {
    const newPath = await move();
    if (!newPath || newPath === path) return newPath;
    followPath(path, newPath);
    showMoved(path, newPath);
    return newPath;
  } finally {
    endPause();
    goOnSaving(true);
  }
}

/** Runs a delete. `remove` answers whether the item has gone. */
export async function removing(path: string, remove: () => Promise<boolean>): Promise<boolean> {
  const goOnSaving = await holdSaving(() => pagesIn(path), { of: path });
  const endPause = pauseForMove();
  let isGone = false;
  leaving.add(path);
  try {
    isGone = await remove();
    if (!isGone) return false;
    setDraftsAside(path);
    pagesIn(path).forEach(giveUpPage);
    giveUpTexts(path);
    showRemoved(path);
    void endTies(path);
    tellOfPathGone(path);
    await leavePlaceIn(path);
    return true;
  } finally {
    endPause();
    leaving.delete(path);
    goOnSaving(!isGone);
  }
}

/** What this window is deleting. The service may tell of it before it answers. */
const leaving = new Set<string>();

/** An item was deleted in another window, or by somebody else. */
export async function followRemoval(path: string): Promise<void> {
  if ([...leaving].some((place) => isInside(path, place))) return;
  const page = openPageIn(path)?.filePath ?? viewedFileIn(path);
  if (page) showToast(t('fileOps.deletedElsewhere', { name: displayNameOf(page) }), { kind: 'info' });
  pagesIn(path).forEach(giveUpPage);
  giveUpTexts(path);
  void endTies(path);
  // Its person may be in the middle of a word.
  await afterLastWords(openPageIn(path), () => leavePlaceIn(path));
}

/**
 * An item has another path: all follows that this window has of it, apart from the tree. `pageId` is that of a page whose old
 * path may be another page's by now.
 */
export function followPath(oldPath: string, newPath: string, pageId?: string): void {
  moveDrafts(oldPath, newPath, pageId);
  moveTexts(oldPath, newPath, pageId);
  followRename(oldPath, newPath);
  repointStar(oldPath, newPath);
  repointLastOpened(oldPath, newPath);
  void moveTies(oldPath, newPath);
  followPlace(oldPath, newPath);
  moveTargets(oldPath, newPath);
  moveDraftTargets(oldPath, newPath);
  tellOfPathMove(oldPath, newPath);
  // A save that went to the old place was refused there, and nobody would try again before the next key.
  void flushPendingSave({ of: newPath, readNow: true });
  // The open page may lead to the item by its new address now.
  void followChangedFile();
}

/**
 * For items that have come back: what was typed in them and not saved is theirs again, and their folders are synced as before. Another
 * item may have their place by now.
 */
export function followReturn(items: readonly RestoredItem[]): void {
  for (const draft of aside.splice(0)) {
    const item = items.find(({ itemPath }) => isInside(draft.filePath, itemPath));
    if (!item) aside.push(draft);
    else moveDraft({ ...draft, filePath: item.restoredTo + draft.filePath.slice(item.itemPath.length) }, {});
  }
  for (const { itemPath, restoredTo } of items) void tieAgain(itemPath, restoredTo);
}

/** Drafts of deleted pages. Another page at the same path has nothing to do with them. */
const aside: DraftEntry[] = [];

/** Nobody stays on a page or in a folder that is gone. */
async function leavePlaceIn(path: string): Promise<void> {
  const { driveDest, driveFolderPath, folderHubPath, viewedFile } = place.get();
  const shown = viewedFile ?? folderHubPath ?? (driveDest === 'files' ? driveFolderPath : null);
  if (openPageIn(path)) await closeOpenFile({ discard: true });
  else if (!shown || !isInside(shown, path)) return;
  await showDrive('files', parentOf(path));
}

/** The folder on screen may be the one that moved, or lie in it. */
function followPlace(oldPath: string, newPath: string): void {
  const moved = (path: string | null): string | null =>
    path && isInside(path, oldPath) ? newPath + path.slice(oldPath.length) : path;
  const { driveDest, driveFolderPath, selectedFolderPath, folderHubPath, viewedFile } = place.get();
  const folder = moved(driveFolderPath);
  const viewed = moved(viewedFile);
  const workspace = activeWorkspace.get();
  if (viewed && viewed !== viewedFile) {
    if (workspace) replaceAddress(itemAddress(workspace, viewed), { ...history.state, filePath: viewed });
    setPlace({ selection: { kind: 'file', path: viewed } });
  }
  if (folder !== driveFolderPath && driveDest && workspace) {
    replaceAddress(wsDrivePath(workspace, driveDest, folder));
  }
  const hub = moved(folderHubPath);
  if (hub && hub !== folderHubPath && workspace) replaceAddress(wsFolderHubPath(workspace, hub));
  setPlace({
    driveFolderPath: folder,
    selectedFolderPath: moved(selectedFolderPath),
    folderHubPath: hub,
    viewedFile: viewed,
  });
}

function openPageIn(path: string): LivePage | null {
  const page = livePage();
  return page && isInside(page.filePath, path) ? page : null;
}

function viewedFileIn(path: string): string | null {
  const { viewedFile } = place.get();
  return viewedFile && isInside(viewedFile, path) ? viewedFile : null;
}

function setDraftsAside(path: string): void {
  for (const draft of draftsIn(path)) {
    aside.push(draft);
    clearDraft(draft);
  }
}
