// Saves the open page by itself: two seconds after the last change. What is typed until then is a draft at once, and
// the draft follows the typing closely.
import { createLogger } from '../../../core/log/logger.ts';
import { genActive } from '../../ai-runs/run-status.ts';
import { isUnsaved, type LivePage, livePage } from '../live-page.ts';
import { showSavedState } from '../open-file.ts';
import { keepDraft } from './keep-draft.ts';
import { runSave } from './run-save.ts';

export const AUTOSAVE_MS = 2000;
export const DRAFT_EVERY_MS = 250;
/** Drafts of a huge page take no more than a small part of the shell's time, and so come less often. */
const DRAFT_SHARE = 1 / 100;
const LONGEST_DRAFT_WAIT_MS = 3000;
/** Once the typing rests, its draft waits no longer: then it is in nobody's way. */
const REST_MS = 500;

const log = createLogger('autosave');
let saveTimer: ReturnType<typeof setTimeout> | undefined;
let draftTimer: ReturnType<typeof setTimeout> | undefined;
let restTimer: ReturnType<typeof setTimeout> | undefined;
let nextDraftAt = 0;
const heldPages = new WeakSet<LivePage>();

/** Called for each change of the open page. It costs next to nothing: the page is written out later. */
export function pageEdited(page: LivePage): void {
  const wasUnsaved = isUnsaved(page);
  page.edition++;
  if (isNeverSaved(page)) {
    // Who has just lost the right to write keeps their last letters, too.
    if (wasUnsaved) draftSoon();
    else page.savedEdition = page.edition;
    return;
  }
  showSavedState(page);
  draftSoon();
  clearTimeout(saveTimer);
  saveTimer = setTimeout(() => saveNow(page), AUTOSAVE_MS);
}

/** The same for a change that comes late: once its page was left, nobody else would write it. */
export function pageEditedLate(page: LivePage): void {
  if (livePage() === page || isNeverSaved(page)) {
    pageEdited(page);
    return;
  }
  // The timer is that of the page which is open now.
  page.edition++;
  void runSave(page);
}

/** While an AI changes the page's file, a save would end its work. The page waits; its drafts go on. */
export function holdAutosave(page: LivePage): () => void {
  heldPages.add(page);
  return () => {
    if (heldPages.delete(page)) saveNow(page);
  };
}

export function isAutosaveHeld(page: LivePage): boolean {
  return heldPages.has(page);
}

/** The page is about to be saved by other means, or given up. */
export function cancelAutosave(): void {
  clearTimeout(saveTimer);
}

/** Keeps a draft now, in place of the one that was due. */
export function draftNow(): void {
  clearTimeout(draftTimer);
  clearTimeout(restTimer);
  draftTimer = undefined;
  const page = livePage();
  if (!page) return;
  const began = performance.now();
  keepDraft(page);
  nextDraftAt = Date.now() + waitAfterDraft(performance.now() - began);
}

/** How long the next draft waits after one that took so many milliseconds. */
export function waitAfterDraft(took: number): number {
  return Math.min(LONGEST_DRAFT_WAIT_MS, Math.max(DRAFT_EVERY_MS, took / DRAFT_SHARE));
}

/** The workspace's data files and pages that the person may only view. */
function isNeverSaved(page: LivePage): boolean {
  return page.filePath.includes('/.data/') || page.effectiveRole === 'VIEWER';
}

function saveNow(page: LivePage): void {
  if (livePage() !== page || !isUnsaved(page) || isAutosaveHeld(page)) return;
  if (genActive(page.filePath)) {
    if (log.isEnabled('debug')) log.debug('suppressed: ai generation in flight', page.filePath);
    return;
  }
  void runSave(page);
}

/** Whichever page is open then: one timer serves them all. */
export function draftSoon(): void {
  draftTimer ??= setTimeout(draftNow, Math.max(0, nextDraftAt - Date.now()));
  clearTimeout(restTimer);
  restTimer = setTimeout(draftNow, REST_MS);
}
