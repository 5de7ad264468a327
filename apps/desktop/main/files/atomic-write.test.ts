/*
 * Runs the writing, copying and moving of files on a real disk, in a folder made for one test and
 * removed after it. Several cases read back the folder's listing as well as the content, because a
 * temporary sibling left behind is as much a failure as a lost text. Only the retries work with a
 * made-up rename and sleep.
 */
import { statSync } from 'node:fs';
import {
  chmod,
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  readlink,
  rm,
  stat,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { atomicWrite, copyNew, moveNew, moveOver, renameRetrying, writeNew } from './atomic-write.ts';

let folder: string;
// `sweepOnce` remembers folders for as long as the process lives, so the sweeping test needs a
// folder that no earlier write has touched.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lumivex-'));
});
afterEach(() => rm(folder, { recursive: true }));

test('a write that is stopped before the move leaves the old file and nothing else', async () => {
  const path = join(folder, 'a.html');
  await atomicWrite(path, 'old');
  const stopped = atomicWrite(path, 'new', {
    beforeMove: async () => {
      expect(await readFile(path, 'utf8')).toBe('old');
      throw new Error('changed');
    },
  });
  await expect(stopped).rejects.toThrow('changed');
  await expect(atomicWrite(join(folder, 'none', 'a.html'), 'new')).rejects.toThrow('ENOENT');
  expect(await readFile(path, 'utf8')).toBe('old');
  expect(await readdir(folder)).toEqual(['a.html']);
});

test.runIf(process.platform === 'linux')(
  'nothing holds on to a file that was replaced, or wasn’t',
  async () => {
    const path = join(folder, 'a.html');
    const refuse = () => {
      throw new Error('changed');
    };
    // Linux lists the open descriptors of a process here as links, which still begin with the old
    // path once the file is deleted. A descriptor that was closed since the listing can't be read
    // and counts as not held.
    const held = async () => {
      const open = (await readdir('/proc/self/fd')).map((name) =>
        readlink(`/proc/self/fd/${name}`).catch(() => ''),
      );
      return (await Promise.all(open)).filter((file) => file.startsWith(folder));
    };
    for (const text of ['one', 'two', 'three']) await atomicWrite(path, text);
    await expect(atomicWrite(path, 'four', { lastLook: refuse })).rejects.toThrow('changed');
    // `atomicWrite` starts the closing without waiting for it, so a descriptor may outlive the
    // call for a moment.
    await expect.poll(held).toEqual([]);
    expect(await readFile(path, 'utf8')).toBe('three');
  },
);

test('a file that is replaced stays as open to others as it was', async () => {
  const path = join(folder, 'a.html');
  await writeFile(path, 'old');
  // Under a umask of 022 a file created with 0o666 gets 0o644, so the first round only passes if
  // the bits are set again after the opening.
  for (const mode of [0o666, 0o600]) {
    await chmod(path, mode);
    await atomicWrite(path, 'new', { mode: (await stat(path)).mode });
    expect((await stat(path)).mode & 0o777).toBe(mode);
  }
});

test('the first write in a folder removes what killed writes have left there, and nothing else', async () => {
  const names = ['.a.html.lx-0123456789ab.tmp', '.b.html.lx-0123456789ab.tmp', '.note.lx-mine.tmp'];
  for (const name of names) await writeFile(join(folder, name), '');
  // These two now date from 1970, far past the hour after which a sibling counts as abandoned. The
  // second name stays because it is fresh, the third because "mine" is not twelve hex digits.
  for (const name of [names[0]!, names[2]!]) await utimes(join(folder, name), 1, 1);
  await atomicWrite(join(folder, 'a.html'), 'new');
  await expect.poll(async () => (await readdir(folder)).sort()).toEqual([names[1], names[2], 'a.html']);
});

test('a new file never replaces one that is there', async () => {
  const [taken, source] = [join(folder, 'taken'), join(folder, 'source')];
  await writeFile(source, 'mine');
  expect(await writeNew(taken, 'theirs')).toBe(true);
  expect([await writeNew(taken, 'x'), await copyNew(source, taken), await moveNew(source, taken)]).toEqual([
    false,
    false,
    false,
  ]);
  expect(await readFile(taken, 'utf8')).toBe('theirs');
  expect(await moveNew(source, join(folder, 'free'))).toBe(true);
  expect((await readdir(folder)).sort()).toEqual(['free', 'taken']);
});

// The waits double from 10 ms up to 400: 10 + 20 + 40 + 80 + 160 + 320 = 630, and six more of 400
// make 3030. After eleven waits the sum is 2630, still below the budget of 3000, so a twelfth
// follows and the thirteenth try is the last.
test.each([
  { windows: true, code: 'EBUSY', tries: 13, slept: 3030 },
  { windows: true, code: 'ENOENT', tries: 1, slept: 0 },
  { windows: false, code: 'EBUSY', tries: 1, slept: 0 },
])(
  'a move that fails with $code is tried $tries times (Windows: $windows)',
  async ({ windows, code, tries, slept }) => {
    let tried = 0;
    let waited = 0;
    const moving = renameRetrying('a', 'b', {
      windows,
      rename: async () => {
        tried++;
        throw Object.assign(new Error(code), { code });
      },
      sleep: async (ms) => {
        waited += ms;
      },
    });
    await expect(moving).rejects.toThrow(code);
    expect([tried, waited]).toEqual([tries, slept]);
  },
);

const MEMORY = '/dev/shm';
/**
 * Within one disk a plain rename succeeds, and the copying in `acrossDisks` would go untested.
 */
const hasOtherDisk = statSync(MEMORY, { throwIfNoEntry: false })?.dev !== statSync(tmpdir()).dev;

test.runIf(process.platform === 'linux' && hasOtherDisk)(
  'files and folders also get to another disk, and replace nothing there unasked',
  async () => {
    const other = await mkdtemp(join(MEMORY, 'lumivex-'));
    try {
      await mkdir(join(folder, 'Trip/media'), { recursive: true });
      await writeFile(join(folder, 'Trip/media/sea.png'), 'sea');
      await writeFile(join(folder, 'a.html'), 'mine');
      await writeFile(join(other, 'a.html'), 'theirs');
      // A folder can't be hard-linked and the rename fails with EXDEV, so a hidden copy is made on
      // the other disk and renamed there; only then does the source go.
      expect(await moveNew(join(folder, 'Trip'), join(other, 'Trip'))).toBe(true);
      expect(await readFile(join(other, 'Trip/media/sea.png'), 'utf8')).toBe('sea');
      expect(await moveNew(join(folder, 'a.html'), join(other, 'a.html'))).toBe(false);
      expect(await readFile(join(other, 'a.html'), 'utf8')).toBe('theirs');
      await moveOver(join(folder, 'a.html'), join(other, 'a.html'));
      expect(await readFile(join(other, 'a.html'), 'utf8')).toBe('mine');
      expect([await readdir(folder), (await readdir(other)).sort()]).toEqual([[], ['Trip', 'a.html']]);
    } finally {
      await rm(other, { recursive: true });
    }
  },
);
