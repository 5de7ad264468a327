// Tells components whether the window is too narrow for the shell's columns.

export const COMPACT_SHELL_QUERY = '(max-width: 1023px)';

/**
 * Calls at once and on every change, until the function that it answers is called. Where windows can't be asked for their
 * size, nothing is ever told.
 */
export function subscribeCompactShell(hear: (isCompact: boolean) => void): () => void {
  try {
    const query = window.matchMedia(COMPACT_SHELL_QUERY);
    const tell = () => hear(query.matches);
    query.addEventListener('change', tell);
    tell();
    return () => query.removeEventListener('change', tell);
  } catch {
    return () => {};
  }
}
