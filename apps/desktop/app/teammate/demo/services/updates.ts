// The updates of the demo's program. Nothing is fetched: they only take their time.
import { pause } from '../../../core/pause.ts';
import type { UpdatesHost } from '../../settings/versions/desktop-version-row.tsx';
import type { UpdateStatus } from '../../settings/versions/settled-action.ts';

export interface DemoUpdateStatus extends UpdateStatus {
  version: string;
  pace: 'full' | null;
  note: null;
  rolledBack: null;
  platform: string;
  channel: 'production' | 'staging';
}

export interface DemoUpdates extends UpdatesHost {
  status(): Promise<DemoUpdateStatus>;
  check(): Promise<DemoUpdateStatus>;
  restartNow(): Promise<DemoUpdateStatus>;
}

const NOW = '0.1.8';
const NEXT = '0.1.9';
const STEP_MS = 450;
const MINUTE_MS = 60_000;

/**
 * The scenario is "new", a version waits; "paused", its download was cut off; "failed", the first check finds no line; "staging";
 * or any other word for a program that is up to date.
 */
export function mockUpdates(scenario: string | null, { stepMs = STEP_MS } = {}): DemoUpdates {
  const isPaused = scenario === 'paused';
  const hearers = new Set<(status: DemoUpdateStatus) => void>();
  // Counts the calls of `check`, so that "failed" fails on the first one only.
  let tries = 0;
  // Replaced as a whole by `set` and never changed in place, so a status handed out earlier stays
  // as it was.
  let now: DemoUpdateStatus = {
    version: NOW,
    state: 'idle',
    blocked: null,
    available: isPaused ? NEXT : null,
    progress: null,
    pace: null,
    checkedAt: isPaused ? Date.now() - MINUTE_MS : null,
    error: isPaused ? 'download' : null,
    note: null,
    rolledBack: null,
    platform: 'mac',
    channel: scenario === 'staging' ? 'staging' : 'production',
  };

  function set(change: Partial<DemoUpdateStatus>): DemoUpdateStatus {
    now = { ...now, ...change };
    // Goes through a copy, so a hearer that adds or removes one while being told doesn't change
    // this round.
    for (const hear of [...hearers]) hear(now);
    return now;
  }
  const step = () => pause(stepMs);

  // Takes four steps, 1800 ms at the default pace: three for the progress and one for verifying.
  // `check` has spent one step before it.
  async function download(): Promise<DemoUpdateStatus> {
    set({ state: 'downloading', available: NEXT, progress: 0, pace: 'full', error: null });
    for (const progress of [0.25, 0.6, 1]) {
      await step();
      set({ progress });
    }
    set({ state: 'verifying', progress: null, pace: null });
    await step();
    return set({ state: 'ready' });
  }

  return {
    status: async () => now,
    onChange(hear) {
      hearers.add(hear);
      return () => void hearers.delete(hear);
    },
    async check() {
      tries++;
      // Once an update is ready, the same call installs it instead of looking again.
      if (now.state === 'ready') return set({ state: 'installing' });
      set({ state: 'checking', error: null });
      await step();
      // `checkedAt` is left alone, since a check that found no line doesn't count as one.
      if (scenario === 'failed' && tries === 1) return set({ state: 'idle', error: 'offline' });
      // Only "new" and "paused" go on to the download; every other scenario ends here as up to
      // date.
      if (scenario !== 'new' && !isPaused)
        return set({ state: 'idle', checkedAt: Date.now(), available: null });
      set({ checkedAt: Date.now() });
      return download();
    },
    // Does nothing but answer the present status unless an update is ready.
    restartNow: async () => (now.state === 'ready' ? set({ state: 'installing' }) : now),
    later: async () => {},
    dismissNote: async () => {},
  };
}
