// Asks and files go from one person's computer to another's, over a service that can't read them.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { sha256Hex } from '#shared/crypto/digests.ts';
import { sealForDevicesFrom, sealFrom } from '#shared/crypto/envelope.ts';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { PARTS } from '../../desktop/main/teammate-agent/areas.ts';
import { asked, computer, lineOf, place, playOnService, restartService, WORKSPACE } from './test-road.ts';

/** These tests answer by themselves. */
PARTS.answering = async () => () => ({
  offer: async () => {},
  again: () => {},
  press: async () => {},
  unanswered: async () => null,
  sendFound: async () => {},
});

playOnService();

test('a computer becomes one of its person’s devices, and stays the same one when it starts again', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  // Asks the service anew at each call, so that the poll below can see the device change from
  // absent or offline to online.
  const listed = () => ada.core.service!.ask('GET /teammate/devices', {});
  await expect
    .poll(async () => (await listed()).devices)
    .toMatchObject([{ id: ada.core.device.id, online: true }]);
  // The spaces around the name are dropped: ' Studio ' is listed as 'Studio'. The array match also
  // checks the length, so renaming may not leave a second device behind.
  await ada.call('agent:setSettings', [{ deviceName: ' Studio ' }]);
  expect((await listed()).devices).toMatchObject([{ name: 'Studio' }]);
  await ada.end();

  // The first run has ended, so the same id and name can only come from what was kept between the
  // two starts.
  const again = await computer('ada', 'Ada Lindqvist');
  expect(again.core.device).toMatchObject({ id: ada.core.device.id, name: 'Studio' });
  await expect.poll(() => again.core.service!.connected).toBe(true);
  await again.call('agent:signOutDevice', []);
  await expect(again.call('agent:status', [])).rejects.toThrow(/SIGNED_OUT \(401\)$/);

  // Signing out ends the identity for good: the next start registers a device with another id
  // instead of taking up the old one.
  const anew = await computer('ada', 'Ada Lindqvist');
  expect(anew.core.device.id).not.toBe(ada.core.device.id);
  await expect(anew.call('w3:nothing:here', {})).rejects.toThrow(/UNKNOWN_VERB \(404\)$/);
});

test('a computer that is removed elsewhere while it runs forgets its keys', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  await expect.poll(() => ada.core.service!.connected).toBe(true);
  const { id: deviceId } = ada.core.device;
  // The removal goes straight to the service, past the computer's own `agent:signOutDevice`. The
  // running program therefore has to find out from the service that its device is gone.
  await ada.core.service!.ask('DELETE /teammate/devices/:device', { device: deviceId });
  const body = { workspaceId: WORKSPACE, scope: 'team', text: 'the lease', deviceId } as const;
  // It may have heard of it already, and ends its questions then.
  await expect(ada.core.service!.ask('POST /teammate/asks', {}, { body })).rejects.toThrow(
    /DeviceUnknown|aborted/,
  );
  // The refusal and the end of the program needn't come in the same moment, so the signal is
  // polled.
  await expect.poll(() => ada.core.ended.aborted).toBe(true);
  expect((await computer('ada', 'Ada Lindqvist')).core.device.id).not.toBe(deviceId);
});

test('whoever holds a device that was signed out elsewhere has to sign in again, and nobody else', async () => {
  // Two separate sign-ins of one person and one of somebody else. `lost` is the line to be shut
  // out; `desk` does the removing.
  const [lost, desk, other] = await Promise.all(['ada', 'ada', 'ben'].map(lineOf));
  const { publicKey } = newBoxKeys();
  // Registers a browser for the given line and answers its id. All of them use the same public
  // key, so what tells them apart here is the id alone.
  const add = async (line = lost!) => {
    const body = { name: 'Chrome', kind: 'client', platform: 'web', publicKey } as const;
    return (await line.ask('POST /teammate/devices', {}, { body })).device.id;
  };
  const signOut = (device: string, line = desk!) => line.ask('DELETE /teammate/devices/:device', { device });
  // Only a 401 counts as signed out. Any other refusal still means that the service knows who is
  // asking.
  const isIn = (line = lost!) =>
    line.ask('GET /teammate/account', {}).then(
      () => true,
      ({ status }) => status !== 401,
    );
  // Its browser had lost the keys of the first.
  const [former, present, own] = [await add(), await add(), await add(desk)];
  // `lost` has registered `present` since then, so removing its former device must not end its
  // sign-in.
  await signOut(former);
  expect(await isIn()).toBe(true);
  // Here the line removes the device that it registered itself. That isn't a removal from
  // elsewhere, and `desk` stays signed in.
  await signOut(own);
  expect(await isIn(desk)).toBe(true);
  // Another person's device is answered with 404, just as if there were none with that id.
  await expect(signOut(present, other)).rejects.toMatchObject({ status: 404 });
  // Now the device that `lost` holds at present goes, by way of `desk`. Only `lost` is shut out;
  // the person's other line and the other person go on.
  await signOut(present);
  expect([await isIn(), await isIn(desk), await isIn(other)]).toEqual([false, true, true]);

  const { core, credential } = await computer('ada', 'Ada Lindqvist');
  await expect.poll(() => core.service!.connected).toBe(true);
  await signOut(core.device.id);
  // It hears of it without asking anything.
  await expect.poll(() => core.ended.aborted).toBe(true);
  // Uses the computer's credential in a plain request. This shows that the service itself refuses
  // it, and not merely that the program has stopped.
  const headers = { Authorization: `Bearer ${credential}` };
  expect((await fetch(`${place().origin}/api/v1/teammate/account`, { headers })).status).toBe(401);
  expect(await isIn(desk)).toBe(true);
});

