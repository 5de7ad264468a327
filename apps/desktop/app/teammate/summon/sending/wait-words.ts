import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { giftWaitFor } from '../../thread/candidates/gift-wait.ts';

/** The service keeps a file for so long for whoever hasn't fetched it. */
const KEPT_MS = 7 * 24 * 3600_000;

/** What a file that has gone still waits for; null when everybody can have it at once. `at`: when it went. */
export function waitWords(
  t: Translate,
  { recipients, at }: { recipients: readonly string[]; at: number },
  people: readonly TeammatePerson[],
): string | null {
  const gift = {
    expiresAt: new Date(at + KEPT_MS).toISOString(),
    recipients,
    targets: [],
    isAway: () => true,
  };
  const wait = giftWaitFor(gift, [...people]);
  if (wait.k === 'none') return null;
  return wait.k === 'some'
    ? t('teammate.gift.wait.some', { count: wait.count })
    : t(`teammate.gift.wait.${wait.k}`, { name: wait.name });
}
