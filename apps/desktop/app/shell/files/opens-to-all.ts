// Asks before something that only one person sees moves, or is copied, to where everybody in the workspace sees it.
import { isInside, parentOf, tidyPath } from '#shared/files/drive-path.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { displayNameOf } from './item-name.ts';
import { folderTree } from './tree/folder-tree.ts';

/** Whether these items of a shared workspace may go there: true at once where nobody sees more of them afterwards. */
export async function mayBeSeenThere(
  paths: readonly string[],
  folderPath: string,
  act: 'move' | 'copy',
): Promise<boolean> {
  const folder = tidyPath(folderPath);
  const { slug, name = '' } = activeWorkspace.get() ?? {};
  const scopeAt = (path: string) =>
    folderTree.get().folders.find((top) => isInside(path, top.path))?.accessScope;
  // A page beside the folders is for everybody who belongs to the workspace.
  if (folder !== slug && scopeAt(folder) !== 'OPEN') return true;
  // Beside the folders, the copy of a private one is private, too.
  const staysPrivate = (path: string) => act === 'copy' && folder === slug && parentOf(path) === slug;
  const hidden = paths.filter((path) => scopeAt(path) === 'PRIVATE' && !staysPrivate(path));
  if (hidden.length === 0) return true;
  const about = {
    name: displayNameOf(hidden[0]!),
    count: hidden.length,
    workspace: shownWorkspaceName(name, t),
  };
  const isOne = hidden.length === 1;
  const body = act === 'copy' ? 'copyOpens' : isOne ? 'opensOne' : 'opensMany';
  return showConfirmOverlay(t(`scopeChoice.${body}`, about), {
    title: t(act === 'copy' ? 'scopeChoice.copyOpensTitle' : 'scopeChoice.opensTitle'),
    confirmLabel: t(act === 'copy' ? 'scopeChoice.copyOpensCopy' : 'scopeChoice.opensMove'),
    // Enter has just chosen the folder.
    initialFocus: 'cancel',
  });
}
