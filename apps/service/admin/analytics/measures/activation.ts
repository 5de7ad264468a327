// Who has found out what the program is for: they have had something made by the end of their first week.
import { DAY_MS } from '../../history/event-days.ts';
import type { SignInAttempt } from '../../history/product-events.ts';
import { generationsSince } from './generations.ts';
import type { Question } from './question.ts';

const WITHIN_MS = 7 * DAY_MS;

export interface Activation {
  /** Those for whom that week is over. */
  judged: SignInAttempt[];
  /** Of them, those who have. */
  activated: SignInAttempt[];
}

/** `signUps` are in order of time. */
export function activationOf(question: Question, signUps: readonly SignInAttempt[]): Activation {
  const judged = signUps.filter(({ at }) => at + WITHIN_MS <= question.until);
  const [oldest] = judged;
  if (!oldest) return { judged, activated: [] };
  const made = Map.groupBy(
    generationsSince(question, oldest.at - WITHIN_MS).filter(({ status }) => status === 'COMPLETED'),
    ({ person }) => person,
  );
  const isActivated = ({ person, at }: SignInAttempt): boolean =>
    // Many sign up to keep what they have made as guests.
    (made.get(person ?? '') ?? []).some(({ endedAt }) => endedAt <= at + WITHIN_MS);
  return { judged, activated: judged.filter(isActivated) };
}
