// The page that the start page has begun (`begin-page.ts`), for whoever opens it first. Its text and its frame belong
// together: once the file is read anew, or another place is shown, the frame goes.
import { isFrameEnvelope } from '#shared/frame/frame-envelope.ts';
import type { PageAhead } from './begin-page.ts';

declare global {
  interface Window {
    lxPageAhead?: PageAhead;
  }
}

/** Since the window has begun to load. What others write meanwhile comes as it does to any open page. */
const FRESH_MS = 15_000;

export function isPageAhead(path: string): boolean {
  return window.lxPageAhead?.path === path;
}

/** The file as it was read for the frame, once; null when the caller has to read it. */
export async function takeTextAhead(path: string): Promise<{ content: string } | null> {
  const mayTake = isPageAhead(path) && performance.now() < FRESH_MS;
  const text = mayTake ? window.lxPageAhead?.text : null;
  if (text) window.lxPageAhead!.text = null;
  const answer = await text;
  if (hasContent(answer)) return answer;
  dropPageAhead();
  return null;
}

/** What the person has typed for this page since the window began to load, once. */
export function takeKeysAhead(path: string): KeyboardEvent[] {
  const keys = isPageAhead(path) ? window.lxPageAhead?.keys : null;
  if (!keys) return [];
  window.lxPageAhead!.keys = null;
  return [...keys];
}

/** The frame that has begun to load this address, with what it has said; null when there is none, or it came to nothing. */
export function takeFrameAhead(address: string): Pick<PageAhead, 'frame' | 'heard'> | null {
  const ahead = window.lxPageAhead;
  if (!ahead) return null;
  const { frame, heard } = ahead;
  const isWanted = frame.isConnected && pathOf(frame.src) === pathOf(address);
  if (isWanted && (heard.some(saysReady) || !heard.some(hasLoadedLongAgo))) {
    ahead.leave.abort();
    delete window.lxPageAhead;
    return { frame, heard };
  }
  dropPageAhead();
  return null;
}

/** Another place is shown, or nobody is signed in. */
export function dropPageAhead(): void {
  window.lxPageAhead?.leave.abort();
  window.lxPageAhead?.frame.remove();
  delete window.lxPageAhead;
}

/** Without the host: a page's own may be known from the start. */
function pathOf(address: string): string {
  const { pathname, search } = new URL(address, location.href);
  return pathname + search;
}

/** In milliseconds. Its first word may still be on its way. */
const LONG_AGO = 1000;

function hasLoadedLongAgo({ type, timeStamp }: Event): boolean {
  return type === 'load' && performance.now() - timeStamp > LONG_AGO;
}

function saysReady(event: Event): boolean {
  return event instanceof MessageEvent && isFrameEnvelope(event.data) && event.data.channel === 'frame:ready';
}

function hasContent(answer: unknown): answer is { content: string } {
  return typeof (answer as { content?: unknown } | null)?.content === 'string';
}
