// Makes a folder. A taken name is never written over: the workspace picks a free one, and the person is told.
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { PlacePage } from '../../drive/files/new-file.ts';
import { staysHere } from '../open-page/open-when-made.ts';
import { openFolderHub } from '../place/landing.ts';
import { place, setPlace } from '../place/place.ts';
import { notifyFileCreated, tellOfChange } from './file-news.ts';
import { removing } from './follow-item.ts';
import { otherNameThan } from './item-name.ts';
import { guardOfflineMutation } from './offline-guard.ts';
import { refusalOf } from './refusal.ts';
import { refreshTreeForPath } from './tree/folder-tree.ts';
import { showCreated } from './tree/show-change.ts';

const log = createLogger('new-folder');

export interface CreateFolderOptions {
  /** Says nothing, whatever comes of it. */
  quiet?: boolean;
  /**
   * This and ensureUnique go to the workspace as they are given.
   */
  accessScope?: string;
  ensureUnique?: boolean;
  /** The folder is there for something else, which opens by itself: the person stays where they are. */
  stays?: boolean;
}

/** Answers the path of the folder that was made, or null. */
export async function handleCreateFolder(
  parentPath: string,
  typedName: string,
  { quiet = false, stays = false, ...options }: CreateFolderOptions = {},
): Promise<string | null> {
  const name = fileNameFrom(typedName);
  // A name of which nothing usable is left ends here without a notice, before the workspace is
  // asked.
  if (!name || guardOfflineMutation()) return null;
  // Both are noted before the first wait, so that they can be compared once the folder is there.
  const isStillHere = staysHere();
  const hub = place.get().folderHubPath;
  const loading = quiet ? null : showToast(t('fileOps.creatingFolder', { name }), { kind: 'loading' });
  try {
    // The free name is the default; as the options are spread after it, a caller's own
    // ensureUnique wins.
    const answer = await window.veskarune.createFolder(parentPath, name, { ensureUnique: true, ...options });
    // A refusal comes as an ordinary answer. Thrown as it is, it takes the same way through the
    // catch as a failed call, and refusalOf can read its reason.
    if (!answer.success) throw answer;
    // Slashes at the end are cut, so 'ws/Plan/' becomes 'ws/Plan' and compares equal to other
    // paths. With no path in the answer, the one asked for is taken.
    const path = answer.folderPath?.replace(/\/+$/, '') || `${parentPath}/${name}`;
    notifyFileCreated(path);
    showCreated(path);
    void refreshTreeForPath(parentPath);
    // Someone who has left, or has another folder open by now, isn't moved. The new folder is
    // selected otherwise, and opened if a folder was open at the start.
    if (!stays && isStillHere() && place.get().folderHubPath === hub) {
      setPlace({ selectedFolderPath: path });
      if (hub) await openFolderHub(path);
    }
    loading?.dismiss();
    if (!quiet) tellOfFolder(name, path);
    return path;
  } catch (error) {
    loading?.dismiss();
    if (!quiet) {
      const message = refusalOf(error, 'fileOps.folderCreateFailed');
      showToast(message, { kind: 'error', code: 'folder_create_failed' });
    }
    return null;
  }
}

/**
 * A bare workspace gives the page a folder of its own: 'ws' and 'Plan' lead to 'index.html' in
 * 'ws/Plan'. A target with a slash is a folder already and gets 'Plan.html' directly. If make
 * fails, a folder made here is cleared away and the error goes on to the caller.
 */
export const placePage: PlacePage = async (target, name, make) => {
  if (target.includes('/')) return make(target, `${name}.html`);
  const folder = await handleCreateFolder(target, name, { quiet: true, stays: true });
  if (!folder) throw new Error('the folder could not be made');
  try {
    // The await matters: a promise returned without it would fail outside this try, and the empty
    // folder would stay.
    return await make(folder, 'index.html');
  } catch (error) {
    await dropEmptyFolder(folder);
    throw error;
  }
};

/** One that has something in it by then stays. */
async function dropEmptyFolder(path: string): Promise<void> {
  try {
    const { tree } = await window.veskarune.importFolder(path);
    // An answer without a tree gives undefined, which isn't 0 either: what can't be seen to be
    // empty is kept.
    if (tree?.length !== 0) return;
    const isGone = await removing(path, async () => {
      const answer = (await window.veskarune.deleteItem(path)) as { success?: boolean } | null;
      // Just an outspoken false counts as refused; a null answer counts as deleted.
      return answer?.success !== false;
    });
    if (isGone) tellOfChange({ type: 'deleted', filePath: path });
  } catch (error) {
    log.warn('an empty folder stays', String(error).slice(0, 120));
  }
  void refreshTreeForPath(path);
}

/**
 * otherNameThan gives a name when the folder was called something else than asked, and that notice
 * then stands in for the usual one.
 */
function tellOfFolder(name: string, path: string): void {
  const actual = otherNameThan(name, path);
  if (actual) showToast(t('fileOps.nameTakenRenamed', { requested: name, actual }), { kind: 'info' });
  else showToast(t('fileOps.folderCreated', { name }), { kind: 'success' });
}
