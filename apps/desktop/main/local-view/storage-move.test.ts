/*
 * Checks that settings and drafts follow a changed port to the new origin. The first test covers
 * only the choice of keys. The second plays the hidden page in this process, over plain objects
 * that stand for each origin's storage, so that it can make writes fail. The third uses a real
 * browser, because drafts lie in a database there. The tests with a move share a marker folder
 * that is made anew for each.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DRAFT_DATABASE, DRAFT_STORES } from '#shared/files/draft-database.ts';
import { findBrowser } from '../../platform/find-browser.ts';
import type { HiddenPage } from '../../platform/host.ts';
import { standInHost } from '../../platform/stand-in-host.ts';
import { HiddenPages } from '../../platform/windows/hidden-pages.ts';
import { readDrafts, writeDrafts } from './carried-drafts.ts';
import { keysToMove, markMoved, moveLocalStorageOnce, storageOrigin } from './storage-move.ts';

const OLD = 'http://app.lxlocal.localhost:1';
const NEW = 'http://app.lxlocal.localhost:2';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-storage-'));
});
afterEach(async () => {
  vi.unstubAllGlobals();
  await rm(folder, { recursive: true });
});

// `lxtheme` lacks the separator after its prefix and `other_a` has no known prefix. The next three
// have one, but hold a sign-in word, found in any case and even inside `reAUTHor`. The last two
// fail by value: 7 isn't a string, and 2,097,152 characters exceed the limit of 1,048,576.
test('settings are carried, sign-in state and strangers are not', () => {
  const names = [
    'lx_theme',
    'Veskarune.locale',
    'data:rows',
    'lxtheme',
    'other_a',
    'lx_Token',
    'qz_reAUTHor',
    'w3-jwt',
  ];
  expect(
    keysToMove([...names.map((name) => [name, 'v'] as const), ['lx_n', 7], ['lx_big', 'x'.repeat(2 ** 21)]]),
  ).toEqual([
    ['lx_theme', 'v'],
    ['Veskarune.locale', 'v'],
    ['data:rows', 'v'],
  ]);
});

test('settings follow to a new origin once; a move that lost one is tried again', async () => {
  const kept: Record<string, Record<string, string>> = {
    [OLD]: { lx_theme: 'dark', lx_zoom: '2', lx_session: 's' },
    [NEW]: { lx_theme: 'light' },
  };
  let full = true;
  let at = '';
  let closed = 0;
  const host = standInHost();
  host.hiddenPage = async () => ({
    load: async (page) => void (at = new URL((page as { url: string }).url).origin),
    run: async (routine, arg) => {
      // A `set` trap that answers false makes the assignment throw in module code, as a full
      // storage would. Only the new origin refuses, and only while `full` is true.
      const refuses = { set: () => !full || at !== NEW };
      const storage = new Proxy(kept[at]!, {
        set: (own, key, value) => refuses.set() && Reflect.set(own, key, value),
      });
      vi.stubGlobal('localStorage', storage);
      return routine(arg);
    },
    toPdf: async () => new Uint8Array(),
    runScript: async () => {},
    setViewport: async () => {},
    scriptErrors: () => 0,
    picture: async () => new Uint8Array(),
    close: async () => void closed++,
  });
  const move = () =>
    moveLocalStorageOnce({ host, markerDir: folder, oldUrl: `${OLD}/b`, newUrl: `${NEW}/b`, blankPage: '' });

  await markMoved(folder, OLD, 0);
  // `lx_theme` is already there and counts, `lx_zoom` is refused: 1 of 2, so the marker keeps
  // naming the old origin.
  await move();
  expect(await storageOrigin(folder)).toBe(OLD);
  full = false;
  await move();
  await move();
  expect(kept[NEW]).toEqual({ lx_theme: 'light', lx_zoom: '2' });
  expect(await storageOrigin(folder)).toBe(NEW);
  // The failed move and the successful one each opened and closed a page; the third call returned
  // at the marker before opening any.
  expect(closed).toBe(2);
});

test('drafts follow too, in a real browser', async () => {
  const pages = new HiddenPages({
    program: findBrowser(),
    profile: join(folder, 'profile'),
    windowBrowser: () => null,
  });
  const blank = async () => new Response('<p>', { headers: { 'Content-Type': 'text/html' } });
  const page = await pages.open({ width: 200, height: 200, answer: blank });
  const host = standInHost();
  // The next page of this browser would begin without any storage.
  const unclosed: Partial<HiddenPage> = {
    load: (next) => page.load(next),
    run: (routine, arg) => page.run(routine, arg),
    close: async () => {},
  };
  host.hiddenPage = async () => unclosed as HiddenPage;
  const drafts = { database: DRAFT_DATABASE, stores: DRAFT_STORES };
  const records = { pages: [{ filePath: 'ws/a.html', content: 'My words' }], grounds: [] };
  await page.load({ url: `${OLD}/b` });
  await page.run(writeDrafts, { ...drafts, records });
  await markMoved(folder, OLD, 0, 'main');
  // With `onlyDrafts` no keys are picked, so the count of 0 out of 0 passes and the marker is
  // written.
  const move = { host, markerDir: folder, marker: 'main', onlyDrafts: true, blankPage: '' };
  await moveLocalStorageOnce({ ...move, oldUrl: `${OLD}/b`, newUrl: `${NEW}/b` });
  // The move left this page on the new origin, so the drafts are read from there.
  expect(await page.run(readDrafts, drafts)).toEqual(records);
  expect([await storageOrigin(folder, 'main'), await storageOrigin(folder)]).toEqual([NEW, null]);
  await page.close();
  await pages.end();
});
