// Synced folders as the main window uses them, with the local API over another folder as the service.
import {
  link,
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  realpath,
  rename,
  rm,
  symlink,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FOLDER_MARK } from '#shared/files/sync/folder-here.ts';
import { type StandInHost, standInHost } from '../../platform/stand-in-host.ts';
import { localIdOf } from '../local-api/local-id.ts';
import { FolderTies } from './folder-ties.ts';
import { mirrorUp } from './mirror.ts';
import { type StandInService, standInService } from './stand-in-service.ts';
import { type FolderSync, installFolderSync } from './sync-channels.ts';
import type { SyncOwner } from './sync-config.ts';

/**
 * Runs the sync through the channels that the main window calls, between two real folders below a
 * temporary root: `home/Site` is this computer's, and `cloud/Site` is what the service shows as
 * `team/Site`. A test changes files on either side, runs `up` or `down`, and compares both the
 * lists that the run answers with and what then lies on the disk. The variables here are made anew
 * before each test. To step in during a run, a test sets `service.answer`: what it returns is the
 * answer, and undefined lets the service go on as usual.
 */
let root: string;
let service: StandInService;
let host: StandInHost;
/**
 * Read anew whenever the sync asks for it, so a test can change the account halfway.
 */
let owner: SyncOwner | null;
let sync: FolderSync;

beforeEach(async () => {
  // On a Mac, the system's temporary folder is reached through a link. Without the real path, the
  // paths that the program answers with wouldn't equal the expected ones.
  root = await realpath(await mkdtemp(join(tmpdir(), 'lx-folder-sync-')));
  for (const folder of ['home/Site', 'cloud/Site', 'trash', 'data'])
    await mkdir(join(root, folder), { recursive: true });
  // Makes `root/home` the home folder, on which the rules about what may be tied depend.
  vi.stubEnv('HOME', join(root, 'home'));
  service = standInService(join(root, 'cloud'), join(root, 'trash'));
  vi.stubGlobal('fetch', service.fetch);
  owner = { accountId: 'ada', workspaceId: 'w1' };
  host = standInHost({ userData: join(root, 'data') });
  // Notes the path first, so the count begins at 1: the first item becomes `here-1`. The numbers
  // keep two items of the same name apart.
  host.moveToTrash = async (path) => {
    host.trashed.push(path);
    await rename(path, join(root, 'trash', `here-${host.trashed.length}`));
  };
  const main = await host.openWindow({ url: 'http://app.lxcloud.localhost:1/', partition: 'cloud' });
  const { origin: serviceOrigin } = service;
  sync = installFolderSync(host, { mainWindow: () => main, serviceOrigin, getBoundOwner: () => owner });
});

afterEach(async () => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  await rm(root, { recursive: true });
});

// biome-ignore lint/suspicious/noExplicitAny: each test knows what its channel answers
const ask = (channel: string, ...args: unknown[]): Promise<any> =>
  host.invoke(host.windows[0]!.contents, channel, ...args);
const here = (path = '') => join(root, 'home/Site', path);
const cloud = (path = '') => join(root, 'cloud/Site', path);
const up = () => ask('sync:mirrorUp', 'team/Site', 'token');
const down = () => ask('sync:mirrorDown', 'team/Site', 'token');
/**
 * Calls the run directly, with the service's own `wait`, which adds up the time in
 * `service.waited` rather than letting it pass. Tests in which uploads fail would otherwise take
 * many seconds. It uses the same data folder as `up`, so the two know of each other's runs.
 */
const upWithoutWaits = (fetch = service.fetch) => {
  const folder = { ...service, path: 'team/Site', token: 't', fetch };
  return mirrorUp({ cloudPath: 'team/Site', localPath: here() }, folder, join(root, 'data'));
};
const tie = (localPath = here()) => ask('sync:add', 'team/Site', localPath);

async function put(path: string, content: string | Uint8Array = ''): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
}

/** All files below a folder, hidden ones too, but for the mark of a synced one. */
async function filesIn(folder: string): Promise<string[]> {
  // Links are listed as well, since only folders are left out.
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => !entry.isDirectory())
    .map((entry) => join(entry.parentPath, entry.name).slice(folder.length + 1))
    .filter((path) => !path.endsWith(FOLDER_MARK))
    .sort();
}

async function foldersIn(path: string): Promise<string[]> {
  const entries = await readdir(path, { recursive: true, withFileTypes: true });
  const folders = entries.filter((entry) => entry.isDirectory());
  return folders.map((entry) => join(entry.parentPath, entry.name).slice(path.length + 1)).sort();
}

// Tying the same folder again leaves the first owner in place, though Bob is signed in by then.
// Tying another folder makes the tie Bob's. An entry that is handed over with `sync:add` brings
// its owner along to the new cloud path, and a path whose tie is gone can't be synced.
test('a tie is kept with its owner, moves to another folder, and is dropped', async () => {
  expect(await tie()).toEqual({ success: true });
  owner = { accountId: 'bob', workspaceId: null };
  await tie();
  const { sync: entry } = await ask('sync:get', 'team/Site');
  expect(entry).toMatchObject({ localPath: here(), enabled: true, accountId: 'ada', workspaceId: 'w1' });
  await mkdir(join(root, 'home/Other'));
  await tie(join(root, 'home/Other'));
  const { folders } = await ask('sync:list');
  expect(folders).toMatchObject([{ localPath: join(root, 'home/Other'), accountId: 'bob', workspaceId: null }]);
  expect(await sync.tiedFolders()).toEqual([join(root, 'home/Other')]);
  await ask('sync:remove', 'team/Site');
  expect(await ask('sync:get', 'team/Site')).toEqual({ success: true, sync: null });
  await ask('sync:add', 'team/Market', here(), entry);
  expect(await ask('sync:get', 'team/Market')).toMatchObject({ sync: { accountId: 'ada', workspaceId: 'w1' } });
  expect(await up()).toMatchObject({ success: false, error: expect.stringContaining('isn’t synced') });
});

// Each case renames one side only. In the first, the cloud path changes and the old entry is
// handed over; in the second, the cloud path stays and is tied to the new folder, without an
// entry.
test.each([
  ['the drive folder', 'Market', 'Site'],
  ['the folder here', 'Site', 'Market'],
])(
  'when %s gets another name, what was changed and deleted here since is still known',
  async (_, there, at) => {
    await tie();
    for (const page of ['a.html', 'b.html', 'c.html', 'd.html']) await put(here(page), page);
    await up();
    await put(here('a.html'), 'newer');
    await rm(here('b.html'));
    const { sync: entry } = await ask('sync:get', 'team/Site');
    await rename(cloud(), join(root, 'cloud', there));
    await rename(here(), join(root, 'home', at));
    await ask('sync:add', `team/${there}`, join(root, 'home', at), there === 'Site' ? undefined : entry);
    const run = await ask('sync:mirrorUp', `team/${there}`, 'token');
    // The run has to know all four pages again. Otherwise `b.html`, which was deleted here, would
    // be named as left, and the changed `a.html` as a conflict.
    expect(run).toMatchObject({ conflicts: [], left: [], errors: [] });
    expect(await filesIn(join(root, 'cloud', there))).toEqual(['a.html', 'c.html', 'd.html']);
    expect(await readFile(join(root, 'cloud', there, 'a.html'), 'utf8')).toBe('newer');
  },
);

