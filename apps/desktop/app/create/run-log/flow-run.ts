// One attempt to create something, as the run log keeps it. It holds shapes only: kinds, steps, counts and lengths,
// never what the person typed or attached.
import type { DoorKind } from '../doors/flow-ids.ts';
import type { ClientContext } from './client-context.ts';

export const CREATE_FLOW_LOG_LIMITS = {
  /** Events in one request. */
  batch: 40,
  /** Characters of a text in an event. */
  text: 120,
};

export type FlowOutcome = 'completed' | 'abandoned' | 'failed';
export type FlowDetail = Record<string, unknown>;

export interface CreateFlowEvent {
  type: 'card' | 'action' | 'end';
  /** The card's kind, the action's name or the outcome. */
  kind: string;
  payload: FlowDetail;
  /** Its number within the run, from 1. */
  seq: number;
  /** In milliseconds since the epoch. */
  at: number;
}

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

/** Numbers, yes or no and null stay as they are; everything else is a short text. */
export function clip(value: unknown): unknown {
  if (value === null || value === undefined || typeof value === 'number' || typeof value === 'boolean')
    return value;
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  return text.slice(0, CREATE_FLOW_LOG_LIMITS.text);
}

export function clipped(detail: FlowDetail = {}): FlowDetail {
  return Object.fromEntries(Object.entries(detail).map(([name, value]) => [name, clip(value)]));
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
