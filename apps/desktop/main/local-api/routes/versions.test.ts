/*
 * Calls the snapshot routes of versionRoutes on a LocalStore in a temporary folder and compares
 * what they list, read and bring back with what the pages then say. The write helper moves a
 * hand-driven clock, the ask helper sends one request through the routes, and the store is read
 * directly afterwards. Store, folder and clock are shared variables that are set anew before each
 * test. The later tests hold a rename, a read or a lock open with promises they settle themselves,
 * so that a rename or deletion falls inside a request at a chosen point.
 */
import { hash } from 'node:crypto';
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate, setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { separateCopiedForms } from '../../data/copied-forms.ts';
import { LocalDatasets } from '../../data/local-datasets.ts';
import { keepOrigin } from '../../private-share/followed-writers.ts';
import { followedReferences } from '../../workspace/followed-references.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { VERSIONS_KEPT } from '../../workspace/page-versions.ts';
import { answerFrom, readCall } from '../api-call.ts';
import { versionRoutes } from './versions.ts';

// vi.hoisted runs before the static imports above, so whatever this module sets up is there by the
// time the store's modules are loaded.
await vi.hoisted(() => import('../../files/test-quick-disk.ts'));

const HOUR = 3_600_000;
/**
 * The key is encoded because its slash would otherwise split the :folder segment of the route.
 * "Notes" itself comes through encoding unchanged, which is why tests can reach another folder
 * with a plain replace on this string.
 */
const FOLDER = `/workspaces/_/folders/${encodeURIComponent('~local/Notes')}/snapshots`;
let root: string;
let now: number;
let store: LocalStore;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lumivex-versions-'));
  // Each write() adds an hour, so starting ten hours back leaves room for ten writes before their
  // times run ahead of the real clock.
  now = Date.now() - 10 * HOUR;
  // The clock is handed over as a function, so the store sees each later change of the variable
  // and not just its value at this point.
  store = new LocalStore(root, { moveToTrash: async () => {}, now: () => now });
});
afterEach(() => rmSync(root, { recursive: true }));

async function ask(method: string, path: string, body?: unknown) {
  const request = {
    method,
    url: new URL(`http://app.test/api/v1${path}`),
    body: body === undefined ? null : Buffer.from(JSON.stringify(body)),
  };
  // The route table is built on each call, so a test that swaps or patches the store is answered
  // from the present one. A LocalHttpError thrown by a route rejects here, while a returned
  // notFound() resolves to its parsed body; tests for a 404 have to expect the one or the other.
  const answer = await answerFrom(versionRoutes(store), readCall(request));
  return answer && JSON.parse(String(answer.body));
}

async function write(rel: string, text: string): Promise<void> {
  now += HOUR;
  await store.write(rel, text);
  // The list of snapshots dates the present state by the file's modification time. Left at the
  // real time, that would be hours ahead of the store's clock. utimesSync takes seconds, hence the
  // division.
  utimesSync(join(root, rel), now / 1000, now / 1000);
}

test('yesterday comes back, and today can be brought back after it', async () => {
  await write('Notes/a.html', 'first');
  await write('Notes/a.html', 'second');
  await write('Notes/a.html', 'third');
  // A second folder with a history of its own shows that neither the list nor going back reaches
  // beyond Notes.
  await write('Elsewhere/b.html', 'old');
  await write('Elsewhere/b.html', 'new');
  const { snapshots } = await ask('GET', FOLDER);
  const at = (id: string) =>
    ask('GET', `${FOLDER}/${id}/file?path=${encodeURIComponent('~local/Notes/a.html')}`);
  const texts = [];
  for (const { id } of snapshots) texts.push((await at(id)).content);
  // Newest first. No state was kept at or after the newest id, so pageAt falls through to the file
  // itself and gives 'third'; the two older ids find kept states.
  expect(texts).toEqual(['third', 'second', 'first']);
  expect(snapshots.map((one: { isCurrent: boolean }) => one.isCurrent)).toEqual([true, false, false]);

  // Right after a save: no version would be due.
  await store.write('Notes/a.html', 'today');
  // Index 2 is the oldest state, 'first'. The clock hasn't moved since 'today' was saved, so that
  // text survives only because restoreAt writes with keepsVersion set.
  await ask('POST', `${FOLDER}/${snapshots[2].id}/restore-file`, { filePath: '~local/Notes/a.html' });
  expect(await store.read('Notes/a.html')).toBe('first');
  const after = (await ask('GET', FOLDER)).snapshots;
  // Index 0 is now the page as it was just brought back, so 'today' is the newest kept state, at
  // index 1.
  expect((await at(after[1].id)).content).toBe('today');
  await ask('POST', `${FOLDER}/${after[1].id}/restore`, { confirmed: true });
  expect(await store.read('Notes/a.html')).toBe('today');
  expect(await store.read('Elsewhere/b.html')).toBe('new');
});

