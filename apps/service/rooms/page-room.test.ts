/*
 * Runs the rooms against real files: each test gets a new temporary folder with one workspace, in
 * which `file` holds the menu page. The tests type by handing a room a Yjs update, change the same
 * page from outside with plain file writes, and then compare the room's text with the file. What
 * they start without awaiting is the point of most of them, since a room takes words into its
 * document at once and writes them a moment later. Joining the states of several rooms shows
 * whether they share one history.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { openWorkspace, type Workspace } from '../workspaces/sample-workspaces.ts';
import { PageRoom } from './page-room.ts';
import { PageRooms } from './page-rooms.ts';
import { crowdedStart } from './test-crowded-start.ts';

/**
 * Its first full stop is the one behind "Monday", and `bensWords` looks for that. The price stands
 * both before and behind it, so a change of prices touches the text on either side of the typed
 * words.
 */
const MENU = '<p>Soup 12 €</p><p>Open on Monday.</p><p>Fish 12 €</p>';
const RAISED = MENU.replaceAll('12 €', '15 €');

let file: string;
let workspace: Workspace;

beforeEach(async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-page-room-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' as const };
  workspace = await openWorkspace(folder, { ...facts, roles: { ben: 'OWNER' } });
  file = join(folder, 'quay/Cards/Menu.html');
  mkdirSync(dirname(file));
  writeFileSync(file, MENU);
});

/** Ben writes " at four" behind "Monday", in a window of his own. */
function bensWords(room: PageRoom): Uint8Array {
  // It begins with the room's own state, so the new letters are tied to letters that the room
  // knows. Typed into an unrelated document, they would have no place in the room's.
  const bens = new Y.Doc();
  Y.applyUpdate(bens, room.state());
  // Taken before the insertion, so that the update holds the new letters alone and not the whole
  // page.
  const before = Y.encodeStateVector(bens);
  const text = bens.getText(SHARED_TEXT);
  text.insert(text.toString().indexOf('.'), ' at four');
  return Y.encodeStateAsUpdate(bens, before);
}

// Each row starts the typing and the other change without awaiting either, and hands back both
// promises. The order of the calls matters: `take` changes the document before it first waits, and
// `savedBy` makes later changes wait as soon as it is called.
test.each<[when: string, run: (room: PageRoom, type: () => Promise<void>, change: () => void) => unknown[]]>([
  [
    'just before a page is saved beside its room',
    (room, type, change) => [type(), room.savedBy(async () => change())],
  ],
  [
    'while a page is saved beside its room',
    (room, type, change) => [room.savedBy(async () => change()), type()],
  ],
  [
    'while another program writes the page',
    (room, type, change) => {
      // The words are in the document now but not yet in the file, so the other program still
      // finds the old text there and writes over that. The room has to join the two when it
      // follows the file.
      const typed = type();
      change();
      return [typed, room.followFile()];
    },
  ],
])('what somebody types %s stays where they type it, and each change where it was made', async (_, run) => {
  const room = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  const words = bensWords(room);
  // It reads the file when it runs, not before: words that the room has written by then stay in
  // what it writes back.
  const change = () => writeFileSync(file, readFileSync(file, 'utf8').replaceAll('12 €', '15 €'));
  await Promise.all(run(room, () => room.take(words, 'ben'), change));
  expect(readFileSync(file, 'utf8')).toBe(RAISED.replace('Monday', 'Monday at four'));
  expect(textOf(room)).toBe(readFileSync(file, 'utf8'));
});

// Three writes with one rule: a script clears the name only when no write is waiting. Alone, it
// leaves null. Right behind Ben's words, which wait for the same write, it leaves "ben". Later,
// with nothing waiting, it leaves null again.
test('what a page’s script has written by itself names nobody, and takes nobody’s words from them', async () => {
  const room = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  const writer = async () => (await workspace.store.versions.authors('Cards/Menu.html')).now ?? null;
  await room.take(bensWords(room), null, 'ben', true);
  expect(await writer()).toBeNull();
  await Promise.all([room.take(bensWords(room), null, 'ben'), room.take(bensWords(room), null, 'ada', true)]);
  expect(await writer()).toBe('ben');
  await room.take(bensWords(room), null, 'ada', true);
  expect(await writer()).toBeNull();
});

// Both saves are begun at once, and the second runs when the first is over. The end of the first
// must not let changes in, because the room waits for the save that was begun last.
test('what is typed while one of two saves beside the room goes on waits until both have ended', async () => {
  const room = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  const words = bensWords(room);
  const first = room.savedBy(async () => {});
  const second = room.savedBy(async () => {
    await first;
    const typed = room.take(words, 'ben');
    // One turn of the event loop is enough for a change that doesn't wait to get into the
    // document, and the text is read after it.
    await Promise.race([typed, setImmediate()]);
    // The promise goes out inside an object. Handed back by itself, it would be awaited by the
    // save, while it waits for the save to end.
    return { typed, text: textOf(room) };
  });
  const { typed, text } = await second;
  expect(text).toBe(MENU);
  await typed;
  expect(readFileSync(file, 'utf8')).toBe(MENU.replace('Monday', 'Monday at four'));
});

