// Where a link names one of the doors to something new, and where the tab keeps it through a sign-in.

export const DOOR_PARAM = 'create';
export const DOOR_KEY = 'lx_create_door';

/**
 * For the program's start: the address soon becomes that of a place. Whether there is such a door is asked when it is opened: what
 * the service makes isn't known yet.
 */
export function keepDoorLink(): void {
  try {
    const named = new URLSearchParams(location.search).get(DOOR_PARAM);
    if (named) sessionStorage.setItem(DOOR_KEY, named);
  } catch {
    // The link opens the app alone.
  }
}

export function hasDoorLink(): boolean {
  try {
    return new URLSearchParams(location.search).has(DOOR_PARAM) || sessionStorage.getItem(DOOR_KEY) !== null;
  } catch {
    return false;
  }
}
