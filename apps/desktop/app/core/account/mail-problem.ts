import { MOST_MAILED } from '#shared/service/publishing.ts';
import { session } from '../session/session.ts';
import type { Translate } from '../words/translate.ts';

/** Why the service writes to nobody for this person, or not to so many at once; null when it does. */
export function mailProblem(t: Translate, receivers: number): string | null {
  if (session.get().user?.isGuest) return t('account.neededFirst');
  return receivers > MOST_MAILED ? t('sharePublished.tooMany', { count: MOST_MAILED }) : null;
}
