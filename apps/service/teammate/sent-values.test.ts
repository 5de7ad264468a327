// Somebody is asked for a number that stands in one of their files, and sends it without the file.
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { computer, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

// The answer is found and offered first and the folder locked afterwards. So the lock has to be
// checked again at the moment of sending; the offer alone is no permission.
test('no value leaves a folder from which nothing may go any more', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  ada.write('Taxes/EIN letter.txt', 'Harbour Works LLC\nEmployer Identification Number: 12-3456789');
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const taxes = join(ada.home, 'Taxes');
  await ada.core.folders.add(taxes);
  // The ask is answered from the index, so the letter must have been read before Ben asks.
  await expect.poll(() => ada.core.folders.list()[0]).toMatchObject({ indexing: false, total: 1 });
  const deviceId = ben.core.device.id;
  const text = 'what is our EIN?';
  const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ada', text, deviceId } as const;
  // Of each person who asks for numbers, their owner is told how many it were.
  await ben.core.service!.ask('POST /teammate/asks', {}, { body });
  // The same question a second time: the offer counts both, which is the 2 that is expected as
  // fishing.
  const { ask } = await ben.core.service!.ask('POST /teammate/asks', {}, { body });
  const target = ask.targets[0]!.id;
  const offer = async () => (await ada.call('agent:openOffer', [target])) as OfferPlaintext | null;
  const found = { value: '12-3456789', requesterKnown: true, evidence: ['label', 'check-digit'] };
  await expect.poll(offer).toMatchObject({ fieldAsk: { fishing: 2 }, answers: [found] });
  // Both references are taken before the lock exists. The decision below uses them as a person
  // would whose offer was still open on the screen.
  const { aref, ref } = (await offer())!.answers![0]!;

  const lock = {
    effect: 'lock',
    words: 'Never send anything from Taxes',
    topics: [],
    families: [],
    folders: [taxes],
    fileTypes: [],
    keywords: [],
    people: [],
    scope: { kind: 'anyone' },
    source: 'said',
  };
  await ada.call('w3:rules:add', { rules: [lock], words: '', source: 'said' });
  await ada.call('agent:decide', [target, 'send', ref, { aref }]);
  const query = { box: 'received' } as const;
  const { ask: now } = await ada.core.service!.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query });
  // The decision was accepted as a call, yet nothing went: the target is open again and says that
  // a rule has blocked it.
  expect((now as ReceivedAsk).target).toMatchObject({ status: 'OFFERED', sendFailed: { reason: 'blocked' } });
}, 60_000);
