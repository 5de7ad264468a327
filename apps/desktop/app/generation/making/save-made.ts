// Puts something new where the person wants it. At the top of a workspace it gets a folder to itself, and no file that was
// there is touched.
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { createNamedFile, untitledLabel } from '../../drive/files/new-file.ts';
import { cowritePlace } from '../blank-create/cowriting.ts';
import type { PrivateMade, PrivateMakeDeps, PrivateMakeRequest } from './extension.ts';

/** Makes the file and answers its path, or null. */
export type WriteMade = (folderPath: string, fileName: string) => Promise<string | null>;

/** Null when it can't be saved; then nothing of it is left. */
export async function saveMade(
  request: PrivateMakeRequest,
  deps: PrivateMakeDeps,
  title: string,
  write: WriteMade,
): Promise<PrivateMade | null> {
  deps.signal?.throwIfAborted();
  const { parent, atRoot } = cowritePlace(request, deps.wsSlug);
  const name = fileNameFrom(title) || untitledLabel(deps.t, 'document');
  const folderPath = atRoot ? await newFolder(parent, name) : parent;
  if (!folderPath) return null;
  const path = await write(folderPath, atRoot ? 'index.html' : `${name}.html`).catch(() => null);
  if (path) return { path, folderPath, title };
  if (atRoot) await dropEmptyFolder(folderPath).catch(() => null);
  return null;
}

/** One that somebody has put something into by then stays. */
async function dropEmptyFolder(path: string): Promise<void> {
  const { tree } = await window.veskarune.importFolder(path);
  if (tree?.length === 0) await window.veskarune.deleteItem(path);
}

export function withContent(content: string): WriteMade {
  return async (folderPath, fileName) =>
    (await createNamedFile(folderPath, fileName, { content })).path ?? null;
}

async function newFolder(parent: string, name: string): Promise<string | null> {
  const made = await window.veskarune.createFolder(parent, name, { ensureUnique: true }).catch(() => null);
  return made?.folderPath?.replace(/\/+$/, '') ?? null;
}
