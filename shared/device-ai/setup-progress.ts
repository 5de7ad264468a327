// How far the models for this computer have come, and what room they need.
import type { PackState, PrivateSetupStatus } from './device-states.ts';

export interface PackProgress {
  id: string;
  phase: 'done' | 'active' | 'stopped' | 'waiting';
  /** From 0 to 100, as below. */
  pct: number;
}

export interface SetupProgress {
  /** In bytes, over all models of the run. */
  total: number;
  done: number;
  pct: number;
  packs: PackProgress[];
}

/** Of the text model alone while nothing is being installed. */
export function progress({ run, packs }: PrivateSetupStatus): SetupProgress {
  const ids = run.phase === 'idle' ? ['text'] : run.chosen;
  const current = 'current' in run ? run.current : null;
  const shown = packs.filter(({ id }) => ids.includes(id));
  const phaseOf = (id: string, { state }: PackState): PackProgress['phase'] => {
    if (state === 'installed') return 'done';
    if (id !== current) return 'waiting';
    return run.phase === 'failed' ? 'stopped' : 'active';
  };
  const total = sum(shown, ({ bytes = 0 }) => bytes);
  const done = sum(shown, packBytesDone);
  return {
    total,
    done,
    pct: percent(done, total),
    packs: shown.map(({ id, state }) => ({
      id,
      phase: phaseOf(id, state),
      pct: percent(packBytesDone(state), state.bytes ?? 0),
    })),
  };
}

export function packBytesDone({ state, bytes = 0, received = 0 }: PackState): number {
  return state === 'installed' ? bytes : Math.min(bytes, received);
}

export function packBytesLeft(state: PackState): number {
  return (state.bytes ?? 0) - packBytesDone(state);
}

/** What has to be free for these models. They come one after the other, and each lies there twice while it is unpacked. */
export function roomNeeded({ packs }: PrivateSetupStatus, ids: readonly string[]): number {
  let kept = 0;
  let most = 0;
  for (const { id, state } of packs) {
    if (!ids.includes(id) || state.state === 'installed' || state.state === 'unsupported') continue;
    most = Math.max(most, kept + packBytesLeft(state) + (state.bytes ?? 0));
    kept += packBytesLeft(state);
  }
  return most;
}

/** What is missing of that. Nothing, where nobody can tell what is free. */
export function bytesToFree(status: PrivateSetupStatus, ids: readonly string[]): number {
  return status.freeBytes === null ? 0 : Math.max(0, roomNeeded(status, ids) - status.freeBytes);
}

function sum(packs: PrivateSetupStatus['packs'], bytesOf: (state: PackState) => number): number {
  return packs.reduce((all, { state }) => all + bytesOf(state), 0);
}

function percent(done: number, total: number): number {
  return total > 0 ? Math.min(100, (done / total) * 100) : 0;
}
