// Browsers take part without a program beside them: they send files chosen by hand, and open what computers have sent.
import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import type { TransferProgress } from '#shared/teammate/records/host-event.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createDecryptSession } from '../../desktop/app/private-share/decrypt/session.ts';
import { receiveDelivery } from '../../desktop/app/teammate/transfer/receive-delivery.ts';
import { sendChosenFiles } from '../../desktop/app/teammate/transfer/sending/send-chosen-files.ts';
import type { DecryptWorker } from '../../desktop/app/teammate/transfer/warm-worker.ts';
import type { TestAgent } from './test-agent.ts';
import { asked, playOnService } from './test-road.ts';

playOnService();
// Node has no global listeners as a page does, so empty ones take their place for each test and
// are taken away after it.
beforeEach(() => {
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('removeEventListener', () => {});
});
afterEach(() => void vi.unstubAllGlobals());

/** Another device of the same person, which asks the service as a browser would. */
async function browserOf({ core }: TestAgent) {
  // Registers a second device with a fresh random key through the line that the person's computer
  // already has. The service is given the public key only; the whole key stays in the returned
  // device, where sending and opening find it.
  const service = core.service!;
  const key = rawDeviceKey(bytesToB64(crypto.getRandomValues(new Uint8Array(32))));
  const { device } = await service.ask(
    'POST /teammate/devices',
    {},
    { body: { name: 'Browser', kind: 'client', platform: 'web', publicKey: key.publicKey } },
  );
  return { ask: service.ask, fetchRaw: service.fetch, device: { id: device.id, key } };
}

/** The page's worker, without a thread. */
async function worker(): Promise<DecryptWorker> {
  // `own` is declared further down, which works because this callback runs only once a message is
  // handled, and by then `own` exists. Reading onmessage at that moment also picks up a handler
  // that was set later.
  const session = createDecryptSession({ post: (data) => own.onmessage?.({ data } as MessageEvent) });
  const own: DecryptWorker = {
    onmessage: null,
    onerror: null,
    terminate() {},
    // A real worker gets a copy of each message. Cloning keeps that here, so neither side can lean
    // on a shared object, and a message that can't be cloned throws as it would in a page.
    postMessage: (message) => void session.handle(structuredClone(message)),
  };
  return own;
}

// Ben answers from a browser and Ada's computer receives. The files are sealed for the one device
// of Ada's that is given in `to`, and her program then fetches and saves them by itself.
test('files that are chosen in a browser land at the asker’s computer', async () => {
  const { ada, ben, ask, targetId, asAda } = await asked();
  const browser = await browserOf(ben);
  const told: TransferProgress[] = [];
  // The text is 6 bytes repeated 500,000 times, thus the 3,000,000 bytes expected below. The
  // second file covers two edge cases at once: no content at all, and a name outside of ASCII.
  const files = [new File(['lease '.repeat(500_000)], 'Lease.txt'), new File([], '合同.pdf')];
  const { id, publicKey } = (await ada.core.devices.mine()).find((one) => one.id === ada.core.device.id)!;
  // Ada's program is told of the browser's key before anything is sent, since that device was
  // registered a moment ago and is the one that seals the delivery.
  await ada.core.devices.seen('ben', [{ id: browser.device.id, publicKey: browser.device.key.publicKey }]);
  await sendChosenFiles(
    { askId: ask.id, targetId, files, to: [{ id, publicKey }] },
    { ...browser, onProgress: (progress) => told.push(progress) },
  );
  expect(await asAda()).toMatchObject({ status: 'DONE', targets: [{ status: 'sent' }] });
  expect(told.at(-1)).toMatchObject({ phase: 'sending', targetId });
  const received = async () => (await ada.call('agent:received', [])) as ReceivedFile[];
  // DONE is what the service says of the ask, while the saving happens at Ada's computer in its
  // own time, so this has to be polled.
  await expect.poll(received).toHaveLength(1);
  const [{ entries }] = (await received()) as [ReceivedFile];
  expect(entries!.map(({ name, sizeBytes }) => [name, sizeBytes])).toEqual([
    ['Lease.txt', 3_000_000],
    ['合同.pdf', 0],
  ]);
  // Equal sizes could hide pieces in a wrong order, so the whole content on the disk is compared.
  expect(readFileSync(entries![0]!.savedPath!, 'utf8')).toBe('lease '.repeat(500_000));
});

test('a browser opens what was sealed for it by the device that it knows, and nothing else', async () => {
  const { ada, ben, ask, targetId } = await asked();
  // Both sides are browsers here, so the delivery is opened with receiveDelivery itself instead of
  // by Ada's program.
  const [bens, adas] = [await browserOf(ben), await browserOf(ada)];
  const to = [{ id: adas.device.id, publicKey: adas.device.key.publicKey }];
  const files = [new File(['the lease'], 'Lease.txt', { type: 'text/plain' })];
  await sendChosenFiles({ askId: ask.id, targetId, files, to }, { ...bens, onProgress() {} });
  const { ask: sent } = await adas.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box: 'sent' } });
  const deliveryId = 'targets' in sent ? sent.targets[0]!.delivery!.id : '';

  // What a page of Ada's would hand over: her browser's device and its way to the service, a
  // worker, and the key she expects the sealer to have. The cases below change one part of this,
  // or of `awaited`, and leave the rest valid.
  const line = { ...adas, takeWorker: worker, sealerKey: async () => bens.device.key.publicKey };
  const heard = vi.fn();
  const awaited = { deliveryId, askId: ask.id, targetId, ownerId: 'ben' };
  const { file, release } = await receiveDelivery(awaited, line, { onHeader: heard });
  expect(file).toMatchObject({ name: 'Lease.txt', sizeBytes: 9, canOpen: true, askId: ask.id });
  expect(new TextDecoder().decode(await file.bytes!())).toBe('the lease');
  expect(heard).toHaveBeenCalledWith(expect.objectContaining({ kind: 'file', name: 'Lease.txt' }));
  await release();

  // Ben's file is nobody else's answer, whatever the service says.
  for (const other of [{ ownerId: 'chiara' }, { askId: 'other' }, { targetId: 'other' }]) {
    // The delivery and the sealer's key are still the right ones, and only the owner, the ask or
    // the target differs. The refusal therefore shows that the file is bound to all three, not
    // just to its id.
    const passedOff = receiveDelivery({ ...awaited, ...other }, line);
    await expect(passedOff).rejects.toMatchObject({ code: 'KEY_CHANGED' });
  }
  const refused = (change: Partial<typeof line>) => receiveDelivery(awaited, { ...line, ...change });
  // A real key, but of the wrong device: Ada's own instead of that of Ben's browser.
  await expect(refused({ sealerKey: async () => adas.device.key.publicKey })).rejects.toMatchObject({
    code: 'KEY_CHANGED',
  });
  // Another browser of the same person. Its ask, fetchRaw and device replace those of the first,
  // for which alone the file was sealed, so being Ada isn't enough to open it.
  const other = await browserOf(ada);
  await expect(refused(other)).rejects.toMatchObject({ code: 'OTHER_DEVICE' });
});
