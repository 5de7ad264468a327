// Keeps what the rules screens show current: the rules, suggestions, held asks, sent files and the day's counts of one client.
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore } from '../../../core/store.ts';
import { isMissingVerb, isRefusal } from './refusals.ts';
import type { RulesClient, RulesSnapshot } from './types.ts';

export interface SnapshotStore {
  get(): RulesSnapshot;
  /** As long as anybody listens, it follows its client. */
  subscribe(hear: () => void): () => void;
  /** Ends with the read that is under way; whatever changes meanwhile is read after it. */
  refresh(): Promise<void>;
}

export const EMPTY: RulesSnapshot = {
  ready: false,
  available: false,
  rules: [],
  suggestions: [],
  held: [],
  auto: [],
  activity: { autoSent: 0, held: 0, askedYou: 0 },
};
export const UNAVAILABLE: RulesSnapshot = { ...EMPTY, ready: true };

const log = createLogger('ruleux');

export function createSnapshotStore(client: RulesClient): SnapshotStore {
  const snapshot = createStore(client.kind === 'none' ? UNAVAILABLE : EMPTY);
  let listening = 0;
  let unfollow = () => {};
  let reading: Promise<void> | null = null;
  let isMoreWanted = false;

  async function refresh(): Promise<void> {
    // It would answer that there is nothing, and nobody keeps anything.
    if (client.kind === 'none') return;
    if (reading) isMoreWanted = true;
    reading ??= read().finally(() => {
      reading = null;
      if (!isMoreWanted) return;
      isMoreWanted = false;
      void refresh();
    });
    await reading;
  }

  async function read(): Promise<void> {
    try {
      const [rules, suggestions, held, auto, activity] = await Promise.all([
        client.list(),
        part('suggestions', client.suggestions(), EMPTY.suggestions),
        part('held', client.held(), EMPTY.held),
        part('auto', client.autoSent(), EMPTY.auto),
        part('activity', client.activity(), EMPTY.activity),
      ]);
      snapshot.set({ ready: true, available: true, rules, suggestions, held, auto, activity });
    } catch (error) {
      if (isRefusal(error)) {
        const { available, ready } = snapshot.get();
        if (available || !ready) snapshot.set(UNAVAILABLE);
      } else {
        const { name } = Object(error) as { name?: string };
        log.warn('[ruleux] snapshot read failed', { name: name ?? 'error', code: errCode(error) });
      }
    }
  }

  return {
    get: snapshot.get,
    subscribe(hear) {
      const unsubscribe = snapshot.subscribe(hear);
      if (listening++ === 0 && client.kind !== 'none') {
        unfollow = client.subscribe(() => void refresh());
        void refresh();
      }
      let isOver = false;
      return () => {
        if (isOver) return;
        isOver = true;
        unsubscribe();
        if (--listening === 0) unfollow();
      };
    },
    refresh,
  };
}

/** A computer that doesn't know the verb has nothing of it. */
async function part<T>(name: string, answer: Promise<T>, none: T): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    if (!isMissingVerb(error)) throw error;
    log.debug('[ruleux] engine has no verb for a part', { part: name });
    return none;
  }
}
