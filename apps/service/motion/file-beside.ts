// Sounds, films and pictures that an explainer's page names beside itself. Whoever wrote the page may have named anything.
import { parentOf } from '#shared/files/drive-path.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

/** The file's path below the workspace. Throws where it can't be one, or is closed to whoever asks. */
export function fileBeside(store: LocalStore, page: string, file: string): string {
  const folder = parentOf(page);
  return store.relOf(store.keyOf(folder ? `${folder}/${file}` : file));
}
