// Browsers of sample people at the development service, beside the computers that answer them.
import { expect, test } from 'vitest';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import { computer, place, playOnService, WORKSPACE } from '../../../../service/teammate/test-road.ts';
import { structuredMemoryStore } from '../../core/asks/key-value-store.ts';
import type { DecryptWorkerMessage } from '../../private-share/decrypt/messages.ts';
import { createDecryptSession } from '../../private-share/decrypt/session.ts';
import { localDeviceMarker } from '../devices/device-marker.ts';
import type { DecryptWorker } from '../transfer/warm-worker.ts';
import type { SocketEvent } from './web-events.ts';
import { createWebHost } from './web-host.ts';

playOnService();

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

async function browser(userId: string) {
  const { origin } = place();
  const signedIn = await fetch(`${origin}/sign-in/${userId}`, { redirect: 'manual' });
  const cookie = signedIn.headers.getSetCookie().join().split(';')[0]!;
  const fetchRaw = (path: string, init: RequestInit = {}) =>
    fetch(`${origin}/api/v1${path}`, { ...init, headers: { ...init.headers, cookie } });
  let hear: (event: SocketEvent) => void = () => {};
  const told: TeammateHostEvent[] = [];
  const host = createWebHost({
    me: { userId },
    store: structuredMemoryStore(),
    marker: localDeviceMarker(null),
    takeWorker,
    fetchRaw: fetchRaw as Parameters<typeof createWebHost>[0]['fetchRaw'],
    async api(method, path, body) {
      const headers = { 'Content-Type': 'application/json' };
      const answer = await fetchRaw(path, { method, headers, ...(body ? { body: JSON.stringify(body) } : {}) });
      const data = await answer.json().catch(() => null);
      if (!answer.ok) throw Object.assign(new Error(data?.message), { status: answer.status, data });
      return data;
    },
    onSocketEvent(listener) {
      hear = listener;
      return () => {};
    },
  });
  host.subscribe((event) => told.push(event));
  return { host, told, hear: (event: SocketEvent) => hear(event) };
}

test('a person answers from a browser once their computer knows it, and the asker’s browser gets the file', async () => {
  const ben = await computer('ben', 'Ben Okafor');
  const lease = 'Lease of the harbour office, signed in March 2024.\n'.repeat(40);
  const path = ben.write('papers/Signed lease 2024.txt', lease);
  await ben.core.folders.add(path.replace(/\/[^/]*$/, ''));
  await expect.poll(() => ben.core.folders.list()[0]?.indexed, { timeout: 10_000 }).toBe(1);

  const [{ host: ada }, { host: bens }] = [await browser('ada'), await browser('ben')];
  const desk = await bens.ensureDevice();
  const input = {
    workspaceId: WORKSPACE,
    scope: 'person',
    toUserId: 'ben',
    text: ' the signed lease ',
  } as const;
  const sent = await ada.ask({ ...input, clientRequestId: 'press-1' });
  expect(await ada.ask({ ...input, clientRequestId: 'press-1' })).toMatchObject({ id: sent.id });
  const targetId = sent.targets[0]!.id;

  const asked = async () => (await bens.received(WORKSPACE))[0]!;
  await expect.poll(async () => (await asked()).target.status, { timeout: 10_000 }).toBe('OFFERED');
  expect(await bens.openOffer(await asked())).toEqual({ state: 'other-device' });

  await ben.call('agent:confirmOwnDevice', [desk.id]);
  await bens.lookAgain(await asked(), 'harbour');
  await expect
    .poll(async () => (await bens.openOffer(await asked())).state, { timeout: 10_000 })
    .toBe('opened');
  const opened = await bens.openOffer(await asked());
  const [row] = opened.state === 'opened' ? opened.offer.candidates : [];
  expect(row).toMatchObject({ name: 'Signed lease 2024.txt' });
  expect(await bens.decide(await asked(), 'send', row!.ref)).toBe('done');
  expect(await bens.decide(await asked(), 'decline')).toBe('stale');

  const mine = async () => (await ada.sent(WORKSPACE))[0]!;
  await expect.poll(async () => (await mine()).targets[0]!.status, { timeout: 10_000 }).toBe('sent');
  const file = await ada.receive(await mine(), targetId);
  expect(file).toMatchObject({ name: 'Signed lease 2024.txt', sizeBytes: lease.length });
  expect(new TextDecoder().decode(await file.bytes!())).toBe(lease);
  expect(await ada.receive(await mine(), targetId)).toBe(file);
});
