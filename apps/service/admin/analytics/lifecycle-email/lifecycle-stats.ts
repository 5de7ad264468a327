// What becomes of the mails that the service sends by itself.
import type { LifecycleStats } from '#shared/service/admin/analytics/lifecycle-email.ts';
import type { SentMail } from '../../history/product-events.ts';
import { inRange } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { winbackOf } from './winback.ts';

export function lifecycleStats(question: Question): LifecycleStats {
  const mails = mailsIn(question);
  const did = (those: readonly SentMail[], when: 'openedAt' | 'clickedAt' | 'returnedAt' | 'unsubscribedAt') =>
    those.filter(({ [when]: at }) => at !== null && at <= question.until).length;
  return {
    window: question.window,
    mails: [...Map.groupBy(mails, ({ key }) => key)]
      .map(([key, those]) => ({
        key,
        sent: those.length,
        opened: did(those, 'openedAt'),
        clicked: did(those, 'clickedAt'),
        returned: did(those, 'returnedAt'),
        lastAt: new Date(Math.max(...those.map(({ at }) => at))).toISOString(),
      }))
      .sort((a, b) => b.sent - a.sent),
    unsubscribed: did(mails, 'unsubscribedAt'),
  };
}

/** Those of the campaign among them. */
export function mailsIn(question: Question): SentMail[] {
  const { history, world, until } = question;
  const campaign = winbackOf(world).mails(until);
  return inRange(question, (since) => [...history.mails(since), ...campaign.filter(({ at }) => at >= since)]);
}
