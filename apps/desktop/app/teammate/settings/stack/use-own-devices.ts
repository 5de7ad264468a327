// The person's own devices, as the service knows them.
import { useCallback, useMemo, useRef, useState } from 'react';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { failure } from '../teams/failure.ts';
import type { StandaloneState } from './step-context.ts';

/**
 * Holds the list of the person's devices, with one function to read it anew and one to sign a
 * device out. Signing out doesn't change the list, so the device stays in it until loadDevices()
 * brings a newer one. The list is absent until a first read succeeds, and a failed read leaves it
 * as it was.
 */
export type OwnDevices = Pick<StandaloneState, 'devices' | 'loadDevices' | 'signOutDevice'>;

export function useOwnDevices(tm: TeammateModel, host: TeammateHost): OwnDevices {
  const [devices, setDevices] = useState<readonly TeammateDevice[]>();
  const { actions } = tm;
  const here = tm.state.device?.id;
  const newest = useRef(0);
  const loadDevices = useCallback(async () => {
    // Numbers the reads so that only the latest may set the list: if read 1 answers after read 2
    // has begun, 1 no longer equals the count and its answer is dropped.
    const run = ++newest.current;
    try {
      const now = await host.myDevices();
      // An answer from before a sign-out would bring the device back.
      if (run === newest.current) setDevices(now);
    } catch (error) {
      log.warn('[teammate-settings] devices not read', { status: failure(error).status });
    }
  }, [host]);
  const signOutDevice = useCallback(
    async (device: string): Promise<void> => {
      // The device in use signs out through the model's action, another one by its id. While the
      // own id isn't known, no id matches and the service is asked. Errors go on to the caller.
      if (device === here) await actions.signOutDevice();
      else await ask('DELETE /teammate/devices/:device', { device });
    },
    [actions, here],
  );
  return useMemo(
    () => ({ ...(devices && { devices }), loadDevices, signOutDevice }),
    [devices, loadDevices, signOutDevice],
  );
}

const log = createLogger('teammate');
