/*
 * Runs the demo's second looks, folder sharing and trial searches against a fresh sample world,
 * mostly on a fake clock. Calls go through the host that `installAgainAndTry` returns, and the
 * results are then read back from the shared world: its offers, its folders and the ask's own
 * target. A look ends only when a test advances the time, so the order of call, advance and check
 * matters. The smaller tests call `findFor` and `score` directly, without a world.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ReceivedAsk, ReceivedStatus } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { docxText } from '../../thread/previews/docx-text.ts';
import { BEN, FIRM, HOME, MAC, PC, STUDIO, WS } from '../world/cast.ts';
import { fileOffer, receivedAsk } from '../world/make-asks.ts';
import { makeWorld } from '../world/make-world.ts';
import { sampleBytes } from '../world/sample-bytes.ts';
import { installAgainAndTry } from './again-and-try.ts';
import { score } from './corpus.ts';
import { findFor } from './new-list.ts';

// The fake clock holds `Date` still as well, which lets a test compare a stored moment with `new
// Date()` exactly.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Ben has asked, and the person's computers have looked once. */
function asked(query = '', status: ReceivedStatus = 'SEARCHED') {
  const world = makeWorld(new URLSearchParams(query));
  const ask = receivedAsk(world, BEN, 'the board minutes', { status });
  world.st.received.unshift(ask);
  // `names` is a function because the lists change while a test runs; before any offer there is no
  // entry, and `namesOf` then gives an empty list.
  return { world, ask, host: installAgainAndTry(world), names: () => namesOf(world.offers.get(ask.target.id)) };
}
const namesOf = (lists: readonly { candidates: { name: string }[] }[] = []) =>
  lists.flatMap(({ candidates }) => candidates.map(({ name }) => name));

test('a second look takes the place of the first one of the same computer', async () => {
  const { world, ask, host, names } = asked();
  const old = world.candidate({ ref: 'x', name: 'From the PC.pdf' }, world.now());
  // This list belongs to the PC, while the looks below answer for the Mac, so it has to survive
  // both of them.
  fileOffer(world, ask, { agent: PC, candidates: [old] }, world.now());
  await host.lookAgain(ask, 'it’s called the “Harbour” plan');
  // Without words this look finds the board minutes. Nothing called Harbour may show up at the
  // end, since the later look counts.
  await host.lookAgain(ask, null);
  expect(ask.target.lookAgain!.at).toBe(new Date().toISOString());
  // A look takes 2200 ms: one millisecond earlier only the PC's list is there.
  await vi.advanceTimersByTimeAsync(2199);
  expect(names()).toEqual(['From the PC.pdf']);
  await vi.advanceTimersByTimeAsync(1);
  expect(names()).toEqual(['From the PC.pdf', 'Board minutes, Protokoll.pdf']);
  // Whoever waits for it sees that it has ended.
  const last = ask.target.offers.find(({ agentDeviceId }) => agentDeviceId === MAC)!;
  expect(Date.parse(last.searchedAt)).toBeGreaterThan(Date.parse(ask.target.lookAgain!.at));
  expect(ask.target.status).toBe('OFFERED');
});

test('a look waits for a computer that is off, and one that is held never ends', async () => {
  const off = asked('mockLook=off');
  await off.host.lookAgain(off.ask, 'plan');
  await vi.advanceTimersByTimeAsync(5000);
  // Time alone doesn't start a look for a computer that is off. It stays in `waiting` until
  // `comeOn`, and only then do its 2200 ms run.
  expect([off.names(), off.host.looks.waiting.size]).toEqual([[], 1]);
  off.host.looks.comeOn();
  await vi.advanceTimersByTimeAsync(2200);
  expect(off.names()).toEqual(['Plan.pdf', 'Plan (draft).docx']);

  const held = asked('mockLook=held');
  await held.host.lookAgain(held.ask);
  // Every timer is run out here, so the empty list means that no end is scheduled at all, not that
  // it is merely late.
  await vi.runAllTimersAsync();
  expect([held.names(), typeof held.ask.target.lookAgain?.at]).toEqual([[], 'string']);
});

test('an answered ask isn’t looked for again', async () => {
  const { ask, host } = asked('', 'DECLINED');
  await expect(host.lookAgain(ask)).rejects.toMatchObject({ status: 409 });
  const unknown = { ...ask, target: { ...ask.target, id: 'other' } };
  await expect(host.lookAgain(unknown)).rejects.toThrow('no such request');
  const open = asked();
  await open.host.lookAgain(open.ask);
  // The ask is answered while the look is still under way, so what it finds must be dropped when
  // its time is up.
  open.ask.target.status = 'DECLINED';
  await vi.runAllTimersAsync();
  expect(open.names()).toEqual([]);
});

test.each([
  ['the tax return', 'x', 'Tax return.pdf'],
  ['It’s called The Lease', 'x', 'The Lease.pdf'],
  ['a '.repeat(40), 'x', `A${' a'.repeat(29)} .pdf`],
  ['', 'photos of the day', 'Offsite pictures.zip'],
  ['', 'x', 'Board minutes, Protokoll.pdf'],
])('whoever looks for "%s"', (words, text, first) => {
  // In the last two rows there are no words, so the text of the ask decides: "photos" leads to the
  // archive, and "x" to the board minutes.
  expect(findFor({ text }, words, 5)[0]!.name).toBe(first);
});