// The words are in both rooms, still unwritten, when the save of the folder is asked for. The save
// itself reads the menu first, and so shows what was in the file when it began.
test('what writes several pages begins when all words are in their files, and moves wait for it', async () => {
  const rooms = new PageRooms();
  writeFileSync(file.replace('Menu', 'Wine'), MENU);
  const [menu, wine] = await Promise.all(
    ['Cards/Menu.html', 'Cards/Wine.html'].map((rel) => rooms.open(workspace, rel)),
  );
  const typed = [menu!, wine!].map((room) => room.take(bensWords(room), 'ben'));
  const seen = rooms.savedBy(workspace, 'Cards', async () => {
    const before = readFileSync(file, 'utf8');
    for (const name of ['Menu', 'Wine']) writeFileSync(file.replace('Menu', name), RAISED);
    return before;
  });
  // Asked for while the save is still to come, it queues behind it in each room, and so reads the
  // raised prices.
  const moved = rooms.whileMoving(workspace, 'Cards', async () => readFileSync(file, 'utf8'));
  expect(await seen).toBe(MENU.replace('Monday', 'Monday at four'));
  expect(await moved).toBe(RAISED);
  await Promise.all(typed);
  // The save replaced both pages as a whole with a text that lacks the typed words, so these are
  // gone from the rooms, too.
  expect([menu, wine].map((room) => textOf(room!))).toEqual([RAISED, RAISED]);
  // A save that fails has to reject with its own error and not leave the rooms waiting for one
  // another.
  await expect(rooms.savedBy(workspace, 'Cards', () => Promise.reject(new Error('full')))).rejects.toThrow(
    'full',
  );

  // Whoever was cut off while the service started anew brings back what they have seen of it.
  const again = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  // Two rooms with separate histories would put the page here twice. It stands once because the
  // second room began with the history that the first had kept.
  expect(textOf(menu!, again)).toBe(RAISED);
});

// Opening brings the raised prices into the history and keeps that at once. The next opening finds
// the change already made, so the two rooms together still give one text.
test('whoever was on a page brings back no word twice, however often and suddenly the service starts anew', async () => {
  const open = () => PageRoom.open(workspace.store, 'Cards/Menu.html');
  const first = await open();
  await first.take(bensWords(first), 'ben');
  // Another program changes the page while nobody is there.
  writeFileSync(file, RAISED);
  const [second, third] = [await open(), await open()];
  expect(textOf(second, third)).toBe(RAISED);

  // It ends when the file is written, and nothing else.
  const write = workspace.store.write.bind(workspace.store);
  // The file gets the words, but the error comes before the new history takes the place of the old
  // one. The next opening finds it waiting beside, and uses it because its text is that of the
  // file.
  vi.spyOn(workspace.store, 'write').mockImplementationOnce(async (...page) => {
    await write(...page);
    // A room that is still open would try the write again; closed, it passes the error on to
    // `take`.
    third.close();
    throw new Error('ended');
  });
  await expect(third.take(bensWords(third), 'ben')).rejects.toThrow('ended');
  expect(textOf(third, await open())).toBe(RAISED.replace('Monday', 'Monday at four'));
});

test('what is typed while a page goes away isn’t said to be kept; moves of the same pages wait for each other', async () => {
  const rooms = new PageRooms();
  const room = await rooms.open(workspace, 'Cards/Menu.html');
  // The page lies in the folder, so both items lead to the same room. Held twice, it would wait
  // for itself: the second hold could begin only after the move, and the move only after the
  // second hold.
  const items = ['Cards', 'Cards/Menu.html'].map((rel) => ({ workspace, rel }));
  const moves = [items, items.toReversed()].map((some, at) => rooms.whileAllMoving(some, async () => at));
  expect(await Promise.all(moves)).toEqual([0, 1]);

  const typed = await rooms.whileMoving(workspace, 'Cards', async () => {
    const stored = room.take(bensWords(room), 'ben').then(
      () => 'kept',
      () => 'not kept',
    );
    // With no new place the room is closed. Its words then never reach the file, and `take`
    // rejects because the text differs from what was last saved.
    await rooms.follow(workspace, 'Cards', null);
    // In an object again: the write waits for the move to end, so the move must not wait for it.
    return { stored };
  });
  expect(await typed.stored).toBe('not kept');
});