// Two of three pages are moved to the new folder, so `a.html` is missing there just as if it had
// been deleted. The run may not conclude that: it names the page as left.
test('a folder here that has got only a part of the synced one takes nothing away from the cloud', async () => {
  await tie();
  const pages = ['a.html', 'b.html', 'c.html'];
  for (const page of pages) await put(here(page), page);
  await up();
  await mkdir(join(root, 'home/Market'));
  for (const page of pages.slice(1)) await rename(here(page), join(root, 'home/Market', page));
  await tie(join(root, 'home/Market'));
  expect((await up()).left).toEqual(['a.html']);
  expect(await filesIn(cloud())).toEqual(pages);
});

// Both folders have an `index.html`, with different words in it, so the name of a file alone
// doesn't show which folder is which.
test('two cloud folders that have swapped their names stay in step with their own folders here', async () => {
  const files = { Site: ['a.html', 'b.html', 'index.html'], Market: ['c.html', 'd.html', 'index.html'] };
  for (const [name, pages] of Object.entries(files)) {
    for (const page of pages) await put(join(root, 'home', name, page), name);
    await ask('sync:add', `team/${name}`, join(root, 'home', name));
    expect(await ask('sync:mirrorUp', `team/${name}`, 'token')).toMatchObject({ uploaded: pages });
  }
  // A swap needs a third name for a moment, since each of the two is still taken.
  await rename(cloud(), join(root, 'cloud/other'));
  await rename(join(root, 'cloud/Market'), cloud());
  await rename(join(root, 'cloud/other'), join(root, 'cloud/Market'));
  await put(cloud('c.html'), 'newer');
  // Both runs go at the same time, and each is asked for by a path that now means the other
  // folder. `team/Site` holds the pages of Market by then, and so it is `home/Market` that gets
  // the newer `c.html`.
  const runs = ['Site', 'Market'].map((name) => ask('sync:mirrorDown', `team/${name}`, 'token'));
  expect(await Promise.all(runs)).toMatchObject([{ downloaded: files.Market }, { downloaded: files.Site }]);
  for (const [name, pages] of Object.entries(files))
    expect(await filesIn(join(root, 'home', name))).toEqual(pages);
  expect(await readFile(join(root, 'home/Market/c.html'), 'utf8')).toBe('newer');
  expect(await ask('sync:get', 'team/Site')).toMatchObject({ sync: { localPath: join(root, 'home/Market') } });
});

// Refused are a folder above the home folder, one beside it, the home folder itself, the root of
// the disk and a hidden folder within the home folder.
test('a page ties no folder that the person has not picked, except in the home folder', async () => {
  for (const path of [root, join(root, 'outside'), join(root, 'home'), '/', join(root, 'home/.ssh')])
    expect(await tie(path), path).toMatchObject({
      success: false,
      error: expect.stringContaining('home folder'),
    });
  // Each call of the picker takes the next of these answers. The first makes `outside` allowed,
  // the second doesn't help the root of the disk, and the empty one stands for a person who closes
  // the dialog.
  host.answers.pickPaths.push([join(root, 'outside')], ['/'], []);
  expect(await ask('sync:pickLocalFolder')).toEqual({ success: true, localPath: join(root, 'outside') });
  expect(await tie(join(root, 'outside'))).toEqual({ success: true });
  await ask('sync:pickLocalFolder');
  expect(await tie('/')).toMatchObject({ success: false });
  expect(await ask('sync:pickLocalFolder')).toEqual({ success: false, canceled: true });
});

test('a folder on another disk is tied again when the deletion of its cloud folder is taken back', async () => {
  const disk = join(root, 'disk');
  await mkdir(disk);
  host.answers.pickPaths.push([disk]);
  await ask('sync:pickLocalFolder');
  await tie(disk);
  // The program has been started anew since.
  const ties = new FolderTies(join(root, 'data'), service, host.moveToTrash);
  // This object has seen no picker and knows only what the data folder holds. That the disk was
  // once tied must therefore outlast the removal, or `add` would refuse a folder outside the home
  // folder.
  await ties.remove('team/Site');
  expect(await ties.find('team/Site')).toBe(null);
  await ties.add('team/Site', disk, owner);
  expect(await ties.find('team/Site')).toMatchObject({ localPath: disk });
});

// The text breaks off in the middle, as after a write that was cut short. It counts as an empty
// list, but the next write may not destroy it: the file is kept under another name, byte for byte.
test('a damaged list of ties is set aside before a new one is written', async () => {
  await put(join(root, 'data/folder-sync.json'), '{"syncedFolders":[{"cloud');
  expect(await ask('sync:list')).toEqual({ success: true, folders: [] });
  await tie();
  const kept = (await readdir(join(root, 'data'))).find((name) => name.includes('.damaged-'))!;
  expect(await readFile(join(root, 'data', kept), 'utf8')).toBe('{"syncedFolders":[{"cloud');
});

test('a side that is missing, empty or out of reach stops the run before it begins', async () => {
  await tie();
  await put(cloud('a.html'), 'a');
  // Joins the success and the errors, so that a comparison also fails when a second error comes
  // along.
  const guards = async (run: Promise<{ success: boolean; errors: string[] }>) => {
    const { success, errors } = await run;
    return [success, ...errors];
  };
  expect(await guards(up())).toEqual([false, 'LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD']);
  expect(await down()).toMatchObject({ success: true, downloaded: ['a.html'] });
  await rm(here('a.html'));
  await rm(cloud('a.html'));
  // The cloud is empty as well by now. An empty folder here stops the run up all the same.
  expect(await guards(up())).toEqual([false, 'LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD']);

  // The status is 200, yet the body is no listing. A run that went by the status alone would take
  // the cloud for empty.
  service.answer = async () => new Response('<html>Sign in to this network', { status: 200 });
  expect(await guards(down())).toEqual([false, 'CLOUD_FOLDER_UNREACHABLE']);
  await put(here('b.html'), 'b');
  expect(await guards(up())).toEqual([false, 'CLOUD_FOLDER_UNREACHABLE']);
  // The service still answers with that page. With a file here, the run down stops with the code
  // for an empty cloud, before it removes anything.
  expect(await guards(down())).toEqual([false, 'CLOUD_EMPTY_REFUSING_TO_WIPE_LOCAL']);
  expect(await filesIn(here())).toEqual(['b.html']);

  service.answer = undefined;
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A file now lies where the folder for the stored hashes would be, so the run can't keep what it
  // has done. It has to fail before it sends anything, which the empty cloud shows.
  await rename(join(root, 'data/folder-sync'), join(root, 'data/away'));
  await put(join(root, 'data/folder-sync'), 'in the way');
  expect(await up()).toMatchObject({ success: false, error: expect.stringContaining('couldn’t be synced') });
  expect(await filesIn(cloud())).toEqual([]);
  warned.mockRestore();

  await rm(here(), { recursive: true });
  expect(await guards(up())).toEqual([false, 'LOCAL_FOLDER_MISSING']);
  // The window hears of the missing folder once, and of nothing else in the whole test.
  expect(host.windows[0]!.contents.sent).toEqual([['sync:local-folder-missing', { cloudPath: 'team/Site' }]]);
});

