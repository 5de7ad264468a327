// What a person can do about the computer's program as its updates stand.

export interface UpdateStatus {
  version?: string;
  /** This build can't update itself. */
  manual?: boolean;
  state: 'idle' | 'checking' | 'downloading' | 'verifying' | 'ready' | 'installing';
  /** The version that is offered. */
  available: string | null;
  /** Where a manual build gets it. */
  getAt?: string | null;
  /** From 0 to 1. */
  progress: number | null;
  error: string | null;
  checkedAt: number | null;
  blocked?: unknown;
  restartPending?: boolean;
}

export type UpdateAction =
  | { kind: 'none' | 'check' | 'checking' | 'up-to-date' | 'retry' }
  | { kind: 'update' | 'restart' | 'restart-waiting'; version: string }
  /** `pct` is null while nobody knows it. */
  | { kind: 'downloading'; version: string; pct: number | null }
  | { kind: 'get'; version: string; url: string };

/** `asked`: the person has looked for updates in this view. */
export function settledAction(status: UpdateStatus, asked: boolean): UpdateAction {
  const { manual, state, available, getAt, error, checkedAt, blocked, restartPending } = status;
  const isFound = asked && checkedAt !== null;
  const version = available ?? '';
  if (manual) {
    if (state === 'checking') return { kind: 'checking' };
    if (available && getAt) return { kind: 'get', version, url: getAt };
    if (error) return { kind: 'retry' };
    return { kind: isFound ? 'up-to-date' : 'check' };
  }
  if (blocked) return { kind: 'none' };
  switch (state) {
    case 'checking':
      return { kind: 'checking' };
    case 'downloading':
    case 'verifying':
      return { kind: 'downloading', version, pct: percentOf(status) };
    case 'ready':
      return { kind: restartPending ? 'restart-waiting' : 'restart', version };
    case 'installing':
      return { kind: 'none' };
  }
  if (available) return { kind: 'update', version };
  if (error) return { kind: 'retry' };
  return { kind: isFound ? 'up-to-date' : 'check' };
}

function percentOf({ state, progress }: UpdateStatus): number | null {
  if (state !== 'downloading' || typeof progress !== 'number') return null;
  return Math.min(100, Math.max(0, Math.round(progress * 100)));
}
