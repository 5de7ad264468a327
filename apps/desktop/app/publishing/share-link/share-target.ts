// What a share link is made for. Somebody who shares a page mostly means what lies beside it too, so a page's folder
// stands in for it until they choose otherwise.
import { isHtmlName, isMainPageName, segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import type { ShareLink } from '#shared/service/sharing.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { getShareLink } from './link-requests.ts';

interface ShareItem {
  /** Its drive path. */
  path: string;
  name: string;
  kind: 'file' | 'folder';
}

export interface ShareTarget extends ShareItem {
  /** A file was asked for, and its folder was chosen in its place. */
  defaulted: boolean;
  /** The other one that the person may switch to. */
  alternative?: ShareItem;
}

/** For a file, whatever it is called. Null for a workspace itself. */
export function shareTargetForPath(path: string, name?: string): ShareTarget | null {
  const segments = segmentsOf(tidyPath(path));
  if (segments.length < 2) return null;
  const leaf = segments.at(-1)!;
  const item: ShareItem = {
    path: segments.join('/'),
    // A main page is known by its folder's name.
    name:
      isMainPageName(leaf) && segments.length > 2 ? segments.at(-2)! : (name ?? leaf).replace(/\.html?$/i, ''),
    kind: 'file',
  };
  const folders = segments.slice(1, -1);
  if (folders.length === 0 || folders.some((folder) => folder.startsWith('.')))
    return { ...item, defaulted: false };
  const folder = { path: segments.slice(0, -1).join('/'), name: folders.at(-1)!, kind: 'folder' } as const;
  return { ...folder, defaulted: true, alternative: item };
}

export interface StartingShare {
  target: ShareTarget;
  link: ShareLink | null;
}

/** The target and the link that the sheet begins with: one that is there already wins over a new one. */
export async function startingShare(
  target: ShareTarget,
  read: (target: ShareTarget) => Promise<ShareLink | null> = getShareLink,
): Promise<StartingShare> {
  const { defaulted, alternative } = target;
  if (!defaulted || !alternative) return { target, link: await read(target) };
  const file = switched(target)!;
  let folderLink: ShareLink | null;
  try {
    folderLink = await read(target);
  } catch (error) {
    if (statusOf(error) !== 403) throw error;
    return { target: file, link: await read(file) };
  }
  if (folderLink) return { target, link: folderLink };
  const link = await read(file).catch(() => null);
  return link ? { target: file, link } : { target, link: null };
}

/** The other target, with this one to come back to. */
export function switched({ path, name, kind, alternative }: ShareTarget): ShareTarget | null {
  return alternative ? { ...alternative, defaulted: false, alternative: { path, name, kind } } : null;
}

/** The key of the text that says what the link opens. */
export function shareExplainKey({ path, kind, alternative }: ShareTarget): string {
  if (kind === 'file') return isHtmlName(path) ? 'shareLink.explain' : 'shareLink.explainFile';
  const below = alternative?.kind === 'file' && alternative.path.slice(path.length + 1);
  return below && isMainPageName(below) ? 'shareLink.explainFolderPage' : 'shareLink.explainFolder';
}
