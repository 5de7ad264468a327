// Takes away the copies of a film that a page has replaced by a newer one, once the saved page no longer names them.
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';

const MOST_TRIES = 12;
const EVERY_MS = 2500;
const ONCE = { noRetry: true, credentials: 'include' } as const;

const log = createLogger('motion');

/** Never fails. A page that isn't seen saved within half a minute keeps its old copies. */
export async function pruneWhenSaved(pagePath: string, oldKey8: string, pause = wait): Promise<void> {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    await pause(EVERY_MS);
    let page: { content?: string } | null;
    try {
      page = await apiFetch('GET', `/files/${encodeMediaPath(pagePath)}`, undefined, ONCE);
    } catch (error) {
      log.warn('[insert-into-page] prune: read failed', statusOf(error));
      continue;
    }
    if (!page?.content || page.content.includes(`.${oldKey8}.`)) continue;
    try {
      const body = { pagePath, key8: oldKey8 };
      const answer = await apiFetch<{ removed?: number } | null>('POST', '/motion/embeds/prune', body, ONCE);
      log.info('[insert-into-page] pruned the replaced copies', answer?.removed ?? 0);
    } catch (error) {
      log.warn('[insert-into-page] prune failed', statusOf(error));
    }
    return;
  }
  log.info('[insert-into-page] prune skipped: the update was not seen saved within 30 s');
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
