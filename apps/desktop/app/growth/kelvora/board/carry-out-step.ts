// What the one prominent button of the board does: it carries out what comes next for the company.
import type { NextKind, Overview } from '#shared/service/growth/kelvora.ts';
import { NEXT_STEPS, type Thinking } from '../model/next-steps.ts';

export interface StepDoors {
  /** Lets the service reason about it. */
  think(thinking: Thinking): void;
  show(view: 'board' | 'history'): void;
  /** All moves, whichever were shown before. */
  review(): void;
  /** The current one. */
  openExperiment(): void;
  recordObservation(): void;
  decide(): void;
}

/** Without a record, or without what the step is about, nothing happens. */
export function carryOutStep(overview: Overview | null | undefined, doors: StepDoors): void {
  const kind = overview?.nextAction?.kind;
  if (!kind) return;
  const experiment = (): void => {
    if (overview.experiment) doors.openExperiment();
  };
  const others: Partial<Record<NextKind, () => void>> = {
    review_understanding: () => doors.show('history'),
    review_experiment: experiment,
    run_experiment: experiment,
    record_evidence: doors.recordObservation,
    confirm_beliefs: doors.review,
    record_decision: doors.decide,
  };
  const thinking = Object.hasOwn(NEXT_STEPS, kind) ? NEXT_STEPS[kind].thinking : undefined;
  if (thinking === 'interpret_evidence' && !overview.experiment) return;
  if (thinking) doors.think(thinking);
  else (others[kind] ?? (() => doors.show('board')))();
}

/** What the button says. */
export const STEP_WORDS: Readonly<Record<NextKind, string>> = {
  analyze: 'Read the company',
  review_understanding: 'Check what it understood',
  generate_assumptions: 'Write the beliefs down',
  select_investigation: 'Choose the question',
  design_experiment: 'Design the experiment',
  review_experiment: 'Review the experiment',
  run_experiment: 'Run the experiment',
  record_evidence: 'Record what you observed',
  interpret_evidence: 'Read the evidence',
  confirm_beliefs: 'Review what moves',
  record_decision: 'Record the decision',
  next_investigation: 'Choose the next question',
};
