// Accounts that the staff have taken out of service. Nothing of theirs is lost, and nobody gets in by any road.
import { refusal } from '../serving/refusal.ts';
import type { Person } from './people.ts';

export const SUSPENDED_TEXT = 'This account is suspended. Write to support if that is a mistake.';

/**
 * What is answered to whoever signs in to a suspended account; null for any other. To be asked as soon as they have shown that
 * it is theirs: a guest who logs in would hand their pages over to it.
 */
export function outOfService({ suspended }: Person): Response | null {
  return suspended ? refusal(403, SUSPENDED_TEXT, 'AccountSuspended') : null;
}
