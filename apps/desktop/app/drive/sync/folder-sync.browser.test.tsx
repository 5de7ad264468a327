import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { foldersInListing } from '#shared/files/folder-sync.ts';
import { cloudListFiles, cloudListing, cloudWriteFile } from '#shared/files/sync/cloud-folder.ts';
import '../../core/kit/look.css';
import {
  activeSyncs,
  getBrowserSyncInfoAsync,
  performBrowserMirrorDown,
  performBrowserMirrorUp,
  performBrowserSync,
  recordUploadedFiles,
  setupBrowserSync,
} from './browser-sync.ts';
import { cloudFolder } from './cloud-folder.ts';
import { loadHashesFromDB } from './handle-store.ts';
import { deleteLocalFile, pathsBelow } from './local-files.ts';
import { endTies, moveTies, tieAgain } from './move-ties.ts';
import { resolveBrowserConflict } from './resolve-conflict.ts';
import { type StandInCloud, standInCloud } from './stand-in-cloud.ts';
import { SyncConflictDialog } from './sync-conflict-dialog.tsx';
import { SyncOverlay } from './sync-overlay.tsx';
import {
  listLocalFilesMetadata,
  readLocalFileBase64,
  writeLocalFile,
  writeLocalFileBase64,
} from './test-folder.ts';

const SITE = 'team/Site';
let folder: FileSystemDirectoryHandle;
let cloud: StandInCloud;

// The cloud path is the same in nearly all tests, so the directory gets a name of its own each
// time and the cloud starts anew.
beforeEach(async () => {
  const root = await navigator.storage.getDirectory();
  folder = await root.getDirectoryHandle(`sync-${Date.now()}-${Math.random()}`, { create: true });
  cloud = standInCloud(SITE);
  vi.stubGlobal('fetch', cloud.fetch);
});
// Views are unmounted before fetch is given back, so that nothing still on screen can ask the real
// network.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  // This map belongs to the module and would carry a binding into the next test.
  activeSyncs.clear();
  await (await navigator.storage.getDirectory()).removeEntry(folder.name, { recursive: true });
});

test('a conflict is reported, and settled as the person chooses, bytes as bytes', async () => {
  await setupBrowserSync(SITE, folder);
  await writeLocalFileBase64(folder, 'logo.png', 'bWluZQ==');
  await writeLocalFile(folder, 'new.html', 'new');
  // Both sides now hold a logo.png that no sync has copied, with different contents, so neither
  // can count as the newer one.
  cloud.files.set('logo.png', 'theirs');
  const onClose = vi.fn();
  const view = await render(<SyncOverlay cloudPath={SITE} folderName="Site" localPath="" onClose={onClose} />);
  cloud.files.set('only-there.txt', 'theirs');
  await view.getByText('Send this computer’s files').click();
  await expect.element(view.getByText('Up to date in the cloud: 1')).toBeVisible();
  await expect.element(view.getByText('changed in the cloud: logo.png')).toBeVisible();
  await expect.element(view.getByText('Only in the cloud, and left there: 1')).toBeVisible();
  // Sending up adds new.html alone: the file in conflict and the one that is only in the cloud
  // keep their contents.
  expect(Object.fromEntries(cloud.files)).toEqual({
    'logo.png': 'theirs',
    'new.html': 'new',
    'only-there.txt': 'theirs',
  });

  await view.getByText('Choose what to keep').click();
  await view.getByText('Keep all from this computer').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  // The local file was written from base64, and the cloud must hold the decoded bytes, not the
  // base64 text.
  expect(cloud.files.get('logo.png')).toBe('mine');
});

