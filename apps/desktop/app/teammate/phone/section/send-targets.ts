// Whom photos can be sent to from here: the people who have asked for something and still wait. The teammate's screen keeps
// the list while it stands.
import { type ReactNode, useEffect } from 'react';
import { MAX_BUNDLE_ENTRIES } from '#shared/crypto/stream/format.ts';
import { isUndecided } from '#shared/teammate/records/asks.ts';
import { createStore } from '../../../core/store.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';

export interface SendTarget {
  id: string;
  name: string;
  /** What they have asked for. */
  words: string;
  /** Fails as the host does. */
  send(files: File[]): Promise<void>;
}

export const photoTargets = createStore<readonly SendTarget[]>([]);

export function PhotoTargets({ tm, host }: LayerProps): ReactNode {
  const { received } = tm.state;
  useEffect(() => {
    if (!host.sendChosenFiles) return;
    const now = Date.now();
    const open = received.filter(({ target, expiresAt }) => isUndecided(target) && Date.parse(expiresAt) > now);
    photoTargets.set(
      open.map(({ target: { id }, requester, text }) => ({
        id,
        name: requester.displayName,
        words: text,
        send: (files) => host.sendChosenFiles!(id, files),
      })),
    );
    return () => photoTargets.set([]);
  }, [received, host]);
  return null;
}

/** Why so many can't go at once; null when they can. */
export function sendLimit(count: number): 'none' | 'many' | null {
  if (count === 0) return 'none';
  return count > MAX_BUNDLE_ENTRIES ? 'many' : null;
}
