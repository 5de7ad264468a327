/*
 * Checks which files may go along with a page when `takingAlong` is asked, above all where
 * somebody else has written the page. Who has sent what reaches the store in two ways: through a
 * `cameWith` that the test makes up, or through the share records of the workspace. Both know a
 * page by the SHA-256 of the text that came. Several tests therefore keep that text as a version,
 * or write it first, and then change the page, so that its present text alone no longer tells
 * whose it is.
 */
import { hash } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { followedReferences } from '../workspace/followed-references.ts';
import { type CameWith, LocalStore } from '../workspace/local-store.ts';
import type { ShareContext } from './context.ts';
import { keepOrigin } from './followed-writers.ts';
import { landOther } from './landing.ts';
import { type ShareRecord, ShareRecords } from './records.ts';
import { choose } from './shown-files.ts';
import { takingAlong } from './taking-along.ts';

/**
 * Given the digest of a page, a `CameWith` answers `null` where nobody is known to have sent it,
 * else a function that tells of a file's digest whether it came along. This one takes every page
 * for sent, and no file for sent with it.
 */
const stranger: CameWith = () => () => false;

// In turn `cameWith`, the answer expected, and how many digests of versions are read: none where
// the store has no `cameWith`, one for the single version kept below.
test.each([
  [undefined, true, 0],
  [async () => stranger, false, 1],
])('the versions of a page are read only where others have sent something', async (cameWith, may, reads) => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  writeFileSync(join(folder, 'Plan.html'), '<img src="sea.png">');
  writeFileSync(join(folder, 'sea.png'), 'sea');
  await store.versions.keepAlways('Plan.html', Buffer.from('<img src="sea.png">'), 1);
  const read = vi.spyOn(store.versions, 'digest');
  expect(await takingAlong(store)('Plan.html', 'sea.png')).toBe(may);
  expect(read).toHaveBeenCalledTimes(reads);
});

test('of a page that somebody has sent, no version is read that was written since it came', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Kept at the times 1 to 4: empty, as it came, with the person's own picture, and one more
  // change.
  const states = ['', '<img src="sea.png">', '<img src="sea.png"><img src="own.png">'];
  const came = hash('sha256', states[1]!);
  const cameWith = async () => (page: string) => (page === came ? () => false : null);
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  for (const [at, text] of [...states, `${states[2]}<p>`].entries())
    await store.versions.keepAlways('Plan.html', Buffer.from(text), at + 1);
  writeFileSync(join(folder, 'Plan.html'), states[2]!);
  for (const name of ['sea.png', 'own.png']) writeFileSync(join(folder, name), name);
  // In place before `choose`, so its reads count as well.
  const read = vi.spyOn(store.versions, 'read');
  // Noted for the page, since it is somebody else's; `sea.png` was named by the sender and hasn't
  // come with it.
  await choose(store, 'Plan.html', ['own.png']);
  const mayTake = takingAlong(store);
  expect([await mayTake('Plan.html', 'sea.png'), await mayTake('Plan.html', 'own.png')]).toEqual([false, true]);
  // Of the four versions only the one that came, at time 2, has its text read.
  expect(read.mock.calls).toEqual([['Plan.html', 2]]);
});

test('where the versions of a page lie isn’t looked up for each of them', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Answers `null` for every page: none of the 40 versions is one that came.
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith: async () => () => null });
  for (const name of ['Plan.html', 'sea.png']) await store.write(name, name);
  for (let time = 1; time <= 40; time++)
    await store.versions.keepAlways('Plan.html', Buffer.from(`${time}`), time);
  const look = vi.spyOn(store, 'appPath');
  expect(await takingAlong(store)('Plan.html', 'sea.png')).toBe(true);
  // The bound lies below the 40 versions, so a lookup for each of them would fail the test, while
  // a few fixed ones are fine.
  expect(look.mock.calls.length).toBeLessThan(20);
});

test('a changed page that is copied out of a private copy takes none of the other files along that its sender has named', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  // `Work` lies beside `Trip`, so `../Papers/Passport.png` leads to the same file from the copy as
  // well.
  for (const name of ['Trip', 'Papers', 'Work']) mkdirSync(join(folder, name));
  const came = '<p>Come!</p><img src="../Papers/Passport.png">';
  writeFileSync(join(folder, 'Papers/Passport.png'), 'me');
  // The person has added to it, so the digest in the record fits only the version kept below, not
  // the page itself.
  writeFileSync(join(folder, 'Trip/Plan.html'), `${came}<p>Yes</p>`);
  await store.versions.keepAlways('Trip/Plan.html', Buffer.from(came), 1);
  const record = { shareId: 'share-1', side: 'received', itemRel: 'Trip', root: 'Plan.html' };
  const written = { 'Plan.html': hash('sha256', came) };
  await new ShareRecords(store).save({ v: 1, ...record, base: written, written } as unknown as ShareRecord);
  await store.copy('Trip/Plan.html', 'Work/Plan.html');
  // The copy is a new file at a place of which the record says nothing; this carries over to it
  // whose page it was.
  await keepOrigin({ store, rel: 'Trip/Plan.html' }, { store, rel: 'Work/Plan.html' });
  expect(await takingAlong(store)('Work/Plan.html', 'Papers/Passport.png')).toBe(false);
});

