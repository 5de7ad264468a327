/*
 * Runs the artifact code of the chats against a real folder in the system's temporary directory,
 * then checks how targets and messages are read. Each test starts from a fresh store and one empty
 * thread, which reach it through the variables below. `put` lays files on the disk, the `cards`
 * functions record them in the thread, and `save` copies a build into Files. Renames go through
 * the store, so that the cards are told of them. The tables at the end call plain functions and
 * need none of this state.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LOCAL_KEY_RULES } from '#shared/files/local-key.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { ChatFiles } from '../chat-files.ts';
import { TITLED_CHATS } from '../chat-space.ts';
import { chatThreads, newThreadRow } from '../threads.ts';
import { askedMedia, namedOutputFormat, namedOutputType } from './asked-output.ts';
import { artifactCards } from './cards.ts';
import { followedCards } from './followed-cards.ts';
import { saveIntoFiles } from './save-into-files.ts';
import { applyChatTarget, parseChatTarget, resolveTarget } from './targets.ts';

let root: string;
let store: LocalStore;
let files: ChatFiles;
let thread: string;
let cards: ReturnType<typeof artifactCards>;
let save: ReturnType<typeof saveIntoFiles>;

beforeEach(async () => {
  root = mkdtempSync(join(tmpdir(), 'lx-chats-'));
  // A copy, because one test sets `slug` on the store's rules, and the shared constant would carry
  // that into later tests.
  const rules = { ...LOCAL_KEY_RULES };
  store = new LocalStore(root, { moveToTrash: async () => {}, rules });
  files = new ChatFiles(store, () => null);
  // This registration lets `store.rename` reach the cards; the tests that rename rely on it.
  store.belongings.add(followedCards(files));
  const shared = { files, space: TITLED_CHATS, now: Date.now, log() {} };
  const threads = chatThreads({
    ...shared,
    workspaceId: 'w',
    isLive: () => false,
    dropTurns() {},
    // `cards` is assigned only further down, as it needs `threads.threadDir`. The arrow functions
    // look it up when they are called; passing `cards.entryOf` itself would fail here.
    entryOf: (key) => cards.entryOf(key),
    cardOf: (artifact) => cards.cardOf(artifact),
  });
  cards = artifactCards({ ...shared, threadDir: threads.threadDir, thumbnailUrl: (key) => `/thumb/${key}` });
  save = saveIntoFiles({ ...shared, cardOf: cards.cardOf });
  const row = newThreadRow('local', 'Boats', Date.now());
  thread = row.publicId;
  await files.writeIndex({ threads: new Map([[thread, row]]), uploads: new Map() });
});
afterEach(() => rmSync(root, { recursive: true }));

/**
 * Writes straight to the disk, past the store, and creates the folders above the file first.
 */
const put = (path: string, text = '') => {
  mkdirSync(join(root, path, '..'), { recursive: true });
  writeFileSync(join(root, path), text);
};

test('a page that was built in the chat is saved under a free name, with the page that opens', async () => {
  // The colon and the slash are taken out and the outer spaces go, so `1/2` ends up as `12`. The
  // dot inside the name stays.
  const folderPath = await cards.buildTarget(thread, ' Trip.plan: 1/2 ');
  expect(folderPath).toBe('~local/Chats/Boats/Trip.plan 12');
  put('Chats/Boats/Trip.plan 12/index.html');
  // Takes the name in the destination beforehand, which is why the saved copy gets ` (2)`.
  put('Trips/Trip.plan 12/index.html');
  const openPath = `${folderPath}/index.html`;
  const { id } = await cards.recordPage(thread, { folderPath, openPath, title: 'Trip', madeOf: 'la1' });
  // The same folder gives the same card. Without a title its name falls back to that of the
  // folder, and `madeOf`, which isn't sent this time, must survive: the saved card is expected to
  // have it.
  expect(await cards.recordPage(thread, { folderPath, openPath })).toMatchObject({ id, name: 'Trip.plan 12' });
  await expect(save(id, '~local/Chats')).rejects.toThrow('Pick a folder');
  // The destination has to be a folder; this path is a file that does exist.
  await expect(save(id, '~local/Trips/Trip.plan 12/index.html')).rejects.toThrow('Pick a folder');
  expect(await save(id, '~local/Trips/')).toMatchObject({
    name: 'Trip.plan 12 (2)',
    saved: true,
    openPath: '~local/Trips/Trip.plan 12 (2)/index.html',
    madeOf: 'la1',
  });
  // The folder that was there and one copy: the refused attempts have left nothing behind.
  expect(readdirSync(join(root, 'Trips'))).toHaveLength(2);
  await expect(save(id, '~local/Trips')).rejects.toThrow('already saved');

  // The card still leads there when the page, or a folder above it, has another name.
  await store.rename('Trips', 'Journeys');
  const folderNow = '~local/Journeys/Trip.plan 12 (2)';
  const card = { folderPath: folderNow, openPath: `${folderNow}/index.html`, inFiles: true };
  // The id is the same only if the rename has rewritten the path in the card. With a stale path
  // the look-up would miss, and a second card would be made.
  expect(await cards.recordPage(thread, card)).toMatchObject({ id, path: folderNow });
  // And it says what the page is called now.
  await store.rename('Journeys/Trip.plan 12 (2)', 'Summer');
  const { artifacts: renamed } = await files.readThread(thread);
  expect(renamed).toMatchObject([{ name: 'Summer', path: '~local/Journeys/Summer' }]);
  // Back to the earlier name, so that `folderNow` holds again for the check below.
  await store.rename('Journeys/Summer', 'Trip.plan 12 (2)');
  // So it does when the workspace has another address.
  store.rules.slug = 'journal';
  // Nothing has moved on the disk. Only the first part of the key differs, `journal` in place of
  // `~local`.
  const { artifacts } = await files.readThread(thread);
  expect(artifacts.map(({ path }) => path)).toEqual([folderNow.replace('~local', 'journal')]);
});

