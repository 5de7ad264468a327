// A request to change the whole open page, from whichever door it comes.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { INTAKE_SCREEN, setIntake } from '../creating/flow/intake.ts';
import { openFile } from '../open-page/open-file.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { addAILogEntry } from './activity-log.ts';
import { lastAiEditRequest } from './run-status.ts';

/** A guest may be asked for an account first. In Private Mode the request never reaches the service. */
export function sendPageChange(prompt: string): void {
  if (!guardAiCall('chat.file-edit')) guardCreate(() => void onAIPageEdit(prompt), 'ai-edit');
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
