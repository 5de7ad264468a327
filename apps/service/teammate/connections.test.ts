// A firm asks its client, who belongs to no workspace of the firm's; and nobody hears of those whom they have blocked.
import { createHash, randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { sealConnectionPinWithKey } from '#shared/teammate/sealed/opening/connection-pin.ts';
import { meetConnected } from '../../desktop/main/teammate-agent/chain/connected-people.ts';
import { testAgent } from './test-agent.ts';
import { computer, lineOf, place, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

// Goes the whole way with two real programs: no connection and a refused ask, then invitation,
// acceptance, a shared folder, an offer, the decision, and the file at Ada's computer.
test('a client who has accepted is asked by the firm, and sends from what they have let it see', async () => {
  const [ada, emil] = [await computer('ada', 'Ada Lindqvist'), await computer('emil', 'Emil Haas')];
  const [firm, client] = [ada.core.service!, emil.core.service!];
  for (const line of [firm, client]) await expect.poll(() => line.connected).toBe(true);
  const { id: deviceId } = ada.core.device;
  const invite = { workspaceId: WORKSPACE, label: 'Haas', role: 'Accountant', email: null, deviceId };
  // The firm may have connections from the start. They are ended first, as one with Emil would let
  // the ask below through and the 404 would prove nothing.
  const ends = (await firm.ask('GET /teammate/connections', {})).connections.map(({ id }) => id);
  for (const connection of ends) await firm.ask('DELETE /teammate/connections/:connection', { connection });
  const text = 'the tax return';
  const ask = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'emil', text, deviceId } as const;
  await expect(firm.ask('POST /teammate/asks', {}, { body: ask })).rejects.toMatchObject({ status: 404 });

  const { token } = await firm.ask('POST /teammate/connections', {}, { body: invite });
  const link = 'connect/:token';
  // Looking at the invitation doesn't use it up. It shows the client who invites them, with the
  // device and key of Ada's computer, before they accept.
  expect(await client.ask(`GET /teammate/connections/${link}`, { token })).toMatchObject({
    inviter: { userId: 'ada', deviceId, publicKey: ada.core.device.boxPublicKey },
    firm: { name: 'Harbour Studio' },
    alreadyConnected: false,
  });
  const { connection } = await client.ask(`POST /teammate/connections/${link}`, { token }, { body: {} });
  // Accepting does use it up: the same token, which has just worked, now finds nothing.
  await expect(client.ask(`GET /teammate/connections/${link}`, { token })).rejects.toMatchObject({
    status: 404,
  });

  emil.write('Taxes/Tax return 2024.txt', 'The tax return of 2024.');
  const path = `${emil.home}/Taxes`;
  await emil.core.folders.add(path);
  // The folder is opened to this connection alone by its id. The ask comes only after the one file
  // in it is indexed, since otherwise there might be nothing to offer yet.
  await emil.core.folders.update(path, { connectionIds: [connection.id] });
  await expect.poll(() => emil.core.folders.list().some(({ indexed }) => indexed === 1)).toBe(true);
  const sent = await firm.ask('POST /teammate/asks', {}, { body: ask });
  // Ada's ask went straight to the service, past her own program, so the program is told here
  // which ask it is and who may answer.
  await ada.call('agent:noteAsk', [sent.ask.id, ['emil']]);
  expect(sent.ask).toMatchObject({ via: 'connection', connection: { id: connection.id, role: 'Accountant' } });
  // Emil looks in his own workspace, as he belongs to none of the firm's. OFFERED means that his
  // program has found something by itself; nobody has decided yet.
  const received = async () =>
    (await client.ask('GET /teammate/asks', {}, { query: { box: 'received', workspaceId: 'ws-emil' } }))
      .asks[0];
  await expect.poll(received).toMatchObject({ text, target: { status: 'OFFERED' } });

  const target = sent.ask.targets[0]!.id;
  // The candidates are read through Emil's program, and his decision names one of them by its ref.
  // The same ref must come back in his list of what was sent.
  const { candidates } = (await emil.call('agent:openOffer', [target])) as OfferPlaintext;
  await emil.call('agent:decide', [target, 'send', candidates[0]!.ref]);
  const arrived = () => ada.call('agent:received', []);
  await expect
    .poll(() => emil.call('w3:sent:list', {}))
    .toMatchObject([{ targetId: target, names: ['Tax return 2024.txt'], ref: candidates[0]!.ref }]);
  // The sender's list and the arrival are filled by two programs independently, so each is polled
  // for itself.
  await expect.poll(arrived).toMatchObject([{ name: 'Tax return 2024.txt', from: 'emil' }]);
}, 60_000);

// Emil accepts at his laptop, which seals Ada's key for his other computer. When the service later
// names a different key to that computer, the sealed one has to win and the person has to be
// warned.
test('whoever has accepted in one place keeps the key of the invitation at their computer, whatever the service names there', async () => {
  const [ada, emil] = [await computer('ada', 'Ada Lindqvist'), await computer('emil', 'Emil Haas')];
  // A second device of the same person. It is started here by hand, so the test ends it in
  // `finally`, even when an expectation fails.
  const laptop = await testAgent(place(), 'emil', 'Emil Haas', 'laptop');
  try {
    for (const { core } of [ada, emil, laptop]) await expect.poll(() => core.service!.connected).toBe(true);
    const { id: deviceId, boxPublicKey: publicKey } = ada.core.device;
    const firm = ada.core.service!;
    for (const { id: connection } of (await firm.ask('GET /teammate/connections', {})).connections)
      await firm.ask('DELETE /teammate/connections/:connection', { connection });
    const invite = { workspaceId: WORKSPACE, label: 'Haas', role: 'Accountant', email: null, deviceId };
    const { token } = await firm.ask('POST /teammate/connections', {}, { body: invite });
    const { device: there } = laptop.core;
    // Emil's desk computer confirms the laptop as his own before the laptop's pin reaches it,
    // since the pin is sealed by that device.
    await emil.call('agent:confirmOwnDevice', [there.id]);
    // Ties Ada's user and device to the key seen in the invitation. It is sealed with the laptop's
    // secret key and for the desk computer only, and travels through the service in the body of
    // the acceptance.
    const pin = await sealConnectionPinWithKey({
      pin: { userId: 'ada', deviceId, publicKey },
      sender: { deviceId: there.id, key: rawDeviceKey(there.boxSecretKey) },
      devices: [{ id: emil.core.device.id, publicKey: emil.core.device.boxPublicKey }],
    });
    const link = 'POST /teammate/connections/connect/:token';
    await laptop.core.service!.ask(link, { token }, { body: { pin } });

    const service = emil.core.service!;
    // Taken out before it is replaced below; the replacement would otherwise call itself without
    // end.
    const { ask } = service;
    const other = newBoxKeys().publicKey;
    service.ask = (async (...asked: Parameters<typeof ask>) => {
      const answer = await ask(...asked);
      const { connections = [] } = answer as { connections?: Connection[] };
      // Swaps the key of each device in any answer that lists connections and passes other answers
      // on unchanged. The desk computer thus sees a service that names a wrong key for Ada.
      for (const { person } of connections)
        for (const device of person?.devices ?? []) device.publicKey = other;
      return answer;
    }) as typeof ask;
    // Called directly, so that the changed answers are certainly read before the key is checked.
    await meetConnected(emil.core);
    // Not taking over the wrong key is half of it. The warning shows that the difference was
    // noticed, and not that the list was simply never read.
    expect(emil.core.devices.keyOf('ada', deviceId)).not.toBe(other);
    expect(await emil.call('agent:keyWarnings', [])).toMatchObject([{ userId: 'ada', deviceId }]);
  } finally {
    await laptop.end();
  }
}, 60_000);

// The number of asks that Ada sees goes from 1 to 0 when she blocks Ben and back to 1 when she
// unblocks him. The earlier ask was only hidden, and neither the refused one nor the one to the
// team has been added.
test('what a blocked person asks is refused, and what they have asked before is gone', async () => {
  const [ada, ben] = [await lineOf('ada'), await lineOf('ben')];
  const ask = (scope: 'person' | 'team') =>
    ben.ask(
      'POST /teammate/asks',
      {},
      { body: { workspaceId: WORKSPACE, scope, toUserId: 'ada', text: 'the lease' } },
    );
  const received = async () =>
    (await ada.ask('GET /teammate/asks', {}, { query: { box: 'received' } })).asks.length;
  await ask('person');
  expect(await received()).toBe(1);
  const report = { reason: 'SPAM', words: '' } as const;
  const user = 'ben';
  expect(await ada.ask('PUT /teammate/blocks/:user', { user }, { body: { report } })).toEqual({
    reported: true,
  });
  expect(await received()).toBe(0);
  await expect(ask('person')).rejects.toMatchObject({ status: 403 });
  // An ask to the whole team isn't refused, as others may answer it. It just gets no target for
  // Ada.
  const { targets } = (await ask('team')).ask;
  expect(targets.map(({ ownerId }) => ownerId)).not.toContain('ada');
  await ada.ask('DELETE /teammate/blocks/:user', { user });
  expect(await received()).toBe(1);
  // Must not throw: once unblocked, Ben can ask her directly again.
  await ask('person');
  for (const line of [ada, ben]) line.end();
});

/** A computer that does nothing by itself, and what its person can do there. */
async function quietComputer(userId: string) {
  // Registers a device but runs no program behind it, so asks stay undecided and deliveries
  // unfinished until the test takes the next step. This lets it stop at a chosen state, which a
  // real computer would run past.
  const line = await lineOf(userId);
  // Random bytes in place of a real key. Nothing is ever opened with it in these tests, which look
  // at statuses and refusals only.
  const publicKey = randomBytes(32).toString('base64');
  const about = { name: 'Desk', kind: 'agent', platform: 'linux', publicKey } as const;
  const { device } = await line.ask('POST /teammate/devices', {}, { body: about });
  const deviceId = device.id;
  return {
    ...line,
    async invites() {
      const body = { workspaceId: WORKSPACE, label: 'Haas', role: '', email: null, deviceId };
      return (await line.ask('POST /teammate/connections', {}, { body })).token;
    },
    async asks(toUserId?: string) {
      // Without a person the ask goes to the asker's own devices, with scope self.
      const to = toUserId ? ({ scope: 'person', toUserId } as const) : ({ scope: 'self' } as const);
      const body = { workspaceId: WORKSPACE, text: 'the lease', deviceId, ...to };
      const { ask } = await line.ask('POST /teammate/asks', {}, { body });
      // Asks the service afresh each time, so `status` gives the present state and not the one
      // from when the ask was made.
      const now = async () =>
        (await line.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box: 'sent' } }))
          .ask as TeammateAsk;
      return { target: ask.targets[0]!.id, status: async () => (await now()).targets[0]!.status };
    },
    // Called by whoever owns the target, not by the asker. The answer has to come from a device of
    // theirs.
    decide: (target: string) =>
      line.ask('POST /teammate/targets/:target/decide', { target }, { body: { deviceId, decision: 'send' } }),
    // An hour ahead, so that the time can't come while the test runs.
    putOff(target: string) {
      const at = new Date(Date.now() + 3600_000).toISOString();
      return line.ask('POST /teammate/targets/:target/schedule', { target }, { body: { deviceId, at } });
    },
    // A gift has no ask before it: the giver starts it, and the returned target is the one they
    // then deliver to.
    async gives(to: string) {
      const body = {
        workspaceId: WORKSPACE,
        to: { userId: to },
        deviceId,
        clientRequestId: 'gift-of-one-file',
      };
      return (await line.ask('POST /teammate/gifts', {}, { body })).asks[0]!.target.id;
    },
    // Opens a delivery of one part of 1000 bytes and returns a function that asks for its parts.
    // Calling that later tells whether the delivery still lives or has been ended meanwhile.
    // Unsealed, it stands for a file on its way; sealed, for one that waits to be fetched.
    async begin(target: string, isSealed = false) {
      const body = { deviceId, sizeBytes: 1000, parts: 1, keys: {} };
      const { deliveryId } = await line.ask('POST /teammate/targets/:target/deliveries', { target }, { body });
      if (isSealed) {
        // Has the size that was announced above, and its hash goes along in the header, so the
        // part is complete when the delivery is sealed.
        const part = Buffer.alloc(1000);
        const headers = { 'X-Part-SHA256': createHash('sha256').update(part).digest('hex') };
        await line.fetch(`/teammate/deliveries/${deliveryId}/parts/0?deviceId=${deviceId}`, {
          method: 'PUT',
          headers,
          body: part,
        });
        await line.ask(
          'POST /teammate/deliveries/:delivery/seal',
          { delivery: deliveryId },
          { body: { deviceId } },
        );
      }
      return () =>
        line.ask('GET /teammate/deliveries/:delivery/parts', { delivery: deliveryId }, { query: { deviceId } });
    },
  };
}

