// What the feed needs to answer one of its items in a chat: whether it may, and somebody to answer to.
import { createLogger } from '../../../core/log/logger.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { credentialHeaders } from '../../../core/service/api-client.ts';
import type { CurrentUser } from '../../../core/session/session.ts';
import { requestGuest } from './guest-account.ts';

const FLAGS_WITHIN_MS = 2500;

const log = createLogger('feed-run');

/** Null without an answer in time: then the ordinary create flow runs. */
export async function readFlags(who: 'member' | 'guest' | 'visitor'): Promise<Record<string, unknown> | null> {
  const isMember = who === 'member';
  try {
    const response = await fetch(`${apiBase()}/platform-flags/${isMember ? 'client' : 'public'}?for=feed-run`, {
      signal: AbortSignal.timeout(FLAGS_WITHIN_MS),
      ...(isMember && { credentials: 'include' as const, headers: credentialHeaders() }),
    });
    return response.ok ? await response.json() : null;
  } catch (error) {
    log.warn('[feed-run-chat] flag read failed — the create flow runs', error);
    return null;
  }
}

export async function sessionUser(): Promise<CurrentUser | null> {
  try {
    return await readMe(credentialHeaders());
  } catch (error) {
    log.warn('[feed-run-chat] session read failed', error);
    return null;
  }
}

/** Makes a guest whatever this device knows of accounts. Rejects without a connection. */
export async function mintGuest(setUser: (user: CurrentUser) => void): Promise<CurrentUser | null> {
  const { token, status } = await requestGuest();
  if (!token) {
    if (status >= 300) log.warn('[feed-run-chat] guest mint refused', status);
    return null;
  }
  const user = await readMe({ Authorization: `Bearer ${token}` }, (refused) =>
    log.warn('[feed-run-chat] guest /me failed', refused),
  );
  if (user) setUser(user);
  return user;
}

async function readMe(
  headers: Record<string, string>,
  refused?: (status: number) => void,
): Promise<CurrentUser | null> {
  const response = await fetch(`${apiBase()}/auth/me`, { credentials: 'include', headers });
  if (!response.ok) {
    refused?.(response.status);
    return null;
  }
  const user = (await response.json()) as CurrentUser | null;
  return user?.id ? user : null;
}
