import { mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { keptCopies, noteKeptCopy } from './kept-copies.ts';

vi.mock('node:fs/promises', async (original) => {
  const files = await original<typeof import('node:fs/promises')>();
  return { ...files, readFile: vi.fn(files.readFile) };
});

test('what others have sent stays theirs when the list of it can’t be read for a moment', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-kept-copies-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  await noteKeptCopy(store, [], ['a']);
  vi.mocked(readFile).mockRejectedValueOnce(Object.assign(new Error('in use'), { code: 'EBUSY' }));
  await expect(noteKeptCopy(store, [], ['b'])).rejects.toThrow('in use');
  expect(await keptCopies(store)).toEqual([['a']]);
});