test('a folder is no longer synced when the person says so, and keeps its files on both sides', async () => {
  await setupBrowserSync(SITE, folder);
  await writeLocalFile(folder, 'mine.html', 'mine');
  cloud.files.set('theirs.html', 'theirs');
  const onClose = vi.fn();
  const view = await render(<SyncOverlay cloudPath={SITE} folderName="Site" localPath="" onClose={onClose} />);
  await view.getByText('Stop syncing').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  // With the map emptied, the lookup has to go to storage, so null shows that the stored binding
  // is gone too, not just the one in memory.
  activeSyncs.clear();
  expect(await getBrowserSyncInfoAsync(SITE)).toBeNull();
  // One file on each side means that ending the sync neither copied nor removed anything.
  expect([await listLocalFilesMetadata(folder), cloud.files.size]).toMatchObject([{ length: 1 }, 1]);
});

// The number is how many files the cloud holds when the rename strikes: after three of five, or
// before the first. Both the upload and the two-way sync have to notice it.
test.for([
  [performBrowserMirrorUp, 3],
  [performBrowserMirrorUp, 0],
  [performBrowserSync, 3],
] as const)(
  'a drive folder that is renamed in the middle of a sync isn’t made anew (%#)',
  async ([sync, arrived]) => {
    await setupBrowserSync(SITE, folder);
    const names = ['a.txt', 'b.html', 'c.txt', 'd.txt', 'notes/e.txt'];
    for (const name of names) await writeLocalFile(folder, name, name);
    // A folder without files has to be made in the cloud by a request of its own, which must not
    // bring the old path back either.
    await folder.getDirectoryHandle('bare', { create: true });
    // With 3, the first three POSTs pass, and the fourth finds three files there and sets off the
    // rename before it is handled. With 0, the first POST does so.
    cloud.answer = async (request) => {
      if (!request.startsWith('POST') || cloud.files.size < arrived) return undefined;
      cloud.isRenamed = true;
      cloud.files.clear();
      return undefined;
    };
    const { uploaded, errors } = await sync(SITE);
    // What arrived before the rename counts as uploaded and the rest as errors: 3 and 2, or 0 and
    // 5.
    expect([uploaded.length, errors.length]).toEqual([arrived, 5 - arrived]);
    expect([...cloud.files.keys()]).toEqual([]);
    // The old path is gone from the cloud now. Fetching from it must not be taken for the deletion
    // of all five files here.
    await performBrowserMirrorDown(SITE);
    expect((await pathsBelow(folder, 'file')).sort()).toEqual(names);
  },
);

test('a folder that is renamed in the drive stays synced, and one that is deleted leaves nothing to a new one', async () => {
  await setupBrowserSync(SITE, folder);
  await writeLocalFile(folder, 'a.html', 'a');
  await performBrowserMirrorUp(SITE);
  // The binding and the record of what was copied have to move together; without the record, the
  // next sync would no longer know a.html as already synced.
  await moveTies('team/Site', 'team/Market');
  expect(await getBrowserSyncInfoAsync(SITE)).toBeNull();
  expect(await getBrowserSyncInfoAsync('team/Market')).toMatchObject({ directoryName: folder.name });
  expect([...(await loadHashesFromDB('team/Market')).keys()]).toEqual(['a.html']);

  await moveTies('team/Market', SITE);
  // Ending the ties of a neighbouring path must not touch this one.
  await endTies('team/Other');
  expect(await getBrowserSyncInfoAsync(SITE)).not.toBeNull();
  await endTies(SITE);
  cloud.files.clear();
  cloud.files.set('new.html', 'somebody’s new folder of that name');
  // The path has no binding any more, so new.html, which belongs to somebody else's folder, must
  // not arrive here.
  await performBrowserMirrorDown(SITE);
  expect((await listLocalFilesMetadata(folder)).map(({ path }) => path)).toEqual(['a.html']);
  // An ended tie can still be taken up under another path, as for a folder that comes back beside
  // a new one of the same name.
  await tieAgain(SITE, `${SITE} (2)`);
  expect(await getBrowserSyncInfoAsync(`${SITE} (2)`)).toMatchObject({ directoryName: folder.name });
});

