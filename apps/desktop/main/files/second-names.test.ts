/*
 * Plays Windows on any system: the disk really holds "GIT~1", but the listing calls it ".git", and
 * `process.platform` is replaced for the test. `findInside` has to notice that a name which opens
 * something is missing from the listing.
 */
import * as fs from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { findInside } from './inside-folder.ts';

// As on Windows: what is stored as ".git" is found as "GIT~1", too, and listed once.
vi.mock('node:fs', async (original) => {
  const actual = await original<typeof fs>();
  const readdirSync = (path: string) =>
    actual.readdirSync(path).map((name) => (name === 'GIT~1' ? '.git' : name));
  return { ...actual, readdirSync };
});

afterEach(() => void vi.unstubAllGlobals());

test('a hidden folder isn’t reached by the second name that Windows gives it; names that people write are', () => {
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }));
  const root = fs.mkdtempSync(join(tmpdir(), 'lx-names-'));
  for (const folder of ['GIT~1/hooks', 'Draft~2']) fs.mkdirSync(join(root, folder), { recursive: true });
  for (const rel of ['GIT~1', 'GIT~1/hooks/pre-commit'])
    expect(() => findInside(root, rel), rel).toThrow('second name');
  // Nothing is stored under this name yet, so there is no second name to refuse, and a new file
  // may be called that.
  expect(findInside(root, 'Draft~2/Plan~1.html').facts).toBeNull();
  expect(findInside(root, 'Draft~2').facts?.isDirectory()).toBe(true);
  fs.rmSync(root, { recursive: true });
});
