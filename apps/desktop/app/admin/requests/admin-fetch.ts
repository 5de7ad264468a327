// The requests of the console. Each is sent once: a change must not happen twice, and a lookup that is written down isn't to be
// there three times.
import { apiUrl } from '../../core/service/api-address.ts';
import { authHeaders } from './auth-headers.ts';

interface AdminRequest extends Omit<RequestInit, 'headers'> {
  headers?: Record<string, string>;
}

/** `path` begins with "/api/v1/". Rejects only when no answer comes. */
export function adminFetch(path: string, { headers, ...init }: AdminRequest = {}): Promise<Response> {
  return fetch(apiUrl(path), {
    credentials: 'include',
    cache: 'no-store',
    ...init,
    headers: { ...authHeaders(), ...headers },
  });
}
