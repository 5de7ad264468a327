// Moves items to the trash, after a question that says who else it concerns, and offers the way back.
import { outermost, parentOf, tidyPath } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { session } from '../../core/session/session.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import {
  canBringBack,
  type DeletePromptText,
  deleteCaseOf,
  deleteManyPrompt,
  deletePrompt,
  owningFolderOf,
} from '../../drive/files/trash/delete-prompt.ts';
import { createTrashUndo, type DeletedEntry } from '../../drive/files/trash/trash-undo.ts';
import { type AccessibleFolder, resolveAccessibleFolders } from '../../drive/model/accessible-folders.ts';
import { isOnWeb, itemsOnWeb } from '../../drive/model/on-web.ts';
import { tellOfChange } from './file-news.ts';
import { followReturn, removing } from './follow-item.ts';
import { displayNameOf } from './item-name.ts';
import { tellOffWeb } from './off-web.ts';
import { guardOfflineMutation } from './offline-guard.ts';
import { refusalOf } from './refusal.ts';
import { accessibleFolders, rememberResolved } from './tree/accessible-folders.ts';
import { folderTree, refreshTreeForPath } from './tree/folder-tree.ts';
import { dropFromSharedTrees } from './tree/shared-trees.ts';
import { guardWrittenItem } from './writing-guard.ts';

export interface DeleteOptions {
  skipConfirm?: boolean;
  /** Whoever deletes several offers one way back for all, and reads their folders again once. */
  quiet?: boolean;
  /**
   * Handed in by handleDeleteMany, which looked it up for its question. When null or left out,
   * handleDeleteItem looks for itself.
   */
  owningFolder?: AccessibleFolder | null;
}

const log = createLogger('file-ops');

/**
 * Given as a function, so that the user's id can be read when it is needed, not when this module
 * loads and perhaps nobody is signed in.
 */
const trashUndo = createTrashUndo(() => ({
  userId: session.get().user?.id,
  t,
  // The restored items come with the wasOnWeb that was noted at the delete. Those without it are
  // dropped by the empty list in flatMap, so the notice about the web names just the others.
  afterRestore(items) {
    followReturn(items);
    for (const { restoredTo } of items) void refreshTreeForPath(restoredTo);
    tellOffWeb(items.flatMap(({ restoredTo, wasOnWeb }) => (wasOnWeb ? restoredTo : [])));
  },
}));

/** Answers what the workspace said to the delete; null when nothing was deleted. */
export async function handleDeleteItem(path: string, options: DeleteOptions = {}): Promise<unknown> {
  // Both guards come before the question, so nobody confirms a delete that can't be carried out.
  if (guardOfflineMutation() || guardWrittenItem(path)) return null;
  const folder = options.owningFolder ?? (await owningFolderForDelete(path));
  if (!options.skipConfirm && !(await confirmed(deletePrompt(folder, displayNameOf(path), path, t), [path]))) {
    return null;
  }
  // Has to be read before the delete, while the item is still in the tree. A quiet delete leaves
  // it out, as handleDeleteMany finds it for its items in one go.
  const wasOnWeb = !options.quiet && isOnWeb(folderTree.get(), [path]);
  let response: unknown = null;
  try {
    await removing(path, async () => {
      // A null answer becomes an empty object. That counts as deleted, and it keeps the result
      // from being null, which callers take to mean that nothing went.
      const answer = ((await window.veskarune.deleteItem(path)) ?? {}) as { success?: boolean };
      if (answer.success === false) throw answer;
      response = answer;
      return true;
    });
  } catch (failure) {
    showToast(refusalOf(failure, 'fileOps.deleteFailed'), { kind: 'error', code: 'delete_failed' });
    // It may have gone already.
    void refreshTreeForPath(path);
    return null;
  }
  tellOfChange({ type: 'deleted', filePath: path });
  dropFromSharedTrees(path);
  // From here on it is the caller's part: handleDeleteMany refreshes the parent folders and offers
  // the way back after its last item.
  if (options.quiet) return response;
  void refreshTreeForPath(path);
  offerUndo([{ ...entryFor(path, response, folder), wasOnWeb }]);
  return response;
}