test('a page of which only its origin is known goes back to nothing, and isn’t counted', async () => {
  await write('Notes/a.html', 'first');
  await write('Notes/a.html', 'second');
  await write('Notes/b.html', 'theirs');
  // The page was written once and has no earlier state, only this origin. pagesOf counts such a
  // page as begun at Infinity, which is later than any moment, so just a.html is restored and the
  // count is 1.
  await store.versions.noteOrigin('Notes/b.html', ['1']);
  const { snapshots } = await ask('GET', FOLDER);
  expect(await ask('POST', `${FOLDER}/${snapshots.at(-1).id}/restore`, { confirmed: true })).toMatchObject({
    restored: 1,
  });
  expect(await store.read('Notes/b.html')).toBe('theirs');
});

test('a copied page that goes back to what somebody had sent still collects for itself', async () => {
  const datasets = new LocalDatasets(store);
  const { html } = await datasets.wire('<form data-lx-quiz="Boats"></form>', 'Notes/a.html');
  // Only a page whose SHA-256 equals that of the wired html gets a function back; for any other
  // text the answer is null.
  const cameWith = async () => (page: string) => (page === hash('sha256', html) ? () => false : null);
  Object.assign(store, { cameWith });
  await write('Notes/a.html', html);
  await store.copy('Notes/a.html', 'Notes/b.html');
  await keepOrigin({ store, rel: 'Notes/a.html' }, { store, rel: 'Notes/b.html' });
  await separateCopiedForms(store, datasets, 'Notes/b.html');
  await write('Notes/b.html', 'later');
  // Times come oldest first, so this takes the earliest state kept of the copy.
  const [came] = await store.versions.times('Notes/b.html');
  await ask('POST', `${FOLDER}/${came}/restore-file`, { filePath: '~local/Notes/b.html' });
  const copy = await store.read('Notes/b.html');
  expect(copy).toContain('data-lx-quiz="Boats"');
  expect(Object.keys((await datasets.formsForPage(copy, 'Notes/b.html'))!.keys)).toHaveLength(1);
  // Equal text would mean that the copy had become the sent page again, wiring included, instead
  // of having a form with a key of its own.
  expect(copy).not.toBe(html);
});

test('a folder goes back to one moment; pages that changed later only are left as they were then', async () => {
  await write('Notes/a.html', 'a1');
  await write('Notes/b.html', 'b1');
  await write('Notes/a.html', 'a2');
  // The oldest snapshot is the hour of a1, before b.html was written. For b.html, pageAt then
  // takes the first state kept from that moment on, which is b1 and not the b2 that follows.
  const moment = (await ask('GET', FOLDER)).snapshots.at(-1).id;
  await write('Notes/b.html', 'b2');
  // The route refuses before it looks up any page, so the confirmed call after it starts from the
  // same state.
  await expect(ask('POST', `${FOLDER}/${moment}/restore`, {})).rejects.toThrow('confirmed');
  await ask('POST', `${FOLDER}/${moment}/restore`, { confirmed: true });
  expect([await store.read('Notes/a.html'), await store.read('Notes/b.html')]).toEqual(['a1', 'b1']);
});

