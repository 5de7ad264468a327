// Sounds, films and pictures that an explainer's page names beside itself. Whoever wrote the page may have named anything.
import { parentOf } from '#shared/files/drive-path.ts';
import { LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { isOpenToWriters } from '../sharing/page-files.ts';
import type { Place } from '../workspaces/belongings.ts';

/** The file's path below the workspace. Throws where it can't be one, or is closed to whoever asks. */
export function fileBeside(store: LocalStore, page: string, file: string): string {
  const folder = parentOf(page);
  return store.relOf(store.keyOf(folder ? `${folder}/${file}` : file));
}

/**
 * What lies there. Films and pictures of an explainer are shown to others than those for whom they are made: what is closed to anybody who
 * may write in its page isn't there for the page either.
 */
export async function readBeside({ workspace, rel: page }: Place, file: string): Promise<Uint8Array> {
  const rel = fileBeside(workspace.store, page, file);
  if (!isOpenToWriters({ workspace, rel: page }, { workspace, rel }))
    throw new LocalHttpError(404, 'Not Found');
  return workspace.store.readBytes(rel);
}
