// What staff do with somebody who was accepted into a programme.
import type { PartnerAction } from '#shared/service/partners/applications.ts';
import { refusal } from '../serving/refusal.ts';

/** How they stand afterwards; `good` is the status of those who are in. */
export function afterAction<Good extends string>(
  status: string,
  action: string,
  good: Good,
): Good | 'SUSPENDED' | 'REVOKED' | Response {
  const outcomes = { suspend: 'SUSPENDED', reinstate: good, revoke: 'REVOKED' } as const;
  if (!Object.hasOwn(outcomes, action)) return refusal(404, 'Not Found');
  const isOut = status === 'SUSPENDED' || status === 'REVOKED';
  const fits = { suspend: !isOut, reinstate: isOut, revoke: status !== 'REVOKED' };
  return fits[action as PartnerAction]
    ? outcomes[action as PartnerAction]
    : refusal(409, 'Somebody has changed this partner meanwhile. Look at them once more.');
}
