/** By these names an address carries a request. */
export const PROMPT_PARAMS = ['p', 'prompt', 'p_enc', 'p_id'] as const;
