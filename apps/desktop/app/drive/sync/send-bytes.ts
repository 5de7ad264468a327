// Puts a file that is no text into the cloud, under its own name. A service may take only pictures and sounds in one
// request, and only up to a size: everything else is sent in pieces.

import { isInside, leafOf, parentOf, tidyPath } from '#shared/files/drive-path.ts';
import { type CloudState, getContentType, NO_FILE } from '#shared/files/folder-sync.ts';
import type { FolderWish } from '#shared/service/files.ts';
import { ask, askRoute, cloudUploadBinary, jsonOf } from './cloud-files.ts';

/** In base64 characters: 1 MiB of bytes, rounded down to whole groups of four. */
const PIECE = Math.floor(1_048_576 / 3) * 4;

interface Landing extends FolderWish {
  /** What the cloud has under this name. Without it, whatever that is by now is replaced. */
  seen?: CloudState;
  /** Asked again when everything has arrived, which takes minutes for a film: without an answer, the upload is dropped. */
  mayLand?: () => Promise<CloudState | false | null>;
}

export async function sendBytes(
  cloudPath: string,
  relPath: string,
  base64: string,
  token: string,
  { seen, mayLand, within }: Landing = {},
): Promise<boolean> {
  const contentType = getContentType(relPath);
  const first = { within, replaces: seen?.tag };
  if (await cloudUploadBinary(cloudPath, relPath, base64, contentType, token, first)) return true;

  const key = `${cloudPath}/${relPath}`;
  const totalSize = (base64.length / 4) * 3 - (/=*$/.exec(base64)?.[0].length ?? 0);
  const wish = {
    destPath: parentOf(key),
    fileName: leafOf(key),
    totalSize,
    contentType,
    replace: seen?.revision !== NO_FILE,
    within,
  };
  const begun = (await jsonOf(await askRoute('POST /uploads/init', {}, token, wish))) as {
    uploadId?: unknown;
  } | null;
  if (typeof begun?.uploadId !== 'string') return false;
  const upload = { upload: begun.uploadId };
  for (let chunkIndex = 0; chunkIndex * PIECE < base64.length; chunkIndex++) {
    const data = base64.slice(chunkIndex * PIECE, (chunkIndex + 1) * PIECE);
    if (!(await askRoute('POST /uploads/:upload/chunk', upload, token, { chunkIndex, data }))?.ok) return false;
  }
  const now = mayLand ? await mayLand() : {};
  const done = now
    ? await askRoute('POST /uploads/:upload/complete', upload, token, { replaces: now.tag })
    : null;
  if (!now || done?.status === 409) await askRoute('DELETE /uploads/:upload', upload, token);
  if (!done?.ok) return false;
  const { filePath } = ((await jsonOf(done)) ?? {}) as { filePath?: unknown };
  if (typeof filePath !== 'string' || tidyPath(filePath).normalize() === tidyPath(key).normalize()) return true;
  // The folder has got another name meanwhile, and the file lies in it.
  if (!isInside(tidyPath(filePath), tidyPath(cloudPath))) return true;
  // It landed beside the file that it should have replaced.
  await ask('DELETE', `items/${encodeURIComponent(filePath)}`, token);
  return false;
}
