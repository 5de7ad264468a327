// An ask in plain words finds the file at the asked person's computer, and the file comes once they have said yes.
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openAskableList } from '#shared/asks/askable/askable-list.ts';
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import { open, sealFrom } from '#shared/crypto/envelope.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { choicePlaintext } from '#shared/teammate/sealed/choice.ts';
import { type TestAgent, testAgent } from './test-agent.ts';
import { computer, place, playOnService, WORKSPACE } from './test-road.ts';

// Plays an ask from its words to the file that arrives, with real agents for both sides and the
// service between them. The asked computer makes an offer, a decision names one of its candidates
// by ref, and that computer then checks once more before it sends. Most tests change something
// between the offer and the sending, such as a folder, a file, a device or the name of the person
// who asked. A sending that is held back shows up as sendFailed on a target that is OFFERED again,
// and not as an error of the press.
playOnService();

/**
 * The two leases differ by year, so an ask can mean one of them. The bank details count as
 * sensitive, and the holiday list fits none of the asks for a lease.
 */
const PAPERS = {
  'Lease Harbour Street 2024.txt': 'Lease agreement\nfor Harbour Street 7, signed on 3 May 2024',
  'Lease 2019.txt': 'Lease agreement, signed in 2019',
  'Bank details.txt': 'Our IBAN is DE89 3704 0044 0532 0130 00',
  'Holiday.txt': 'What to pack',
};

/** Ben shares his papers, and Ada can ask him. */
async function road() {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  for (const [name, text] of Object.entries(PAPERS)) ben.write(`Papers/${name}`, text);
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const papers = join(ben.home, 'Papers');
  await ben.core.folders.add(papers);
  // The total is the number of entries in PAPERS and has to change with it, or this poll runs out
  // of time.
  await expect.poll(() => ben.core.folders.list()[0]).toMatchObject({ indexing: false, total: 4 });
  return { ada, ben, papers };
}

async function ask(from: TestAgent, text: string, to = 'ben') {
  const service = from.core.service!;
  const { ask } = await service.ask(
    'POST /teammate/asks',
    {},
    {
      body: { workspaceId: WORKSPACE, scope: 'person', toUserId: to, text, deviceId: from.core.device.id },
    },
  );
  // The ask went straight to the service, so the agent of the person who asked is told separately
  // of its id and of whom it went to.
  await from.call('agent:noteAsk', [ask.id, [to]]);
  const target = ask.targets[0]!.id;
  const sent = async () =>
    (await service.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box: 'sent' } }))
      .ask as TeammateAsk;
  return { id: ask.id, target, sent };
}

async function offered(to: TestAgent, target: string): Promise<OfferPlaintext> {
  const offer = async () => (await to.call('agent:openOffer', [target])) as OfferPlaintext | null;
  // Waits for an offer, not for candidates: one with an empty list counts too, which the test of a
  // refused person relies on. The poll gives no value back, so the offer is read again.
  await expect.poll(offer).not.toBeNull();
  return (await offer())!;
}

const received = async (to: TestAgent) => (await to.call('agent:received', [])) as { name: string }[];

test('the asked file is offered first, waits for a press, and then arrives', async () => {
  const { ada, ben, papers } = await road();
  const { target, sent } = await ask(ada, 'Can you send me the signed lease from 2024?');
  const { candidates } = await offered(ben, target);
  expect(candidates[0]).toMatchObject({ name: 'Lease Harbour Street 2024.txt', folder: 'Papers' });
  // The ask says 2024 and this file 2019. It is still offered, but second, and its check tells the
  // year that was found.
  expect(candidates[1]).toMatchObject({ name: 'Lease 2019.txt', checks: [{ found: { year: 2019 } }] });
  expect(candidates.map(({ name }) => name)).not.toContain('Holiday.txt');
  expect((await sent()).targets[0]!.status).toBe('waiting');

  await ben.call('agent:decide', [target, 'send', candidates[0]!.ref]);
  await expect.poll(() => received(ada)).toHaveLength(1);
  expect(readFileSync(join(ada.home, 'Downloads/Lease Harbour Street 2024.txt'), 'utf8')).toBe(
    readFileSync(join(papers, 'Lease Harbour Street 2024.txt'), 'utf8'),
  );
  // The first decision stands. A press on another candidate of the same target is refused, even
  // though its ref came from the same offer.
  await expect(ben.call('agent:decide', [target, 'send', candidates[1]!.ref])).rejects.toThrow(
    /AlreadyDecided \(409\)$/,
  );
  const again = await ask(ada, 'the signed lease from 2024');
  // The offer for a repeated ask remembers what has gone to this person: the lease is marked as
  // sent once and unchanged since, the other file not at all.
  const [lease, other] = (await offered(ben, again.target)).candidates;
  expect(lease).toMatchObject({ sent: { to: 'ada', same: true, times: 1 } });
  expect(other).not.toHaveProperty('sent');
}, 60_000);

