// A page that is opened while the service is still writing it: it is watched until its marker says how that has ended.
import { parentOf } from '#shared/files/drive-path.ts';
import type { GenMarker } from '#shared/service/generation.ts';
import { watchStop } from '../../ai-partner/element-edit/watch-stop.ts';
import { beginGenWait, settleGenWait } from '../../core/engagement/generation-wait.ts';
import { classifyAiError } from '../../core/service/ai-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { cancelServerGenMarker, queryServerGenMarker } from '../../generation/persistence/generation-marker.ts';
import { clearAiGenStart, readAiGenStart } from '../../generation/persistence/generation-start.ts';
import { interruptedPage } from '../../generation/persistence/interrupted-partial.ts';
import { displayNameOf } from '../files/item-name.ts';
import { mayEdit, type OpenFile, openFile } from '../open-page/open-file.ts';
import { isBeingWritten } from '../open-page/saving/generated-content.ts';
import { unfinishedBuilds } from './build-place.ts';
import { noteFailedRun } from './failed-run.ts';
import { readWholePage } from './land-edit.ts';
import { aiRunning, aiTarget, clearStatus } from './run-status.ts';
import { giveBackPage, reopenIfOpen, showWorking, watchPage } from './run-steps.ts';

export const POLL_MS = 1000;
/** After so many ticks, only every third asks. */
export const SLOW_AFTER = 60;
const MOST_MISSES = 3;

/** Follows the page that has just been opened, for as long as it stays open. */
export function resumeGeneration(file: OpenFile): void {
  const { filePath, opening } = file;
  const isWaitedFor = () => openFile.get()?.opening === opening;
  // This window writes it itself.
  if (!isWaitedFor() || aiTarget.get().path === filePath) return;
  const hasStatus = !aiRunning.get().active;
  let ticks = 0;
  let misses = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  const show = () => {
    if (!isWaitedFor()) return leave();
    if (hasStatus) watchPage(filePath, openFile.get()!.content);
  };
  const leave = () => {
    isOver = true;
    clearTimeout(timer);
    unsubscribe();
    stop.dispose();
    if (hasStatus) clearStatus();
    giveBackPage(filePath);
  };
  const tick = async () => {
    const marker = ++ticks > SLOW_AFTER && ticks % 3 !== 0 ? undefined : await queryServerGenMarker(filePath);
    if (isOver) return;
    if (marker) misses = marker.status === null ? misses + 1 : 0;
    if (!marker || !hasEnded(marker, misses)) {
      timer = setTimeout(tick, POLL_MS);
      return;
    }
    const isDone = marker.status === 'done';
    settleGenWait(filePath, isDone ? 'succeeded' : marker.status === 'cancelled' ? 'cancelled' : 'failed');
    clearAiGenStart(filePath);
    if (!isDone && mayEdit(file)) await hydrateFailedAiFromMarker(filePath, marker);
    // Closing the page ends the watch.
    await reopenIfOpen(filePath);
  };

  const unsubscribe = openFile.subscribe(show);
  const stop = watchStop();
  stop.onStop(() => void cancelServerGenMarker(filePath));
  const startedAt = readAiGenStart(filePath);
  if (startedAt) beginGenWait(filePath, 'folder', startedAt);
  if (hasStatus) showWorking(t('aiStatus.writing', { name: displayNameOf(filePath) }));
  show();
  void tick();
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
  noteFailedRun({
    ...{ kind: 'file', folderPath, filePath, aiPrompt, originalPrompt, stopped },
    ...{ errorKind: kind, errorMessage: message, attemptCount: 1, when: Date.now() },
  });
}

function hasEnded({ status }: GenMarker, misses: number): boolean {
  return status === 'done' || status === 'error' || status === 'cancelled' || misses >= MOST_MISSES;
}