test('an ask is offered, decided once, and taken back when the file is gone', async () => {
  const { ada, ben, ask, body, targetId, heard, asAda, asBen } = await asked();
  // A request id makes sending again harmless: the second call with 'r1' answers the ask that
  // exists, with the same id, and creates none.
  const again = await ada.core.service!.ask(
    'POST /teammate/asks',
    {},
    { body: { ...body, clientRequestId: 'r1' } },
  );
  expect(again.ask.id).toBe(ask.id);
  // Each side reads the state in words of its own: what is PENDING for the asked person is
  // 'waiting' for whoever asked.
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
  // The phone was registered with the computer's public key, so one pair of keys serves both. The
  // sealed record still has an entry for each device id, and that is what the service picks by.
  const to = [computerId, phoneId].map((id) => ({ id, publicKey: boxPublicKey }));
  const sealed = sealForDevicesFrom(boxSecretKey, to, { v: 1, candidates: [] });
  const service = ben.core.service!;
  // The phone decides and the computer sends. `more` is spread last, so it could also replace the
  // device or the decision.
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
  // The offer moves the target from PENDING to OFFERED, and the phone gets the entry that was
  // sealed under its own id.
  expect(await asBen(phoneId)).toMatchObject({
    target: {
      status: 'OFFERED',
      offers: [{ agentDeviceId: computerId, offer: { [phoneId]: sealed[phoneId] } }],
    },
  });

  const choice = sealFrom(boxSecretKey, boxPublicKey, new Uint8Array(8));
  await decide({ agentDeviceId: computerId, choice });
  // The same decision a second time meets a target that is already APPROVED, and is refused with
  // 409 instead of starting a second sending.
  await expect(decide({ agentDeviceId: computerId, choice })).rejects.toMatchObject({ status: 409 });
  expect(await asBen()).toMatchObject({
    target: { status: 'APPROVED', choice: { from: phoneId, sealed: choice } },
  });
  // The choice is sealed for the computer that is to send, so the phone that made it doesn't get
  // it back.
  expect(await asBen(phoneId)).not.toHaveProperty('target.choice');

  // A failed sending takes the target from APPROVED back to OFFERED and keeps the reason, so the
  // person could choose again.
  await service.ask(
    'POST /teammate/targets/:target/failed',
    { target: targetId },
    {
      body: { deviceId: computerId, reason: 'gone' },
    },
  );
  expect(await asBen()).toMatchObject({ target: { status: 'OFFERED', sendFailed: { reason: 'gone' } } });
  // The asker withdraws while the target is open again. From then on a decision is refused,
  // although the offer itself hasn't changed.
  await ada.core.service!.ask('POST /teammate/asks/:ask/cancel', { ask: ask.id });
  await expect(decide({ agentDeviceId: computerId, choice })).rejects.toMatchObject({ code: 'AlreadyDecided' });
  // Events come over a connection of their own, later than the answers to the requests, so the
  // last one is waited for. The check after it asks neither for an order nor that nothing else was
  // heard.
  await expect.poll(() => heard).toContain('ada update cancelled');
  expect(heard).toEqual(
    expect.arrayContaining(['ben ask', 'ben update OFFERED', 'ben choice', 'ben update CANCELLED']),
  );
});