test('a press whose answer gets lost can be made again', async () => {
  const { ada, ben } = await road();
  const { target, sent } = await ask(ada, 'the 2019 lease');
  const { candidates } = await offered(ben, target);
  const press = () => ben.call('agent:decide', [target, 'send', candidates[0]!.ref]);
  const service = ben.core.service!;
  const { ask: reallyAsk } = service;
  // The request does reach the service, and just the answer to a decision is thrown away. The
  // service thus holds a decision that the computer believes has failed, which is harder to mend
  // than a request that never arrived.
  const loses = async (...asked: Parameters<typeof reallyAsk>) => {
    const answer = await reallyAsk(...asked);
    if (asked[0].endsWith('/decide')) throw new TypeError('fetch failed');
    return answer;
  };
  Object.assign(service, { ask: loses });
  await expect(press()).rejects.toThrow('TypeError');
  Object.assign(service, { ask: reallyAsk });
  // The second press has to wait for this. As long as the service holds the first decision,
  // another one would be refused as AlreadyDecided.
  await expect.poll(async () => (await sent()).targets[0]!.status).toBe('waiting');
  await press();
  await expect.poll(() => received(ada)).toMatchObject([{ name: 'Lease 2019.txt' }]);
}, 60_000);

test('what a rule lets go comes by itself; what is private waits', async () => {
  const { ada, ben, papers } = await road();
  // Every file of this folder waits; this one needs its owner's eye besides.
  expect(await offered(ben, (await ask(ada, 'bank details')).target)).toMatchObject({ held: 'look' });
  // From now on files of this folder go to the team without a press, so nothing is decided in the
  // next lines and the lease still arrives.
  await ben.core.folders.update(papers, { autoTeams: [WORKSPACE] });
  const lease = await ask(ada, 'lease Harbour Street 2024');
  await expect.poll(() => received(ada)).toMatchObject([{ name: 'Lease Harbour Street 2024.txt' }]);
  expect((await lease.sent()).status).toBe('DONE');

  // The same folder and the same rule, but sensitive content outranks it: the offer is held until
  // its owner has looked.
  const bank = await ask(ada, 'bank details');
  expect(await offered(ben, bank.target)).toMatchObject({
    held: 'sensitive',
    candidates: [{ name: 'Bank details.txt', sensitive: expect.arrayContaining(['iban']) }],
  });
  // A folder with a rule of its own can't be found: its files may lie anywhere here.
  const inner = join(papers, 'Private');
  ben.write('Papers/Private/x.txt', 'x');
  await ben.core.folders.add(inner);
  rmSync(inner, { recursive: true });
  await expect.poll(() => ben.core.folders.list()[1]!.error).toBe('ENOENT');
  // The same words brought the lease by themselves a moment ago. Now they wait, because a file
  // from the lost folder, with its own rule, could have been moved to any place in Papers.
  const again = await ask(ada, 'lease Harbour Street 2024');
  await offered(ben, again.target);
  expect((await bank.sent()).targets[0]!.status).toBe('waiting');
  expect((await again.sent()).targets[0]!.status).toBe('waiting');
}, 60_000);

test('who may not ask is offered nothing, and a changed file isn’t sent', async () => {
  const { ada, ben, papers } = await road();
  await ben.core.folders.update(papers, { audience: { people: ['chiara'] } });
  const refused = await ask(ada, 'the 2019 lease');
  // The computer does answer, with an empty list. The person who asked isn't in the audience,
  // which now names one other person.
  expect(await offered(ben, refused.target)).toMatchObject({ candidates: [], decision: 'none' });

  await ben.core.folders.update(papers, { audience: 'team' });
  const { target } = await ask(ada, 'the 2019 lease');
  const { candidates } = await offered(ben, target);
  // The offer was made for the old content. The press itself goes through, and the computer
  // notices the change when it is about to send, so the reason changed is found on the target and
  // no Downloads folder appears.
  writeFileSync(join(papers, 'Lease 2019.txt'), 'Something else entirely');
  await ben.call('agent:decide', [target, 'send', candidates[0]!.ref]);
  const { asks } = await ben.core.service!.ask('GET /teammate/asks', {}, { query: { box: 'received' } });
  expect((asks as ReceivedAsk[]).find((one) => one.target.id === target)).toMatchObject({
    target: { status: 'OFFERED', sendFailed: { reason: 'changed' } },
  });
  expect(existsSync(join(ada.home, 'Downloads'))).toBe(false);
}, 60_000);