test('pages that were begun since stay as they are when their folder goes back', async () => {
  await write('Notes/a.html', 'a1');
  await write('Notes/a.html', 'a2');
  await write('Notes/new.html', '');
  await write('Notes/new.html', 'blank');
  await write('Notes/new.html', 'all that was written today');
  // The second argument is a bare name: the page stays in its folder and becomes Notes/Talk.html.
  // When it was begun has to follow it there, or the page would be taken for an older one.
  await store.rename('Notes/new.html', 'Talk.html');
  const yesterday = (await ask('GET', FOLDER)).snapshots.at(-1).id;
  // Without the check on when a page was begun, pageAt would choose the first state kept after the
  // moment and put an early draft over today's text.
  await ask('POST', `${FOLDER}/${yesterday}/restore`, { confirmed: true });
  expect([await store.read('Notes/a.html'), await store.read('Notes/Talk.html')]).toEqual([
    'a1',
    'all that was written today',
  ]);
});

test('a page stays whose it was when it came, however many versions follow, and wherever it goes', async () => {
  const { versions } = store;
  await versions.noteOrigin('Notes/a.html', ['1']);
  await write('Notes/a.html', 'now');
  await store.rename('Notes', 'Old');
  // From 3 up to VERSIONS_KEPT + 4 makes VERSIONS_KEPT + 2 versions, more than that limit, so an
  // origin that was dropped along with old versions would be missed below.
  for (let time = 3; time < VERSIONS_KEPT + 5; time++)
    await versions.keepAlways('Old/a.html', Buffer.from(`${time}`), time);
  // A new page at the old path must start without an origin: the entry has moved to Old with its
  // page, and the expected list here is empty.
  await write('Notes/a.html', 'another');
  expect(await Promise.all(['Old/a.html', 'Notes/a.html'].map((page) => versions.origin(page)))).toEqual([
    ['1'],
    [],
  ]);
});

test('so does a copy of what somebody else had sent', async () => {
  const cameWith = async () => (page: string) => (page === hash('sha256', 'sent') ? () => false : null);
  Object.assign(store, { cameWith });
  await write('Notes/a.html', 'a1');
  await write('Elsewhere/b.html', 'sent');
  await write('Elsewhere/b.html', 'changed');
  await write('Notes/a.html', 'a2');
  await store.copy('Elsewhere/b.html', 'Notes/b.html');
  await keepOrigin({ store, rel: 'Elsewhere/b.html' }, { store, rel: 'Notes/b.html' });
  await write('Notes/b.html', 'all that was written today');
  // The oldest snapshot is a1 from the first hour. The copy was made after the fourth, so it has
  // nothing to go back to and keeps its text.
  const yesterday = (await ask('GET', FOLDER)).snapshots.at(-1).id;
  await ask('POST', `${FOLDER}/${yesterday}/restore`, { confirmed: true });
  expect([await store.read('Notes/a.html'), await store.read('Notes/b.html')]).toEqual([
    'a1',
    'all that was written today',
  ]);
});

test('an old page in another encoding reads in its history as it does when it is opened', async () => {
  await write('Notes/a.html', '');
  // Written past the store so that the file really holds Latin-1 bytes, with each é as the single
  // byte E9. History has to decode them by the same rules as store.read, or the two texts would
  // differ.
  writeFileSync(join(root, 'Notes/a.html'), '<meta charset="iso-8859-1"><p>r\xe9sum\xe9', 'latin1');
  const opened = await store.read('Notes/a.html');
  await write('Notes/a.html', opened.replace('r', 'R'));
  const { snapshots } = await ask('GET', FOLDER);
  const path = encodeURIComponent('~local/Notes/a.html');
  const { content } = await ask('GET', `${FOLDER}/${snapshots.at(-1).id}/file?path=${path}`);
  expect(content).toBe(opened);
});

test('only pages of the folder are reached', async () => {
  await write('Other/a.html', 'secret');
  const path = encodeURIComponent('~local/Other/a.html');
  // The page exists and the id is well formed, so the 404 comes from pageIn's check of the folder,
  // before anything is read.
  await expect(ask('GET', `${FOLDER}/1/file?path=${path}`)).rejects.toMatchObject({ status: 404 });
});

test('versions go along with their page, also when its folder gets another name', async () => {
  await write('Old/deep/a.html', 'first');
  await write('Old/deep/a.html', 'second');
  await store.rename('Old', 'Notes');
  const { snapshots } = await ask('GET', FOLDER);
  expect(snapshots).toHaveLength(2);
  await ask('POST', `${FOLDER}/${snapshots[1].id}/restore`, { confirmed: true });
  expect(await store.read('Notes/deep/a.html')).toBe('first');
});

