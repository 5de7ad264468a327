// Somebody to run a request for: the person who is signed in, or a guest who is made for it.
import { accountFirst } from '../../core/account/account-first.ts';
import { hasPriorRealSession } from '../../core/account/prior-session.ts';
import { currentCampaign } from '../../core/ads/campaign.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken, hasSessionHint, LOGOUT_MARKER, setAuthToken } from '../../core/session/auth-token.ts';

/** Null where nobody may be made a guest: the app asks such people to sign in. Rejects when the service makes none. */
export async function ensureToken(): Promise<string | null> {
  const held = getAuthToken();
  if (held) return held;
  // Browsers keep the token out of the page's reach. Another guest would take this one's pages away.
  if (hasSessionHint()) return null;
  if (hasPriorRealSession() || accountFirst()) return null;
  const response = await fetch(`${apiBase()}/auth/guest`, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ campaign: currentCampaign() }),
  });
  if (!response.ok) throw new Error('Could not create a guest session.');
  const { token } = (await response.json()) as { token: string };
  setAuthToken(token);
  try {
    sessionStorage.removeItem(LOGOUT_MARKER);
  } catch {
    // The new session says the same.
  }
  return token;
}
