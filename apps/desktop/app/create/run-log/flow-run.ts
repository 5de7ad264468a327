// One attempt to create something, as the run log keeps it. It holds shapes only: kinds, steps, counts and lengths,
// never what the person typed or attached.
import type { ClientContext, CreateFlowEvent, FlowDetail, FlowOutcome } from '#shared/service/create-runs.ts';
import type { DoorKind } from '../doors/flow-ids.ts';

/** What a run is known by, also after a reload. */
export interface RunFacts {
  id: string;
  /** The create session that it began in. */
  cs: string | null;
  door: DoorKind | null;
  flow: string;
  workspaceId: string | null;
  startedAt: number;
  /** How many events have been queued. */
  seq: number;
  client: ClientContext;
}

export interface FlowRun extends RunFacts {
  /** The kind of the card that was opened last. */
  step: string | null;
  sawNotice: boolean;
  sawStop: boolean;
  /** What the service doesn't have yet, oldest first. */
  buffer: CreateFlowEvent[];
  /** Failed sends in a row. */
  fails: number;
}

export function flowRunOf(facts: RunFacts): FlowRun {
  return { ...facts, step: null, sawNotice: false, sawStop: false, buffer: [], fails: 0 };
}

export function addEvent(
  run: FlowRun,
  type: CreateFlowEvent['type'],
  kind: string,
  payload: FlowDetail,
  at = Date.now(),
): void {
  run.buffer.push({ type, kind, payload: { v: 1, ...payload }, seq: ++run.seq, at });
}

export function outcomeOfReason(run: FlowRun, reason: string, cancelled: boolean): FlowOutcome {
  if (/fail|error|empty/i.test(reason) || (run.sawNotice && !run.sawStop)) return 'failed';
  return cancelled || run.sawStop || reason === 'to-templates' ? 'abandoned' : 'completed';
}

/** The person closed the page: the run was completed only if its result was on screen. */
export function outcomeOfLeftRun({ step, sawStop, sawNotice }: FlowRun): FlowOutcome {
  if (sawStop) return 'abandoned';
  if (sawNotice) return 'failed';
  return step === 'result' ? 'completed' : 'abandoned';
}
