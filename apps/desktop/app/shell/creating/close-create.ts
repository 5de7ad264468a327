// Closing the create overlay, at whichever stage the flow is, and where the person is afterwards. A build that is running
// goes on; a request that came to nothing is kept for the next time.

import { isDriveDest } from '../../core/address/workspace-view.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { recallStreamRequest } from '../../create/composer/request-recall.ts';
import { resolveCreateExit } from '../../create/doors/entry-and-exit.ts';
import { parkPendingKind } from '../../create/onboarding/feed-stash.ts';
import { noteFlowEnd, recordFlowAction } from '../../create/run-log/run-log.ts';
import { discardStoppedBuild } from '../ai-runs/build-place.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openFolderHub, showDrive } from '../place/landing.ts';
import { setPlace } from '../place/place.ts';
import { onGoHome } from '../rail/rail-callbacks.ts';
import { giveBackMaterials } from './attached-materials.ts';
import { aiFolderOverlay } from './create-panel.ts';
import { createSessionId } from './create-session.ts';
import { endCreateFlow } from './end-create-flow.ts';
import { takeCreateEntry } from './flow/create-entry.ts';
import {
  cancelWorkspacePicker,
  createFlow,
  galleryOffer,
  rememberedBuild,
  type StreamRun,
  setFlow,
} from './flow/flow-state.ts';
import { intake, setIntakePrompt } from './flow/intake.ts';
import { composerSeed, pendingPrompt } from './flow/pending-prompt.ts';
import { watchedRun } from './stream/watched-run.ts';

export async function closeCreateOverlay(): Promise<void> {
  const { run, done, kitPicker, kitSearch } = createFlow.get();
  if (done) {
    const wasStopped = done.failCode === 'cancelled';
    endAndClose({ reason: 'close-finished' });
    if (done.failed || wasStopped) giveBackFiles(run);
    if (wasStopped && run?.folder && leavesPart(run)) await discardStoppedBuild(run.folder).catch(() => {});
    return leaveCreateFlow(!done.failed && !wasStopped, run?.folder);
  }

  const offer = galleryOffer.get();
  if (aiRunning.get().active && !offer && !kitPicker && !kitSearch) {
    noteFlowEnd('close-mid-build', true);
    rememberedBuild.set(run && { run, cs: createSessionId.get() });
    setFlow({ run: null });
    takeCreateEntry();
    return leaveCreateFlow(false);
  }

  // The title of a site that is being copied is no request.
  const typed = (!run?.customize && run?.prompt) || intake.get().prompt || pendingPrompt();
  if (kitPicker) recordFlowAction('gallery_cancel');
  galleryOffer.set(null);
  offer?.cancel()?.stop();
  endAndClose({ reason: 'cancel', cancelled: true });
  cancelWorkspacePicker();
  if (typed) composerSeed.set(typed);
  giveBackFiles(run);
  return leaveCreateFlow(false);
}

/**
 * Changes, pictures and films leave nothing half made when they are stopped. What a build has left in their folder before is the
 * person's: they have kept it.
 */
function leavesPart({ kind }: StreamRun): boolean {
  return kind === 'page' && !watchedRun.get()?.isEdit;
}

/** The composer still has the words of a request that came to nothing. What was attached to it goes with them. */
function giveBackFiles(run: StreamRun | null): void {
  const isKept = run && recallStreamRequest()?.trim() === run.prompt.trim();
  if (isKept) giveBackMaterials(run.materialIds ?? []);
}

/** To what was built, or back to where the flow began. */
export async function leaveCreateFlow(finished: boolean, buildFolder?: string | null): Promise<void> {
  const activeWsId = activeWorkspace.get()?.id;
  const exit = resolveCreateExit({ finished, buildFolder, entry: takeCreateEntry(), activeWsId });
  if (exit.kind === 'folder') await showDrive('files', exit.path);
  else if (exit.kind === 'folderHub') await openFolderHub(exit.path);
  else if (exit.kind === 'drive' && isDriveDest(exit.dest)) await showDrive(exit.dest, exit.at);
  else if (exit.kind === 'feed') location.assign('/feed');
  else if (exit.kind !== 'file') await onGoHome();
  else if (openFile.get()?.filePath !== exit.path) await handleOpenFilePath(exit.path, { explicit: true });
}

function endAndClose(end: Parameters<typeof endCreateFlow>[0]): void {
  endCreateFlow(end);
  parkPendingKind(null);
  aiFolderOverlay.set(null);
  setIntakePrompt(null);
  setPlace({ createOverlayOpen: false });
}
