// How long an invitation lasts and how many it admits, and why one couldn't be made, as texts.
import type { InviteRule } from '#shared/teammate/records/invites.ts';
import type { TextParameters } from '../../../core/words/translate.ts';

const DAYS = 7;

/** Null while nothing is known. What was made last knows best how many it admits. */
export function ruleLine(
  rule: InviteRule | null,
  maxUses: number | null,
): { key: string; params: TextParameters } | null {
  const count = maxUses ?? rule?.linkUses;
  if (!count) return null;
  const days = String(rule?.days ?? DAYS);
  return count === 1
    ? { key: 'teammateStandalone.invite.ruleOnce', params: { days } }
    : { key: 'teammateStandalone.invite.ruleMany', params: { days, count: String(count) } };
}

export function inviteErrorKey(code: string): string {
  return ERRORS.get(code) ?? 'teammateStandalone.err.generic';
}

const SLOW_DOWN = 'teammateStandalone.err.slowDown';
const NOT_ALLOWED = 'teammateStandalone.invite.notAllowed';

const ERRORS: ReadonlyMap<string, string> = new Map([
  ['RateLimited', SLOW_DOWN],
  ['TooManyInvites', SLOW_DOWN],
  ['HTTP_429', SLOW_DOWN],
  ['OFFLINE', 'teammateStandalone.err.offline'],
  ['NotAllowed', NOT_ALLOWED],
  ['Forbidden', NOT_ALLOWED],
  ['HTTP_403', NOT_ALLOWED],
  ['EmailNotVerified', 'teammateStandalone.invite.unverified'],
  ['AlreadyMember', 'teammateStandalone.invite.alreadyIn'],
  ['AddressBlocked', 'teammateStandalone.invite.blocked'],
]);
