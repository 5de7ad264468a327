// A visit: what somebody does in this browser without a long pause. It begins by itself when anything is reported, says
// so once, and ends when the next one begins.
import { hasAnalyticsConsent } from '../consent/cookies.ts';
import { forget, store, stored } from '../host/device-storage.ts';
import { createLogger } from '../log/logger.ts';
import { makeEvent } from './analytics-event.ts';
import { type AnalyticsContext, cameFromElsewhere, captureContext } from './device-context.ts';
import { forgetFailures, queueEvent } from './event-buffer.ts';
import { forgetFeatures } from './features-seen.ts';
import { ANON_ID_KEY, VISIT_KEYS } from './stored.ts';
import { bumpSessionOrdinal, daysSinceSignup, ensureSignupStamp, forgetSignup } from './visitor.ts';

export const IDLE_MS = 30 * 60 * 1000;
export const OLDEST_MS = 12 * 3600 * 1000;
export const MOST_HOURS_SINCE = 24 * 365;

export type SessionEntry = 'email' | 'share' | 'feed' | 'deeplink' | 'direct' | 'other';

/** The start of a visit that the service may not have yet. */
export interface PendingSessionStart {
  s: string;
  t: number;
  p: Record<string, unknown>;
}

/** Reading it counts as activity, and may begin a new visit. */
export function getSessionId(): string {
  if (typeof window === 'undefined') return 'ssr';
  const now = Date.now();
  const startedAt = Number(stored(VISIT_KEYS.startedAt) ?? 0);
  const activeAt = Number(stored(VISIT_KEYS.activeAt) ?? 0);
  const known = stored(VISIT_KEYS.id);
  const goesOn = known && !(now - activeAt > IDLE_MS) && !(now - startedAt > OLDEST_MS);
  const id = goesOn ? known : crypto.randomUUID();
  if (!goesOn) {
    store(VISIT_KEYS.id, id);
    store(VISIT_KEYS.startedAt, String(now));
    const context = captureContext();
    store(VISIT_KEYS.context, JSON.stringify(context));
    logDevice(context);
  }
  store(VISIT_KEYS.activeAt, String(now));
  if (!goesOn) emitSessionStart(id, now, activeAt, Boolean(known) || startedAt > 0);
  return id;
}

/** Ties a request to the visit; nothing without consent. */
export function sessionHeaders(): Record<string, string> {
  if (!hasAnalyticsConsent()) return {};
  const anonId = stored(ANON_ID_KEY);
  const sessionId = stored(VISIT_KEYS.id);
  return { ...(anonId ? { 'X-LX-Anon': anonId } : {}), ...(sessionId ? { 'X-LX-Session': sessionId } : {}) };
}

/** For a sign-out: the next event begins a new visit. What waits to be sent stays, and so does the visitor's number. */
export function clearAnalyticsState(): void {
  forgetFailures();
  forgetFeatures();
  forgetSignup();
  startedHere = undefined;
  hasResent = false;
  for (const key of Object.values(VISIT_KEYS)) forget(key);
}

/** Sends the start of this visit again when the page before this one couldn't tell whether it had arrived. */
export function resendPendingSessionStart(): void {
  if (hasResent || startedHere) return;
  hasResent = true;
  const pending = pendingStart();
  if (pending && pending.s === stored(VISIT_KEYS.id)) {
    queueStart({ ...pending, t: typeof pending.t === 'number' ? pending.t : Date.now() });
  }
}

export function deriveSessionEntry(): SessionEntry {
  try {
    const path = location.pathname || '/';
    const medium = new URLSearchParams(location.search).get('utm_medium')?.trim().toLowerCase();
    const isBelow = (root: string): boolean => path === root || path.startsWith(`${root}/`);
    if (medium === 'email' || EMAIL_PATHS.some(isBelow)) return 'email';
    if (SHARE_PREFIXES.some(isBelow)) return 'share';
    if (isBelow('/feed')) return 'feed';
    const segments = path.split('/').filter(Boolean);
    if (segments[0] === 'app' && segments.length > 2) return 'deeplink';
    return cameFromElsewhere() ? 'other' : 'direct';
  } catch {
    return 'other';
  }
}

/** The screens for people from outside: `accounts/outer-addresses.ts` has them all. */
const EMAIL_PATHS = ['/verify-email', '/reset-password', '/invite', '/access-request', '/folder-delivery'];
const SHARE_PREFIXES = ['/share-invite', '/join', '/join-link', '/s', '/a'];

const log = createLogger('analytics');

/** The visit whose start this page has queued. */
let startedHere: string | undefined;
let hasResent = false;

function emitSessionStart(id: string, now: number, lastActiveAt: number, hadOne: boolean): void {
  try {
    const sessionOrdinal = bumpSessionOrdinal();
    const gap = lastActiveAt > 0 ? Math.max(0, now - lastActiveAt) : 0;
    const start: PendingSessionStart = {
      s: id,
      t: now,
      p: {
        sessionOrdinal,
        hoursSinceLast: Math.min(MOST_HOURS_SINCE, Math.floor(gap / 3_600_000)),
        returning: hadOne || sessionOrdinal > 1,
        entry: deriveSessionEntry(),
        daysSinceSignup: daysSinceSignup(now),
      },
    };
    store(VISIT_KEYS.pendingStart, JSON.stringify(start));
    startedHere = id;
    queueStart(start);
    void ensureSignupStamp();
  } catch (error) {
    log.warn('[session-start] emit failed', { err: String((error as Error).message).slice(0, 80) });
  }
}

function queueStart({ s, t, p }: PendingSessionStart): void {
  queueEvent(makeEvent('session_start', { properties: p }, s, t), () => confirmSessionStartDelivered(s));
}

function confirmSessionStartDelivered(id: string): void {
  if (pendingStart()?.s === id) forget(VISIT_KEYS.pendingStart);
}

/** A record that can't be read is taken away. */
function pendingStart(): PendingSessionStart | undefined {
  const text = stored(VISIT_KEYS.pendingStart);
  if (!text) return undefined;
  try {
    const pending = JSON.parse(text) as Partial<PendingSessionStart> | null;
    return pending?.s && pending.p ? (pending as PendingSessionStart) : undefined;
  } catch {
    forget(VISIT_KEYS.pendingStart);
    return undefined;
  }
}

function logDevice(context: AnalyticsContext): void {
  if (!log.isEnabled('debug')) return;
  const { browserName, os, deviceType, viewportW, viewportH, screenW, screenH, dpr, langHeader, timezone } =
    context;
  log.debug('session env', {
    browser: browserName,
    os,
    device: deviceType,
    viewport: `${viewportW ?? '?'}x${viewportH ?? '?'}`,
    screen: `${screenW ?? '?'}x${screenH ?? '?'}`,
    dpr,
    lang: langHeader,
    tz: timezone,
  });
}
