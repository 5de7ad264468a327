// Where a link names one of the doors to something new, and where the tab keeps it through a sign-in.

export const DOOR_PARAM = 'create';
export const DOOR_KEY = 'lx_create_door';

export function hasDoorLink(): boolean {
  try {
    return new URLSearchParams(location.search).has(DOOR_PARAM) || sessionStorage.getItem(DOOR_KEY) !== null;
  } catch {
    return false;
  }
}
