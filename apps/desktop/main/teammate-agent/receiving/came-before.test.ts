/*
 * Checks two ways to the same memory: cameBefore, which keeps it through the agent's store, and
 * cameTogether, which reads came.json and received.json from a folder for each person. The first
 * test keeps the store in a string, the others use real files. Digests are one digit repeated 64
 * times, and the lists hold their first 16 digits.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { cameBefore, cameTogether } from './came-before.ts';
import type { KeptFile } from './into-downloads.ts';

test('what others have sent keeps its place also once the list of received files is shorter', async () => {
  let written = '{"files":[]}';
  const core = {
    person: { userId: 'ada' },
    store: async () => {
      const kept = {
        value: JSON.parse(written) as object,
        // Kept as text and parsed anew by each store call, so the second cameBefore sees only what
        // the first has really written.
        keep: async () => void (written = JSON.stringify(kept.value)),
      };
      return kept;
    },
  } as unknown as AgentCore;
  const file = (digit: string) => ({ from: 'ben', sha256: digit.repeat(64) }) as KeptFile;
  // The received list has the newest file first, so this gives the digests of 1, 2 and 3 in that
  // order, and writes them down at once.
  const first = (await cameBefore(core, ['3', '2', '1'].map(file))).fromOthers();
  // Only file 3 is still in the received list; 1 and 2 can come from the store alone. File 4 has
  // to go to the end, since the places before it must not move.
  const later = await cameBefore(core, [file('3')]);
  await later.note(file('4'));
  expect(later.fromOthers()).toEqual([...first, '4'.repeat(16)]);
});

test('what came together is known without an agent, for each person of the computer', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-came-'));
  const digest = (digit: string) => digit.repeat(64);
  const received = [{ entries: [{ sha256: digest('1') }, { sha256: digest('2') }] }, { sha256: digest('3') }];
  for (const person of ['ada', 'ben', 'keys']) mkdirSync(join(folder, person));
  writeFileSync(join(folder, 'ada/received.json'), JSON.stringify(received));
  writeFileSync(join(folder, 'ben/came.json'), JSON.stringify({ files: [digest('4').slice(0, 16)] }));
  // A list cut off in the middle counts as empty, and ben's other list is still read.
  writeFileSync(join(folder, 'ben/received.json'), '[{"sha');
  const cameWith = await cameTogether(folder);
  // One row for each page, with the answers for files 2 and 3. Page 4 is known only by its digest,
  // so nothing belongs to it; page 5 never came, so there is no function to ask and the result is
  // undefined.
  const others = ['1', '3', '4', '5'].map((page) =>
    ['2', '3'].map((file) => cameWith(digest(page))?.(digest(file))),
  );
  expect(others).toEqual([
    [true, false],
    [false, true],
    [false, false],
    [undefined, undefined],
  ]);
  rmSync(folder, { recursive: true });
});

test('what was fetched from another computer of the person belongs together, but not with a page of somebody else', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-came-'));
  const place = join(folder, 'ada/came.json');
  mkdirSync(join(folder, 'ada'));
  const digest = (digit: string) => digit.repeat(64);
  const [page, film, passedOn, strangers, sentByBen, longAgo] = ['1', '2', '3', '4', '5', '6'].map(digest);
  const core = {
    person: { userId: 'ada' },
    store: async () => {
      // Whose it was, an older list doesn't tell.
      const kept = {
        value: { files: [longAgo!.slice(0, 16)] },
        // Written to where cameTogether looks, so the test covers the way from one to the other.
        keep: async () => writeFileSync(place, JSON.stringify(kept.value)),
      };
      return kept;
    },
  } as unknown as AgentCore;
  const file = (from: string, sha256?: string) => ({ from, sha256 }) as KeptFile;
  const came = await cameBefore(core, [file('ada', page)]);
  for (const one of [film, passedOn, longAgo]) await came.note(file('ada', one));
  for (const one of [strangers, sentByBen]) await came.note(file('ben', one));
  // This one was also noted as the person's own, but having been heard of as somebody else's on
  // another computer outweighs that.
  await came.heard([passedOn!.slice(0, 16)]);
  const cameWith = await cameTogether(folder);
  // Only the first page is surely the person's own. The one from long ago stands in a list without
  // "elsewhere", so it is treated as possibly somebody else's, although it was fetched from an own
  // computer later.
  const shows = [page, passedOn, strangers, longAgo].map((one) => cameWith(one!)!(film!));
  expect([...shows, cameWith(page!)!(sentByBen!)]).toEqual([true, false, false, false, false]);
  rmSync(folder, { recursive: true });
});

test('what came together is read again only when something has come since', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-came-'));
  mkdirSync(join(folder, 'ada'));
  const note = (files: string[]) => writeFileSync(join(folder, 'ada/came.json'), JSON.stringify({ files }));
  const [first, second] = ['1', '2'].map((digit) => digit.repeat(16)) as [string, string];
  note([first]);
  const cameWith = await cameTogether(folder);
  // The very same function comes back while inode, time and size of the lists are unchanged.
  expect(await cameTogether(folder)).toBe(cameWith);
  note([first, second]);
  // The function from before keeps answering from what it had read. The longer list has another
  // size, so the change is noticed even if both writes bear the same time.
  expect([cameWith(second), (await cameTogether(folder))(second)]).toEqual([null, expect.any(Function)]);
  rmSync(folder, { recursive: true });
});
