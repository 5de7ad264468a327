// Finds out whether a page that is not there was asked for and never written. The service is asked once for each path.

import { useEffect, useEffectEvent, useRef } from 'react';
import { readCreateSessionId } from '../../../core/address/create-session-address.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import type { Store } from '../../../core/store.ts';
import type { OpenProblem } from './open-problem.ts';
import { unbuiltProblem } from './unbuilt-page.ts';

/**
 * `pending` while the runs are being read, `plain` when they don't show the page as unbuilt,
 * otherwise the problem to show instead. A failed read leaves no entry.
 */
type Verdict = 'pending' | 'plain' | OpenProblem;

const log = createLogger('open-problem');

export function useUnbuiltCheck(
  problem: OpenProblem | null,
  update: Store<OpenProblem | null>['update'],
  parkedRequest: () => string | null,
): void {
  // Lives as long as the component that uses the hook; mounted anew, it asks again.
  const verdicts = useRef(new Map<string, Verdict>()).current;
  const check = useEffectEvent(async (missing: OpenProblem) => {
    const { filePath } = missing;
    let verdict = verdicts.get(filePath);
    if (!verdict) {
      // Set before the wait, so that the same path shown again meanwhile sends no second request.
      verdicts.set(filePath, 'pending');
      verdict = await verdictOn(missing, parkedRequest);
      if (verdict) verdicts.set(filePath, verdict);
      else verdicts.delete(filePath);
    }
    if (typeof verdict !== 'object') return;
    const unbuilt = verdict;
    // Another page may be on screen by the time the answer comes, so the verdict goes only to a
    // `notfound` of the same path. The change sets off the effect once more, which passes over
    // `unbuilt`.
    update((now) => (now?.kind === 'notfound' && now.filePath === filePath ? { ...now, ...unbuilt } : now));
  });
  useEffect(() => {
    if (problem?.kind === 'notfound' && problem.filePath) void check(problem);
  }, [problem]);
}

/** None when the runs could not be read. */
async function verdictOn(
  problem: OpenProblem,
  parkedRequest: () => string | null,
): Promise<Verdict | undefined> {
  const fromCreateSession = readCreateSessionId() !== null;
  try {
    const answer = await ask('GET /ai/gen/runs', {}, { silent: true });
    // An answer without runs counts as an empty list: the page is still `unbuilt` for whoever came
    // from a create session, and `plain` for others.
    const found = unbuiltProblem(problem, answer?.runs ?? [], fromCreateSession, parkedRequest());
    if (found.kind !== 'unbuilt') return 'plain';
    log.debug('[open-problem] never built', { fromCreateSession, hasRequest: Boolean(found.request) });
    return found;
  } catch (error) {
    log.warn('[open-problem] runs lookup failed; keeping not-found', statusOf(error) ?? 0);
    return undefined;
  }
}