test('what is known of shares is read once for all pages of a folder', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  // On the prototype, to catch instances that are made outside this test. It has to be restored,
  // as the other tests share it.
  const read = vi.spyOn(ShareRecords.prototype, 'all');
  onTestFinished(() => read.mockRestore());
  const mayTake = takingAlong(store);
  // None of these pages exists. They are asked for one after the other, so that sharing can't come
  // from calls that overlap.
  for (let page = 1; page <= 9; page++) expect(await mayTake(`Trip/${page}.html`, 'sea.png')).toBe(true);
  expect(read.mock.calls.length).toBeLessThan(9);
});

test('a reply that was kept as a copy stays its sender’s outside the folder for copies, and what came in it goes along', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  // So that the share's record and the addresses in pages follow when the copy is moved below.
  store.belongings.add(new ShareRecords(store).belonging, followedReferences(store));
  for (const name of ['Papers', 'Trip']) mkdirSync(join(folder, name));
  for (const name of ['Passport.png', 'own.png']) writeFileSync(join(folder, 'Papers', name), name);
  const raw = (rel: string) => mediaRawUrl(store.keyOf(rel));
  // `lxcopy:` names a file of the package. The second address is one of this workspace, which a
  // sender can write into a page without having the file.
  const page = `<img src="lxcopy:sea.png"><img src="${raw('Papers/Passport.png')}">`;
  const files = new Map(
    Object.entries({ 'Plan.html': page, 'sea.png': 'sea' }).map(([k, v]) => [k, Buffer.from(v)]),
  );
  const received = {
    manifest: {
      shareId: 'share-1',
      kind: 'reply',
      title: 'Plan',
      root: 'Plan.html',
      sender: { name: 'Ben' },
      files: [],
    },
    entries: { files, comments: new Map(), forms: new Map(), answers: new Map() },
  } as unknown as ReadPackage;
  const context = { store, records: new ShareRecords(store), person: () => ({}), time: String, log() {} };
  await landOther(context as unknown as ShareContext, received, { displayName: 'Ben' });
  await store.move('Private copies/From Ben/Plan', 'Trip');
  const text = await store.read('Trip/Plan/Plan.html');
  // Whatever is in its text, a script may have written that.
  await store.write('Trip/Plan/Plan.html', `${text}<img src="${raw('Papers/own.png')}">`);
  // The same bytes as `Papers/own.png`, which is refused: the copy lies with the page.
  await store.copy('Papers/own.png', 'Trip/Plan/media/own.png');
  const mayTake = takingAlong(store);
  const named = ['Trip/Plan/sea.png', 'Papers/Passport.png', 'Papers/own.png', 'Trip/Plan/media/own.png'];
  const taken = named.map((file) => mayTake('Trip/Plan/Plan.html', file));
  expect(await Promise.all(taken)).toEqual([true, false, false, true]);
});

test('for a picture that is copied, nobody looks up what others have sent', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const cameWith = vi.fn(async () => stranger);
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  for (const name of ['sea.png', 'Plan.html']) {
    await store.write(name, name);
    await store.copy(name, `Work/${name}`);
    await keepOrigin({ store, rel: name }, { store, rel: `Work/${name}` });
    expect(cameWith).not.toHaveBeenCalled();
  }
});

test('a version that makes room while a folder is copied takes no other page’s mark away', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const came = '<img src="../Papers/Passport.png">';
  const cameWith = async () => (page: string) => (page === hash('sha256', came) ? () => false : null);
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  for (const name of ['A.html', 'B.html']) {
    // Other bytes than came: what tells of the sender is the version kept at time 1.
    await store.write(`Trip/${name}`, `${came}<p>Yes</p>`);
    await store.versions.keepAlways(`Trip/${name}`, Buffer.from(came), 1);
  }
  await store.write('Papers/Passport.png', 'me');
  await store.copy('Trip', 'Work');
  // The first version that is read from here on is gone, later reads work again. Both copies must
  // still count as sent, whichever of the two pages met the failure.
  vi.spyOn(store.versions, 'read').mockRejectedValueOnce(new Error('ENOENT'));
  await keepOrigin({ store, rel: 'Trip' }, { store, rel: 'Work' });
  const mayTake = takingAlong(store);
  const taken = ['A', 'B'].map((name) => mayTake(`Work/${name}.html`, 'Papers/Passport.png'));
  expect(await Promise.all(taken)).toEqual([false, false]);
});

