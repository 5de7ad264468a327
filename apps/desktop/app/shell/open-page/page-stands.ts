// When the page that a window opens on can be written in. What nobody waits for begins after that.
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { place } from '../place/place.ts';
import { openFile } from './open-file.ts';
import { openingPath } from './open-file-path.ts';

/** Who has to wait longer for a page waits for the rest no more. */
const PATIENCE_MS = 5000;
/** A preview never says that it is ready. By then its own code is here. */
const PREVIEW_TAKES_MS = 1000;

/** The same where the page has only been asked for: the code of what nobody looks for yet would come before its own. */
export async function comingPageStands(): Promise<void> {
  if (openingPath.get()) {
    await new Promise<void>((resolve) => {
      const endWaiting = openingPath.subscribe(() => {
        if (openingPath.get()) return;
        endWaiting();
        resolve();
      });
      setTimeout(resolve, PATIENCE_MS);
    });
  }
  await pageStands();
}

/** Settles at once where no page is open. */
export function pageStands(): Promise<void> {
  if (!openFile.get() || editorFrame()?.isReady) return Promise.resolve();
  return new Promise((resolve) => {
    const done = () => {
      endReports();
      clearTimeout(timer);
      resolve();
    };
    const endReports = onFrameReport('frame:ready', done);
    const timer = setTimeout(done, place.get().previewMode ? PREVIEW_TAKES_MS : PATIENCE_MS);
  });
}
