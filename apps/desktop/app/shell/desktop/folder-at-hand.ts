// Where something new belongs that names no folder: beside the open page, or in the folder that is on screen.
import { parentOf } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { mayCreateIn } from '../files/may-create.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';

/** Otherwise the top of the workspace. Undefined without one. */
export function folderAtHand(): string | undefined {
  const page = openFile.get()?.filePath;
  if (page) return parentOf(page);
  const { folderHubPath, driveFolderPath } = place.get();
  const shown = folderHubPath ?? driveFolderPath;
  return shown && mayCreateIn(shown) ? shown : activeWorkspace.get()?.slug;
}