test('what was to go later to somebody, or is on its way, doesn’t reach them once they are blocked', async () => {
  const [ada, ben] = [await quietComputer('ada'), await quietComputer('ben')];
  // Three asks that will stand at different points when Ada blocks Ben: put off, being delivered,
  // and one the other way round. The fourth, below, is never decided.
  const [later, travelling, ofBen] = [await ben.asks('ada'), await ben.asks('ada'), await ada.asks('ben')];
  const undecided = await ben.asks('ada');
  for (const { target } of [later, travelling]) await ada.decide(target);
  await ben.decide(ofBen.target);
  // Only a target that was already decided is put off here, so it is approved but has no delivery
  // yet.
  await ada.putOff(later.target);
  const delivery = await ada.begin(travelling.target);

  // The empty body blocks without a report.
  await ada.ask('PUT /teammate/blocks/:user', { user: 'ben' }, { body: {} });
  // The three refusals differ by state: the delivery that had begun is gone (410), while the
  // postponed target and the undecided one no longer accept their next step (409).
  await expect(delivery()).rejects.toMatchObject({ status: 410 });
  await expect(ada.begin(later.target)).rejects.toMatchObject({ status: 409 });
  await expect(ada.decide(undecided.target)).rejects.toMatchObject({ status: 409 });
  const { asks } = await ada.ask('GET /teammate/asks', {}, { query: { box: 'received' } });
  // Ben has made three asks, but two are listed: the approved ones, now declined. The undecided
  // one is hidden and not ended.
  expect(asks).toMatchObject([{ target: { status: 'DECLINED' } }, { target: { status: 'DECLINED' } }]);
  // Blocking ends what Ada would send to Ben, not what he has agreed to send her. This ask comes
  // from Ada, so it is passed over.
  expect(await ofBen.status()).toBe('waiting');
  for (const line of [ada, ben]) line.end();
});

