// A sign-in that went to a provider's page ends in a new page load. This takes it up again: the tab is told what is still
// owed to the person, and the attempt is counted to its end.
import { reportSignupConfirmed, reportSignupConversion } from '../ads/conversions.ts';
import { forget } from '../host/device-storage.ts';
import { createLogger } from '../log/logger.ts';
import { AuthAttempt, LEAVING, type LeavingRecord } from './auth-attempt.ts';
import { LANDED } from './landed.ts';

/** In local storage, written when the provider's pages lead back. */
export interface LandingRecord {
  /** Set when the sign-in failed. */
  error?: string;
  /** The sign-in made the account. */
  isNewUser?: boolean;
}

/** In the tab's session store, each "1": this tab finished a sign-in; it began with a save; a new account owes its profile. */
export const SIGNED_IN_HERE = 'lx_signed_in_here';
export const SAVED_ON_RETURN = 'lx_saved_on_return';
export const PROFILE_ON_RETURN = 'lx_profile_on_return';

const REPORT_EVERY_MS = 1000;
const MOST_REPORTS = 20;

const log = createLogger('oauth-landing');

/** True when this page load ends a provider's sign-in. */
export function consumeOAuthLanding(): boolean {
  const landed = read<LandingRecord>(LANDED);
  if (!landed) return false;
  const leaving = read<LeavingRecord>(LEAVING);
  forget(LANDED, LEAVING);
  const isNew = !landed.error && landed.isNewUser === true;
  if (!landed.error) {
    flag(SIGNED_IN_HERE);
    if (leaving?.entry?.startsWith('save')) flag(SAVED_ON_RETURN);
    if (isNew) flag(PROFILE_ON_RETURN);
  }
  if (leaving) countEnd(leaving, landed, isNew);
  if (isNew) reportNewAccount(1);
  return true;
}

function countEnd(leaving: LeavingRecord, { error }: LandingRecord, isNew: boolean): void {
  const attempt = AuthAttempt.resume(leaving);
  const { method } = leaving;
  if (error) {
    attempt.step('error', { method, error: 'oauth_failed' });
    return;
  }
  if (isNew) attempt.step('account_created', { method });
  attempt.step('completed', { method });
}

/** The pixels may still be loading. */
function reportNewAccount(count: number): void {
  const isReported = reportSignupConversion();
  if (reportSignupConfirmed() && isReported) return;
  if (count < MOST_REPORTS) setTimeout(() => reportNewAccount(count + 1), REPORT_EVERY_MS);
  else if (!isReported) log.warn('[oauth-landing] conversion not sent (no pixel / no consent)');
}

function read<Item>(key: string): Item | null {
  try {
    const item = JSON.parse(localStorage.getItem(key) ?? 'null');
    return typeof item === 'object' ? item : null;
  } catch {
    return null;
  }
}

function flag(key: string): void {
  try {
    sessionStorage.setItem(key, '1');
  } catch {
    // The person is not asked for their profile.
  }
}