test('an earlier version shows its pictures, also when their folder and the page’s have other names by now', async () => {
  store.belongings.add(followedReferences(store));
  const raw = (place: string) => `/api/v1/media/raw/~local/${place}`;
  // Three kinds of address: one relative to the page, one from the root of the service, and one to
  // a picture that doesn't exist and so must come through unchanged.
  const page = (relative: string, whole: string, words: string) =>
    `<img src="${relative}?w=2"><img src="${raw(whole)}"><img src="gone.png"><p>Grüße ${words}`;
  for (const name of ['a.png', 'b.png']) await write(`Old/Sea/${name}`, name);
  const old = (words: string) => page('Sea/a.png', 'Old/Sea/b.png', words);
  await write('Old/a.html', old('first'));
  await ask('POST', FOLDER.replace('Notes', 'Old'), { label: 'Named' });
  await write('Old/a.html', old('second'));
  await store.rename('Old/Sea', 'Bay 1');
  // Another folder has the name now, and none of these pictures.
  await write('Old/Sea/c.png', 'c');
  await store.rename('Old', 'Notes');
  now += HOUR;

  const present = (words: string) => page('Bay%201/a.png', 'Notes/Bay%201/b.png', words);
  expect(await store.read('Notes/a.html')).toBe(present('second'));
  const { snapshots } = await ask('GET', FOLDER);
  const path = encodeURIComponent('~local/Notes/a.html');
  for (const { id, label } of snapshots) {
    const { content } = await ask('GET', `${FOLDER}/${id}/file?path=${path}`);
    // The second argument is the message shown on failure; it tells which snapshot had the wrong
    // addresses.
    expect([present('first'), present('second')], label ?? id).toContain(content);
  }
  const named = snapshots.find((one: { label?: string }) => one.label);
  await ask('POST', `${FOLDER}/${named.id}/restore`, { confirmed: true });
  expect(await store.read('Notes/a.html')).toBe(present('first'));
  // isCurrent compares a hash of the named page, after its addresses are brought up to date, with
  // that of the file. It turns true only if both come out byte for byte the same.
  expect(
    (await ask('GET', FOLDER)).snapshots.find((one: { id: string }) => one.id === named.id).isCurrent,
  ).toBe(true);
});

test('a page that goes back while links still follow a renamed folder shows its pictures', async () => {
  const { promise, resolve: follow } = Promise.withResolvers<void>();
  await write('Sea/a.png', 'a');
  await write('Notes/a.html', '<img src="../Sea/a.png">first');
  await ask('POST', FOLDER, { label: 'First' });
  await write('Notes/a.html', '<img src="../Sea/a.png">second');
  const [{ id }] = (await ask('GET', FOLDER)).snapshots.filter((one: { label?: string }) => one.label);
  const references = followedReferences(store);
  // The slow entry never finishes until follow() is called, which keeps the rename open: Sea is
  // already Bay on disk while its links are still to be followed.
  store.belongings.add({ name: 'slow', turn: 'late', moved: () => promise, replaced() {} }, references);
  const renamed = store.rename('Sea', 'Bay');
  await expect.poll(() => store.exists('Bay')).toBe(true);
  // This is awaited before follow(), so going back in Notes must not wait for the rename of Sea to
  // end. The old text has to get its new address from the restore itself.
  await ask('POST', `${FOLDER}/${id}/restore`, { confirmed: true });
  expect(await store.read('Notes/a.html')).toBe('<img src="../Bay/a.png">first');
  follow();
  await renamed;
  await store.allWhole();
  // Following the links afterwards finds the address already right and must not change it a second
  // time.
  expect(await store.read('Notes/a.html')).toBe('<img src="../Bay/a.png">first');
});