test('words to look again reach the person’s own computers, and stay out of the list of all asks', async () => {
  const { ben, targetId, asBen } = await asked();
  const { id, boxSecretKey, boxPublicKey } = ben.core.device;
  // Measures the list as it lies on the disk, since each change to any ask writes the whole file
  // again.
  const list = () => readFileSync(join(place().folder, 'service/teammate/asks.json'), 'utf8').length;
  // Seals for 91 devices, the real computer and 90 invented ones, because the sealed record grows
  // with each: 2048 bytes for each of 91 come to more than 186,000 bytes.
  const lookAgain = (size: number) => {
    const to = [id, ...Array.from({ length: 90 }, (_, at) => `another-computer-${at}`)];
    const devices = to.map((one) => ({ id: one, publicKey: boxPublicKey }));
    const look = sealForDevicesFrom(boxSecretKey, devices, new Uint8Array(size));
    const body = { deviceId: id, look };
    return ben.core.service!.ask('POST /teammate/targets/:target/look-again', { target: targetId }, { body });
  };
  const before = list();
  await lookAgain(2048);
  expect(await asBen()).toMatchObject({ target: { look: { from: id, sealed: { v: 1 } } } });
  // Words of this size aren't kept. The request itself doesn't fail, but afterwards no `look` is
  // there, not even the earlier one.
  await lookAgain(40_000);
  expect(await asBen()).not.toHaveProperty('target.look');
  // The list may grow by the sender and the like, but not by the sealed record, which alone would
  // exceed this limit many times over.
  expect(list() - before).toBeLessThan(1000);
});

test('what a lost computer was to send is decided anew once it is signed out', async () => {
  const { ada, ben, targetId, asAda, asBen } = await asked();
  const service = ben.core.service!;
  const { id: deskId, boxSecretKey, boxPublicKey } = ben.core.device;
  const old = { name: 'Old laptop', kind: 'agent', platform: 'mac', publicKey: boxPublicKey } as const;
  const { id: oldId } = (await service.ask('POST /teammate/devices', {}, { body: old })).device;
  // Nothing is sealed for anybody in this offer. The test follows only which computer has offered,
  // been chosen and gone.
  const offer = { deviceId: oldId, sealed: {}, rev: 1, searchedAt: new Date().toISOString() };
  await service.ask('POST /teammate/targets/:target/offer', { target: targetId }, { body: offer });
  const choice = sealFrom(boxSecretKey, boxPublicKey, new Uint8Array(8));
  const decide = (more: object) =>
    service.ask(
      'POST /teammate/targets/:target/decide',
      { target: targetId },
      { body: { deviceId: deskId, ...more } as never },
    );
  await decide({ decision: 'send', agentDeviceId: oldId, choice });
  // The second thing that the laptop owes: a file that nobody asked for, promised to the other
  // person.
  const gift = { workspaceId: WORKSPACE, to: { userId: 'ada' }, deviceId: oldId };
  await service.ask(
    'POST /teammate/gifts',
    {},
    { body: { ...gift, clientRequestId: crypto.randomUUID() } as never },
  );
  expect(await asBen()).toMatchObject({ target: { status: 'APPROVED' } });

  // One removal has to undo both promises, for no other computer could carry them out in the
  // laptop's name.
  await service.ask('DELETE /teammate/devices/:device', { device: oldId });
  const { target } = await asBen();
  // The target is open again with no computer chosen, and the reason tells the person why their
  // approval came to nothing.
  expect(target).toMatchObject({
    status: 'OFFERED',
    chosenAgentDeviceId: null,
    sendFailed: { reason: 'unreachable' },
  });
  expect(target.offers.map(({ agentDeviceId }) => agentDeviceId)).not.toContain(oldId);
  // A gift is kept as an ask from the person who receives it, with the giver as its target. That
  // is why ben's gift is found in ada's 'sent' box.
  const query = { box: 'sent', with: 'gift' } as never;
  const { asks } = await ada.core.service!.ask('GET /teammate/asks', {}, { query });
  expect(asks[0]).toMatchObject({ origin: 'gift', targets: [{ status: 'cancelled' }] });
  // A new decision is accepted, which proves that the earlier approval no longer binds.
  await decide({ decision: 'decline' });
  expect(await asAda()).toMatchObject({ targets: [{ status: 'declined' }] });
});

