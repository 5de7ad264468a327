import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { APP_DIR, LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { pictureIdOf, pictureOf } from './thumbnail-routes.ts';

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
    writeFileSync(picture, '');
    const taken = new Date('2026-05-03T10:00:00.123Z');
    for (const path of [page, picture]) utimesSync(path, taken, taken);
    expect(pictureOf(store, key)).toContain(`?v=${taken.getTime()}`);
    writeFileSync(page, '<p>two');
    expect(pictureOf(store, key)).toBeNull();
  } finally {
    rmSync(root, { recursive: true });
  }
});
