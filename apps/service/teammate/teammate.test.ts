// Asks and files go from one person's computer to another's, over a service that can't read them.
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sha256Hex } from '#shared/crypto/digests.ts';
import { sealForDevicesFrom, sealFrom } from '#shared/crypto/envelope.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { PARTS } from '../../desktop/main/teammate-agent/areas.ts';
import { type Service, startService } from '../service.ts';
import { type TestAgent, testAgent } from './test-agent.ts';

let folder: string;
let service: Service;
let agents: TestAgent[];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-teammate-'));
  agents = [];
  service = await startService({ port: 0, folder: join(folder, 'service'), built: folder, desktopPort: 0 });
});
afterEach(async () => {
  await Promise.all(agents.map((agent) => agent.end()));
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function computer(id: string, name: string, place?: string): Promise<TestAgent> {
  const agent = await testAgent({ origin: service.origin, folder }, id, name, place);
  agents.push(agent);
  return agent;
}

test('a computer becomes one of its person’s devices, and stays the same one when it starts again', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  const listed = () => ada.core.service!.ask('GET /teammate/devices', {});
  await expect
    .poll(async () => (await listed()).devices)
    .toMatchObject([{ id: ada.core.device.id, online: true }]);
  await ada.call('agent:setSettings', [{ deviceName: ' Studio ' }]);
  expect((await listed()).devices).toMatchObject([{ name: 'Studio' }]);
  await ada.end();

  const again = await computer('ada', 'Ada Lindqvist');
  expect(again.core.device).toMatchObject({ id: ada.core.device.id, name: 'Studio' });
  await expect.poll(() => again.core.service!.connected).toBe(true);
  await again.call('agent:signOutDevice', []);
  await expect(again.call('agent:status', [])).rejects.toThrow(/SIGNED_OUT \(401\)$/);

  const anew = await computer('ada', 'Ada Lindqvist');
  expect(anew.core.device.id).not.toBe(ada.core.device.id);
  await expect(anew.call('w3:nothing:here', {})).rejects.toThrow(/UNKNOWN_VERB \(404\)$/);
});

const WORKSPACE = 'ws-harbour';

/** Ada asks Ben, and both computers know it. */
async function asked(text = 'the signed lease') {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const heard: string[] = [];
  for (const [name, { core }] of Object.entries({ ada, ben })) {
    core.service!.on((event) => {
      if ('data' in event) heard.push(`${name} ${event.type} ${event.data.status ?? ''}`.trim());
    });
  }
  const deviceId = ada.core.device.id;
  const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text, deviceId } as const;
  const { ask } = await ada.core.service!.ask(
    'POST /teammate/asks',
    {},
    { body: { ...body, clientRequestId: 'r1' } },
  );
  const targetId = ask.targets[0]!.id;
  const asAda = async () =>
    (await ada.core.service!.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box: 'sent' } })).ask;
  const asBen = async (device = ben.core.device.id) =>
    (
      await ben.core.service!.ask(
        'GET /teammate/asks/:ask',
        { ask: ask.id },
        { query: { box: 'received', deviceId: device } },
      )
    ).ask;
  return { ada, ben, ask, body, targetId, heard, asAda, asBen };
}

test('an ask is offered, decided once, and taken back when the file is gone', async () => {
  const { ada, ben, ask, body, targetId, heard, asAda, asBen } = await asked();
  const again = await ada.core.service!.ask(
    'POST /teammate/asks',
    {},
    { body: { ...body, clientRequestId: 'r1' } },
  );
  expect(again.ask.id).toBe(ask.id);
  expect(await asBen()).toMatchObject({ text: 'the signed lease', target: { status: 'PENDING', offers: [] } });
  expect(await asAda()).toMatchObject({ status: 'OPEN', targets: [{ status: 'waiting', delivered: true }] });

  const { id: computerId, boxSecretKey, boxPublicKey } = ben.core.device;
  const phone = await ben.core.service!.ask(
    'POST /teammate/devices',
    {},
    {
      body: { name: 'Phone', kind: 'client', platform: 'ios', publicKey: boxPublicKey },
    },
  );
  const phoneId = phone.device.id;
  const to = [computerId, phoneId].map((id) => ({ id, publicKey: boxPublicKey }));
  const sealed = sealForDevicesFrom(boxSecretKey, to, { v: 1, candidates: [] });
  const service = ben.core.service!;
  const decide = (more: object) =>
    service.ask(
      'POST /teammate/targets/:target/decide',
      { target: targetId },
      {
        body: { deviceId: phoneId, decision: 'send', ...more },
      },
    );
  await service.ask(
    'POST /teammate/targets/:target/offer',
    { target: targetId },
    {
      body: { deviceId: computerId, sealed, rev: 1, searchedAt: new Date().toISOString() },
    },
  );
  expect(await asBen(phoneId)).toMatchObject({
    target: {
      status: 'OFFERED',
      offers: [{ agentDeviceId: computerId, offer: { [phoneId]: sealed[phoneId] } }],
    },
  });

  const choice = sealFrom(boxSecretKey, boxPublicKey, new Uint8Array(8));
  await decide({ agentDeviceId: computerId, choice });
  await expect(decide({ agentDeviceId: computerId, choice })).rejects.toMatchObject({ status: 409 });
  expect(await asBen()).toMatchObject({
    target: { status: 'APPROVED', choice: { from: phoneId, sealed: choice } },
  });
  expect(await asBen(phoneId)).not.toHaveProperty('target.choice');

  await service.ask(
    'POST /teammate/targets/:target/failed',
    { target: targetId },
    {
      body: { deviceId: computerId, reason: 'gone' },
    },
  );
  expect(await asBen()).toMatchObject({ target: { status: 'OFFERED', sendFailed: { reason: 'gone' } } });
  await ada.core.service!.ask('POST /teammate/asks/:ask/cancel', { ask: ask.id });
  await expect(decide({ agentDeviceId: computerId, choice })).rejects.toMatchObject({ code: 'AlreadyDecided' });
  await expect.poll(() => heard).toContain('ada update cancelled');
  expect(heard).toEqual(
    expect.arrayContaining(['ben ask', 'ben update OFFERED', 'ben choice', 'ben update CANCELLED']),
  );
});

