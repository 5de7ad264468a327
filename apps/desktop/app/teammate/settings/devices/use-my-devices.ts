// Keeps the person's list of devices fresh for as long as a screen shows it, and reads nothing while nobody looks.
import { useEffect } from 'react';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { StepContext } from '../stack/step-context.ts';

export const DEVICES_REFRESH_MS = 6000;

/** Undefined until they were read. */
export function useMyDevices({ sa, tm }: StepContext): readonly TeammateDevice[] | undefined {
  const { loadDevices } = sa;
  const ownNotices = tm.state.deviceNotices.filter(({ own }) => own).length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another device has come or gone.
  useEffect(() => void loadDevices(), [loadDevices, ownNotices]);
  useEffect(() => {
    const look = (): void => {
      if (!document.hidden) void loadDevices();
    };
    const timer = setInterval(look, DEVICES_REFRESH_MS);
    window.addEventListener('focus', look);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
    };
  }, [loadDevices]);
  return sa.devices;
}

/** The ids under which the list has this device. */
export function hereIdsOf({ tm }: Pick<StepContext, 'tm'>): readonly (string | null)[] {
  return [tm.state.device?.id ?? null];
}
