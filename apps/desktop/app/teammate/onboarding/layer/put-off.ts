// The first run that was put off stays away for as long as the tab lives, unless the person opens it themselves.

/** Also read by the scenarios that begin with somebody who has put it off. */
export const LATER_KEY = 'lx.tm.firstRun.later';

export function putOff(): void {
  try {
    sessionStorage.setItem(LATER_KEY, '1');
  } catch {
    // It comes back with the next opening.
  }
}

export function isPutOff(): boolean {
  try {
    return sessionStorage.getItem(LATER_KEY) === '1';
  } catch {
    return false;
  }
}