test('whoever isn’t asked learns nothing of an ask', async () => {
  const { ask, targetId } = await asked();
  const { core } = await computer('chiara', 'Chiara Rossi');
  const service = core.service!;
  for (const box of ['sent', 'received'] as const) {
    await expect(
      service.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box } }),
    ).rejects.toMatchObject({ status: 404 });
    expect((await service.ask('GET /teammate/asks', {}, { query: { box } })).asks).toEqual([]);
  }
  const body = { deviceId: core.device.id, decision: 'decline' } as const;
  await expect(
    service.ask('POST /teammate/targets/:target/decide', { target: targetId }, { body }),
  ).rejects.toMatchObject({ status: 404 });
});

test('a file begins to arrive while it is still sent, can be held, and comes whole', async () => {
  const { ada, ben, targetId, asAda } = await asked();
  const [to, from] = [ada.core.service!, ben.core.service!];
  const [mine, theirs] = [{ deviceId: ada.core.device.id }, { deviceId: ben.core.device.id }];
  const stream = Buffer.alloc(600_000, 7);
  const parts = [0, 1, 2].map((part) => stream.subarray(part * 262_144, (part + 1) * 262_144));
  const keys = sealForDevicesFrom(
    ben.core.device.boxSecretKey,
    [{ id: mine.deviceId, publicKey: ada.core.device.boxPublicKey }],
    new Uint8Array(32),
  );
  const announce = () =>
    from.ask(
      'POST /teammate/targets/:target/deliveries',
      { target: targetId },
      { body: { ...theirs, sizeBytes: stream.length, parts: 3, keys } },
    );
  await expect(announce()).rejects.toMatchObject({ code: 'NotDecided' });
  await from.ask(
    'POST /teammate/targets/:target/decide',
    { target: targetId },
    { body: { ...theirs, decision: 'send' } },
  );
  const { deliveryId: delivery } = await announce();
  expect(await asAda()).toMatchObject({
    targets: [{ status: 'arriving', delivery: null, transfer: { deliveryId: delivery } }],
  });

  const put = (part: number, bytes: Uint8Array<ArrayBuffer> = parts[part]!) =>
    from.fetch(`/teammate/deliveries/${delivery}/parts/${part}?deviceId=${theirs.deviceId}`, {
      method: 'PUT',
      body: bytes,
      headers: { 'X-Part-Sha256': sha256Hex(bytes) },
    });
  const get = async (part: number) => {
    const answer = await to.fetch(`/teammate/deliveries/${delivery}/parts/${part}?deviceId=${mine.deviceId}`);
    return Buffer.from(await answer.arrayBuffer());
  };
  const early = get(1);
  expect((await put(0)).status).toBe(200);
  const hold = (action: 'pause' | 'resume') =>
    from.ask('POST /teammate/deliveries/:delivery/hold', { delivery }, { body: { ...theirs, action } });
  await hold('pause');
  expect(await (await put(1)).json()).toMatchObject({ error: 'Paused' });
  await hold('resume');
  expect((await put(1, parts[1]!.subarray(1))).status).toBe(400);
  const seal = () => from.ask('POST /teammate/deliveries/:delivery/seal', { delivery }, { body: theirs });
  await expect(seal()).rejects.toMatchObject({ code: 'PartsMissing' });
  for (const part of [1, 1, 2]) expect((await put(part)).status).toBe(200);
  await seal();
  expect(Buffer.concat([await get(0), await early, await get(2)]).equals(stream)).toBe(true);
  expect(await asAda()).toMatchObject({
    status: 'DONE',
    targets: [{ status: 'sent', delivery: { id: delivery, keys } }],
  });
});

