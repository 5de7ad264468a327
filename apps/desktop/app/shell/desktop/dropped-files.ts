// Files and folders dropped anywhere on the window are uploaded beside the open page, or to the folder that is on screen.
// A place that takes drops itself has the first say. Pages take none: as long as files are over the window, their frames let them pass.
import { track } from '../../core/analytics/track.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { FILE_DROP_EVENT, type FileDrop, sendWindowEvent } from '../../core/window-events.ts';
import { besideOthers } from '../../drive/uploads/free-name.ts';
import { folderLater } from '../../drive/uploads/moving-folders.ts';
import { readDrop } from '../../drive/uploads/upload-drop.ts';
import { queueUploads } from '../../drive/uploads/upload-queue.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { namesIn } from '../files/uploads/names-in.ts';
import { folderAtHand } from './folder-at-hand.ts';

/** A picture of the app's own that is dragged carries a file, too. */
export function isUploadDrag(types: readonly string[], beganInside: boolean): boolean {
  return !beganInside && types.includes('Files');
}

export function installDroppedFiles(signal: AbortSignal): void {
  let beganInside = false;
  const on = (
    name: 'dragstart' | 'dragend' | 'dragenter' | 'dragover' | 'drop',
    hear: (event: DragEvent) => void,
  ) => window.addEventListener(name, hear, { signal });

  on('dragstart', ({ defaultPrevented }) => (beganInside = !defaultPrevented));
  on('dragend', () => (beganInside = false));
  const endHearing = onFrameReport('files:over', () => !beganInside && passFrames());
  signal.addEventListener('abort', endHearing);
  on('dragenter', ({ dataTransfer }) => {
    if (dataTransfer && isUploadDrag(dataTransfer.types, beganInside)) passFrames();
  });
  on('dragover', (event) => {
    const drag = event.dataTransfer;
    if (drag && isUploadDrag(drag.types, beganInside)) passFrames();
    if (event.defaultPrevented || !drag || !isUploadDrag(drag.types, beganInside)) return;
    // Also where it is refused: left to the browser, the file would be shown in place of the program.
    event.preventDefault();
    drag.dropEffect = destination() ? 'copy' : 'none';
  });
  on('drop', (event) => {
    const drop = event.dataTransfer;
    const isUpload = drop && isUploadDrag(drop.types, beganInside);
    beganInside = false;
    if (!isUpload || event.defaultPrevented) return;
    event.preventDefault();
    const folder = destination();
    if (folder) void upload(drop, folder);
  });
}

const log = createLogger('drop');
let passing: ReturnType<typeof setTimeout> | undefined;
/** Browsers tell several times a second that something is still dragged. */
const OVER_MS = 1000;

/** Left to the browser, a file that is dropped on a page would be shown in place of it. */
function passFrames(): void {
  const mark = (isOver: boolean) => document.documentElement.toggleAttribute('data-files-over', isOver);
  mark(true);
  clearTimeout(passing);
  passing = setTimeout(mark, OVER_MS, false);
}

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
