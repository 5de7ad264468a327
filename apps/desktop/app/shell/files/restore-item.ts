// Brings one item back from the trash.
import { parentOf } from '#shared/files/drive-path.ts';
import { parseTrashRestore } from '#shared/files/trash-wrapper.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { moveTargetFor } from '../../drive/files/move/move-target.ts';
import { restoreFromTrash } from '../../drive/files/trash/undo-target.ts';
import { followReturn } from './follow-item.ts';
import { displayNameOf, placeLabel } from './item-name.ts';
import { refreshWorkspaceTree } from './tree/folder-tree.ts';

export interface RestoreOptions {
  /** The item itself, where its entry in the trash stands for a chain of folders. */
  trashedPath?: string;
  name?: string;
  skipConfirm?: boolean;
}

/**
 * A path that does not parse as a trash entry ends the call silently, before the question. The
 * restore itself goes by the parsed target; the options change only the name that is shown, the
 * place that is asked about, and whether anything is asked at all.
 */
export async function handleRestoreItem(path: string, options: RestoreOptions = {}): Promise<void> {
  const target = parseTrashRestore(path);
  if (!target) return;
  const item = options.trashedPath || target.originalPath;
  const name = options.name || displayNameOf(item);
  if (!options.skipConfirm) {
    // A page that has a folder to itself goes back with it.
    const whole = moveTargetFor(item)?.path ?? item;
    // The place is the parent of what goes back: where a page takes its folder along, the question
    // names the place around that folder, not the folder itself.
    const place = placeLabel(parentOf(whole), t('drive.filesLabel'));
    const isSure = await showConfirmOverlay(t('trash.restoreItemBody', { place }), {
      title: t('trash.restoreItemTitle', { name }),
      confirmLabel: t('trash.restoreConfirm'),
      testId: 'restore-item',
    });
    if (!isSure) return;
  }
  const { originalPath } = target;
  // Where the answer lacks a path, the original one stands in, so an item that went back to its
  // old place gives followReturn the same path twice.
  const { ok, itemPath = originalPath, restoredTo = originalPath } = await restoreFromTrash(target);
  if (!ok) return void showToast(t('fileOps.restoreFailed'), { kind: 'error', code: 'restore_failed' });
  followReturn([{ itemPath, restoredTo }]);
  refreshWorkspaceTree();
  showToast(t('trash.restoredToast', { name }), { kind: 'success' });
}
