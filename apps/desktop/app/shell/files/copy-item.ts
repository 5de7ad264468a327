// Copies a file or a folder into a folder. The copy takes a free name when the wanted one is taken.
import { isHtmlName, leafOf, tidyPath } from '#shared/files/drive-path.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { renameTargetFor } from '../../drive/files/move/move-target.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { driveItemName } from '../../drive/model/page-names.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { staysHere } from '../open-page/open-when-made.ts';
import { saveFirst } from '../open-page/saving/save-first.ts';
import { openFolderHub } from '../place/landing.ts';
import { notifyFileCreated } from './file-news.ts';
import { displayNameOf, otherNameThan, placeLabel } from './item-name.ts';
import { mayOpenThere } from './move-item.ts';
import { refusalOf } from './refusal.ts';
import { refreshTreeForPath } from './tree/folder-tree.ts';
import { showCreated } from './tree/show-change.ts';

/** `pageIn`: the copied folder is there for one page only, and opens as that page. */
export async function handleCopyItem(
  sourcePath: string,
  folderPath: string,
  newName: string,
  isFolder: boolean,
  pageIn?: string,
): Promise<void> {
  const folder = tidyPath(folderPath);
  const destPath = `${folder}/${newName}`;
  const isStillHere = staysHere();
  if (!(await mayOpenThere([sourcePath], folder, 'copy'))) return;
  if (!(await saveFirst(sourcePath))) return;
  try {
    const take = !isFolder && (await import('./page-companions.ts')).takeCompanions;
    const wish = { sourcePath, destPath, isFolder, ensureUnique: true };
    const answer = await ask(
      'POST /files/copy-item',
      {},
      { body: wish, credentials: 'include', noRetry: true, timeoutMs: FOLDERS_TAKE_MS },
    );
    const landed = answer?.destPath || destPath;
    if (take) await take(sourcePath, landed);
    const page = isFolder ? pageIn && isHtmlName(pageIn) && `${landed}/${leafOf(pageIn)}` : landed;
    if (page && isHtmlName(page)) await retitle(pageIn ?? sourcePath, page);
    const actual = otherNameThan(newName, landed);
    if (actual) {
      const names = { requested: displayNameOf(newName, isFolder), actual: displayNameOf(actual, isFolder) };
      showToast(t('fileOps.nameTakenRenamed', names), { kind: 'info' });
    }
    notifyFileCreated(landed);
    showCreated(landed, sourcePath);
    void refreshTreeForPath(folder);
    // A large folder takes a while: whoever has gone on meanwhile opens it when they like.
    const opensNow = !page && isStillHere();
    const open = () => (page ? handleOpenFilePath(page, { explicit: true }) : openFolderHub(landed));
    const { leftOut = 0 } = answer ?? {};
    const told = { folder: placeLabel(folder), count: leftOut };
    showToast(t(leftOut ? 'copyDialog.copiedInPart' : 'copyDialog.copiedTo', told), {
      kind: leftOut ? 'info' : 'success',
      action: opensNow ? undefined : { label: t('copyDialog.open'), onClick: () => void open() },
    });
    if (opensNow) await openFolderHub(landed);
  } catch (error) {
    showToast(refusalOf(error, 'fileOps.copyFailed'), { kind: 'error', code: 'copy_failed' });
  }
}

async function retitle(original: string, copy: string): Promise<void> {
  const follow = await import('../open-page/changes/named-title.ts').catch(() => null);
  await follow?.copyFollows({
    was: displayNameOf(original, false),
    path: copy,
    name: displayNameOf(copy, false),
  });
}

/** Copies an item of the drive under a typed name. `whole` is what is copied with it. */
export function copyItemAs(item: DriveItem, whole: string, folder: string, typed: string): Promise<void> {
  const isFolder = item.type === 'folder' || whole !== item.path;
  const name = fileNameFrom(typed) || leafOf(whole);
  const newName = isFolder ? name : (renameTargetFor(whole)?.nameFor(name) ?? name);
  return handleCopyItem(whole, folder, newName, isFolder, isFolder ? item.path : undefined);
}

/** What a copy beside its original is called; files that show their ending keep it. A dot in another name ends nothing. */
export function copyNameOf(item: DriveItem): string {
  const name = driveItemName(item, t);
  const showsEnding = item.type === 'file' && !isHtmlName(item.path);
  const [, stem = name, ending = ''] = (showsEnding && /^(.+?)(\.[a-z\d]{1,5})?$/i.exec(name)) || [];
  return t('copyDialog.copyOf', { name: stem }) + ending;
}