test('whoever isn’t asked learns nothing of an ask', async () => {
  const { ask, targetId } = await asked();
  const { core } = await computer('chiara', 'Chiara Rossi');
  const service = core.service!;
  for (const box of ['sent', 'received'] as const) {
    // The same 404 comes for either box, and the lists below stay empty, so the answer doesn't
    // reveal that the ask exists.
    await expect(
      service.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box } }),
    ).rejects.toMatchObject({ status: 404 });
    expect((await service.ask('GET /teammate/asks', {}, { query: { box } })).asks).toEqual([]);
  }
  // The device is really hers, so the refusal can only come from the target not being hers.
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
  // Two full parts of 262,144 bytes and a last one of 75,712 make 600,000; `subarray` stops at the
  // end of the buffer.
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
  // Nothing may be announced before the person has decided. The same call succeeds further down,
  // after 'send'.
  await expect(announce()).rejects.toMatchObject({ code: 'NotDecided' });
  await from.ask(
    'POST /teammate/targets/:target/decide',
    { target: targetId },
    { body: { ...theirs, decision: 'send' } },
  );
  let told = 0;
  // Listens before the file is announced, so that the update about the announcement is counted
  // too.
  to.on((event) => {
    if (event.type === 'update' && event.data.status === 'arriving') told++;
  });
  const { deliveryId: delivery } = await announce();
  // While parts are still coming the asker finds the id under `transfer`, and `delivery` stays
  // null until the file is sealed.
  expect(await asAda()).toMatchObject({
    targets: [{ status: 'arriving', delivery: null, transfer: { deliveryId: delivery } }],
  });

  // The digest is taken from the bytes that are really sent. A shortened part thus has a matching
  // digest and can be refused for its length alone.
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
  // Asks for part 1 before it exists and leaves the request open. Awaiting it here would hang, as
  // the part is only sent further down.
  const early = get(1);
  expect((await put(0)).status).toBe(200);
  // Whoever waits for it sees how far it is.
  await vi.waitFor(() => expect(told).toBe(2));
  const hold = (action: 'pause' | 'resume') =>
    from.ask('POST /teammate/deliveries/:delivery/hold', { delivery }, { body: { ...theirs, action } });
  await hold('pause');
  expect(await (await put(1)).json()).toMatchObject({ error: 'Paused' });
  await hold('resume');
  // One byte short, 262,143 instead of 262,144: the part is refused and doesn't count as present
  // for the seal below.
  expect((await put(1, parts[1]!.subarray(1))).status).toBe(400);
  const seal = () => from.ask('POST /teammate/deliveries/:delivery/seal', { delivery }, { body: theirs });
  await expect(seal()).rejects.toMatchObject({ code: 'PartsMissing' });
  // Part 1 goes twice, since a sender that missed the answer will repeat it; the repetition must
  // succeed as well.
  for (const part of [1, 1, 2]) expect((await put(part)).status).toBe(200);
  // Taken before the restart, which could cut off a request that is still open.
  const second = await early;
  await restartService();
  // The service has started anew, so it can only know from the disk that all three parts have
  // come.
  await seal();
  expect(Buffer.concat([await get(0), second, await get(2)]).equals(stream)).toBe(true);
  expect(await asAda()).toMatchObject({
    status: 'DONE',
    targets: [{ status: 'sent', delivery: { id: delivery, keys } }],
  });
});

test('whoever asked is told how many files come as one answer', async () => {
  const { ben, targetId, asAda } = await asked();
  const from = ben.core.service!;
  const how = { target: targetId };
  const theirs = { deviceId: ben.core.device.id };
  await from.ask('POST /teammate/targets/:target/decide', how, { body: { ...theirs, decision: 'send' } });
  // Only one delivery is announced although three are promised, so the number must come from the
  // sender and not from counting.
  const answerSet = { batchId: crypto.randomUUID(), files: 3 };
  const body = { ...theirs, sizeBytes: 1000, parts: 1, keys: {}, answerSet };
  await from.ask('POST /teammate/targets/:target/deliveries', how, { body });
  expect(await asAda()).toMatchObject({ targets: [{ status: 'arriving', answerSet }] });
});

test('nobody asks so often that everybody else waits for their asks to be kept', async () => {
  const ada = await lineOf('ada');
  const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text: 'the lease' } as const;
  // Sent all at once and without a request id, so that each counts as an ask of its own.
  const all = Array.from({ length: 210 }, () => ada.ask('POST /teammate/asks', {}, { body }));
  const refused = (await Promise.allSettled(all)).flatMap((one) =>
    one.status === 'rejected' ? one.reason.code : [],
  );
  // Equal sets demand two things: at least one ask was refused, and none for another reason.
  expect(new Set(refused)).toEqual(new Set(['RateLimited']));
  const ben = await lineOf('ben');
  // The limit is counted for each person: ada has used hers up, and ben's first ask still goes
  // through.
  const { ask } = await ben.ask('POST /teammate/asks', {}, { body: { ...body, toUserId: 'ada' } });
  expect(ask.status).toBe('OPEN');
});
