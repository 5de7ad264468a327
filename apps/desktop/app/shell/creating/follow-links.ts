// A link has brought a request along: it waits in the composer, and is the person's to send.
import { onAddressChange } from '../../core/address/address-bar.ts';
import { spendPromptParams } from '../../core/ads/campaign.ts';
import { keepStreamRequest } from '../../create/composer/request-recall.ts';
import { PROMPT_PARAMS } from '../../create/links/prompt-names.ts';
import { capturePromptParams, resolvePromptParams } from '../../create/links/prompt-params.ts';
import { openCreateView } from '../place/create-view.ts';
import { isFirstPlaceShown } from '../place/first-place.ts';
import { namesNoPlace } from '../place/landing.ts';
import { composerSeed } from './flow/pending-prompt.ts';

export async function followPromptLink(search: string, signal: AbortSignal): Promise<void> {
  const text = await resolvePromptParams(capturePromptParams(search), signal);
  if (signal.aborted) return;
  // It is kept before the address forgets it.
  if (text) keepStreamRequest({ text });
  spendPromptParams(PROMPT_PARAMS);
  if (!text) return;
  await landing(signal);
  if (signal.aborted) return;
  composerSeed.set(text);
  await openCreateView();
}

/** Settles when the person is where the app has begun, or never gets there. */
async function landing(signal: AbortSignal): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const look = (): void => {
    if (isFirstPlaceShown.get() && !namesNoPlace()) resolve();
  };
  const ends = [isFirstPlaceShown.subscribe(look), onAddressChange(look)];
  signal.addEventListener('abort', () => resolve());
  look();
  await promise;
  for (const end of ends) end();
}
