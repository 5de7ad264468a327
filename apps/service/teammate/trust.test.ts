// Two computers, a browser and the service: who belongs to a person is told by their own signed log.
import { createHash, generateKeyPairSync } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { toBase64Url } from '#shared/crypto/base64.ts';
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { newBoxKeys, newSigningKeys } from '#shared/crypto/signatures.ts';
import { SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';
import { leaveNote, readNotes } from '#shared/teammate/chain/activity-notes.ts';
import type { ActivityNote, ChainShown, JoiningDevice } from '#shared/teammate/chain/chain-ui.ts';
import { type ChainRecord, openOwnLog } from '#shared/teammate/chain/own-log.ts';
import { issuedBy } from '#shared/teammate/chain/sign-entry.ts';
import {
  joinerCode,
  joinerOpenCode,
  joinerQrResult,
  joinerScanQr,
  joinerShowQr,
} from '#shared/teammate/pairing/joiner.ts';
import { pairingRelay } from '#shared/teammate/pairing/relay.ts';
import type { DeviceKeys } from '#shared/teammate/records/trust.ts';
import { type Service, startService } from '../service.ts';
import { type TestAgent, testAgent } from './test-agent.ts';

let folder: string;
let service: Service;
let agents: TestAgent[];

// Port 0 lets the system pick a free port, so a test has to take the address from
// `service.origin`. A new folder for each test keeps one test's logs and devices out of the next.
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-trust-'));
  agents = [];
  service = await startService({ port: 0, folder: join(folder, 'service'), built: folder, desktopPort: 0 });
});
// The order matters: the computers end while the service still answers, and the folder goes last,
// when neither side writes to it any more.
afterEach(async () => {
  await Promise.all(agents.map((agent) => agent.end()));
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Without a place the folder is named after the person, so a second call without one is the same
 * computer started again, while `'laptop'` is another device of the same person. It returns only
 * once the line is connected, since the tests ask at once.
 */
async function computer(place?: string) {
  const agent = await testAgent({ origin: service.origin, folder }, 'ada', 'Ada Lindqvist', place);
  agents.push(agent);
  await expect.poll(() => agent.core.service!.connected).toBe(true);
  const ask = <Answer>(verb: string, argument?: unknown) =>
    agent.call(`w3:chain:${verb}`, argument) as Promise<Answer>;
  const view = () => ask<ChainShown>('view');
  return { ...agent, ask, view };
}

/** What a browser holds, over the computer's line to the service. */
async function browser({ core }: TestAgent) {
  // The browser borrows the computer's signed-in line, so the service takes both for the same
  // person. What sets them apart is the device that is registered below and its own keys.
  const { ask } = core.service!;
  const [box, sign] = [newBoxKeys(), newSigningKeys()];
  const body = { name: 'Chrome', kind: 'client', platform: 'web', publicKey: box.publicKey } as const;
  const { device } = await ask('POST /teammate/devices', {}, { body });
  const keys: DeviceKeys = {
    deviceId: device.id,
    kind: 'client',
    platform: 'web',
    signPk: sign.publicKey,
    boxPk: box.publicKey,
  };
  // The record lives in this variable alone, so each call of `browser` begins with no pinned log.
  let record: ChainRecord | null = null;
  const log = openOwnLog({
    userId: 'ada',
    ask,
    // The secret signing key is added here and kept out of `keys`, which is what the pairing calls
    // are given to pass on.
    self: async () => ({ ...keys, signSecretKey: sign.secretKey }),
    record: { get: async () => record, set: async (next) => void (record = next) },
    log: { info() {}, warn() {} },
    onChange() {},
  });
  return {
    keys,
    log,
    relay: pairingRelay(ask),
    notes: { log, ask, deviceId: device.id, key: rawDeviceKey(box.secretKey) },
  };
}

test('a browser joins by its code, by the computer’s, or by six digits, and is out for good when it is removed', async () => {
  const pc = await computer();
  // Nothing has paired this computer: the first one of a person becomes a member by itself, which
  // takes a moment after the start, hence the poll.
  await expect.poll(async () => (await pc.view()).status).toBe('member');
  const { devices } = pc.core;

  const tab = await browser(pc);
  // Being registered at the service isn't belonging to the person. The device has an id by now,
  // but no entry in the log names it.
  expect(await devices.mayDecide(tab.keys.deviceId)).toBeNull();
  const shown = await joinerShowQr(tab.relay, 'ada', tab.keys);
  const found = await pc.ask<JoiningDevice>('read', shown.qr);
  expect(found).toMatchObject({ kind: 'client', platform: 'web' });
  await pc.ask('add', { pairingId: found.pairingId, answer: 'browser' });
  const pin = await joinerQrResult(tab.relay, shown);
  // The pin may be missing or `'bad'`. Either makes the whole expression something other than
  // `'joined'`, so one check covers all three outcomes.
  expect(pin && pin !== 'bad' && (await tab.log.acceptPin(pin, null))).toBe('joined');
  expect(await devices.mayDecide(tab.keys.deviceId)).toBe(tab.keys.boxPk);

  const phone = await browser(pc);
  // Now the other way round: the computer shows the code and the browser scans it. Until the scan
  // `scannedBy` answers null, so there is nobody to add yet.
  const { pairingId, qr } = await pc.ask<{ pairingId: string; qr: string }>('showQr');
  expect(await pc.ask('scannedBy', pairingId)).toBeNull();
  const scan = (await joinerScanQr(phone.relay, 'ada', phone.keys, qr))!;
  expect(await pc.ask('scannedBy', pairingId)).toMatchObject({ pairingId });
  await pc.ask('add', { pairingId, answer: 'phone' });
  // The scan has brought the computer's signing key along, so the log is checked against it. The
  // first browser had no such key and passed null.
  expect(await phone.log.acceptPin(scan.pin, scan.trusted.signPk)).toBe('joined');

  // The person has a log already, so a second computer doesn't join by itself as the first one
  // did.
  const laptop = await computer('laptop');
  expect((await laptop.view()).status).toBe('not-joined');
  const join = await laptop.ask<string>('joinByCode');
  expect(await pc.ask('joining')).toEqual([{ pairingId: join, name: "Ada Lindqvist's computer" }]);
  expect(await pc.ask('pick', join)).toBe(true);
  const code = await laptop.ask('joinCode', join);
  expect(await pc.ask('codeOf', join)).toMatchObject({ code, kind: 'agent' });
  // Agreeing on the laptop isn't enough. It waits until a member has added it, and the same
  // question then answers `'joined'`.
  expect(await laptop.ask('joinConfirm', join)).toBe('waiting');
  await pc.ask('add', { pairingId: join, answer: 'computer' });
  expect(await laptop.ask('joinConfirm', join)).toBe('joined');
  // The four are the first computer, the two browsers and the laptop.
  expect((await laptop.view()).devices).toHaveLength(4);

  const note = { v: 1, kind: 'searched', by: tab.keys.deviceId, from: null, answered: 3, at: 'now' } as const;
  // This browser joined before the phone and the laptop did. It has to fetch the newer entries
  // first, or its log wouldn't know the devices that read the note below.
  await tab.log.refresh();
  await leaveNote(tab.notes, note);
  // The note carries just the device's id; the name `'Chrome'` is looked up from it by the laptop.
  expect(await laptop.ask<ActivityNote[]>('activity')).toMatchObject([
    { kind: 'searched', byName: 'Chrome', answered: 3 },
  ]);
  expect(await readNotes(phone.notes)).toHaveLength(1);

  // The laptop removes a browser that the other computer let in: membership isn't tied to whoever
  // added a device. Of four members three are left to offer to.
  await laptop.ask('remove', { deviceId: tab.keys.deviceId });
  expect(await tab.log.refresh()).toBe('removed');
  expect([await devices.mayDecide(tab.keys.deviceId), (await devices.offerTo()).length]).toEqual([null, 3]);
});

test('a device that was removed while the line was cut is signed out once it is back', async () => {
  const pc = await computer();
  await expect.poll(async () => (await pc.view()).status).toBe('member');
  const { keys, relay } = await browser(pc);
  const { pairingId } = await pc.ask<JoiningDevice>('read', (await joinerShowQr(relay, 'ada', keys)).qr);
  await pc.ask('add', { pairingId, answer: 'browser' });
  const line = pc.core.service!;
  const { ask } = line;
  // Only the questions that delete fail, as if the network had gone. All others pass, so the
  // removal reaches the log while the sign-out at the service is lost.
  const cut = (...question: Parameters<typeof ask>) =>
    question[0].startsWith('DELETE') ? Promise.reject(new TypeError('fetch failed')) : ask(...question);
  // The method is replaced on the very object that the computer holds. `ask` was taken out before,
  // so `cut` calls the real one and not itself.
  Object.assign(line, { ask: cut });
  const { deviceId } = keys;
  // Pressed again, too, as after an answer that was lost.
  for (let press = 0; press < 2; press++) await pc.ask('remove', { deviceId });
  await pc.end();

  // The same place again, so the same device with what it had kept, but on a new line that isn't
  // cut. It has to finish the sign-out without being asked to.
  const { core } = await computer();
  const listed = async () => (await core.devices.mine()).map(({ id }) => id);
  await expect.poll(listed).toEqual([core.device.id]);
});

test('a browser speaks for no other device, and a log is started over only after a fresh sign-in', async () => {
  const pc = await computer();
  await expect.poll(async () => (await pc.view()).status).toBe('member');
  const tab = await browser(pc);
  const pairing = await joinerOpenCode(tab.relay, tab.keys);
  // The six digits exist for both sides only after a member has picked this pairing, so
  // `joinerCode` comes after it.
  await pc.ask('pick', pairing.pairingId);
  const { code, pin: log } = (await joinerCode(tab.relay, pairing, tab.keys))!;
  expect(await pc.ask('codeOf', pairing.pairingId)).toMatchObject({ code });
  await pc.ask('add', { pairingId: pairing.pairingId, answer: 'browser' });
  await tab.log.acceptPin(log, null);
  // The browser is a full member here and signs in its own name. It is refused because the entry
  // is about the computer: a client may make entries about itself alone.
  const remove = tab.log.append((pin, here) => ({
    ...issuedBy(pin, here),
    type: 'revoke',
    deviceId: pc.core.device.id,
    cascade: false,
    keep: [],
  }));
  await expect(remove).rejects.toMatchObject({ code: 'TabCannotVouch' });

  const laptop = await computer('laptop');
  // The laptop has signed in just now, which is what the service asks for before it takes a reset.
  // It hasn't joined the old log, so it becomes the sole member of the new one.
  await laptop.ask('startOver');
  expect(await laptop.view()).toMatchObject({ status: 'member', devices: [{ isThis: true }] });
  expect(await pc.view()).toMatchObject({
    status: 'reset-pending',
    reset: { fromDeviceName: "Ada Lindqvist's computer" },
  });
  // Whoever belonged to the old log never follows by itself.
  expect(await pc.core.devices.mayDecide(laptop.core.device.id)).toBeNull();
  // Rejecting keeps the old log alive for the first computer, and leaves the laptop with a log
  // that no longer holds.
  await pc.ask('rejectReset');
  expect([(await pc.view()).status, (await laptop.view()).status]).toEqual(['member', 'broken']);
});

/** What a browser hands over of a new passkey, in CBOR. */
function newPasskey(rpId: string): Buffer {
  // A new key pair for each call, of which just the public point is used; the credential id is a
  // fixed part of the data.
  const { x, y } = generateKeyPairSync('ec', { namedCurve: 'P-256' }).publicKey.export({ format: 'jwk' });
  const hash = createHash('sha256').update(rpId).digest('hex');
  const [first, second] = [x!, y!].map((part) => Buffer.from(part, 'base64url').toString('hex'));
  const data = `${hash}4500000000${'00'.repeat(16)}000401020304a5010203262001215820${first}225820${second}`;
  // Two hex digits make a byte, so 272 digits are 136 bytes, written as `88`. The length has one
  // byte, so the data must stay below 256 bytes.
  const length = (data.length / 2).toString(16).padStart(2, '0');
  return Buffer.from(`a168617574684461746158${length}${data}`, 'hex');
}

test('the service keeps a passkey only when it answers its own question, on a page of the app', async () => {
  const { core } = await computer();
  const post = async (path: string, body: object) => {
    const headers = { 'Content-Type': 'application/json' };
    const answer = await core.service!.fetch(path, { method: 'POST', headers, body: JSON.stringify(body) });
    return [answer.status, await answer.json()] as const;
  };
  const attestationObject = toBase64Url(newPasskey(SERVICE_APP_HOST));
  // Each call fetches a new challenge, and `challenge` replaces it to play an answer to a question
  // that was never put.
  const register = async (origin: string, challenge?: string) => {
    const [, options] = await post('/passkeys/register/options', { on: 'device' });
    const said = { type: 'webauthn.create', challenge: challenge ?? options.challenge, origin };
    const clientDataJSON = toBase64Url(Buffer.from(JSON.stringify(said)));
    const response = { clientDataJSON, attestationObject };
    return post('/passkeys/register', { response: { response } });
  };
  // The port isn't the service's own, and registering still succeeds below: the host name decides.
  const app = `http://${SERVICE_APP_HOST}:1`;
  expect((await register(app, 'AAAA'))[0]).toBe(400);
  // The challenge is right this time, so the refusal comes from the page's origin.
  expect((await register(`http://d-${'0'.repeat(32)}.lxservice.localhost`))[0]).toBe(400);
  expect(await register(app)).toMatchObject([200, { id: 'AQIDBA' }]);
  // The same passkey with a new challenge: it is refused as a duplicate, not as a bad answer.
  expect((await register(app))[0]).toBe(409);
  const [, { excludeCredentials }] = await post('/passkeys/register/options', {});
  expect(excludeCredentials).toMatchObject([{ id: 'AQIDBA' }]);
});