test('a private copy takes along what the person has chosen for it, but no file that its sender has named, whatever it is called since', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  store.belongings.add(new ShareRecords(store).belonging, followedReferences(store));
  for (const name of ['Papers/Passport.png', 'Photos/sea.png', 'Trip/boat.png']) await store.write(name, name);
  const came = '<img src="boat.png"><img src="../Papers/Passport.png">';
  await store.write('Trip/Plan.html', came);
  const written = { 'Plan.html': hash('sha256', came) };
  const record = { v: 1, shareId: 'share-1', side: 'received', itemRel: 'Trip', root: 'Plan.html', written };
  await new ShareRecords(store).save(record as unknown as ShareRecord);
  // Before the page names it: the choice is noted for the page, whatever its text is at that time.
  await choose(store, 'Trip/Plan.html', ['Photos/sea.png']);
  await store.write('Trip/Plan.html', `${came}<img src="../Photos/sea.png">`);
  await store.rename('Papers/Passport.png', 'Me.png');
  // Makes sure that the page has followed: it now says `Me.png` where its sender wrote
  // `Passport.png`, and the file must still be known as one the sender named.
  expect(await store.read('Trip/Plan.html')).toContain('Papers/Me.png');
  const mayTake = takingAlong(store);
  const taken = ['Trip/boat.png', 'Photos/sea.png', 'Papers/Me.png'].map((file) =>
    mayTake('Trip/Plan.html', file),
  );
  expect(await Promise.all(taken)).toEqual([true, true, false]);
});

test('a page that has moved up takes none of the files along that its sender has named from further down', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const came = '<img src="../../Papers/Passport.png"><img src="sea.png">';
  // Takes `sea.png` for sent along with the page, by its bytes, and the passport not.
  const cameWith = async () => (page: string) =>
    page === hash('sha256', came) ? (file: string) => file === hash('sha256', 'sea') : null;
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  store.belongings.add(followedReferences(store));
  await store.write('Papers/Passport.png', 'me');
  await store.write('Inbox/Trip/Plan.html', came);
  await store.write('Inbox/Trip/sea.png', 'sea');
  // From `Inbox/Trip`, `../../Papers` is `Papers` at the top; read from the page's new place, the
  // same address would lead out of the workspace. `sea.png` stays behind in `Inbox/Trip`.
  await store.move('Inbox/Trip/Plan.html', '');
  expect(await store.read('Plan.html')).toContain('"Papers/Passport.png"');
  const mayTake = takingAlong(store);
  const taken = ['Papers/Passport.png', 'Inbox/Trip/sea.png'].map((file) => mayTake('Plan.html', file));
  expect(await Promise.all(taken)).toEqual([false, true]);
});

test('a picture of the person goes along also where one came that is called the same', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const came = '<img src="logo.png">';
  const cameWith = async () => (page: string) => (page === hash('sha256', came) ? () => false : null);
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  store.belongings.add(followedReferences(store));
  // Each file holds its own path, so the two have one name but different bytes.
  for (const name of ['Inbox/logo.png', 'Photos/logo.png']) await store.write(name, name);
  await store.write('Inbox/Plan.html', came);
  await choose(store, 'Inbox/Plan.html', ['Photos/logo.png']);
  await store.write('Inbox/Plan.html', `${came}<img src="../Photos/logo.png">`);
  // A new rule for each call, so that nothing remembered from before the move answers after it.
  const taken = (...files: string[]) => {
    const mayTake = takingAlong(store);
    return Promise.all(files.map((file) => mayTake('Inbox/Plan.html', file)));
  };
  expect(await taken('Inbox/logo.png', 'Photos/logo.png')).toEqual([false, true]);
  // The page follows the file that its sender has named.
  await store.createFolder('', 'Papers');
  await store.move('Inbox/logo.png', 'Papers');
  expect(await store.read('Inbox/Plan.html')).toContain('../Papers/logo.png');
  expect(await taken('Papers/logo.png')).toEqual([false]);
});

test('a picture of the person goes along also where one came that is called as it was before', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const came = '<img src="logo.png">';
  const cameWith = async () => (page: string) => (page === hash('sha256', came) ? () => false : null);
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  store.belongings.add(followedReferences(store));
  for (const name of ['Inbox/logo.png', 'Photos/logo.png']) await store.write(name, name);
  await store.write('Inbox/Plan.html', came);
  await store.write('Inbox/Plan.html', `${came}<p>Yes</p>`);
  await choose(store, 'Inbox/Plan.html', ['Photos/logo.png']);
  // The choice was noted for `Photos/logo.png` and has to hold under the new name, while
  // `logo.png` beside the page is still the one its sender named.
  await store.rename('Photos/logo.png', 'Boats.png');
  await store.write('Inbox/Plan.html', `${came}<img src="../Photos/Boats.png">`);
  const may = (file: string) => takingAlong(store)('Inbox/Plan.html', file);
  expect([await may('Photos/Boats.png'), await may('Inbox/logo.png')]).toEqual([true, false]);
  // The page follows the file that its sender has named.
  await store.rename('Inbox/logo.png', 'Mark.png');
  expect(await store.read('Inbox/Plan.html')).toContain('"Mark.png"');
  // Renamed too, and the name that came is now used by no file; it is refused all the same.
  expect(await may('Inbox/Mark.png')).toBe(false);
});
