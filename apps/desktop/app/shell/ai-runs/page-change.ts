// A request to change the whole open page, from whichever door it comes.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { barField, PAGE_EDIT_CALL } from '../../generation/change-bar/sending.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { askBeforeChange } from '../creating/ask-before.ts';
import { INTAKE_SCREEN } from '../creating/flow/intake.ts';
import { displayNameOf } from '../files/item-name.ts';
import { pathLater } from '../files/path-moves.ts';
import { openFile } from '../open-page/open-file.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { closedAtEnd } from './closed-at-end.ts';
import { lastAiEditRequest } from './run-status.ts';
import { isAnotherRunning } from './run-steps.ts';
import { holdWindow } from './window-leaves.ts';

const LEFT_STAYS_MS = 12_000;

/**
 * The request is about the page that is open now, or about the one at `path`. A guest may be asked for an account first. In
 * Private Mode the page is changed in place, by this computer. False: nothing comes of it, and the person has been told
 * why. `readWishes` gives what else the service's model has to heed on this page.
 */
export function sendPageChange(
  prompt: string,
  path: string | undefined = openFile.get()?.filePath,
  readWishes?: () => Promise<string>,
): boolean {
  if (!path) return false;
  if (inPrivateMode()) {
    if (guardAiCall(PAGE_EDIT_CALL, () => sendPageChange(prompt, path)) || isAnotherRunning()) return false;
    void import('./page-edit.ts').then(({ changeInPlace }) => {
      if (openFile.get()?.filePath === path) void changeInPlace(prompt);
      else offerToAskThere(prompt, path);
    });
    return true;
  }
  if (guardAiCall('chat.file-edit') || isAnotherRunning()) return false;
  guardCreate((placeNow) => void onAIPageEdit(prompt, placeNow(path), readWishes), 'ai-edit');
  return true;
}

/** This computer changes the open page only, and the person has opened another one. The bar over the page has the request, too. */
function offerToAskThere(prompt: string, path: string): void {
  const request = { pagePath: path, prompt };
  returnedRequest.set(request);
  const ask = async () => {
    const isWaiting = returnedRequest.get() === request;
    if (isWaiting) returnedRequest.set(null);
    const { handleOpenFilePath } = await import('../open-page/open-file-path.ts');
    await handleOpenFilePath(path, { explicit: true });
    if (!isWaiting || (openFile.get()?.filePath === path && sendPageChange(prompt, path))) return;
    returnedRequest.set(request);
  };
  showToast(t('aiStatus.pageLeft', { name: displayNameOf(path) }), {
    kind: 'info',
    durationMs: LEFT_STAYS_MS,
    action: { label: t('genStream.open'), onClick: () => void ask() },
  });
}

/** The intake takes the request where there is one; otherwise the edit begins at once. */
async function onAIPageEdit(
  prompt: string,
  filePath: string,
  readWishes?: () => Promise<string>,
): Promise<void> {
  if (!prompt.trim()) return;
  const wishes = readWishes?.();
  const pathNow = pathLater(filePath);
  lastAiEditRequest.set({ path: filePath, prompt });
  // The service may take its time to say that it has no questions.
  const asked = await closedAtEnd<{ aiPrompt: string } | null>(async (atEnd) => {
    atEnd(holdWindow({ text: prompt, field: barField(filePath) }));
    return hasScreen(INTAKE_SCREEN) ? askBeforeChange(filePath, prompt) : { aiPrompt: prompt };
  });
  if (!asked) return returnedRequest.set({ pagePath: pathNow(), prompt });
  const { changeAsAsked } = await import('./asked-change.ts');
  const aiPrompt = [asked.aiPrompt, await wishes].filter(Boolean).join('\n\n');
  await changeAsAsked(pathNow(), prompt, aiPrompt, { isFromPage: true });
}
