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

export function activationOf(question: Question, signUps: readonly SignInAttempt[]): Activation {
  const judged = signUps.filter(({ at }) => at + WITHIN_MS <= question.until);
  const first = new Map(judged.map(({ person }) => [person, Number.POSITIVE_INFINITY]));
  // Many sign up to keep what they have made as guests, however long ago.
  for (const { person, status, endedAt } of generationsSince(question, 0)) {
    const known = first.get(person);
    if (known !== undefined && status === 'COMPLETED' && endedAt < known) first.set(person, endedAt);
  }
  return { judged, activated: judged.filter(({ person, at }) => first.get(person)! <= at + WITHIN_MS) };
}
