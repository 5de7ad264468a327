// Which thread is open. Whatever arrives later never changes it under somebody who writes: their sentence would go to
// somebody else.
import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { drafts, fillDraft } from '../composer/drafts.ts';
import { pickThread } from '../view-model/start-thread.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import type { ThreadPlace } from './thread-place.ts';

export interface OpenThread {
  /** Null in the list of a narrow window, and as long as the wanted one isn't known yet. */
  th: TeammateThread | null;
  /** It stays, whatever arrives. */
  isSettled: boolean;
  /** With a text, it goes into that thread's composer. */
  openThread(key: string, text?: string): void;
  toList(): void;
}

export interface OpenThreadOptions {
  narrow: boolean;
  /** Everybody whom the person can ask is in the list. */
  isKnown: boolean;
  /** A link's ask is still looked for: its thread is the one that opens. */
  isAwaited: boolean;
}

export function useOpenThread(
  threads: readonly TeammateThread[],
  place: ThreadPlace,
  { narrow, isKnown, isAwaited }: OpenThreadOptions,
): OpenThread {
  const key = useSyncExternalStore(place.subscribe, place.get);
  const isSettled = (useWaited(SETTLE_MS) || isKnown) && !isAwaited;
  const wanted = threads.find((thread) => thread.key === key);
  // A link's thread may come a moment later than the rest.
  const mayPick = !narrow && !isAwaited && (key === null || isSettled);
  const shown = useRef<string | null>(null);
  const written = shown.current !== null && isWriting(shown.current) ? shown.current : null;
  const picked = () => threads.find((thread) => thread.key === written) ?? pickThread(threads);
  const th = wanted ?? (mayPick ? picked() : null);
  const isFound = wanted !== undefined;
  useEffect(() => {
    shown.current = th?.key ?? null;
  });
  useEffect(() => {
    if (isFound) return;
    if (th && (isSettled || isWriting(th.key))) place.open(th.key, { asStep: false });
    else if (narrow && key !== null && isSettled) place.open(null, { asStep: false });
  }, [isFound, th, isSettled, narrow, key, place]);

  const openThread = useCallback(
    (next: string, text?: string): void => {
      if (text !== undefined) fillDraft(next, text);
      if (next !== place.get()) place.open(next, { asStep: narrow });
    },
    [place, narrow],
  );
  const toList = useCallback((): void => {
    if (!place.back()) place.open(null, { asStep: false });
  }, [place]);
  return { th, isSettled: isFound, openThread, toList };
}

/** So long is a thread waited for that may not be there any more. */
const SETTLE_MS = 4000;

export function isWriting(threadKey: string): boolean {
  return Boolean(drafts.get()[threadKey] || document.activeElement?.closest('.tt-composer'));
}

function useWaited(ms: number): boolean {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return isOver;
}
