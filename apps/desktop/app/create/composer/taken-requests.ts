// Whether a request is still to be sent. One that Vyr has at work, or has done, isn't, also when another window has sent it or nobody
// has watched it; one whose build has failed or was stopped is. What is known of the runs lies in the tab: the public pages, which
// follow none, know it too.
import type { GenRun } from '#shared/service/generation.ts';
import { endsWithRequest, placesWithRequest, unsentRequest } from './panel-requests.ts';
import { forgetBuiltRequest, recallStreamRequest } from './request-recall.ts';
import { hasTaken } from './run-states.ts';

const KEY = 'lx_taken_requests';

type Taken = Map<string, 'at work' | 'done'>;

/** What the service tells of the runs. What was built since then waits nowhere any more. */
export function settleRequests(runs: readonly GenRun[]): void {
  const before = takenRequests();
  const taken: Taken = new Map();
  for (const text of keptRequests()) {
    const its = runs.filter((run) => endsWithRequest(text, run.originalPrompt ?? '') && hasTaken(run.state));
    // Half-typed words may stand above it, which Vyr hasn't got.
    const sent = its[0]?.originalPrompt?.trim();
    if (!sent) continue;
    const isDone = its.every(({ state }) => state === 'done');
    if (isDone && before.get(sent) === 'at work') forgetBuiltRequest(sent);
    else taken.set(sent, isDone ? 'done' : 'at work');
  }
  try {
    if (taken.size > 0) sessionStorage.setItem(KEY, JSON.stringify([...taken]));
    else sessionStorage.removeItem(KEY);
  } catch {
    // Whoever signs out is asked once too often.
  }
}

export function hasUnsentRequest(): boolean {
  const taken = takenRequests();
  return keptRequests().some((text) => !taken.has(text));
}

function keptRequests(): string[] {
  const texts = [recallStreamRequest() ?? '', ...placesWithRequest().map(unsentRequest)];
  return [...new Set(texts.map((text) => text.trim()))].filter(Boolean);
}

function takenRequests(): Taken {
  try {
    return new Map(JSON.parse(sessionStorage.getItem(KEY) ?? '[]'));
  } catch {
    return new Map();
  }
}
