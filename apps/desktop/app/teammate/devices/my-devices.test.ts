/*
 * Plays a browser's membership against a service held in memory and a computer that signs real log
 * entries. A test lets the computer write to the service's log directly, while the browser under
 * test reads and posts through `api`. `joined` runs the whole pairing by QR code and hands its
 * parts to the tests that need a member. These then swap the service's list of entries, or have it
 * refuse, and look at the status the browser arrives at. The last table checks how a device's own
 * words map to a kind.
 */
import { expect, test } from 'vitest';
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { newBoxKeys, newSigningKeys } from '#shared/crypto/signatures.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import { entryHash } from '#shared/teammate/chain/entry.ts';
import { firstBody, issuedBy, signEntry } from '#shared/teammate/chain/sign-entry.ts';
import { pairingRelay } from '#shared/teammate/pairing/relay.ts';
import { trusterAnswer, trusterCode, trusterPick, trusterRead } from '#shared/teammate/pairing/truster.ts';
import type { ChainPin, DeviceKeys, TrustBody, TrustEntry } from '#shared/teammate/records/trust.ts';
import type { PairingSlots } from '#shared/teammate/routes.ts';
import { declaredKindOf } from './device-kinds.ts';
import { createMyDevices } from './my-devices.ts';
import type { UnlockKeys } from './passkeys/unlock-key.ts';

/** Keeps what it is given, and may be told to lie. */
function fakeService() {
  // Tests change these fields directly: replacing `entries` shows the browser another log, and
  // setting `refuse` makes each post fail with that code.
  const service = {
    entries: [] as TrustEntry[],
    notes: [] as { id: string; senderDeviceId: string; recipientDeviceId: string; sealed: never }[],
    pairings: [] as PairingSlots[],
    posted: [] as TrustEntry[],
    refuse: null as string | null,
    reads: 0,
    async api(method: string, path: string, body?: unknown): Promise<unknown> {
      const given = Object(body);
      // The first two pieces are skipped: a path shaped like "/x/pairings/0/result" gives place
      // "pairings", id "0" and slot "result".
      const [, , place, id, slot] = path.split(/[/?]/);
      if (place === 'devices') return { devices: [{ id: 'pc', name: 'Studio', online: true }] };
      if (place === 'pairings') {
        // A pairing's id is its index. `push` returns the new length, so the first pairing gets
        // "0", which a test below relies on.
        if (!id) return { pairingId: String(service.pairings.push({ open: given.open }) - 1) };
        const slots = service.pairings[Number(id)]!;
        if (method === 'PUT') slots[slot as 'result'] = given.message;
        return { slots };
      }
      if (id === 'activity') {
        // The recipient is found by the end of the path, so the ids used in these tests must not
        // end in one another.
        if (method === 'GET')
          return { items: service.notes.filter((note) => path.endsWith(note.recipientDeviceId)) };
        for (const copy of given.copies)
          service.notes.push({ ...copy, id: 'n', senderDeviceId: given.deviceId });
        return {};
      }
      if (method === 'GET') {
        service.reads++;
        return { entries: [...service.entries], head: headOf(service.entries) };
      }
      // Noted before the refusal, so that `posted` also counts the attempts that failed.
      service.posted.push(given.entry);
      if (service.refuse) throw Object.assign(new Error(), { status: 409, data: { error: service.refuse } });
      service.entries.push(given.entry);
      return {};
    },
  };
  return service;
}

/**
 * The head that the next entry is signed onto: the last entry's number and hash, or null for an
 * empty log.
 */
const headOf = (entries: TrustEntry[]) => {
  const last = entries.at(-1);
  return last ? { seq: last.seq, hash: entryHash(last) } : null;
};

/** A computer that begins the log and adds whom it is told to. */
function computer(service: ReturnType<typeof fakeService>) {
  const [sign, box] = [newSigningKeys(), newBoxKeys()];
  const keys: DeviceKeys = {
    deviceId: 'pc',
    kind: 'agent',
    platform: 'linux',
    signPk: sign.publicKey,
    boxPk: box.publicKey,
  };
  // Writes straight into the log, past `posted`, which therefore holds only what the browser has
  // sent. Each entry is signed onto the head as it stands at that moment, so replacing `entries`
  // first makes the computer continue another log.
  const put = (body: TrustBody) =>
    service.entries.push(signEntry(body, headOf(service.entries), sign.secretKey));
  // Made once, because the pin must carry the root id of the very entry that `begin` writes.
  const first = firstBody('ada', keys);
  const pin: ChainPin = { userId: 'ada', rootId: first.rootId, rootSignPk: keys.signPk, epoch: 1 };
  const issued = () => issuedBy(pin, keys);
  return {
    keys,
    pin,
    relay: pairingRelay(teammateAsker(service.api)),
    begin: () => put(first),
    // The device's fields are spread after the issuer's, so they win where both have the same
    // name.
    add: (dev: DeviceKeys) => put({ ...issued(), ...dev, type: 'device', confirmedAs: 'browser' }),
    remove: (deviceId: string) => put({ ...issued(), type: 'revoke', deviceId, cascade: true, keep: [] }),
  };
}

