// A folder that was shared with somebody who had no account: what the link is about, and the account that opens it.
import type { ShareInviteContext } from '#shared/service/gates.ts';
import { reportSignupConfirmed, reportSignupConversion } from '../../../core/ads/conversions.ts';
import { hasSessionHint, LOGOUT_MARKER, setAuthToken } from '../../../core/session/auth-token.ts';
import { askGate, GateRefusal, lookupRefusal } from '../gate-request.ts';

export interface OpenShareInvite {
  /** A used or an expired one still tells where the folder lies. */
  state: 'open' | 'consumed' | 'expired';
  context: ShareInviteContext;
}

export async function openShareInvite(token: string): Promise<OpenShareInvite> {
  const answer = await askGate('GET', routeOf(token));
  const context = answer.data as unknown as ShareInviteContext;
  if (!answer.ok || context.status === 'not_found') {
    throw lookupRefusal(answer.ok ? { ...answer, data: {} } : answer, 'shareInvite.error.invalidOrExpired');
  }
  const { status } = context;
  return { context, state: status === 'consumed' || status === 'expired' ? status : 'open' };
}

/** Whoever is here as a guest leaves their pages behind when the link makes an account for them. */
export async function isGuestHere(): Promise<boolean> {
  if (!hasSessionHint()) return false;
  const me = await askGate('GET', '/auth/me', { credentials: 'include', withToken: true }).catch(() => null);
  const user = (me?.data.user ?? me?.data) as { isGuest?: unknown } | undefined;
  return me?.ok === true && user?.isGuest === true;
}

export interface NewAccount {
  displayName: string;
  password: string;
  /** The account's language, and that of its emails. */
  locale: string;
}

export const SHORTEST_PASSWORD = 8;

/** The key of what is wrong; null when it can be sent. */
export function accountProblem({ displayName, password }: NewAccount): string | null {
  if (!displayName.trim()) return 'shareInvite.error.nameRequired';
  return password.length < SHORTEST_PASSWORD ? 'shareInvite.error.passwordTooShort' : null;
}

/** Makes the account, signs it in, and answers the address of the folder. */
export async function redeemShareInvite(
  token: string,
  { displayName, password, locale }: NewAccount,
  context: ShareInviteContext,
): Promise<string> {
  const body = { password, displayName: displayName.trim(), locale };
  const answer = await askGate('POST', `${routeOf(token)}/redeem`, { body });
  if (!answer.ok) throw new GateRefusal(answer, 'shareInvite.error.redeemFailed');
  if (typeof answer.data.token === 'string' && answer.data.token) {
    reportSignupConversion();
    reportSignupConfirmed();
    setAuthToken(answer.data.token);
    try {
      sessionStorage.removeItem(LOGOUT_MARKER);
    } catch {
      // Without storage there is no such mark.
    }
  }
  return folderAddress(answer.data.folderPath ?? context.folderPath);
}

export function folderAddress(path: unknown): string {
  return typeof path === 'string' && path ? `/app?folder=${encodeURIComponent(path)}` : '/app';
}

function routeOf(token: string): string {
  return `/share-invites/${encodeURIComponent(token)}`;
}
