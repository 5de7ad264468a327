// The computer's own program learns which files its person sends to whom. In a browser there is none, and nothing is learned.
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { LearnSummary, LearnVerbs } from '#shared/teammate/learning/learned.ts';
import type { ReviewLog } from '#shared/teammate/learning/review-log.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';

declare global {
  interface Window {
    teammateW3?: TeammateW3;
  }
}

/** False, or null, where the program has refused. Never fails. */
export interface LearnBridge {
  summary(): Promise<LearnSummary | null>;
  reset(): Promise<boolean>;
  resume(scope: string): Promise<boolean>;
  wrong(targetId: string, how?: string): Promise<boolean>;
  review(review: ReviewLog): Promise<boolean>;
}

export function agentLearnBridge(view: { teammateW3?: TeammateW3 }): LearnBridge | null {
  const w3 = view.teammateW3;
  if (typeof w3?.invoke !== 'function') return null;

  async function call(verb: keyof LearnVerbs, argument?: object): Promise<unknown> {
    try {
      return await w3!.invoke(`w3:learn:${verb}`, argument);
    } catch (error) {
      log.warn('[learn] bridge call failed', { verb, err: nameOf(error) });
      return null;
    }
  }
  const isDone = async (verb: keyof LearnVerbs, argument?: object) => (await call(verb, argument)) === true;

  return {
    summary: async () => ((await call('summary')) as LearnSummary | null | undefined) ?? null,
    reset: () => isDone('reset'),
    resume: (scope) => isDone('resume', { scope }),
    wrong: (targetId, how) => isDone('wrong', { targetId, ...(how !== undefined && { how }) }),
    review: (review) => isDone('review', { review }),
  };
}

export function learnBridge(): LearnBridge | null {
  return agentLearnBridge(window);
}

/** False when nobody has learned from it. */
export async function learnReview(review: ReviewLog): Promise<boolean> {
  try {
    const isLearned = (await learnBridge()?.review(review)) === true;
    if (isLearned) learnChanged();
    return isLearned;
  } catch (error) {
    log.warn('[review] not recorded', { err: nameOf(error) });
    return false;
  }
}

/** Counts what was learned, taken back or forgotten since the page began. */
const changes = createStore(0);

export function learnChanged(): void {
  changes.update((count) => count + 1);
}

/** Until the function that it answers is called. */
export const onLearnChange = changes.subscribe;

export function nameOf(error: unknown): string {
  return (Object(error) as { name?: string }).name || 'error';
}

const log = createLogger('learn');
