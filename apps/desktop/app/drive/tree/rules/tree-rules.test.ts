/*
 * Checks the rules behind the folder tree without drawing any of it: sorting, dropping, naming,
 * laying out rows, answering keys and fetching pages ahead. Most cases are tables in which a short
 * text or path stands for a whole situation. The row tests send a small tree through the real
 * comparator and view, and the key tests then act on the rows that come out. The drag source and
 * the fetched pages outlive a single call, so the tests set or clear them around what they check.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { atOnce, sorted } from '../../model/in-slices.ts';
import { friendlyFileName } from '../../model/page-names.ts';
import { hitOf } from '../../search/service-search.ts';
import { treeKey } from '../tree-keys.ts';
import { isValidDropTarget, setDragSource } from './drop-rules.ts';
import { forgetPrefetched, PREFETCH_FRESH_MS, prefetchFile, takePrefetched } from './file-prefetch.ts';
import { makeTreeComparator } from './tree-order.ts';
import { treeRows, treeView } from './tree-rows.ts';

test.each([
  // A name is followed by the time of its last change.
  ['name-asc', '.trash .data b A', 'A b .data .trash'],
  ['name-desc', '.trash .zoo .data A b', 'b A .data .zoo .trash'],
  ['name-asc', 'p10 p2', 'p2 p10'],
  ['recent', 'Äpfel apfel', 'Äpfel apfel'],
  ['recent', 'b:1 c:2 a:1 .x:9', 'c a b .x'],
  ['oldest', 'c:2 b:1 a:1', 'a b c'],
  ['anything', 'a:1 b:4 opened:0', 'opened b a'],
])('the order %s makes "%s" into "%s"', (mode, given, wanted) => {
  const entries = given.split(' ').map((entry) => {
    // An entry without a colon gets time 0, so Äpfel and apfel tie under "recent".
    const [name = '', time = 0] = entry.split(':');
    return { name, path: `ws/${name}`, updatedAt: Number(time) };
  });
  // The second argument holds times of opening by path. The page inside "opened" lends its 5 to
  // the folder, which so passes b with 4 and a with 1 though its own time is 0.
  entries.sort(makeTreeComparator(mode, { 'ws/opened/page.html': 5 }));
  expect(entries.map(({ name }) => name).join(' ')).toBe(wanted);
});

test.each([0, 1, 255, 256, 257, 1000, 2049])(
  'sorting %i items with pauses is sorting them at once',
  (count) => {
    // Keys repeat after 31 items: places 0 and 31 both get key 0. As the place is compared too,
    // the longer lists also prove that equal items keep their order, as they do in toSorted.
    const items = Array.from({ length: count }, (_, place) => ({ place, key: (place * 7919) % 31 }));
    const byKey = (a: { key: number }, b: { key: number }) => a.key - b.key;
    expect(atOnce(sorted(items, byKey))).toEqual(items.toSorted(byKey));
    // The given list must be left as it was, each item still at its own place.
    expect(items.every(({ place }, at) => place === at)).toBe(true);
  },
);

// A folder may land neither in itself, nor below itself, nor in the parent that already holds it,
// nor in another workspace. "ws/ab" is allowed for "ws/a", because a shared beginning counts only
// up to a slash.
test.each([
  ['ws/a', 'ws/a/b', false],
  ['ws/a', 'ws/a', false],
  ['ws/a', 'ws/ab', true],
  ['ws/a', 'ws', false],
  ['ws/a', 'other/x', false],
  ['ws/a/b', 'ws', true],
  ['', 'other/x', true],
  ['', '', false],
])('dragging "%s" onto the folder "%s": %s', (source, target, isValid) => {
  setDragSource(source);
  expect(isValidDropTarget(target, true)).toBe(isValid);
  expect(isValidDropTarget(target, false)).toBe(false);
});

test.each([
  ['index.HTM', undefined, 'tree.mainPage'],
  ['index.html', 'ws/Trips/index.html', 'Trips'],
  ['my-notes.html', undefined, 'My notes'],
  ['my-photo.png', undefined, 'my-photo.png'],
])('%s at %s reads as %s', (name, path, read) => {
  // String stands in for the translator and gives back the key it gets, so "tree.mainPage" is the
  // bare key. Only a path lets a main page take its folder's name.
  expect(friendlyFileName(name, true, String, path)).toBe(read);
  expect(friendlyFileName(name, false, String, path)).toBe(name);
});

test("the service's hit on a main page is called after its folder", () => {
  const read = (path: string, more = {}) => {
    const { label, folderLabel } = hitOf({ path, name: path.split('/').at(-1)!, label: 'own', ...more });
    return `${label} in ${folderLabel}`;
  };
  // The folder that lends its name drops out of the place: Guide is the label, and Docs alone
  // remains. A page right in the workspace has no such folder and keeps its own label.
  expect(read('ws/Docs/Guide/index.html')).toBe('Guide in Docs');
  expect(read('ws/index.html')).toBe('own in ');
  expect(read('ws/Docs/Guide/a.html')).toBe('own in Docs / Guide');
  const shared = { isExternal: true, workspaceName: 'Harbour' };
  expect(read('harbour/Docs/Guide/index.html', shared)).toBe('Guide in Harbour / Docs');
});

describe('rows', () => {
  const file = (name: string): TreeNode => ({ name, type: 'file' });
  const folder = (name: string, ...children: TreeNode[]): TreeNode => ({ name, type: 'folder', children });
  const top = [
    folder('Trips', file('Rome.html'), file('style.css'), folder('Japan', file('Kyoto.html')), folder('.data')),
    folder('Plan', file('index.html'), folder('media')),
  ];
  const rowsOf = (simplified: boolean, ...open: string[]) =>
    atOnce(treeRows(top, 'ws', new Set(open), treeView(makeTreeComparator('name-asc'), simplified)));

  test('show what lies in open folders, and a page in place of the folder that is there for it', () => {
    const read = (simplified: boolean) =>
      rowsOf(simplified, 'ws/Trips', 'ws/Plan').map(
        (row) => `${row.depth} ${row.file?.path ?? `${row.path}/`}`,
      );
    // Plan holds a page and an empty folder, so its page takes its place at depth 0. The
    // stylesheet, .data and media are left out, and Plan moves before Trips by name.
    expect(read(true)).toEqual([
      '0 ws/Plan/index.html',
      '0 ws/Trips/',
      '1 ws/Trips/Japan/',
      '1 ws/Trips/Rome.html',
    ]);
    expect(read(false)).toEqual(
      expect.arrayContaining(['0 ws/Plan/', '1 ws/Plan/media/', '1 ws/Trips/style.css']),
    );
  });

  // Plan, Trips (open), Japan (closed), Rome
  test.each([
    ['ArrowRight', 0, 0],
    ['ArrowRight', 1, 2],
    ['ArrowRight', 2, 'toggle'],
    ['ArrowLeft', 1, 'toggle'],
    ['ArrowLeft', 3, 1],
    ['ArrowDown', 3, 3],
    ['p', 3, 0],
    ['z', 0, null],
    ['Tab', 0, null],
  ])('%s on row %i: %s', (key, at, answer) => {
    const pressed = { key, shiftKey: false, ctrlKey: false, metaKey: false, altKey: false };
    // A number is the row to go to, null a key the tree leaves alone. Right on the open Trips (1)
    // enters Japan (2), and Left on Rome (3) returns to its parent (1). A letter looks on past the
    // end: "p" on row 3 finds Plan at 0.
    expect(treeKey(pressed, rowsOf(true, 'ws/Trips'), at)).toBe(answer);
  });
});

describe('fetching ahead', () => {
  const answering = (answer: () => Response) => {
    // Each call makes a new Response, since a body can be read only once.
    const fetcher = vi.fn(async () => answer());
    vi.stubGlobal('fetch', fetcher);
    // Only the clock is faked, so promises and real timers still run.
    vi.useFakeTimers({ toFake: ['Date'] });
    return fetcher;
  };
  afterEach(() => {
    forgetPrefetched();
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  test('a page is asked for once, and opens once from what was fetched', async () => {
    const fetcher = answering(() => Response.json({ content: 'text' }));
    // The second call comes while the first is under way, the third after its answer. All three
    // must share one request.
    await Promise.all([prefetchFile('ws/a b.html'), prefetchFile('ws/a b.html')]);
    await prefetchFile('ws/a b.html');
    expect(fetcher).toHaveBeenCalledExactlyOnceWith('/api/v1/files/ws%2Fa%20b.html', expect.anything());
    expect(await takePrefetched('ws/a b.html')).toEqual({ content: 'text' });
    expect(await takePrefetched('ws/a b.html')).toBeNull();
  });

  test('an old answer, one from before a change, and a refusal never open as the page', async () => {
    answering(() => Response.json({ content: 'text' }));
    await prefetchFile('ws/old.html');
    // An answer exactly as old as the limit already counts as too old.
    vi.advanceTimersByTime(PREFETCH_FRESH_MS);
    expect(await takePrefetched('ws/old.html')).toBeNull();
    const underWay = prefetchFile('ws/changed.html');
    // Forgetting must also reach a request still under way, or its late answer would bring back
    // the text from before the change.
    forgetPrefetched();
    await underWay;
    expect(await takePrefetched('ws/changed.html')).toBeNull();
    answering(() => Response.json({ message: 'No access' }, { status: 403 }));
    expect(await prefetchFile('ws/secret.html')).toEqual({ message: 'No access' });
    expect(await takePrefetched('ws/secret.html')).toBeNull();
  });

  test('after a failure it is asked for again', async () => {
    const fetcher = answering(() => new Response('no JSON'));
    // The elements are awaited one after the other, so the second request starts after the first
    // has failed, and can't simply join it.
    expect([await prefetchFile('ws/a.html'), await prefetchFile('ws/a.html')]).toEqual([null, null]);
    expect(fetcher).toHaveBeenCalledTimes(2);
  });
});
