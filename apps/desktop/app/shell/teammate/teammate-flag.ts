// Whether the service offers the teammate to this person. It is off until it is known, and as long as the service gives no
// answer.
import { useEffect } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';
import { createStore, useStore } from '../../core/store.ts';

export interface TeammateFlag {
  on: boolean;
  /** The service has answered, or hasn't twice: whoever is there isn't led away for one slow answer. */
  known: boolean;
}

/** Twice as long after each time that it fails. */
const FIRST_PAUSE_MS = 4000;

export const teammateFlag = createStore<TeammateFlag>({ on: false, known: false });

/** Asks anew for each person; null for a guest or nobody. */
export function useTeammateFlag(personId: string | null): boolean {
  useEffect(() => {
    teammateFlag.set({ on: false, known: false });
    if (personId === null) return;
    let isGone = false;
    let timer: ReturnType<typeof setTimeout>;
    const read = async (pauseMs: number): Promise<void> => {
      const on = await readFlag();
      if (isGone) return;
      teammateFlag.set({ on: on === true, known: on !== null || pauseMs > FIRST_PAUSE_MS });
      if (on === null) timer = setTimeout(read, pauseMs, 2 * pauseMs);
    };
    void read(FIRST_PAUSE_MS);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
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

/** Null without an answer. */
async function readFlag(): Promise<boolean | null> {
  try {
    const flags = await clientFlags();
    if (flags === null) log.warn('[teammate-flag] unreadable flag answer — hiding Teammate');
    return Object(flags).teammate === true;
  } catch (error) {
    log.warn('[teammate-flag] flag read failed — hiding Teammate', {
      message: errText(error, 'no reason given').slice(0, 120),
    });
    return null;
  }
}

const log = createLogger('teammate');
