// What was decided in a layer over the threads: they show it as if it had been decided in them.
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { createStore } from '../../../core/store.ts';
import type { DecisionNote } from '../thread-env.ts';

interface DecidedOver {
  targetId: string;
  decision: AskDecision;
  note?: DecisionNote;
}

/** The latest. */
export const decidedOver = createStore<DecidedOver | null>(null);
