// Two people's screens without their pictures, over the development service and a real computer.
import { dirname } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { computer, playOnService } from '../../../../service/teammate/test-road.ts';
import { browserOf } from '../hosts/test-browser.ts';
import { createTeammateModel } from './teammate-model.ts';

playOnService();

async function screenOf(userId: string, displayName: string) {
  const host = await browserOf(userId);
  const { store, actions, start } = createTeammateModel(host, {
    me: { userId, displayName },
    // The same answer that a page without a database gives, so no ask is kept between runs.
    outboxStore: () => null,
  });
  const stop = start();
  // Registered before the wait below, so that a screen that never gets ready is stopped, too.
  onTestFinished(() => {
    stop();
    host.end();
  });
  await soon(() => store.get().phase).toBe('ready');
  return { state: store.get, actions };
}

/**
 * Takes a function, since each poll has to read the state anew.
 */
const soon = <T>(read: () => T) => expect.poll(read, { interval: 20 });

test('an ask, its offer, the decision and the file reach both screens by themselves', async () => {
  const pc = await computer('ben', 'Ben Okafor');
  // Plain ASCII: 51 characters, 40 times, are 2040 bytes, so `lease.length` can stand for
  // `sizeBytes` below.
  const lease = 'Lease of the harbour office, signed in March 2024.\n'.repeat(40);
  await pc.core.folders.add(dirname(pc.write('papers/Signed lease 2024.txt', lease)));
  await soon(() => pc.core.folders.list()[0]?.indexed).toBe(1);
  const [ada, ben] = [await screenOf('ada', 'Ada Lindqvist'), await screenOf('ben', 'Ben Okafor')];
  await pc.call('agent:confirmOwnDevice', [ben.state().device!.id]);

  // Not awaited yet: the trimmed ask has to be in `sent` before the service has answered.
  const asking = ada.actions.ask({ scope: 'person', toUserId: 'ben', text: ' the signed lease ' });
  expect(ada.state().sent[0]).toMatchObject({ text: 'the signed lease', outbox: 'sending' });
  const { id } = await asking;
  // Looked up again at each call, because the state is replaced and never changed in place; an ask
  // held from earlier would keep its old status.
  const mine = () => ada.state().sent.filter((ask) => ask.id === id);
  expect(mine()).toHaveLength(1);

  const received = () => ben.state().received.find((ask) => ask.id === id);
  const slot = () => ben.state().offers[received()?.target.id ?? ''];
  await soon(() => slot()?.state).toBe('opened');
  const opened = slot()!;
  const offer = 'offer' in opened ? opened.offer : null;
  expect(await ben.actions.decide(received()!, 'send', offer!.candidates[0]!.ref, offer)).toBe('done');
  expect(received()!.target.status).toBe('APPROVED');

  const file = () => ada.state().files[mine()[0]!.targets[0]!.delivery?.id ?? ''];
  await soon(() => file()?.state).toBe('ready');
  expect(file()).toMatchObject({ file: { name: 'Signed lease 2024.txt', sizeBytes: lease.length } });
  // `landed` goes by target and `files` by delivery, so the two lookups need different ids.
  expect(ada.state().landed).toEqual({ [mine()[0]!.targets[0]!.id]: true });
  await soon(() => received()!.target.status).toBe('SENT');
  // The file has gone out by now, so a second decision changes nothing and answers `stale`.
  expect(await ben.actions.decide(received()!, 'decline')).toBe('stale');
});
