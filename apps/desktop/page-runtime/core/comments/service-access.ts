/**
 * The frame's requests to the service. The frame holds no sign-in: what carries requests on adds it, where no page's
 * script can read it. They go out by the browser function that was kept before any of those scripts ran.
 */

export interface ServiceAnswer {
  ok: boolean;
  status: number;
  /** The answer's JSON, or null. */
  data: unknown;
}

/** Fails only when the service can't be reached. */
export async function askService(
  method: string,
  address: string,
  body?: unknown,
  signal: AbortSignal | null = null,
): Promise<ServiceAnswer> {
  // Without a prototype, nothing that a page has put on all objects is asked about them.
  const headers = { __proto__: null, ...(body !== undefined && { 'Content-Type': 'application/json' }) };
  const response = await apply(send, window, [
    address,
    {
      __proto__: null,
      method,
      headers,
      credentials: 'include',
      cache: 'no-store',
      signal,
      body: body === undefined ? null : JSON.stringify(body),
    },
  ]);
  const data = await response.json().catch(() => null);
  return { ok: response.ok, status: response.status, data };
}

const { apply } = Reflect as { apply(run: typeof fetch, on: Window, args: unknown[]): Promise<Response> };
const send = globalThis.fetch;
