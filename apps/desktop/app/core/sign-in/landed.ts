// By itself, as each start asks for it.

/** In local storage: what came of a sign-in at a provider's page, until `oauth-landing.ts` has taken it up. */
export const LANDED = 'lx_oauth_landed';

export function hasLanded(): boolean {
  try {
    return localStorage.getItem(LANDED) !== null;
  } catch {
    return false;
  }
}
