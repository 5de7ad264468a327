/*
 * Plays a disk that comes and goes, and checks what the workspace store and its API do meanwhile.
 * A temporary folder is the computer, and a replaced `statSync` gives what lies inside the mount
 * point the device number held in `number`. `connect` and `disconnect` move the disk's content in
 * and out and set that number, while `open` puts a store and an API over one root. The tests share
 * these variables, which are set anew before each one, so a test has to connect a disk before it
 * counts on one.
 */
import fs, { existsSync, mkdirSync, mkdtempSync, readdirSync, realpathSync, renameSync, rmSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isInside } from '#shared/files/drive-path.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from './local-store.ts';

/**
 * The real function, taken before it is replaced: the replacement calls it, and `afterEach` puts
 * it back.
 */
const { statSync } = fs;
let computer: string;
/** Where a disk is connected, which has this number while it is. */
let mountPoint: string;
let number: number | null;

beforeEach(() => {
  // The temporary folder may itself be reached through a link. `WorkspaceDisk` climbs from the
  // real path, which would then not count as inside `mountPoint`.
  computer = realpathSync(mkdtempSync(join(tmpdir(), 'lx-disk-')));
  mountPoint = join(computer, 'media');
  number = null;
  fs.statSync = ((path: string, options: object) => {
    const facts = statSync(path, options);
    // Nothing is found where no entry is, and that has to pass through unchanged, so that
    // `nearestDisk` goes on to the folder above.
    return facts && number && isInside(path, mountPoint) ? Object.assign(facts, { dev: number }) : facts;
  }) as typeof statSync;
  // `workspace-disk.ts` imports `statSync` by name, and such an import sees the replacement only
  // after this call.
  syncBuiltinESMExports();
});
afterEach(() => {
  fs.statSync = statSync;
  syncBuiltinESMExports();
  rmSync(computer, { recursive: true });
});

function connect(disk: number): void {
  // What was made in the disk's place goes first, as the disk's own folder couldn't be moved onto
  // a folder with something in it.
  if (existsSync(mountPoint)) rmSync(mountPoint, { recursive: true });
  // The same content returns even under another number; only a first connection starts with an
  // empty folder.
  if (existsSync(`${mountPoint}-away`)) renameSync(`${mountPoint}-away`, mountPoint);
  else mkdirSync(mountPoint);
  number = disk;
}

function disconnect({ leavesFolder }: { leavesFolder: boolean }): void {
  // Moved and not deleted, so that the next `connect` can bring it back. An open store isn't told.
  renameSync(mountPoint, `${mountPoint}-away`);
  if (leavesFolder) mkdirSync(mountPoint);
  number = null;
}

/**
 * Each call stands for a new start of the program: of what an earlier store has seen, only the
 * file `knownWorkspaces` carries over.
 */
function open(root: string, knownWorkspaces?: string) {
  const store = new LocalStore(root, {
    knownWorkspaces,
    moveToTrash: async (path) => rmSync(path, { recursive: true }),
    isOpenToOthers: true,
  });
  const identity = () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] });
  const api = new LocalApi({ store, identity, preloadPath: '', staticRoot: '', log() {} });
  const ask = async (method: string, path: string, body?: object) => {
    const url = new URL(`http://localhost/api/v1${path}`);
    const answer = await api.handle({ method, url, body: Buffer.from(JSON.stringify(body ?? {})) });
    // The body has to be JSON, and a `status` of its own would win over that of the answer.
    return { status: answer.status, ...JSON.parse(String(answer.body)) };
  };
  return { store, ask };
}

