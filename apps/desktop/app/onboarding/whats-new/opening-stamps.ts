// What is remembered as the news come up: this visit has had its announcement, and tips leave the person in peace for a while.
import { createLogger } from '../../core/log/logger.ts';
import { WHATS_NEW_SESSION_KEY } from '../session-marks.ts';
import { TIP_LAST_KEY, writeTipLast } from '../tips/tip-last.ts';

const log = createLogger('whats-new');

/** Nothing for nobody. Storage that is full or shut changes nothing for the person. */
export function stampOpened(userId: string, announcementId: string): void {
  if (!userId) return;
  const now = Date.now();
  attempt('session mark', () =>
    sessionStorage.setItem(WHATS_NEW_SESSION_KEY, writeWhatsNewSession(userId, announcementId, now)),
  );
  attempt('tip-gap stamp', () =>
    localStorage.setItem(TIP_LAST_KEY, writeTipLast(localStorage.getItem(TIP_LAST_KEY), userId, now)),
  );
}

export function writeWhatsNewSession(userId: string, announcementId: string, at: number): string {
  return JSON.stringify({ userId, announcementId, at });
}

function attempt(what: string, write: () => void): void {
  try {
    write();
  } catch (failure) {
    log.warn(`[whats-new] ${what} failed`, String(failure).slice(0, 80));
  }
}
