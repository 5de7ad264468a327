// Whether a real account, not a guest's, has ever signed in on this device. Such a person signs in again: they are never
// made a guest, and an invitation gate lets them pass.

export const KNOWN_ACCOUNT_KEY = 'lx_known_account';

const SOMEBODY = '1';

/** Remembers the sign-in, and whose it was until they sign out. */
export function markRealAuth(email: string | null | undefined): void {
  keep(email?.trim() || SOMEBODY);
}

export function hasPriorRealSession(): boolean {
  try {
    return Boolean(localStorage.getItem(KNOWN_ACCOUNT_KEY));
  } catch {
    return false;
  }
}

/** For signing out: the device still knows that there is an account, but no longer whose. */
export function forgetWhoseAccount(): void {
  if (hasPriorRealSession()) keep(SOMEBODY);
}

function keep(value: string): void {
  try {
    localStorage.setItem(KNOWN_ACCOUNT_KEY, value);
  } catch {
    // The device counts as a new one.
  }
}
