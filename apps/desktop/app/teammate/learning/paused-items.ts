// Where learning is paused, the thread of these people says so.
import { type LearnSummary, scopeWho } from '#shared/teammate/learning/learned.ts';
import type { TeammateThread, ThreadExtItem } from '../thread/view-model/thread.ts';
import { time } from '../thread/view-model/waiting.ts';
import { learnSummary } from './learn-layer.ts';

export const LEARN_PAUSED = 'learn-paused';

export interface PausedItem extends ThreadExtItem {
  type: typeof LEARN_PAUSED;
  /** The key of the thread in which it stands. */
  thread: string;
  payload: { scope: string } & ReturnType<typeof scopeWho>;
}

/** The newest first. */
export function pausedItems(summary: Pick<LearnSummary, 'paused'> | null): PausedItem[] {
  const items = (summary?.paused ?? []).map(({ scope, since }): PausedItem => {
    const who = scopeWho(scope);
    // 'firm:f1' stands in thread 'conn:f1' and 'person:ben' in 'person:ben'. These must match the
    // threads' own keys, or learnItems finds nothing.
    const thread = who.kind === 'self' ? 'self' : `${who.kind === 'firm' ? 'conn' : 'person'}:${who.id}`;
    // With `since` in the key, a scope that is paused again later gets a new item.
    const key = `${LEARN_PAUSED}:${scope}:${since}`;
    return { type: LEARN_PAUSED, key, at: time(since), thread, payload: { scope, ...who } };
  });
  return items.sort((a, b) => b.at - a.at);
}

/**
 * Reads the store at the moment of the call. It doesn't follow later changes itself:
 * setLearnSummary tells the registry of those.
 */
export function learnItems({ key }: Pick<TeammateThread, 'key'>): PausedItem[] {
  return pausedItems(learnSummary.get()).filter(({ thread }) => thread === key);
}
