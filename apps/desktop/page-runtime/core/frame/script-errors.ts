/** Tells the shell when one of the page's own scripts fails while it is being edited: only there can it be mended. */
import type { PageScriptError } from '#shared/frame/frame-channels.ts';
import { postToHost } from './host-link.ts';

/** A script that fails in every frame of an animation has said it all by then. */
const MOST_REPORTS = 20;

export function installScriptErrors(): void {
  const ownScript = (document.currentScript as HTMLScriptElement | null)?.src;
  const told = new Set<string>();
  const tell = (error: PageScriptError, where: string) => {
    const isOwn = Boolean(ownScript) && where.includes(ownScript!);
    if (isOwn || told.has(error.message) || told.size >= MOST_REPORTS) return;
    told.add(error.message);
    postToHost('page-script-error', { ...error, message: error.message.slice(0, 500) });
  };
  addEventListener('error', ({ message, filename = '', lineno: line, colno: col }) => {
    // The page's address may hold the key to it; its name is enough.
    const source = filename.split(/[?#]/, 1)[0]!.split('/').at(-1)!.slice(-160);
    if (message) tell({ kind: 'error', message, source, line, col }, filename);
  });
  addEventListener('unhandledrejection', ({ reason }) => {
    const message = String(reason?.message ?? reason ?? 'Unhandled promise rejection');
    tell({ kind: 'unhandledrejection', message }, String(reason?.stack ?? ''));
  });
}
