/*
 * Tests a move between two disks, where no hard link can be made and the file is copied. It is
 * left out where the machine offers no second disk.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hashOf } from '../hash-of.ts';
import { moveFile } from './move-file.ts';

vi.mock('../hash-of.ts', { spy: true });

const MEMORY = '/dev/shm';
const hasOtherDisk = existsSync(MEMORY) && statSync(MEMORY).dev !== statSync(tmpdir()).dev;

test.runIf(hasOtherDisk)('a file that is saved on its way to another disk stays where it is', async () => {
  const [here, there] = [tmpdir(), MEMORY].map((disk) => mkdtempSync(join(disk, 'lx-move-')));
  onTestFinished(() => [here!, there!].forEach((folder) => void rmSync(folder, { recursive: true })));
  const [from, to] = [join(here!, 'Lease.txt'), join(there!, 'Lease.txt')];
  writeFileSync(from, 'first');
  // The old place is hashed first and saved right after, so both hashes still agree and only the
  // comparison of states in leave can notice.
  vi.mocked(hashOf).mockImplementationOnce(async (path) => {
    const hash = await hashOf(path);
    writeFileSync(from, 'saved');
    return hash;
  });
  await expect(moveFile(from, to)).rejects.toMatchObject({ code: 'FILE_CHANGED' });
  expect([readFileSync(from, 'utf8'), existsSync(to)]).toEqual(['saved', false]);

  // Works only because the failed move has removed its copy: the new place must be free.
  await moveFile(from, to);
  expect([existsSync(from), readFileSync(to, 'utf8')]).toEqual([false, 'saved']);
});
