// Puts a file that is no text into the cloud, under its own name: in pieces, each of which is tried again when it fails.

import type { PieceRoutes } from '../../service/files.ts';
import { isInside, leafOf, parentOf, tidyPath } from '../drive-path.ts';
import { type CloudState, getContentType } from '../folder-sync.ts';
import { askRoute, type CloudFolder, cloudDeleteFile, jsonOf, keyOf, wishFor } from './cloud-folder.ts';

const CHUNK_BYTES = 1024 * 1024;
const WAITS_MS = [1_000, 2_000];

export interface Landing {
  /** Whether the file takes the place of one that the cloud has. */
  replaces: boolean;
  /**
   * Asked when everything has arrived, which takes minutes for a film: what the cloud has there. Without an answer, or when that is something else
   * by now, the upload is dropped.
   */
  mayLand: () => Promise<CloudState | false | null>;
}

/** Whatever the cloud has under this name is replaced. */
const OVER_ANYTHING: Landing = { replaces: true, mayLand: async () => ({}) };

/** True when the cloud holds the file; false when trying again would not help, as somebody has changed it there; else null. */
export async function cloudUploadBinary(
  folder: CloudFolder,
  relPath: string,
  content: Uint8Array,
  { replaces, mayLand }: Landing = OVER_ANYTHING,
): Promise<boolean | null> {
  const key = keyOf(folder, relPath);
  const contentType = getContentType(relPath);
  if (folder.offersWhole) {
    const seen = await mayLand();
    if (!seen) return seen;
    const whole = { key, content: content.toBase64(), contentType, replaces: seen.tag, ...wishFor(folder) };
    if ((await askRoute(folder, 'POST /media/upload', {}, whole))?.ok) return true;
  }
  const file = { destPath: parentOf(key), fileName: leafOf(relPath) || 'file', totalSize: content.length };
  const wish = { ...file, contentType, replace: replaces, ...wishFor(folder) };
  const begun = await jsonOf(await askRoute(folder, 'POST /uploads/init', {}, wish));
  if (typeof begun?.uploadId !== 'string') return null;
  const upload = { upload: begun.uploadId };

  for (let chunkIndex = 0; chunkIndex * CHUNK_BYTES < content.length; chunkIndex++) {
    const start = chunkIndex * CHUNK_BYTES;
    const data = content.subarray(start, start + CHUNK_BYTES).toBase64();
    if (!(await sendChunk(folder, upload, { chunkIndex, data }))) return null;
  }
  const seen = await mayLand();
  const done = seen
    ? await askRoute(folder, 'POST /uploads/:upload/complete', upload, { replaces: seen.tag })
    : null;
  if (!seen || done?.status === 409) await askRoute(folder, 'DELETE /uploads/:upload', upload);
  if (!done?.ok) return seen === false ? false : null;
  folder.isThere = true;
  const landedAt = (await jsonOf(done))?.filePath;
  if (typeof landedAt !== 'string' || isSamePath(landedAt, key)) return true;
  // The folder has got another name meanwhile, and the file lies in it.
  if (!isInside(tidyPath(landedAt), folder.path)) return true;
  return takeName(folder, tidyPath(landedAt).slice(folder.path.length + 1), relPath, replaces);
}

async function sendChunk(
  folder: CloudFolder,
  upload: { upload: string },
  chunk: PieceRoutes['POST /uploads/:upload/chunk']['body'],
): Promise<boolean> {
  for (let tried = 0; ; tried++) {
    const answer = await askRoute(folder, 'POST /uploads/:upload/chunk', upload, chunk);
    if (answer?.ok || tried >= WAITS_MS.length) return answer?.ok ?? false;
    await folder.wait(WAITS_MS[tried]!);
  }
}

/** Some services never replace a file: an upload then lands beside it, under a free name. */
async function takeName(
  folder: CloudFolder,
  landed: string,
  wanted: string,
  replaces: boolean,
): Promise<true | null> {
  if (replaces && (await cloudDeleteFile(folder, wanted))) {
    const renaming = { path: keyOf(folder, landed), newName: leafOf(wanted) };
    if ((await askRoute(folder, 'POST /items/rename', {}, renaming))?.ok) return true;
  }
  await cloudDeleteFile(folder, landed);
  return null;
}

function isSamePath(a: string, b: string): boolean {
  return tidyPath(a).normalize() === tidyPath(b).normalize();
}
