// Whether those who have had something made early become paying customers more often than the others.
import type { InsightAnswers } from '#shared/service/admin/analytics/insights.ts';
import type { SignInAttempt } from '../../history/product-events.ts';
import { activationOf } from '../measures/activation.ts';
import type { Question } from '../measures/question.ts';
import { signUpsSince } from '../measures/sign-ups.ts';
import { WEEK_MS } from '../measures/weeks.ts';

/** Few pay in their first weeks. As far as the past reaches back. */
const WEEKS = 25;

export function conversionByActivation(question: Question): InsightAnswers['conversion'] {
  const { judged, activated } = activationOf(
    question,
    signUpsSince(question, question.until - WEEKS * WEEK_MS),
  );
  const paidAt = new Map(question.history.people.map((person) => [person.id, person.paidAt]));
  const hasPaid = ({ person }: SignInAttempt): boolean => {
    const at = paidAt.get(person ?? '') ?? null;
    return at !== null && at <= question.until;
  };
  const groupOf = (people: readonly SignInAttempt[]) => {
    const converted = people.filter(hasPaid).length;
    return {
      users: people.length,
      converted,
      conversionPct: people.length > 0 ? (converted / people.length) * 100 : null,
    };
  };
  const early = new Set(activated);
  return {
    byActivation: {
      activated: groupOf(activated),
      notActivated: groupOf(judged.filter((one) => !early.has(one))),
    },
  };
}
