/*
 * Follows files from the way they are chosen to the place where they land. A folder input, a drop,
 * a directory picker and the desktop bridge each yield the same kind of selection; uploadPlan then
 * turns one into target paths, which landingPreview has to match for a folder. The remaining tests
 * cover the page to open, sizes and places in words, and what is kept of a file for folder sync.
 * Toasts gather in a shared list, so the picker test looks at the latest one after each pick.
 */
import { expect, test, vi } from 'vitest';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { pickLandingRelPath } from './landing-page.ts';
import { destinationLabel, formatBytes, landingPreview, uploadPlan } from './landing-place.ts';
import { folderDoor, type PickedFiles, pickedByDrop, pickedByInput } from './pick-files.ts';
import { readForUpload } from './read-for-upload.ts';

/**
 * The File constructor can't set webkitRelativePath, which is a read-only getter, so an own
 * property covers it. Left empty, it makes pickedByInput fall back to the bare name.
 */
const fileAt = (path: string, picked = ''): File =>
  Object.defineProperty(new File(['x'], path.split('/').at(-1)!), 'webkitRelativePath', { value: picked });
/**
 * Files and relPaths must keep the same order, because pickedByDrop pairs them by index.
 */
const dropOf = (relPaths: string[], emptyFolders: string[] = []) =>
  pickedByDrop({ files: relPaths.map((path) => fileAt(path)), relPaths, emptyFolders, hadFolder: true });
const pathsOf = (picked: PickedFiles | null) =>
  picked?.selection.files.map((file) => file.relativePath) ?? null;
/**
 * With no parent folder, a picked folder's name is turned into a slug.
 */
const TOP = { activeParentPath: null, workspaceSlug: 'ws' };

test('a folder input leaves hidden files and packages out', () => {
  const paths = ['.git/config', 'a/.env', 'node_modules/x/i.txt', 'tools/node_modules_list.txt', 'index.html'];
  const picked = pickedByInput(paths.map((path) => fileAt(path, `Site/${path}`)));
  expect([picked?.selection.name, pathsOf(picked)]).toEqual(['Site', ['index.html']]);
});

// It counts as one folder only if all paths share their first part and none is loose; that part
// then becomes the name and is cut from the paths. Hidden entries go before this is decided, so
// .DS_Store doesn't turn "Site" into "2 files", and a drop of nothing else gives null.
test.each([
  { drop: ['Site/a.txt', 'Site/b/c.txt'], name: 'Site', paths: ['a.txt', 'b/c.txt'] },
  {
    drop: ['Site/index.html', 'Other/index.html'],
    name: '2 files',
    paths: ['Site/index.html', 'Other/index.html'],
  },
  { drop: ['Site/a.txt', 'loose.txt'], name: '2 files', paths: ['Site/a.txt', 'loose.txt'] },
  { drop: ['Site/a.txt', '.DS_Store'], name: 'Site', paths: ['a.txt'] },
  { drop: ['.config/a.txt'], name: undefined, paths: null },
])('a drop of $drop is "$name"', ({ drop, name, paths }) => {
  const picked = dropOf(drop);
  expect([picked?.selection.name, pathsOf(picked)]).toEqual([name, paths]);
});

test('a directory picker is walked without hidden entries; the desktop program reads pictures as bytes', async () => {
  const entry = (name: string, children?: object[]): object => ({
    name,
    kind: children ? 'directory' : 'file',
    getFile: async () => {
      if (name === 'locked.txt') throw new Error('locked');
      return new File(['x'], name);
    },
    async *values() {
      yield* children!;
    },
  });
  // The folder is listed before it is walked, so "closed" stays among the folders although reading
  // it fails, and it is also reported as unread.
  const closed = Object.assign(entry('closed', []), {
    // biome-ignore lint/correctness/useYield: it fails before the first entry.
    async *values() {
      throw new Error('no right');
    },
  });
  const site = [entry('node_modules_list.txt'), entry('.cache', [entry('a')]), entry('locked.txt'), closed];
  const root = entry('Site', [...site, entry('node_modules', [entry('b')]), entry('empty', [])]);
  // folderDoor(null) looks for showDirectoryPicker in the global window, so the stub must be in
  // place before the call.
  vi.stubGlobal('window', { showDirectoryPicker: async () => root });
  const picked = await folderDoor(null)!();
  expect([pathsOf(picked), picked?.folders]).toEqual([['node_modules_list.txt'], ['closed', 'empty']]);
  // Whoever deletes the original would lose them.
  expect(currentNotices().toasts.at(-1)?.message).toContain('locked.txt, closed');
  vi.unstubAllGlobals();

  // The empty text of c.txt still counts as content. The film has neither text nor base64, so it
  // is reported as unread even though the read succeeded.
  const answers = {
    'a.html': { content: '<p>' },
    'b.png': { base64: 'iQD/' },
    'c.txt': { content: '' },
    'film.mp4': {},
  };
  const nodes = Object.keys(answers).map((name) => ({ name, type: 'file', path: name }));
  // Without a folderName, the name comes from the last part of folderPath.
  const localFolder = {
    open: async () => ({ success: true, folderPath: '/home/me/Site', tree: nodes }),
    readFile: async (path: keyof typeof answers) => ({ success: true, ...answers[path] }),
  };
  const opened = await folderDoor({ localFolder } as never)!();
  expect([opened?.selection.name, pathsOf(opened)]).toEqual(['Site', ['a.html', 'b.png', 'c.txt']]);
  expect(currentNotices().toasts.at(-1)?.message).toContain('film.mp4');
  expect([...new Uint8Array(await opened!.rawFiles[1]!.arrayBuffer())]).toEqual([0x89, 0, 0xff]);
});

