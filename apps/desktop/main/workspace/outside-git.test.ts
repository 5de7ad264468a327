/*
 * Runs a store on a real temporary folder and checks that the rights of its hidden folder follow
 * from who may write in the workspace, both for a folder found there and for one made anew.
 */
import { chmodSync, existsSync, mkdirSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { LocalStore } from './local-store.ts';

// With 0o2775 the group may write and others may not: 0o700 | 0o070 gives 0o770.
test.skipIf(process.platform === 'win32').each([
  ['one person', 0o755, 0o700],
  ['a group', 0o2775, 0o770],
  ['everybody', 0o777, 0o777],
])('what pages said before is open to whoever may write in the workspace: %s', async (_who, rights, kept) => {
  const root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  chmodSync(root, rights);
  const hidden = join(root, '.lumivex');
  // An earlier start has left it open.
  mkdirSync(hidden);
  chmodSync(hidden, 0o755);
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  for (const words of ['first', 'second']) await store.write('page.html', words);
  expect(statSync(hidden).mode & 0o777).toBe(kept);
  // As `git clean -fdx` does, while the program runs.
  rmSync(hidden, { recursive: true });
  await store.appPath('comments');
  expect(statSync(hidden).mode & 0o777).toBe(kept);
  expect(existsSync(join(hidden, '.gitignore'))).toBe(true);
  rmSync(root, { recursive: true });
});
