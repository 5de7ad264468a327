// What becomes of the mails that the service sends by itself.
import type { LifecycleStats } from '#shared/service/admin/analytics/lifecycle-email.ts';
import type { SentMail } from '../../history/product-events.ts';
import { inRange, peopleOf } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { winbackOf } from './winback.ts';

export function lifecycleStats(question: Question): LifecycleStats {
  const mails = mailsIn(question);
  // The campaign works out a mail's later times in advance, so a time can lie after until. Such a
  // mail counts as not yet opened, clicked or returned from.
  const which = (some: readonly SentMail[], when: 'openedAt' | 'clickedAt' | 'returnedAt' | 'unsubscribedAt') =>
    some.filter(({ [when]: at }) => at !== null && at <= question.until);
  // A group has at least one mail, so Math.max has a time to find. Returned counts mails, while
  // peopleBack counts a person once, however many mails brought them back.
  return {
    window: question.window,
    mails: [...Map.groupBy(mails, ({ key }) => key)]
      .map(([key, those]) => ({
        key,
        sent: those.length,
        opened: which(those, 'openedAt').length,
        clicked: which(those, 'clickedAt').length,
        returned: which(those, 'returnedAt').length,
        lastAt: new Date(Math.max(...those.map(({ at }) => at))).toISOString(),
      }))
      .sort((a, b) => b.sent - a.sent),
    unsubscribed: which(mails, 'unsubscribedAt').length,
    peopleBack: peopleOf(which(mails, 'returnedAt')).size,
  };
}

/** Those of the campaign among them. */
export function mailsIn(question: Question): SentMail[] {
  const { history, world, until } = question;
  const campaign = winbackOf(world).mails(until);
  // inRange chooses by person and leaves the time to the callback, so the campaign's mails, which
  // go back to its beginning, are cut at since here.
  return inRange(question, (since) => [...history.mails(since), ...campaign.filter(({ at }) => at >= since)]);
}
