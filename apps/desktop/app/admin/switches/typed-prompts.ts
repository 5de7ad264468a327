import { unsentDrafts } from '../../core/form/unsent-drafts.ts';

/** What staff have typed and not saved: by link and locale, and "new" for a link that isn't there yet. */
export const typedPrompts = unsentDrafts<{ slug?: string; text?: string }>('prompt-links');
