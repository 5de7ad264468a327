// A request to change the whole open page, from whichever door it comes.
import { isLocalContext } from '../../core/host/host.ts';
import { openFile } from '../open-page/open-file.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { addAILogEntry } from './activity-log.ts';
import { lastAiEditRequest } from './run-status.ts';

/** A guest may be asked for an account first. Nothing of the workspace on this computer goes to the service's AI. */
export function sendPageChange(prompt: string): void {
  if (!isLocalContext()) guardCreate(() => void onAIPageEdit(prompt), 'ai-edit');
}

export async function onAIPageEdit(prompt: string): Promise<void> {
  const filePath = openFile.get()?.filePath;
  if (!filePath || !prompt.trim()) return;
  lastAiEditRequest.set({ path: filePath, prompt });
  addAILogEntry({ type: 'user', source: 'folder-edit', content: prompt, context: { filePath } });
  const { aiWorkOnFile } = await import('./work-on-file.ts');
  await aiWorkOnFile(filePath, prompt);
}
