// Somebody's browser in a test: the web host over the development service, with its socket.
import { lineOf } from '../../../../service/teammate/test-road.ts';
import { structuredMemoryStore } from '../../core/asks/key-value-store.ts';
import type { DecryptWorkerMessage } from '../../private-share/decrypt/messages.ts';
import { createDecryptSession } from '../../private-share/decrypt/session.ts';
import { localDeviceMarker } from '../devices/device-marker.ts';
import type { DecryptWorker } from '../transfer/warm-worker.ts';
import type { SocketEvent } from './web-events.ts';
import { createWebHost, type WebHost } from './web-host.ts';

/** The service as a page of that person's reaches it. */
export async function wayTo(userId: string) {
  // One line serves the calls, the raw fetches and the socket alike, so everything that this
  // object does is done as the same person.
  const line = await lineOf(userId);
  return {
    fetchRaw: (path: string, init: object = {}) => line.fetch(path, init as RequestInit),
    async api(method: string, path: string, body?: unknown): Promise<unknown> {
      const headers = { 'Content-Type': 'application/json' };
      const sent = body ? { body: JSON.stringify(body) } : {};
      const answer = await line.fetch(path, { method, headers, ...sent });
      // The body is read before the status is looked at, so that a refusal keeps its details. A
      // body that isn't JSON, an empty one included, becomes null: a success without a body
      // returns null, and a failure still throws.
      const data = await answer.json().catch(() => null);
      // `status` and `data` sit on the error itself because `isStale` reads them there: a 409 with
      // `{ error: 'AlreadyDecided' }` has to be recognised by the web host's decisions.
      if (!answer.ok) throw Object.assign(new Error(data?.message), { status: answer.status, data });
      return data;
    },
    /** Ends the socket, too. */
    onSocketEvent(hear: (event: SocketEvent) => void): () => void {
      const off = line.on(hear);
      return () => {
        off();
        line.end();
      };
    },
  };
}

export async function browserOf(userId: string): Promise<WebHost> {
  const [store, marker] = [structuredMemoryStore(), localDeviceMarker(null)];
  return createWebHost({ ...(await wayTo(userId)), me: { userId }, store, marker, takeWorker });
}

/** Opens deliveries in this thread. */
async function takeWorker(): Promise<DecryptWorker> {
  // Posting waits for a microtask because `session` is made before `worker` exists. `onmessage` is
  // looked up only when the microtask runs, so a handler set right after `postMessage` still hears
  // the answer.
  const post = (data: DecryptWorkerMessage) =>
    queueMicrotask(() => worker.onmessage?.({ data } as MessageEvent<DecryptWorkerMessage>));
  const session = createDecryptSession({ post });
  const worker: DecryptWorker = {
    onmessage: null,
    onerror: null,
    // A worker's `postMessage` returns nothing, so the result of `handle` is dropped and answers
    // come back through `post` alone.
    postMessage: (message) => void session.handle(message),
    terminate() {},
  };
  return worker;
}
