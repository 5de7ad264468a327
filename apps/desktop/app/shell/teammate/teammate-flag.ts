// Whether the service offers the teammate to this person. It is off until it is known.
import { useEffect } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';
import { createStore, useStore } from '../../core/store.ts';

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
    void readFlag().then((on) => {
      if (!leaving.signal.aborted) teammateFlag.set({ on, known: true });
    });
    return () => leaving.abort();
  }, [personId]);
  return useStore(teammateFlag, ({ on }) => on);
}

/** Settles once the service offers the teammate; never for those who don't have it. */
export function teammateOffered(): Promise<void> {
  return new Promise((resolve) => {
    const look = (): void => {
      if (!teammateFlag.get().on) return;
      end();
      resolve();
    };
    const end = teammateFlag.subscribe(look);
    look();
  });
}

async function readFlag(): Promise<boolean> {
  try {
    const flags = await clientFlags();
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
