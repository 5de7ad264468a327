// The one way out of the open page. Everything that was typed is in hand before the page leaves the screen; writing
// it may take longer.
import { setPlace } from '../place/place.ts';
import { giveUpPage, livePage, setLivePage } from './live-page.ts';
import { openFile } from './open-file.ts';
import { openProblem } from './problem/open-problem.ts';
import { cancelAutosave, draftNow } from './saving/autosave.ts';
import { letDraftGo } from './saving/draft-holder.ts';
import { flushPendingSave } from './saving/flush-save.ts';
import { NOT_SAVED_YET, saveState } from './saving/save-status.ts';

export interface CloseOptions {
  /**
   * The page was deleted, or the person may not see it any more: nothing is written to it, and its frame isn't asked. Where they may be typing,
   * that is done `afterLastWords`.
   */
  discard?: boolean;
}

/** Settles when the page may be replaced by something else. */
export async function closeOpenFile({ discard = false }: CloseOptions = {}): Promise<void> {
  const page = livePage();
  let saving: Promise<unknown> = Promise.resolve();
  if (page && !discard) {
    await new Promise<void>((resolve) => {
      saving = flushPendingSave({ frameGoes: true, afterRead: resolve });
    });
  }
  if (livePage() !== page) return;
  // Should the program end before the write does, or the page come back one day, the words are there.
  draftNow();
  cancelAutosave();
  setLivePage(null);
  if (page) void saving.finally(() => letDraftGo(page));
  if (page && discard) giveUpPage(page);
  openFile.set(null);
  openProblem.set(null);
  saveState.set(NOT_SAVED_YET);
  setPlace({ sourceView: false, previewMode: false });
}
