/*
 * Moves a shared page while atomicWrite fails for want of room, and checks that ShareRecords still
 * saves the new place.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import * as files from '../files/atomic-write.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { type ShareRecord, ShareRecords } from './records.ts';

vi.mock('../files/atomic-write.ts', async (original) => {
  const real = await original<typeof files>();
  return { ...real, atomicWrite: vi.fn(real.atomicWrite) };
});

test('a page that is renamed on a full disk stays shared', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-shares-'));
  const records = new ShareRecords(new LocalStore(root, { moveToTrash: async () => {} }));
  const itemRel = 'Trip/A long name.html';
  await records.save({ v: 1, shareId: 's', side: 'sent', itemRel, title: 'Boats' } as ShareRecord);
  // The first path is longer than the one before (30 characters after 21), the second shorter (6).
  // A rest of the old text left behind the shorter record would break its JSON, and all() would
  // drop the share.
  for (const to of ['Journey along the coast/B.html', 'C.html']) {
    vi.mocked(files.atomicWrite).mockRejectedValueOnce(Object.assign(new Error('full'), { code: 'ENOSPC' }));
    await records.moved((await records.all())[0]!.itemRel, to);
    expect(await records.all()).toMatchObject([{ itemRel: to, title: 'Boats' }]);
  }
  rmSync(root, { recursive: true });
});