/**
 * The records live in a map that is returned too, so a test can look at what the browser has
 * stored.
 */
function browser(service: ReturnType<typeof fakeService>, webauthn?: UnlockKeys) {
  const box = newBoxKeys();
  const records = new Map<string, unknown>();
  const device = {
    deviceId: 'tab',
    platform: 'web',
    publicKey: box.publicKey,
    key: rawDeviceKey(box.secretKey),
  };
  const told: number[] = [];
  const tab = createMyDevices({
    userId: 'ada',
    store: { get: async (key) => records.get(key), set: async (key, record) => void records.set(key, record) },
    device: async () => device,
    api: service.api,
    onChange: () => void told.push(1),
    ...(webauthn && { webauthn }),
  });
  return { tab, records, told };
}

/**
 * Leaves a log of two entries, the computer's own and the browser's. `join` is returned as well,
 * so that a test can pair the same browser again after its removal.
 */
async function joined(webauthn?: UnlockKeys) {
  const service = fakeService();
  const pc = computer(service);
  pc.begin();
  const { tab, records, told } = browser(service, webauthn);
  const join = async () => {
    const joining = await tab.joinShowQr();
    expect(await joining.poll()).toBe('waiting');
    const found = trusterRead(joining.qr, 'ada')!;
    // The entry comes before the answer: once answered, the next poll reads the log and must find
    // this browser in it. Answered without an entry, a joining is refused, as the test of the code
    // shows.
    pc.add(found.dev);
    await trusterAnswer(pc.relay, found.pairingId, pc.pin, found.secret);
    return { state: await joining.poll(), dev: found.dev };
  };
  const { state, dev } = await join();
  expect(state).toBe('joined');
  return { service, pc, tab, records, told, join, dev };
}

test('a browser joins, sees its person’s devices, leaves, and can come back', async () => {
  const { service, tab, records, join, dev } = await joined();
  expect(await tab.view()).toMatchObject({
    status: 'member',
    reset: null,
    devices: [
      { deviceId: 'pc', name: 'Studio', online: true, isThis: false, canRemove: false, addedBy: null },
      { deviceId: 'tab', name: null, isThis: true, canRemove: true, addedBy: 'pc' },
    ],
  });
  // What it signs with isn't lying about.
  expect(JSON.stringify([...records.values()])).not.toMatch(/secretKey/);

  // Refused before anything is sent, which the empty `posted` proves.
  await expect(tab.remove('pc')).rejects.toMatchObject({ message: 'TabCannotVouch', code: 'TabCannotVouch' });
  expect(service.posted).toEqual([]);
  service.refuse = 'HeadMoved';
  await expect(tab.remove('tab')).rejects.toMatchObject({ code: 'HEAD_MOVED' });
  // One removal was tried three times against a head that kept moving before the error came out.
  expect(service.posted).toHaveLength(3);
  service.refuse = null;
  await tab.remove('tab');
  expect(await tab.refresh()).toBe('removed');
  expect((await tab.view()).devices).toEqual([]);

  // The old signing key already stands in the log, so joining again must bring a new one.
  const again = await join();
  expect([again.state, again.dev.signPk === dev.signPk]).toEqual(['joined', false]);
});

test('without a log, or before joining, a browser belongs to nobody', async () => {
  const service = fakeService();
  const { tab } = browser(service);
  expect(await tab.refresh()).toBe('none');
  await expect(tab.remove('tab')).rejects.toMatchObject({ code: 'NOT_MEMBER' });
  const pc = computer(service);
  pc.begin();
  expect([await tab.refresh(), await tab.joinScanQr('lxpair:hello')]).toEqual(['not-joined', null]);
  const code = await tab.joinByCode();
  // Until a computer has picked the pairing there is no code to show, and confirming only waits.
  expect([await code.code(), await code.confirm()]).toEqual([null, 'waiting']);
  // "0" is the pairing that `joinByCode` has just opened.
  const picked = (await trusterPick(pc.relay, '0', pc.pin, pc.keys))!;
  const shown = await code.code();
  const answer = await trusterCode(pc.relay, picked, pc.keys);
  // Both sides work out the code for themselves, and the person compares the two.
  expect(answer).toMatchObject({ code: shown });
  // The service says yes, and the computer hasn't.
  await trusterAnswer(pc.relay, '0', pc.pin);
  expect(await code.confirm()).toBe('refused');
});

