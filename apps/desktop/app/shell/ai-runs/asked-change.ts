// Changes one page as a person has asked. When nothing comes of it, the bar over the page has the request again.
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { consumeAttachedMaterials } from '../creating/attached-materials.ts';
import { endCreateFlow } from '../creating/create-session.ts';
import { addAILogEntry } from './activity-log.ts';
import { isAnotherRunning } from './run-steps.ts';
import { aiWorkOnFile } from './work-on-file.ts';

/** `aiPrompt` is the request together with the answers to the questions about it. Settles when the run has ended. */
export async function changeAsAsked(filePath: string, prompt: string, aiPrompt: string): Promise<void> {
  if (isAnotherRunning()) {
    returnedRequest.set({ pagePath: filePath, prompt });
  } else {
    addAILogEntry({ type: 'user', source: 'folder-edit', content: prompt, context: { filePath } });
    const { materialIds } = await consumeAttachedMaterials();
    await aiWorkOnFile(filePath, aiPrompt, undefined, { materialIds, typed: prompt });
  }
  endCreateFlow({ reason: 'page-edit' });
}
