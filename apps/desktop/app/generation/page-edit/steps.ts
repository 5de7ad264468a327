// What the card of a running change shows of it: its steps, how far it is, and the time that is left.
import type { InlineEditJobState } from '#shared/page/making/page-edit-job.ts';

export const ORDER = ['read', 'lookup', 'write', 'check'] as const;
export type EditStep = (typeof ORDER)[number];

export interface StepItem {
  key: EditStep;
  state: 'done' | 'active' | 'todo';
}

export type TimeLeft = { kind: 'none' | 'almost' | 'longer' } | { kind: 'left'; ms: number };

/** When the state tells none. */
export const DEFAULT_ESTIMATE_MS = 30_000;
/** However short an edit should take, its progress doesn't leap. */
const SHORTEST_ESTIMATE_MS = 8000;
const FLOOR: Readonly<Record<EditStep, number>> = { read: 0.04, lookup: 0.1, write: 0.2, check: 0.85 };
const MOST_BEFORE_DONE = 0.96;
const ALMOST_MS = 4000;

const PHASES: Readonly<Record<string, EditStep>> = {
  writing: 'write',
  applying: 'write',
  repairing: 'write',
  checking: 'check',
  saving: 'check',
  looking_up: 'lookup',
  reading_kb: 'lookup',
  reading_data: 'lookup',
  connecting_data: 'lookup',
  finding_pictures: 'lookup',
  working_out: 'lookup',
};

export function stepOf(phase: string): EditStep {
  return Object.hasOwn(PHASES, phase) ? PHASES[phase]! : 'read';
}

export function stepOfView(view: InlineEditJobState): EditStep {
  return stepOf('phase' in view ? view.phase : 'starting');
}

/** Looking things up is listed only where it happens. */
export function stepsFor(view: InlineEditJobState, sawLookup: boolean): StepItem[] {
  const current = stepOfView(view);
  const active = ORDER.indexOf(current);
  const listed = ORDER.filter((key) => key !== 'lookup' || sawLookup || current === 'lookup');
  return listed.map((key) => {
    const at = ORDER.indexOf(key);
    const isDone = view.status === 'done' || at < active;
    return { key, state: isDone ? 'done' : at === active ? 'active' : 'todo' };
  });
}

/** Between 0 and 1. It never stands still and never claims to be done. */
export function progressOf(view: InlineEditJobState, now: number): number {
  if (view.status === 'done') return 1;
  const estimate = Math.max(SHORTEST_ESTIMATE_MS, view.estimateMs ?? DEFAULT_ESTIMATE_MS);
  const byTime = 1 - Math.exp((-1.6 * spentOn(view, now)) / estimate);
  return Math.min(MOST_BEFORE_DONE, Math.max(FLOOR[stepOfView(view)], byTime));
}

export function remainingOf(view: InlineEditJobState, now: number): TimeLeft {
  if (view.status !== 'running' && view.status !== 'queued') return { kind: 'none' };
  if (stepOfView(view) === 'check') return { kind: 'almost' };
  const estimate = view.estimateMs ?? DEFAULT_ESTIMATE_MS;
  const spent = spentOn(view, now);
  const left = estimate - spent;
  if (left <= ALMOST_MS) return { kind: spent > 1.25 * estimate ? 'longer' : 'almost' };
  const round = left < 60_000 ? 5000 : 15_000;
  return { kind: 'left', ms: Math.ceil(left / round) * round };
}

function spentOn({ startedAt }: InlineEditJobState, now: number): number {
  return startedAt ? Math.max(0, now - startedAt) : 0;
}
