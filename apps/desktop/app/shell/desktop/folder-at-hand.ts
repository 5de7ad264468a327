// Where something new belongs that names no folder: beside the open page, or in the folder that is on screen.
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { mayCreateIn } from '../files/may-create.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';

/**
 * Otherwise the top of the workspace. Undefined without one, and for what is dropped on somebody else's folder that the person may only
 * read: among their own files it would look as if the other had it.
 */
export function folderAtHand({ isDropped = false } = {}): string | undefined {
  const page = openFile.get()?.filePath;
  if (page) return parentOf(page);
  const { folderHubPath, driveFolderPath } = place.get();
  const shown = folderHubPath ?? driveFolderPath;
  if (shown && mayCreateIn(shown)) return shown;
  const top = activeWorkspace.get()?.slug;
  return isDropped && shown && !isInside(shown, top ?? '') ? undefined : top;
}