test.each([
  { place: 'the disk itself', folder: '', leavesFolder: true },
  { place: 'a folder on it', folder: 'Lumivex', leavesFolder: true },
  { place: 'a folder on it, and nothing is left in its place', folder: 'Lumivex', leavesFolder: false },
])('while the disk is away, nothing is saved in its place: $place', async ({ folder, leavesFolder }) => {
  connect(71);
  const { store, ask } = open(join(mountPoint, folder));
  await store.ensureRoot();
  await store.write('Letters/Ada.html', '<p>One');
  // Read before the disk goes, as the save after its return must still be based on this revision.
  const { revision } = await ask('GET', '/files/~local/Letters/Ada.html');

  disconnect({ leavesFolder });
  // 404 would be final: whoever writes tries again after this.
  const away = { status: 500 };
  const save = (content: string) => ask('POST', '/files/~local/Letters/Ada.html', { content, revision });
  expect(await save('<p>One, two')).toMatchObject(away);
  expect(await ask('POST', '/files', { folderPath: '~local', fileName: 'New.html' })).toMatchObject(away);
  expect(await ask('POST', '/folders', { parentPath: '~local', name: 'New' })).toMatchObject(away);
  expect(await ask('POST', '/folders/import', { path: '~local' })).toMatchObject(away);
  expect(await ask('DELETE', '/items/~local/Letters')).toMatchObject(away);
  await expect(store.ensureRoot()).rejects.toThrow('away');
  // This test's own file serves as one that surely exists outside the workspace.
  await expect(store.importFrom([import.meta.filename], '')).rejects.toThrow('away');
  expect(existsSync(mountPoint) ? readdirSync(mountPoint) : []).toEqual([]);

  // 72 is neither the noted 71 nor the number found below, and the hidden folder is there again,
  // so `check` takes it for the same disk and notes the new number.
  connect(72);
  expect(await save('<p>One, two')).toMatchObject({ status: 200 });
  expect(await store.read('Letters/Ada.html')).toContain('One, two');
});

test('a workspace that was made below the disk before that was there isn’t taken for the one on it', async () => {
  // Both places get a hidden folder, so its presence can't tell them apart; only the device number
  // can.
  mkdirSync(join(mountPoint, 'Lumivex/.lumivex'), { recursive: true });
  const { store } = open(join(mountPoint, 'Lumivex'));
  await store.write('Early.html', 'before the disk was connected');
  renameSync(mountPoint, `${mountPoint}-below`);
  connect(71);
  mkdirSync(join(mountPoint, 'Lumivex/.lumivex'), { recursive: true });
  // This write makes the store note 71 as its disk and the computer's own number as the one below,
  // which is what the last line needs.
  await store.write('Plan.html', 'on the disk');
  disconnect({ leavesFolder: false });
  renameSync(`${mountPoint}-below`, mountPoint);
  await expect(store.write('Plan.html', 'more')).rejects.toThrow('away');
});

test('a workspace that was deleted from its disk is made anew', async () => {
  const { store } = open(join(computer, 'Documents/Lumivex'));
  await store.write('Plan.html', 'x');
  // The folder above goes too. The nearest one left still has the number noted before, so this
  // isn't a disk that is away.
  rmSync(dirname(store.root), { recursive: true });
  expect(await store.list('')).toEqual([]);
  await store.write('Plan.html', 'y');
  expect(await store.read('Plan.html')).toContain('y');
});

test('a program that starts before the disk is there makes nothing in its place, until the disk comes or somebody wants that', async () => {
  const [root, known] = [join(mountPoint, 'Lumivex'), join(computer, 'workspaces.json')];
  connect(71);
  const first = open(root, known).store;
  await first.ensureRoot();
  await first.write('Plan.html', 'x');
  await first.disk.remember();
  // Whoever clears a folder with git deletes the hidden one alone.
  rmSync(join(root, '.lumivex'), { recursive: true, force: true });
  // The hidden folder is gone, but the page alone is enough for the workspace to be found.
  expect(open(root, known).store.disk.isMissing).toBe(false);

  disconnect({ leavesFolder: true });
  // The root is known from the file and nothing is found there, so the new store refuses before it
  // has compared any numbers.
  const { store, ask } = open(root, known);
  await expect(store.ensureRoot()).rejects.toThrow('away');
  expect(await ask('POST', '/files', { folderPath: '~local', fileName: 'New.html' })).toMatchObject({
    status: 500,
  });
  expect(readdirSync(mountPoint)).toEqual([]);
  connect(71);
  // The store looks again at each check and finds the page. It hasn't noted a disk yet, so the
  // lack of a hidden folder doesn't count against this one.
  await store.write('Plan.html', 'x, y');

  disconnect({ leavesFolder: true });
  const anew = open(root, known).store;
  expect(anew.disk.isMissing).toBe(true);
  anew.disk.beginAnew();
  await anew.write('New.html', 'new');
  expect(await anew.read('New.html')).toContain('new');
});
