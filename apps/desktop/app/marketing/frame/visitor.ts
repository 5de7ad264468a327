// Who looks at a public page: somebody with an account, a guest, or nobody that the service knows.
import { useMemo } from 'react';
import { hasPriorRealSession } from '../../core/account/prior-session.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import {
  clearAuthToken,
  getAuthToken,
  hasSessionHint,
  loggedOutInThisTab,
  markLoggedOutInThisTab,
} from '../../core/session/auth-token.ts';
import { useCurrentUser } from '../../core/session/current-user.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';

export type Visitor =
  | { kind: 'anonymous' }
  | { kind: 'guest'; id: string; displayName: string }
  | { kind: 'authed'; id: string; displayName: string; email: string };

const ANONYMOUS: Visitor = { kind: 'anonymous' };

let lastProbe = 0;

/** Asks the service; `session` holds the answer for everything on the page. Never fails: nobody is anonymous. */
export async function probeVisitor(): Promise<void> {
  const probe = ++lastProbe;
  const user = isLocalContext() ? null : await askWhoItIs();
  if (probe === lastProbe) session.set({ user, authChecked: true });
}

/** Null while it isn't known. */
export function useVisitor(): Visitor | null {
  const { user, loading } = useCurrentUser();
  return useMemo(() => {
    if (loading) return isLocalContext() || !hasSessionHint() ? ANONYMOUS : null;
    return visitorOf(user);
  }, [user, loading]);
}

export function visitorOf(user: CurrentUser | null): Visitor {
  if (!user) return ANONYMOUS;
  const { id, isGuest, email } = user;
  const displayName = user.displayName ?? '';
  return isGuest ? { kind: 'guest', id, displayName } : { kind: 'authed', id, displayName, email: email ?? '' };
}

async function askWhoItIs(): Promise<CurrentUser | null> {
  const token = getAuthToken();
  if (!token && loggedOutInThisTab()) return null;
  try {
    const response = await fetch(`${apiBase()}/auth/me`, {
      credentials: 'include',
      headers: credentialHeaders(),
    });
    if (response.status === 401) {
      if (token) clearAuthToken();
      else markLoggedOutInThisTab();
    }
    if (!response.ok) return null;
    const user = (await response.json()) as CurrentUser;
    if (!user.isGuest || !hasPriorRealSession()) return user;
    // They have an account here: they go on with that.
    clearAuthToken();
    return null;
  } catch {
    return null;
  }
}
