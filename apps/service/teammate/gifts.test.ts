// Files that go to somebody who hasn't asked for them.
import { existsSync, mkdirSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { OwnSend, OwnSendStatus, SendingRoom } from '#shared/teammate/records/own-sends.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { TestAgent } from './test-agent.ts';
import { asked, computer, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

/** Sends these papers to Ben, unless told otherwise, and hears what becomes of them. */
async function sender(from: TestAgent, papers: Record<string, string>) {
  // The papers are written before their folder is added, so the first reading already finds them.
  for (const [name, text] of Object.entries(papers)) from.write(`Documents/${name}`, text);
  // The answer's type is only a cast: nothing checks at run time that the call gives what the test
  // names.
  const mine = <Answer>(verb: string, ...given: unknown[]) =>
    from.call(`w3:mine:${verb}`, given) as Promise<Answer>;
  await mine('add', join(from.home, 'Documents'));
  // A folder that has just been added may be neither indexing nor filled, so "not indexing" alone
  // would pass too early; a total above zero shows that something was read.
  const isRead = async () =>
    (await mine<{ indexing: boolean; total: number }[]>('folders')).every(
      (one) => !one.indexing && one.total > 0,
    );
  await expect.poll(isRead).toBe(true);
  // Sends go by ref and not by name. A name that isn't among the recent files gives an undefined
  // ref here, and no error until it is sent.
  const refs = new Map((await mine<FindRow[]>('recent', 9)).map(({ name, ref }) => [name, ref]));
  // What is given in `more` comes last and so wins over the defaults, which is how a test sends to
  // Chiara or to a team.
  const send = (name: string, id: string, more: Partial<OwnSend> = {}) =>
    mine('send', {
      ref: refs.get(name),
      to: { userId: 'ben' },
      workspaceId: WORKSPACE,
      clientRequestId: id,
      confirmed: false,
      ...more,
    });
  // `told` keeps growing, so this gives the whole course of one send in order, and comparing it
  // with toEqual also rules out repeated or extra stages. A stage 'failed' with the reason
  // 'not-accepting' reads 'failed not-accepting'; without a reason only the stage is left.
  const stages = (id: string) =>
    from.told.flatMap(([, event]) => {
      const { type, status } = event as { type: string; status: OwnSendStatus };
      // The type is compared first because other events may carry no status to read an id from.
      const isIt = type === 'mine-send-status' && status.clientRequestId === id;
      return isIt ? [[status.stage, status.reason].filter(Boolean).join(' ')] : [];
    });
  return { mine, send, stages };
}

/**
 * A gift is kept as an ask of whoever gets it, so it is found in the receiver's sent box and not
 * in the sender's.
 */
async function giftsOf({ core }: TestAgent, workspaceId = WORKSPACE): Promise<TeammateAsk[]> {
  const query = { box: 'sent', with: 'gift', workspaceId } as const;
  const { asks } = await core.service!.ask('GET /teammate/asks', {}, { query });
  return (asks as TeammateAsk[]).filter(({ origin }) => origin === 'gift');
}

test('a file of one’s own reaches whoever didn’t ask, unless it is taken back, private or unwanted, or the program ends first', {
  timeout: 90_000,
}, async () => {
  const { ada, ben } = await asked();
  const { mine, send, stages } = await sender(ada, {
    'Lease Harbour Street.txt': 'The lease of the second floor',
    'Plan.txt': 'The plan of the second floor',
    'Salaries.txt': 'IBAN DE89 3704 0044 0532 0130 00, card 4111 1111 1111 1111',
  });
  // A set keeps the order in which statuses were first heard and swallows repeats, so the
  // comparison below doesn't depend on how often one is told.
  const heard = new Set<string>();
  ben.core.service!.on((event) => {
    if ('data' in event && /^[a-z]/.test(String(event.data.status)))
      heard.add(`${event.data.status} ${event.data.gift}`);
  });

  // All the sends here go out with `confirmed: false`; only this paper, with its bank and card
  // numbers, is turned down for it.
  await expect(send('Salaries.txt', 'private')).rejects.toThrow('NEEDS_CONFIRM (409)');
  await send('Lease Harbour Street.txt', 'lease');
  await send('Plan.txt', 'plan');
  // A send resolves while its file is still held, which leaves time to take it back.
  expect(await mine('undo', 'plan')).toBe(true);
  // The same file may go out again under another request id: the stopped 'plan' doesn't stand in
  // its way.
  await send('Plan.txt', 'unwanted', { to: { userId: 'chiara' } });
  await expect.poll(() => stages('lease')).toEqual(['holding', 'sending', 'sent']);
  await expect.poll(() => [...heard]).toEqual(['waiting true', 'arriving true', 'sent true']);
  // Once a file is sent, undo answers false and changes nothing about it.
  expect(await mine('undo', 'lease')).toBe(false);
  expect(stages('plan')).toEqual(['holding', 'stopped']);
  // Chiara's refusal comes from the service, so this send gets as far as 'sending' before it
  // fails.
  await expect.poll(() => stages('unwanted')).toEqual(['holding', 'sending', 'failed not-accepting']);

  const sentBox = { query: { box: 'sent', with: 'gift' } } as const;
  const { asks } = await ben.core.service!.ask('GET /teammate/asks', {}, sentBox);
  const [gift, ...others] = asks as TeammateAsk[];
  // Neither the plan that was taken back nor the one for Chiara may have left an ask with Ben.
  expect(others).toEqual([]);
  expect(gift).toMatchObject({
    origin: 'gift',
    text: '',
    from: { userId: 'ada' },
    targets: [{ status: 'sent' }],
  });
  const told = ['agent', { type: 'received', file: { askId: gift!.id }, who: 'Ada Lindqvist' }];
  await expect.poll(() => ben.told).toContainEqual(told);
  const got = (await ben.call('agent:receive', [gift!.targets[0]!.delivery!.id])) as ReceivedFile;
  // Receiving only holds the file: no Downloads folder has come into being on Ben's computer.
  expect(got).toMatchObject({ name: 'Lease Harbour Street.txt', isHeld: true });
  expect(existsSync(join(ben.home, 'Downloads'))).toBe(false);

  const room = await mine<SendingRoom>('allowance', { to: { userId: 'ben' }, workspaceId: WORKSPACE });
  // Only the lease counts: 200 - 1 = 199. The first plan was stopped while it was held, and
  // Chiara's was refused before the service noted it as sent.
  expect(room).toMatchObject({
    files: 199,
    people: [{ userId: 'ben', hour: 199 }],
    limits: { perPersonHour: 200 },
  });
  // The room grows again one hour after the lease was counted, 3,600,000 ms. The bound of
  // 3,500,000 leaves 100 seconds for the steps between, more than the test's own timeout.
  expect(Date.parse(room.resetsAt!)).toBeGreaterThan(Date.now() + 3500_000);

  const before = Date.now();
  // This isn't awaited yet, so that the question below is put while the send is still under way.
  const sending = send('Plan.txt', 'closed');
  // Whoever asks meanwhile hears how it ended.
  expect(await mine('unsent.taken', before)).toMatchObject([{ to: { userId: 'ben' } }]);
  await sending;
  // The program ends while 'closed' is still held. Awaiting the send first makes sure that there
  // is something to find afterwards.
  await ada.end();
  // The same person's computer starts anew and has to know of the unsent file from what was kept,
  // not from memory.
  const again = await computer('ada', 'Ada Lindqvist');
  const unsent = () => again.call('w3:mine:unsent.list', []);
  expect(await unsent()).toMatchObject([
    { name: 'Plan.txt', to: { userId: 'ben' }, clientRequestId: 'closed' },
  ]);
  await again.call('w3:mine:unsent.drop', ['closed']);
  expect(await unsent()).toEqual([]);
});

test('a file goes also where the disk takes no notes of it any more', { timeout: 90_000 }, async () => {
  const { ada, ben } = await asked();
  const { send, stages } = await sender(ada, { 'Plan.txt': 'The plan of the second floor' });
  await send('Plan.txt', 'plan');
  const notes = join(`${ada.home}-agent`, 'ada', 'held-sends.json');
  // A folder in the place of the notes file makes writing to that path fail, while the file that
  // is already held must still go.
  rmSync(notes);
  mkdirSync(notes);
  await expect.poll(() => stages('plan'), { timeout: 15_000 }).toEqual(['holding', 'sending', 'sent']);
  expect(await giftsOf(ben)).toHaveLength(1);
  // What can't be noted is refused, and goes when it is asked for again.
  await expect(send('Plan.txt', 'again')).rejects.toThrow();
  // rmdirSync removes only an empty folder, so this would throw if anything had been put into it.
  rmdirSync(notes);
  // The refused attempt mustn't have used up its id: the same one is taken now and runs through
  // all its stages.
  await send('Plan.txt', 'again');
  await expect.poll(() => stages('again'), { timeout: 15_000 }).toEqual(['holding', 'sending', 'sent']);
});

test('what waits behind other files can still be taken back', { timeout: 90_000 }, async () => {
  const { ada, ben } = await asked();
  const { mine, send, stages } = await sender(ada, { 'Plan.txt': 'The plan of the second floor' });
  const service = ada.core.service!;
  const { ask } = service;
  const gate = Promise.withResolvers<void>();
  // Only the call that makes a gift waits at the gate; all others pass, so the sends stay in
  // 'sending' for as long as the test wants.
  service.ask = (async (...asked: Parameters<typeof ask>) => {
    if (asked[0] === 'POST /teammate/gifts') await gate.promise;
    return ask(...asked);
  }) as typeof ask;
  for (const id of ['1', '2', '3', '4', '5']) await send('Plan.txt', id);
  // With the gate shut, the first three are under way and the fourth still waits behind them. That
  // is the line between what can't be taken back any more and what can.
  await expect.poll(() => stages('3')).toEqual(['holding', 'sending']);
  expect(await mine('undo', '3')).toBe(false);
  expect(await mine('undo', '4')).toBe(true);
  await expect.poll(() => stages('4')).toEqual(['holding', 'stopped']);
  gate.resolve();
  await expect.poll(() => stages('5')).toEqual(['holding', 'sending', 'sent']);
  await expect.poll(() => stages('1')).toEqual(['holding', 'sending', 'sent']);
  // Five sends less the one taken back make four. Each has its own request id, so the same file to
  // the same person isn't taken for a repeat.
  expect(await giftsOf(ben)).toHaveLength(4);
  // Looked at again after the others went: opening the gate mustn't have set the stopped one
  // going.
  expect(stages('4')).toHaveLength(2);
});

test('what is stopped while the network is away reaches none of the team who don’t have it yet', {
  timeout: 90_000,
}, async () => {
  const { ada, ben } = await asked();
  const dana = await computer('dana', 'Dana Kim');
  await expect.poll(() => dana.core.service!.connected).toBe(true);
  const { mine, send, stages } = await sender(ada, { 'Plan.txt': 'The plan of the second floor' });
  const service = ada.core.service!;
  const { ask, fetch } = service;
  let isAway = false;
  /** The deliveries to Dana don’t get through. */
  const toDana: string[] = [];
  service.ask = (async (...asked: Parameters<typeof ask>) => {
    if (isAway) throw new TypeError('fetch failed');
    const [path, { target }, more] = asked;
    // A delivery's path names only its target, so Dana's own gifts tell whether it is hers. They
    // are looked up for this one route only.
    const gifts = path === 'POST /teammate/targets/:target/deliveries' ? await giftsOf(dana) : [];
    // The id is noted before the call goes on, so the delivery gets made but the fetches whose
    // path holds that id fail.
    if (gifts.some(({ targets }) => targets[0]!.id === target)) toDana.push(Object(more).body.deliveryId);
    return ask(...asked);
  }) as typeof ask;
  service.fetch = async (path, init) => {
    if (isAway || toDana.some((id) => path.includes(id))) throw new TypeError('fetch failed');
    return fetch(path, init);
  };
  await send('Plan.txt', 'plan', { to: { team: WORKSPACE } });
  const has = async (agent: TestAgent) => (await giftsOf(agent)).map(({ status }) => status);
  // The stop has to come when Ben has his file and Dana's delivery has begun without arriving;
  // both polls wait for that moment.
  await expect.poll(() => has(ben)).toEqual(['DONE']);
  await expect.poll(() => toDana).toHaveLength(1);

  isAway = true;
  // Not awaited, as the network is away: Ada must be told 'stopped' at once, before the service
  // can hear of it.
  const stopped = mine('stop', 'plan');
  await expect.poll(() => stages('plan')).toEqual(['holding', 'sending', 'stopped']);
  // Emptied in place, because the replaced `ask` and `fetch` look at this very array. With nothing
  // blocked any more, it is the stop that keeps the file from Dana.
  toDana.length = 0;
  isAway = false;
  await stopped;
  expect([await has(ben), await has(dana)]).toEqual([['DONE'], ['CANCELLED']]);
});

test('a file for the whole team names those whom it doesn’t reach, and reaches only them when it is sent again', {
  timeout: 90_000,
}, async () => {
  const { ada, ben } = await asked();
  const dana = await computer('dana', 'Dana Kim');
  await expect.poll(() => dana.core.service!.connected).toBe(true);
  const { send } = await sender(ada, { 'Plan.txt': 'The plan of the second floor' });
  const { devices } = ada.core;
  const { sealTo } = devices;
  let isLost = true;
  // An empty list for Dana means that nothing is sealed for her, while the others are served as
  // usual.
  devices.sealTo = async (userId, ...more) => (isLost && userId === 'dana' ? [] : sealTo(userId, ...more));
  const press = async () => {
    // Without this, the end of the first press would still be in `told` and be counted for the
    // second.
    ada.told.length = 0;
    // Both presses use the id 'plan', which makes the second a repeat of the first and not a new
    // gift.
    await send('Plan.txt', 'plan', { to: { team: WORKSPACE } });
    const ended = () =>
      ada.told.flatMap(([, event]) => {
        const { status } = event as { status?: OwnSendStatus };
        return status?.stage === 'sent' || status?.stage === 'failed' ? [status] : [];
      });
    await expect.poll(ended, { timeout: 15_000 }).toHaveLength(1);
    return ended()[0]!;
  };
  // Sorted, so that Dana's two gifts compare alike in whatever order they are listed.
  const has = async (agent: TestAgent) => (await giftsOf(agent)).map(({ status }) => status).sort();
  const first = await press();
  expect(first).toMatchObject({
    stage: 'failed',
    missed: expect.arrayContaining(['Chiara Rossi', 'Dana Novak']),
  });
  expect([await has(ben), await has(dana)]).toEqual([['DONE'], ['CANCELLED']]);

  isLost = false;
  const second = await press();
  expect(second).toMatchObject({ stage: 'sent', missed: expect.arrayContaining(['Chiara Rossi']) });
  expect(second.missed).not.toContain('Dana Novak');
  // Ben still has his one gift, as the service passes over those whose ask wasn't cancelled or
  // expired. Dana's cancelled one stays and a new one joins it.
  expect([await has(ben), await has(dana)]).toEqual([['DONE'], ['CANCELLED', 'DONE']]);
});

test('what a rule keeps from somebody isn’t sent to them unasked either, nor to a team of theirs', {
  timeout: 90_000,
}, async () => {
  const { ada } = await asked();
  const { send, stages } = await sender(ada, { 'Plan.txt': 'The plan of the second floor' });
  const lock = (ids: string[]) => ({
    effect: 'lock',
    words: 'Never send them the plan',
    topics: [],
    families: [],
    folders: [],
    fileTypes: [],
    keywords: ['plan'],
    people: ids,
    scope: { kind: 'people', ids },
    source: 'said',
  });
  const say = (...ids: string[]) => ada.call('w3:rules:add', { rules: [lock(ids)], words: '', source: 'said' });
  await say('dana');
  await expect(send('Plan.txt', 'to-dana', { to: { userId: 'dana' } })).rejects.toThrow('LOCKED (403)');
  // One locked person is enough to refuse the whole team; it doesn't go to the rest without her.
  await expect(send('Plan.txt', 'to-all', { to: { team: WORKSPACE } })).rejects.toThrow('LOCKED (403)');
  // This has to be sent before the rule about Ben is said, to show that a rule about Dana leaves
  // him alone.
  await send('Plan.txt', 'to-ben');
  await expect.poll(() => stages('to-ben'), { timeout: 15_000 }).toEqual(['holding', 'sending', 'sent']);
  // The rule was said while the file was still held.
  await send('Plan.txt', 'late');
  await say('ben');
  // The rules are looked at again when the hold is over, so a file that was allowed when it was
  // pressed can still fail.
  await expect.poll(() => stages('late'), { timeout: 15_000 }).toEqual(['holding', 'sending', 'failed locked']);
});

test('a firm and its client send each other files, and nobody else does', { timeout: 90_000 }, async () => {
  const [ada, emil] = [await computer('ada', 'Ada Lindqvist'), await computer('emil', 'Emil Haas')];
  for (const { core } of [ada, emil]) await expect.poll(() => core.service!.connected).toBe(true);
  // The paper is named after the request id, so each send finds its own file among the recent
  // ones.
  const sendFirst = async (from: typeof ada, userId: string, clientRequestId: string) => {
    from.write(`Documents/${clientRequestId}.txt`, 'The tax return');
    await from.call('w3:mine:add', [join(from.home, 'Documents')]);
    const found = async () =>
      ((await from.call('w3:mine:recent', [9])) as FindRow[]).find(
        ({ name }) => name === `${clientRequestId}.txt`,
      )?.ref;
    await expect.poll(found).toBeTruthy();
    const order = {
      ref: await found(),
      to: { userId },
      workspaceId: WORKSPACE,
      clientRequestId,
      confirmed: true,
    };
    await from.call('w3:mine:send', [order]);
  };
  await sendFirst(ada, 'emil', 'from-firm');
  // Ada sends from her own workspace, yet Emil finds the gift under his, marked as having come by
  // the connection.
  await expect
    .poll(() => giftsOf(emil, 'ws-emil'))
    .toMatchObject([{ from: { userId: 'ada' }, via: 'connection', targets: [{ status: 'sent' }] }]);
  const [gift] = await giftsOf(emil, 'ws-emil');
  const got = (await emil.call('agent:receive', [gift!.targets[0]!.delivery!.id])) as ReceivedFile;
  expect(got).toMatchObject({ name: 'from-firm.txt' });
  await sendFirst(emil, 'ada', 'from-client');
  await expect
    .poll(() => giftsOf(ada, WORKSPACE))
    .toMatchObject([{ from: { userId: 'emil' }, targets: [{ status: 'sent' }] }]);
  // Another one of the firm has nothing to do with that client.
  const order = { to: { userId: 'ben' }, workspaceId: WORKSPACE };
  // Emil has no role in the firm's workspace and no connection to Ben, so nobody is left to send
  // to.
  await expect(emil.call('w3:mine:allowance', [order])).rejects.toThrow('NOT_A_TEAMMATE');
});