// Each cloud path ends up with the other's files. A sync that went by the path alone would mix the
// two folders here.
test('two drive folders that have swapped their names stay in step with their own folders here', async () => {
  const market = standInCloud('team/Market');
  const clouds: Record<string, StandInCloud> = { [SITE]: cloud, 'team/Market': market };
  const steps: string[] = [];
  vi.stubGlobal('fetch', (address: string, init?: RequestInit) => {
    steps.push('service');
    // The cloud path may stand encoded in the address or plain in the body, so both are searched
    // at once.
    const isMarket = decodeURIComponent(`${address} ${init?.body}`).includes('team/Market');
    return (isMarket ? market : cloud).fetch(address, init);
  });
  const names = {
    [SITE]: ['a.html', 'b.html', 'index.html'],
    'team/Market': ['c.html', 'd.html', 'index.html'],
  };
  const folders = new Map<string, FileSystemDirectoryHandle>();
  for (const [path, pages] of Object.entries(names)) {
    // Cutting off the five characters of "team/" leaves Site and Market as the names of the local
    // folders.
    const place = await folder.getDirectoryHandle(path.slice(5), { create: true });
    folders.set(path, place);
    await setupBrowserSync(path, place);
    for (const page of pages) await writeLocalFile(place, page, page);
    await performBrowserMirrorUp(path);
    expect([...clouds[path]!.files.keys()].sort()).toEqual(pages);
  }
  // Both lists are copied before either cloud is cleared; otherwise the second would be filled
  // from one that has already changed.
  const [site, other] = [[...cloud.files], [...market.files]];
  for (const [one, files] of [
    [cloud, other],
    [market, site],
  ] as const) {
    one.files.clear();
    for (const [name, text] of files) one.files.set(name, text);
  }
  // The steps record whether the permission is asked for before the first request goes out; the
  // setup's own steps are dropped below.
  const mayWrite = vi.spyOn(FileSystemHandle.prototype, 'queryPermission').mockImplementation(async () => {
    steps.push('permission');
    return 'granted';
  });
  onTestFinished(() => mayWrite.mockRestore());
  steps.length = 0;
  // Both run at once, so neither can count on the other having finished its part of the swap.
  await Promise.all(Object.keys(names).map((path) => performBrowserSync(path)));
  // Later, the browser wouldn't ask the person any more.
  expect(steps[0]).toBe('permission');
  for (const [path, pages] of Object.entries(names)) {
    const found = await listLocalFilesMetadata(folders.get(path)!);
    // The index.html in both folders can't tell them apart; the other two names can, and must not
    // have wandered.
    expect(found.map((file) => file.path).sort()).toEqual(pages);
  }
  expect([cloud.files.size, market.files.size]).toEqual([3, 3]);
  // The bindings have changed places and the files have stayed: the path team/Site now leads to
  // the local folder Market.
  expect(await getBrowserSyncInfoAsync(SITE)).toMatchObject({ directoryName: 'Market' });
  await endTies('team');
});

test('a new cloud folder whose files are called like those of the old one takes nothing away here', async () => {
  const names = ['plan.html', 'budget.html'];
  await setupBrowserSync(SITE, folder);
  for (const name of names) await writeLocalFile(folder, `2026/${name}`, `my ${name}`);
  await performBrowserMirrorUp(SITE);
  cloud.files.clear();
  // The names agree but the folder and the contents don't, so this is no move of the old files.
  // Taking it for one would remove them here.
  for (const name of names) cloud.files.set(`2027/${name}`, `somebody else’s ${name}`);
  // The files that the cloud lacks are reported as left instead of being deleted.
  expect((await performBrowserMirrorDown(SITE)).left).toEqual(expect.arrayContaining(['2026/plan.html']));
  expect(await readLocalFileBase64(folder, '2026/plan.html')).toBe(btoa('my plan.html'));
});

