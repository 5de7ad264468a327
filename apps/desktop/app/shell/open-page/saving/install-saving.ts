// What happens around the open page that its saving must hear of: the window hides or closes, the connection comes
// back, the person signs in again, another program has changed the file.
import {
  WINDOW_CLOSING_EVENT,
  WINDOW_LEAVING_EVENT,
  type WindowClosing,
} from '#shared/shell/window-closing.ts';
import { loadAhead } from '../../../core/boot/deploy-resilience.ts';
import { windowGoes } from '../../../core/service/api-client.ts';
import { onAuthChange } from '../../../core/session/auth-token.ts';
import { BEFORE_HARD_RECOVER_EVENT, BEFORE_SOFT_RELOAD_EVENT } from '../../../core/window-events.ts';
import { unkeptDrafts } from '../../../drive/files/drafts/page-draft.ts';
import { followTextFiles, openTexts, saveTexts } from '../../../drive/viewer/text/open-texts.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { followChangedFile } from '../changes/reload-page.ts';
import { isUnsaved, type LivePage, livePage, pagesLeft } from '../live-page.ts';
import { pageViewer } from '../page-viewer.ts';
import { draftNow, isAutosaveHeld } from './autosave.ts';
import { flushPendingSave, saveAgain } from './flush-save.ts';
import { isSettledElsewhere } from './keep-draft.ts';
import { runSave } from './run-save.ts';
import { saveState } from './save-status.ts';
import { writeLast } from './write-page.ts';

/** Works until the function that it answers is called. */
export function installSaving(): () => void {
  const stop = new AbortController();
  const on = (target: EventTarget, name: string, hear: (event: Event) => void) =>
    target.addEventListener(name, hear, { signal: stop.signal });

  // Whoever has written the same words elsewhere is asked, also when the connection is going.
  void loadAhead(() => import('./kept-draft.ts'));
  on(document, 'visibilitychange', () => {
    if (document.visibilityState !== 'hidden') return comeBack();
    if (windowGoes.isGoing) return;
    const page = livePage();
    // To look at something else meanwhile is no reason to end the AI's work.
    if (page && isAutosaveHeld(page)) return draftNow();
    leave();
    // A window that is only out of sight has time to ask its frame for the last letters.
    void flushPendingSave({ isAway: true });
  });
  /** What was being typed has become a part of the page, and the page's frame doesn't know. */
  let isFrameBehind = false;
  on(window, 'pageshow', () => {
    windowGoes.isGoing = false;
    saveLivePage();
    // Whoever goes back may find the window just as it was.
    if (isFrameBehind) pageViewer.current?.reload();
    isFrameBehind = false;
  });
  on(window, 'pagehide', () => {
    windowGoes.isGoing = true;
    const page = livePage();
    const edition = page?.edition;
    // Its frame can't end it any more.
    page?.takeTyped();
    isFrameBehind = page?.edition !== edition;
    draftNow();
    for (const one of unsavedPages()) if (one === page || !isSettledElsewhere(one)) writeLast(one);
    void saveTexts();
  });
  on(window, WINDOW_LEAVING_EVENT, (event) => {
    // Letters typed just now may still be in the frame.
    if (hasUnsavedWork() || (livePage() && navigator.userActivation.isActive)) event.preventDefault();
  });
  on(window, WINDOW_CLOSING_EVENT, (event) => {
    const { waitUntil } = (event as CustomEvent<WindowClosing>).detail;
    waitUntil(flushPendingSave({ all: true }));
  });
  // The browser asks whether to leave all the same.
  on(window, 'beforeunload', (event) => {
    // Until the next page begins to come, the last letters still find their way here, and into the draft.
    if (livePage()) void flushEditorWriting();
    if (holdsOnlyCopy()) event.preventDefault();
  });
  // Who goes from the page to a search types on: the browser sends the keys there only once all that hear of it are done.
  on(window, 'focus', () => setTimeout(comeBack));
  on(window, 'online', saveAgain);
  // A page that reloads itself would lose the last second.
  for (const name of [BEFORE_SOFT_RELOAD_EVENT, BEFORE_HARD_RECOVER_EVENT]) {
    on(window, name, (event) => {
      if (hasUnsavedWork()) event.preventDefault();
    });
  }
  const endAuth = onAuthChange((token) => {
    const page = livePage();
    if (token && page && saveState.get().cause === 'signin') void runSave(page);
  });
  return () => {
    stop.abort();
    endAuth();
  };
}

/** The window may never come back: what was typed is a draft now, and the save doesn't wait for its time. */
function leave(): void {
  draftNow();
  saveLivePage();
  void saveTexts();
}

function saveLivePage(): void {
  const page = livePage();
  if (page && isUnsaved(page)) void runSave(page);
}

function comeBack(): void {
  void followChangedFile();
  followTextFiles();
  // Nobody waits for it: it only clears away.
  void loadAhead(async () => (await import('./reconcile-drafts.ts')).reconcileDrafts());
}

function hasUnsavedWork(): boolean {
  const page = livePage();
  return page !== null && isUnsaved(page);
}

function unsavedPages(): LivePage[] {
  return [livePage(), ...pagesLeft()].filter((page) => page !== null && isUnsaved(page)) as LivePage[];
}

/** Words that neither their file nor the device has taken: with the window, they would be gone. */
function holdsOnlyCopy(): boolean {
  const unsaved = [...unsavedPages(), ...[...openTexts].filter(({ isSaved }) => !isSaved)];
  return unsaved.some((one) => unkeptDrafts.get().has(one.filePath));
}
