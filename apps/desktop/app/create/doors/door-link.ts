// A link can open one of the doors to something new, as soon as the person is in the app: "?create=" and the door's name.
import { useEffect, useRef, useState } from 'react';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { createLogger } from '../../core/log/logger.ts';
import { DOOR_KEY, DOOR_PARAM } from './door-link-kept.ts';

const log = createLogger('create-door-link');

/** `isKnown` tells the doors that there are. */
export function captureDoor(isKnown: (door: string) => boolean): string | null {
  try {
    const named = new URLSearchParams(location.search).get(DOOR_PARAM);
    if (named && isKnown(named)) sessionStorage.setItem(DOOR_KEY, named);
    const kept = named ?? sessionStorage.getItem(DOOR_KEY);
    return kept && isKnown(kept) ? kept : null;
  } catch {
    return null;
  }
}

export function useCreateDoorLink(
  { open, ready }: { open(door: string): void; ready: boolean },
  isKnown: (door: string) => boolean,
): void {
  const [door, setDoor] = useState(() => captureDoor(isKnown));
  const latest = useRef(open);
  latest.current = open;
  useEffect(() => {
    if (!door || !ready) return;
    setDoor(null);
    forgetDoor();
    try {
      latest.current(door);
    } catch (error) {
      log.error('[create-door-link] open failed', String(error).slice(0, 120));
    }
  }, [door, ready]);
}

function forgetDoor(): void {
  try {
    sessionStorage.removeItem(DOOR_KEY);
    const address = new URL(location.href);
    if (!address.searchParams.has(DOOR_PARAM)) return;
    address.searchParams.delete(DOOR_PARAM);
    replaceAddress(address.pathname + address.search + address.hash);
  } catch (error) {
    log.warn('[create-door-link] could not tidy the address', String(error).slice(0, 120));
  }
}
