// Whoever has come in, by whichever way, is kept: this tab no longer counts as signed out.
import { LOGOUT_MARKER, setAuthToken } from '../../core/session/auth-token.ts';

export function keepSignIn(token: string): void {
  setAuthToken(token);
  try {
    sessionStorage.removeItem(LOGOUT_MARKER);
  } catch {
    // Without storage there is no such mark.
  }
}
