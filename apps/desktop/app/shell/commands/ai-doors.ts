// Asking Vyr about an item of the tree, or to write a page that never came to be.
import { isHtmlName, parentOf } from '#shared/files/drive-path.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { typedRequestFor } from '../ai-runs/run-status.ts';
import { aiFolderOverlay, openCreatePanel, requestAboutFile } from '../creating/create-panel.ts';
import { createInDrive } from '../creating/drive-create.ts';
import { INTAKE_SCREEN, setIntakePrompt } from '../creating/flow/intake.ts';
import { EDIT_CALL } from '../creating/panel-calls.ts';
import { guardOfflineMutation } from '../files/offline-guard.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { openCreateView } from '../place/create-view.ts';
import { showDrive } from '../place/landing.ts';
import { onGoHome } from '../rail/rail-callbacks.ts';

/**
 * A folder goes straight to the create panel. A page in private mode gets the AI panel beside it,
 * and anything else gets the folder overlay with a request about that file.
 */
export async function onAiEdit({
  type,
  path,
  name,
}: {
  type: string;
  path: string;
  name?: string;
}): Promise<void> {
  if (type === 'folder') return openCreatePanel(EDIT_CALL, { folderPath: path, changesFolder: true });
  // This stands before the guards below, so neither the offline check nor the AI check is made for
  // a page that is worked on in private mode.
  if (isHtmlName(path) && inPrivateMode()) {
    // On this computer, Vyr works in the editor itself.
    await handleOpenFilePath(path, { explicit: true });
    // Opening can end with another page in front, or none. The panel opens only if the asked page
    // is the open one.
    if (openFile.get()?.filePath === path) openOverlay('aiPanel');
    return;
  }
  // The offline check comes first, and when it holds, the AI check isn't made. Either one ends the
  // request before the page is opened.
  if (guardOfflineMutation() || guardAiCall(EDIT_CALL)) return;
  await handleOpenFilePath(path, { explicit: true });
  if (openFile.get()?.filePath === path)
    aiFolderOverlay.set(requestAboutFile(path, typedRequestFor(path), name || undefined));
}

/** `request` is what the page was to be built from, when that is known. */
export async function onRebuild(request?: string): Promise<void> {
  // Taken before the first await, so a change of the open problem while the drive is being shown
  // doesn't alter the folder.
  const folder = parentOf(openProblem.get()?.filePath ?? '');
  if (!hasScreen(INTAKE_SCREEN)) {
    await showDrive('files');
    createInDrive('ai', folder, { source: 'open-problem', initialPrompt: request });
  } else if (request) {
    // The prompt is set only once going home has finished. Without a request there is nothing to
    // fill in, and the plain create view opens.
    await onGoHome();
    setIntakePrompt(request);
  } else await openCreateView();
}
