// A request to change the whole open page, from whichever door it comes.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { PAGE_EDIT_CALL } from '../../generation/change-bar/sending.ts';
import { INTAKE_SCREEN, setIntake } from '../creating/flow/intake.ts';
import { openFile } from '../open-page/open-file.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { addAILogEntry } from './activity-log.ts';
import { lastAiEditRequest } from './run-status.ts';
import { isAnotherRunning } from './run-steps.ts';

/**
 * A guest may be asked for an account first. In Private Mode the page is changed in place, by this computer. False:
 * nothing comes of it, and the person has been told why.
 */
export function sendPageChange(prompt: string): boolean {
  if (inPrivateMode()) {
    if (guardAiCall(PAGE_EDIT_CALL, () => sendPageChange(prompt)) || isAnotherRunning()) return false;
    void import('./page-edit.ts').then(({ changeInPlace }) => changeInPlace(prompt));
    return true;
  }
  if (guardAiCall('chat.file-edit')) return false;
  guardCreate(() => void onAIPageEdit(prompt), 'ai-edit');
  return true;
}

/** The intake takes the request where there is one; otherwise the edit begins at once. */
export async function onAIPageEdit(prompt: string): Promise<void> {
  const filePath = openFile.get()?.filePath;
  if (!filePath || !prompt.trim()) return;
  lastAiEditRequest.set({ path: filePath, prompt });
  if (hasScreen(INTAKE_SCREEN)) {
    return setIntake({
      prompt,
      agentContext: { kind: 'file-agent', path: filePath, aiPrompt: prompt, tryScope: true },
    });
  }
  addAILogEntry({ type: 'user', source: 'folder-edit', content: prompt, context: { filePath } });
  const { aiWorkOnFile } = await import('./work-on-file.ts');
  await aiWorkOnFile(filePath, prompt);
}
