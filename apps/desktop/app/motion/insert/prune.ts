// Takes away the copies of a film that a page has replaced by a newer one, once the saved page no longer names them.

import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { statusOf } from '../../core/service/network-error.ts';

const MOST_TRIES = 12;
const EVERY_MS = 2500;
const ONCE = { noRetry: true, credentials: 'include' } as const;

const log = createLogger('motion');

/** Never fails. A page that isn't seen saved within half a minute keeps its old copies. */
export async function pruneWhenSaved(
  pagePath: string,
  oldKey8: string,
  pause?: (ms: number) => Promise<void>,
): Promise<void> {
  const isSaved = await followJob<{ content?: string } | null, true>({
    firstMs: EVERY_MS,
    everyMs: EVERY_MS,
    mostLooks: MOST_TRIES,
    pause,
    ask: () => ask('GET /files/*', { rest: pagePath }, ONCE),
    hear: (page) => (page?.content && !page.content.includes(`.${oldKey8}.`) ? true : undefined),
    missed: (failure) => void log.warn('[insert-into-page] prune: read failed', statusOf(failure)),
  });
  if (!isSaved) {
    log.info('[insert-into-page] prune skipped: the update was not seen saved within 30 s');
    return;
  }
  try {
    const body = { pagePath, key8: oldKey8 };
    const answer = await ask('POST /motion/embeds/prune', {}, { body, ...ONCE });
    log.info('[insert-into-page] pruned the replaced copies', answer?.removed ?? 0);
  } catch (error) {
    log.warn('[insert-into-page] prune failed', statusOf(error));
  }
}
