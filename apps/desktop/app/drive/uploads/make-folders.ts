// Folders of an upload that hold nothing: no file makes them as it lands.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { fileNameLike } from '#shared/files/file-name-from.ts';
import { retryWithBackoff } from '#shared/files/folder-sync.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';

/** The paths lie below `parentPath`. The person is told of those that could not be made. */
export async function makeFolders(parentPath: string, paths: readonly string[]): Promise<void> {
  const missing: string[] = [];
  for (const below of paths) {
    const path = [parentPath, ...below.split('/').map(fileNameLike)].join('/');
    const made = await retryWithBackoff(async () => {
      const { success } = await window.veskarune.createFolder(parentOf(path), leafOf(path));
      return success || null;
    });
    if (!made) missing.push(leafOf(path));
  }
  if (missing.length === 0) return;
  showToast(translateStandalone('upload.foldersMissing', { names: missing.join(', ') }), { kind: 'error' });
}
