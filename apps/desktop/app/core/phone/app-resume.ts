// Inside the phone program people come and go. Whoever comes back after a while finds a fresh chat; soon after, all is as
// they left it.
import { useEffect, useRef } from 'react';
import { addressQuery } from '../address/address-bar.ts';
import { createLogger } from '../log/logger.ts';
import { isDeepLinkFresh } from './app-path.ts';
import { isNativeShell, onNativeEvent } from './bridge.ts';
import { readLeft, recordLeft, resumeKind } from './left-record.ts';

export interface AppResumeOptions {
  workspaceId: string | null;
  isSignedIn: boolean;
  /** The thread that the chat opens with in a workspace. */
  threadOf(workspaceId: string): string | null;
  startFreshChat(): void;
}

/** The phone tells of a link that it was opened with a moment after it is back. */
export const SETTLE_MS = 600;

const log = createLogger('native');
let options: AppResumeOptions | null = null;
let isAway = false;
let settling: ReturnType<typeof setTimeout> | undefined;

/** Works in the phone program only. */
export function useAppResume(now: AppResumeOptions): void {
  const latest = useRef(now);
  latest.current = now;
  options = now;
  useEffect(() => {
    options = latest.current;
    return isNativeShell() ? followComingAndGoing() : undefined;
  }, []);
}

function followComingAndGoing(): () => void {
  const onVisibility = () => (document.hidden ? leave() : back());
  document.addEventListener('visibilitychange', onVisibility);
  const ends = [onNativeEvent('app.paused', leave), onNativeEvent('app.resumed', back)];
  return () => {
    document.removeEventListener('visibilitychange', onVisibility);
    for (const end of ends) end();
    clearTimeout(settling);
    options = null;
    isAway = false;
  };
}

/** The page and the phone program both tell of it: the first word counts. */
export function leave(): void {
  if (isAway || !options) return;
  isAway = true;
  const { workspaceId: ws, threadOf } = options;
  const query = addressQuery();
  const named = query.get('view') === 'chat' ? query.get('thread') : null;
  recordLeft({ at: Date.now(), ws, thread: named ?? (ws && threadOf(ws)) });
}

export function back(): void {
  if (!isAway) return;
  isAway = false;
  if (resumeKind(readLeft(), Date.now()) !== 'fresh' || !options?.isSignedIn) return;
  clearTimeout(settling);
  settling = setTimeout(() => {
    if (isDeepLinkFresh() || !options?.isSignedIn) return;
    log.info('back after a while — a fresh chat');
    options.startFreshChat();
  }, SETTLE_MS);
}
