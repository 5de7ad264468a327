import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type CameWith, LocalStore } from '../workspace/local-store.ts';
import { takingAlong } from './written-by-others.ts';

const stranger: CameWith = () => () => false;

test.each([
  [undefined, true, 0],
  [async () => stranger, false, 1],
])('the versions of a page are read only where others have sent something', async (cameWith, may, reads) => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  writeFileSync(join(folder, 'Plan.html'), '<img src="sea.png">');
  writeFileSync(join(folder, 'sea.png'), 'sea');
  await store.versions.keepAlways('Plan.html', Buffer.from('<img src="sea.png">'), 1);
  const read = vi.spyOn(store.versions, 'digest');
  expect(await takingAlong(store)('Plan.html', 'sea.png')).toBe(may);
  expect(read).toHaveBeenCalledTimes(reads);
});
