// What tests put into a folder on the person's disk, and what they find there.
import { isTextFile } from '#shared/files/folder-sync.ts';
import { base64Of } from '../../core/host/file-text.ts';
import { lookAtLocalFile, pathsBelow, replaceFile } from './local-files.ts';

type Folder = FileSystemDirectoryHandle;

/**
 * Null stands for a path where no file is found. An empty file still gives an empty text, since ??
 * replaces only null and undefined.
 */
export async function readLocalFile(folder: Folder, path: string): Promise<string | null> {
  return (await lookAtLocalFile(folder, path))?.file?.text() ?? null;
}

export async function readLocalFileBase64(folder: Folder, path: string): Promise<string | null> {
  const file = (await lookAtLocalFile(folder, path))?.file;
  return file ? base64Of(file) : null;
}

export function writeLocalFile(folder: Folder, path: string, text: string): Promise<boolean> {
  return replaceFile(folder, path, text);
}

export function writeLocalFileBase64(folder: Folder, path: string, base64: string): Promise<boolean> {
  // Malformed base64 throws here at once, before there is a promise to reject, because the
  // function is not async.
  return replaceFile(folder, path, Uint8Array.fromBase64(base64));
}

export async function listLocalFilesMetadata(
  folder: Folder,
): Promise<{ path: string; size: number; isText: boolean }[]> {
  const paths = await pathsBelow(folder, 'file');
  return Promise.all(
    paths.map(async (path) => {
      // The assertions hold only while nobody removes a file between the listing and this look.
      // One failed look rejects the whole list.
      const { file } = (await lookAtLocalFile(folder, path))!;
      return { path, size: file!.size, isText: isTextFile(path) };
    }),
  );
}
