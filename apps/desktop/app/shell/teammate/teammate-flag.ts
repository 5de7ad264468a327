// Whether the service offers the teammate to this person. It is off until it is known.
import { useEffect } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { createStore, useStore } from '../../core/store.ts';
import { fetchRaw } from '../../teammate/transfer/sending/raw-requests.ts';

const FLAGS = '/platform-flags/client';
const PATIENCE_MS = 6000;

export interface TeammateFlag {
  on: boolean;
  /** The service has answered, or won't. */
  known: boolean;
}

export const teammateFlag = createStore<TeammateFlag>({ on: false, known: false });

/** Asks anew for each person; null for a guest or nobody. */
export function useTeammateFlag(personId: string | null): boolean {
  useEffect(() => {
    teammateFlag.set({ on: false, known: false });
    if (personId === null) return;
    const leaving = new AbortController();
    const signal = AbortSignal.any([leaving.signal, AbortSignal.timeout(PATIENCE_MS)]);
    void readFlag(signal).then((on) => {
      if (!leaving.signal.aborted) teammateFlag.set({ on, known: true });
    });
    return () => leaving.abort();
  }, [personId]);
  return useStore(teammateFlag, ({ on }) => on);
}

async function readFlag(signal: AbortSignal): Promise<boolean> {
  try {
    const answer = await fetchRaw(FLAGS, { signal });
    const flags: unknown = answer.ok ? await answer.json() : null;
    if (flags === null) log.warn('[teammate-flag] unreadable flag answer — hiding Teammate');
    return Object(flags).teammate === true;
  } catch (error) {
    log.warn('[teammate-flag] flag read failed — hiding Teammate', {
      message: errText(error, 'no reason given').slice(0, 120),
    });
    return false;
  }
}

const log = createLogger('teammate');
