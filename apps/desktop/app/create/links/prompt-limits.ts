/** The longest request. The composer takes no more either. */
export const MAX_PROMPT_CHARS = 8000;