test('a choice counts only from a device that the person has confirmed, and once', async () => {
  const { ada, ben } = await road();
  const { target, id } = await ask(ada, 'the 2019 lease');
  const { candidates } = await offered(ben, target);
  const service = ben.core.service!;
  const here = ben.core.device;
  // The phone needs no more than a pair of keys, so it borrows those of the other test computer.
  // It is registered through the asked person's own line and so counts as their device.
  const phone = ada.core.device;
  const { device } = await service.ask(
    'POST /teammate/devices',
    {},
    { body: { name: 'Phone', kind: 'client', platform: 'ios', publicKey: phone.boxPublicKey } },
  );
  const decide = async () => {
    const plain = choicePlaintext({
      v: 1,
      ref: candidates[0]!.ref,
      askId: id,
      targetId: target,
      from: device.id,
    });
    // Sealed with the phone's secret key for this computer's public key. The text inside names the
    // ask, the target and the device, which ties the choice to this one question.
    const choice = sealFrom(phone.boxSecretKey, here.boxPublicKey, plain);
    const body = { deviceId: device.id, decision: 'send', agentDeviceId: here.id, choice } as const;
    await service.ask('POST /teammate/targets/:target/decide', { target }, { body });
  };
  // The service takes the decision from any device of the account. It is the computer holding the
  // file that turns it down, since nobody has confirmed the phone there, and the target goes back
  // to OFFERED.
  await decide();
  const asPhone = async () => {
    const query = { box: 'received', deviceId: device.id } as const;
    return ((await service.ask('GET /teammate/asks/:ask', { ask: id }, { query })).ask as ReceivedAsk).target;
  };
  await expect.poll(asPhone).toMatchObject({ status: 'OFFERED', sendFailed: { reason: 'blocked' } });
  expect(await received(ada)).toEqual([]);
  const offer = async () => (await asPhone()).offers[0]!.offer[device.id];
  expect(await offer()).toBeUndefined();

  // Confirming does two things: the offer is now sealed for the phone as well, and the same choice
  // as before is accepted.
  await ben.call('agent:confirmOwnDevice', [device.id]);
  await expect.poll(offer).toBeDefined();
  expect(open(await offer(), phone.boxSecretKey)).not.toBeNull();
  await decide();
  await expect.poll(() => received(ada)).toMatchObject([{ name: 'Lease 2019.txt' }]);
}, 60_000);

/** Another computer of Ben’s, which may decide for this one. */
async function laptopOf(ben: TestAgent): Promise<TestAgent> {
  const laptop = await testAgent(place(), 'ben', 'Ben Okafor', 'laptop');
  await expect.poll(() => laptop.core.service!.connected).toBe(true);
  // Confirmed on both sides, because each computer keeps its own word on which other devices it
  // goes by.
  await ben.call('agent:confirmOwnDevice', [laptop.core.device.id]);
  await laptop.call('agent:confirmOwnDevice', [ben.core.device.id]);
  return laptop;
}

test('whoever sits at one of their computers sees what the others have found, and can send it', async () => {
  const { ada, ben } = await road();
  const laptop = await laptopOf(ben);
  try {
    laptop.write('Drafts/Lease draft.txt', 'Draft of the lease agreement');
    await laptop.core.folders.add(join(laptop.home, 'Drafts'));
    await expect.poll(() => laptop.core.folders.list()[0]).toMatchObject({ indexing: false, total: 1 });
    const { id, target } = await ask(ada, 'the lease');
    const names = async () => {
      const offer = (await laptop.call('agent:openOffer', [target, id])) as OfferPlaintext | null;
      // Without an offer this is an empty map, so the poll below goes on until both computers have
      // answered.
      return new Map(offer?.candidates.map(({ name, ref }) => [name, ref]));
    };
    await expect
      .poll(async () => [...(await names()).keys()].sort())
      .toEqual(['Lease 2019.txt', 'Lease Harbour Street 2024.txt', 'Lease draft.txt']);
    const refs = await names();
    const [own, bens] = ['Lease draft.txt', 'Lease 2019.txt'].map((name) => refs.get(name)!);
    // The window looks at the files of this computer by their own refs.
    expect(own).not.toContain(':');
    // A file on another computer has that device's id and a colon before its ref. This tells the
    // laptop where to send the choice, and a file of its own goes without.
    expect(bens).toMatch(`${ben.core.device.id}:`);
    // One decision goes to one computer, so files from two of them can't be sent together.
    await expect(laptop.call('agent:decideMany', [target, [own, bens], 'item', 1])).rejects.toThrow(
      /SEVERAL_COMPUTERS/,
    );
    await laptop.call('agent:decide', [target, 'send', bens]);
    await expect.poll(() => received(ada)).toMatchObject([{ name: 'Lease 2019.txt' }]);
  } finally {
    await laptop.end();
  }
}, 60_000);

