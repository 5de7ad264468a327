// Starts the run that a request in a person's words asks for: something new in a folder, or a change of a page or a folder.
import { guardAiCall } from '../../../core/ai/ai-gate.ts';
import { forgetRequest, keepMaterials, keepSentRequest } from '../../../create/composer/panel-requests.ts';
import type { IntakeResult } from '../../../generation/intake/intake-overlay.tsx';
import { addAILogEntry } from '../../ai-runs/activity-log.ts';
import { lastAiEditRequest } from '../../ai-runs/run-status.ts';
import { isAnotherRunning } from '../../ai-runs/run-steps.ts';
import { aiWorkOnFile } from '../../ai-runs/work-on-file.ts';
import { pathLater } from '../../files/path-moves.ts';
import { askBeforeBuild } from '../ask-before.ts';
import { consumeAskedMaterials, consumeAttachedMaterials } from '../attached-materials.ts';
import { beginRun, shapeFor } from '../begin-run.ts';
import { releaseIdleChatRun } from '../chat-door.ts';
import { type AiFolderRequest, createCall, isPicture } from '../create-panel.ts';
import { ensureCreateSession } from '../create-session.ts';
import { keepAttachments } from '../flow/attachments.ts';
import { EDIT_CALL } from '../panel-calls.ts';
import { runOnStream } from '../stream/run-request.ts';

/** True when the request can't be sent now; the person knows why, and may be offered to have it sent later. */
export function isRequestRefused({ focusFile, changesFolder }: AiFolderRequest, retry?: () => void): boolean {
  return guardAiCall(focusFile || changesFolder ? EDIT_CALL : createCall(), retry) || isAnotherRunning();
}

/**
 * Settles when the run has ended. True when it did what was asked. Without `asked`, the service first asks what it has to know.
 * Until it is done, the request waits in Vyr's panel for the same place, with what was attached to it.
 */
export async function sendRequest(
  about: AiFolderRequest,
  prompt: string,
  asked?: IntakeResult,
): Promise<boolean> {
  if (isRequestRefused(about)) return false;
  if (!asked) keepSentRequest(about, prompt);
  const isDone = await run(about, prompt, asked);
  if (isDone) forgetRequest(about, prompt);
  return isDone;
}

async function run(about: AiFolderRequest, prompt: string, asked?: IntakeResult): Promise<boolean> {
  const { folderPath, focusFile, changesFolder, makeFolder, visualFormat } = about;
  const folderNow = pathLater(folderPath);
  if (!focusFile) {
    if (!asked) keepAttachments(() => releaseIdleChatRun('panel'));
    ensureCreateSession({ seed: 'panel' });
    beginRun({ ...shapeFor(visualFormat), folderEdit: changesFolder });
  }
  if (isPicture(visualFormat)) {
    const { runPictureOnStream } = await import('../stream/picture-run.ts');
    return runPictureOnStream({ request: prompt, folderPath, format: visualFormat });
  }
  const { materialIds } = await (asked ? consumeAskedMaterials() : consumeAttachedMaterials());
  if (!asked) keepMaterials(about, materialIds ?? []);
  if (visualFormat === 'video') {
    const { runVideoOnStream } = await import('../stream/video-run.ts');
    return runVideoOnStream({ request: prompt, folderPath, materialIds });
  }
  const context = focusFile ? { filePath: focusFile.path } : { folderPath };
  addAILogEntry({
    type: 'user',
    source: focusFile || changesFolder ? 'folder-edit' : 'panel',
    content: prompt,
    context,
  });
  if (focusFile) {
    lastAiEditRequest.set({ path: focusFile.path, prompt });
    const end = await aiWorkOnFile(focusFile.path, prompt, undefined, { materialIds });
    return end.outcome === 'done';
  }

  const { folderName, isNamed, aiPrompt } = asked ?? (await askBeforeBuild(about, prompt)) ?? {};
  if (!aiPrompt) return false;
  const place = makeFolder ? await makeFolder() : folderNow();
  if (place === null) return false;
  // What they have called it at the door stays, unless they wrote another name since.
  const isSettled = isNamed || about.title !== undefined;
  const named = { title: isNamed ? folderName : (about.title ?? folderName), isNamed: isSettled };
  return runOnStream(
    { ...about, folderPath: place, makeFolder: undefined, ...named, aiPrompt },
    prompt,
    materialIds,
  );
}
