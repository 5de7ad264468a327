export { MAX_PROMPT_CHARS } from '#shared/service/prompt-links.ts';
