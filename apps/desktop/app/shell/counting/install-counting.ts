// Joins the shell with the counting of what people do: where they are, what kind of page they have open, and whether
// they come back.

import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { reportSecondWeekReturn } from '../../core/ads/conversions.ts';
import { armSitePixels } from '../../core/ads/pixels.ts';
import { enterSegment, setGenerationWriting, setPageKind } from '../../core/engagement/segments.ts';
import { isAppShell } from '../../core/host/host.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import { noteBurstElementEdit, noteBurstUndoState } from '../../editor/reports/edit-bursts.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { aiRunning, aiTarget, genActive } from '../ai-runs/run-status.ts';
import { pageIdentity } from '../open-page/changes/page-identity.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';

/** Works until the function that it answers is called. */
export function installCounting(): () => void {
  // Every entry is a function that ends one subscription, so whatever is added here also ends with
  // the returned function. openFile stands in both lists: another open file changes the place told
  // and can change whether the AI counts as writing.
  const ends = [
    ...[openFile, pageIdentity, place, openOverlays, session].map((store) => store.subscribe(tellPlace)),
    ...[aiRunning, aiTarget, openFile].map((store) =>
      store.subscribe(() => setGenerationWriting(isAiWriting())),
    ),
    onFrameReport('undo-state', (state) => noteBurstUndoState(state, isAiWriting())),
    onFrameReport('element-edit-event', (change) => noteBurstElementEdit(change, isAiWriting())),
    session.subscribe(tellReturn),
    armSitePixels(),
  ];
  // Told once by hand, so that the state found at the start counts without waiting for a store to
  // change.
  tellPlace();
  tellReturn();
  return () => {
    for (const end of ends) end();
  };
}

/**
 * The opening whose page kind was told last. It outlives the install, being kept by the module.
 */
let readOpening = 0;

function tellPlace(): void {
  const file = openFile.get();
  // A Map keeps the order of insertion, so the last key is the overlay that was added last; null
  // when none is open.
  const dialog = [...openOverlays.get().keys()].at(-1) ?? null;
  const { driveDest, createOverlayOpen, mainPageOpen } = place.get();
  // The order decides: a missing user outweighs an open file, and an open file outweighs the
  // create overlay and the main page.
  if (!session.get().user) enterSegment('sign-in');
  else if (file) {
    // tellPlace runs on many store changes, but the HTML is looked through once per opening; later
    // edits of the same opening leave the kind as told.
    if (file.opening !== readOpening) {
      readOpening = file.opening;
      setPageKind(pageKindOfHtml(file.content));
    }
    enterSegment('editor', { mode: viewMode(), pageId: pageIdentity.get().pageId, dialog });
  } else if (createOverlayOpen) enterSegment('create', { dialog });
  else if (mainPageOpen) enterSegment('home', { dialog });
  else enterSegment('drive', { mode: driveDest, dialog });
}

function viewMode(): string {
  const { sourceView, previewMode, fullscreenPreview } = place.get();
  if (sourceView) return 'source';
  return fullscreenPreview ? 'fullscreen' : previewMode ? 'preview' : 'edit';
}

function tellReturn(): void {
  const { user, authChecked } = session.get();
  if (user && authChecked && !isAppShell()) void reportSecondWeekReturn(user);
}

/**
 * Only a run on the open file counts; one that writes elsewhere leaves this false.
 */
function isAiWriting(): boolean {
  const file = openFile.get();
  return file !== null && genActive(file.filePath);
}