// `uploaded` and `downloaded` name also the files that are the same on both sides:
// `notes/old/a.txt` is in the list though nobody has changed it.
test('removed files go from the other side with the folders that they leave empty; all that was never copied stays', async () => {
  await tie();
  await put(here('notes/old/a.txt'), 'a');
  await put(here('b.txt'), 'b');
  await up();
  for (const path of ['.data/rows.json', 'node_modules/x.js', 'new.txt']) await put(cloud(path), 'theirs');
  await rm(here('b.txt'));
  expect((await up()).uploaded).toEqual(['notes/old/a.txt', '(deleted) b.txt']);
  // Only `b.txt` has gone, which an earlier run had copied. The other three were put there by
  // somebody else, and their absence here says nothing about a deletion.
  expect(await filesIn(cloud())).toEqual([
    '.data/rows.json',
    'new.txt',
    'node_modules/x.js',
    'notes/old/a.txt',
  ]);

  await put(here('.env'), 'mine');
  await put(here('draft.txt'), 'mine');
  await rm(cloud('notes/old/a.txt'));
  expect((await down()).downloaded).toEqual(['new.txt', '(deleted) notes/old/a.txt']);
  expect(await filesIn(here())).toEqual(['.env', 'draft.txt', 'new.txt']);
  // Whoever was deleted something by somebody else can take it back.
  expect(host.trashed).toEqual([here('notes/old/a.txt')]);
});

// All of `fair` was deleted, and the `.DS_Store` in it doesn't count, so the folder goes in one
// piece. `talks` holds a file that was never synced, so its two deleted files go one by one.
// `b.txt` keeps the cloud from being empty, which would stop the run.
test('a folder that was deleted in the cloud goes to the trash as one, unless something else is in it', async () => {
  await tie();
  const files = ['fair/plan.txt', 'fair/maps/quay.txt', 'fair/maps/hall.txt', 'talks/one.txt', 'talks/two.txt'];
  for (const path of [...files, 'b.txt']) await put(here(path), path);
  await up();
  await put(here('talks/mine.txt'), 'mine');
  await put(here('fair/.DS_Store'), 'How the folder was last looked at');
  for (const path of files) await rm(cloud(path));
  const { downloaded } = await down();
  expect(downloaded).toEqual(expect.arrayContaining(files.map((path) => `(deleted) ${path}`)));
  // Sorted, since the items are given to the trash at the same time and may come in any order.
  expect(host.trashed.sort()).toEqual([here('fair'), here('talks/one.txt'), here('talks/two.txt')]);
  expect(await filesIn(here())).toEqual(['b.txt', 'talks/mine.txt']);
});

// Each refusal leads to `setAside`. The second round deletes a file of the same path again: the
// first one lies at `.trash/notes/a.txt`, so the next free name is `a.txt.2`, and neither text is
// lost.
test('on a disk without a trash, what was removed in the cloud is kept in a hidden folder', async () => {
  await tie();
  host.moveToTrash = async () => {
    throw new Error('EACCES');
  };
  for (const words of ['first', 'second']) {
    await put(here('notes/a.txt'), words);
    await put(here('b.txt'), 'b');
    await up();
    await rm(cloud('notes/a.txt'));
    expect((await down()).downloaded).toContain('(deleted) notes/a.txt');
  }
  expect(await filesIn(here())).toEqual(['.trash/notes/a.txt', '.trash/notes/a.txt.2', 'b.txt']);
  expect(await readFile(here('.trash/notes/a.txt.2'), 'utf8')).toBe('second');
  // The kept files are hidden and take part in no sync, so this run sends nothing of them.
  await up();
  expect(await filesIn(cloud())).toEqual(['b.txt']);
});

// Making the folder `.trash/notes` fails because a file has that name. `folderInTrash` sees that
// it is no folder and goes on to `notes.2`, in which the replaced `a.txt` then lies. The older
// file isn't touched.
test('what a conflict replaces is kept also where the trash has a file that was called as its folder is now', async () => {
  await tie();
  await put(here('.trash/notes'), 'older');
  await put(here('notes/a.txt'), 'mine');
  await put(cloud('notes/a.txt'), 'theirs');
  expect((await up()).conflicts).toEqual(['notes/a.txt']);
  expect(await ask('sync:resolveConflict', 'team/Site', 'notes/a.txt', 'keep-cloud', 't')).toBe(true);
  expect(await readFile(here('notes/a.txt'), 'utf8')).toBe('theirs');
  expect(await filesIn(here())).toEqual(['.trash/notes', '.trash/notes.2/a.txt', 'notes/a.txt']);
});

// The new folder has one file, of a name known here but with other words. Taken for the old
// folder, it would send `budget.html` and `media/fair.png` to the trash here. The run only asks
// about `index.html`.
test('a new folder that has the name of a deleted one takes nothing away here', async () => {
  await tie();
  for (const name of ['index.html', 'budget.html', 'media/fair.png']) await put(here(name), `my ${name}`);
  await up();
  await rm(cloud(), { recursive: true });
  await put(cloud('index.html'), 'somebody else’s');
  expect(await down()).toMatchObject({ downloaded: [], conflicts: ['index.html'] });
  expect(await filesIn(here())).toEqual(['budget.html', 'index.html', 'media/fair.png']);
  expect(await readFile(here('index.html'), 'utf8')).toBe('my index.html');
});

// The names `plan.html` and `budget.html` return in `2027`, but with other words. Equal names
// aren't enough to take that for a renamed `2026`, so the pages here are neither moved nor
// removed.
test('nor does one in which somebody has made files of the same names in another place', async () => {
  await tie();
  for (const name of ['plan.html', 'budget.html']) await put(here(`2026/${name}`), `my ${name}`);
  await up();
  await rm(cloud(), { recursive: true });
  for (const name of ['plan.html', 'budget.html']) await put(cloud(`2027/${name}`), `somebody else’s ${name}`);
  expect((await down()).left.sort()).toEqual(['2026/budget.html', '2026/plan.html']);
  expect(await readFile(here('2026/plan.html'), 'utf8')).toBe('my plan.html');
});

/** As people see them in the cloud. */
async function commentsOn(page: string, said?: string): Promise<string[]> {
  // The address is made from the page's present path. Comments are found under a new name only if
  // the service has moved them along with the page.
  const address = `${service.origin}/api/v1/pages/${localIdOf(`Site/${page}`)}/comments`;
  const body = JSON.stringify({ body: said });
  await (said && service.fetch(address, { method: 'POST', body }));
  const { comments } = await (await service.fetch(address)).json();
  return comments.map((comment: { body: string }) => comment.body);
}

