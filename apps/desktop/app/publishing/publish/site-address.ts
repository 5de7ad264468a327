// Published addresses and the names of pages, as people read them.
import { isMainPageName, segmentsOf } from '#shared/files/drive-path.ts';
import type { Translate } from '../../core/words/translate.ts';
import { friendlyFileName } from '../../drive/model/page-names.ts';

/** Both for reading: the path is decoded, and has no slash at its end. */
export function splitAddress(address: string): { host: string; path: string } {
  if (!URL.canParse(address)) {
    return { host: address.replace(/^https?:\/\//i, '').replace(/\/$/, ''), path: '' };
  }
  const { host, pathname } = new URL(address);
  return { host, path: readable(pathname.replace(/\/$/, '')) };
}

/** The same address with another token. Only a whole segment of its path is one. */
export function swapLinkToken(address: string, from: string, to: string): string {
  return address
    .split('/')
    .map((part) => (part === from ? to : part))
    .join('/');
}

/** What the sheet calls a file of the folder: a main page is named after the folder that it stands for. */
export function fileDisplayName(
  file: string,
  folderName: string,
  { showRawFileNames, t }: { showRawFileNames: boolean; t: Translate },
): string {
  const segments = segmentsOf(file);
  const leaf = segments.at(-1) ?? file;
  if (showRawFileNames) return leaf;
  return friendlyFileName(isMainPageName(leaf) ? (segments.at(-2) ?? folderName) : leaf, true, t);
}

function readable(path: string): string {
  try {
    return decodeURI(path);
  } catch {
    return path;
  }
}
