// Asks for the proposals of one job about the open page. Nobody waits for them, so a failure is only tried again.

import { deviceCallId } from '#shared/device-ai/routing/call-ids.ts';
import {
  normalizePageIntelSuggestion,
  type PageIntelItem,
  type PageIntelJobId,
} from '#shared/documents/intelligence/items.ts';
import { type PageReading, SUGGESTIONS_ROUTE } from '#shared/documents/intelligence/routes.ts';
import { aiFetchBackground } from '../../core/ai/ai-fetch.ts';
import { aiCallBlocked } from '../../core/ai/ai-gate.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';

/** "stop": this page is not to be asked about any more. */
export type AskOutcome = PageIntelItem[] | 'retry' | 'stop';

const TIMEOUT_MS = 45_000;
const log = createLogger('page-intel');

/**
 * Sends one job at a time, so the status under that job's name speaks for the whole answer. An
 * empty list means that the job is done and found nothing, which differs from "retry".
 */
export async function askJob(job: PageIntelJobId, reading: PageReading): Promise<AskOutcome> {
  const body = { ...reading, jobs: [job] };
  // The gate is asked with the same body that would be sent, and before anything goes out.
  if (aiCallBlocked(deviceCallId(SUGGESTIONS_ROUTE, body))) return 'retry';
  try {
    const answer = await ask(
      'POST /ai/page-intelligence/suggestions',
      {},
      {
        body,
        fetcher: aiFetchBackground,
        noRetry: true,
        silent: true,
        timeoutMs: TIMEOUT_MS,
      },
    );
    // The defaults let an empty answer pass as no proposals instead of throwing.
    const { suggestions = [], jobs = {}, reason } = answer ?? {};
    const status = jobs[job];
    if (log.isEnabled('debug')) log.debug('answer', { job, items: suggestions.length, status, reason });
    if (reason === 'denied' || reason === 'user-off') return 'stop';
    if (reason === 'throttled' || status === 'throttled' || status === 'failed') return 'retry';
    // Whatever comes out of the normalizing without this job's name is dropped, missing items
    // included; the cast relies on that.
    return (Array.isArray(suggestions) ? suggestions : [])
      .map(normalizePageIntelSuggestion)
      .filter((item) => item?.job === job) as PageIntelItem[];
  } catch (error) {
    // 0 stands for any error that isn't an ApiError. It is logged as "network" and tried again, as
    // a 500 is; only 401 and 403 stop.
    const status = error instanceof ApiError ? error.status : 0;
    log.warn('read failed', { job, status: status || 'network' });
    return status === 401 || status === 403 ? 'stop' : 'retry';
  }
}
