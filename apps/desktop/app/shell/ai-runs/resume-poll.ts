// A page that is opened while the service is still writing it: it is watched until its marker says how that has ended.
import { parentOf } from '#shared/files/drive-path.ts';
import type { GenMarker } from '#shared/service/generation.ts';
import { type StopWatch, watchStop } from '../../ai-partner/element-edit/watch-stop.ts';
import { beginGenWait, settleGenWait } from '../../core/engagement/generation-wait.ts';
import { classifyAiError } from '../../core/service/ai-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { clearAiGenStart, readAiGenStart } from '../../generation/persistence/generation-start.ts';
import { interruptedPage } from '../../generation/persistence/interrupted-partial.ts';
import { displayNameOf } from '../files/item-name.ts';
import { mayEdit, type OpenFile, openFile } from '../open-page/open-file.ts';
import { isBeingWritten } from '../open-page/saving/generated-content.ts';
import { buildMaterials } from './build-materials.ts';
import { unfinishedBuilds } from './build-place.ts';
import { noteFailedRun } from './failed-run.ts';
import { readWholePage } from './land-edit.ts';
import { lastBuildOf } from './later-try.ts';
import { markerAtEnd } from './marker-poll.ts';
import { aiRunning, aiTarget, clearStatus } from './run-status.ts';
import { giveBackPage, reopenIfOpen, showWorking, watchPage } from './run-steps.ts';
import { tellFinished } from './tell-finished.ts';

/** Follows the page that has just been opened, for as long as it stays open. */
export async function resumeGeneration(file: OpenFile): Promise<void> {
  const { filePath, opening } = file;
  const isWaitedFor = () => openFile.get()?.opening === opening;
  // A page that this window writes itself is watched already.
  if (!isWaitedFor() || aiTarget.get().path === filePath) return;
  const stop = watchStop();
  if (!aiRunning.get().active) showUntilClosed(file, stop);
  const startedAt = readAiGenStart(filePath);
  if (startedAt) beginGenWait(filePath, 'folder', { startedAt });

  const marker = await markerAtEnd(filePath, stop, { isWaitedFor });
  if (!marker) return;
  // It may have been renamed meanwhile.
  const path = openFile.get()?.filePath ?? filePath;
  const isDone = marker.status === 'done';
  settleGenWait(filePath, isDone ? 'succeeded' : marker.status === 'cancelled' ? 'cancelled' : 'failed');
  clearAiGenStart(filePath);
  if (isDone) tellFinished(path);
  if (!isDone && mayEdit(file)) await hydrateFailedAiFromMarker(path, marker);
  if (isWaitedFor()) await reopenIfOpen(openFile.get()!.filePath);
}

/** The page no longer says that it is being written, and the recovery card tells what the marker knows. */
export async function hydrateFailedAiFromMarker(filePath: string, marker: GenMarker): Promise<void> {
  const file = await readWholePage(filePath);
  // Without a connection there is no marker either; or the page has been finished after all.
  if (!file || (marker.status === null && !isBeingWritten(file.text))) return;
  const written = isBeingWritten(file.text) ? interruptedPage(file.text) : file.text;
  if (written !== file.text) await window.veskarune.writeFile(filePath, written, file.revision).catch(() => {});
  const folderPath = parentOf(filePath);
  unfinishedBuilds.set(folderPath, { folderPath, filePath, madeFolder: false, written });
  const { aiPrompt = '', originalPrompt = aiPrompt, error } = marker;
  const stopped = marker.status === 'cancelled';
  const { kind, message } = error
    ? classifyAiError(error)
    : { kind: 'unknown', message: t(stopped ? 'aiRecovery.stoppedHint' : 'aiRecovery.lostHint') };
  const failed = {
    kind: 'file' as const,
    folderPath,
    filePath,
    aiPrompt,
    originalPrompt,
    stopped,
    errorKind: kind,
    errorMessage: message,
    attemptCount: 1,
    materialIds: buildMaterials(folderPath),
    when: Date.now(),
  };
  noteFailedRun(failed, lastBuildOf(filePath));
}

/** The page grows as its room hears of it. Who leaves it stops nothing with the next run's Stop. */
function showUntilClosed({ filePath, opening, content }: OpenFile, stop: StopWatch): void {
  showWorking(t('aiStatus.writing', { name: displayNameOf(filePath) }));
  watchPage(filePath, content);
  let path = filePath;
  const end = openFile.subscribe(() => {
    const file = openFile.get();
    if (file?.opening === opening) {
      path = file.filePath;
      return watchPage(path, file.content);
    }
    end();
    stop.dispose();
    clearStatus();
    giveBackPage(path);
  });
}
