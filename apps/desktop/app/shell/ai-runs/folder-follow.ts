// While the service works in a folder, its marker names the page that the work lands on. That page opens as soon as it
// is there, for someone who isn't busy with another.
import { isTextEntry } from '../../core/phone/typing.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { fileExists, queryServerGenMarker } from '../../generation/persistence/generation-marker.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath, openingPath } from '../open-page/open-file-path.ts';
import { responsesOverlay } from '../responses/responses-view.ts';
import { folderEditGen } from './run-status.ts';

export const FIRST_TICK_MS = 1200;
export const TICK_MS = 2500;
export const DONE_GRACE_MS = 90_000;
const LONGEST_MS = 3_600_000;
const MOST_MISSES = 3;

/** It outlives its generation: the page may come a little after the end. */
let trackedFolder: string | null = null;
let seenSession: string | undefined;
let plannedTarget: string | undefined;
let endFollow = () => {};

/** For every change of `folderEditGen`. */
export function followFolderGeneration(): void {
  endFollow();
  const generation = folderEditGen.get();
  if (generation?.status === 'generating') {
    trackedFolder = generation.folderPath;
    plannedTarget = undefined;
  }
  const folder = generation?.folderPath ?? trackedFolder;
  if (folder) endFollow = follow(folder);
}

/** Whoever asked for the page opens it themselves. */
export function stopFollowing(): void {
  endFollow();
  trackedFolder = null;
}

function follow(folder: string): () => void {
  let deadline = Date.now() + LONGEST_MS;
  let misses = 0;
  const stop = new AbortController();
  const { signal } = stop;

  /** False when there is nothing more to wait for. */
  const look = async (): Promise<boolean> => {
    if (Date.now() > deadline) return false;
    const { status, createSessionId, resolvedFilePath } = await queryServerGenMarker(folder);
    if (signal.aborted) return false;
    if (createSessionId && seenSession && createSessionId !== seenSession) plannedTarget = undefined;
    seenSession = createSessionId ?? seenSession;
    plannedTarget = resolvedFilePath ?? plannedTarget;
    const target = plannedTarget;
    if (target && openFile.get()?.filePath === target) return false;
    if (target && mayLand(folder) && (await fileExists(target)) && !signal.aborted && mayLand(folder)) {
      await handleOpenFilePath(target);
      // Whoever leaves it at once is not brought back.
      return false;
    }
    misses = status ? 0 : misses + 1;
    if (status && status !== 'generating') deadline = Math.min(deadline, Date.now() + DONE_GRACE_MS);
    return misses < MOST_MISSES;
  };
  const pace = { firstMs: FIRST_TICK_MS, everyMs: TICK_MS, signal };
  void followJob({ ...pace, ask: look, hear: (goesOn) => (goesOn ? undefined : 'over') }).then((end) => {
    if (end) trackedFolder = null;
  });
  return () => stop.abort();
}

/**
 * The person is on no page, or on the folder's own and has nothing unsaved in it. Whoever reads its responses stays there, and so does
 * whoever is writing in a field.
 */
function mayLand(folder: string): boolean {
  const field = document.activeElement;
  const isWriting =
    isTextEntry(field) && ((field as HTMLInputElement).value ?? field!.textContent).trim() !== '';
  if (isWriting || responsesOverlay.get()) return false;
  const open = openFile.get();
  return open ? open.filePath === `${folder}/index.html` && !open.isDirty : openingPath.get() === null;
}
