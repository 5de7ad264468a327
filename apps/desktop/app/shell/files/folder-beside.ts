import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { MEDIA_FOLDER, wholeItemPath } from '../../drive/model/page-folder.ts';
import { folderTree } from './tree/folder-tree.ts';

/**
 * Where something new goes that is put beside a page, or beside a picture that it shows. A page that has a folder to itself
 * keeps it so, unless only some people see that folder: beside it, everybody would see what is new.
 */
export function folderBeside(path: string): string {
  const own = parentOf(path);
  if (leafOf(own) === MEDIA_FOLDER) return folderBeside(`${parentOf(own)}/index.html`);
  const tree = folderTree.get();
  const whole = wholeItemPath(path, tree);
  const scope = tree.folders.find((folder) => folder.path === whole)?.accessScope;
  const isKept = scope === 'PRIVATE' && activeWorkspace.get()?.kind === 'STANDARD';
  return isKept ? own : parentOf(whole);
}
