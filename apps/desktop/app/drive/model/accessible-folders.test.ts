/*
 * Checks how folder records become drive paths, and how reads of the whole list and lookups share,
 * keep and drop their answers. A stubbed `fetch` logs each query string in `asked` and replies
 * with what `answer` gives, so a test swaps `answer` to change the reply. The tested module holds
 * its state between tests, so each one ends by forgetting it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  accessibleShares,
  forgetAccessibleFolders,
  normalize,
  readAccessibleFoldersOnce,
  resolveAccessibleFolders,
} from './accessible-folders.ts';

let asked: string[];
let answer: () => Promise<unknown>;

beforeEach(() => {
  asked = [];
  answer = async () => ({
    folders: [{ id: '1', slug: 'Trips', workspaceId: 'w' }],
    workspaces: [{ id: 'w', slug: 'ws' }],
  });
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {}, removeItem() {} });
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.slice(address.indexOf('?') + 1));
    const body = await answer();
    // A null body plays the failing service.
    return body === null ? new Response('', { status: 500 }) : Response.json(body);
  });
});
afterEach(() => {
  forgetAccessibleFolders();
  vi.unstubAllGlobals();
});

// An ending without a letter, as in "notes.2025", makes a folder; an unknown `resourceKind` leaves
// the choice to the path.
test.each([
  [{ defaultLocalPath: '~/ws/Trips/', slug: 'x' }, 'ws/Trips', 'folder'],
  [{ slug: 'Trips', workspace: { slug: 'ws' } }, 'ws/Trips', 'folder'],
  [{ slug: 'Trips' }, 'Trips', 'folder'],
  [{ defaultLocalPath: 'ws/plan.html', resourceKind: 'page' as never }, 'ws/plan.html', 'file'],
  [{ defaultLocalPath: 'ws/notes.2025' }, 'ws/notes.2025', 'folder'],
])('the record %j lies at %s and is a %s', (record, path, resourceKind) => {
  expect(normalize(record, new Map())).toMatchObject({ path, resourceKind });
});

test('callers share one request, and its answer serves for a while', async () => {
  const lists = await Promise.all([readAccessibleFoldersOnce(), readAccessibleFoldersOnce()]);
  await readAccessibleFoldersOnce();
  expect(lists.map((list) => list.map(({ path }) => path))).toEqual([['ws/Trips'], ['ws/Trips']]);
  expect(asked).toEqual(['dedupeWorkspaces=1&intern=1&accessSource=folder_member']);
  answer = async () => null;
  await accessibleShares().refresh({ force: true });
  expect(asked).toHaveLength(2);
  // A failed read leaves the earlier list in place.
  expect(accessibleShares().flat).toHaveLength(1);
});

test('an answer that comes after signing out is nobody’s', async () => {
  const reading = readAccessibleFoldersOnce();
  // Raises `era` while the request is under way, so `readList` drops its answer.
  forgetAccessibleFolders();
  await reading;
  expect(accessibleShares().flat).toEqual([]);
});

test('a lookup ranks the nearest folder first and remembers it', async () => {
  answer = async () => ['ws/A', 'ws/A/B', 'elsewhere/C'].map((defaultLocalPath) => ({ defaultLocalPath }));
  const look = () => resolveAccessibleFolders({ ancestorsOf: 'ws/A/B/c.html' });
  expect((await look()).map(({ path }) => path)).toEqual(['ws/A/B', 'ws/A', 'elsewhere/C']);
  // The second look comes from memory, which holds only the first folder.
  expect((await look()).map(({ path }) => path)).toEqual(['ws/A/B']);
  expect(asked).toHaveLength(1);
  // The workspace "ws" alone isn't asked for.
  expect(new URLSearchParams(asked[0]).get('paths')).toBe('ws/A/B/c.html\nws/A/B\nws/A');
});
