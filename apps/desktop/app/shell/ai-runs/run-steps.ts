// The steps that the runs on files have in common: waiting for their turn, covering the page that they write, and
// saying that they have failed.

import { isInside } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { RunFailure } from '../../create/ai-stream/hear-reply.ts';
import { behindHeldPicture } from '../../editor/frame/held-picture.ts';
import { onPathMove } from '../files/path-moves.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { writeOnAfter } from '../open-page/reading-place.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { place } from '../place/place.ts';
import type { RunEnd } from './run-end.ts';
import { type AiRunStatus, aiRunning, aiTarget, fileEditGen, type WatchedPage } from './run-status.ts';

/** One run on files at a time. True, and said to the person, when another is still at work. */
export function isAnotherRunning(): boolean {
  const { active } = aiRunning.get();
  if (active) showToast(t('aiStatus.busy'), { kind: 'info' });
  return active;
}

export function showWorking(status: string, progress?: number): void {
  const now = aiRunning.get();
  if (now.active && now.status === status && now.progress === progress) return;
  aiRunning.set({ active: true, status, ...(progress === undefined ? {} : { progress }) });
}

export function showFailure(failure: RunFailure, more: Partial<AiRunStatus> = {}): void {
  aiRunning.set({ active: false, status: failureWords(failure), errorKind: failure.kind, ...more });
}

/** The same with ways to go on. `dropped` is called when there is none, or the person puts the failure away without taking one. */
export function offerAgain(
  failure: RunFailure,
  { retry, editRequest }: Pick<AiRunStatus, 'retry' | 'editRequest'>,
  dropped: () => void,
): void {
  let isTaken = false;
  const taking = (act?: () => void) =>
    act &&
    (() => {
      isTaken = true;
      act();
    });
  showFailure(failure, { retry: taking(retry), editRequest: taking(editRequest) });
  if (!retry && !editRequest) {
    dropped();
    return;
  }
  const endListening = aiRunning.subscribe(() => {
    endListening();
    // Whoever takes a way clears the status first. Whoever has asked for something else has gone on, and nobody has signed out.
    queueMicrotask(() => {
      if (!isTaken && !aiRunning.get().active && session.get().user) dropped();
    });
  });
}

function failureWords({ message }: RunFailure): string {
  return `${t('aiStatus.errorPrefix')} ${message}`;
}

/** What a run answers that has changed nothing, or not all that it should. */
export function unfinishedEnd(outcome: 'stopped' | 'busy' | RunFailure): RunEnd {
  if (outcome === 'stopped') return { outcome, openPath: null, message: t('aiRecovery.stopped') };
  const message = outcome === 'busy' ? t('aiStatus.busy') : failureWords(outcome);
  return { outcome: 'failed', openPath: null, message };
}

/** From now on the page is only watched, as it is given here. What isn't said to be a change is something new. */
export function watchPage(filePath: string, html: string, kind?: WatchedPage['kind']): void {
  if (aiTarget.get().path !== filePath) aiTarget.set({ path: filePath, streaming: true });
  const before = fileEditGen.get();
  const known = before?.filePath === filePath ? before.kind : 'folder';
  fileEditGen.set({ filePath, html, kind: kind ?? known });
}

/** Somebody may rename the page, or a folder above it, while the run goes on. Answers how to end it. */
export function followPage(page: { filePath: string; folderPath?: string }): () => void {
  return onPathMove((oldPath, newPath) => {
    const moved = (path: string) => (isInside(path, oldPath) ? newPath + path.slice(oldPath.length) : path);
    const was = page.filePath;
    page.filePath = moved(was);
    if (page.folderPath) page.folderPath = moved(page.folderPath);
    if (page.filePath === was) return;
    fileEditGen.update((shown) => (shown?.filePath === was ? { ...shown, filePath: page.filePath } : shown));
    aiTarget.update((target) => (target.path === was ? { ...target, path: page.filePath } : target));
  });
}

/** The page is the person's again. Whatever they did to it meanwhile has waited to be saved. */
export function giveBackPage(filePath: string): void {
  if (fileEditGen.get()?.filePath !== filePath) return;
  fileEditGen.set(null);
  aiTarget.set({ path: null, streaming: false });
  if (openFile.get()?.filePath === filePath) void flushPendingSave();
}

/** A page that a run has written starts afresh, with its new styles and scripts. Whoever wrote in it goes on at the same place. */
export async function reopenIfOpen(filePath: string): Promise<void> {
  const isOpen = () => openFile.get()?.filePath === filePath;
  if (!isOpen()) return;
  await writeOnAfter(async () => {
    if (!isOpen()) return;
    const { previewMode: forcePreviewMode, fullscreenPreview } = place.get();
    await behindHeldPicture(() =>
      handleOpenFilePath(filePath, {
        keepAddress: true,
        skipResumeCheck: true,
        forcePreviewMode,
        fullscreenPreview,
      }),
    );
  });
}
