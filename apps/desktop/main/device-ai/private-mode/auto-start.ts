// Installs the text model by itself once somebody is signed in, unless they have stopped that before.
import { readFileSync } from 'node:fs';
import { atomicWrite } from '../../files/atomic-write.ts';
import type { PrivateSetup } from './private-setup.ts';

export type AutoStartOutcome =
  'unsupported' | 'installed' | 'running' | 'stopped' | 'signed-out' | 'space' | 'started' | 'failed';

const LOOK_AGAIN_MS = 120_000;
/** These stay as they are while the program runs. */
const FINAL: readonly AutoStartOutcome[] = ['unsupported', 'installed', 'running', 'stopped', 'started'];

export interface AutoStartOptions {
  setup: Pick<PrivateSetup, 'refresh' | 'start'>;
  stopped: () => boolean;
  signedIn: () => Promise<boolean>;
  log?: (event: string, fields?: Record<string, unknown>) => void;
}

export async function autoStartPrivateSetup({
  setup,
  stopped,
  signedIn,
  log,
}: AutoStartOptions): Promise<AutoStartOutcome> {
  try {
    const { packs, run, freeBytes } = setup.refresh();
    const text = packs.find(({ id }) => id === 'text')?.state;
    if (!text || text.state === 'unsupported') return 'unsupported';
    if (text.state === 'installed') return 'installed';
    if (text.state === 'downloading' || run.phase === 'running' || run.phase === 'waiting') return 'running';
    if (stopped()) return 'stopped';
    if (!(await signedIn())) return 'signed-out';
    const { bytes = 0, received = 0 } = text;
    // The archive and what was in it lie side by side for a moment.
    if (freeBytes !== null && freeBytes < 2 * bytes - received) return 'space';
    setup.start([]);
    log?.('auto-start');
    return 'started';
  } catch {
    log?.('auto-start-failed');
    return 'failed';
  }
}

export async function lookUntilStarted(options: AutoStartOptions): Promise<void> {
  const outcome = await autoStartPrivateSetup(options);
  if (FINAL.includes(outcome)) console.info(`[private-setup] auto ${outcome}`);
  else setTimeout(() => void lookUntilStarted(options), LOOK_AGAIN_MS).unref();
}

export interface StopFlag {
  get(): boolean;
  set(stopped: boolean): Promise<void>;
}

/** Whether the person has stopped the setup. It outlives the program. */
export function fileStopFlag(path: string): StopFlag {
  let known: boolean | undefined;
  const read = () => {
    try {
      return (JSON.parse(readFileSync(path, 'utf8')) as { stopped?: unknown } | null)?.stopped === true;
    } catch {
      return false;
    }
  };
  return {
    get: () => (known ??= read()),
    async set(stopped) {
      known = stopped;
      await atomicWrite(path, JSON.stringify({ stopped }), { mode: 0o600 }).catch(() => {});
    },
  };
}
