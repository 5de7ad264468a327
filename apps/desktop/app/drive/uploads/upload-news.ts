// Tells the window which folders have received files, often enough to follow and seldom enough not to disturb.

import { sendWindowEvent, UPLOAD_ACTIVITY_EVENT, UPLOAD_COMPLETE_EVENT } from '../../core/window-events.ts';

/** The least time between two announcements. */
export const UPLOAD_COMPLETE_THROTTLE_MS = 2_000;

let lastSentAt = Number.NEGATIVE_INFINITY;
let pending: { timer: ReturnType<typeof setTimeout>; destinations: ReadonlySet<string> } | null = null;

/** The set may go on growing: an announcement lists what it holds by then. */
export function scheduleUploadComplete(destinations: ReadonlySet<string>): void {
  const since = Date.now() - lastSentAt;
  if (since >= UPLOAD_COMPLETE_THROTTLE_MS || since < 0) {
    fireUploadComplete(destinations);
    return;
  }
  clearTimeout(pending?.timer);
  const timer = setTimeout(() => fireUploadComplete(destinations), UPLOAD_COMPLETE_THROTTLE_MS - since);
  pending = { timer, destinations };
}

/** Sends at once what waits to be announced. */
export function flushUploadComplete(): void {
  if (pending) fireUploadComplete(pending.destinations);
}

/** Uploads into these folders begin, or have ended. */
export function dispatchUploadProgress(active: boolean, destinations: readonly string[]): void {
  if (typeof window !== 'undefined') sendWindowEvent(UPLOAD_ACTIVITY_EVENT, { active, destinations });
}

function fireUploadComplete(destinations: ReadonlySet<string>): void {
  clearTimeout(pending?.timer);
  pending = null;
  lastSentAt = Date.now();
  if (typeof window !== 'undefined') {
    sendWindowEvent(UPLOAD_COMPLETE_EVENT, { destinations: [...destinations] });
  }
}
