// A computer learns which file its person sends to whom, and shows that one first the next time.
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { LearnSummary } from '#shared/teammate/learning/learned.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { computer, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

test('the file that was sent three times, past two others, comes first', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  for (const name of ['Lease one', 'Lease two', 'Lease three'])
    ben.write(`Papers/${name}.txt`, `Lease agreement for Harbour Street, ${name}`);
  // Both must be connected before anything is asked, as the request goes out through Ada's service
  // line and the offer is opened on Ben's computer.
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const papers = join(ben.home, 'Papers');
  await ben.core.folders.add(papers);
  // Waits until all three files are read; a request made earlier could find fewer candidates than
  // the test picks from.
  await expect.poll(() => ben.core.folders.list()[0]).toMatchObject({ indexing: false, total: 3 });

  // Sends the same request anew each time and returns what Ben's computer would offer, in its
  // order. The offer is null until it has arrived, hence the polling.
  async function offered() {
    const body = {
      workspaceId: WORKSPACE,
      scope: 'person',
      toUserId: 'ben',
      deviceId: ada.core.device.id,
    } as const;
    const { ask } = await ada.core.service!.ask(
      'POST /teammate/asks',
      {},
      { body: { ...body, text: 'the lease for Harbour Street' } },
    );
    const targetId = ask.targets[0]!.id;
    const offer = () => ben.call('agent:openOffer', [targetId]) as Promise<OfferPlaintext | null>;
    await expect.poll(offer).not.toBeNull();
    return { targetId, rows: (await offer())!.candidates };
  }

  // The third in the unlearned order is picked, so it has to pass two others to come first.
  const { name: wanted } = (await offered()).rows[2]!;
  for (let time = 0; time < 3; time++) {
    const { targetId, rows } = await offered();
    const cards = rows.map(({ ref, name }, pos) => {
      const answer = name === wanted ? 'yes' : 'no';
      return { ref, pos, basePos: pos, answer, dwell: 1, viewed: false, guarded: false };
    });
    // Sending is one call and the review another: the review says which card was right, with 'yes'
    // for the wanted file and 'no' for the rest.
    await ben.call('agent:decide', [targetId, 'send', rows.find(({ name }) => name === wanted)!.ref]);
    const review = { targetId, rev: 1, mode: 'review', end: 'yes', cards };
    expect(await ben.call('w3:learn:review', { review })).toBe(true);
  }
  expect((await offered()).rows[0]!.name).toBe(wanted);

  const summary = async () => (await ben.call('w3:learn:summary', undefined)) as LearnSummary;
  // In the first round the wanted file still stood third, so at most two of three could lead with
  // it. By the unlearned order none would have.
  expect(await summary()).toMatchObject({
    reviews: 3,
    firstRight: { right: 2, of: 3 },
    firstRightBase: { right: 0, of: 3 },
  });
  const [last, before] = (await summary()).choices;
  // Calling the last two choices wrong pauses learning for requests from Ada. The file falls back
  // to third place, and resuming puts it first again, so a pause forgets nothing.
  for (const { targetId } of [last!, before!])
    expect(await ben.call('w3:learn:wrong', { targetId })).toBe(true);
  expect((await summary()).paused).toMatchObject([{ scope: 'person:ada' }]);
  expect((await offered()).rows[2]!.name).toBe(wanted);
  expect(await ben.call('w3:learn:resume', { scope: 'person:ada' })).toBe(true);
  expect((await offered()).rows[0]!.name).toBe(wanted);
}, 60_000);