/** Until folders are searched, a ref is a path. */
PARTS.search ??= async () => () => ({
  find: async () => [],
  async read(ref) {
    if (!existsSync(ref)) return null;
    const { size } = statSync(ref);
    const about = { path: ref, name: basename(ref), type: 'text/plain', sizeBytes: size, modifiedAt: '' };
    return { ...about, ref, rule: {} as FolderRule, sha256: async () => '', text: async () => null };
  },
});

async function decided(...names: string[]) {
  const road = await asked();
  const { ben, targetId } = road;
  const files = names.map((name) => ({ ref: ben.write(name, `${name} `.repeat(200_000)), sha256: '' }));
  const deviceId = ben.core.device.id;
  const decide = () =>
    ben.core.service!.ask(
      'POST /teammate/targets/:target/decide',
      { target: targetId },
      { body: { deviceId, decision: 'send' } },
    );
  await decide();
  return { ...road, files, decide, order: { files, mode: 'item', decidedBy: deviceId } as const };
}

test('what is sent lands in the asker’s downloads, whole, and the service holds none of its words', async () => {
  const { ada, ben, order, asAda, asBen } = await decided('Lease 2024.txt', 'Run me.desktop');
  ada.write('Downloads/Lease 2024.txt', 'mine');
  const sent: string[] = [];
  ben.core.afterSend.add(({ name }) => void sent.push(name));
  await ben.core.sending.send({ ...order, ask: (await asBen()) as ReceivedAsk });
  expect(await asAda()).toMatchObject({ status: 'DONE', targets: [{ status: 'sent' }] });
  expect(sent).toEqual(['Lease 2024.txt', 'Run me.desktop']);

  const received = async () => (await ada.call('agent:received', [])) as ReceivedFile[];
  await expect.poll(received).toHaveLength(1);
  const [{ entries, deliveryId }] = (await received()) as [ReceivedFile];
  expect(entries!.map(({ savedPath }) => basename(savedPath!))).toEqual([
    'Lease 2024 (2).txt',
    'Run me.desktop',
  ]);
  for (const [index, { savedPath }] of entries!.entries()) {
    expect(readFileSync(savedPath!).equals(readFileSync(order.files[index]!.ref))).toBe(true);
  }
  expect(readFileSync(join(ada.home, 'Downloads/Lease 2024.txt'), 'utf8')).toBe('mine');
  await ada.call('agent:viewReceived', [deliveryId, 1]);
  expect(everythingBelow(join(folder, 'service'))).not.toMatch(/Lease 2024|Run me/);
});

test('a file that changes while it is sent never arrives, and its owner is told why', async () => {
  const { ada, ben, order, asBen } = await decided('Lease.txt');
  const { ref } = order.files[0]!;
  const ask = (await asBen()) as ReceivedAsk;
  const files = [{ ref, sha256: sha256Hex(Buffer.from('as it was offered')) }];
  await expect(ben.core.sending.send({ ...order, files, ask })).rejects.toMatchObject({ code: 'changed' });
  expect(await asBen()).toMatchObject({ target: { status: 'OFFERED', sendFailed: { reason: 'changed' } } });
  expect(existsSync(join(ada.home, 'Downloads'))).toBe(false);
});

test('a computer that ends in the middle of a send goes on when it starts again', async () => {
  const { ada, ben, order, asBen } = await decided('Lease.txt');
  const { ref } = order.files[0]!;
  writeFileSync(ref, Buffer.alloc(40 * 1024 * 1024, 'lease '));
  const sending = ben.core.sending.send({ ...order, ask: (await asBen()) as ReceivedAsk });
  await expect.poll(() => asBen()).toHaveProperty('target.transfer.deliveryId');
  await ben.end();
  await sending;
  await computer('ben', 'Ben Okafor');
  const path = join(ada.home, 'Downloads/Lease.txt');
  await expect.poll(() => existsSync(path), { timeout: 20_000 }).toBe(true);
  expect(readFileSync(path).equals(readFileSync(ref))).toBe(true);
  await expect.poll(async () => (await ada.call('agent:received', [])) as object[]).toHaveLength(1);
});

function everythingBelow(path: string): string {
  const files = readdirSync(path, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  return files.map((entry) => readFileSync(join(entry.parentPath, entry.name), 'latin1')).join('\n');
}
