// What people have had made by the AI. Changes of what there was already are counted apart, everywhere.
import type { Generation } from '../../history/events.ts';
import { inRange } from './counted.ts';
import type { Question } from './question.ts';

/** Those that were asked for in the range, without edits. */
export const generationsIn = (question: Question): Generation[] =>
  madeIn(question).filter(({ kind }) => !isEdit(kind));

export const isEdit = (kind: string): boolean => kind === 'edit';

/** Without edits, since any moment. */
export const generationsSince = ({ history, isCounted }: Question, since: number): Generation[] =>
  history.generations(since).filter((one) => !isEdit(one.kind) && isCounted(one));

/** Those that came to something: what has failed or was stopped isn't made. */
export const finishedSince = (question: Question, since: number): Generation[] =>
  generationsSince(question, since).filter((one) => endOf(one, question.until) === 'COMPLETED');

/** With edits, for what has a row for them, too. */
export const madeIn = (question: Question): Generation[] => inRange(question, question.history.generations);

/** A run is what it ends as only once it has ended. */
export function endOf({ status, endedAt }: Generation, now: number): Generation['status'] | 'RUNNING' {
  return endedAt <= now ? status : 'RUNNING';
}
