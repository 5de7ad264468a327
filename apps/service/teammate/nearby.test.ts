// Two computers of one person find each other in their own network, and nobody else finds them.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { makeNearby } from '../../desktop/main/teammate-agent/nearby/nearby.ts';
import type { TestAgent } from './test-agent.ts';
import { testAgent } from './test-agent.ts';
import { place, playOnService } from './test-road.ts';

playOnService();

/**
 * All of them meet on the loopback address, so the test needs no real network.
 */
const via = '127.0.0.1';

test('a file comes from one’s own other computer; strangers and private files don’t take part', async () => {
  const at = (id: string, name: string, folder: string) => testAgent(place(), id, name, folder);
  // Ada's two differ only in their folder, and Ben is another person on the same network.
  const [desk, laptop, ben] = [
    await at('ada', 'Ada', 'ada-desk'),
    await at('ada', 'Ada', 'ada-laptop'),
    await at('ben', 'Ben', 'ben'),
  ];
  const nearby = async ({ core }: TestAgent) => makeNearby(core, { via });
  try {
    const content = 'Floor plan of the studio. '.repeat(900);
    desk.write('Shared/Floor plan.txt', content);
    // The text with the bank number is what makes this file private. It matches the same search,
    // so it would turn up if it were not held back.
    desk.write('Shared/Floor plan, paid.txt', 'Floor plan. Our IBAN is DE89 3704 0044 0532 0130 00');
    await desk.core.folders.add(join(desk.home, 'Shared'));
    for (const { core } of [desk, laptop]) await expect.poll(() => core.service!.connected).toBe(true);
    for (const [one, other] of [
      [desk, laptop],
      [laptop, desk],
    ] as const) {
      // Confirming goes both ways between Ada's computers. Nobody confirms Ben's.
      await one.core.devices.mine();
      await one.core.devices.confirm(other.core.device.id);
    }
    const [atDesk, atLaptop, atBen] = [await nearby(desk), await nearby(laptop), await nearby(ben)];
    for (const one of [atDesk, atLaptop, atBen]) await one.start();
    const { id } = desk.core.device;
    // All three are running, yet the laptop sees just the desk and Ben sees nobody.
    await expect.poll(async () => (await atLaptop.state()).peers.map((peer) => peer.id)).toEqual([id]);
    expect((await atBen.state()).peers).toEqual([]);

    // The first search waits until the folder is read.
    await expect.poll(async () => (await atLaptop.search(id, 'floor plan')).files.length).toBe(1);
    const ask = await desk.core.search.understand('floor plan', new Date().toISOString());
    const folders = desk.core.folders.list();
    // The desk finds both files itself. That proves the paid one was read, and that its absence on
    // the laptop is no matter of timing.
    await expect.poll(async () => (await desk.core.search.find(ask, { folders, limit: 9 })).length).toBe(2);
    const [file, ...others] = (await atLaptop.search(id, 'floor plan')).files;
    expect(others).toEqual([]);
    const { name } = await atLaptop.fetch(id, file!.ref);
    expect(readFileSync(join(laptop.home, 'Downloads', name), 'utf8')).toBe(content);
    // A long one is sealed and opened beside each program's own work.
    const film = new Uint8Array(33 * 1_048_576).map((_, at) => at * 31 + (at >> 16));
    desk.write('Shared/Harbour film.mp4', film);
    const films = async () => (await atLaptop.search(id, 'harbour film')).files;
    await expect.poll(async () => (await films()).map((one) => one.size)).toEqual([film.length]);
    const got = await atLaptop.fetch(id, (await films())[0]!.ref);
    expect(readFileSync(join(laptop.home, 'Downloads', got.name)).equals(film)).toBe(true);

    await expect(atLaptop.fetch(id, 'another')).rejects.toMatchObject({ code: 'FILE_GONE' });
    await expect(atBen.search(id, 'floor plan')).rejects.toMatchObject({ code: 'AWAY' });

    // The way to the service is cut, and the program starts again.
    await atDesk.stop();
    // From here the desk can't ask the service for its devices, so the new start has to manage
    // with what it already knows.
    vi.spyOn(desk.core.devices, 'mine').mockRejectedValue(new Error('no network'));
    const again = await nearby(desk);
    await again.start();
    // A failed search counts as nothing found, so the polling goes on until the line is up again.
    await expect
      .poll(() =>
        atLaptop.search(id, 'floor plan').then(
          ({ files }) => files,
          () => [],
        ),
      )
      .toHaveLength(1);

    // Set while the line is open: the very next search must fail, without a restart.
    desk.core.settings.ownReach = 'off';
    await expect(atLaptop.search(id, 'floor plan')).rejects.toThrow('the line is gone');
    await again.stop();
    expect((await again.state()).on).toBe(false);
  } finally {
    // Runs after a failed check too, so no agent outlives the test.
    await Promise.all([desk, laptop, ben].map((agent) => agent.end()));
  }
});
