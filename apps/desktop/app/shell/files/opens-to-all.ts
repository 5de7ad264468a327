// Asks before something that only one person sees moves to where everybody in the workspace does.
import { isInside, tidyPath } from '#shared/files/drive-path.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { displayNameOf } from './item-name.ts';
import { folderTree } from './tree/folder-tree.ts';

/** Whether these items of a shared workspace may go there: true at once where nobody sees more of them afterwards. */
export async function mayBeSeenThere(paths: readonly string[], folderPath: string): Promise<boolean> {
  const folder = tidyPath(folderPath);
  const { slug, name = '' } = activeWorkspace.get() ?? {};
  const scopeAt = (path: string) =>
    folderTree.get().folders.find((top) => isInside(path, top.path))?.accessScope;
  // A page beside the folders is for everybody who belongs to the workspace.
  if (folder !== slug && scopeAt(folder) !== 'OPEN') return true;
  const hidden = paths.filter((path) => scopeAt(path) === 'PRIVATE');
  if (hidden.length === 0) return true;
  const about = {
    name: displayNameOf(hidden[0]!),
    count: hidden.length,
    workspace: shownWorkspaceName(name, t),
  };
  return showConfirmOverlay(t(hidden.length === 1 ? 'scopeChoice.opensOne' : 'scopeChoice.opensMany', about), {
    title: t('scopeChoice.opensTitle'),
    confirmLabel: t('scopeChoice.opensMove'),
    // Enter has just chosen the folder.
    initialFocus: 'cancel',
  });
}
