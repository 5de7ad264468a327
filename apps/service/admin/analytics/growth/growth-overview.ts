// How the product grows: who signs up, who brings others, and who comes to use the AI.
import type { GrowthOverview } from '#shared/service/admin/analytics/growth.ts';
import { actionRows, percentOf } from '../measures/actions.ts';
import { byCountry, byDay, inRange, median, peopleOf } from '../measures/counted.ts';
import { generationsIn } from '../measures/generations.ts';
import type { Question } from '../measures/question.ts';
import { signUpsBefore, signUpsIn } from '../measures/sign-ups.ts';

/** Per cent of free accounts that are to become paid ones. */
const CONVERSION_TARGET = 4;

/**
 * The stages are counted independently, so a later one can be larger than an earlier one:
 * `ai_prompt_run` includes people whose accounts are old. Only `cohort` follows the new accounts
 * themselves.
 */
export function growthOverview(question: Question): GrowthOverview {
  const { history, window } = question;
  const signUps = signUpsIn(question);
  const makers = peopleOf(generationsIn(question));
  const newcomers = peopleOf(signUps);
  // Sets of people, so somebody with many generations counts once, and only if both the sign-up
  // and a generation belong to this question.
  const ranAi = newcomers.intersection(makers).size;
  const sessions = inRange(question, history.sessions);
  // A visit that goes on past `until` is left out of the median but still counted on its day.
  const ended = sessions.filter(({ endedAt }) => endedAt <= question.until);
  return {
    window,
    funnel: {
      stages: {
        account_creation: signUps.length,
        share_invited: inRange(question, history.shares).length,
        ai_prompt_run: makers.size,
      },
      cohort: { signups: signUps.length, ranAi, pct: { ranAi: percentOf(ranAi, signUps.length) } },
      windowDays: question.days,
    },
    signupsBefore: signUpsBefore(question).length,
    medianVisitMs: median(ended.map(({ at, endedAt }) => endedAt - at)),
    sessions: byDay(question, sessions).map(({ day, events }) => ({
      day,
      userType: 'registered',
      count: events.length,
    })),
    actions: actionRows(question),
    conversion: conversionOf(question),
    signupsByCountry: byDay(question, signUpsIn(question.anywhere)).flatMap(({ day, events }) =>
      byCountry(events, (those) => ({ day, count: those.length })),
    ),
  };
}

/** Of all accounts that there are, whenever they began. */
function conversionOf({ history, until, isCounted, whoIs }: Question): GrowthOverview['conversion'] {
  // The range plays no part here, but the choice of people does: `whoIs` turns an id into what
  // `isCounted` judges.
  const all = history.people.filter(({ id }) => isCounted(whoIs(id)));
  const paid = all.filter(({ paidAt }) => paidAt !== null && paidAt <= until).length;
  const accounts = all.length;
  // Without accounts there is no share, and the target counts as missed. Reaching it exactly is
  // enough: 5 of 125 is 4 per cent and a hit.
  const pct = accounts > 0 ? (paid / accounts) * 100 : null;
  return { pct, target: CONVERSION_TARGET, hit: pct !== null && pct >= CONVERSION_TARGET, paid, accounts };
}
