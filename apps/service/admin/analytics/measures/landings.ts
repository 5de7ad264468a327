// Visits that begin with an ad, a campaign or a link elsewhere.
import type { Landing } from '../../history/product-events.ts';
import { inRange } from './counted.ts';
import type { Question } from './question.ts';

/** Of people, most of whom have no account: programs that only look don't count. On one page, or on all. */
export const landingsIn = (question: Question, page?: Landing['page']): Landing[] =>
  inRange(question, question.history.landings, question.isVisitor).filter(
    (landing) => !landing.isBot && (!page || landing.page === page),
  );
