/*
 * Starts the sample computers against a service and plays one person, Ada, whose asks end in
 * different ways: files arrive, one ask is declined, one waits delivered and one waits
 * undelivered. Then the direction turns, as Ada shares a folder and is asked for something
 * herself. At the end a computer of Ben's own replaces his sample. The steps build on one another
 * within a single test, and since the computers work in their own time, most checks poll until the
 * state is reached.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { startSampleComputers } from './sample-computers.ts';
import { computer, place, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

const SOON = { timeout: 30_000, interval: 200 };

test('one program is enough to ask, to be asked, to wait and to be sent something', async () => {
  const { origin, folder } = place();
  // Both waits are 5000 ms by default; shorter ones let the polls below succeed sooner.
  const options = { origin, folder: join(folder, 'computers'), thinkingMs: 50, lookMs: 300 };
  const switchOff = await startSampleComputers(options);
  const ada = await computer('ada', 'Ada Lindqvist');
  const service = ada.core.service!;
  const ask = async (toUserId: string, text: string) => {
    const about = { workspaceId: WORKSPACE, scope: 'person', toUserId } as const;
    const body = { ...about, text, deviceId: ada.core.device.id };
    const { id } = (await service.ask('POST /teammate/asks', {}, { body })).ask;
    await ada.call('agent:noteAsk', [id, [toUserId]]);
    const read = () => service.ask('GET /teammate/asks/:ask', { ask: id }, { query: { box: 'sent' } });
    // The result is a function, so the target's state is read anew at each call or poll.
    return async () => ((await read()).ask as TeammateAsk).targets[0];
  };
  // Files may arrive in any order, hence the sort.
  const names = async () =>
    ((await ada.call('agent:received', [])) as { name: string }[]).map(({ name }) => name).sort();

  await ask('ben', 'the signed lease from 2024');
  await ask('ben', 'the invoice of Nordlicht Print');
  await ask('chiara', 'the budget of the Spring fair');
  const yacht = await ask('chiara', 'the yacht insurance');
  const deposit = await ask('ben', 'the lease deposit account');
  const off = await ask('dana', 'the poster');
  await expect
    .poll(names, SOON)
    .toEqual([
      'Budget Spring fair 2025.xlsx',
      'Invoice 2025-041 Nordlicht Print.pdf',
      'Lease Harbour Street 7, signed 2024.pdf',
    ]);
  await expect.poll(yacht, SOON).toMatchObject({ status: 'declined' });
  expect(await deposit()).toMatchObject({ status: 'waiting', delivered: true });
  expect(await off()).toMatchObject({ status: 'waiting', delivered: false });

  // Ben's sample asks only once it finds a folder of Ada's that can be asked for, and it looks
  // again about every 300 ms.
  ada.write('Posters/Ferry sign.txt', 'The fair opens at ten');
  await ada.core.folders.add(join(ada.home, 'Posters'));
  const received = async () =>
    (await service.ask('GET /teammate/asks', {}, { query: { box: 'received' } })).asks;
  await expect.poll(received, SOON).toMatchObject([{ text: expect.stringContaining('Posters') }]);

  // His own computer takes the place of the sample.
  const ben = await computer('ben', 'Ben Okafor');
  const devices = async () => (await ben.core.service!.ask('GET /teammate/devices', {})).devices;
  await expect.poll(devices, SOON).toMatchObject([{ id: ben.core.device.id, inChain: true }]);
  await switchOff();
}, 120_000);
