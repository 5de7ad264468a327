// The runs of the last day, kept up to date: every few seconds while something is being made, and otherwise when the
// person comes back to the window.
import type { GenRun } from '#shared/service/generation.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore, type Store } from '../../core/store.ts';
import { settleRequests } from '../composer/taken-requests.ts';
import { readRuns } from '../runs/read-runs.ts';
import { isGenerating } from './row-view.ts';

export const TRAY_EVERY_MS = 2500;
const LISTED_FOR_MS = 24 * 60 * 60_000;

const log = createLogger('gen-tray');

/** As the service has told them last. */
export const trayRuns = createStore<readonly GenRun[]>([]);

/** `work` tells whether this window has the AI at work. Follows the runs until the function that it answers is called. */
export function followRuns(work: Pick<Store<{ active: boolean }>, 'get' | 'subscribe'>): () => void {
  const stop = new AbortController();
  let wasActive = work.get().active;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let newest = 0;

  async function look(): Promise<void> {
    clearTimeout(timer);
    const asked = ++newest;
    const runs = await readRuns().catch((error) => {
      log.debug('[gen-tray] runs read failed', error);
      return 0;
    });
    if (stop.signal.aborted || asked !== newest) return;
    if (typeof runs !== 'number') settleRequests(runs);
    if (typeof runs !== 'number' && JSON.stringify(runs) !== JSON.stringify(trayRuns.get())) trayRuns.set(runs);
    const goesOn = work.get().active || trayRuns.get().some(isGenerating);
    if (goesOn && !document.hidden) timer = setTimeout(look, TRAY_EVERY_MS);
  }

  const endWork = work.subscribe(() => {
    const { active } = work.get();
    if (active !== wasActive) void look();
    wasActive = active;
  });
  const { signal } = stop;
  window.addEventListener('focus', look, { signal });
  document.addEventListener('visibilitychange', () => document.hidden || void look(), { signal });
  void look();
  return () => {
    stop.abort();
    endWork();
    clearTimeout(timer);
    trayRuns.set([]);
  };
}

/** What the tray lists, the newest first. `isTold`: another part of the screen tells of it. */
export function listedRuns(
  runs: readonly GenRun[],
  dismissed: ReadonlySet<string>,
  isTold: (run: GenRun) => boolean = () => false,
  now = Date.now(),
): GenRun[] {
  const startOf = ({ startedAt = '' }: GenRun) => Date.parse(startedAt) || 0;
  return runs
    .filter((run) => (run.kind ?? 'CREATE') === 'CREATE' && !dismissed.has(run.id) && !isTold(run))
    .filter((run) => isGenerating(run) || now - startOf(run) < LISTED_FOR_MS)
    .sort((a, b) => startOf(b) - startOf(a));
}
