// Opens what a create run has made: a document or a sheet to go on writing in, anything else to be looked at first.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { requestExplainerAutoplay } from '../../motion/explainer-autoplay.ts';
import { aiTarget, clearStatus } from '../ai-runs/run-status.ts';
import { handleOpenFilePath, wishToOpen } from '../open-page/open-file-path.ts';
import { setPlace } from '../place/place.ts';
import { guestSave } from '../session/guests/guest-save.ts';
import { aiFolderOverlay } from './create-panel.ts';
import { endCreateFlow, endLeftFlow } from './end-create-flow.ts';
import { chatBuild } from './flow/chat-host.ts';
import { createFlow, type DoneRecord, rememberedBuild, setFlow } from './flow/flow-state.ts';
import { setIntakePrompt } from './flow/intake.ts';
import { keepAsItIs } from './keep-unfinished.ts';

export function resultLanding(html: string): 'edit' | 'preview' {
  const kind = pageKindOfHtml(html);
  return kind === 'doc' || kind === 'sheet' ? 'edit' : 'preview';
}

export async function openResultInPreview(path: string): Promise<void> {
  if (!isHtmlName(path)) return handleOpenFilePath(path);
  const isWanted = wishToOpen();
  const read = await window.veskarune.readFile(path).catch(() => null);
  if (!isWanted()) return;
  const isEdited = resultLanding(read?.content ?? '') === 'edit';
  await handleOpenFilePath(
    path,
    isEdited ? { explicit: true, forceEditMode: true } : { fullscreenPreview: true, skipDefaultMode: true },
  );
}

/** The generation stream's way to its result. */
export async function openNow(): Promise<void> {
  const { done, run, videoRun } = createFlow.get();
  const path = done?.openPath && guestSave.repoint(done.openPath);
  videoRun?.cancelLanding();
  leaveChat();
  rememberedBuild.set(null);
  endCreateFlow({ reason: 'open-now' });
  aiFolderOverlay.set(null);
  setIntakePrompt(null);
  if (!path) return;
  if (run?.toWrite) return handleOpenFilePath(path, { explicit: true, forceEditMode: true });
  if (run?.kind === 'video') requestExplainerAutoplay();
  await openResultInPreview(path);
}

/** What was made goes into another page, which the person sees next. A conversation keeps its stream. */
export function leaveFinishedStream(): void {
  if (!createFlow.get().done || chatBuild.get()) return;
  endCreateFlow({ reason: 'open-editor' });
  aiFolderOverlay.set(null);
}

export async function openEditor(): Promise<void> {
  const { done } = createFlow.get();
  const path = done?.openPath;
  if (path && done?.failed) keepAsItIs(path);
  leaveChat();
  endCreateFlow({ reason: 'open-editor' });
  if (path) await handleOpenFilePath(guestSave.repoint(path), { explicit: true, forceEditMode: true });
}

/**
 * The run is over. True when the generation stream or the chat shows how it ended and offers the result; otherwise the
 * session ends here, and the result is the caller's to open.
 */
export function finishCreateFlow(reason: string, end: Partial<DoneRecord>): boolean {
  const done = { openPath: null, failed: false, failCode: null, resumable: false, ...end };
  const isShown = createFlow.get().run !== null || chatBuild.get() !== null;
  if (isShown) setFlow({ done });
  else if (done.failCode === 'cancelled') endLeftFlow({ reason, cancelled: true });
  else endLeftFlow({ reason: done.failed ? `${reason}-failed` : reason });
  return isShown;
}

/** Nobody watches the run any more: its row in the tray tells of its end. */
export function leaveToTray(): null {
  clearStatus();
  rememberedBuild.set(null);
  endLeftFlow({ reason: 'left-to-tray' });
  return null;
}

/** Nothing is being written any more. */
export function settleRun(): void {
  aiTarget.update((target) => ({ ...target, streaming: false }));
  clearStatus();
}

function leaveChat(): void {
  if (chatBuild.get()) setPlace({ driveDest: null });
}