test('a file that moves has only those chats read that have made it, however many there are', async () => {
  const artifact = { publicId: 'la1', kind: 'page', name: 'Plan', path: '~local/Plans/Plan.html' } as never;
  const { threads } = await files.readIndex();
  // Thirty more chats, of which only the one at 7 has made the file.
  for (let at = 0; at < 30; at++) {
    const row = newThreadRow('local', `${at}`, at);
    threads.set(row.publicId, row);
    await files.writeThread({
      v: 1,
      publicId: row.publicId,
      messages: [],
      artifacts: at === 7 ? [artifact] : [],
    });
  }
  await files.writeIndex({ threads, uploads: new Map() });
  put('Plans/Plan.html');
  put('Other.html');
  // A second `ChatFiles` on the same store, which hasn't taken part in the writes above.
  const again = new ChatFiles(store, () => null);
  const { moved } = followedCards(again);
  // Comes before the spy, so whatever this first move reads isn't counted.
  await moved('None.html', 'Nothing.html', true);
  const read = vi.spyOn(again, 'readThread');
  await moved('Other.html', 'Another.html', true);
  expect(read).not.toHaveBeenCalled();
  // The folder above the file is moved, not the file itself; its card has to be found by the start
  // of its path.
  await moved('Plans', 'Ideas', false);
  expect(read).toHaveBeenCalledOnce();
  // Stands after the count, since finding the artifact may read threads too.
  expect((await again.findArtifact('la1')).artifact.path).toBe('~local/Ideas/Plan.html');
});

test('a page that is changed by a later message stands with the reply to that one', async () => {
  const folderPath = await cards.buildTarget(thread, 'Trip');
  // Adds an assistant message, the only role that `messageId` is taken from.
  const say = (id: string) =>
    files.mutateThread(thread, (_, { messages }) => {
      messages.push({ id, role: 'assistant', content: '', status: 'complete', createdAt: 0 });
    });
  await say('built');
  expect((await cards.recordPage(thread, { folderPath })).messageId).toBe('built');
  await say('changed');
  expect((await cards.recordPage(thread, { folderPath })).messageId).toBe('changed');
  // Both recordings name the same folder, so the one card has moved on to the later reply.
  expect((await files.readThread(thread)).artifacts).toHaveLength(1);
});

test('only what lies in the chat is recorded as its own', async () => {
  put('Notes/a.html');
  const build = { folderPath: '~local/Notes', openPath: '~local/Notes/a.html' };
  // The folder exists, but lies outside the chat's own, and without `inFiles` that is refused.
  await expect(cards.recordPage(thread, build)).rejects.toThrow('not in this chat');
  expect(await cards.recordPage(thread, { ...build, inFiles: true })).toMatchObject({ saved: true });
  await expect(
    cards.recordPage(thread, { ...build, inFiles: true, openPath: '~local/b.html' }),
  ).rejects.toThrow('not in this build');
  // The ending is right, so it is the `..` in the path that gets this refused.
  await expect(cards.recordVideo(thread, { path: '~local/../a.mp4' })).rejects.toThrow('not a video');
  // Both calls start before either is awaited, so each may find no card at its first look. The
  // second look, inside the thread's mutation, must still lead to one id.
  const [first, second] = [1, 2].map(() => cards.recordVideo(thread, { path: '~local/a.mp4', bytes: 5 }));
  expect((await first)!.id).toBe((await second)!.id);
  // A recording is the chat's own until somebody saves it.
  expect(await cards.recordSound(thread, { path: '~local/a.mp3' })).toMatchObject({
    fileKind: 'audio',
    saved: false,
  });
});