// No room is there when the save begins, so none is held. The room opened during it has read the
// old menu, and is made to follow the file once the save is over.
test('whoever comes to a page while it is saved beside its room sees it as it is then', async () => {
  const rooms = new PageRooms();
  const room = await rooms.savedBy(workspace, 'Cards/Menu.html', async () => {
    const opened = await rooms.open(workspace, 'Cards/Menu.html');
    writeFileSync(file, RAISED);
    return opened;
  });
  expect(textOf(room)).toBe(RAISED);
});

test('whoever comes to the new place of a page while its folder gets another name is with the others', async () => {
  const rooms = new PageRooms();
  writeFileSync(file.replace('Menu', 'Wine'), MENU);
  const pages = ['Menu.html', 'Wine.html'];
  const before = await Promise.all(pages.map((name) => rooms.open(workspace, `Cards/${name}`)));
  renameSync(dirname(file), dirname(file).replace('Cards', 'Lists'));
  // No such page exists, so this opening fails. It must leave nothing behind that would answer for
  // the page of that name written further down.
  const late = rooms.open(workspace, 'Cards/Late.html').catch(() => 'not there');
  const followed = rooms.follow(workspace, 'Cards', 'Lists');
  // Asked for before `followed` has settled: the rooms stand under their new places from the
  // moment `follow` is called, while their `rel` is right only when it has ended.
  const after = await Promise.all(pages.map((name) => rooms.open(workspace, `Lists/${name}`)));
  expect(after.map((room, at) => room === before[at])).toEqual([true, true]);
  await followed;
  expect(before.map(({ rel }) => rel)).toEqual(pages.map((name) => `Lists/${name}`));
  expect(await late).toBe('not there');
  writeFileSync(file.replace('Cards/Menu', 'Lists/Late'), MENU);
  expect(textOf(await rooms.open(workspace, 'Lists/Late.html'))).toBe(MENU);
});

// Sixty made-up pages replace one another, and after each the room must equal the file to the
// letter.
test('a page that another program replaces is in the room as it is in the file, whatever has changed', async () => {
  const room = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  const dishes = ['Soup', 'Fish &amp; chips', '<b>Bread</b>', 'Cheese, 4 €', ''];
  // A fixed start gives the same pages in every run. The first step makes 28 × 48,271 = 1,351,588,
  // which leaves 4 when divided by 6, so the first page has 1 + 4 = 5 paragraphs.
  let seed = 28;
  const below = (most: number) => (seed = (seed * 48_271) % 2_147_483_647) % most;
  for (let turn = 0; turn < 60; turn++) {
    // All elements get their ids at once, or lose them.
    const id = (at: number) => (turn % 3 ? ` data-lumivex-ele-id="e${at}"` : '');
    const lines = Array.from(
      { length: 1 + below(6) },
      (_, at) => `<p${id(at)}>${dishes[below(5)]} ${below(3)}</p>`,
    );
    writeFileSync(file, lines.join(''));
    await room.followFile();
    expect(textOf(room), `turn ${turn}`).toBe(lines.join(''));
  }
});

test('a long page that another program replaces takes in what is typed while it is compared', async () => {
  const long = (price: string) => MENU.replaceAll('12 €', price) + `<p>Tart ${price}</p>`.repeat(8000);
  writeFileSync(file, long('3 €'));
  const room = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  // Made from the page with the old price, and taken while the comparison of 8,000 more paragraphs
  // is still to be done.
  const words = bensWords(room);
  writeFileSync(file, long('4 €'));
  await Promise.all([room.followFile(), room.take(words, 'ben')]);
  expect(textOf(room)).toBe(long('4 €').replace('Monday', 'Monday at four'));
});

/**
 * Joins the documents of all rooms given. What they have in common stands once, and a text that
 * two of them put in separately stands twice.
 */
function textOf(...rooms: PageRoom[]): string {
  const doc = new Y.Doc();
  for (const room of rooms) Y.applyUpdate(doc, room.state());
  return doc.getText(SHARED_TEXT).toString();
}

test('a page whose history would take minutes opens with what its file says', async () => {
  const doc = new Y.Doc();
  doc.getText(SHARED_TEXT).insert(0, 'x'.repeat(20_000));
  const history = Y.mergeUpdates([Y.encodeStateAsUpdate(doc), crowdedStart(doc, 20_000)]);
  // The room looks for its history under the hash of the page's path, so this one is found when
  // the page is opened.
  const name = createHash('sha256').update('Cards/Menu.html').digest('hex');
  writeFileSync(await workspace.store.appPath('rooms', name), history);
  const before = workedMs();
  const room = await PageRoom.open(workspace.store, 'Cards/Menu.html');
  // The history is given up and the room starts from the file: none of the 20,000 letters in it
  // may show.
  expect(textOf(room)).toBe(MENU);
  expect(workedMs() - before).toBeLessThan(2000);
});
