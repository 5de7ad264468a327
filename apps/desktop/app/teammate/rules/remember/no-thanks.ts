// Whoever says no to a rule isn't asked again soon: not for the same files and person, and after three refusals in a row not for
// any.
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { NO_THANKS_KEY } from '../../../core/session/kept-of-person.ts';
import type { OfferCard } from './remember-card.ts';

export interface NoThanksPrefs {
  /** When each scope was refused last, in milliseconds. */
  scopes: Record<string, number>;
  /** How many refusals there were since the last yes. */
  streak: number;
  lastAt: number;
}

const DAY = 86_400_000;
const SCOPE_QUIET = 30 * DAY;
const ALL_QUIET = 14 * DAY;
const IN_A_ROW = 3;
const EMPTY: NoThanksPrefs = { scopes: {}, streak: 0, lastAt: 0 };

const log = createLogger('remember');

export function readNoThanks(): NoThanksPrefs {
  try {
    const { scopes, streak, lastAt } = Object(JSON.parse(deviceStorage()?.getItem(NO_THANKS_KEY) ?? 'null'));
    if (typeof scopes !== 'object' || !scopes) return EMPTY;
    return {
      scopes: Object.fromEntries(
        Object.entries(scopes as Record<string, number>).filter(([, at]) => Number.isFinite(at)),
      ),
      streak: Number.isInteger(streak) ? streak : 0,
      lastAt: Number.isFinite(lastAt) ? lastAt : 0,
    };
  } catch (error) {
    log.warn('[remember] no-thanks prefs unreadable', { name: Object(error).name });
    return EMPTY;
  }
}

/** The computer, its folder, the person and the kind of paper. */
export function scopeKey({ deviceId, folderRoot, person, family }: OfferCard): string {
  return JSON.stringify([deviceId, folderRoot, person.userId, family]);
}

export function isQuiet(scope: string, { scopes, streak, lastAt }: NoThanksPrefs, now = Date.now()): boolean {
  const refusedAt = Object.hasOwn(scopes, scope) ? scopes[scope]! : -Infinity;
  return now - refusedAt < SCOPE_QUIET || (streak >= IN_A_ROW && now - lastAt < ALL_QUIET);
}

export function rememberNo(scope: string, now = Date.now()): void {
  const { scopes, streak } = readNoThanks();
  const recent = Object.entries(scopes).filter(([, at]) => now - at < SCOPE_QUIET);
  keep({ scopes: { ...Object.fromEntries(recent), [scope]: now }, streak: streak + 1, lastAt: now });
}

/** What was refused before is asked about again. */
export function rememberYes(scope: string): void {
  const { scopes } = readNoThanks();
  const { [scope]: _, ...others } = scopes;
  keep({ ...EMPTY, scopes: others });
}

function keep(prefs: NoThanksPrefs): void {
  try {
    deviceStorage()?.setItem(NO_THANKS_KEY, JSON.stringify(prefs));
  } catch {
    // It is asked again sooner.
  }
}
