// What the phone's program remembers for this page. It is started when it is first needed, once for the whole page.
import { createLogger } from '../../../core/log/logger.ts';
import type { KeptEngines, KeptPage } from '../../../private-share/kept/kept-page.ts';
import type { ShellBridge } from '../../../private-share/kept/shell-stores.ts';

export interface StartedKeptPage {
  page: KeptPage;
  /** Under which name a person's memory is kept. */
  accountOf: (userId: string) => string;
}

export const KEPT_UPKEEP_MS = 6 * 3600_000;

const log = createLogger('kept');
let started: Promise<StartedKeptPage | null> | null = null;
let hasUpkeep = false;

export function keptOffered(bridge: ShellBridge): boolean {
  return bridge.has('learn.kept.read') && bridge.has('learn.kept.key');
}

/** Null where there is none. One that couldn't be started is tried again by the next call. It starts with whoever is signed in. */
export function keptPage(
  bridge: ShellBridge,
  userId: string,
  engines: () => KeptEngines = () => ({}),
): Promise<StartedKeptPage | null> {
  if (!keptOffered(bridge)) return Promise.resolve(null);
  started ??= start(bridge, userId, engines).catch((error) => {
    log.warn('[kept] not started', { err: nameOf(error) });
    started = null;
    return null;
  });
  return started;
}

async function start(
  bridge: ShellBridge,
  userId: string,
  engines: () => KeptEngines,
): Promise<StartedKeptPage> {
  const [{ phoneKeptPage }, { keptPageAccount }] = await Promise.all([
    import('../../../private-share/kept/kept-page.ts'),
    import('../../../private-share/kept/page-account.ts'),
  ]);
  const page = phoneKeptPage(bridge, engines);
  await page.boot(userId);
  if (!hasUpkeep) {
    hasUpkeep = true;
    const upkeep = () =>
      page.upkeep().catch((error) => log.warn('[kept] upkeep failed', { err: nameOf(error) }));
    setInterval(upkeep, KEPT_UPKEEP_MS);
  }
  return { page, accountOf: keptPageAccount };
}

function nameOf(error: unknown): string {
  return error instanceof Error ? error.name : 'error';
}
