// Where the sync socket is opened, and the ticket that opens it.
import { SYNC_NAMESPACE } from '#shared/service/sync-events.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { API_ORIGIN, SYNC_ADDRESS } from '../../core/settings.ts';
import { SESSION_EXPIRED_EVENT, sendWindowEvent } from '../../core/window-events.ts';

/** The page's own origin, unless the app comes from a file or from a developer's computer. */
export function getServerUrl(): string {
  try {
    const { protocol, hostname, origin } = location;
    const isElsewhere = protocol === 'file:' || hostname === 'localhost' || hostname === '127.0.0.1';
    if (!isElsewhere) return origin + SYNC_NAMESPACE;
    return normalizeSyncUrl(SYNC_ADDRESS) || API_ORIGIN + SYNC_NAMESPACE;
  } catch {
    return API_ORIGIN + SYNC_NAMESPACE;
  }
}

/** An address as somebody has typed it, with the namespace at the end of its path. */
export function normalizeSyncUrl(raw: string): string {
  const [, address = '', more = ''] = /^([^?#]*)(.*)$/s.exec(raw.trim()) ?? [];
  if (!address && !more) return '';
  const path = address.replace(/\/+$/, '');
  return (path.toLowerCase().endsWith(SYNC_NAMESPACE) ? path : path + SYNC_NAMESPACE) + more;
}

/** Whoever has closed the question isn't asked again each time that the socket tries. */
let hasAsked = false;

/** A ticket is good for one connection; null when the service gives none. */
export async function fetchWsTicket(): Promise<string | null> {
  try {
    const response = await fetch(`${apiBase()}/auth/ws-ticket`, {
      credentials: 'include',
      headers: credentialHeaders(),
    });
    const { user } = session.get();
    if (response.status === 401 && !hasAsked && user && !user.isGuest) sendWindowEvent(SESSION_EXPIRED_EVENT);
    hasAsked = response.status === 401;
    const { ticket } = response.ok ? ((await response.json()) as { ticket?: unknown }) : {};
    return typeof ticket === 'string' && ticket ? ticket : null;
  } catch {
    return null;
  }
}
