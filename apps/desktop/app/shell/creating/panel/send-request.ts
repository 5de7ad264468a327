// Starts the run that a request in a person's words asks for: something new in a folder, or a change of a page or a folder.
import { guardAiCall } from '../../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../../core/ai/ai-routing.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { doorKindOf, resolveStreamProfile } from '../../../create/doors/flow-ids.ts';
import { recordFlowAction, setFlowRunDoor, startFlowRun } from '../../../create/run-log/run-log.ts';
import { addAILogEntry } from '../../ai-runs/activity-log.ts';
import { aiCreateInFolder } from '../../ai-runs/create-in-folder.ts';
import { failedAiContext } from '../../ai-runs/failed-run.ts';
import { aiRunning, lastAiEditRequest } from '../../ai-runs/run-status.ts';
import { isAnotherRunning } from '../../ai-runs/run-steps.ts';
import { aiWorkOnFile } from '../../ai-runs/work-on-file.ts';
import { aiWorkOnFolder } from '../../ai-runs/work-on-folder.ts';
import { consumeAttachedMaterials } from '../attached-materials.ts';
import { type AiFolderRequest, createCall, EDIT_CALL } from '../create-panel.ts';
import { endCreateFlow, ensureCreateSession } from '../create-session.ts';
import { maybeNudgeGuestSignup } from '../sign-up-nudge.ts';

/** True when the request can't be sent now; the person knows why, and may be offered to have it sent later. */
export function isRequestRefused({ focusFile, changesFolder }: AiFolderRequest, retry?: () => void): boolean {
  return guardAiCall(focusFile || changesFolder ? EDIT_CALL : createCall(), retry) || isAnotherRunning();
}

/** Settles when the run has ended. True when it did what was asked. */
export async function sendRequest(about: AiFolderRequest, prompt: string): Promise<boolean> {
  const { folderPath, focusFile, changesFolder } = about;
  if (isRequestRefused(about)) return false;
  const { materialIds } = await consumeAttachedMaterials();
  const context = focusFile ? { filePath: focusFile.path } : { folderPath };
  addAILogEntry({
    type: 'user',
    source: focusFile || changesFolder ? 'folder-edit' : 'panel',
    content: prompt,
    context,
  });
  if (focusFile) {
    lastAiEditRequest.set({ path: focusFile.path, prompt });
    await aiWorkOnFile(focusFile.path, prompt, undefined, { materialIds });
    return lastAiEditRequest.get()?.path !== focusFile.path;
  }

  const shape = { folderEdit: changesFolder, visualFormat: about.visualFormat };
  ensureCreateSession({ seed: 'panel' });
  setFlowRunDoor(doorKindOf(shape));
  startFlowRun(resolveStreamProfile(shape), activeWorkspace.get()?.id);
  const outcome = await (changesFolder ? changeFolder : build)(about, prompt, materialIds);
  if (outcome === 'stopped') recordFlowAction('stop');
  endCreateFlow({ reason: `panel-${outcome}` });
  return outcome === 'done';
}

type Outcome = 'done' | 'stopped' | 'failed';

async function build(about: AiFolderRequest, prompt: string, materialIds?: string[]): Promise<Outcome> {
  if (inPrivateMode()) return (await import('../../ai-runs/make-on-device.ts')).makeOnDevice(about, prompt);
  const { folderPath, visualFormat } = about;
  const aiPrompt = visualFormat ? `${prompt}\n\nFormat: ${visualFormat}` : prompt;
  if (!(await aiCreateInFolder(folderPath, aiPrompt, prompt, { materialIds }))) {
    return failedAiContext.get()?.stopped ? 'stopped' : 'failed';
  }
  maybeNudgeGuestSignup({ nudgeIfUnder: true });
  return 'done';
}

async function changeFolder(
  { folderPath }: AiFolderRequest,
  prompt: string,
  materialIds?: string[],
): Promise<Outcome> {
  await aiWorkOnFolder(folderPath, prompt, { materialIds });
  const { errorKind, status } = aiRunning.get();
  if (errorKind) return 'failed';
  return status === t('aiRecovery.stopped') ? 'stopped' : 'done';
}
