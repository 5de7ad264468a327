// How private sharing talks with the service: as the signed-in person, with JSON or with sealed bytes.
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';

export interface ServiceClient {
  /** A network failure fails the call; an answer that isn't JSON has the body null. */
  json(
    method: string,
    path: string,
    body?: unknown,
    headers?: Record<string, string>,
  ): Promise<{ status: number; body: unknown }>;
  /** A network failure answers 599. */
  bytes(
    method: string,
    path: string,
    bytes?: Uint8Array<ArrayBuffer>,
    headers?: Record<string, string>,
  ): Promise<{ status: number; body: Uint8Array<ArrayBuffer> }>;
}

/**
 * Both methods go through `ask`, which adds address and sign-in. They differ in how they report a
 * failed connection: json throws, bytes answers with a status.
 */
export function serviceClient({ origin, credential, usageHeaders }: CloudReadsOptions): ServiceClient {
  async function ask(
    method: string,
    path: string,
    body: string | Uint8Array<ArrayBuffer> | undefined,
    headers: Record<string, string>,
  ) {
    // Asked for at each request, so a changed sign-in counts from the next one on. Without a token
    // the header is left out.
    const token = await credential();
    // Authorization is spread last, so headers of the caller can't replace it. A redirect makes
    // fetch fail instead of being followed.
    return fetch(`${origin}/api/v1${path}`, {
      method,
      body,
      headers: { ...usageHeaders(), ...headers, ...(token ? { Authorization: `Bearer ${token}` } : {}) },
      redirect: 'error',
    });
  }

  return {
    async json(method, path, body, headers = {}) {
      const isSent = body !== undefined;
      const answer = await ask(method, path, isSent ? JSON.stringify(body) : undefined, {
        ...headers,
        ...(isSent ? { 'Content-Type': 'application/json' } : {}),
      });
      // Read outside the try: a connection that breaks here fails the call, and just text that
      // can't be parsed becomes null.
      const text = await answer.text();
      try {
        return { status: answer.status, body: JSON.parse(text) };
      } catch {
        return { status: answer.status, body: null };
      }
    },
    async bytes(method, path, bytes, headers = {}) {
      try {
        const answer = await ask(method, path, bytes, headers);
        return { status: answer.status, body: new Uint8Array(await answer.arrayBuffer()) };
      } catch (error) {
        // fetch tends to put the real reason into `cause`, with a general message around it.
        const { cause, message } = error as Error;
        const why = String((cause as Error | undefined)?.message ?? message).slice(0, 160);
        // Logs the path's first two parts: /a/b/c becomes /a/b.
        console.warn('[private-share]', method, path.split('/').slice(0, 3).join('/'), `failed: ${why}`);
        return { status: 599, body: new Uint8Array(0) };
      }
    },
  };
}