test('what was offered to one’s other computer doesn’t go there once that one may ask no more', async () => {
  const { ben } = await road();
  const laptop = await laptopOf(ben);
  try {
    const [here, there] = [ben.core.device.id, laptop.core.device.id];
    const service = laptop.core.service!;
    const body = { workspaceId: WORKSPACE, scope: 'self', text: 'the 2019 lease', deviceId: there } as const;
    const { ask: own } = await service.ask('POST /teammate/asks', {}, { body });
    await laptop.call('agent:noteAsk', [own.id, ['ben']]);
    const target = own.targets[0]!.id;
    const { ref } = (await offered(ben, target)).candidates[0]!;
    // The laptop already knows the ref when asking from one's other computers is switched off. Its
    // decision still reaches this computer, which goes by the setting of now and not by that of
    // the offer.
    await ben.call('agent:setSettings', [{ ownReach: 'off' }]);
    await laptop.call('agent:decide', [target, 'send', `${here}:${ref}`]);
    const now = async () => {
      const query = { box: 'received', deviceId: there } as const;
      const { ask: read } = await service.ask('GET /teammate/asks/:ask', { ask: own.id }, { query });
      return (read as ReceivedAsk).target;
    };
    await expect.poll(now).toMatchObject({ sendFailed: { reason: 'blocked' } });
    expect(await received(laptop)).toEqual([]);
    // Whoever sits at this one can still send it there.
    await ben.call('agent:decide', [target, 'send', ref]);
    // The setting is still off. It stops what the laptop orders, not what is pressed at the
    // computer that holds the file.
    await expect.poll(async () => (await now()).status).toBe('SENT');
  } finally {
    await laptop.end();
  }
}, 60_000);

test('nobody takes the place of the person who asked', async () => {
  const { ada, ben } = await road();
  const { target, id } = await ask(ada, 'the 2019 lease');
  const { rev, candidates } = await offered(ben, target);
  const service = ben.core.service!;
  const lie = service.ask;
  const others = { userId: 'chiara', displayName: 'Chiara Rossi' };
  // The service names somebody else once the list was shown.
  service.ask = (async (...question: Parameters<typeof lie>) => {
    // The name lie holds the real call. Answers with a single ask get another person as requester,
    // and all others pass unchanged.
    const answer = (await lie(...question)) as { ask?: ReceivedAsk };
    return answer.ask ? { ask: { ...answer.ask, requester: { ...answer.ask.requester, ...others } } } : answer;
  }) as typeof lie;
  await ben.call('agent:decide', [target, 'send', candidates[0]!.ref]);
  const { ask: now } = await lie('GET /teammate/asks/:ask', { ask: id }, { query: { box: 'received' } });
  expect(now).toMatchObject({ target: { status: 'OFFERED', sendFailed: { reason: 'blocked' } } });
  // An unchanged rev means that no new offer was made for the other name.
  expect((await offered(ben, target)).rev).toBe(rev);
  expect(await received(ada)).toEqual([]);
}, 60_000);

test('colleagues see which folders they may ask for, and nobody else does', async () => {
  const { ada, ben, papers } = await road();
  const names = async () => {
    const query = { deviceId: ada.core.device.id };
    const { people } = await ada.core.service!.ask(
      'GET /teammate/workspaces/:workspace/people',
      { workspace: WORKSPACE },
      { query },
    );
    const [list] = people.find(({ userId }) => userId === 'ben')?.askableSealed ?? [];
    // Opening takes the reader's key and also the sender, the workspace and both devices that the
    // list is expected to be for. With no list there are no names, which is what the last poll
    // waits for.
    const opened = await openAskableList(list, {
      key: rawDeviceKey(ada.core.device.boxSecretKey),
      deviceId: ada.core.device.id,
      senderPublicKey: ben.core.device.boxPublicKey,
      workspaceId: WORKSPACE,
      forUserId: 'ada',
      fromDeviceId: ben.core.device.id,
    });
    return opened?.names;
  };
  await expect.poll(names).toEqual(['Papers']);
  await ben.core.folders.update(papers, { audience: { people: ['chiara'] } });
  await expect.poll(names).toBeUndefined();
}, 60_000);

