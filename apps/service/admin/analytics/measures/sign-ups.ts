// New accounts. Each is one finished attempt to sign up, and counts from the moment at which the account began, also if it was
// deleted since.
import type { SignInAttempt } from '../../history/product-events.ts';
import { inPeriodBefore, inRange } from './counted.ts';
import type { Question } from './question.ts';
import type { Beginning } from './returns.ts';

const isSignUp = ({ mode, isCompleted }: SignInAttempt): boolean => mode === 'signup' && isCompleted;

/** All attempts to sign up or in. Whoever gives up is a visitor still. */
export const attemptsIn = (question: Question): SignInAttempt[] =>
  inRange(question, question.history.attempts, question.isVisitor);

export const signUpsIn = (question: Question): SignInAttempt[] =>
  inRange(question, question.history.attempts).filter(isSignUp);

export const signUpsBefore = (question: Question): SignInAttempt[] =>
  inPeriodBefore(question, question.history.attempts).filter(isSignUp);

/** Since any moment, such as that of a release. */
export const signUpsSince = ({ history, isCounted }: Question, since: number): SignInAttempt[] =>
  history.attempts(since).filter((attempt) => isSignUp(attempt) && isCounted(attempt));

/** Those who have signed up since then, each with the moment. */
export function newcomersSince(question: Question, since: number): Beginning[] {
  return signUpsSince(question, since).flatMap(({ person, at }) => (person === null ? [] : { person, at }));
}
