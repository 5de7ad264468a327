import { mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { isWrittenByOthers, noteStrangers } from './written-by-others.ts';

vi.mock('node:fs/promises', async (original) => {
  const files = await original<typeof import('node:fs/promises')>();
  return { ...files, readFile: vi.fn(files.readFile) };
});

test('a page that others have sent stays theirs when its notes can’t be read for a moment', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  await store.write('Plan.html', '<p>Come!</p>');
  await noteStrangers(store, ['Plan.html']);
  const read = vi.mocked(readFile).getMockImplementation()!;
  vi.mocked(readFile).mockImplementation(async (path, ...more) => {
    if (String(path).endsWith('came.txt')) throw Object.assign(new Error('in use'), { code: 'EBUSY' });
    return read(path, ...more);
  });
  await expect(store.versions.noteOrigin('Plan.html', ['1'])).rejects.toThrow('in use');
  vi.mocked(readFile).mockImplementation(read);
  expect(await isWrittenByOthers(store, 'Plan.html')).toBe(true);
});
