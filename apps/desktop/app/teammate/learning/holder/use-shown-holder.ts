// Somebody who is proposed while the person types on doesn't flicker: they stay for a moment, and go slowly enough to be seen.
import { useEffect, useState } from 'react';
import { useReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import type { Holder } from './likely-holders.ts';

export const HOLDER_HOLD_MS = 700;
export const HOLDER_LEAVE_MS = 220;
/** Whoever comes back so soon hasn't really been away. */
export const QUIET_REENTRY_MS = 4000;

export interface ShownHolder {
  holder: Holder;
  since: number;
  isLeaving: boolean;
  /** Without a movement. */
  isQuiet: boolean;
}

let lastShown: { userId: string; at: number } | null = null;

export function useShownHolder(found: Holder | null): ShownHolder | null {
  const isCalm = useReducedMotion();
  const [shown, setShown] = useState<ShownHolder | null>(null);
  useEffect(() => {
    if (shown?.holder.userId === found?.userId) {
      if (shown?.isLeaving) setShown({ ...shown, isLeaving: false, isQuiet: true });
      return;
    }
    const now = Date.now();
    if (!shown) {
      const wasHere = lastShown?.userId === found!.userId && now - lastShown.at < QUIET_REENTRY_MS;
      setShown({ holder: found!, since: now, isLeaving: false, isQuiet: isCalm || wasHere });
      return;
    }
    const leave = (): void => setShown(shown.isLeaving || isCalm ? null : { ...shown, isLeaving: true });
    const wait = shown.isLeaving ? HOLDER_LEAVE_MS : HOLDER_HOLD_MS - (now - shown.since);
    const timer = setTimeout(leave, Math.max(0, wait));
    return () => clearTimeout(timer);
  }, [found, shown, isCalm]);
  const userId = shown?.holder.userId;
  useEffect(() => {
    if (userId === undefined) return;
    return () => {
      lastShown = { userId, at: Date.now() };
    };
  }, [userId]);
  return shown;
}
