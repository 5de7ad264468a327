/*
 * Runs `toTakeBack` on a real folder tree, with and without things that others have added to the
 * new folder.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { toTakeBack } from './take-back.ts';

test.each([
  ['nobody has put anything into it', [], ['Site']],
  ['somebody has put a page beside its own', ['Site/Notes.html'], ['Site/index.html', 'Site/media/a.png']],
  ['somebody has made a folder in it', ['Site/Plans/'], ['Site/index.html', 'Site/media/a.png']],
])('a folder that can’t be whole goes, but for what is others’: %s', async (_, others, gone) => {
  const root = mkdtempSync(join(tmpdir(), 'lx-take-back-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const own = ['Site/index.html', 'Site/media/a.png'];
  mkdirSync(join(root, 'Site/media'), { recursive: true });
  // A trailing slash stands for an empty folder.
  for (const path of [...own, ...others])
    if (path.endsWith('/')) mkdirSync(join(root, path));
    else writeFileSync(join(root, path), 'x');
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  // `Site/media` isn't in `own` but counts as own, since a file of `own` lies in it. `Site/Plans`
  // holds none, so the answer falls back to single files, without `Site/media`.
  expect((await toTakeBack(store, 'Site', own)).sort()).toEqual(gone);
});
