// Asks before something moves, or is copied, from where only some people see it to where everybody in the workspace does; and
// before something moves out of everybody's sight.
import { isInside, parentOf, tidyPath } from '#shared/files/drive-path.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { displayNameOf } from './item-name.ts';
import { folderTree, loadFolderTree } from './tree/folder-tree.ts';

/** Whether these items of a shared workspace may go there: true at once where as many people see them afterwards. */
export async function mayBeSeenThere(
  paths: readonly string[],
  folderPath: string,
  act: 'move' | 'copy',
): Promise<boolean> {
  const folder = tidyPath(folderPath);
  const { slug, name = '' } = activeWorkspace.get() ?? {};
  const topOf = (path: string) => folderTree.get().folders.find((top) => isInside(path, top.path));
  const tops = [folder, ...paths].flatMap((path) => topOf(path) ?? []);
  // One that was made a moment ago tells only once it has been read.
  if (tops.some(({ accessScope }) => !accessScope)) await loadFolderTree();
  const scopeAt = (path: string) => {
    const top = topOf(path);
    // A page beside the folders is for everybody who belongs to the workspace.
    return top ? top.accessScope : path === slug || parentOf(path) === slug ? 'OPEN' : undefined;
  };
  const there = scopeAt(folder);
  // The others keep what is copied.
  if (there !== 'OPEN' && (there !== 'PRIVATE' || act === 'copy')) return true;
  // Beside the folders, the copy of a private one is private, too.
  const staysPrivate = (path: string) => act === 'copy' && folder === slug && parentOf(path) === slug;
  const before = there === 'OPEN' ? 'PRIVATE' : 'OPEN';
  const changing = paths.filter((path) => scopeAt(path) === before && !staysPrivate(path));
  if (changing.length === 0) return true;
  const about = {
    name: displayNameOf(changing[0]!),
    count: changing.length,
    folder: displayNameOf(folder),
    workspace: shownWorkspaceName(name, t),
  };
  const change = there === 'OPEN' ? 'opens' : 'closes';
  const body = act === 'copy' ? 'copyOpens' : change + (changing.length === 1 ? 'One' : 'Many');
  return showConfirmOverlay(t(`scopeChoice.${body}`, about), {
    title: t(`scopeChoice.${act === 'copy' ? 'copyOpens' : change}Title`),
    confirmLabel: t(act === 'copy' ? 'scopeChoice.copyOpensCopy' : 'scopeChoice.opensMove'),
    // Enter has just chosen the folder.
    initialFocus: 'cancel',
  });
}
