/** Beside the texts, the shell sends their language under this key. */
export const FRAME_LANGUAGE_KEY = 'language';