/** False when the person thought better of it. What lies in a folder that goes too comes back with it. */
export async function handleDeleteMany(chosen: readonly string[]): Promise<boolean> {
  // An item inside a chosen folder goes with that folder, so ws/A and ws/A/b.html leave just ws/A.
  // Deleting both in turn would fail on the second.
  const paths = outermost(chosen);
  // A single item gets its own question and its own undo. Here false can also mean that the delete
  // failed.
  if (paths.length === 1) return (await handleDeleteItem(paths[0]!)) !== null;
  if (paths.length === 0 || guardOfflineMutation()) return false;
  // The order is that of `paths`, and the loop below relies on it to find an item's folder by its
  // index.
  const folders = await Promise.all(paths.map(owningFolderForDelete));
  const { flat } = accessibleFolders();
  // Counts an item that is itself a folder with more than one member. A page in such a folder
  // doesn't match, and a missing member count is taken as 0.
  const isShared = (path: string): boolean =>
    flat.some((folder) => tidyPath(folder.path) === tidyPath(path) && (folder.memberCount ?? 0) > 1);
  if (!(await confirmed(deleteManyPrompt(folders, paths.filter(isShared).length, t), paths))) return false;
  // Looking through a large workspace for each of many items, or reading it anew, would be felt.
  const onWeb = itemsOnWeb(folderTree.get(), paths);
  const deleted: DeletedEntry[] = [];
  // One after another. An item that fails shows its own notice and gives null, so it stays out of
  // the undo while the rest go on.
  for (const [place, path] of paths.entries()) {
    const owningFolder = folders[place];
    const response = await handleDeleteItem(path, { skipConfirm: true, quiet: true, owningFolder });
    if (response) deleted.push({ ...entryFor(path, response, owningFolder), wasOnWeb: onWeb.has(path) });
  }
  // The Set leaves one refresh per parent: three pages from ws/A and one from ws/B make two.
  for (const folder of new Set(deleted.map(({ itemPath }) => parentOf(itemPath))))
    void refreshTreeForPath(folder);
  offerUndo(deleted);
  return true;
}

/**
 * The folders known already go in together with a lookup for the rest. A failed lookup is logged
 * here.
 */
export function owningFolderForDelete(path: string): Promise<AccessibleFolder | null> {
  const lookUp = async (item: string): Promise<AccessibleFolder | null> => {
    // Everything on this computer is the person's own.
    if (isLocalContext()) return null;
    const [folder] = await resolveAccessibleFolders({ ancestorsOf: item });
    // Kept with the known folders, so that later questions can find it there.
    if (folder) rememberResolved([folder]);
    return folder ?? null;
  };
  return owningFolderOf(path, accessibleFolders().flat, lookUp, (error) =>
    log.warn('[delete] owner lookup failed', String(error).slice(0, 120)),
  );
}

function confirmed(prompt: DeletePromptText, paths: readonly string[]): Promise<boolean> {
  const { title, confirmLabel } = prompt;
  const onComputer = paths.length === 1 ? 'fileOps.computerTrashBody' : 'fileOps.computerTrashManyBody';
  const offWeb = () => (isOnWeb(folderTree.get(), paths) ? `\n\n${t('fileOps.trashOffWeb')}` : '');
  // On the person's own computer the prompt's body gives way to words about the computer's trash,
  // and the web isn't mentioned. Elsewhere a paragraph is added if something among the paths is on
  // the web.
  const body = isLocalContext() ? t(onComputer) : prompt.body + offWeb();
  return showConfirmOverlay(body, { title, confirmLabel, danger: true, testId: 'delete' });
}

/** What lies in the computer's own trash is brought back there. */
function offerUndo(entries: readonly DeletedEntry[]): void {
  // After handleDeleteMany the list can be empty, when none of the deletes went through.
  if (entries.length === 0) return;
  if (!isLocalContext()) {
    trashUndo.offerUndo(entries);
    return;
  }
  const key = entries.length === 1 ? 'trash.computerToast' : 'trash.computerManyToast';
  showToast(t(key, { name: entries[0]!.name, count: entries.length }), { kind: 'info' });
}

function entryFor(
  itemPath: string,
  response: unknown,
  folder: AccessibleFolder | null | undefined,
): DeletedEntry {
  // The answer is kept whole for the undo. Whether the item can be brought back follows from whose
  // folder it was in, by the same cases as the question before the delete.
  return { itemPath, response, name: displayNameOf(itemPath), undoable: canBringBack(deleteCaseOf(folder)) };
}
