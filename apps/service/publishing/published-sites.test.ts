import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { PublishedSites } from './published-sites.ts';

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock(import('node:fs/promises'), async (original) => {
  const files = await original();
  const copyFile: typeof files.copyFile = async (from, ...more) => {
    if (disk.isFull && String(from).endsWith('.png'))
      throw Object.assign(new Error('full'), { code: 'ENOSPC' });
    return files.copyFile(from, ...more);
  };
  return { ...files, copyFile };
});

const folder = mkdtempSync(join(tmpdir(), 'sites-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('a folder that was taken off the web stays off, whatever other pages show of it or lead to', async () => {
  write('club/index.html', '<form action="minutes/thanks.html"></form>');
  write('club/minutes/thanks.html', 'Thank you');
  write('club/minutes/may.html', 'Who has left');
  write('club/minutes/harbour.png', 'A picture');
  write('news/index.html', '<img src="../club/minutes/harbour.png">');
  const sites = new PublishedSites(folder, () => async () => true);
  const isPublic = { visibility: 'public' } as const;
  await sites.publishFolder('club', isPublic);
  await sites.unpublish('club/minutes');
  await sites.publishFolder('news', isPublic);
  await sites.unpublish('club');
  for (let times = 0; times < 2; times++) {
    await sites.publishFolder('club', isPublic);
    expect(sites.pagesIn('club', null)).toEqual(['club/index.html']);
  }
});

test('a page without room for its pictures isn’t published, and what people see of it stays', async () => {
  write('menu/index.html', '<img src="../dish.png">');
  write('dish.png', 'Soup');
  const sites = new PublishedSites(folder, () => async () => true);
  const { files } = await sites.publishFolder('menu', { visibility: 'public' });
  expect([...files.keys()]).toEqual(['index.html', '../dish.png']);
  write('dish.png', 'Fish');
  disk.isFull = true;
  await expect(sites.publishFolder('menu', { visibility: 'public' })).rejects.toThrow('full');
  disk.isFull = false;
  expect(sites.siteOf('menu')?.files).toEqual(files);
});

test('for a whole class that sends its answers, the pages are looked through once, until the form is taken off', async () => {
  for (const name of ['a', 'b', 'quiz']) write(`class/${name}.html`, `<p>${name}`);
  const sites = new PublishedSites(folder, () => async () => true);
  const site = await sites.publishFolder('class', { visibility: 'public' });
  const all = () => Promise.all([1, 2, 3].map(() => sites.holds('<p>quiz')));
  expect(await all()).toEqual([true, true, true]);
  // Whoever looks again finds nothing.
  for (const hash of site.files.values()) rmSync(join(folder, APP_DIR, 'published', hash));
  expect(await all()).toEqual([true, true, true]);
  await sites.unpublish('class');
  expect(await all()).toEqual([false, false, false]);
  await sites.publishFolder('class', { visibility: 'public' });
  expect(await all()).toEqual([true, true, true]);
});

test('the sites of many items are found at once as they are one by one', async () => {
  for (const place of ['', 'a/', 'a/b/', 'a/b/c/', 'ab/'])
    write(`fair/${place}index.html`, `<img src="x.png">${place}`);
  write('fair/a/b/x.png', 'A picture');
  write('fair/a/b/c/x.png', 'Another one');
  const sites = new PublishedSites(folder, () => async () => true);
  await sites.publishFolder('fair', { visibility: 'unlisted' });
  await sites.publishFolder('fair/a', { visibility: 'public' });
  await sites.publishFolder('fair/a/b', { visibility: 'unlisted' });
  await sites.publishFile('fair/ab', 'index.html', { visibility: 'public' });
  await sites.unpublish('fair/a/b/c');
  const siteOf = sites.sitesNow();
  const items = ['fair', 'fair/a', 'fair/a/b', 'fair/a/b/c', 'fair/ab', 'fair/none', ''];
  const all = items.flatMap((item) => [item, `${item}/index.html`, `${item}/x.png`]);
  expect(all.map(siteOf)).toEqual(all.map((item) => sites.siteOf(item)));
  expect(new Set(all.map(siteOf)).size).toBeGreaterThan(3);
});

test('what was never on the web moves without the list of sites being written, and a site’s picture with it', async () => {
  write('lane/index.html', '<img src="../side/lamp.png">');
  write('side/lamp.png', 'A picture');
  write('lane.html', 'Another page');
  const sites = new PublishedSites(folder, () => async () => true);
  await sites.publishFolder('lane', { visibility: 'public' });
  const list = join(folder, APP_DIR, 'published/sites.json');
  const state = () => statSync(list).ino;
  const before = state();
  await sites.moved('lane.html', 'lanes.html');
  await sites.moved('side/other.png', 'other.png');
  expect(state()).toBe(before);
  await sites.moved('side', 'aside');
  expect(state()).not.toBe(before);
  await sites.moved('lane', 'street');
  expect(sites.pagesIn('street', null)).toEqual(['street/index.html']);
});

function write(path: string, text: string): void {
  mkdirSync(dirname(join(folder, path)), { recursive: true });
  writeFileSync(join(folder, path), text);
}
