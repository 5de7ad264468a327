// The files that were used last, as the summon's home shows them.
import { useEffect, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';

const RECENT_N = 12;
/** From then on it is said that the computer's program is still opening. */
const OPENING_LONG_MS = 4000;
const log = createLogger('summon');

/** Read anew whenever the person comes back to the window. */
export function useRecent(
  host: Pick<TeammateHost, 'mine' | 'subscribe'>,
  on: boolean,
  starting: boolean,
): readonly FindRow[] {
  const [rows, setRows] = useState<readonly FindRow[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a program that has just opened knows more files.
  useEffect(() => {
    const { mine } = host;
    if (!on || !mine?.recent) {
      setRows([]);
      return;
    }
    let isCurrent = true;
    let hasSome = false;
    const read = async (): Promise<void> => {
      try {
        const found = await mine.recent!(RECENT_N);
        hasSome = found.length > 0;
        if (isCurrent) setRows(found);
      } catch (error) {
        log.warn('[summon-home] recent not read', { err: errCode(error) });
      }
    };
    const readWhenSeen = (): void => {
      if (!document.hidden) void read();
    };
    void read();
    const off = host.subscribe(({ type }) => {
      if (type === 'mine-folders' && !hasSome) void read();
    });
    window.addEventListener('focus', readWhenSeen);
    document.addEventListener('visibilitychange', readWhenSeen);
    return () => {
      isCurrent = false;
      off();
      window.removeEventListener('focus', readWhenSeen);
      document.removeEventListener('visibilitychange', readWhenSeen);
    };
  }, [host, on, starting]);
  return rows;
}

/** `long`: it has taken a while. */
export function useStillOpening(host: Pick<TeammateHost, 'agentStatus' | 'subscribe'>): {
  starting: boolean;
  long: boolean;
} {
  const [starting, setStarting] = useState(false);
  const [long, setLong] = useState(false);
  useEffect(() => {
    let isCurrent = true;
    host.agentStatus?.().then(
      (status) => isCurrent && setStarting(status?.starting === true),
      () => {},
    );
    const off = host.subscribe((event) => {
      if (event.type === 'status') setStarting(event.status.starting);
    });
    return () => {
      isCurrent = false;
      off();
    };
  }, [host]);
  useEffect(() => {
    setLong(false);
    if (!starting) return;
    const timer = setTimeout(() => setLong(true), OPENING_LONG_MS);
    return () => clearTimeout(timer);
  }, [starting]);
  return { starting, long: starting && long };
}
