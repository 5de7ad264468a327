// A link can open one of the doors to something new, as soon as the person is in the app: "?create=" and the door's name.
import { useEffect, useRef, useState } from 'react';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { createLogger } from '../../core/log/logger.ts';
import { DOOR_KEY, DOOR_PARAM, keepDoorLink } from './door-link-kept.ts';

const log = createLogger('create-door-link');

/** There may be no such door. */
export function captureDoor(): string | null {
  keepDoorLink();
  try {
    return sessionStorage.getItem(DOOR_KEY);
  } catch {
    return null;
  }
}

/** Opens it once, as soon as `ready` says of it that it can be. `open` passes over a door that there isn't. */
export function useCreateDoorLink({
  open,
  ready,
}: {
  open(door: string): void;
  ready(door: string): boolean;
}): void {
  const [door, setDoor] = useState(captureDoor);
  const latest = useRef(open);
  latest.current = open;
  const isReady = door !== null && ready(door);
  useEffect(() => {
    if (!door || !isReady) return;
    setDoor(null);
    forgetDoor();
    try {
      latest.current(door);
    } catch (error) {
      log.error('[create-door-link] open failed', String(error).slice(0, 120));
    }
  }, [door, isReady]);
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