test('a named version outlasts all later ones, follows a rename, and brings a deleted page back', async () => {
  await write('Old/a.html', 'as named');
  await write('Old/deep/b.html', 'b');
  await ask('POST', FOLDER.replace('Notes', 'Old'), { label: ' For review ' });
  // Counting from 0 to VERSIONS_KEPT inclusive makes one write more than that limit, so 'as named'
  // can't be left to the ordinary history.
  for (let count = 0; count <= VERSIONS_KEPT; count++) await write('Old/a.html', `later ${count}`);
  await store.rename('Old', 'Notes');
  // Deleted on disk, behind the store's back. A named version lists its pages itself, without
  // asking whether they still exist, so the count below stays 2.
  rmSync(join(root, 'Notes/deep'), { recursive: true });

  const named = async () => (await ask('GET', FOLDER)).snapshots.find((one: { label?: string }) => one.label);
  expect(await named()).toMatchObject({ label: 'For review', changedFileCount: 2, isCurrent: false });
  await ask('POST', `${FOLDER}/${(await named()).id}/restore`, { confirmed: true });
  expect([await store.read('Notes/a.html'), await store.read('Notes/deep/b.html')]).toEqual(['as named', 'b']);
  expect((await named()).isCurrent).toBe(true);
  // Old is no longer a folder, so keepNamed leaves its loop and returns notFound(). Nothing is
  // thrown, and the 404 is read from the body.
  expect(await ask('POST', FOLDER.replace('Notes', 'Old'), { label: 'Gone' })).toMatchObject({
    statusCode: 404,
  });
}, 60_000);

test('each version names who had written it, also after the page has moved and the program has begun anew', async () => {
  const writeAs = async (by: string, text: string, rel = 'Notes/a.html') => {
    now += HOUR;
    await store.write(rel, text, '', { by });
    utimesSync(join(root, rel), now / 1000, now / 1000);
  };
  const authors = async () => {
    // The fourth argument turns a writer's id into an author. The default used by ask() gives null
    // for everyone, so the list would name nobody.
    const routes = versionRoutes(store, undefined, undefined, (id) => ({ name: id }));
    const request = { method: 'GET', url: new URL(`http://app.test/api/v1${FOLDER}`), body: null };
    const { snapshots } = JSON.parse(String((await answerFrom(routes, readCall(request)))!.body));
    return snapshots.map(({ author }: { author?: { name: string } }) => author?.name);
  };
  await writeAs('ada', 'first');
  await writeAs('ben', 'second');
  await writeAs('ada', 'third');
  expect(await authors()).toEqual(['ada', 'ben', 'ada']);
  await store.relocate('Notes/a.html', 'Notes/b.html');
  // A second store on the same folder has nothing of the first in memory, so the authors must come
  // from what was written to disk. The helpers read the outer variable and use the new store from
  // here on.
  store = new LocalStore(root, { moveToTrash: async () => {}, now: () => now });
  expect(await authors()).toEqual(['ada', 'ben', 'ada']);
  await writeAs('ben', 'fourth', 'Notes/b.html');
  expect(await authors()).toEqual(['ben', 'ada', 'ben', 'ada']);
});

test.each(['right before', 'in the middle of', 'right before a page of'])(
  'a folder that gets another name %s going back goes back as a whole',
  async (when) => {
    const pages = ['a', 'b', 'c', 'd'];
    for (const page of pages) await write(`Notes/${page}.html`, 'then');
    await ask('POST', FOLDER, { label: 'Then' });
    for (const page of pages) await write(`Notes/${page}.html`, 'now');
    const { snapshots } = await ask('GET', FOLDER);
    const { id } = snapshots.find((one: { label?: string }) => one.label);
    const { promise, resolve: follow } = Promise.withResolvers<void>();
    // Holds the rename open until follow(), so that the restore meets a folder whose rename has
    // begun but not ended.
    store.belongings.add({ name: 'slow', turn: 'first', moved: () => promise, replaced() {} });
    const rename = () => store.rename('Notes', 'Ideas');

    let renamed: Promise<string> | undefined;
    if (when === 'right before') {
      renamed = rename();
      await expect.poll(() => store.exists('Ideas')).toBe(true);
    } else {
      const { write: save } = store;
      store.write = async (...asked) => {
        // The rename starts once, at the first save of c.html, when a and b may already be back.
        // The check on renamed keeps a second attempt at the page from starting another.
        if (asked[0].endsWith('c.html') && !renamed) {
          renamed = rename();
          // With the wait, the save goes on with a path that the folder has already left; without
          // it, save and rename set off together.
          if (when === 'in the middle of') await expect.poll(() => store.exists('Ideas')).toBe(true);
        }
        // The method was taken off the store, so it needs the store passed as its this.
        return save.apply(store, asked);
      };
    }
    const at = when === 'right before' ? FOLDER.replace('Notes', 'Ideas') : FOLDER;
    // Not awaited yet: the restore may be waiting for the rename, which can't end before follow()
    // further down.
    const restored = ask('POST', `${at}/${id}/restore`, { confirmed: true });
    // In two of the three cases the rename starts only from inside the restore, so it has to be
    // seen to begin before it is let go. The short sleep then gives the restore time to run into
    // it.
    await expect.poll(() => renamed !== undefined).toBe(true);
    await sleep(50);
    follow();
    expect(await restored).toEqual({ success: true, restored: 4 });
    await renamed;
    const texts = await Promise.all(pages.map((page) => store.read(`Ideas/${page}.html`)));
    // A save under the old path would create Notes again and split the folder, so its absence
    // matters as much as the four texts.
    expect([texts, await store.exists('Notes')]).toEqual([['then', 'then', 'then', 'then'], false]);
  },
);

