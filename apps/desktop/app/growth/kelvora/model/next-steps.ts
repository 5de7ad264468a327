// What comes next for a company: the step of the first run that shows it, and what the service has to think about for it.
import type { NextKind } from '#shared/service/growth/kelvora.ts';

/** Those of the first run, in their order. */
export const STEPS = [
  'ask',
  'reading',
  'understanding',
  'beliefs',
  'choose',
  'experiment',
  'yours',
  'record',
  'interpret',
  'moved',
  'decide',
  'done',
] as const;
export type Step = (typeof STEPS)[number];

interface Reasoning {
  /** Said when it has succeeded. */
  toast: string;
  /** What the service does meanwhile, one after the other. */
  stages: readonly string[];
}

/** The calls that take a while, by the name that the console has for each while it runs. */
export const REASONING = {
  analyze: {
    toast: 'Snapshot written',
    stages: ['Reading what the company says of itself', 'Working out who it is for', 'Writing it down'],
  },
  generate_assumptions: {
    toast: 'Beliefs written down',
    stages: ['Asking what has to be true', 'Leaving out what is already known', 'Writing the beliefs down'],
  },
  select_investigation: {
    toast: 'Question chosen',
    stages: ['Weighing the beliefs', 'Comparing four questions', 'Arguing for one'],
  },
  design_experiment: {
    toast: 'Experiment designed',
    stages: ['Looking for the cheapest honest test', 'Fixing what would change your mind', 'Writing the steps'],
  },
  interpret_evidence: {
    toast: 'Reading proposed',
    stages: ['Reading what you observed', 'Looking for other explanations', 'Proposing what moves'],
  },
} as const satisfies Record<string, Reasoning>;
export type Thinking = keyof typeof REASONING;

/** `thinking`: the service does it when the board's button is pressed. */
export const NEXT_STEPS: Readonly<Record<NextKind, { step: Step; thinking?: Thinking }>> = {
  analyze: { step: 'reading', thinking: 'analyze' },
  review_understanding: { step: 'understanding' },
  generate_assumptions: { step: 'beliefs', thinking: 'generate_assumptions' },
  select_investigation: { step: 'choose', thinking: 'select_investigation' },
  design_experiment: { step: 'experiment', thinking: 'design_experiment' },
  review_experiment: { step: 'experiment' },
  run_experiment: { step: 'yours' },
  record_evidence: { step: 'record' },
  interpret_evidence: { step: 'interpret', thinking: 'interpret_evidence' },
  confirm_beliefs: { step: 'moved' },
  record_decision: { step: 'decide' },
  next_investigation: { step: 'done', thinking: 'select_investigation' },
};

export function stepOf(kind: string | null | undefined, { noCompany = false } = {}): Step {
  if (noCompany || !kind || !Object.hasOwn(NEXT_STEPS, kind)) return 'ask';
  return NEXT_STEPS[kind as NextKind].step;
}
