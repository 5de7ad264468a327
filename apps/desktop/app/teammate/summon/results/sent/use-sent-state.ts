// Whether copies of sent files are kept. Every place that shows the switch shows the same.
import { useCallback, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { SentState } from '#shared/teammate/records/own-sends.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { SENT_EVENT, sendWindowEvent } from '../../../../core/window-events.ts';

/**
 * Reads from the host whether copies are kept, and changes it. Instances share no state: after a
 * successful change, one sends a window event, and each mounted instance, the sender too, reads
 * the host again. A failed read leaves the last known state in place.
 */
export interface SentSwitch {
  /** Null until it is known. */
  state: SentState | null;
  busy: boolean;
  /** False when it wasn't changed: whoever shows the switch says so. */
  set(patch: Partial<SentState>): Promise<boolean>;
}

const log = createLogger('summon');

export function useSentState(sent: MineHost['sent']): SentSwitch {
  const [state, setState] = useState<SentState | null>(null);
  const [busy, setBusy] = useState(false);
  const isHere = useRef(true);
  useEffect(() => {
    // The cleanup also runs when `sent` changes, so the flag must be raised again or later answers
    // would be dropped.
    isHere.current = true;
    const read = async (): Promise<void> => {
      try {
        const now = await sent?.state();
        if (now && isHere.current) setState(now);
      } catch (error) {
        log.warn('[sent] state not read', { code: errCode(error) });
      }
    };
    void read();
    const hear = () => void read();
    window.addEventListener(SENT_EVENT, hear);
    return () => {
      isHere.current = false;
      window.removeEventListener(SENT_EVENT, hear);
    };
  }, [sent]);
  const set = useCallback(
    async (patch: Partial<SentState>): Promise<boolean> => {
      if (!sent) return false;
      setBusy(true);
      try {
        const now = await sent.set(patch);
        if (isHere.current) setState(now);
        // Only after the host has taken the change; sent earlier, the others could read the old
        // state.
        sendWindowEvent(SENT_EVENT);
        return true;
      } catch (error) {
        log.warn('[sent] switch not changed', { code: errCode(error) });
        return false;
      } finally {
        // Runs after success and failure alike, so a refused change doesn't leave the switch
        // disabled.
        if (isHere.current) setBusy(false);
      }
    },
    [sent],
  );
  return { state, busy, set };
}
