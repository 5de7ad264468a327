// The pictures that the feed keeps, with a browser that draws at once.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { World } from '../serving/area.ts';
import type { ListedPage } from './listed-pages.ts';
import { pagePictures } from './page-pictures.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-pictures-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * The photo stands in for the file's hash, and lookOf hashes the list of files: 'sail' and 'oars'
 * share one path but get two looks, hence two picture files.
 */
const showing = (photo: string) =>
  ({
    workspace: { slug: 'ben' },
    rel: 'Boats/index.html',
    site: { folder: 'Boats', file: null, files: new Map([['photo.jpg', photo]]), media: new Map() },
  }) as unknown as ListedPage;

test('a page that has left the feed leaves no picture behind, and has one again when it comes back', async () => {
  const drawn = { load: async () => {}, picture: async () => Buffer.from('jpeg'), close: async () => {} };
  const world = { options: { folder, built: folder }, hiddenPages: { open: async () => drawn } };
  const pictures = pagePictures(world as unknown as World);
  const request = new Request('http://localhost:1/');
  const [sail, oars] = [showing('sail'), showing('oars')];
  const isDrawn = async (page: ListedPage) => (await pictures.of(page, request)) !== null;
  const kept = () => readdirSync(join(folder, 'feed-pictures')).length;

  // The first request for a page only queues its drawing and gets null, so this asks again until
  // the file is there.
  for (const page of [sail, oars]) await expect.poll(() => isDrawn(page)).toBe(true);
  pictures.keepOnly([sail]);
  // Removal waits in the same queue as the drawing, and keepOnly returns before it is done.
  await expect.poll(kept).toBe(1);
  expect(await isDrawn(sail)).toBe(true);
  // This works only because the removal also forgets that the look was begun; otherwise the answer
  // would stay null.
  await expect.poll(() => isDrawn(oars)).toBe(true);
});
