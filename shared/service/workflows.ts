// Workflows: a run of steps on the service that now and then waits for the person. Its events come on a socket of their own.

export const WORKFLOWS_NAMESPACE = '/workflows';
/** The kind of step that is done in one of the app's own screens. */
export const COMPONENT_KIND = 'component';

export const WORKFLOW_STATUSES = ['PENDING', 'RUNNING', 'PAUSED', 'DONE', 'FAILED', 'ABANDONED'] as const;
export type WorkflowStatus = (typeof WORKFLOW_STATUSES)[number];
const ENDS: readonly string[] = ['DONE', 'FAILED', 'ABANDONED'];

export interface WorkflowRun {
  id: string;
  title: string;
  /** A `WorkflowStatus`, or one that this program doesn't know yet. */
  status: string;
  /** What has come of it, once it is done. */
  outcome?: string | null;
  currentStepId: string | null;
  /** What the current step asks; null while it works by itself. */
  awaitPayload: AwaitPayload | null;
}

export interface WorkflowStep {
  id: string;
  kind: string;
  /** What it is about, as a question or a task. */
  title: string;
  config?: { placeholder?: string };
}

export interface WorkflowDefinition {
  steps: WorkflowStep[];
}

export interface RunEvent {
  /** Such as "STEP_STARTED", "STEP_COMPLETED", "RUN_COMPLETED" or "RUN_FAILED". */
  kind: string;
  stepId?: string;
  /** As ISO 8601. */
  at?: string;
}

export interface RunRead {
  run: WorkflowRun;
  definition: WorkflowDefinition;
  events: RunEvent[];
}

/** What a step needs to be answered. Only the fields of its kind are there. */
export interface AwaitPayload {
  /** Overrides the step's own kind. */
  kind?: string;
  defaultValue?: string;
  placeholder?: string;
  multiline?: boolean;
  /** The answer of an earlier run stands there already. */
  isReplay?: boolean;
  yesLabel?: string;
  noLabel?: string;
  allowSkip?: boolean;
  fields?: FormField[];
  report?: VerifyReport;
  /** The screen that opens, and what its button says. */
  overlay?: string;
  label?: string;
}

export interface FormField {
  name: string;
  label: string;
  /** A text unless told otherwise. */
  type?: 'text' | 'textarea' | 'email' | 'tel' | 'number' | 'date' | 'time' | 'select' | 'checkbox';
  /** Of a "select". */
  options?: { value: string; label: string }[];
  required?: boolean;
  defaultValue?: string | boolean;
}

export interface VerifyReport {
  summary: string;
  checks: { severity: string; taskName: string; message: string }[];
}

/** By the field's name. */
export type FormAnswer = Record<string, string | boolean>;

export interface ShellToWorkflows {
  'workflow:join': (about: { runId: string }) => void;
}

export interface WorkflowsToShell {
  'workflow:event': (event: RunEvent) => void;
}

export function isOver(status: string): boolean {
  return ENDS.includes(status);
}
