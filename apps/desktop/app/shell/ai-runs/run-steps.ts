// The steps that the runs on files have in common: waiting for their turn, covering the page that they write, and
// saying that they have failed.

import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { RunFailure } from '../../create/ai-stream/hear-reply.ts';
import { behindHeldPicture } from '../../editor/frame/held-picture.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { place } from '../place/place.ts';
import { type AiRunStatus, aiRunning, aiTarget, fileEditGen } from './run-status.ts';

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

export function showFailure({ kind, message }: RunFailure, more: Partial<AiRunStatus> = {}): void {
  aiRunning.set({ active: false, status: `${t('aiStatus.errorPrefix')} ${message}`, errorKind: kind, ...more });
}

/** From now on the page is only watched, as it is given here. */
export function watchPage(filePath: string, html: string): void {
  if (aiTarget.get().path !== filePath) aiTarget.set({ path: filePath, streaming: true });
  fileEditGen.set({ filePath, html });
}

/** The page is the person's again. Whatever they did to it meanwhile has waited to be saved. */
export function giveBackPage(filePath: string): void {
  if (fileEditGen.get()?.filePath !== filePath) return;
  fileEditGen.set(null);
  aiTarget.set({ path: null, streaming: false });
  if (openFile.get()?.filePath === filePath) void flushPendingSave();
}

/** A page that a run has written starts afresh, with its new styles and scripts. */
export async function reopenIfOpen(filePath: string): Promise<void> {
  if (openFile.get()?.filePath !== filePath) return;
  const { previewMode: forcePreviewMode, fullscreenPreview } = place.get();
  await behindHeldPicture(() =>
    handleOpenFilePath(filePath, {
      keepAddress: true,
      skipResumeCheck: true,
      forcePreviewMode,
      fullscreenPreview,
    }),
  );
}
