// What people have had made by the AI. Changes of what there was already are counted apart, everywhere.
import type { Generation } from '../../history/events.ts';
import type { Doer } from '../../history/product-events.ts';
import type { Question } from './question.ts';

export type Made = Generation & Doer & { person: string };

/** Those that were asked for in the range, without edits. */
export const generationsIn = (question: Question): Made[] =>
  madeIn(question).filter(({ kind }) => !isEdit(kind));
export const editsIn = (question: Question): Made[] => madeIn(question).filter(({ kind }) => isEdit(kind));

export const isEdit = (kind: string): boolean => kind === 'edit';

/** With edits, for what has a row for them, too. */
export function madeIn(question: Question): Made[] {
  const known = found.get(question);
  if (known) return known;
  const { history, since, isCounted, whoIs } = question;
  const made: Made[] = [];
  for (const generation of history.generations(since)) {
    const { by, country } = whoIs(generation.person);
    if (isCounted({ by, country })) made.push({ ...generation, by, country });
  }
  found.set(question, made);
  return made;
}

/** A sheet counts them in many ways. */
const found = new WeakMap<Question, Made[]>();

/** A run is what it ends as only once it has ended. */
export function endOf({ status, endedAt }: Generation, now: number): Generation['status'] | 'RUNNING' {
  return endedAt <= now ? status : 'RUNNING';
}
