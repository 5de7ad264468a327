// Runs of the sample workflow. They last as long as the service, and those who follow one hear what happens in it.
import { setTimeout as wait } from 'node:timers/promises';
import type { RunEvent, RunRead, WorkflowRun } from '#shared/service/workflows.ts';
import { askFor, outcomeOf, STALL_BOOKINGS, stepAfter } from './stall-bookings.ts';

/**
 * How long a step without a question lasts before the run goes on.
 */
const TASK_MS = 600;

/**
 * `run` is one object for the whole run and is changed in place, so whoever got it from `of` sees
 * later steps in it, too.
 */
interface KeptRun {
  run: WorkflowRun;
  events: RunEvent[];
  answers: Record<string, unknown>;
}

export class WorkflowRuns {
  /** Everybody who may see it has one. */
  readonly #runs = new Map<string, KeptRun>();
  readonly #hear: (runId: string, event: RunEvent) => void;

  constructor(hear: (runId: string, event: RunEvent) => void) {
    this.#hear = hear;
  }

  /**
   * Reading is enough to begin a run: the first call for a person makes it.
   */
  of(personId: string): RunRead {
    const { run, events } = this.#find(personId);
    return { run, events, definition: STALL_BOOKINGS.definition };
  }

  /** False when nobody has asked for it. */
  answer(personId: string, stepId: string, response: unknown): boolean {
    const kept = this.#find(personId);
    // A second answer to the same question fails here, as the first one has already moved
    // `currentStepId` on.
    if (kept.run.currentStepId !== stepId || !kept.run.awaitPayload) return false;
    kept.answers[stepId] = response;
    // Not awaited, yet the run has left this step when `answer` returns, because `#goOn` works
    // without a pause up to its first wait.
    void this.#goOn(kept, stepAfter(stepId, response));
    return true;
  }

  #find(personId: string): KeptRun {
    const known = this.#runs.get(personId);
    if (known) return known;
    const { title, definition } = STALL_BOOKINGS;
    const run = { id: `stalls-${personId}`, title, status: 'PENDING', currentStepId: null, awaitPayload: null };
    const kept: KeptRun = { run, events: [], answers: {} };
    this.#runs.set(personId, kept);
    void this.#goOn(kept, definition.steps[0]!.id);
    return kept;
  }

  /**
   * Ends the current step and begins the next. It calls itself after a step without a question,
   * and stops at a question, where `answer` takes over, or at the end.
   */
  async #goOn(kept: KeptRun, next: string | null): Promise<void> {
    const { run, answers } = kept;
    const tell = (kind: string, stepId?: string) => {
      const event = { kind, stepId, at: new Date().toISOString() };
      kept.events.push(event);
      this.#hear(run.id, event);
    };
    if (run.currentStepId) tell('STEP_COMPLETED', run.currentStepId);
    if (!next) {
      Object.assign(run, {
        status: 'DONE',
        currentStepId: null,
        awaitPayload: null,
        outcome: outcomeOf(answers),
      });
      return tell('RUN_COMPLETED');
    }
    // The answer just given is already in `answers`, so the report at 'check' knows the latest
    // terms.
    const awaitPayload = askFor(next, answers);
    Object.assign(run, { status: awaitPayload ? 'PAUSED' : 'RUNNING', currentStepId: next, awaitPayload });
    tell('STEP_STARTED', next);
    if (awaitPayload) return;
    // Without `ref: false` this timer would keep the process alive.
    await wait(TASK_MS, undefined, { ref: false });
    await this.#goOn(kept, stepAfter(next, null));
  }
}
