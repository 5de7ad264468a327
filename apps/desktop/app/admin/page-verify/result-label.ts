/*
 * Turns the outcome of a verification into one line of text and a matching tone. Both functions
 * judge a failed or cancelled status before they look at the repair, and a committed repair before
 * its other flags, so their branches must change together.
 */
import type { VerifyFix, VerifyJob } from '#shared/service/admin/page-verify.ts';
import type { Tone } from '../kit/tones.ts';

const MOST_OF_ERROR = 40;

type Outcome = Pick<VerifyJob, 'status' | 'lastError' | 'mode' | 'result'>;

/** What has come of a verification, in a line. */
export function resultLabel({ status, lastError, mode, result }: Outcome): string {
  if (status === 'CANCELLED') return 'stopped';
  if (status === 'FAILED') return lastError ? `failed: ${lastError.slice(0, MOST_OF_ERROR)}` : 'failed';
  const fix = result?.fix;
  if (!fix) return result?.reason || '—';
  if (fix.committed) return fix.allResolved ? 'repaired, written' : 'partly repaired, written';
  if (fix.fixReady) return 'repair waiting for a quiet page';
  if (!fix.proven) return 'repair failed';
  if (mode === 'shadow') return 'repair proven (shadow)';
  return `repair proven, not written (${fix.commit || 'no commit'})`;
}

export function resultTone({ status, result }: Outcome): Tone {
  if (status === 'FAILED') return 'bad';
  const fix: VerifyFix | undefined = result?.fix;
  if (status === 'CANCELLED' || !fix) return 'muted';
  if (fix.committed) return fix.allResolved ? 'good' : 'warn';
  // A repair that is neither ready nor proven is bad, as its label says “repair failed”.
  return fix.fixReady || fix.proven ? 'info' : 'bad';
}