test('pages that are renamed here are renamed in the cloud, and not deleted there and sent anew', async () => {
  await setupBrowserSync(SITE, folder);
  for (const name of ['index.html', 'Plan.html', 'Draft.html']) await writeLocalFile(folder, name, name);
  await performBrowserMirrorUp(SITE);
  // The order matters: Plan.html has to be free before Draft.html takes its name. The cloud faces
  // the same chain.
  for (const [name, newName] of [
    ['Plan.html', 'Fair.html'],
    ['Draft.html', 'Plan.html'],
  ] as const) {
    // The cast adds move, which the type of the handle doesn't declare.
    const page = (await folder.getFileHandle(name)) as FileSystemFileHandle & {
      move(name: string): Promise<void>;
    };
    await page.move(newName);
  }
  expect(await performBrowserMirrorUp(SITE)).toMatchObject({ conflicts: [], left: [], errors: [] });
  // Each file was written with its first name as its content, so the values show where it came
  // from: Fair.html holds what was Plan.html.
  const now = { 'index.html': 'index.html', 'Fair.html': 'Plan.html', 'Plan.html': 'Draft.html' };
  expect(Object.fromEntries(cloud.files)).toEqual(now);
  // An empty trash shows that the old names went by renaming, not by deletion.
  expect(cloud.trash.size).toBe(0);
});

test('what has got another name on one side doesn’t stand under both names after a sync', async () => {
  await setupBrowserSync(SITE, folder);
  const names = ['index.html', 'Plan.html', 'plan.png', 'Fair.html', 'fair.png'];
  for (const name of names) await writeLocalFile(folder, name, name);
  await performBrowserSync(SITE);
  // Two files get new names here and two others in the cloud, a page and a picture each time, so
  // that both kinds are tried in both directions.
  for (const name of ['Plan.html', 'plan.png']) {
    const file = (await folder.getFileHandle(name)) as FileSystemFileHandle & {
      move(name: string): Promise<void>;
    };
    await file.move(`my ${name}`);
  }
  for (const name of ['Fair.html', 'fair.png']) {
    cloud.files.delete(name);
    cloud.files.set(`Market/${name}`, name);
  }
  // The page moved in the cloud is also edited here under its old name. The edit has to follow it
  // to Market/Fair.html, not bring Fair.html back.
  await writeLocalFile(folder, 'Fair.html', 'Fair.html, and more');
  expect(await performBrowserSync(SITE)).toMatchObject({ conflicts: [], errors: [] });
  const now = ['Market/Fair.html', 'Market/fair.png', 'index.html', 'my Plan.html', 'my plan.png'];
  expect((await pathsBelow(folder, 'file')).sort()).toEqual(now);
  expect([...cloud.files.keys()].sort()).toEqual(now);
  expect(cloud.files.get('Market/Fair.html')).toBe('Fair.html, and more');
});

test('what is moved here stays in the cloud until it has arrived at its new place', async () => {
  await setupBrowserSync(SITE, folder);
  for (const name of ['index.html', 'notes.txt']) await writeLocalFile(folder, name, name);
  await performBrowserMirrorUp(SITE);
  await deleteLocalFile(folder, 'notes.txt');
  await writeLocalFile(folder, 'old/notes.txt', 'notes.txt');
  // Only the sending of files is refused, so a deletion would still go through if the sync tried
  // it.
  cloud.answer = async (request) =>
    request.startsWith('POST files') ? new Response('', { status: 507 }) : undefined;
  expect((await performBrowserMirrorUp(SITE)).errors).toHaveLength(1);
  // The old copy is the only one in the cloud while the new one has failed, so it must still be
  // there.
  expect([...cloud.files.keys()].sort()).toEqual(['index.html', 'notes.txt']);
  cloud.answer = undefined;
  // The second run has to find the unfinished move again, send the file and only then remove the
  // old one.
  await performBrowserMirrorUp(SITE);
  expect([...cloud.files.keys()].sort()).toEqual(['index.html', 'old/notes.txt']);
});

