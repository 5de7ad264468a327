// What people have published, and the answers that their pages have collected there.
import type { CollectedAnswer, Publishing } from '../../history/product-events.ts';
import { inRange } from './counted.ts';
import type { Question } from './question.ts';

export const isPublished = ({ reached }: Pick<Publishing, 'reached'>): boolean => reached === 'published';

export const publishedIn = (question: Question): Publishing[] =>
  inRange(question, question.history.publishings).filter(isPublished);

/** Whoever answers: what counts is whose page it is. With the tries of its owner. */
export const answersSince = ({ history, isCounted, whoIs }: Question, since: number): CollectedAnswer[] =>
  history.answers(since).filter(({ owner }) => isCounted(whoIs(owner)));

/** What the owner of a page has done about an answer. */
export interface Seen {
  at: number;
  person: string;
}

/** Within the range, whenever the answers came. */
export function seenIn(
  { since, until }: Question,
  answers: readonly CollectedAnswer[],
  when: 'viewedAt' | 'readAt' | 'actedAt',
): Seen[] {
  return answers.flatMap(({ owner, [when]: at }) =>
    at !== null && at >= since && at <= until ? { at, person: owner } : [],
  );
}
