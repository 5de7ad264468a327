/*
 * Checks that `entryOf` notices a file rewritten halfway through reading when no digest was given:
 * the undisturbed read yields the full size, the disturbed one is rejected with "changed".
 */
import { mkdtemp, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { entryOf } from './file-entries.ts';

test('a file that is written anew while it is read isn’t sent, also where nobody knew its digest', async () => {
  const place = await mkdtemp(join(tmpdir(), 'lx-file-entries-'));
  try {
    const path = join(place, 'film');
    const sizeBytes = 5 * 1024 * 1024;
    await writeFile(path, Buffer.alloc(sizeBytes, 1));
    // The rewrite keeps the size at 5 MiB, so only the modification time, set far back here, can
    // give it away.
    await utimes(path, 1, 1);
    const read = async (between = async () => {}) => {
      let length = 0;
      for await (const piece of entryOf({ path, sizeBytes, sha256: '' }).pieces()) {
        if (!length) await between();
        length += piece.length;
      }
      return length;
    };
    expect(await read()).toBe(sizeBytes);
    const rewritten = read(() => writeFile(path, Buffer.alloc(sizeBytes, 2)));
    await expect(rewritten).rejects.toMatchObject({ code: 'changed' });
  } finally {
    await rm(place, { recursive: true });
  }
});