// The video goes up in several requests and the picture in one. The video is tried at the first
// and at the last of them.
test.for([
  ['fair.mp4', 'POST uploads init'],
  ['fair.mp4', 'POST uploads u/complete'],
  ['fair.png', 'POST media/upload'],
] as const)('%s stays, which somebody replaces in the cloud right before “%s”', async ([name, step]) => {
  await setupBrowserSync(SITE, folder);
  await writeLocalFile(folder, name, 'old');
  await performBrowserMirrorUp(SITE);
  await writeLocalFile(folder, name, 'mine');
  // The change comes after the sync has looked at the cloud and just before the request is
  // handled, so a check made beforehand can't see it; the request itself has to say which content
  // it may replace.
  cloud.answer = async (request) => {
    if (request.startsWith(step)) cloud.files.set(name, 'a colleague’s');
    return undefined;
  };
  expect((await performBrowserMirrorUp(SITE)).errors).toHaveLength(1);
  expect(cloud.files.get(name)).toBe('a colleague’s');
});

test('what a sync removes here is kept in a hidden folder, each time anew', async () => {
  await setupBrowserSync(SITE, folder);
  // This file keeps the cloud from being empty after the deletion below, since an empty side is
  // refused as a source.
  await writeLocalFile(folder, 'stays.html', 'stays');
  // The second round removes another content under the same path, which must not overwrite what
  // the first one kept: it goes to .trash/2.
  for (const bytes of ['/w==', '/v8=']) {
    await writeLocalFileBase64(folder, 'pics/a.png', bytes);
    await performBrowserMirrorUp(SITE);
    cloud.files.delete('pics/a.png');
    expect((await performBrowserMirrorDown(SITE)).downloaded).toContain('(deleted) pics/a.png');
  }
  expect(await pathsBelow(folder, 'file')).toEqual(['stays.html']);
  const kept = ['.trash/pics/a.png', '.trash/2/pics/a.png'];
  expect(await Promise.all(kept.map((path) => readLocalFileBase64(folder, path)))).toEqual(['/w==', '/v8=']);
});

test('conflicts that a sync has found by itself stay on screen, whatever is being typed', async () => {
  const onClose = vi.fn();
  const conflicts = [{ relativePath: 'a.html' }];
  await render(<SyncConflictDialog cloudPath={SITE} conflicts={conflicts} onClose={onClose} />);
  // Typing before the focus has moved into the dialog would go to the page and prove nothing.
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await userEvent.keyboard('so on{Enter}');
  expect(onClose).not.toHaveBeenCalled();
});

test('a choice that fails leaves the conflict open, and both files as they were', async () => {
  await writeLocalFile(folder, 'a.html', '');
  cloud.files.set('a.html', 'theirs');
  // No folder is bound to the path yet, so there is nowhere to write the cloud's copy.
  expect(await resolveBrowserConflict(SITE, 'a.html', 'keep-cloud')).toBe(false);
  await setupBrowserSync(SITE, folder);
  // The local file is empty here, and it doesn't replace the cloud's text even with the binding in
  // place.
  expect(await resolveBrowserConflict(SITE, 'a.html', 'keep-local')).toBe(false);
  // A path that leads out of the folder is refused.
  expect(await resolveBrowserConflict(SITE, '../a.html', 'keep-cloud')).toBe(false);
  expect(cloud.files.get('a.html')).toBe('theirs');
  expect(await resolveBrowserConflict(SITE, 'a.html', 'keep-cloud')).toBe(true);
  expect(await readLocalFileBase64(folder, 'a.html')).toBe(btoa('theirs'));
});