// One case changes the name, the other only the folder.
test.each(['Fair.html', 'Events/Plan.html'])(
  'a page that is called %s here from now on keeps its comments in the cloud',
  async (name) => {
    await tie();
    const pages = {
      'index.html': '<a href="Plan.html">Plan</a>',
      'Plan.html': '<a href="index.html">Home</a>',
    };
    for (const [page, html] of Object.entries(pages)) await put(here(page), html);
    await up();
    await commentsOn('Plan.html', 'Nice');
    await mkdir(here('Events'));
    await rename(here('Plan.html'), here(name));
    // A copy is a new page.
    await put(here('Copy.html'), pages['Plan.html']);
    // The copy has the very same words as the renamed page, and both are new names to the cloud.
    // Only the renamed one may take over the old page; the copy is sent as a new one.
    expect((await up()).uploaded.sort()).toEqual(
      ['(deleted) Plan.html', 'Copy.html', name, 'index.html'].sort(),
    );
    expect(await commentsOn(name)).toEqual(['Nice']);
    expect(await commentsOn('Copy.html')).toEqual([]);
    // A run in each direction afterwards shows that the new names are now what both sides know:
    // nothing is left to ask about.
    for (const run of [up, down]) expect(await run()).toMatchObject({ conflicts: [], left: [], errors: [] });
    expect(await filesIn(cloud())).toEqual(['Copy.html', name, 'index.html'].sort());
    expect(await readFile(cloud(name), 'utf8')).toBe(pages['Plan.html']);
  },
);

/** By its new name, the one that each page had. */
const MOVES = {
  'has taken the name of another': { 'Old plan.html': 'Plan.html', 'Plan.html': 'Draft.html' },
  'has changed names with another': { 'Plan.html': 'Draft.html', 'Draft.html': 'Plan.html' },
  'has moved on with two others': {
    'Plan.html': 'Draft.html',
    'Draft.html': 'index.html',
    'index.html': 'Plan.html',
  },
};
/**
 * How many moves the service still answers before it falls silent. With `Infinity`, the first run
 * comes to its end.
 */
const ENDS = [Infinity, 3, 2, 1, 0];

test.each(Object.entries(MOVES).flatMap(([what, names]) => ENDS.map((most) => [what, most, names] as const)))(
  'a page that %s and was then changed keeps its own comments, also when a run ends after %s moves',
  async (_, most, names) => {
    await tie();
    const pages = ['Draft.html', 'Plan.html', 'index.html'];
    for (const page of pages) await put(here(page), page);
    await up();
    for (const page of pages) await commentsOn(page, page);
    // All pages first get a passing name with a `~`. In a swap, renaming straight away would write
    // one page over the other.
    for (const old of Object.values(names)) await rename(here(old), here(`${old}~`));
    for (const [name, old] of Object.entries(names)) {
      await rename(here(`${old}~`), here(name));
      // Writes into the file that is there, so it stays the same file on the disk while its words
      // change. The run can't find the page by its content.
      await writeFile(here(name), `${old}, and more`);
    }
    let moves = 0;
    const ended = Promise.withResolvers<void>();
    service.answer = async (request) => {
      // With 2, the counter lets the moves 0 and 1 pass, and the third is never answered.
      if (request !== 'POST items/renamed' || moves++ < most) return undefined;
      ended.resolve();
      // A promise that never settles leaves the run hanging halfway, as if the program had ended
      // there. The race below goes on by way of `ended`; if too few moves come for that, the run
      // itself finishes the race.
      return new Promise(() => {});
    };
    await Promise.race([upWithoutWaits(), ended.promise]);
    service.answer = undefined;
    // The second run starts from a state in which some pages may have moved and others not. It has
    // to end with the same result after any number of moves.
    expect(await upWithoutWaits()).toMatchObject({ errors: [], conflicts: [], left: [] });
    const now = await filesIn(here());
    expect(await filesIn(cloud())).toEqual(now);
    // Gives each page the name under which its comment was written. `Draft.html` became
    // `Plan.html`, so `Plan.html` must show the comment "Draft.html"; a page that wasn't moved
    // falls back to its own name.
    const own = now.map((page) => (names as Record<string, string>)[page] ?? page);
    expect(await Promise.all(now.map((page) => commentsOn(page)))).toEqual(own.map((page) => [page]));
    // In all three sets of moves, `Plan.html` was `Draft.html` before, so one check serves them
    // all.
    expect(await readFile(cloud('Plan.html'), 'utf8')).toBe('Draft.html, and more');
  },
);

// A hard link is the same file on the disk under two names. The second looks like a renamed page,
// but since the first is still there, nothing may be moved, and the comments stay.
test('a page that has a second name here keeps its first one in the cloud, with its comments', async () => {
  await tie();
  await put(here('Plan.html'), 'Plan');
  await up();
  await commentsOn('Plan.html', 'Nice');
  await link(here('Plan.html'), here('Annual plan.html'));
  expect(await up()).toMatchObject({ errors: [], conflicts: [], left: [] });
  expect(await Promise.all(['Plan.html', 'Annual plan.html'].map((page) => commentsOn(page)))).toEqual([
    ['Nice'],
    [],
  ]);
});

// `Plan.html` is there before and after, so by its name alone it would seem to be a page that was
// changed. The old page has moved on, and its comments have to go with it before the new one takes
// the name.
test('a new page that has the name of a renamed one begins in the cloud without its comments', async () => {
  await tie();
  await put(here('Plan.html'), 'old');
  await up();
  await commentsOn('Plan.html', 'Nice');
  await rename(here('Plan.html'), here('Old plan.html'));
  await put(here('Plan.html'), 'new');
  expect(await up()).toMatchObject({ errors: [], conflicts: [], left: [] });
  expect(await Promise.all(['Old plan.html', 'Plan.html'].map((page) => commentsOn(page)))).toEqual([
    ['Nice'],
    [],
  ]);
  expect(await readFile(cloud('Plan.html'), 'utf8')).toBe('new');
});

// Two pages are deleted and two new ones have the same words as these, which isn't a renaming. Of
// the twins, only `one.html` gets another name, and the equal words may not mix up which one it
// was.
test('a page gets nothing of one that only began with the same words, and of two equal ones each keeps its own', async () => {
  await tie();
  const pages = { 'old.html': 'blank', 'january.html': 'form', 'one.html': 'twin', 'two.html': 'twin' };
  for (const [page, html] of Object.entries(pages)) await put(here(page), html);
  await up();
  for (const page of Object.keys(pages)) await commentsOn(page, page);
  for (const page of ['old.html', 'january.html']) await rm(here(page));
  // Lets the new files be younger than the deleted ones by some milliseconds. A disk may give a
  // new file the number of one that has just gone, so the number alone doesn't tell them apart.
  await setTimeout(5);
  await put(here('new.html'), 'blank');
  await put(here('february.html'), 'form');
  // A copy has the time of its original. A Mac then takes it to have been made at that time, too.
  if (process.platform !== 'darwin') await utimes(here('february.html'), 1e9, 1e9);
  await rename(here('one.html'), here('three.html'));
  await up();
  const now = ['february.html', 'new.html', 'three.html', 'two.html'];
  expect(await filesIn(cloud())).toEqual(now);
  expect(await Promise.all(now.map((page) => commentsOn(page)))).toEqual([[], [], ['one.html'], ['two.html']]);
});

// A move in the cloud would give the colleague's words a name that they don't know of. So the page
// is sent under its new name, and the old one is asked about.
test('a page that was renamed here stays in the cloud as well where a colleague has gone on with it', async () => {
  await tie();
  await put(here('Plan.html'), 'Plan');
  await up();
  await put(cloud('Plan.html'), 'Plan of a colleague');
  await rename(here('Plan.html'), here('Fair.html'));
  expect((await up()).conflicts).toEqual(['Plan.html']);
  expect(await filesIn(cloud())).toEqual(['Fair.html', 'Plan.html']);
});

