// What an address may ask the create flow for when the app opens: a request in the composer, one of the doors to something new,
// or a workflow that waits for answers. The code for it comes only with such an address.
import { takeArrivalQuery } from '../../core/address/arrival-address.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { hasDoorLink } from '../../create/doors/door-link-kept.ts';
import { PROMPT_PARAMS } from '../../create/links/prompt-names.ts';
import { hasPendingSite } from '../../create/onboarding/feed-stash.ts';
import { onboarding } from './create-session.ts';

/** The address, or what the tab has kept, asks for one of Vyr's doors, a copy of a site or a page that was asked for in the feed. */
export function hasArrivals(): boolean {
  const { mode } = onboarding.get();
  if (isLocalContext()) return false;
  return mode === 'clone-site' || mode === 'AI-prompt' || hasPendingSite() || hasDoorLink();
}

/** Works until the function that it answers is called. */
export function installCreating(): () => void {
  const stop = new AbortController();
  const search = takeArrivalQuery();
  const query = new URLSearchParams(search);
  if (PROMPT_PARAMS.some((name) => query.has(name)))
    void import('./follow-links.ts').then(({ followPromptLink }) => followPromptLink(search, stop.signal));
  const run = query.get('workflow');
  if (run && !inPrivateMode()) openOverlay('workflow', run);
  const { mode, category, templateIds } = onboarding.get();
  if (mode === 'templates') openOverlay('templates', { category, slugs: templateIds });
  return () => stop.abort();
}