test('what was written since the question is replaced by neither choice', async () => {
  await setupBrowserSync(SITE, folder);
  await writeLocalFile(folder, 'a.html', 'mine');
  cloud.files.set('a.html', 'theirs');
  // The conflict is settled later against the two contents seen by this run.
  expect((await performBrowserMirrorUp(SITE)).conflicts).toEqual(['a.html']);
  cloud.files.set('a.html', 'theirs, and more');
  // The cloud has changed since, so keeping the local file would destroy words that the person was
  // never asked about.
  expect(await resolveBrowserConflict(SITE, 'a.html', 'keep-local')).toBe(false);
  cloud.files.set('a.html', 'theirs');
  await writeLocalFile(folder, 'a.html', 'mine, and more');
  // Now the cloud is as it was and the local file has changed, which stops the opposite choice in
  // the same way.
  expect(await resolveBrowserConflict(SITE, 'a.html', 'keep-cloud')).toBe(false);
  // Another run sees both present contents, and the choice after it is valid again.
  await performBrowserMirrorUp(SITE);
  expect(await resolveBrowserConflict(SITE, 'a.html', 'keep-local')).toBe(true);
  expect(cloud.files.get('a.html')).toBe('mine, and more');
});

test('what a choice replaces, here or in the cloud, is kept in the hidden folder', async () => {
  await setupBrowserSync(SITE, folder);
  for (const name of ['a.csv', 'b.png']) {
    await writeLocalFileBase64(folder, name, btoa(`my ${name}`));
    cloud.files.set(name, `their ${name}`);
  }
  expect(await resolveBrowserConflict(SITE, 'a.csv', 'keep-local')).toBe(true);
  expect(await resolveBrowserConflict(SITE, 'b.png', 'keep-cloud')).toBe(true);
  // The replaced cloud copy is kept on this computer as well, so both choices can be undone from
  // the same hidden folder.
  expect(await readLocalFileBase64(folder, '.trash/a.csv')).toBe(btoa('their a.csv'));
  expect(await readLocalFileBase64(folder, '.trash/b.png')).toBe(btoa('my b.png'));
});

test('files of every kind and size arrive whole', async () => {
  await setupBrowserSync(SITE, folder);
  // Seven characters 400,000 times make 2,800,000 bytes.
  const long = 'report '.repeat(400_000);
  await writeLocalFile(folder, 'docs/a.pdf', long);
  await writeLocalFile(folder, 'docs/empty.zip', '');
  expect(await performBrowserMirrorUp(SITE)).toMatchObject({ errors: [] });
  // Comparing first and expecting true keeps the long text out of the message when the test fails.
  expect(cloud.files.get('docs/a.pdf') === long).toBe(true);
  // An empty file has to arrive as an empty string; undefined would mean that it was skipped.
  expect(cloud.files.get('docs/empty.zip')).toBe('');
});

test('an empty side never empties the other', async () => {
  await setupBrowserSync(SITE, folder);
  cloud.files.set('a.html', 'a');
  // The folder here is empty and the cloud is not: the run ends with an error instead of deleting
  // a.html there.
  expect((await performBrowserMirrorUp(SITE)).errors).toHaveLength(1);
  await performBrowserMirrorDown(SITE);
  cloud.files.clear();
  expect((await performBrowserMirrorDown(SITE)).errors).toHaveLength(1);
  expect((await listLocalFilesMetadata(folder)).map(({ path }) => path)).toEqual(['a.html']);
});

test('what was fetched while the disk of a folder was away sends nothing older from it to the cloud, and removes nothing there', async () => {
  // Leaves the folder with the one file given, or with nothing when the path is empty, as if
  // another disk stood in its place.
  const holdOnly = async (path: string, text: string) => {
    for await (const name of folder.keys()) await folder.removeEntry(name, { recursive: true });
    if (path) await writeLocalFile(folder, path, text);
  };
  await setupBrowserSync(SITE, folder);
  await holdOnly('a.txt', 'first');
  await performBrowserSync(SITE);
  // The disk is away: the sync sees an empty folder although its record still names a.txt.
  await holdOnly('', '');
  cloud.files.set('a.txt', 'a colleague’s words').set('b.txt', 'new');
  expect((await performBrowserMirrorDown(SITE)).downloaded).toEqual(['a.txt', 'b.txt']);
  // It is connected again.
  await holdOnly('a.txt', 'first');
  // The disk still holds the text of the first sync, while the record is of the later download.
  // The old text must count as a conflict, not as a new edit, and the missing b.txt must not count
  // as deleted.
  expect(await performBrowserMirrorUp(SITE)).toMatchObject({ uploaded: [], conflicts: ['a.txt'] });
  expect([...cloud.files.values()]).toEqual(['a colleague’s words', 'new']);
});

