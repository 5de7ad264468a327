// When the page that a window opens on can be written in. What nobody waits for begins after that.
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { openFile } from './open-file.ts';

/** A preview never says that it is ready. */
const PATIENCE_MS = 5000;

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
    const timer = setTimeout(done, PATIENCE_MS);
  });
}
