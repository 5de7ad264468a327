// Sends a request from the feed on its way: the application takes it up, and builds it.

import { withCampaign } from '../../core/ads/campaign.ts';
import { reportGenerationRun } from '../../core/ads/conversions.ts';
import {
  PENDING_PROMPT_KEY,
  PROMPT_ADDRESS,
  parkPendingKind,
  parkPendingMaterials,
} from '../../create/onboarding/feed-stash.ts';
import { ensureToken } from './guest-token.ts';
import { type HomeKind, VIDEO_SLIDES_KIND } from './kind-chips.ts';

export interface FeedPrompt {
  prompt: string;
  /** What a chip has chosen. */
  runKind: HomeKind;
  /** Of what was given along with it. They lie in the person's own workspace. */
  materialIds?: readonly string[] | undefined;
  /** There where the application shows the feed, and takes the request itself. A request waits until that is known. */
  onSpaCreate?: TakeRequest | Promise<TakeRequest | null> | undefined;
}

type TakeRequest = (
  prompt: string,
  options: { kind: HomeKind; materialIds: readonly string[] },
) => void | Promise<void>;

/** Leaves the page, unless the application takes over. Rejects when nobody can be made a guest, and keeps the words. */
export async function sendPrompt({
  prompt,
  runKind,
  materialIds = [],
  onSpaCreate,
}: FeedPrompt): Promise<void> {
  reportGenerationRun();
  sessionStorage.setItem(PENDING_PROMPT_KEY, prompt);
  parkPendingKind(runKind === VIDEO_SLIDES_KIND ? null : runKind);
  const take = await onSpaCreate;
  if (take) return take(prompt, { kind: runKind, materialIds });
  parkPendingMaterials(materialIds);
  await ensureToken();
  location.assign(withCampaign(PROMPT_ADDRESS));
}
