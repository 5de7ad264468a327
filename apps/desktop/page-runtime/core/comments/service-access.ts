/**
 * The frame's requests to the service, with the person's sign-in. Scripts of the page run beside the runtime: the token
 * stays in this file, and requests go out by the browser function that was kept before any of them ran.
 */

/** The shell hands over a new token from time to time. */
export function keepServiceToken(authToken: unknown): void {
  if (typeof authToken === 'string' && authToken) token = authToken;
}

/** Headers that authorise a request. Only `askService` and others that keep the page's scripts out may send them. */
export function authHeaders(): Record<string, string> {
  // Without a prototype, nothing that a page has put on all objects is asked about it.
  return token ? { __proto__: null as never, Authorization: `Bearer ${token}` } : { __proto__: null as never };
}

export interface ServiceAnswer {
  ok: boolean;
  status: number;
  /** The answer's JSON, or null. */
  data: unknown;
}

/** Fails only when the service can't be reached. */
export async function askService(method: string, address: string, body?: unknown): Promise<ServiceAnswer> {
  const headers = authHeaders();
  if (body !== undefined) headers['Content-Type'] = 'application/json';
  const response = await apply(send, window, [
    address,
    {
      __proto__: null,
      method,
      headers,
      credentials: 'include',
      cache: 'no-store',
      body: body === undefined ? null : JSON.stringify(body),
    },
  ]);
  const data = await response.json().catch(() => null);
  return { ok: response.ok, status: response.status, data };
}

const { apply } = Reflect as { apply(run: typeof fetch, on: Window, args: unknown[]): Promise<Response> };
const send = globalThis.fetch;

let token = '';
