/*
 * Checks how many workspaces the folder cache keeps, how delayed writes are gathered, and what an
 * unreadable store does. A Map plays `localStorage` and a counter notes its writes; both start
 * anew before each test. Fake timers move the debounce and `Date.now()` together.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  FOLDERS_CACHE_DEBOUNCE_MS,
  FOLDERS_CACHE_KEY,
  FOLDERS_CACHE_MAX_WORKSPACES,
  readFoldersCache,
  writeFoldersCache,
  writeFoldersCacheNow,
} from './folders-cache.ts';

let stored: Map<string, string>;
let writes: number;

beforeEach(() => {
  vi.useFakeTimers();
  stored = new Map();
  writes = 0;
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, text: string) {
      writes++;
      stored.set(key, text);
    },
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const tree = (name: string) => ({ folders: [], workspaceRootFiles: [{ name, type: 'file' as const }] });
const nameIn = (id: string) => readFoldersCache(id)?.workspaceRootFiles[0]?.name;

test('the workspace that was written longest ago makes room', () => {
  for (let id = 0; id <= FOLDERS_CACHE_MAX_WORKSPACES; id++) {
    writeFoldersCacheNow(String(id), tree(`of ${id}`));
    // Entries are ranked by their time, so each needs a later millisecond. With room for 4, ids 0
    // to 4 are one too many.
    vi.advanceTimersByTime(1);
  }
  expect([nameIn('0'), nameIn('1')]).toEqual([undefined, 'of 1']);
});

test('writes wait together, and the last tree of each workspace counts', () => {
  writeFoldersCache('A', tree('first'));
  writeFoldersCache('B', tree('b'));
  vi.advanceTimersByTime(FOLDERS_CACHE_DEBOUNCE_MS - 1);
  // This replaces the waiting tree of A but doesn't restart the timer, so one more millisecond
  // flushes both workspaces, with one write each.
  writeFoldersCache('A', tree('second'));
  expect(writes).toBe(0);
  vi.advanceTimersByTime(1);
  expect([nameIn('A'), nameIn('B'), writes]).toEqual(['second', 'b', 2]);
});

test('what cannot be read stays as it is and gives nothing', () => {
  stored.set(FOLDERS_CACHE_KEY, '{broken');
  writeFoldersCacheNow('A', tree('a'));
  expect([readFoldersCache('A'), stored.get(FOLDERS_CACHE_KEY)]).toEqual([null, '{broken']);
});