// Three ways of losing the right to a file, one after the other: Ben is removed, Dana loses her
// role, and Emil ends the connection. After each, asks that don't depend on the lost right must
// still be waiting.
test('who was removed from a team, runs the firm no more, or was left by their client, gets nothing more of what they asked for there', async () => {
  const [ada, ben, emil] = [
    await quietComputer('ada'),
    await quietComputer('ben'),
    await quietComputer('emil'),
  ];
  // One ask that nobody decides, one that gets under way, and one to Ben himself, which doesn't
  // depend on the team.
  const [waiting, travelling, own] = [await ben.asks('ada'), await ben.asks('ada'), await ben.asks()];
  const [ofClient, ofColleague] = [await ada.asks('emil'), await ada.asks('chiara')];
  const ofLeaver = await ada.asks('ben');
  await ada.decide(travelling.target);
  const delivery = await ada.begin(travelling.target);
  // Proves that the delivery can be reached while Ben is still a member, so that the 410 after his
  // removal is due to the removal.
  expect(await delivery()).toMatchObject({ sealed: false });
  // What was sent to him and never fetched, and what he wanted to give.
  const sealed = await ben.asks('ada');
  await ada.decide(sealed.target);
  const waits = await ada.begin(sealed.target, true);
  expect(await waits()).toMatchObject({ sealed: true });
  const gift = await ben.gives('ada');

  await ada.fetch(`/workspaces/${WORKSPACE}/members/ben`, { method: 'DELETE' });
  await expect(ada.decide(waiting.target)).rejects.toMatchObject({ status: 409 });
  await expect(delivery()).rejects.toMatchObject({ status: 410 });
  // The order matters: the statuses are compared by position, and the last check takes those from
  // index 3 on, which are Ada's two asks.
  const seen = [waiting, travelling, own, ofClient, ofColleague];
  const statuses = () => Promise.all(seen.map(({ status }) => status()));
  // Ben's asks to Ada have expired, whether decided or not. His ask to himself and Ada's to the
  // client and a colleague go on.
  expect(await statuses()).toEqual(['expired', 'expired', 'waiting', 'waiting', 'waiting']);
  // Any refusal by the service will do here, so only the presence of a status is checked and not
  // which one it is.
  await expect(waits()).rejects.toMatchObject({ status: expect.any(Number) });
  await expect(ben.begin(gift)).rejects.toMatchObject({ status: expect.any(Number) });
  // Nor does anybody wait for them.
  expect(await ofLeaver.status()).toBe('expired');

  // Only who runs the firm speaks for it.
  const dana = await quietComputer('dana');
  // Both asks to the client are accepted, so Dana runs the firm at this point. One stays undecided
  // and the other gets a delivery, to cover both states when her role changes.
  const [ofAdmin, sent] = [await dana.asks('emil'), await dana.asks('emil')];
  const token = await dana.invites();
  await emil.decide(sent.target);
  const onItsWay = await emil.begin(sent.target);
  // She remains a member but is neither OWNER nor ADMIN any more, which is what speaking for the
  // firm depends on.
  await ada.fetch(`/workspaces/${WORKSPACE}/members/dana`, {
    method: 'PATCH',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ role: 'EDITOR' }),
  });
  await expect(emil.decide(ofAdmin.target)).rejects.toMatchObject({ status: 409 });
  await expect(onItsWay()).rejects.toMatchObject({ status: 410 });
  const connecting = emil.ask('GET /teammate/connections/connect/:token', { token });
  // Her open invitation falls with her role, though its token was never used.
  await expect(connecting).rejects.toMatchObject({ code: 'InviteExpired' });
  // Ada's ask to the same client stands, since the connection itself still exists and she still
  // runs the firm.
  expect(await ofClient.status()).toBe('waiting');

  // Now the client leaves. This ends the connection for the whole firm, so Ada's ask expires as
  // well, while the one to her colleague keeps waiting.
  await emil.ask('DELETE /teammate/connections/:connection', { connection: 'conn-haas' });
  await expect(emil.decide(ofClient.target)).rejects.toMatchObject({ status: 409 });
  expect((await statuses()).slice(3)).toEqual(['expired', 'waiting']);
  for (const line of [ada, ben, emil, dana]) line.end();
});
