// Keeps what was learned current for the screens, as long as the teammate's screen stands.
import { useEffect } from 'react';
import type { LearnSummary } from '#shared/teammate/learning/learned.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { keptValue } from '../model/same-value.ts';
import type { LayerProps } from '../thread/extensions/extension.ts';
import { notifyThreadExtChanged } from '../thread/extensions/registry.ts';
import { learnBridge, nameOf, onLearnChange } from './learn-bridge.ts';

/** Null where nothing is learned, and before it is known. */
export const learnSummary = createStore<LearnSummary | null>(null);

export function setLearnSummary(summary: LearnSummary | null): void {
  const before = learnSummary.get();
  learnSummary.set(keptValue(before, summary));
  // Threads say where learning is paused.
  if (learnSummary.get() !== before) notifyThreadExtChanged();
}

export function LearnLayer({
  tm: {
    state: { received },
  },
}: Pick<LayerProps, 'tm'>): null {
  // biome-ignore lint/correctness/useExhaustiveDependencies: an ask that was answered may have taught something.
  useEffect(() => {
    let reads = 0;
    const read = async (): Promise<void> => {
      const own = ++reads;
      try {
        const summary = (await learnBridge()?.summary()) ?? null;
        // A later one knows more.
        if (own === reads) setLearnSummary(summary);
      } catch (error) {
        log.warn('[learn] summary read failed', { err: nameOf(error) });
      }
    };
    void read();
    const unfollow = onLearnChange(read);
    return () => {
      reads = -1;
      unfollow();
    };
  }, [received]);
  return null;
}

const log = createLogger('learn');
