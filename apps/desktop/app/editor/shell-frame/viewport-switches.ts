// Tells components whether the window is as small as a phone's, or too narrow for the shell's columns.

export const MOBILE_WIDTH_PX = 767;
export const COMPACT_SHELL_QUERY = '(max-width: 1023px)';

type Hear = (matches: boolean) => void;

/** Calls at once and on every change, until the function that it answers is called. */
export function subscribeMobileViewport(hear: Hear): () => void {
  return follow(`(max-width: ${MOBILE_WIDTH_PX}px)`, hear);
}

export function subscribeCompactShell(hear: Hear): () => void {
  return follow(COMPACT_SHELL_QUERY, hear);
}

/** Where windows can't be asked for their size, nothing is ever told. */
function follow(media: string, hear: Hear): () => void {
  try {
    const query = window.matchMedia(media);
    const tell = () => hear(query.matches);
    query.addEventListener('change', tell);
    tell();
    return () => query.removeEventListener('change', tell);
  } catch {
    return () => {};
  }
}