/** Gives what is to go later its time: in an hour, until the test has seen that it waits, and then soon. */
const goesIn = (agent: TestAgent, target: string, ms: number) =>
  agent.call('agent:schedule', [target, new Date(Date.now() + ms).toISOString()]);
/**
 * Sixty minutes of 60,000 ms, far beyond the 60 seconds of a test, so nothing goes until a test
 * moves the time.
 */
const AN_HOUR = 3_600_000;

test('a file that is to go later goes at its time, unless its folder was closed meanwhile', async () => {
  const { ada, ben, papers } = await road();
  const later = async (text: string) => {
    const { target } = await ask(ada, text);
    const { candidates } = await offered(ben, target);
    // The time has to be set before the press, as a decision without one sends at once.
    await goesIn(ben, target, AN_HOUR);
    await ben.call('agent:decide', [target, 'send', candidates[0]!.ref]);
    return target;
  };
  const lease = await later('the 2019 lease');
  expect(await received(ada)).toEqual([]);
  await goesIn(ben, lease, 1000);
  await expect.poll(() => received(ada)).toMatchObject([{ name: 'Lease 2019.txt' }]);

  const target = await later('what to pack for the holiday');
  // The file was due in an hour, yet the target comes back long before that: closing the folder
  // takes effect on what is waiting, and the scheduled time is dropped with it.
  await ben.core.folders.update(papers, { workspaceIds: [] });
  // Nobody reads until then that it goes.
  const asBen = async () => {
    const { asks } = await ben.core.service!.ask('GET /teammate/asks', {}, { query: { box: 'received' } });
    return (asks as ReceivedAsk[]).find((one) => one.target.id === target)!.target;
  };
  await expect.poll(asBen).toMatchObject({ status: 'OFFERED', sendFailed: { reason: 'blocked' } });
  expect(await asBen()).not.toHaveProperty('scheduled');
  expect(await received(ada)).toHaveLength(1);
}, 60_000);

test('what a device has ordered for later doesn’t go once it was removed', async () => {
  const { ada, ben } = await road();
  const laptop = await laptopOf(ben);
  try {
    const { id, target } = await ask(ada, 'the 2019 lease');
    const { ref } = (await offered(ben, target)).candidates[0]!;
    const service = ben.core.service!;
    const asBen = async () => {
      const query = { box: 'received', deviceId: ben.core.device.id } as const;
      return ((await service.ask('GET /teammate/asks/:ask', { ask: id }, { query })).ask as ReceivedAsk).target;
    };
    await goesIn(laptop, target, AN_HOUR);
    await laptop.call('agent:decide', [target, 'send', `${ben.core.device.id}:${ref}`]);
    // Ready means that the order has been accepted and waits. The laptop is removed after that, so
    // what stops the file is a check at the time of sending, not at the time of the order.
    await expect.poll(asBen).toMatchObject({ scheduled: { ready: true } });
    await service.ask('DELETE /teammate/devices/:device', { device: laptop.core.device.id });
    await goesIn(ben, target, 1000);
    await expect.poll(asBen).toMatchObject({ sendFailed: { reason: 'blocked' } });
    expect(await received(ada)).toEqual([]);
  } finally {
    await laptop.end();
  }
}, 60_000);

test('the service’s folder holds no name and no word of a file', async () => {
  const { ada, ben } = await road();
  // These words must not contain what the pattern below looks for, since the text of an ask may
  // lie at the service. The offer is awaited so that it has passed through there.
  const { target } = await ask(ada, 'anything on paper');
  await offered(ben, target);
  const { readdirSync, statSync } = await import('node:fs');
  const below = join(place().folder, 'service');
  const all = (readdirSync(below, { recursive: true }) as string[])
    .map((name) => join(below, name))
    .filter((path) => statSync(path).isFile())
    .map((path) => readFileSync(path, 'latin1'));
  expect(all.join('\n')).not.toMatch(/Harbour Street|Holiday|What to pack|Papers/);
}, 60_000);