test('a binding outlives the window, with the time of its last sync; a new one forgets what the old one copied', async () => {
  await setupBrowserSync(SITE, folder);
  activeSyncs.clear();
  expect(await getBrowserSyncInfoAsync(SITE)).toEqual({ directoryName: folder.name, lastSyncedAt: null });
  // The two sizes lie one byte apart, at 1,048,577 and 1,048,576. The first file is recorded by
  // its size, the second by a digest of its content.
  const size = 1_048_577;
  await recordUploadedFiles(SITE, [
    { relPath: 'a.mov', content: '', isText: false, size },
    { relPath: 'b.png', content: 'AA==', isText: false, size: size - 1 },
  ]);
  const hashes = await loadHashesFromDB(SITE);
  expect(hashes.get('a.mov')).toMatchObject({ localHash: String(size), size });
  expect(hashes.get('b.png')?.localHash).toMatch(/^[0-9a-f]{32}$/);

  activeSyncs.clear();
  const times = [...hashes.values()].map((entry) => entry.lastSyncedAt).sort();
  // The time isn't lost with the map: it comes from the latest of the stored entries.
  expect((await getBrowserSyncInfoAsync(SITE))?.lastSyncedAt).toBe(times.at(-1));
  // Binding again, even to the same folder, starts with an empty record, so nothing counts as
  // copied before.
  await setupBrowserSync(SITE, folder);
  expect(await loadHashesFromDB(SITE)).toEqual(new Map());
});

test('removing a file takes the folders that it leaves empty; hidden names are not listed', async () => {
  for (const path of ['a/b/c.txt', 'a/d.txt', '.git/x', 'node_modules/y/z.js', '.env'])
    await writeLocalFile(folder, path, 'x');
  expect(await deleteLocalFile(folder, 'a/b/c.txt')).toBe(true);
  expect(await deleteLocalFile(folder, 'a/b/c.txt')).toBe(false);
  // The folder a/b went with its last file, while a stays because of d.txt. Neither .git nor
  // node_modules is listed.
  expect(await pathsBelow(folder, 'directory')).toEqual(['a']);
  expect(await listLocalFilesMetadata(folder)).toEqual([{ path: 'a/d.txt', size: 1, isText: true }]);
});

// A plain body is shown after the status, a message in JSON stands alone, and an empty body leaves
// just the status.
test.each([
  ['Too large', 'HTTP 413: Too large'],
  ['{"message":"This file is too large"}', 'This file is too large'],
  ['', 'HTTP 413'],
])('a refused text says why: %s', async (body, reason) => {
  cloud.answer = async () => new Response(body, { status: 413 });
  expect(await cloudWriteFile(cloudFolder(SITE), 'a.txt', '')).toEqual({ ok: false, status: 413, reason });
});

// The answer is a plain array, and its two folders are marked in different ways, one by type and
// one by isDirectory.
test('a bare listing counts, and hidden folders only for their files', async () => {
  const inside = [{ name: 'x.png', size: 3, etag: 'e' }];
  const nodes = [
    { name: '.assets', type: 'folder', children: inside },
    { name: 'b', isDirectory: true },
  ];
  // The folder b comes without children, so it is asked for by itself; that request ends in b and
  // gets an empty list.
  cloud.answer = async (request) => Response.json(/\bb$/.test(request) ? [] : nodes);
  expect(await cloudListFiles(cloudFolder(SITE))).toEqual([{ key: '.assets/x.png', size: 3, etag: 'e' }]);
  // The hidden folder gives its file to the list above but isn't named as a folder, while the
  // empty b is.
  expect(foldersInListing(await cloudListing(cloudFolder(SITE)))).toEqual(['b']);
});