// The upload to the new place is refused, so the picture at the old place must stay, or the cloud
// would have none. `gone.png` was deleted without a new place, and goes in the same run.
test('what is moved here stays in the cloud until it has arrived at its new place', async () => {
  await tie();
  for (const name of ['photo.png', 'gone.png', 'index.html']) await put(here(name), name);
  await up();
  await mkdir(here('media'));
  await rename(here('photo.png'), here('media/photo.png'));
  await rm(here('gone.png'));
  service.answer = async (request) =>
    request === 'POST uploads/init' ? new Response('', { status: 507 }) : undefined;
  expect((await upWithoutWaits()).errors).toEqual(['upload failed: media/photo.png']);
  expect(await filesIn(cloud())).toEqual(['index.html', 'photo.png']);
  service.answer = undefined;
  expect(await upWithoutWaits()).toMatchObject({ errors: [], left: [] });
  expect(await filesIn(cloud())).toEqual(['index.html', 'media/photo.png']);
});

// The change is made when the deletion has reached the service but hasn't been carried out. What
// the run has seen goes along with that request, so the service can tell that the file is another
// one now. The next run finds it changed and asks.
test.each(['Plan.html', 'plan.png'])(
  '%s, which was deleted here, stays in the cloud if a colleague changes it at the very moment in which it goes',
  async (name) => {
    await tie();
    for (const file of [name, 'index.html']) await put(here(file), file);
    await up();
    await rm(here(name));
    // Returning undefined after the change lets the deletion itself go on to the service.
    service.answer = async (request) => {
      if (request.startsWith('DELETE')) await put(cloud(name), 'a colleague’s');
      return undefined;
    };
    expect((await up()).errors).toEqual([`delete failed: ${name}`]);
    expect((await up()).conflicts).toEqual([name]);
    expect(await readFile(cloud(name), 'utf8')).toBe('a colleague’s');
  },
);

test('what has been replaced and deleted here arrives also through a proxy, which packs files and then calls their tags weak', async () => {
  await tie();
  for (const name of ['logo.ttf', 'old.ttf', 'index.html']) await put(here(name), name);
  await up();
  await put(here('logo.ttf'), 'new');
  await rm(here('old.ttf'));
  // Puts `W/` before each tag, as a proxy does that packs what passes through. The run still has
  // to replace `logo.ttf` and delete `old.ttf`, though the tags it gets aren't those of the
  // service letter for letter.
  const throughProxy: typeof fetch = async (...request) => {
    const answer = await service.fetch(...request);
    const tag = answer.headers.get('etag');
    return tag ? new Response(answer.body, { headers: { ETag: `W/${tag}` } }) : answer;
  };
  expect(await upWithoutWaits(throughProxy)).toMatchObject({ errors: [], conflicts: [] });
  expect(await filesIn(cloud())).toEqual(['index.html', 'logo.ttf']);
  expect(await readFile(cloud('logo.ttf'), 'utf8')).toBe('new');
});

test('a picture that a colleague replaces at the very moment in which one from here lands stays', async () => {
  await tie();
  await put(here('fair.png'), 'old');
  await up();
  await put(here('fair.png'), 'mine');
  // By this request, `mayLand` has already found the old picture in place. What protects the
  // colleague's is the tag that is sent with the completion: it no longer fits, and the upload is
  // given up.
  service.answer = async (request) => {
    if (request.endsWith('/complete')) await put(cloud('fair.png'), 'a colleague’s');
    return undefined;
  };
  expect((await upWithoutWaits()).errors).toEqual(['upload failed: fair.png']);
  expect(await readFile(cloud('fair.png'), 'utf8')).toBe('a colleague’s');
  expect((await up()).conflicts).toEqual(['fair.png']);
});

// Here the comments can't come along. The page must still arrive under its new name, and the old
// one must go, without an error for the person.
test('with a service that doesn’t know how, a renamed page is sent anew', async () => {
  await tie();
  for (const page of ['Plan.html', 'index.html']) await put(here(page), page);
  await up();
  service.answer = async (request) =>
    request === 'POST items/renamed' ? new Response('', { status: 404 }) : undefined;
  await rename(here('Plan.html'), here('Fair.html'));
  expect(await up()).toMatchObject({ errors: [], conflicts: [] });
  expect(await filesIn(cloud())).toEqual(['Fair.html', 'index.html']);
});

// The files are moved here, rather than fetched anew with the old ones put in the trash. The run
// up then finds nothing to change, so `Fair` doesn't come back.
test('a folder within it that gets another name in the drive gets it here, too', async () => {
  await tie();
  for (const name of ['index.html', 'media/fair.png', 'media/tent.png']) await put(here(`Fair/${name}`), name);
  await up();
  await rename(cloud('Fair'), cloud('Market'));
  expect(await down()).toMatchObject({ conflicts: [], left: [], errors: [] });
  const moved = ['Market/index.html', 'Market/media/fair.png', 'Market/media/tent.png'];
  expect(await filesIn(here())).toEqual(moved);
  await up();
  expect(await filesIn(cloud())).toEqual(moved);
});

// The page has changed here and has moved there. The run down moves it here too, leaves my words
// in it and names it under its new path. As the colleague hasn't changed the text, the run up can
// send those words.
test('what was written here in a page that a colleague has moved meanwhile stands in that page', async () => {
  await tie();
  for (const name of ['Fair/Plan.html', 'index.html']) await put(here(name), name);
  await up();
  await put(here('Fair/Plan.html'), 'my words');
  await rename(cloud('Fair'), cloud('Market'));
  expect((await down()).conflicts).toEqual(['Market/Plan.html']);
  expect(await filesIn(here())).toEqual(['Market/Plan.html', 'index.html']);
  await up();
  expect(await readFile(cloud('Market/Plan.html'), 'utf8')).toBe('my words');
  expect(await filesIn(cloud())).toEqual(['Market/Plan.html', 'index.html']);
});

test('empty folders come along the first time, in either direction; one that was removed never comes back', async () => {
  await tie();
  await put(here('notes/a.txt'), 'a');
  await put(here('b.txt'), 'b');
  for (const path of ['2027/May', '.git/refs']) await mkdir(here(path), { recursive: true });
  await up();
  // `.git` and what is in it are hidden, so they don't take part.
  expect(await foldersIn(cloud())).toEqual(['2027', '2027/May', 'notes']);

  await rename(here('notes'), here('ideas'));
  await rm(cloud('2027'), { recursive: true });
  await up();
  // `2027` still exists here but was copied once and removed there, so it isn't made again.
  // `notes` stays in the cloud as an empty folder, and by the same rule the run down doesn't bring
  // it back here.
  expect(await foldersIn(cloud())).toEqual(['ideas', 'notes']);
  await down();
  expect(await foldersIn(here())).toEqual(['.git', '.git/refs', '2027', '2027/May', 'ideas']);

  const other = join(root, 'home/Other');
  await mkdir(other);
  // A link has the name of a folder that the cloud has, too. Making `2028/June` through it would
  // put a folder into `trash`, outside the synced one. `foldersIn` doesn't count the link, so
  // `2028` is missing from the expected names.
  await symlink(join(root, 'trash'), join(other, '2028'));
  await mkdir(cloud('2028/June'), { recursive: true });
  await mkdir(cloud('2029'));
  await tie(other);
  await down();
  expect(await foldersIn(other)).toEqual(['2029', 'ideas', 'notes']);
  expect(await readdir(join(root, 'trash'))).not.toContain('June');
});

