/*
 * Checks that a page's picture counts only while both files have the same time, and that asking
 * for a picture respects private folders without listing any. Both tests put pages and pictures
 * straight on the disk and set their times by hand, so no picture has to be sent through the
 * routes.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ApiCall } from '../../desktop/main/local-api/api-call.ts';
import { APP_DIR, LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { keepPrivate } from '../sharing/private-folders.ts';
import { withoutClosed } from '../sharing/private-routes.ts';
import { asSeen } from '../sharing/seen-store.ts';
import { openWorkspace } from './sample-workspaces.ts';
import { PicturedListing, pictureIdOf, pictureOf } from './thumbnail-routes.ts';

test('a page that has changed has no picture until it gets a new one', () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-pictures-'));
  try {
    const store = new LocalStore(root, { moveToTrash: async () => {} });
    const [page, key] = [join(root, 'Plan.html'), store.keyOf('Plan.html')];
    writeFileSync(page, '<p>one');
    expect(pictureOf(store, key)).toBeNull();
    const pictures = join(root, APP_DIR, 'thumbnails');
    mkdirSync(pictures, { recursive: true });
    const picture = join(pictures, `${pictureIdOf(store, 'Plan.html')}.jpg`);
    // `pictureOf` compares times and never reads the picture, so an empty file will do.
    writeFileSync(picture, '');
    const taken = new Date('2026-05-03T10:00:00.123Z');
    // Both get the same time. `pictureOf` rounds the picture's and cuts off the fraction of the
    // page's, and the milliseconds must come out equal in the address, too.
    for (const path of [page, picture]) utimesSync(path, taken, taken);
    expect(pictureOf(store, key)).toContain(`?v=${taken.getTime()}`);
    // Writing sets the page's time to now, while the picture keeps the one from 2026-05-03, so
    // they no longer match.
    writeFileSync(page, '<p>two');
    expect(pictureOf(store, key)).toBeNull();
  } finally {
    rmSync(root, { recursive: true });
  }
});

test('the pictures of a list come without a look through what others keep private, and theirs don’t come', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-pictures-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' as const };
  const workspace = await openWorkspace(folder, { ...facts, roles: { ada: 'OWNER', ben: 'EDITOR' } });
  const { store } = workspace;
  keepPrivate(workspace, 'Vault', 'ada');
  for (const name of ['Vault', 'Open']) {
    mkdirSync(join(store.root, name));
    const page = join(store.root, name, 'Plan.html');
    // The name comes from `pictureIdOf`, which also remembers which page the id belongs to. An id
    // alone doesn't tell its folder.
    const picture = await store.appPath('thumbnails', `${pictureIdOf(store, `${name}/Plan.html`)}.jpg`);
    mkdirSync(dirname(picture), { recursive: true });
    for (const path of [page, picture]) {
      writeFileSync(path, '<p>one');
      utimesSync(path, 1_780_000_000, 1_780_000_000);
    }
  }
  await new PicturedListing(store).of('', 2);
  // The spy comes after the listing above, whose own looks into folders are not to count.
  const looked = vi.spyOn(store, 'list');
  // The inner route answers 200 to everything, so a 404 below can only come from the wrapper.
  const picture = withoutClosed(workspace, async () => ({ status: 200, headers: {}, body: '' }));
  const sight = {
    person: 'ben',
    shareAt: () => ({ isGuest: false, within: undefined }),
    rightsAt: () => null,
    mayWrite: () => true,
  };
  // Closed for ben is whatever begins with `Vault`, the folder kept private for ada above.
  const isClosed = (_: LocalStore, rel: string) => rel.startsWith('Vault');
  const ask = (rel: string) =>
    asSeen({ ...sight, isClosed }, () => picture({} as ApiCall, `quay/${pictureIdOf(store, rel)}.jpg`));
  expect([await ask('Open/Plan.html'), await ask('Vault/Plan.html')]).toMatchObject([
    { status: 200 },
    { status: 404 },
  ]);
  // Neither answer may cost a walk through the folders, also not the refusal.
  expect(looked).not.toHaveBeenCalled();
});
