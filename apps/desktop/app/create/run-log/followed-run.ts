// The last run that was completed. What the person does right afterwards still belongs to it, also after a reload.
import { type FlowRun, flowRunOf } from './flow-run.ts';

export const AFTER_KEY = 'lx_flow_after';
export const AFTER_MAX_MS = 30 * 60_000;

let followed: { run: FlowRun; at: number } | null = null;

export function followedRun(): FlowRun | null {
  followed ??= readKept();
  return followed && Date.now() - followed.at <= AFTER_MAX_MS ? followed.run : null;
}

/** From now on, and for a while longer if it is followed already. */
export function followRun(run: FlowRun): void {
  followed = { run, at: Date.now() };
  const { id, cs, door, flow, workspaceId, startedAt, seq, client } = run;
  try {
    const kept = { id, cs, door, flow, workspaceId, startedAt, seq, client, at: followed.at };
    sessionStorage.setItem(AFTER_KEY, JSON.stringify(kept));
  } catch {
    // It is followed until the page is left.
  }
}

export function forgetFollowedRun(): void {
  followed = null;
  try {
    sessionStorage.removeItem(AFTER_KEY);
  } catch {
    // Then nothing was kept there.
  }
}

function readKept(): typeof followed {
  try {
    const { at, ...facts } = JSON.parse(sessionStorage.getItem(AFTER_KEY) ?? '{}');
    if (typeof facts.id !== 'string' || typeof facts.seq !== 'number') return null;
    return { run: flowRunOf({ cs: null, door: null, workspaceId: null, client: {}, ...facts }), at };
  } catch {
    return null;
  }
}
