// A `fetch` for AI calls. They are written once, for the service; this computer's own model answers them in Private Mode and
// when the service can't be reached.
import { UNREACHABLE_HEADER } from '../../shell/unreachable-service.ts';
import type { AiTransport } from './device-transport.ts';
import { pickTransport, type RoutingClient } from './routing-client.ts';

/**
 * Never answered by the model: in Private Mode the caller gets an empty object at once, otherwise
 * the service is asked.
 */
const PREFERENCE_PATH = '/ai/doc-autocomplete/preference';

export function routedAiFetch(client: RoutingClient, plainFetch: typeof fetch): typeof fetch {
  return async (target, options) => {
    const address = target instanceof Request ? target.url : String(target);
    // The made-up host only lets a relative target be parsed. Query and API base fall away, so
    // '/api/v1/chat/send?x=1' becomes '/chat/send'.
    const path = new URL(address, 'http://lx.invalid').pathname.replace(/^\/api\/v1(?=\/)/, '');
    const body = typeof options?.body === 'string' ? JSON.parse(options.body) : undefined;
    if (path === PREFERENCE_PATH) {
      const isPrivate = await client.bridge()?.privateMode.get();
      return isPrivate ? Response.json({}) : plainFetch(target, options);
    }
    // Ignores what it is called with and sends the original target and options, so the service
    // sees the call unchanged.
    const service: AiTransport = {
      async fetch() {
        const answer = await plainFetch(target, options);
        if (answer.headers.has(UNREACHABLE_HEADER)) throw new ServiceUnreachable();
        return answer;
      },
    };
    const first = await pickTransport(path, body, client, service);
    if (first !== service) return first.fetch(path, options);
    try {
      const answer = await first.fetch(address);
      client.serverReachable?.(true);
      return answer;
    } catch (error) {
      // A stop can carry a TypeError as its reason, so the signal is asked too: a call that was
      // given up must not start again on the model.
      if (!client.serverReachable || !isUnreachable(error) || options?.signal?.aborted) throw error;
      // Has to come before the second choice, which would otherwise still count the service as
      // online and pick it again.
      client.serverReachable(false);
      const second = await pickTransport(path, body, client, service);
      // Without a model to turn to, the caller gets the first error.
      if (second === service) throw error;
      return second.fetch(path, options);
    }
  };
}

export interface JsonCalls {
  fetch: typeof fetch;
  /** Sends the body as JSON. */
  stream(path: string, body: unknown, options?: CallOptions): Promise<Response>;
  json(path: string, body: unknown, options?: CallOptions): Promise<unknown>;
}

type CallOptions = Pick<RequestInit, 'headers' | 'signal'>;

export function withJson(send: typeof fetch): JsonCalls {
  const stream: JsonCalls['stream'] = (path, body, { headers, signal } = {}) =>
    send(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...Object.fromEntries(new Headers(headers)) },
      body: JSON.stringify(body),
      signal,
    });
  return {
    fetch: send,
    stream,
    // An answer outside 200 to 299 becomes an error with its status, and its body is not read.
    async json(path, body, options) {
      const answer = await stream(path, body, options);
      if (!answer.ok) throw new Error(`AI request failed (${answer.status})`);
      return answer.json();
    },
  };
}

/**
 * A TypeError, so that `isUnreachable` takes it for a failed connection.
 */
class ServiceUnreachable extends TypeError {
  override name = 'ServiceUnreachable';
  constructor() {
    super('Failed to fetch');
  }
}

/** Browsers fail so, and only so, when no answer came. */
function isUnreachable(error: unknown): boolean {
  return error instanceof TypeError;
}
