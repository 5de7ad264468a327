/*
 * Plays the demo's own-files host through searching, paging, sending, reading folders, picking and
 * learning names. Fake timers drive it all: `played` makes a fresh world from a query and records
 * the stages of sending, and `soon` moves the clock so that a delayed answer can arrive. What
 * happens at which moment therefore depends on where a test awaits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { OwnSend } from '#shared/teammate/records/own-sends.ts';
import type { DemoGlobals } from '../services/demo-globals.ts';
import { BEN, HOME, WS } from '../world/cast.ts';
import { makeWorld } from '../world/make-world.ts';
import { bigSet } from './big-set.ts';
import { find, findVisual } from './find.ts';
import { mockMine } from './mock-mine.ts';
import { sendingRoom } from './room.ts';

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-12-28T12:00:00Z') }));
afterEach(() => void vi.useRealTimers());

async function soon<Answer>(answer: Promise<Answer>): Promise<Answer> {
  // Some answers reject while the clock is moved, before the caller looks at them. This keeps that
  // from counting as unhandled; the returned promise still rejects.
  answer.catch(() => {});
  // Long enough for a search or a summary, and short enough that a sent file is still held
  // afterwards.
  await vi.advanceTimersByTimeAsync(1000);
  return answer;
}

function played(query = '') {
  const world = makeWorld(new URLSearchParams(query));
  const told: string[] = [];
  // Stages are kept in the order they were told, across all sends of this world.
  world.subscribe((event) => event.type === 'mine-send-status' && told.push(event.status.stage));
  return { world, told, mine: mockMine(world) };
}

test('a word is found inside a longer one, and a picture only by whole words', () => {
  const row = (name: string, more: Partial<FindRow> = {}): FindRow => ({
    ref: name,
    name,
    score: 0.5,
    ...more,
  });
  const rows = [
    row('Leases.pdf'),
    row('Sea.jpg', { look: { tags: ['beaches', 'sea'] }, modifiedAt: '2025' }),
    row('Seal.jpg', { look: { tags: ['seal'] }, modifiedAt: '2026' }),
    row('The lease, signed.pdf', { score: 0.9 }),
  ];
  const refs = (found: { row: FindRow }[]) => found.map(({ row }) => row.ref);
  // "my" is left out, so both files match one word, "lease", and the higher score of 0.9 decides
  // the order.
  expect(refs(find(rows, 'my lease'))).toEqual(['The lease, signed.pdf', 'Leases.pdf']);
  // The words become "beache" and "sea", as the tag "beaches" does too. Seal.jpg is newer, but
  // "seal" isn't the whole word "sea".
  expect(refs(findVisual(rows, 'the beaches, seas'))).toEqual(['Sea.jpg']);
  // With every word left out each count is 0, and rows without a match are dropped.
  expect(find(rows, 'the of my')).toEqual([]);
});

test('a search finds what the person’s files say, and shows the line that says it', async () => {
  const { mine } = played();
  const { rows, cut, complete } = await soon(mine.search('washing guarantee', 1));
  expect(rows[0]).toMatchObject({
    name: 'Washing machine guarantee.pdf',
    why: [{ k: 'name' }, { k: 'content' }],
  });
  expect(rows[0]!.snippet!.length).toBeLessThanOrEqual(160);
  // A confident match cuts the list down to a single row.
  expect([cut, complete]).toEqual([{ shown: 1, how: 'confident' }, true]);
  expect((await soon(mine.search('zebra', 2))).rows).toEqual([]);
  expect((await soon(mine.search('all my photos', 3))).allOf).toBe(true);
  const file = await soon(mine.candidateFile!(rows[0]!.ref));
  // The file made for a row must have just the size that the row promised.
  expect([file!.type, file!.file.size]).toEqual(['application/pdf', rows[0]!.sizeBytes]);
});

test('of a large set, two files are kept back on every page', async () => {
  const page: DemoGlobals = {};
  const { verbs, row } = bigSet({ count: 40 }, page);
  // Nothing has been asked yet, so even a valid ref has no row.
  expect(row('big-5')).toBeNull();
  expect(await soon(verbs.all('the lease', 1))).toBeNull();
  const set = await soon(verbs.all('all my photos', 1037));
  // 40 files less the two held ones are 38.
  expect(set).toMatchObject({ key: 'all-1037-mock11', sure: 38, held: 2, kinds: { image: 38 } });
  const refs = async (from: number, limit: number) =>
    (await verbs.allPage(set!.key, 'sure', from, limit))!.rows.map(({ ref }) => ref);
  expect(await refs(3, 2)).toEqual(['big-4', 'big-5']);
  // Position 7 is skipped as well: the seventh file left is big-8.
  expect(await refs(6, 1)).toEqual(['big-8']);
  expect(await verbs.allPage(set!.key, 'possible', 0, 9)).toEqual({ rows: [], total: 0 });
  expect(await verbs.allPage('other', 'sure', 0, 9)).toBeNull();
  // Each call counts, also the one for possible files and the one with an unknown key.
  expect(page.__tmAllPages).toBe(4);
  // big-3 and big-7 are held, big-x is no number, and the last of 40 files is big-39.
  expect(await verbs.allHas(set!.key, ['big-2', 'big-3', 'big-7', 'big-x', 'big-40'])).toEqual(['big-2']);
});

test('a file can be taken back while it is checked or held, and stopped on its way', async () => {
  const { mine, told } = played();
  const [lease, passport] = await soon(
    Promise.all(['lease cellar', 'passport'].map(async (text) => (await mine.search(text, 1)).rows[0]!.ref)),
  );
  const send = (clientRequestId: string, ref = lease!, confirmed = false) =>
    mine.send!({ ref, to: { userId: BEN }, workspaceId: WS, clientRequestId, confirmed } as OwnSend);

  // Not awaited, so the clock hasn't moved and the file is still being checked.
  const checked = send('c1');
  // A second undo of the same send answers true as well, but stopped is told only once.
  expect([await mine.undo!('c1'), await mine.undo!('c1')]).toEqual([true, true]);
  await soon(checked);
  // Emptying the list lets each later check see just the stages since this one.
  expect(told.splice(0)).toEqual(['stopped']);

  await soon(send('c2'));
  // The second inside `soon` has brought this send from checking to holding, where it can still be
  // taken back.
  expect(await mine.undo!('c2')).toBe(true);
  await soon(send('c3'));
  // The hold has run out by then and the file is on its way: undo is refused, and only stop ends
  // it.
  await vi.advanceTimersByTimeAsync(4500);
  expect(await mine.undo!('c3')).toBe(false);
  await mine.stop!('c3');
  await vi.runAllTimersAsync();
  // The first two stages are of c2, the other three of c3.
  expect(told.splice(0)).toEqual(['holding', 'stopped', 'holding', 'sending', 'stopped']);

  // The passport needs a confirmation. Refused without one, it tells no stage at all, as the last
  // check shows.
  await expect(soon(send('c4', passport))).rejects.toMatchObject({ code: 'NEEDS_CONFIRM' });
  await soon(send('c5', passport, true));
  await vi.runAllTimersAsync();
  expect(told).toEqual(['holding', 'sending', 'sent']);
});

test('the room for one person shrinks with each file', () => {
  // The clock stands at 0, so the time of reset reads as a plain 40 minutes after the epoch.
  const room = sendingRoom(() => 0, 1);
  expect(sendingRoom().of({ userId: BEN }).resetsAt).toBeNull();
  room.note({ userId: BEN });
  room.note({ userId: BEN });
  expect(room.of({ userId: BEN })).toMatchObject({ files: 0, resetsAt: '1970-01-01T00:40:00.000Z' });
  // Room is counted for each receiver: files to Ben take nothing from the team.
  expect(room.of({ team: WS }).files).toBe(1);
});

test('folders are read while one looks, and their files found once they are', async () => {
  const { mine } = played('mockFresh=1');
  const [first] = (await mine.folders!())!;
  // The first look finds reading under way, with 178 of 1240 files done.
  expect(first).toMatchObject({ path: `${HOME}/Documents`, total: 1240, indexed: 178, indexing: true });
  const some = (await soon(mine.search('lease', 1))).rows.length;
  // No fake time passes in this loop; looking again is what moves the reading on.
  for (let look = 0; look < 7; look++) await mine.folders!();
  expect((await mine.folders!())[0]).toMatchObject({ indexed: 1240, indexing: false });
  expect((await soon(mine.search('lease', 2))).rows.length).toBeGreaterThan(some);

  const early = played('mockFresh=1&mockEarly=4000').mine;
  // With `mockEarly`, half of the files are ready at first, and the rest once the 4000 ms are
  // over.
  expect((await early.folders!())[0]).toMatchObject({ indexed: 620, indexing: true });
  await vi.advanceTimersByTimeAsync(4000);
  expect((await early.folders!())[0]).toMatchObject({ indexed: 1240, indexing: false });
});

test.each([
  ['cancel', null],
  ['Letters', { path: `${HOME}/Letters`, total: 64, lastIndexedAt: null }],
])('the picker answers "%s"', async (pick, answer) => {
  const { mine } = played(`mockPick=${pick}`);
  const added = await soon(mine.add!());
  if (answer) expect(added).toMatchObject(answer);
  else expect(added).toBeNull();
  await expect(soon(played('mockPick=fail').mine.add!())).rejects.toMatchObject({ code: 'TOO_BROAD' });
});

test('a name is learned for one word of the family at a time', async () => {
  const { mine } = played();
  // Both a word of the family and a name that fits are needed: here the name fails, and in the
  // next line the question.
  expect(await mine.whose!('dad’s passport', 'Nobody')).toBeNull();
  expect(await mine.whose!('the lease', 'Jonas Weber')).toBeNull();
  expect(await mine.whose!('dad’s passport', 'Jonas Weber')).toEqual({ role: 'father', name: 'Jonas Weber' });
  await mine.whose!('my husband’s passport', 'Jonas Weber');
  // Learning the husband has replaced the father, so a search for dad no longer knows whose it is.
  expect((await soon(mine.search('dad', 1))).whoseKnown).toBeUndefined();
  expect((await soon(mine.search('husband', 2))).whoseKnown).toEqual({ role: 'husband', name: 'Jonas Weber' });
});

test('files in a cloud have no small pictures, and a late file comes after 20 seconds', async () => {
  const { mine } = played('mockCloud=1&mockFileDelay=60000');
  const [row] = (await soon(mine.search('lease', 1))).rows;
  expect(await mine.thumbnail(row!.ref)).toBeNull();
  let file: unknown;
  // Awaiting this here would hang, as the clock moves only in the lines below.
  void mine.candidateFile!(row!.ref).then((found) => (file = found));
  // The delay asked for is 60 seconds, yet the file comes after 20: one millisecond before that
  // there is nothing.
  await vi.advanceTimersByTimeAsync(19_999);
  expect(file).toBeUndefined();
  await vi.advanceTimersByTimeAsync(2);
  await vi.waitFor(() => expect(file).toBeTruthy());
  expect(await played().mine.candidateFile!('nothing')).toBeNull();
});
