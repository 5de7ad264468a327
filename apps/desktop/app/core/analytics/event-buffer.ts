// Events wait here and leave in batches. A batch that didn't arrive goes again a few times; what is left when the page
// goes away is sent along with it.
import { TOKEN_KEY } from '#shared/shell/auth-token.ts';
import { hasAnalyticsConsent } from '../consent/cookies.ts';
import { stored } from '../host/device-storage.ts';
import { appVersion, fetchAppVersion } from '../service/app-version.ts';
import type { AnalyticsEvent } from './analytics-event.ts';

export const LOG_ROUTE = '/api/v1/log';
export const BATCH_SIZE = 50;
export const FULL_AT = 200;
/** After a failure, no more than this many are kept. */
export const MOST_KEPT = 500;
export const FLUSH_DELAY_MS = 5000;
export const RETRY_DELAY_MS = 10_000;
export const MOST_RETRIES = 5;

/** `delivered` is called when the service has taken the event; a beacon doesn't tell. */
export function queueEvent(event: AnalyticsEvent, delivered?: () => void): void {
  bindUnloadFlush();
  void fetchAppVersion();
  waiting.push({ event, delivered });
  // While batches fail, the retry sets the pace.
  if (waiting.length >= FULL_AT && failures === 0) void flushNow();
  else scheduleFlush(FLUSH_DELAY_MS);
}

/** Posts the first batch. Settles when its answer has been dealt with. */
export async function flushNow(): Promise<void> {
  if (waiting.length === 0 || !hasAnalyticsConsent()) return;
  const batch = waiting.splice(0, BATCH_SIZE);
  if (await post(bodyOf(batch))) {
    failures = 0;
    for (const { delivered } of batch) delivered?.();
    if (waiting.length) scheduleFlush(FLUSH_DELAY_MS);
    return;
  }
  failures++;
  if (failures > MOST_RETRIES) {
    failures = 0;
    if (waiting.length) scheduleFlush(FLUSH_DELAY_MS);
    return;
  }
  waiting = [...batch, ...waiting].slice(0, MOST_KEPT);
  stopTimer();
  scheduleFlush(RETRY_DELAY_MS * 2 ** (failures - 1));
}

/** For a sign-out. The events stay. */
export function forgetFailures(): void {
  stopTimer();
  failures = 0;
}

interface Waiting {
  event: AnalyticsEvent;
  delivered: (() => void) | undefined;
}

let waiting: Waiting[] = [];
let failures = 0;
let timer: ReturnType<typeof setTimeout> | undefined;
let isBound = false;

function scheduleFlush(delay: number): void {
  timer ??= setTimeout(() => {
    timer = undefined;
    void flushNow();
  }, delay);
}

function stopTimer(): void {
  clearTimeout(timer);
  timer = undefined;
}

function bodyOf(batch: Waiting[]): string {
  const version = appVersion() ?? null;
  const events = batch.map(({ event }) => {
    event.appVersion ??= version;
    return event;
  });
  return JSON.stringify({ events });
}

async function post(body: string): Promise<boolean> {
  const token = stored(TOKEN_KEY);
  try {
    const response = await fetch(LOG_ROUTE, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
      body,
    });
    return response.ok;
  } catch {
    return false;
  }
}

function bindUnloadFlush(): void {
  if (isBound) return;
  isBound = true;
  window.addEventListener('pagehide', () => {
    try {
      if (waiting.length === 0 || !hasAnalyticsConsent()) return;
      const body = new Blob([bodyOf(waiting)], { type: 'application/json' });
      if (navigator.sendBeacon(LOG_ROUTE, body)) waiting = [];
    } catch {
      // The page goes away with what it had.
    }
  });
}
