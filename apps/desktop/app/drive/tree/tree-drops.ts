// Dragging in the folder tree: its rows, items of the drive's lists, and files of the computer.
import type { DragEvent } from 'react';
import { showToast } from '../../core/kit/notices/notices.ts';
import { FILE_DROP_EVENT, type FileDrop, sendWindowEvent } from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { DRAGGED_PATH, draggedPaths, noteDrag } from '../browser/dragging.ts';
import { besideOthers } from '../uploads/free-name.ts';
import { folderLater } from '../uploads/moving-folders.ts';
import { readDrop, withoutHidden } from '../uploads/upload-drop.ts';
import { dropRefusal, isValidDropTarget, setDragSource } from './rules/drop-rules.ts';
import type { TreeHost } from './tree-host.ts';

const REFUSALS = { 'other-workspace': 'fileOps.moveCrossWorkspace', 'into-itself': 'fileOps.moveIntoSelf' };

/** The drive's lists take the row, too. */
export function startRowDrag(event: DragEvent, path: string): void {
  const { dataTransfer } = event;
  dataTransfer.setData('text/plain', path);
  dataTransfer.setData(DRAGGED_PATH, path);
  dataTransfer.effectAllowed = 'move';
  noteDrag(event, [path]);
  setDragSource(path);
}

/** Takes a drag that is over a folder, and shows whether it may land. Answers the folder when it may. */
export function dragOverFolder(event: DragEvent, folder: string, takesItems: boolean): string | null {
  event.preventDefault();
  const isValid = takesItems && isValidDropTarget(folder, true);
  // Files of the computer stay where they are, and some systems don't let them be "moved".
  const effect = event.dataTransfer.types.includes('Files') ? 'copy' : 'move';
  event.dataTransfer.dropEffect = isValid ? effect : 'none';
  return isValid ? folder : null;
}

/** Takes a drop. Without a folder that takes it, nothing comes of it. */
export function takeDrop(event: DragEvent, folder: string | null, host: TreeHost): void {
  event.preventDefault();
  setDragSource('');
  if (!folder) return;
  if (event.dataTransfer.files.length > 0) return void sendFiles(event.dataTransfer, folder, host);
  for (const path of draggedPaths(event)) {
    const refusal = dropRefusal(path, folder);
    if (refusal === 'in-place' || host.isLocked?.(path)) continue;
    if (refusal) showToast(t(REFUSALS[refusal]), { kind: 'error', code: 'move_failed' });
    else host.onMoveItem?.(path, folder);
  }
}

/** A dropped folder arrives as it is, but for what is hidden in it, and beside one of the same name. Reading it can take a while. */
async function sendFiles(drop: DataTransfer, folder: string, host: TreeHost): Promise<void> {
  const folderNow = folderLater(folder);
  const dropped = withoutHidden(await readDrop(drop));
  // Loose files wait for no look into the folder.
  const taken = (dropped.hadFolder && (await host.namesIn?.(folderNow()))) || [];
  const { files, relPaths, emptyFolders, hadFolder } = besideOthers(dropped, taken);
  const placed = hadFolder ? files.map((file, at) => ({ file, relPath: relPaths[at]! })) : files;
  if (files.length + emptyFolders.length === 0) return;
  const sent = { files: placed, emptyFolders, destPath: folderNow() };
  sendWindowEvent(FILE_DROP_EVENT, sent satisfies FileDrop);
}