// Without an `index.html` the first page in sorted order opens, so `a.html` comes before `b.html`
// although it was written later. A picture opens only where there is no page.
test.each([
  [['b.html', 'a.html'], 'a.html'],
  [['z/index.html', 'index.html'], 'index.html'],
  [['c.png', 'notes.txt'], 'c.png'],
  [['notes.txt'], null],
])('of a build with %j, %j opens', async (names, opens) => {
  for (const name of names) put(`Built/${name}`);
  expect(await cards.entryOf('~local/Built')).toBe(opens && `~local/Built/${opens}`);
});

test('a target is a folder that can be seen, and says where things go', () => {
  expect(parseChatTarget({ folder: '\\Trips/ ', kind: 'video', mode: 'build' })).toEqual({
    folder: 'Trips',
    kind: 'video',
    mode: 'build',
  });
  // An unknown kind takes the mode with it, but the folder stays. An empty folder is a valid
  // target, unlike null.
  expect(parseChatTarget({ folder: '', kind: 'song', mode: 'build' })).toEqual({ folder: '' });
  // A hidden folder, a step upwards, a control character, 401 characters, and something that isn't
  // text.
  for (const folder of ['.git', 'a/../b', 'a\tb', 'a'.repeat(401), 5])
    expect(parseChatTarget({ folder })).toBeNull();
  expect(applyChatTarget({ folder: '', kind: 'form' }, { outputType: 'doc' })).toEqual({
    outputType: 'webpage',
    toFiles: true,
    intent: 'form',
  });
  // An `into` that is already set wins over the target's folder.
  expect(applyChatTarget({ folder: 'a' }, { outputType: 'doc', into: 'b' })).toEqual({
    outputType: 'doc',
    into: 'b',
    toFiles: false,
  });
});

test('a target that isn’t there any more, or can’t be made, is left out', async () => {
  put('Trips/plan.md');
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const resolve = (raw: object) =>
    resolveTarget(store, raw, ['doc', 'webpage'], { workspaceName: 'Mine', log() {} });
  // Only `doc` and `webpage` can be made here, so the kind `video` is dropped while folder and
  // mode stay.
  expect(await resolve({ folder: 'Trips', kind: 'video', mode: 'build' })).toEqual({
    target: { folder: 'Trips', mode: 'build' },
    name: 'Trips',
    listing: expect.stringContaining('Trips/plan.md'),
  });
  // `form` isn't in that list either, yet it is kept: a form is made as a web page. The top folder
  // goes by the workspace's name.
  expect(await resolve({ folder: '', kind: 'form' })).toMatchObject({ target: { kind: 'form' }, name: 'Mine' });
  expect([await resolve({ folder: 'Gone' }), await resolve({ folder: 'Trips/plan.md' })]).toEqual([null, null]);
});

// In "Convert report.docx to pdf" the word before the dot marks a file that exists, so `docx` is
// passed over and `pdf` after "to" counts. In "as guests.csv" the "as" makes the file name a wish.
test.each([
  ['Turn this into a PowerPoint', 'presentation'],
  ['Summarise the attached PDF', null],
  ['Summarise the attached PDF and give me a Word document', 'doc'],
  ['Export it as csv', 'sheet'],
  ['What is in my Excel file?', null],
  ['Say it in a word', null],
  ['Convert report.docx to pdf', 'pdf'],
  ['What does budget.xlsx say about May?', null],
  ['Save the list as guests.csv', 'sheet'],
])('%j wants %j back', (message, type) => {
  expect(namedOutputType(message)).toBe(type);
  // The type is also null for a format name it doesn't know, so the format is checked by itself.
  if (!type) expect(namedOutputFormat(message)).toBeNull();
});

// "trip.mp4" counts without a verb of making, because a file ending is enough. In the last row
// "Draw me" alone gives the picture, and "and" starts a new clause in which "record" belongs to
// the podcast.
test.each([
  ['Make a video of the harbour', ['a video']],
  ['Write a text about a video', []],
  ['I watched a film. Make a list of boats', []],
  ['I need trip.mp4', ['a video']],
  ['Create a film review', []],
  ['Create a photo album page', []],
  ['Create a video game quiz', []],
  ['make a song list for the party', []],
  ['Design a photo consent form', []],
  ['Make a video tutorial on knots', ['a video']],
  ['Draw me a boat and record a podcast', ['a picture', 'an audio recording']],
])('%j asks for %j', (message, media) => {
  expect(askedMedia(message)).toEqual(media);
});
