// The requests of the console. Each is sent once: a change must not happen twice, and a lookup that is written down isn't to be
// there three times.
import { apiUrl } from '../../core/service/api-address.ts';
import { createStore } from '../../core/store.ts';
import { authHeaders } from './auth-headers.ts';

interface AdminRequest extends Omit<RequestInit, 'headers'> {
  headers?: Record<string, string>;
}

/** The service doesn't know any more who asks. */
export const isSignedOut = createStore(false);

/** `path` begins with "/api/v1/". Rejects only when no answer comes. */
export async function adminFetch(path: string, { headers, ...init }: AdminRequest = {}): Promise<Response> {
  const answer = await fetch(apiUrl(path), {
    credentials: 'include',
    cache: 'no-store',
    ...init,
    headers: { ...authHeaders(), ...headers },
  });
  isSignedOut.set(answer.status === 401);
  return answer;
}
