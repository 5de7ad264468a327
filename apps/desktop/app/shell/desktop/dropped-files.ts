// Files and folders dropped anywhere on the window are uploaded beside the open page, or to the folder that is on screen.
import { track } from '../../core/analytics/track.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { FILE_DROP_EVENT, type FileDrop, sendWindowEvent } from '../../core/window-events.ts';
import { besideOthers } from '../../drive/uploads/free-name.ts';
import { folderLater } from '../../drive/uploads/moving-folders.ts';
import { readDrop } from '../../drive/uploads/upload-drop.ts';
import { queueUploads } from '../../drive/uploads/upload-queue.ts';
import { namesIn } from '../files/uploads/names-in.ts';
import { takeDroppedFiles } from './dragged-files.ts';
import { folderAtHand } from './folder-at-hand.ts';

export function installDroppedFiles(signal: AbortSignal): void {
  takeDroppedFiles({ destination, take: (drop, folder) => void upload(drop, folder) }, signal);
}

const log = createLogger('drop');
/** None while a dialog is open: whoever drops something there means that, not the folder below. */
function destination(): string | undefined {
  if (openOverlays.get().has('upload') || isDialogOpen()) return undefined;
  return folderAtHand({ isDropped: true });
}

async function upload(drop: DataTransfer, folder: string): Promise<void> {
  const hadFiles = drop.files.length > 0;
  const folderNow = folderLater(folder);
  const dropped = await readDrop(drop);
  // Loose files wait for no look into the folder.
  const taken = dropped.hadFolder ? await namesIn(folderNow()) : [];
  const { files, relPaths, emptyFolders, hadFolder } = besideOthers(dropped, taken);
  if (files.length + emptyFolders.length === 0) {
    if (hadFiles && !hadFolder) log.info('[drop] dragged text, not an upload');
    return;
  }
  const placed = hadFolder ? files.map((file, place) => ({ file, relPath: relPaths[place]! })) : files;
  queueUploads(placed, folderNow());
  if (emptyFolders.length > 0)
    sendWindowEvent(FILE_DROP_EVENT, { files: [], emptyFolders, destPath: folderNow() } satisfies FileDrop);
  if (!hadFolder) return;
  track('upload_folder', { status: 'succeeded', properties: { fileCount: files.length, source: 'drag_drop' } });
}
