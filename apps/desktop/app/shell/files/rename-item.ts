// Gives items other names. People type a name; its ending, and what no disk takes, are seen to here.

import { isHtmlName, isMainPageName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { showPromptOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { renameTargetFor } from '../../drive/files/move/move-target.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { contentsIn, folderAround } from '../../drive/model/page-folder.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { tellOfChange } from './file-news.ts';
import { relocating } from './follow-item.ts';
import { displayNameOf } from './item-name.ts';
import { guardOfflineMutation } from './offline-guard.ts';
import { refusalOf } from './refusal.ts';
import { folderTree, refreshTreeForPath } from './tree/folder-tree.ts';
import { sharesAround } from './tree/loaded-shares.ts';
import { followSharedRename } from './tree/shared-trees.ts';
import { guardWrittenItem } from './writing-guard.ts';

/** Asks for the new name of an item of the drive. A folder's home page gives its name to the folder. */
export async function onRename(
  item: Pick<DriveItem, 'path' | 'name' | 'type' | 'isFolderHome'>,
): Promise<void> {
  if (item.isFolderHome) {
    const folder = parentOf(item.path);
    await driveRename(folder, leafOf(folder), true, whatGetsIt(item.path));
  } else {
    await driveRename(item.path, item.name, item.type === 'folder');
  }
}

/** Whoever renames a page may not think of its whole folder. */
function whatGetsIt(page: string): string {
  const folder = folderAround(page, folderTree.get());
  return folder ? `${t('drive.wholeFolder')}: ${folder}` : t('drive.renamePrompt');
}

/** The rename button of the open page. */
export async function renameOpenFile(): Promise<void> {
  const file = openFile.get();
  if (!file) return;
  if (!isHtmlName(file.filePath)) {
    return driveRename(file.filePath, file.fileName || leafOf(file.filePath), false);
  }
  // Another page may open while the question stands, and this one may move.
  const page = thisOpening();
  const shown = pageNameForPath(file.filePath, t);
  const name = await askForName(shown, file.filePath, whatGetsIt(file.filePath));
  if (name && name !== shown) await docRename(name, page.filePath);
}

/** Renames the open page, or the one that was open when the person was asked. */
export async function docRename(
  name: string,
  path: string | undefined = openFile.get()?.filePath,
): Promise<string | null> {
  return path ? renameTo(path, name, false) : null;
}

/** `about` says what gets the name, where that isn't plain. */
export async function driveRename(
  path: string,
  currentName: string,
  isFolder: boolean,
  about = t('drive.renamePrompt'),
): Promise<void> {
  const shown = isFolder ? currentName : displayNameOf(path, false);
  const name = await askForName(shown, path, about);
  if (name && name !== shown) await renameTo(path, name, isFolder);
}

/** Answers the new path, or null when the item keeps its name. */
export async function renameTo(path: string, typed: string, isFolder: boolean): Promise<string | null> {
  const target = isFolder ? { path, nameFor: (name: string) => name } : renameTargetFor(path);
  const name = fileNameFrom(typed);
  if (!target || guardOfflineMutation() || guardWrittenItem(target.path)) return null;
  const page = isFolder ? homeOf(path) : path;
  if (!name) {
    showToast(t('fileOps.nameUnusable'), { kind: 'error', code: 'rename_failed' });
    return null;
  }
  try {
    const newPath = await relocating(target.path, async () => {
      const wish = { path: target.path, newName: target.nameFor(name) };
      const answer = await ask(
        'POST /items/rename',
        {},
        {
          body: wish,
          credentials: 'include',
          noRetry: true,
        },
      );
      return answer?.newPath ?? null;
    });
    if (!newPath) return null;
    tellOfChange({ type: 'rename', filePath: target.path, newPath });
    void refreshTreeForPath(newPath);
    if (sharesAround(target.path).length > 0)
      void followSharedRename(target.path, newPath, place.get().driveFolderPath ?? newPath);
    if (page && isHtmlName(page)) await retitle(page, newPath + page.slice(target.path.length), typed);
    return newPath;
  } catch (failure) {
    showToast(refusalOf(failure, 'fileOps.renameFailed'), { kind: 'error', code: 'rename_failed' });
    return null;
  }
}

/** The name itself, or the first one with a number that nothing else in its folder has. */
export function freeNameAt(path: string, name: string): string {
  const taken = namesBeside(path);
  for (let n = 2; ; n++) {
    const free = n === 2 && !taken.has(name.toLowerCase()) ? name : `${name} (${n})`;
    if (!taken.has(free.toLowerCase())) return free;
  }
}

/** The main page of a folder, which people know by the folder's name. */
function homeOf(folder: string): string | null {
  const inside = contentsIn(folderTree.get())(folder) ?? [];
  const home = inside.find(({ type, name }) => type === 'file' && isMainPageName(name));
  return home ? `${folder}/${home.name}` : null;
}

async function retitle(page: string, newPath: string, typed: string): Promise<void> {
  const follow = await import('../open-page/changes/named-title.ts').catch(() => null);
  const name = typed.trim().replace(/\.html?$/i, '');
  await follow?.titleFollows({ from: page, was: pageNameForPath(page, t), path: newPath, name });
}

/** Asks again while the name belongs to something else in the same folder. */
async function askForName(
  shown: string,
  path: string,
  first = t('drive.renamePrompt'),
): Promise<string | null> {
  const target = renameTargetFor(path)?.path ?? path;
  const taken = namesBeside(target);
  let name = shown;
  for (let message = first; ; message = t('drive.renameTaken', { name })) {
    const answer = await showPromptOverlay(message, {
      title: t('tree.rename'),
      confirmLabel: t('tree.rename'),
      defaultValue: name,
      requireValue: true,
      testId: 'rename',
    });
    name = answer?.trim() ?? '';
    if (!name || name === shown || !taken.has(fileNameFrom(name).toLowerCase())) return name || null;
  }
}

/** The names that people read, in lower case: two items that look alike are told apart by nobody. */
function namesBeside(path: string): ReadonlySet<string> {
  const { folders, workspaceRootFiles } = folderTree.get();
  const parent = parentOf(path);
  const beside = parent.includes('/')
    ? (contentsIn({ folders })(parent) ?? [])
    : [...folders, ...workspaceRootFiles];
  const own = leafOf(path);
  const others = beside.filter((node) => leafOf(node.path || node.name) !== own);
  return new Set(others.map(({ name }) => name.replace(/\.html?$/i, '').toLowerCase()));
}
