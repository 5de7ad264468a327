// Folders of an upload that hold nothing: no file makes them as it lands.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { fileNameLike } from '#shared/files/file-name-from.ts';
import { retryWithBackoff } from '#shared/files/folder-sync.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { folderLater, untilLetGo } from './moving-folders.ts';

/** The paths lie below `parentPath`, which may get another name meanwhile. The person is told of those that could not be made. */
export async function makeFolders(parentPath: string, paths: readonly string[]): Promise<void> {
  const missing: string[] = [];
  const parentNow = folderLater(parentPath);
  for (const below of paths) {
    const names = below.split('/').map(fileNameLike);
    const made = await retryWithBackoff(async () => {
      await untilLetGo();
      const path = [parentNow(), ...names].join('/');
      const { success } = await window.veskarune.createFolder(parentOf(path), leafOf(path));
      return success || null;
    });
    if (!made) missing.push(names.at(-1)!);
  }
  if (missing.length === 0) return;
  showToast(translateStandalone('upload.foldersMissing', { names: missing.join(', ') }), { kind: 'error' });
}
