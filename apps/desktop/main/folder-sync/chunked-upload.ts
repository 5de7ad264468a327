// Sends a file of any size to the service in pieces, each of which is tried again when it fails.
import { isInside, leafOf, parentOf, tidyPath } from '#shared/files/drive-path.ts';
import type { CloudState } from '#shared/files/folder-sync.ts';
import type { PieceRoutes } from '#shared/service/files.ts';
import { askRoute, type CloudFolder, cloudDeleteFile, jsonOf, keyOf, wishFor } from './cloud-files.ts';
import { base64Of } from './file-content.ts';

const CHUNK_BYTES = 1024 * 1024;
const WAITS_MS = [1_000, 2_000];

export interface Landing {
  /** Whether the file takes the place of one that the cloud has. */
  replaces: boolean;
  /** Asked when everything has arrived: what the cloud has there, or null, and the upload is dropped. */
  mayLand: () => Promise<CloudState | null>;
}

/** True when the cloud holds the file under its own name. */
export async function cloudUploadBinary(
  folder: CloudFolder,
  relPath: string,
  content: Uint8Array,
  contentType: string,
  { replaces, mayLand }: Landing,
): Promise<boolean> {
  const key = keyOf(folder, relPath);
  const file = { destPath: parentOf(key), fileName: leafOf(relPath) || 'file', totalSize: content.length };
  const begun = await jsonOf(
    await askRoute(
      folder,
      'POST /uploads/init',
      {},
      { ...file, contentType, replace: replaces, ...wishFor(folder) },
    ),
  );
  if (typeof begun?.uploadId !== 'string') return false;
  const upload = { upload: begun.uploadId };

  for (let chunkIndex = 0; chunkIndex * CHUNK_BYTES < content.length; chunkIndex++) {
    const data = base64Of(content, chunkIndex * CHUNK_BYTES, CHUNK_BYTES);
    if (!(await sendChunk(folder, upload, { chunkIndex, data }))) return false;
  }
  const seen = await mayLand();
  const done =
    seen && (await askRoute(folder, 'POST /uploads/:upload/complete', upload, { replaces: seen.tag }));
  if (!seen || done?.status === 409) await askRoute(folder, 'DELETE /uploads/:upload', upload);
  if (!done?.ok) return false;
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
): Promise<boolean> {
  if (replaces && (await cloudDeleteFile(folder, wanted))) {
    const renaming = { path: keyOf(folder, landed), newName: leafOf(wanted) };
    if ((await askRoute(folder, 'POST /items/rename', {}, renaming))?.ok) return true;
  }
  await cloudDeleteFile(folder, landed);
  return false;
}

function isSamePath(a: string, b: string): boolean {
  return tidyPath(a).normalize() === tidyPath(b).normalize();
}