test('a file that another look has found says what its row says', async () => {
  // Nothing in this test moves a clock forward, so the real one has to run while the bytes are
  // made.
  vi.useRealTimers();
  const { world } = asked();
  const draft = findFor({ text: 'x' }, 'the harbour plan', 5).find(({ name }) => name.endsWith('.docx'))!;
  const { bytes } = await sampleBytes(world, draft);
  expect(docxText(bytes)).toContain(draft.snippet);
});

test('a letter with the number comes once more, under the ref that it had', () => {
  // The two new files carry the moment 5 in their refs, whereas the letter keeps its fixed `r2`.
  // In "reindeer" the same letters are in lower case and inside a word, so they don't count.
  expect(findFor({ text: 'our EIN' }, 'letter', 5).map(({ ref }) => ref)).toEqual(['w-5', 'w2-5', 'r2']);
  expect(findFor({ text: 'our reindeer' }, 'letter', 5)).toHaveLength(2);
});

test('a folder that is shared for an ask is read, and then looked into', async () => {
  const { world, ask, host, names } = asked();
  // Not awaited yet: the promise settles only once the fake clock has moved 250 ms, so awaiting it
  // here would hang.
  const shared = host.shareFolderForAsk(ask);
  await vi.advanceTimersByTimeAsync(250);
  expect(await shared).toMatchObject({ already: false, at: null, folder: { total: 312, workspaceIds: [WS] } });
  await vi.advanceTimersByTimeAsync(2499);
  // 286 of the 312 files are in, and the last 26 follow with the next millisecond. Only after that
  // does the look take its own 2200 ms.
  expect(world.st.folders[0]).toMatchObject({ indexed: 286, indexing: true });
  await vi.advanceTimersByTimeAsync(1);
  expect(world.st.folders[0]).toMatchObject({ indexed: 312, indexing: false });
  await vi.advanceTimersByTimeAsync(2200);
  expect(names()).toHaveLength(1);

  // A firm isn't let in by the way.
  const firm = { ...ask, via: 'connection', connection: { id: FIRM } } as ReceivedAsk;
  // A deep copy, because a change made in place would alter both sides of the comparison below.
  const before = structuredClone(world.st.folders);
  const again = host.shareFolderForAsk(firm);
  await vi.runAllTimersAsync();
  expect(await again).toMatchObject({ already: true, firmMissing: true });
  expect(world.st.folders).toEqual(before);
});

test('only what was suggested can be shared by its path', async () => {
  const { world, host } = asked();
  const [first, ...others] = await host.suggestFolders();
  await expect(host.shareSuggestedFolder('/etc')).rejects.toMatchObject({ code: 'NOT_SUGGESTED' });
  await host.shareSuggestedFolder(first!.path, { workspaceIds: [WS] });
  expect(await host.suggestFolders()).toEqual(others);
  await vi.advanceTimersByTimeAsync(8 * 350);
  // `toMatchObject` also compares the length of an array, so this proves that the refused path
  // left no folder behind.
  expect(world.st.folders).toMatchObject([{ path: first!.path, indexing: false, workspaceIds: [WS] }]);
});

test('one tries what others would get', async () => {
  vi.useRealTimers();
  const { world, host } = asked();
  const folder = (more: Partial<FolderRule>): FolderRule[] => [
    {
      path: `${HOME}/Documents`,
      name: 'Documents',
      audience: 'team',
      mode: 'ask',
      workspaceIds: [WS],
      ...more,
    } as FolderRule,
  ];
  const tried = async (more: Partial<FolderRule>, asUserId?: string) => {
    // The rule is replaced for each case, so no case builds on the one before.
    world.st.folders = folder(more);
    const { hits } = await host.trySearch('lease', { workspaceId: WS, ...(asUserId && { asUserId }) });
    return hits.map(({ verdict, skipWhy }) => skipWhy ?? verdict)[0];
  };
  expect(await tried({})).toBe('offer');
  // A folder that is never shared gives no hit at all, rather than a hit with the verdict "skip";
  // hence undefined.
  expect(await tried({ mode: 'never' })).toBeUndefined();
  expect(await tried({ workspaceIds: [STUDIO] })).toBe('other-team');
  expect(await tried({ audience: { people: [BEN] } })).toBe('not-in-audience');
  expect(await tried({ audience: { people: [BEN] } }, BEN)).toBe('offer');
});

test('each further match adds a little', () => {
  const weights = new Map([
    ['tax', 1],
    ['return', 0.8],
  ]);
  // "tax" gives 1. "returns" begins with "return", so the sum becomes max(1, 0.8) + 1/10 = 1.1. In
  // the other order it would be 1 + 0.08.
  expect(score(weights, ['tax', 'returns'])).toBeCloseTo(1.1);
  expect(score(weights, ['zebra'])).toBe(0);
});
