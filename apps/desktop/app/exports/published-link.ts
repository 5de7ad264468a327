// Whether a page is on the web, and the address to send people for it.
import { segmentsOf } from '#shared/files/drive-path.ts';
import { isUuid } from '#shared/text/uuid.ts';

export type PublishedLink =
  | { state: 'live'; url: string; changed: boolean; visibility: 'public' | 'unlisted' }
  | { state: 'not-published'; url: null }
  | { state: 'unknown'; url: null };

/** Before an answer has come, and for one that can't be read. */
export const UNKNOWN_LINK: PublishedLink = { state: 'unknown', url: null };

/** What a published link belongs to, as the publish routes take it. */
export interface PublishedLinkTarget {
  workspaceId: string;
  folderId: string;
  /** Null for the folder itself. */
  file: string | null;
}

export interface LinkTargetPlaces {
  selectedFolderPath?: string | null;
  currentFilePath?: string | null;
  folderIdFor(path: string): string | null | undefined;
  workspaceIdFor(path: string): string | null | undefined;
}

/** Null for a workspace itself and the files at its top, which have no folder to be published with. */
export function publishedLinkTargetFor(places: LinkTargetPlaces): PublishedLinkTarget | null {
  const { selectedFolderPath, currentFilePath } = places;
  if (selectedFolderPath) return targetAt(segmentsOf(selectedFolderPath), null, places);
  const segments = segmentsOf(currentFilePath ?? '');
  return segments.length ? targetAt(segments.slice(0, -1), segments.at(-1)!, places) : null;
}

function targetAt(
  folder: string[],
  file: string | null,
  { folderIdFor, workspaceIdFor }: LinkTargetPlaces,
): PublishedLinkTarget | null {
  if (folder.length < 2) return null;
  const path = folder.join('/');
  const [folderId, workspaceId] = [folderIdFor(path), workspaceIdFor(path)];
  return folderId && isUuid(folderId) && workspaceId ? { workspaceId, folderId, file } : null;
}

/** Reads the answer to the question whether something is published. */
export function linkFromStatus(answer: unknown): PublishedLink {
  const { status, url, changedSinceLive, visibility } = (answer ?? {}) as Record<string, unknown>;
  if (typeof status !== 'string') return UNKNOWN_LINK;
  if (status !== 'PUBLISHED') return { state: 'not-published', url: null };
  if (typeof url !== 'string' || !url) return UNKNOWN_LINK;
  return {
    state: 'live',
    url,
    changed: changedSinceLive === true,
    visibility: visibility === 'unlisted' ? 'unlisted' : 'public',
  };
}

const PAGE_ENDING = /\.html?$/i;

/** Without what nobody needs to type. Who has an unlisted address has exactly that one. */
export function shareableUrl(address: string, isUnlisted = false): string {
  if (isUnlisted || !URL.canParse(address)) return address;
  const url = new URL(address);
  if (url.search || url.hash || !PAGE_ENDING.test(url.pathname)) return address;
  url.pathname = url.pathname.replace(/(\/)index\.html?$/i, '$1').replace(PAGE_ENDING, '');
  return url.href;
}
