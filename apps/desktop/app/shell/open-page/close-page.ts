// The one way out of the open page. Everything that was typed is in hand before the page leaves the screen; writing
// it may take longer.
import { setPlace } from '../place/place.ts';
import { livePage, setLivePage } from './live-page.ts';
import { openFile } from './open-file.ts';
import { openProblem } from './problem/open-problem.ts';
import { draftNow } from './saving/autosave.ts';
import { flushPendingSave } from './saving/flush-save.ts';
import { NOT_SAVED_YET, saveState } from './saving/save-status.ts';

export interface CloseOptions {
  /** The page was deleted, or the person may not see it any more: nothing of it is saved. */
  discard?: boolean;
}

/** Settles when the page may be replaced by something else. */
export async function closeOpenFile({ discard = false }: CloseOptions = {}): Promise<void> {
  const page = livePage();
  if (page && !discard) {
    await new Promise<void>((resolve) => void flushPendingSave({ afterRead: resolve }));
    // Should the program end before the write does, the draft is there.
    if (livePage() === page) draftNow();
  }
  if (livePage() !== page) return;
  setLivePage(null);
  openFile.set(null);
  openProblem.set(null);
  saveState.set(NOT_SAVED_YET);
  setPlace({ sourceView: false, previewMode: false });
}
