// The names that file operations speak of, and the names that new files get from what people type.

import { leafOf, segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import { decoded } from '#shared/text/decoded.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { placeInSentence } from '../../core/workspace/workspace-name.ts';
import { folderNameForPath, pageNameForPath } from '../../drive/model/page-names.ts';

/** Without `isFolder`, a last segment that ends like a file's name counts as a file. */
export function displayNameOf(path: string, isFolder = !namesFile(path)): string {
  const name = isFolder ? folderNameForPath(path) : pageNameForPath(path, translateStandalone);
  return decoded(name || leafOf(path));
}

export function namesFile(path: string): boolean {
  return /\.[a-z\d]+$/i.test(leafOf(path));
}

/** A folder as a message names it: the workspace by its own name. */
export function placeLabel(folderPath: string, top?: string): string {
  const folder = tidyPath(folderPath);
  const workspace = activeWorkspace.get();
  if (folder.includes('/')) return displayNameOf(folder, true);
  if (top !== undefined) return top;
  return folder === workspace?.slug || !folder
    ? placeInSentence(workspace?.name ?? folder, translateStandalone)
    : folder;
}

/** The last segment of the path that an operation ended in, when it is another one than was asked for. */
export function otherNameThan(wanted: string, landedPath: string): string | null {
  const actual = segmentsOf(landedPath).at(-1) ?? wanted;
  return actual === wanted ? null : actual;
}
