// A page's scripts ask for pictures by names that whoever has written it knows or guesses.
import { hash } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { parentRel } from '#shared/files/local-key.ts';
import { LocalDatasets } from '../data/local-datasets.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { type ShareRecord, ShareRecords } from './records.ts';
import { choose } from './shown-files.ts';
import { noteOtherWriter } from './written-by-others.ts';

const TRIP = 'Private copies/From Ben/Trip';
let folder: string;
let api: LocalApi;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-shown-'));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  const identity = () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] });
  const datasets = new LocalDatasets(store);
  api = new LocalApi({ store, datasets, identity, preloadPath: '', staticRoot: folder });
  // The content of each picture is its own path, so the digest of sun.png can be taken from that
  // path below.
  for (const picture of ['Papers/Passport.png', 'Papers/Sea.png', 'Brand/logo.png', `${TRIP}/media/sun.png`])
    await store.write(picture, picture);
  // The page as it came already points at a picture outside its folder. That link alone must not
  // open the picture.
  const came = '<img src="media/sun.png"><img src="../../../Papers/Passport.png">';
  await store.write(`${TRIP}/Trip.html`, came);
  const written = { 'Trip.html': hash('sha256', came), 'sun.png': hash('sha256', `${TRIP}/media/sun.png`) };
  const record = { v: 1, shareId: 'share-1', side: 'received', itemRel: TRIP, root: 'Trip.html' };
  await new ShareRecords(store).save({ ...record, base: written, written } as unknown as ShareRecord);
  // The person has taken it out of there, and put a picture of their own into it.
  await store.write('Notes/Trip.html', came);
  // The person's own choice is noted for this page before the page is written with it. The logo
  // opens for that reason, while Passport.png, to which the page links as well, stays closed.
  await choose(store, 'Notes/Trip.html', ['Brand/logo.png']);
  // The same links as seen from Notes, with the chosen logo added.
  const since = `<img src="../${TRIP}/media/sun.png"><img src="../Papers/Passport.png"><img src="../Brand/logo.png">`;
  await store.write('Notes/Trip.html', since, '', { keepsVersion: true });
  await store.write('Notes/Own.html', '<p>Mine</p>');
  await store.write('Shared/Ours.html', '<img src="../Brand/logo.png">');
  const ours = {
    shareId: 'share-2',
    side: 'sent',
    itemRel: 'Shared',
    recipients: [{ role: 'edit' }],
    base: {},
  };
  // The fields of `ours` replace those of the received record, which makes this a sent share whose
  // recipient may edit.
  await new ShareRecords(store).save({ ...record, ...ours } as unknown as ShareRecord);
  // Ben has sent one of them back, with words of his own.
  await store.write('Shared/Again.html', '<img src="../Brand/logo.png">');
  // Stands between two writes on purpose. The logo was in the page before somebody else wrote to
  // it and stays open; Passport.png comes in afterwards and is refused.
  await noteOtherWriter(store, 'Shared/Again.html');
  await store.write('Shared/Again.html', '<img src="../Brand/logo.png"><img src="../Papers/Passport.png">');
});
afterAll(() => rm(folder, { recursive: true, force: true }));

// A page of one's own, shared or not, gets pictures that it doesn't show, as Ours.html does with
// Passport.png. A page with another writer gets just what came with it, was chosen, or stood in it
// before.
test.each([
  ['Notes/Own.html', 'Papers/Passport.png', 200],
  ['Notes/Own.html', 'Brand/logo.png', 200],
  ['Shared/Ours.html', 'Brand/logo.png', 200],
  ['Shared/Ours.html', 'Papers/Passport.png', 200],
  ['Shared/Again.html', 'Brand/logo.png', 200],
  ['Shared/Again.html', 'Papers/Passport.png', 403],
  [`${TRIP}/Trip.html`, `${TRIP}/media/sun.png`, 200],
  [`${TRIP}/Trip.html`, 'Papers/Passport.png', 403],
  [`${TRIP}/Trip.html`, 'Papers/Sea.png', 403],
  ['Notes/Trip.html', `${TRIP}/media/sun.png`, 200],
  ['Notes/Trip.html', 'Brand/logo.png', 200],
  ['Notes/Trip.html', 'Papers/Passport.png', 403],
  ['Notes/Trip.html', 'Papers/Sea.png', 403],
])(
  'the scripts of %s ask for %s: %i, and so does whoever writes the page into a file',
  async (page, picture, status) => {
    const url = new URL(`http://x/api/v1/media/raw/~local/${picture}`);
    // The capability says which page is asking, and the answer depends on that page.
    const capability = { id: 'f', docRel: page, folderRel: parentRel(page) };
    expect((await api.handle({ method: 'GET', url, capability })).status).toBe(status);
    // The same question without a capability, with the page named in the address. A refusal is a
    // 404 here instead of a 403.
    url.searchParams.set('pagePath', `~local/${page}`);
    expect((await api.handle({ method: 'GET', url })).status).toBe(status === 200 ? 200 : 404);
  },
);

test('a page of one’s own that loads a friend’s script gets no more than it has shown until then', async () => {
  const { store } = api;
  await store.write('Site/index.html', '<img src="../Brand/logo.png">');
  await store.write('Site/lib/more.js', '// Boats');
  await noteOtherWriter(store, 'Site/lib/more.js', { isNew: true });
  const capability = { id: 'f', docRel: 'Site/index.html', folderRel: 'Site' };
  const statuses: number[] = [];
  // The order is the test. Passport.png opens at first, then the friend's script is loaded, and
  // the same request gets a 403. The logo still opens, because index.html itself shows it.
  for (const file of ['Papers/Passport.png', 'Site/lib/more.js', 'Papers/Passport.png', 'Brand/logo.png']) {
    const url = new URL(`http://x/api/v1/preview/~local/${file}`);
    statuses.push((await api.handle({ method: 'GET', url, capability })).status);
  }
  expect(statuses).toEqual([200, 200, 403, 200]);
});

test('a page that others have sent gets no more while its folder is getting another name', async () => {
  const { promise, resolve: follow } = Promise.withResolvers<void>();
  // Its `moved` hangs until `follow` is called, which holds the rename open in the middle.
  api.store.belongings.add({ name: 'slow', turn: 'first', moved: () => promise, replaced() {} });
  const renamed = api.store.rename('Notes', 'Ideas');
  // From here on the folder has its new name on disk while the rename isn't finished.
  await expect.poll(() => api.store.exists('Ideas')).toBe(true);
  const capability = { id: 'f', docRel: 'Ideas/Trip.html', folderRel: 'Ideas' };
  // Both requests start while the rename still hangs, and aren't awaited yet. Were the page taken
  // for one's own under its new name, they would answer 200.
  const statuses = ['Passport', 'Sea'].map(async (picture) => {
    const url = new URL(`http://x/api/v1/media/raw/~local/Papers/${picture}.png`);
    return (await api.handle({ method: 'GET', url, capability })).status;
  });
  // Lets the rename finish once the requests are under way, so that they can end even if they wait
  // for it.
  setTimeout(follow, 100);
  expect(await Promise.all(statuses)).toEqual([403, 403]);
  // The rename must be over before afterAll removes the folder.
  await renamed;
});
