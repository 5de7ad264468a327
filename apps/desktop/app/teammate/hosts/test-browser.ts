// Somebody's browser in a test: the web host over the development service, with its socket.
import { lineOf } from '../../../../service/teammate/test-road.ts';
import { structuredMemoryStore } from '../../core/asks/key-value-store.ts';
import type { DecryptWorkerMessage } from '../../private-share/decrypt/messages.ts';
import { createDecryptSession } from '../../private-share/decrypt/session.ts';
import { localDeviceMarker } from '../devices/device-marker.ts';
import type { DecryptWorker } from '../transfer/warm-worker.ts';
import { createWebHost, type WebHost } from './web-host.ts';

export async function browserOf(userId: string): Promise<WebHost> {
  const line = await lineOf(userId);
  const host = createWebHost({
    me: { userId },
    store: structuredMemoryStore(),
    marker: localDeviceMarker(null),
    takeWorker,
    fetchRaw: (path, init) => line.fetch(path, init as RequestInit),
    async api(method, path, body) {
      const headers = { 'Content-Type': 'application/json' };
      const answer = await line.fetch(path, {
        method,
        headers,
        ...(body ? { body: JSON.stringify(body) } : {}),
      });
      const data = await answer.json().catch(() => null);
      if (!answer.ok) throw Object.assign(new Error(data?.message), { status: answer.status, data });
      return data;
    },
    onSocketEvent: (hear) => line.on(hear),
  });
  return {
    ...host,
    end() {
      host.end();
      line.end();
    },
  };
}

/** Opens deliveries in this thread. */
async function takeWorker(): Promise<DecryptWorker> {
  const post = (data: DecryptWorkerMessage) =>
    queueMicrotask(() => worker.onmessage?.({ data } as MessageEvent<DecryptWorkerMessage>));
  const session = createDecryptSession({ post });
  const worker: DecryptWorker = {
    onmessage: null,
    onerror: null,
    postMessage: (message) => void session.handle(message),
    terminate() {},
  };
  return worker;
}
