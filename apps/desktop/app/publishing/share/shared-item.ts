// The item that the share dialog is about, and its address in the app.
import { segmentsOf } from '#shared/files/drive-path.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { linkForOthers } from '../../core/service/link-for-others.ts';

export interface SharedItem {
  shareType: 'folder' | 'file';
  /** Its id or path, as the shell knows it. */
  itemId: string;
  itemName: string;
  /** The path of the folder that the service shares. A page is shared with the folder around it. */
  canonicalPath?: string;
  /** The item's path in its own workspace, for as long as the service's is unknown. */
  reRootedItemPath?: string;
  /** The page that was open when its folder was shared. */
  projectFilePath?: string;
  workspaceId?: string;
}

/** For others to open. */
export function shareUrl({ shareType, canonicalPath, itemId }: SharedItem): string {
  if (typeof window === 'undefined') return '';
  if (shareType === 'folder') return appAddress(canonicalPath || itemId);
  return location.pathname.startsWith('/app/')
    ? linkForOthers(location.pathname + location.search)
    : appAddress(itemId);
}

/** The open page's path in the shared folder; null when no page of it is open. */
export function pageInFolder(item: SharedItem): string | null {
  const { projectFilePath, canonicalPath, reRootedItemPath, itemId } = item;
  if (!projectFilePath) return null;
  const depth = segmentsOf(canonicalPath || reRootedItemPath || itemId).length;
  return segmentsOf(projectFilePath).slice(depth).join('/') || null;
}

function appAddress(path: string): string {
  return linkForOthers(`/app/${encodeMediaPath(segmentsOf(path).join('/'))}`);
}
