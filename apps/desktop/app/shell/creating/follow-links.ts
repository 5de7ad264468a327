// A link has brought a request along: it waits in the composer, and is the person's to send.
import { spendPromptParams } from '../../core/ads/campaign.ts';
import { keepStreamRequest } from '../../create/composer/request-recall.ts';
import { PROMPT_PARAMS } from '../../create/links/prompt-names.ts';
import { capturePromptParams, resolvePromptParams } from '../../create/links/prompt-params.ts';
import { openCreateView } from '../place/create-view.ts';
import { composerSeed } from './flow/pending-prompt.ts';

export async function followPromptLink(search: string, signal: AbortSignal): Promise<void> {
  const text = await resolvePromptParams(capturePromptParams(search), signal);
  if (signal.aborted) return;
  // It is kept before the address forgets it.
  if (text) keepStreamRequest({ text });
  spendPromptParams(PROMPT_PARAMS);
  if (!text) return;
  composerSeed.set(text);
  await openCreateView();
}
