import type { Question } from '../measures/question.ts';
import type { Beginning } from '../measures/returns.ts';
import { signUpsSince } from '../measures/sign-ups.ts';

/** Those who have signed up since then, each with the moment. */
export function newcomersSince(question: Question, since: number): Beginning[] {
  return signUpsSince(question, since).flatMap(({ person, at }) => (person === null ? [] : { person, at }));
}
