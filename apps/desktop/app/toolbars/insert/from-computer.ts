// A picture of this computer for a page that lies on it, too: it is copied or moved into the page's media folder.
import { basenameOf } from '#shared/files/local-key.ts';
import { isElectron } from '../../core/host/host.ts';
import { folderOfPage } from './media-uploads.ts';

export type CopyMode = 'copy' | 'move';

/** Null where the page doesn't lie on this computer: then pictures are uploaded. */
export async function mediaFolderOf(filePath: string): Promise<string | null> {
  // A browser can't tell where a chosen file lies.
  if (!isElectron()) return null;
  const answer = await window.veskarune.detectMediaFolder(filePath).catch(() => null);
  return (answer?.success && answer.mediaFolder) || null;
}

export async function browsePicture(): Promise<string | null> {
  const answer = await window.veskarune.invoke('dialog:browseMedia').catch(() => null);
  return answer?.success ? answer.filePath : null;
}

/** Answers the address for the page. Fails when nothing was copied. It never takes the place of another file. */
export async function bringPicture(
  source: string,
  mediaFolder: string,
  mode: CopyMode,
  filePath: string | undefined,
): Promise<string> {
  const destination = `${mediaFolder}/${Date.now()}-${basenameOf(source)}`;
  const { success, error } = await window.veskarune.copyOrMoveFile(source, destination, mode);
  if (!success) throw new Error(error ?? 'not copied');
  return addressFrom(filePath === undefined ? '' : folderOfPage(filePath), destination);
}

/** How a page in `folder` names the file. */
export function addressFrom(folder: string, file: string): string {
  if (!folder) return file;
  if (file.startsWith(`${folder}/`)) return file.slice(folder.length + 1);
  const [from, to] = [folder.split('/'), file.split('/')];
  const apart = from.findIndex((segment, at) => segment !== to[at]);
  const shared = apart < 0 ? from.length : apart;
  return '../'.repeat(from.length - shared) + to.slice(shared).join('/');
}
