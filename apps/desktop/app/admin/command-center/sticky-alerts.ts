// Alerts that show once a problem persists, stay while it does, and keep the time at which they began.
import { useState } from 'react';
import type { Severity } from '#shared/service/admin/command-center.ts';
import { byWorst } from './severity.ts';
import { THRESHOLDS } from './thresholds.ts';

export interface AlertCandidate {
  id: string;
  severity: Severity;
  detail: string;
}

export interface ActiveAlert extends AlertCandidate {
  /** When it became active, in milliseconds. */
  since: number;
}

export interface AlertState {
  /** In how many evaluations in a row each candidate was there. */
  streaks: ReadonlyMap<string, number>;
  /** The worst first, then the oldest. */
  active: readonly ActiveAlert[];
}

export const NO_ALERTS: AlertState = { streaks: new Map(), active: [] };

export function evaluateAlerts(
  before: AlertState,
  candidates: readonly AlertCandidate[],
  now: number,
): AlertState {
  const streaks = new Map(candidates.map(({ id }) => [id, (before.streaks.get(id) ?? 0) + 1]));
  const active = candidates
    .filter(({ id }) => streaks.get(id)! >= THRESHOLDS.ALERT_CONSECUTIVE)
    .map((candidate) => {
      return { ...candidate, since: before.active.find(({ id }) => id === candidate.id)?.since ?? now };
    });
  return { streaks, active: active.sort((a, b) => byWorst(a, b) || a.since - b.since) };
}

/** Evaluates once for each `answer`, which the candidates were made of. */
export function useStickyAlerts(
  candidates: readonly AlertCandidate[],
  answer: object | undefined,
): AlertState['active'] {
  const [last, setLast] = useState<{ answer: object | undefined; state: AlertState }>({
    answer: undefined,
    state: NO_ALERTS,
  });
  if (answer && answer !== last.answer)
    setLast({ answer, state: evaluateAlerts(last.state, candidates, Date.now()) });
  return last.state.active;
}
