// A request that was typed outside the application waits in the tab until it is run or given up.
import { createStore } from '../../../core/store.ts';
import { PENDING_PROMPT_KEY } from '../../../create/onboarding/feed-stash.ts';

/** It has been handed to the create flow once. */
export const pendingPromptHandled = createStore(false);

export function pendingPrompt(): string | null {
  try {
    return sessionStorage.getItem(PENDING_PROMPT_KEY);
  } catch {
    return null;
  }
}

export function forgetPendingPrompt(): void {
  pendingPromptHandled.set(false);
  try {
    sessionStorage.removeItem(PENDING_PROMPT_KEY);
  } catch {
    // Then none was kept there.
  }
}

/** Nothing starts it by itself any more; its words wait in the composer. */
export function putOffPendingPrompt(): void {
  const words = pendingPrompt();
  if (words) composerSeed.set(words);
  forgetPendingPrompt();
}

/** What the composer begins with: a request that came to nothing, or an example that the person chose. */
export const composerSeed = createStore('');
