// The builds that chat has started. A message that was answered by one is the same thing as a create run that was entered by chat.
import type { CreateRun } from '../../history/product-events.ts';
import { inRange } from './counted.ts';
import type { Question } from './question.ts';

export interface ChatBuilds {
  runs: CreateRun[];
  /** Of them, those whose questions were answered. */
  answered: number;
  /** Of them, those that were given to the AI to be made: generations that came by the door "chat". */
  handed: number;
  /** Of them, those that have ended with the thing made. */
  completed: number;
}

export function chatBuildsIn(question: Question): ChatBuilds {
  const runs = inRange(question, question.history.createRuns).filter(({ entry }) => entry === 'chat');
  const count = (is: (run: CreateRun) => boolean): number => runs.filter(is).length;
  return {
    runs,
    answered: count(({ hasAnswered }) => hasAnswered),
    handed: count(({ isHandedOver }) => isHandedOver),
    completed: count((run) => outcomeOf(run, question.until) === 'completed'),
  };
}

/** Null while it goes on, or when nobody knows of an end. */
export function outcomeOf({ endedAt, outcome }: CreateRun, now: number): CreateRun['outcome'] {
  return endedAt !== null && endedAt <= now ? outcome : null;
}