test('a service that hides or forks the log is found out, also by what other devices have seen', async () => {
  const { service, pc, tab, told } = await joined();
  const whole = [...service.entries];
  // Leaves out the entry that added this browser. Since it has seen that entry before, the shorter
  // log counts as broken and not as "not-joined".
  service.entries = whole.slice(0, 1);
  expect(await tab.refresh()).toBe('broken');
  service.entries = [];
  expect(await tab.refresh()).toBe('broken');
  service.entries = whole;
  // Hiding does no lasting harm: with the whole log back, the browser is a member again.
  expect(await tab.refresh()).toBe('member');

  pc.add({ ...pc.keys, deviceId: 'phone', kind: 'client', signPk: newSigningKeys().publicKey });
  await tab.refresh();
  const reads = service.reads;
  pc.remove('phone');
  const next = headOf(service.entries)!;
  await tab.notePeerHead(next, 'phone');
  // A head newer than its own makes the browser read the log exactly once.
  expect(service.reads - reads).toBe(1);
  // Takes the number of the next entry with a hash that no entry has, as a device would report it
  // that was shown another log.
  const forked = { seq: next.seq + 1, hash: '0'.repeat(64) };
  await tab.notePeerHead(forked, 'tab');
  expect(await tab.view()).toMatchObject({ status: 'broken', devices: [], checkAgain: true });
  // The real entry now takes that same number with another hash, so the two can't be brought
  // together and the status stays broken.
  pc.add({ ...pc.keys, deviceId: 'phone', kind: 'client', signPk: newSigningKeys().publicKey });
  expect((await tab.view()).status).toBe('broken');
  expect(told.length).toBeGreaterThan(3);
});

test.each(['at once', 'later'])(
  'a removal is never forgotten, though the service shows another log %s',
  async (when) => {
    const { service, pc, tab } = await joined();
    const added = (deviceId: string) =>
      pc.add({ ...pc.keys, deviceId, kind: 'client', signPk: newSigningKeys().publicKey });
    added('phone');
    // A copy of three entries: computer, browser and phone. The removal makes `own` four long,
    // while the three additions make `other` six, so the log without the removal is the longer
    // one.
    const before = [...service.entries];
    pc.remove('phone');
    await tab.refresh();
    const own = service.entries;
    // The computer was told nothing of the removal, and has gone on.
    service.entries = before;
    for (const id of ['one', 'two', 'three']) added(id);
    const other = service.entries;
    // "Later" means that the browser hears of the other head while the service still shows the log
    // it knows; the switch comes afterwards.
    service.entries = when === 'later' ? own : other;
    await tab.notePeerHead(headOf(other)!, 'pc');
    service.entries = other;
    // Read twice, because a second look at the same log must not make it acceptable.
    expect([await tab.refresh(), await tab.refresh()]).toEqual(['broken', 'broken']);
    expect(tab.boxKeyOf('phone')).toBeFalsy();
  },
);

test('a search is noted for all devices, by its count alone', async () => {
  const { tab, service } = await joined();
  await tab.noteSearched(4);
  // The device that searched gets a copy too, so its own activity list shows the search.
  expect(service.notes.map(({ recipientDeviceId }) => recipientDeviceId)).toEqual(['pc', 'tab']);
  expect(await tab.activity()).toMatchObject([
    { kind: 'searched', by: 'tab', answered: 4, from: null, byName: null },
  ]);
});

test('the unlock goes along when a browser joins, and is asked for exactly what was chosen', async () => {
  const asked: string[] = [];
  // Three zero bytes are "AAAA" in base64, which is what the key and the signature are compared
  // with below.
  const bytes = new Uint8Array(3);
  const webauthn: UnlockKeys = {
    rpId: () => 'app.test',
    available: async () => true,
    create: async () => ({ credId: 'c', spki: bytes }),
    async get(credId, _challenge, rpId) {
      asked.push(`${credId} ${rpId}`);
      return { authenticatorData: bytes, clientDataJSON: bytes, signature: bytes };
    },
  };
  const { tab, dev } = await joined(webauthn);
  expect(dev.uvKey).toEqual({ alg: 'webauthn', credId: 'c', pk: 'AAAA', rpId: 'app.test' });
  const proof = await tab.unlockFor({ askId: 'a', targetId: 't', refs: ['b', 'a'] });
  // The refs were given as b, a and come back sorted, so the order of choosing doesn't change the
  // claim.
  expect(proof).toMatchObject({ claim: { askId: 'a', targetId: 't', ref: 'a,b' }, sig: 'AAAA' });
  expect(asked).toEqual(['c app.test']);
  // A browser that joined without `webauthn` has no unlock key and gives null instead of failing.
  expect(await (await joined()).tab.unlockFor({ askId: 'a', targetId: 't', refs: [] })).toBeNull();
});

test.each([
  [{ kind: 'agent' }, 'computer'],
  [{ kind: 'client', platform: 'darwin' }, 'computer'],
  [{ kind: 'client', platform: 'web' }, 'browser'],
  [{ kind: 'client', platform: 'ios' }, 'phone'],
  [{}, 'phone'],
])('a device that says %j is a %s', (device, kind) => {
  expect(declaredKindOf(device)).toBe(kind);
});
