// When the page that a window opens on can be written in. What nobody waits for begins after that.
import { pause } from '../../core/pause.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { isFirstPlaceShown } from '../place/first-place.ts';
import { place } from '../place/place.ts';
import { openFile } from './open-file.ts';
import { openingPath } from './open-file-path.ts';

/** Who has to wait longer for a page waits for the rest no more. */
const PATIENCE_MS = 5000;
/** A preview never says that it is ready. By then its own code is here. */
const PREVIEW_TAKES_MS = 1000;
/** So long may what stands beside a page be missing. */
const BESIDE_WITHIN_MS = 2000;

/** The same where the page has only been asked for: the code of what nobody looks for yet would come before its own. */
export async function comingPageStands(): Promise<void> {
  await openingEnds();
  await pageStands();
}

/**
 * For code of what stands beside a page. In a window that opens on one it comes after the page can be written in, which would wait
 * for it otherwise.
 */
export function besidePage<T>(load: () => Promise<T>): () => Promise<T> {
  return async () => {
    firstPage ??= isFirstPlaceShown.get() ? Promise.resolve() : firstPageStands();
    await firstPage;
    return load();
  };
}

let firstPage: Promise<void> | undefined;

async function firstPageStands(): Promise<void> {
  const stands = async () => {
    await openingEnds();
    // Whoever only reads it doesn't wait to write.
    if (!place.get().previewMode) await pageStands();
  };
  await Promise.race([stands(), pause(BESIDE_WITHIN_MS)]);
}

async function openingEnds(): Promise<void> {
  if (!openingPath.get()) return;
  await new Promise<void>((resolve) => {
    const endWaiting = openingPath.subscribe(() => {
      if (openingPath.get()) return;
      endWaiting();
      resolve();
    });
    setTimeout(resolve, PATIENCE_MS);
  });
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