// The listing names the folder `a` but not what is in it, so the run has to ask for `a` by itself.
test('a folder for which the listing has no room comes along, and nothing is done while one can’t be listed', async () => {
  for (const path of ['a/b/one.txt', 'a/two.txt', 'three.txt']) await put(cloud(path), path);
  await tie();
  let isDown = false;
  service.answer = async (request) => {
    if (request === 'GET dirs/team/Site')
      return Response.json({
        tree: [
          { type: 'folder', name: 'a' },
          { type: 'file', name: 'three.txt', size: 9 },
        ],
      });
    if (request !== 'GET dirs/team/Site/a') return undefined;
    return isDown ? new Response('', { status: 503 }) : undefined;
  };
  expect(await down()).toMatchObject({ errors: [] });
  expect(await filesIn(here())).toEqual(['a/b/one.txt', 'a/two.txt', 'three.txt']);
  // `a` now can't be listed. Taken for empty, it would cost the files in it here. The change of
  // `three.txt` isn't fetched either, which shows that the whole run stops and not only the part
  // below `a`.
  isDown = true;
  await put(cloud('three.txt'), 'changed');
  await down();
  expect(await readFile(here('three.txt'), 'utf8')).toBe('three.txt');
});

// Once `pics` is a link, its file is no longer found here. That may not count as a deletion, and
// the file behind the link may not be sent. On the way down, the write is refused and `elsewhere`
// keeps its own.
test('what is behind a link here is neither sent nor removed there, and nothing is written through a link', async () => {
  await tie();
  await put(here('pics/a.png'), 'a');
  await put(here('b.txt'), 'b');
  await up();
  await rename(here('pics'), join(root, 'elsewhere'));
  await symlink(join(root, 'elsewhere'), here('pics'));
  expect((await up()).uploaded).toEqual(['b.txt']);
  await put(cloud('pics/a.png'), 'theirs');
  expect((await down()).errors).toEqual(['write failed: pics/a.png']);
  expect(await readFile(join(root, 'elsewhere/a.png'), 'utf8')).toBe('a');
});

test('every file arrives byte for byte, whatever its encoding and name', async () => {
  await tie();
  // Each file is a case in which text could get lost. The mark before `a { color: red }` makes 19
  // bytes of 16: where a service leaves it out, `safeCloudRead` sees the other size and asks for
  // the bytes. It does so too for any text with U+FFFD, even one that really holds that character,
  // as here.
  const files: Record<string, Uint8Array> = {
    'old page.html': Buffer.from('<meta charset="windows-1252">caf\xe9', 'latin1'),
    'marked.css': Buffer.from('\ufeffa { color: red }'),
    'number #1 100%.png': Buffer.of(0, 1, 2, 0xff),
    'empty.png': Buffer.of(),
    'unknown \ufffd.txt': Buffer.from('\ufffd'),
    [`decomposed ${'é'.normalize('NFD')}.txt`]: Buffer.from('é'),
  };
  for (const [name, bytes] of Object.entries(files)) await put(here(name), bytes);
  expect(await up()).toMatchObject({ success: true, errors: [], conflicts: [] });
  // A second run without errors shows that a content read back from the cloud is known as the same
  // one.
  expect(await up()).toMatchObject({ errors: [] });
  // A second, empty folder is tied, so that everything has to be fetched. Names arrive in their
  // composed form, whichever one they had here.
  await mkdir(join(root, 'home/Copy'));
  await ask('sync:add', 'team/Site', join(root, 'home/Copy'));
  expect(await down()).toMatchObject({ success: true, errors: [], conflicts: [] });
  for (const [name, bytes] of Object.entries(files))
    expect(await readFile(join(root, 'home/Copy', name.normalize('NFC'))), name).toEqual(bytes);
  expect(await filesIn(cloud())).toHaveLength(Object.keys(files).length);
});

// The file here keeps its name and has new words. They go to `plan.txt`, not into the renamed
// copy, which is named as left, since no sync has brought that name there.
test('a file whose copy in the cloud has got another name is sent under its own', async () => {
  await tie();
  await put(here('plan.txt'), 'Plan');
  await up();
  const body = JSON.stringify({ path: 'team/Site/plan.txt', newName: 'old plan.txt' });
  await service.fetch(`${service.origin}/api/v1/items/rename`, { method: 'POST', body });
  await put(here('plan.txt'), 'New plan');
  expect(await up()).toMatchObject({ uploaded: ['plan.txt'], left: ['old plan.txt'], errors: [] });
  expect(await readFile(cloud('plan.txt'), 'utf8')).toBe('New plan');
  expect(await readFile(cloud('old plan.txt'), 'utf8')).toBe('Plan');
});

test('a file that is on its way while its cloud folder gets another name arrives in it', async () => {
  await tie();
  await put(here('photo.png'), new Uint8Array([137, 80]));
  service.answer = async (request) => {
    if (!request.endsWith('/complete')) return undefined;
    // Only the first completion is answered in this way, so the folder is renamed once.
    service.answer = undefined;
    const body = JSON.stringify({ path: 'team/Site', newName: 'Old Site' });
    await service.fetch(`${service.origin}/api/v1/items/rename`, { method: 'POST', body });
    return undefined;
  };
  expect(await up()).toMatchObject({ success: true, uploaded: ['photo.png'], errors: [] });
  const there = (await filesIn(join(root, 'cloud'))).filter((path) => !path.startsWith('.'));
  // The service answers with a path in `Old Site`, which isn't inside the path that the upload
  // began with. `cloudUploadBinary` takes that for success; moving the file back would make a
  // second `Site`.
  expect(there).toEqual(['Old Site/photo.png']);
});

test.each([4, 0])(
  'a cloud folder that gets another name after %i files of a sync isn’t made anew, and nothing goes from this computer',
  async (arrived) => {
    await tie();
    const names = ['a.txt', 'b.png', 'c.html', 'd.txt', 'e.png', 'notes/f.txt'];
    for (const name of names) await put(here(name), name);
    await mkdir(here('bare'));
    let sent = 0;
    service.answer = async (request) => {
      // Counts what begins a file: the write of a text or the start of an upload, but not the
      // pieces. With 4, the folder gets its new name just before the fifth.
      if (!/^POST (?:files|uploads.init)/.test(request) || sent++ !== arrived) return undefined;
      const body = JSON.stringify({ path: 'team/Site', newName: 'Old Site' });
      await service.fetch(`${service.origin}/api/v1/items/rename`, { method: 'POST', body });
      return undefined;
    };
    const folder = { ...service, path: 'team/Site', token: 't' };
    const paths = { cloudPath: 'team/Site', localPath: here() };
    const { uploaded, errors } = await mirrorUp(paths, folder, join(root, 'data'));
    // Of six files, as many arrive as were sent before, and the others fail. The listing has found
    // the folder, so every new file goes with the wish to lie within the old path, and nothing may
    // make that path again, the empty `bare` included.
    expect([uploaded.length, errors.length]).toEqual([arrived, 6 - arrived]);
    const there = (await filesIn(join(root, 'cloud'))).filter((path) => !path.startsWith('.'));
    expect(there).toEqual(uploaded.map((name) => `Old Site/${name}`).sort());
    expect(await readdir(join(root, 'cloud'))).not.toContain('Site');
    // The old path is gone from the cloud now. A run down may not read that as a deletion of all
    // the files here.
    await down();
    expect(host.trashed).toEqual([]);
    expect(await filesIn(here())).toEqual(names);
  },
);

