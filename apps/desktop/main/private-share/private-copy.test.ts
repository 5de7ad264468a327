import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { landCopy } from './private-copy.ts';

test('a copy for which the disk has no room leaves no folder, however often it is tried', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-copy-'));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const files = new Map(['a.txt', 'b.txt'].map((name) => [name, Buffer.from(name)]));
  const received = {
    manifest: { sender: { userId: 'u', name: 'Ben' } },
    entries: { files, comments: new Map(), forms: new Map(), answers: new Map() },
  } as unknown as ReadPackage;
  const land = () => landCopy({ store } as Parameters<typeof landCopy>[0], received, 'Ben', 'Plan');
  const write = vi.spyOn(store, 'write');
  const copies = join(root, 'Private copies', 'From Ben');
  await land();
  for (let round = 0; round < 2; round++) {
    write.mockResolvedValueOnce({} as never).mockRejectedValueOnce(new Error('ENOSPC'));
    await expect(land()).rejects.toThrow('ENOSPC');
    expect(readdirSync(copies)).toEqual(['Plan']);
  }
  expect(readdirSync(join(copies, 'Plan'))).toEqual(['a.txt', 'b.txt']);
  rmSync(root, { recursive: true });
});
