// What an address may ask the create flow for when the app opens: a request in the composer, or one of the doors to something
// new. The code for it comes only with such an address.
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { PROMPT_PARAMS } from '../../create/links/prompt-names.ts';
import { onboarding } from './create-session.ts';

/** Works until the function that it answers is called. */
export function installCreating(): () => void {
  const stop = new AbortController();
  const query = new URLSearchParams(location.search);
  if (PROMPT_PARAMS.some((name) => query.has(name)))
    void import('./follow-links.ts').then(({ followPromptLink }) => followPromptLink(stop.signal));
  const { mode, category, templateIds } = onboarding.get();
  if (mode === 'templates') openOverlay('templates', { category, slugs: templateIds });
  return () => stop.abort();
}
