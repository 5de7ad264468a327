import { unsentDrafts } from '../../core/form/unsent-drafts.ts';

/**
 * What staff have typed and not saved: by link and locale, and "new" for a link that isn't there yet. `was` is the text that they
 * have begun with.
 */
export const typedPrompts = unsentDrafts<{ slug?: string; text?: string; was?: string }>('prompt-links');
