/*
 * Checks that copies land in their destination folder even when it is renamed while they are being
 * made. Each row brings items in its own way, by a copy within the workspace or an import from
 * outside, and the same steps then compare the answer and the workspace's top level. A renamed
 * folder must be followed, not made again under its old name.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WAITING_COPIES } from './import-items.ts';
import { LocalStore } from './local-store.ts';

test.each<[what: string, bring: (store: LocalStore, outside: string) => Promise<unknown>, answer: unknown]>([
  ['is copied', (store) => store.copy('Notes', 'Archive/Notes'), { rel: 'Archive 2026/Notes', leftOut: 0 }],
  [
    'comes from elsewhere',
    (store, outside) => store.importFrom([join(outside, 'Notes'), join(outside, 'b.txt')], 'Archive'),
    ['Archive 2026/Notes', 'Archive 2026/b.txt'],
  ],
])('what %s lands in its folder, also when that gets another name meanwhile', async (_, bring, answer) => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-import-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [root, outside] = [join(folder, 'workspace'), join(folder, 'outside')];
  for (const place of [root, outside]) {
    mkdirSync(join(place, 'Notes'), { recursive: true });
    writeFileSync(join(place, 'Notes/a.txt'), 'a');
    writeFileSync(join(place, 'b.txt'), 'b');
  }
  mkdirSync(join(root, 'Archive'));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const { appPath } = store;
  // Copies ask for their waiting place after they have begun to follow the destination, so the
  // rename falls right in between. It happens once: for the second imported item, Archive no
  // longer exists.
  vi.spyOn(store, 'appPath').mockImplementation(async (...names) => {
    if (names[0] === WAITING_COPIES && (await store.exists('Archive')))
      await store.rename('Archive', 'Archive 2026');
    return appPath.apply(store, names);
  });
  expect(await bring(store, outside)).toEqual(answer);
  expect(readdirSync(root).sort()).toEqual(['.lumivex', 'Archive 2026', 'Notes', 'b.txt']);
});
