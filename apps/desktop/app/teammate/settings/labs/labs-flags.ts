// Early features that a person switches on for themselves, on this device.
import { useSyncExternalStore } from 'react';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';

/** Tells every view of this page; the detail is the `flag`, and whether it is on. */
const EVENT = 'lx:teammate-labs';
const KEY = 'lx.tm.labs.';

const log = createLogger('teammate');

export function labsOn(flag: string): boolean {
  try {
    return deviceStorage()?.getItem(KEY + flag) === '1';
  } catch {
    return false;
  }
}

export function setLabs(flag: string, on: boolean): void {
  try {
    if (on) deviceStorage()?.setItem(KEY + flag, '1');
    else deviceStorage()?.removeItem(KEY + flag);
  } catch (error) {
    log.warn('[labs] write failed', { flag, name: Object(error).name });
  }
  window.dispatchEvent(new CustomEvent(EVENT, { detail: { flag, on } }));
}

/** Follows the switch, also in other windows. */
export function useLabs(flag: string): boolean {
  return useSyncExternalStore(subscribe, () => labsOn(flag));
}

function subscribe(hear: () => void): () => void {
  window.addEventListener(EVENT, hear);
  window.addEventListener('storage', hear);
  return () => {
    window.removeEventListener(EVENT, hear);
    window.removeEventListener('storage', hear);
  };
}
