// One save of the open page, from "saving" to what came of it. A save that may work a little later is tried again;
// whatever could not be saved is kept as a draft.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { PAGE_FOUND_EVENT, type PageFound, sendWindowEvent } from '../../../core/window-events.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { draftDisplayName } from '../../../drive/files/drafts/page-draft.ts';
import { giveUpPage, type LivePage, livePage } from '../live-page.ts';
import { keepDraft } from './keep-draft.ts';
import { forgetRetry, scheduleRetry } from './retry-save.ts';
import { type SaveStatus, setSaveStatus } from './save-status.ts';
import { type WriteResult, writePage } from './write-page.ts';

const MADE_ANEW_MS = 12_000;

/** Never rejects. `attempt` counts from 0 for the first save of a change. */
export async function runSave(page: LivePage, attempt = 0): Promise<boolean> {
  show(page, 'saving');
  return noteResult(page, await writePage(page), attempt);
}

/** Tells the person what came of a write and does what follows from it. True when the page is saved. */
export function noteResult(page: LivePage, result: WriteResult, attempt = 0): boolean {
  if (result.kind === 'unreachable') {
    scheduleRetry(page, attempt, runSave);
    return false;
  }
  forgetRetry(page);
  if (result.kind === 'saved') {
    show(page, 'saved');
    const { newPath } = result;
    if (newPath) sendWindowEvent(PAGE_FOUND_EVENT, { filePath: page.filePath, newPath } satisfies PageFound);
    if (result.madeAnew) {
      const fileName = draftDisplayName(page.filePath);
      showToast(translateStandalone('save.madeAnew', { fileName }), {
        kind: 'warning',
        durationMs: MADE_ANEW_MS,
      });
    }
    return true;
  }
  if (result.kind === 'conflict') {
    show(page, 'saved');
    // It has come after the page.
    void import('./kept-draft.ts').then(({ offerConflictDraft }) => offerConflictDraft(page));
    return false;
  }
  const signedOut = result.kind === 'signed-out';
  keepDraft(page, signedOut ? 'signin' : undefined);
  // Refused for good: a page that was left is only a draft from now on.
  if (!signedOut) giveUpPage(page);
  show(page, 'error', signedOut ? 'signin' : null);
  return false;
}

function show(page: LivePage, status: SaveStatus, cause: 'signin' | null = null): void {
  if (livePage() === page) setSaveStatus(status, cause);
}
