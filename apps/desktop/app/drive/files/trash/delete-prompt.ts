// What the question before a delete says. It depends on whose folder the item lies in and who else sees it.
import { isInside, tidyPath } from '#shared/files/drive-path.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { AccessibleFolder } from '../../model/accessible-folders.ts';

/**
 * "own": nobody else is concerned. "owner-shared": the person's own folder, with other members. "colleague": a folder
 * of someone in the same workspace. "guest": a folder that someone of another workspace shares; what is deleted there
 * is gone for everyone.
 */
export type DeleteCase = 'own' | 'owner-shared' | 'colleague' | 'guest';

export type OwningFolder = Pick<
  AccessibleFolder,
  'path' | 'sharedBy' | 'memberCount' | 'hasOtherMembers' | 'isOwner' | 'viewerIsWorkspaceMember'
>;

export interface DeletePromptText {
  title: string;
  body: string;
  confirmLabel: string;
}

export function deleteCaseOf(folder: OwningFolder | null | undefined): DeleteCase {
  if (!folder) return 'own';
  if (!folder.isOwner) return folder.viewerIsWorkspaceMember ? 'colleague' : 'guest';
  return folder.hasOtherMembers || (folder.memberCount ?? 1) > 1 ? 'owner-shared' : 'own';
}

/** Whether what is deleted can be taken out of the trash again. */
export function canBringBack(deleteCase: DeleteCase): boolean {
  return deleteCase !== 'guest';
}

/** The deepest known folder that holds the item, else what the lookup finds. */
export async function owningFolderOf<Folder extends { path: string }>(
  itemPath: string,
  known: readonly Folder[],
  resolve: (path: string) => Promise<Folder | null | undefined>,
  onError?: (error: unknown) => void,
): Promise<Folder | null> {
  const path = tidyPath(itemPath);
  const holding = known.filter((folder) => tidyPath(folder.path) && isInside(path, folder.path));
  if (holding.length > 0) {
    return holding.reduce((best, folder) =>
      tidyPath(folder.path).length > tidyPath(best.path).length ? folder : best,
    );
  }
  try {
    return (await resolve(path)) ?? null;
  } catch (error) {
    onError?.(error);
    return null;
  }
}

export function deletePrompt(
  folder: OwningFolder | null,
  name: string,
  itemPath: string,
  t: Translate,
): DeletePromptText {
  const owner = folder?.sharedBy?.name || t('fileOps.originalOwnerFallback');
  const deleteCase = deleteCaseOf(folder);
  if (deleteCase === 'guest') {
    return {
      title: t('fileOps.deleteForEveryoneTitle', { name }),
      body: t('fileOps.deleteForEveryoneBody', { name, owner }),
      confirmLabel: t('fileOps.deleteForEveryone'),
    };
  }
  const body = {
    own: () => t('fileOps.trashBody'),
    colleague: () => t('fileOps.trashForEveryoneBody', { name, owner }),
    'owner-shared': () => sharedBody(folder!, itemPath, t),
  }[deleteCase]();
  return { title: t('fileOps.trashTitle', { name }), body, confirmLabel: t('fileOps.moveToTrash') };
}

/** `folders` has the owning folder of each item, `sharedCount` says how many of the items are shared folders. */
export function deleteManyPrompt(
  folders: readonly (OwningFolder | null)[],
  sharedCount: number,
  t: Translate,
): DeletePromptText {
  const count = String(folders.length);
  if (folders.some((folder) => deleteCaseOf(folder) === 'guest')) {
    return {
      title: t('drive.deleteManyForEveryoneTitle', { count }),
      body: t('drive.deleteManyForEveryoneBody'),
      confirmLabel: t('fileOps.deleteForEveryone'),
    };
  }
  const warning = sharedCount > 0 ? `\n\n${t('drive.trashManySharedWarning', { count: sharedCount })}` : '';
  return {
    title: t('drive.trashManyTitle', { count }),
    body: t('drive.trashManyBody', { count }) + warning,
    confirmLabel: t('fileOps.moveToTrash'),
  };
}

/** How many others lose it too. */
function sharedBody(folder: OwningFolder, itemPath: string, t: Translate): string {
  const count = Math.max(1, (folder.memberCount ?? 2) - 1);
  const isItself = folder.path !== '' && tidyPath(folder.path) === tidyPath(itemPath);
  const key = isItself ? 'fileOps.deleteSharedFolderBody' : 'fileOps.deleteSharedBody';
  return t(`${key}_${count === 1 ? 'one' : 'other'}`, { count });
}