test('a version that is named while its folder gets another name has all of its pages, and follows it', async () => {
  for (const page of ['a', 'b', 'c']) await write(`Notes/${page}.html`, page);
  const { readBytes } = store;
  let renamed: Promise<string> | undefined;
  // The folder moves away between the request and the reading of b.html, so this read still has
  // the old path. keepNamed asks for the folder's place anew on each of up to three tries.
  store.readBytes = async (rel) => {
    if (rel.endsWith('b.html') && !renamed) {
      renamed = store.rename('Notes', 'Ideas');
      await expect.poll(() => store.exists('Ideas')).toBe(true);
    }
    return readBytes.call(store, rel);
  };
  const { id } = await ask('POST', FOLDER, { label: 'Then' });
  await renamed;
  for (const page of ['a', 'b', 'c']) await write(`Ideas/${page}.html`, 'now');
  // Within this test, now is the address under the new name and hides the clock variable; write()
  // still moves the outer one.
  const now = FOLDER.replace('Notes', 'Ideas');
  expect(await ask('POST', `${now}/${id}/restore`, { confirmed: true })).toMatchObject({ restored: 3 });
  const texts = await Promise.all(['a', 'b', 'c'].map((page) => store.read(`Ideas/${page}.html`)));
  expect(texts).toEqual(['a', 'b', 'c']);
});

test('a version that is named while one of the pages is deleted has all others', async () => {
  for (const page of ['a', 'b', 'c']) await write(`Notes/${page}.html`, page);
  const { readBytes } = store;
  store.readBytes = async (rel) => {
    // Runs before every read, so b.html is gone by the time its turn comes; force keeps the
    // repeated removal from throwing. The version is kept with the two pages that are left.
    rmSync(join(root, 'Notes/b.html'), { force: true });
    return readBytes.call(store, rel);
  };
  const { id } = await ask('POST', FOLDER, { label: 'Then' });
  const { snapshots } = await ask('GET', FOLDER);
  const kept = snapshots.find((one: { id: string }) => one.id === id);
  expect(kept).toMatchObject({ label: 'Then', changedFileCount: 2 });
});

test('a version that waits for its turn while its folder gets another name is whole, and that folder’s', async () => {
  for (const page of ['a', 'b']) await write(`Notes/${page}.html`, page);
  const { promise: turn, resolve: begin } = Promise.withResolvers<void>();
  // Takes the lock first and keeps it until begin(), so the request below has to queue behind it.
  const before = store.locked('.named-versions', () => turn);
  const named = ask('POST', FOLDER, { label: 'Then' });
  // Gives the request a turn of the event loop to get under way under the old name before the
  // rename starts.
  await setImmediate();
  const renamed = store.rename('Notes', 'Ideas');
  await expect.poll(() => store.exists('Ideas')).toBe(true);
  begin();
  const { id } = await named;
  await Promise.all([before, renamed]);
  // Asked under the new name: the version must have been kept for Ideas, with both pages, though
  // it was requested for Notes.
  const { snapshots } = await ask('GET', FOLDER.replace('Notes', 'Ideas'));
  const kept = snapshots.find((one: { id: string }) => one.id === id);
  expect(kept).toMatchObject({ label: 'Then', changedFileCount: 2 });
});