// The opposite of the case before: the listing finds no folder, so no such wish goes along and the
// first file may make it. The empty folder arrives as well.
test('a cloud folder that isn’t there yet is made, with all that is in it', async () => {
  await rm(cloud(), { recursive: true });
  await tie();
  const names = ['a.txt', 'b.png', 'notes/c.txt', 'notes/d.png'];
  for (const name of names) await put(here(name), name);
  await mkdir(here('bare'));
  expect(await up()).toMatchObject({ success: true, errors: [] });
  expect([await filesIn(cloud()), await foldersIn(cloud())]).toEqual([names, ['bare', 'notes']]);
});

test('a name that leads out of the folder is refused', async () => {
  await tie();
  // `staysInside` refuses each of them: three for a part that is `..`, `/etc/x` for the empty part
  // before its first slash, and the last for its zero character. One name that can't be written
  // doesn't hold up `fine.txt`.
  const names = ['../up.txt', '..', 'a/../../up.txt', '/etc/x', 'nul\0.txt'];
  service.answer = async (request) =>
    request.startsWith('GET dirs/')
      ? Response.json([...names, 'fine.txt'].map((name) => ({ name, type: 'file' })))
      : Response.json({ content: 'theirs' });
  const { errors, downloaded } = await down();
  expect(errors).toEqual(names.map((name) => `write failed: ${name}`));
  expect(downloaded).toEqual(['fine.txt']);
  // The way over a conflict takes its path from the page and has to refuse it as well.
  expect(await ask('sync:resolveConflict', 'team/Site', '../up.txt', 'keep-cloud', 't')).toBe(false);
  expect(await filesIn(join(root, 'home'))).toEqual(['Site/fine.txt']);
});

// The loop sends a piece while its start lies before the end. At 2 MiB, the piece with index 2
// would start at 2097152, which is the end, so there is no empty third one. One byte more than 3
// MiB needs a fourth, and an empty file arrives with none.
test.each([
  [0, 0],
  [2 * 1024 * 1024, 2],
  [3 * 1024 * 1024 + 1, 4],
])('a picture of %i bytes travels in %i pieces', async (size, pieces) => {
  await tie();
  const bytes = Buffer.alloc(size, 'picture');
  await put(here('a.png'), bytes);
  await up();
  expect(service.requests.filter((request) => request.endsWith('/chunk'))).toHaveLength(pieces);
  expect(bytes.equals(await readFile(cloud('a.png')))).toBe(true);
});

test('a piece that fails is sent again, and a service out of order holds up one file only', async () => {
  for (const name of ['a.png', 'b.png']) await put(here(name), name);
  const folder = { ...service, path: 'team/Site', token: 't' };
  const run = () => mirrorUp({ cloudPath: 'team/Site', localPath: here() }, folder, join(root, 'data'));
  let failing = 2;
  service.answer = async (request) =>
    request.endsWith('/chunk') && failing-- > 0 ? new Response(null, { status: 503 }) : undefined;
  expect((await run()).uploaded).toEqual(['a.png', 'b.png']);
  // Both failures hit the same piece, which waits 1 s and then 2 s before it gets through.
  // Failures of two different files would have added up to 2 s only.
  expect(service.waited).toBe(3_000);

  for (const name of ['a.png', 'b.png', 'c.png']) await put(here(name), `${name} again`);
  service.waited = 0;
  failing = Infinity;
  expect((await run()).errors).toEqual(['a.png', 'b.png', 'c.png'].map((name) => `upload failed: ${name}`));
  // Four uploads of the first picture with 14 s between them, one of each other; each waits 3 s for its piece.
  expect(service.waited).toBe(14_000 + 6 * 3_000);
  // Both pictures are still the ones of the first run, and `c.png` has left nothing behind.
  expect(await filesIn(cloud())).toEqual(['a.png', 'b.png']);
});

test('a file that changed on both sides waits for the person, who keeps either one', async () => {
  await tie();
  // 0xff can't occur in UTF-8, so the pages, too, have to travel as bytes. The first byte tells
  // whose content it is later: 2 is mine, 3 is theirs.
  for (const name of ['a.html', 'b.png', 'c.html', 'd.png']) await put(here(name), Buffer.of(1, 0xff));
  await up();
  for (const name of ['a.html', 'b.png', 'c.html', 'd.png']) {
    await put(here(name), Buffer.of(2, 0xfe));
    await put(cloud(name), Buffer.of(3, 0xfd));
  }
  expect(await up()).toMatchObject({
    success: true,
    uploaded: [],
    conflicts: ['a.html', 'b.png', 'c.html', 'd.png'],
    errors: expect.arrayContaining(['changed in the cloud: a.html']),
  });
  const choose = (name: string, choice: string) => ask('sync:resolveConflict', 'team/Site', name, choice, 't');
  // Whoever has written since the question isn't replaced unseen: it has to be asked anew.
  await put(cloud('a.html'), 'a colleague’s words');
  await put(here('d.png'), 'my own');
  // One answer comes too late because of the cloud's side, the other because of this computer's.
  // Both sides are compared with what they held when the person was asked, also the one that the
  // choice wouldn't replace.
  expect([await choose('a.html', 'keep-local'), await choose('d.png', 'keep-cloud')]).toEqual([false, false]);
  expect([await readFile(cloud('a.html'), 'utf8'), await readFile(here('d.png'), 'utf8')]).toEqual([
    'a colleague’s words',
    'my own',
  ]);
  // Asks again with the present contents, so the same choices go through now.
  await up();
  for (const name of ['a.html', 'b.png']) expect(await choose(name, 'keep-local')).toBe(true);
  for (const name of ['c.html', 'd.png']) expect(await choose(name, 'keep-cloud')).toBe(true);
  // Every object has a `toString`, so a choice that was only looked up by its name in an object
  // would be found.
  expect(await choose('a.html', 'toString')).toBe(false);
  expect(await choose('none.html', 'keep-cloud')).toBe(false);
  // There is nothing here to keep, which is told as an error rather than as a plain false.
  await expect(choose('none.html', 'keep-local')).rejects.toThrow('not on this computer');
  for (const [name, first] of [
    ['a.html', 2],
    ['b.png', 2],
    ['c.html', 3],
    ['d.png', 3],
  ] as const)
    expect([(await readFile(here(name)))[0], (await readFile(cloud(name)))[0]], name).toEqual([first, first]);
  // An upload that landed beside the file it should replace would make a fifth.
  expect(await filesIn(cloud())).toHaveLength(4);
  // The other side of each choice can be had back.
  const replaced = ['a.html', 'b.png', 'c.html', 'd.png'].map((name) => readFile(here(`.trash/${name}`)));
  // The expected words go through the same decoding as the bytes from the disk, as their curly
  // apostrophe takes several bytes in UTF-8.
  expect((await Promise.all(replaced)).map((bytes) => bytes.toString('latin1'))).toEqual([
    Buffer.from('a colleague’s words').toString('latin1'),
    '\x03\xfd',
    '\x02\xfe',
    'my own',
  ]);
  // The choice was written down as the last synced state, so the next run finds no difference to
  // ask about.
  expect((await up()).errors).toEqual([]);
});

