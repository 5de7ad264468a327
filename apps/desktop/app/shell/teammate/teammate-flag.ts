// Whether the service offers the teammate to this person. It is off until it is known.
import { useEffect } from 'react';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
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

/** Fetches code ahead that only the teammate needs: as soon as it is offered, and never for those who don't have it. */
export async function loadWithTeammate(load: () => Promise<unknown>): Promise<void> {
  if (teammateFlag.get().on) {
    await load();
    return;
  }
  const end = teammateFlag.subscribe(() => {
    if (!teammateFlag.get().on) return;
    end();
    void loadAhead(load);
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
