// Why an invitation didn't open, and whether it is worth another try.
import type { Landing } from '../../steps/invited/thread-step.tsx';

export type RedeemFailure = 'expired' | Exclude<Landing['status'], 'pending' | 'gone'>;

/** The service's own word for it, if it has one. */
export function refusalCode(error: unknown): string {
  const { status, code, data } = Object(error) as { status?: unknown; code?: unknown; data?: unknown };
  const named: unknown = Object(data).error ?? code;
  if (typeof named === 'string') return named;
  return status ? `HTTP_${status}` : 'OFFLINE';
}

/** A code that will never work again is "expired", or it would be tried at each start. */
export function redeemFailure(code: string): RedeemFailure {
  if (DEAD.has(code)) return 'expired';
  if (UNANSWERED.has(code)) return 'offline';
  return SLOWED.has(code) ? 'busy' : 'refused';
}

const DEAD: ReadonlySet<string> = new Set([
  'InviteExpired',
  'InviteUsedUp',
  'InviteRevoked',
  'InviteUnknown',
  'HTTP_404',
  'HTTP_410',
]);
const UNANSWERED: ReadonlySet<string> = new Set(['OFFLINE', 'NETWORK', 'TIMEOUT', 'HTTP_408']);
const SLOWED: ReadonlySet<string> = new Set(['RateLimited', 'TooManyInvites', 'HTTP_429']);
