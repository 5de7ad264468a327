// Makes the pages of designs ready for the reel, one at a time and with a pause after each: reading and rewriting a whole page takes
// a moment in which nothing else could move.
import { useEffect, useRef, useState } from 'react';
import { isElectron } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { lightPage } from '../previews/light-page.ts';
import { loadPreview, serviceOrigin } from '../previews/load.ts';
import { type KitPalette, kitPalette } from '../previews/palette.ts';
import { drawnFace, personalisePreview } from '../previews/personalise.ts';
import { usePreviewCopy } from '../previews/sample-copy.ts';
import { calmSkeleton, docPreview, isDocPreview, stillFace } from './still-page.ts';

export const PREP_GAP_MS = 60;
const WITHOUT_FRAMES_MS = 16;

const log = createLogger('design-reel');
/**
 * One queue for all faces of all sheets. With it goes isBusy, which is true from the moment a job
 * is taken until the pause after it is over.
 */
const jobs: (() => void)[] = [];
let isBusy = false;

export function schedulePrep(job: () => void): void {
  jobs.push(job);
  pumpPrep();
}

/**
 * Takes the next job if none is under way. A call while busy can simply return, because the timer
 * set after the running job calls this again.
 */
function pumpPrep(): void {
  const job = isBusy ? undefined : jobs.shift();
  if (!job) return;
  isBusy = true;
  const run = () => {
    try {
      job();
    } catch (error) {
      log.warn('[design-reel] prepare failed', String(error).slice(0, 120));
    }
    // Set outside the try, so a job that throws still frees the queue; otherwise isBusy would stay
    // true and no later page would be prepared.
    setTimeout(() => {
      isBusy = false;
      pumpPrep();
    }, PREP_GAP_MS);
  };
  if (typeof requestAnimationFrame === 'function') requestAnimationFrame(run);
  else setTimeout(run, WITHOUT_FRAMES_MS);
}

export interface PreparedFace extends KitPalette {
  /** The whole page. */
  doc: string;
}

/** Null until it is ready, and without an address. */
export function usePreparedFace(
  address: string | null,
  title: string,
  onFailed: () => void,
): PreparedFace | null {
  const copy = usePreviewCopy(title);
  const [face, setFace] = useState<PreparedFace | null>(null);
  const failed = useRef(onFailed);
  // Renewed at every render, so the latest callback is called without being a dependency that
  // would load the page again.
  failed.current = onFailed;
  useEffect(() => {
    setFace(null);
    if (!address) return;
    let isWanted = true;
    void loadPreview(address).then((html) => {
      if (!isWanted) return;
      if (html === null) return failed.current();
      schedulePrep(() => {
        // Asked a second time because the face may have changed or gone while the job waited. A
        // queued job can't be withdrawn; it ends here instead.
        if (!isWanted) return;
        const baseHref = isElectron() ? `${serviceOrigin()}/` : undefined;
        const { text, putBack } = lightPage(html);
        const calm = calmSkeleton(personalisePreview(text, title, { copy, baseHref }));
        const page = drawnFace(stillFace(isDocPreview(address) ? docPreview(calm) : calm));
        // The colours are read from the text as it was before the person's words went in, and
        // putBack comes last, on the page that has been through all the rewriting.
        setFace({ ...kitPalette(text), doc: putBack(page) });
      });
    });
    return () => {
      isWanted = false;
    };
  }, [address, title, copy]);
  return face;
}