// "My Site" becomes "my-site" first and is then compared with the taken names, hence "my-site
// (2)". Names with letters outside a to z stay whole, and so does one whose slug would be empty.
// Inside a parent folder no slug is made, and the parent's trailing slash is dropped. Among mixed
// items only folders get a free name: A becomes "A (2)", while the loose z keeps its name.
test.each([
  {
    drop: ['My Site/a.txt'],
    parent: null,
    taken: ['my-site'],
    folder: 'ws/my-site (2)',
    lands: ['my-site (2)/a.txt'],
  },
  { drop: ['Фото 25/a'], parent: null, taken: [], folder: 'ws/Фото 25', lands: ['Фото 25/a'] },
  { drop: ['Übungen/a'], parent: null, taken: [], folder: 'ws/Übungen', lands: ['Übungen/a'] },
  { drop: ['🎉 (!)/a'], parent: null, taken: [], folder: 'ws/🎉 (!)', lands: ['🎉 (!)/a'] },
  {
    drop: ['My Site/a.txt'],
    parent: 'ws/Docs/',
    taken: [],
    folder: 'ws/Docs/My Site',
    lands: ['My Site/a.txt'],
  },
  { drop: ['A/x', 'B/y', 'z'], parent: 'ws', taken: ['a', 'z'], folder: 'ws', lands: ['A (2)/x', 'B/y', 'z'] },
])('$drop in $parent lands in $folder', ({ drop, parent, taken, folder, lands }) => {
  const picked = dropOf(drop)!;
  const destination = { activeParentPath: parent, workspaceSlug: 'ws' };
  const plan = uploadPlan(picked, destination, taken);
  expect(plan.folderPath).toBe(folder);
  expect(plan.inputs.map((input) => (input as { relPath: string }).relPath)).toEqual(lands);
  // For loose files the two differ: the preview ends in the selection's name, while folderPath is
  // just the parent.
  if (picked.selection.isDirectoryPick)
    expect(landingPreview(picked.selection, destination, taken)).toBe(folder);
});

test('folders that hold nothing are made too, each once', () => {
  // "a" holds something, so it is not listed: it comes into being with what lies in it. Only
  // "a/empty" and "c" remain, under the slug "site".
  const plan = uploadPlan(dropOf(['Site/a/b.txt'], ['Site/a/empty', 'Site/c'])!, TOP, []);
  expect(plan.emptyFolders).toEqual(['site/a/empty', 'site/c']);
});

// An index page wins over a shallower page, and any page over other files. Leading slashes and
// empty paths are removed before sorting, so "/a.txt" comes before "b.txt".
test.each([
  [['a', 'b/index.html', 'c.html'], 'b/index.html'],
  [['a.txt', 'd/e.htm'], 'd/e.htm'],
  [['b.txt', '/a.txt', ''], 'a.txt'],
  [[], undefined],
])('of %j, %s is opened', (paths, landing) => {
  expect(pickLandingRelPath(paths.map((relativePath) => ({ relativePath })))).toBe(landing);
});

test.each([
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1.5 * 2 ** 20, '1.5 MB'],
  [12 * 2 ** 20, '12 MB'],
  [2 ** 30, '1.0 GB'],
])('%i bytes are %s', (size, text) => {
  expect(formatBytes(size)).toBe(text);
});

// The first segment is the workspace, so "ws" alone leaves nothing and the given label is used.
test.each([
  [null, 'Team'],
  ['ws', 'Team'],
  ['ws/Docs/Q3%20plan', 'Docs / Q3 plan'],
])('%s is called %s', (path, label) => {
  expect(destinationLabel(path, 'Team')).toBe(label);
});

test('what folder sync remembers of a file: text, or bytes up to a limit', async () => {
  const read = async (size: number, name: string) =>
    (await readForUpload(new File(['x'.repeat(size)], name), name)).content.length;
  // Three characters for "env" show that it was kept as text, since base64 would take four. The
  // limit itself still fits: 1,048,576 bytes give 1,398,104 characters, and one byte more leaves
  // the content empty.
  expect(await Promise.all([read(3, 'env'), read(2 ** 20, 'a.png'), read(2 ** 20 + 1, 'a.png')])).toEqual([
    3,
    Math.ceil(2 ** 20 / 3) * 4,
    0,
  ]);
});
