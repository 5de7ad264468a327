// Copies of a folder that are kept ready on another computer of the person's.
import { useCallback, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';

export interface ReadyState {
  /** The folders of which another computer keeps copies. */
  sources: { path: string }[];
  /** This computer keeps copies for others. */
  holding: boolean;
}

export interface ReadyService {
  state(): Promise<ReadyState>;
  /** Null stops it. */
  setFolder(path: string, deviceId: string | null): Promise<unknown>;
  setHolding(on: boolean): Promise<unknown>;
}

/** `state` is null until it was read, and for good where the host keeps no copies. */
export function useReadyState(service: ReadyService | undefined): {
  state: ReadyState | null;
  reload(): Promise<void>;
} {
  const [read, setRead] = useState<{ from: ReadyService; state: ReadyState } | null>(null);
  const reload = useCallback(async () => {
    if (!service) return;
    try {
      const state = await service.state();
      setRead({ from: service, state });
    } catch (error) {
      log.warn('[ready] state unreadable', { code: errCode(error) });
    }
  }, [service]);
  useEffect(() => void reload(), [reload]);
  return { state: read && read.from === service ? read.state : null, reload };
}

/** When the feature is switched off, no copy stays behind. */
export function useLabsOffStopsReady(
  service: ReadyService | undefined,
  isOn: boolean,
  state: ReadyState | null,
  reload: () => Promise<void>,
): void {
  const wasOn = useRef(isOn);
  useEffect(() => {
    const isTurnedOff = wasOn.current && !isOn;
    wasOn.current = isOn;
    if (!isTurnedOff || !service || !state || (!state.holding && !state.sources.length)) return;
    void stopAll(service, state).then(reload);
  }, [service, isOn, state, reload]);
}

/** What can't be stopped holds up nothing else. */
async function stopAll(service: ReadyService, { sources, holding }: ReadyState): Promise<void> {
  const steps = sources.map(
    ({ path }) =>
      () =>
        service.setFolder(path, null),
  );
  if (holding) steps.push(() => service.setHolding(false));
  for (const step of steps) {
    try {
      await step();
    } catch (error) {
      log.warn('[ready] Labs off: not every copy stopped', { code: errCode(error) });
    }
  }
}

const log = createLogger('teammate');
