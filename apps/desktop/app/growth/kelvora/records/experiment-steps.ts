// How an experiment goes on from where it is.
import type { ExperimentStatus } from '#shared/service/growth/kelvora.ts';

export interface ExperimentStep {
  verb: string;
  to: ExperimentStatus;
  /** What it means for the person. */
  note: string;
}

/** A closed one doesn't. */
export const EXPERIMENT_STEPS: Readonly<Record<ExperimentStatus, ExperimentStep | null>> = {
  DESIGNED: {
    verb: 'Approve the criteria',
    to: 'APPROVED',
    note: 'From then on a result is held against exactly these criteria.',
  },
  APPROVED: {
    verb: 'Start the experiment',
    to: 'RUNNING',
    note: 'You run it yourself. Say so here when it has begun.',
  },
  RUNNING: {
    verb: 'Close the experiment',
    to: 'CLOSED',
    note: 'Once you have written down what you observed.',
  },
  CLOSED: null,
};
