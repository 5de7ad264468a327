// Files that go to somebody who hasn't asked for them.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { OwnSend, OwnSendStatus, SendingRoom } from '#shared/teammate/records/own-sends.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { asked, computer, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

test('a file of one’s own reaches whoever didn’t ask, unless it is taken back, private or unwanted, or the program ends first', {
  timeout: 40_000,
}, async () => {
  const { ada, ben } = await asked();
  ada.write('Documents/Lease Harbour Street.txt', 'The lease of the second floor');
  ada.write('Documents/Plan.txt', 'The plan of the second floor');
  ada.write('Documents/Salaries.txt', 'IBAN DE89 3704 0044 0532 0130 00, card 4111 1111 1111 1111');
  const mine = <Answer>(verb: string, ...given: unknown[]) =>
    ada.call(`w3:mine:${verb}`, given) as Promise<Answer>;
  await mine('add', join(ada.home, 'Documents'));
  const isRead = async () =>
    (await mine<{ indexing: boolean; total: number }[]>('folders')).every(
      (one) => !one.indexing && one.total > 0,
    );
  await expect.poll(isRead, { timeout: 20_000 }).toBe(true);
  const refs = new Map((await mine<FindRow[]>('recent', 9)).map(({ name, ref }) => [name, ref]));
  const send = (name: string, id: string, more: Partial<OwnSend> = {}) =>
    mine('send', {
      ref: refs.get(name),
      to: { userId: 'ben' },
      workspaceId: WORKSPACE,
      clientRequestId: id,
      confirmed: false,
      ...more,
    });
  const stages = (id: string) =>
    ada.told.flatMap(([, event]) => {
      const { type, status } = event as { type: string; status: OwnSendStatus };
      const isIt = type === 'mine-send-status' && status.clientRequestId === id;
      return isIt ? [[status.stage, status.reason].filter(Boolean).join(' ')] : [];
    });

  await expect(send('Salaries.txt', 'private')).rejects.toThrow('NEEDS_CONFIRM (409)');
  await send('Lease Harbour Street.txt', 'lease');
  await send('Plan.txt', 'plan');
  expect(await mine('undo', 'plan')).toBe(true);
  await send('Plan.txt', 'unwanted', { to: { userId: 'chiara' } });
  await expect.poll(() => stages('lease'), { timeout: 15_000 }).toEqual(['holding', 'sending', 'sent']);
  expect(await mine('undo', 'lease')).toBe(false);
  expect(stages('plan')).toEqual(['holding', 'stopped']);
  await expect.poll(() => stages('unwanted')).toEqual(['holding', 'sending', 'failed not-accepting']);

  const sentBox = { query: { box: 'sent', with: 'gift' } } as const;
  const { asks } = await ben.core.service!.ask('GET /teammate/asks', {}, sentBox);
  const [gift, ...others] = asks as TeammateAsk[];
  expect(others).toEqual([]);
  expect(gift).toMatchObject({
    origin: 'gift',
    text: '',
    from: { userId: 'ada' },
    targets: [{ status: 'sent' }],
  });
  const got = (await ben.call('agent:receive', [gift!.targets[0]!.delivery!.id])) as ReceivedFile;
  expect(got).toMatchObject({ name: 'Lease Harbour Street.txt', isHeld: true });
  expect(existsSync(join(ben.home, 'Downloads'))).toBe(false);

  const room = await mine<SendingRoom>('allowance', { to: { userId: 'ben' }, workspaceId: WORKSPACE });
  expect(room).toMatchObject({
    files: 199,
    people: [{ userId: 'ben', hour: 199 }],
    limits: { perPersonHour: 200 },
  });
  expect(Date.parse(room.resetsAt!)).toBeGreaterThan(Date.now() + 3500_000);

  await send('Plan.txt', 'closed');
  await ada.end();
  const again = await computer('ada', 'Ada Lindqvist');
  const unsent = () => again.call('w3:mine:unsent.list', []);
  expect(await unsent()).toMatchObject([
    { name: 'Plan.txt', to: { userId: 'ben' }, clientRequestId: 'closed' },
  ]);
  await again.call('w3:mine:unsent.drop', ['closed']);
  expect(await unsent()).toEqual([]);
});

test('a firm and its client send each other files, and nobody else does', { timeout: 40_000 }, async () => {
  const [ada, emil] = [await computer('ada', 'Ada Lindqvist'), await computer('emil', 'Emil Haas')];
  for (const { core } of [ada, emil]) await expect.poll(() => core.service!.connected).toBe(true);
  const sendFirst = async (from: typeof ada, userId: string, clientRequestId: string) => {
    from.write(`Documents/${clientRequestId}.txt`, 'The tax return');
    await from.call('w3:mine:add', [join(from.home, 'Documents')]);
    const found = async () =>
      ((await from.call('w3:mine:recent', [9])) as FindRow[]).find(
        ({ name }) => name === `${clientRequestId}.txt`,
      )?.ref;
    await expect.poll(found, { timeout: 20_000 }).toBeTruthy();
    const order = {
      ref: await found(),
      to: { userId },
      workspaceId: WORKSPACE,
      clientRequestId,
      confirmed: true,
    };
    await from.call('w3:mine:send', [order]);
  };
  const giftsOf = async ({ core }: typeof ada, workspaceId: string) => {
    const query = { box: 'sent', with: 'gift', workspaceId } as const;
    const { asks } = await core.service!.ask('GET /teammate/asks', {}, { query });
    return (asks as TeammateAsk[]).filter(({ origin }) => origin === 'gift');
  };
  await sendFirst(ada, 'emil', 'from-firm');
  await expect
    .poll(() => giftsOf(emil, 'ws-emil'), { timeout: 20_000 })
    .toMatchObject([{ from: { userId: 'ada' }, via: 'connection', targets: [{ status: 'sent' }] }]);
  const [gift] = await giftsOf(emil, 'ws-emil');
  const got = (await emil.call('agent:receive', [gift!.targets[0]!.delivery!.id])) as ReceivedFile;
  expect(got).toMatchObject({ name: 'from-firm.txt' });
  await sendFirst(emil, 'ada', 'from-client');
  await expect
    .poll(() => giftsOf(ada, WORKSPACE), { timeout: 20_000 })
    .toMatchObject([{ from: { userId: 'emil' }, targets: [{ status: 'sent' }] }]);
  // Another one of the firm has nothing to do with that client.
  const order = { to: { userId: 'ben' }, workspaceId: WORKSPACE };
  await expect(emil.call('w3:mine:allowance', [order])).rejects.toThrow('NOT_A_TEAMMATE');
});
