// Requests that links name by a slug, in the language of whoever follows the link.

/** The longest request. The composer takes no more either: whatever is longer would never reach whoever follows a link. */
export const MAX_PROMPT_CHARS = 8000;

/** How a link names its request. */
export const PROMPT_SLUG = /^[a-z\d-]{1,64}$/;