// Neither run can know whether such a file is new on one side or deleted on the other. It is
// copied only in the direction of the run; against it, the file is named as left.
test('a file that only one side has, and that no sync brought there, stays and is named', async () => {
  await tie();
  await put(here('mine.txt'), 'm');
  await put(cloud('theirs.txt'), 't');
  expect(await up()).toMatchObject({ uploaded: ['mine.txt'], left: ['theirs.txt'], errors: [] });
  await put(here('new.txt'), 'n');
  expect(await down()).toMatchObject({ left: ['new.txt'], errors: [] });
  expect([await filesIn(here()), await filesIn(cloud())].map((names) => names.sort())).toEqual([
    ['mine.txt', 'new.txt', 'theirs.txt'],
    ['mine.txt', 'theirs.txt'],
  ]);
});

// The two names differ only in how the accent is stored, and both become the same key. The cloud
// has one place for them, so the second file gets an error in both directions, and the first one's
// text stays where it is.
test('of two files here whose names look the same, neither is written over the other’s in the cloud', async () => {
  await tie();
  for (const name of ['index.html', 'Cafe\u0301.html']) await put(here(name), name);
  await up();
  await put(here('Caf\u00e9.html'), 'new');
  // A Mac takes both for one.
  if ((await filesIn(here())).length < 3) return;
  const left = { conflicts: [], errors: [expect.stringContaining('Caf\u00e9.html: another file')] };
  for (const run of [up, down]) expect(await run()).toMatchObject(left);
  expect(await readFile(cloud('Caf\u00e9.html'), 'utf8')).toBe('Cafe\u0301.html');
  expect(await filesIn(here())).toHaveLength(3);
});

test('of a file renamed by its letter case only, the old name goes first: a disk may take both for one', async () => {
  await tie();
  await put(here('report.txt'), 'r');
  await up();
  await rename(here('report.txt'), here('Report.txt'));
  service.requests.length = 0;
  // The order in the list is what counts. Sent first, `Report.txt` would be the same file as
  // `report.txt` on a disk that ignores case, and the deletion after it would remove what has just
  // arrived.
  expect((await up()).uploaded).toEqual(['(deleted) report.txt', 'Report.txt']);
  expect(await filesIn(cloud())).toEqual(['Report.txt']);
});

test('a file that was deleted here stays in the cloud when somebody changes it there during the run', async () => {
  service.hasTags = true;
  for (const name of ['a.html', 'b.html', 'c.html']) await put(cloud(name), name);
  await tie();
  await down();
  await rm(here('a.html'));
  await rm(here('c.html'));
  await put(here('b.html'), 'newer');
  // By now, the cloud's files have been listed.
  service.answer = async (request) => {
    // The request for `b.html` comes after the listing and before the deletions. `a.html` is no
    // longer what was listed when its turn comes, so it is kept and asked about; `c.html` is
    // unchanged and goes.
    if (request.endsWith('b.html')) await put(cloud('a.html'), 'my words');
    return undefined;
  };
  expect(await up()).toMatchObject({ uploaded: ['b.html', '(deleted) c.html'], conflicts: ['a.html'] });
  expect(await readFile(cloud('a.html'), 'utf8')).toBe('my words');
});

test('what was fetched while the disk of a tied folder was away sends nothing older from it over newer files', async () => {
  const disk = join(root, 'home/disk');
  await put(join(disk, 'Site/a.csv'), 'first');
  await put(join(disk, 'Site/b.csv'), 'first');
  await tie(join(disk, 'Site'));
  await up();
  await rename(disk, join(root, 'home/away'));
  await put(cloud('a.csv'), 'a colleague’s words');
  // The folder is made anew where the disk used to be, and both files are fetched into it. The
  // stored state now speaks of these copies, not of those on the disk.
  expect(await down()).toMatchObject({ downloaded: ['a.csv', 'b.csv'] });

  // The disk is connected again, over what lies there by now.
  await rename(disk, join(root, 'home/below'));
  await rename(join(root, 'home/away'), disk);
  await put(join(disk, 'Site/b.csv'), 'my own');
  // The disk has an older `a.csv`, which differs from the stored state as if it had been edited
  // here. Sending it would replace the colleague's words. `b.csv` really was edited, but the state
  // belongs to the other folder, so the run asks about both.
  expect(await up()).toMatchObject({ uploaded: [], conflicts: ['a.csv', 'b.csv'] });
  expect(await readFile(cloud('a.csv'), 'utf8')).toBe('a colleague’s words');

  // Nor does what was fetched, once the disk is away again.
  await rename(disk, join(root, 'home/away'));
  await rename(join(root, 'home/below'), disk);
  await put(cloud('a.csv'), 'newer words');
  // The copy fetched earlier is behind the cloud again. `b.csv` is the same on both sides, so it
  // isn't asked about.
  expect(await up()).toMatchObject({ conflicts: ['a.csv'] });
});

test.each(['with', 'without'])(
  'a disk that is away, %s a mark of its folder, takes nothing out of the cloud though a file lies at its place',
  async (mark) => {
    const pages = ['a.html', 'b.html', 'c.html'];
    await tie();
    for (const page of pages) await put(here(page), page);
    await up();
    // Folders that were tied by an earlier version have none.
    if (mark === 'without') {
      // Only one folder is tied, so this is the only store. The mark goes from both places: from
      // the store and from the folder itself.
      const [name] = await readdir(join(root, 'data/folder-sync'));
      const path = join(root, 'data/folder-sync', name!);
      const { folder: _, ...store } = JSON.parse(await readFile(path, 'utf8'));
      await writeFile(path, JSON.stringify(store));
      await rm(here(FOLDER_MARK));
    }
    await rename(here(), join(root, 'home/away'));
    // This makes the folder anew with a single file, so the checks for a missing or an empty
    // folder don't stop the run. The pages must be kept by other means.
    await put(here('Thumbs.db'), 'pictures');
    await put(cloud('a.html'), 'a colleague’s words');
    expect(await up()).toMatchObject({ uploaded: ['Thumbs.db'], left: pages, conflicts: [] });

    // All of it is fetched there. Then the disk is connected again, with its older pages.
    await down();
    await rm(here(), { recursive: true });
    await rename(join(root, 'home/away'), here());
    await put(cloud('new.html'), 'a colleague’s page');
    expect(await up()).toMatchObject({ conflicts: ['a.html'] });
    // The disk that is back has neither `Thumbs.db` nor `new.html`. Neither may be taken for
    // deleted here, though the first was synced while the disk was away.
    expect(await filesIn(cloud())).toEqual(['Thumbs.db', ...pages, 'new.html']);
    expect(await readFile(cloud('a.html'), 'utf8')).toBe('a colleague’s words');
  },
);
