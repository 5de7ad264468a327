// What uploads bring is shown where it lands, in this window and in the person's others. It follows a folder that is renamed
// meanwhile.
import { segmentsOf } from '#shared/files/drive-path.ts';
import { UPLOAD_COMPLETE_EVENT, type UploadsLanded } from '../../../core/window-events.ts';
import { holdUploads } from '../../../drive/uploads/moving-folders.ts';
import { moveUploads } from '../../../drive/uploads/upload-file.ts';
import { installUploadQueue, stopUploadsInto } from '../../../drive/uploads/upload-queue.ts';
import { notifyFileCreated } from '../file-news.ts';
import { onPathGone, onPathMove, pauseDuringMoves } from '../path-moves.ts';
import { refreshTreeForPath } from '../tree/folder-tree.ts';

/** Works until the function that it answers is called. */
export function followUploads(): () => void {
  // A file that begins to arrive during the move would make the folder at its old place again.
  const ends = [
    installUploadQueue(),
    onPathMove(moveUploads),
    onPathGone(stopUploadsInto),
    pauseDuringMoves(holdUploads),
  ];
  const onLanded = (event: Event): void => {
    const { destinations } = (event as CustomEvent<UploadsLanded>).detail;
    // The tree is read by top-level folders: many folders of one upload are one reading.
    const tops = new Set(destinations.map((path) => segmentsOf(path).slice(0, 2).join('/')));
    for (const path of tops) {
      void refreshTreeForPath(path);
      notifyFileCreated(path);
    }
  };
  window.addEventListener(UPLOAD_COMPLETE_EVENT, onLanded);
  return () => {
    window.removeEventListener(UPLOAD_COMPLETE_EVENT, onLanded);
    for (const end of ends) end();
  };
}
