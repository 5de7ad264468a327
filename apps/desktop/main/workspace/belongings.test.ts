// What belongs to a page of this computer, whose deleted files are in the system's trash.
import {
  chmodSync,
  chownSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LocalComments } from '../comments/local-comments.ts';
import { whenFollowed } from '../local-api/when-followed.ts';
import { ShareRecords } from '../private-share/records.ts';
import { Belongings } from './belongings.ts';
import { LocalStore } from './local-store.ts';

/**
 * User and group for the copy test when the tests run as user 0: it hands the folders to this one
 * and acts as it, because user 0 would read a folder of mode 0 all the same.
 */
const NOBODY = 65_534;

let root: string;
/**
 * One place and not a folder of many: each deleted item is renamed to exactly this path. A test
 * that deletes more than once has to bring back, move away or give up what lies here.
 */
let trash: string;
let store: LocalStore;
let comments: LocalComments;

beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-belongings-'));
  [root, trash] = [join(folder, 'work'), join(folder, 'trash')];
  mkdirSync(root);
  store = new LocalStore(root, { moveToTrash: async (path) => renameSync(path, trash) });
  comments = new LocalComments({ store, viewer: () => ({ id: 'ann', name: 'Ann' }) });
  // Comments hear of moves only through this, so a test that puts another store in place has to
  // make new comments and add them again.
  store.belongings.add(comments.belonging);
});
afterEach(() => rmSync(join(root, '..'), { recursive: true, force: true }));

/** What a page has: its comments, and what it was. */
async function found(page: string): Promise<string[]> {
  // Bodies of comments come first, then earlier texts in the order of their times. The present
  // text isn't among them: after `make('A.html')` this is 'about A.html' and 'first A.html', while
  // 'second' is only in the file.
  const { comments: said } = await comments.list(page);
  const times = await store.versions.times(page);
  const texts = times.map(async (time) => Buffer.from(await store.versions.read(page, time)).toString());
  return [...said.map(({ body }) => body), ...(await Promise.all(texts))];
}

/**
 * It takes two writes, since a text is a version only once another has replaced it. Both the first
 * text and the comment say the name that the page had at this moment, which shows after any number
 * of moves whose they were.
 */
async function make(page: string): Promise<void> {
  await store.write(page, `first ${page}`);
  await store.write(page, 'second');
  await comments.create(page, { body: `about ${page}` });
}

test('a page that comes back from the trash has all that it had; a new one of its name has nothing', async () => {
  await make('Plan.html');
  await store.trash('Plan.html');
  // The file goes back straight on the disk, so no call tells the store of it. Its comment and its
  // version have to be there again all the same.
  renameSync(trash, join(root, 'Plan.html'));
  expect(await found('Plan.html')).toEqual(['about Plan.html', 'first Plan.html']);
  await store.trash('Plan.html');
  await store.createFile('', 'Plan.html', { content: 'new' });
  expect(await found('Plan.html')).toEqual([]);
  await make('Draft.html');
  await store.trash('Plan.html');
  await store.rename('Draft.html', 'Plan.html');
  expect(await found('Plan.html')).toEqual(['about Draft.html', 'first Draft.html']);
});

test('who makes a page under a name that has just become free takes nothing from the renamed one, however long links take', async () => {
  const links = Promise.withResolvers<void>();
  const answers: string[] = [];
  const moved = (from: string, to: string) => void answers.push(`${from} > ${to}`);
  // 'answers' has no `replaced`, so a new page at New.html reaches its `moved` too, with a place
  // aside as the target. 'links' has an empty one, so only moves wait for its promise.
  store.belongings.add(
    { name: 'links', turn: 'late', moved: () => links.promise, replaced() {} },
    { name: 'answers', moved },
  );
  await make('New.html');
  const renaming = store.rename('New.html', 'June.html');
  // New.html is free only once the file lies at June.html. The rename itself can't be awaited
  // here, as 'links' still holds it.
  await expect.poll(() => store.exists('June.html')).toBe(true);
  await store.createFile('', 'New.html');
  links.resolve();
  await renaming;
  // Two answers may begin with New.html: the move to June.html, and the one that clears the name
  // for the new page. The move has to come first, or what the renamed page had would go aside with
  // the other.
  expect(answers.find((answer) => answer.startsWith('New.html'))).toBe('New.html > June.html');
});

// The last column is where the renamed page is in the end. It is June.html, unless the second step
// takes that very page back to New.html.
test.each<[string, () => Promise<unknown>, string]>([
  ['makes a page of the old name', () => store.createFile('', 'New.html'), 'June.html'],
  ['gives another page the old name', () => store.rename('Draft.html', 'New.html'), 'June.html'],
  ['takes the new name back', () => store.rename('June.html', 'New.html'), 'New.html'],
])('who renames a page and at once %s leaves it all that it had', async (_what, next, place) => {
  const room = Promise.withResolvers<void>();
  // Only the clearing of June.html waits, and at the first turn. So the file already lies there
  // while the belongings whose turn comes later haven't heard of the move.
  const replaced = (rel: string) => (rel === 'June.html' ? room.promise : undefined);
  store.belongings.add({ name: 'room', turn: 'first', moved() {}, replaced });
  await make('New.html');
  await make('Draft.html');
  const renaming = store.rename('New.html', 'June.html');
  await expect.poll(() => store.exists('June.html')).toBe(true);
  // Until it has all of its own, the rights to its old place hold, which may be private.
  expect(store.placeBefore('June.html')).toBe('New.html');
  const then = next();
  // Time for the second step to run ahead, if it didn't wait for the first. Without this pause the
  // room might open before that could do any harm.
  await setTimeout(50);
  // Left out where the page goes back to New.html, since June.html is then no longer where it
  // ends.
  if (place === 'June.html') expect(store.placeBefore('June.html')).toBe('New.html');
  room.resolve();
  await Promise.all([renaming, then]);
  expect(await found(place)).toEqual(['about New.html', 'first New.html']);
});

test('a new page has nothing of one that was deleted under its name before all of that had come there', async () => {
  const slow = Promise.withResolvers<void>();
  store.belongings.add({ name: 'slow', turn: 'first', moved: () => slow.promise, replaced() {} });
  await make('Draft.html');
  const renaming = store.rename('Draft.html', 'Plan.html');
  await expect.poll(() => store.exists('Plan.html')).toBe(true);
  // This and the making of the new page are awaited while 'slow' is still open, so both have to
  // end without it. What Draft.html had is then still on its way to a page that is already
  // deleted.
  await store.trash('Plan.html');
  const { rel } = await store.createFile('', 'Plan.html', { content: 'new' });
  const saying = whenFollowed(store, rel).then((page) => comments.create(page, { body: 'new' }));
  slow.resolve();
  await Promise.all([renaming, saying]);
  // If the late move ended at the path and not with the deleted page, 'about Draft.html' and
  // 'first Draft.html' would be here as well.
  expect(await found('Plan.html')).toEqual(['new']);
});

test('a new page keeps what it has, although somebody was just looking for the deleted one of its name', async () => {
  // The first turn holds the making of the page, the second whatever clears the name after that. A
  // third call would find no turn and throw, which `Belongings` only logs.
  const turns = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  let begun = 0;
  const replaced = () => turns[begun++]!.promise;
  store.belongings.add({ name: 'slow', turn: 'first', moved() {}, replaced });
  await make('Plan.html');
  await store.trash('Plan.html');
  const making = store.createFile('', 'Plan.html', { content: 'new' });
  await expect.poll(() => begun).toBe(1);
  // Begun while the new page is still being made, so it may have seen the name as that of a
  // deleted page. It ends only after the new comment is there, and must not put that aside.
  const looking = store.settle('');
  await setTimeout(20);
  turns[0]!.resolve();
  await making;
  await comments.create('Plan.html', { body: 'new' });
  turns[1]!.resolve();
  await looking;
  expect(await found('Plan.html')).toEqual(['new']);
});

test('who makes something under a name that is just becoming free hears where that is, and not what had the name', async () => {
  await store.createFile('', 'New.html');
  await store.createFolder('', 'Trip');
  const saved = Promise.withResolvers<void>();
  // The lock on New.html keeps the rename waiting until `saved` resolves. So the new page is asked
  // for while the name is still taken but about to be free.
  const saving = store.locked('New.html', () => saved.promise);
  const renaming = store.rename('New.html', 'June.html');
  await setTimeout(20);
  const making = store.createFile('', 'New.html');
  saved.resolve();
  await Promise.all([saving, renaming]);
  expect(await making).toEqual({ rel: 'New.html', created: true });
  const leave = async () => void (await store.rename('Trip', 'Sea'));
  // Stands in for the first call only: the folder leaves its name in the middle of `createFolder`,
  // after that has begun. The answer must then be the new 'Trip', and not 'Sea'.
  vi.spyOn(store, 'makeFoldersAbove').mockImplementationOnce(leave);
  expect(await store.createFolder('', 'Trip')).toBe('Trip');
});

test('an item that takes the place of one on its way into the trash has its own there', async () => {
  // Here the trash is a folder of the workspace itself, so a deleted page keeps a path at which
  // `found` can look.
  store = new LocalStore(root, { placeInTrash: (rel) => `.trash/${rel}` });
  comments = new LocalComments({ store, viewer: () => ({ id: 'ann', name: 'Ann' }) });
  store.belongings.add(comments.belonging);
  for (const folder of ['Old', 'New']) await make(`${folder}/Plan.html`);
  // Both begin at once, so New may come to the name Old while what belonged to the first Old is
  // still moving. Each text says its first folder, which shows whether the two were mixed.
  await Promise.all([store.trash('Old'), store.rename('New', 'Old')]);
  expect(await found('Old/Plan.html')).toEqual(['about New/Plan.html', 'first New/Plan.html']);
  expect(await found('.trash/Old/Plan.html')).toEqual(['about Old/Plan.html', 'first Old/Plan.html']);
});

test('what is made in a folder that most people still see under its old name comes into that folder', async () => {
  const told = Promise.withResolvers<void>();
  store.belongings.add({ name: 'people', turn: 'last', moved: () => told.promise, replaced() {} });
  await make('Trip/Plan.html');
  const renaming = store.rename('Trip', 'Trip 2026');
  const [early] = await Promise.all([
    store.createFile('Trip', 'Early.html'),
    store.createFolder('Trip', 'Sea'),
  ]);
  await expect.poll(() => store.exists('Trip 2026')).toBe(true);
  // The folder has moved on the disk, but 'people' hasn't been told, so a caller may still say
  // 'Trip'. The path is led on: 'Trip' and 'Late.html' give 'Trip 2026/Late.html'.
  expect((await store.createFile('Trip', 'Late.html')).rel).toBe('Trip 2026/Late.html');
  told.resolve();
  await renaming;
  // Its path isn't compared, as the page may have been made just before the move or just after.
  // What counts is that it ends in the renamed folder, and that no second 'Trip' is left.
  expect(early.created).toBe(true);
  expect((await store.list('Trip 2026')).map(({ name }) => name).sort()).toEqual([
    'Early.html',
    'Late.html',
    'Plan.html',
    'Sea',
  ]);
  expect(await store.exists('Trip')).toBe(false);
});

test('what is said of a page in the moment in which it comes is about that page', async () => {
  const room = Promise.withResolvers<void>();
  store.belongings.add({ name: 'room', turn: 'first', moved() {}, replaced: () => room.promise });
  const making = store.createFile('', 'Plan.html');
  await expect.poll(() => store.exists('Plan.html')).toBe(true);
  // The file can be seen before `createFile` has ended, so somebody may comment on it already.
  // `followed` makes that comment wait until the name is cleared; otherwise it would go aside with
  // what an earlier page had.
  const saying = store.followed('Plan.html').then(() => comments.create('Plan.html', { body: 'At once' }));
  await setTimeout(50);
  room.resolve();
  await Promise.all([making, saying]);
  expect(await found('Plan.html')).toEqual(['At once']);
});

test('who renames a folder to which thousands of pages lead waits some seconds for them, and nobody for what is its own', async () => {
  const links = Promise.withResolvers<void>();
  store.belongings.add({ name: 'links', turn: 'late', moved: () => links.promise, replaced() {} });
  await make('Logos/Plan.html');
  const renaming = store.rename('Logos', 'Pictures');
  await expect.poll(() => store.exists('Pictures')).toBe(true);
  // This resolves with 'links' still open: `Belongings.moved` calls `hasItsOwn` when it reaches
  // the first belonging whose turn is 'late', and all others have had theirs by then.
  await store.followed('Pictures');
  expect(await found('Pictures/Plan.html')).toEqual(['about Logos/Plan.html', 'first Logos/Plan.html']);
  // The rename answers although 'links' never resolved until here, so its wait has an end of its
  // own. `allWhole` has no such end, as the next lines show.
  expect(await renaming).toBe('Pictures');
  let hasEnded = false;
  const ended = store.allWhole().then(() => (hasEnded = true));
  await setTimeout(50);
  expect(hasEnded).toBe(false);
  links.resolve();
  await ended;
});

test('a page that is written under the name of one whose links still follow leaves that its own', async () => {
  store = new LocalStore(root, { moveToTrash: async () => {}, isOpenToOthers: true });
  comments = new LocalComments({ store, viewer: () => ({ id: 'ann', name: 'Ann' }) });
  store.belongings.add(comments.belonging);
  const links = Promise.withResolvers<void>();
  store.belongings.add({ name: 'links', turn: 'late', moved: () => links.promise, replaced() {} });
  await make('Plan.html');
  const renaming = store.rename('Plan.html', 'Plan 2025.html');
  await expect.poll(() => store.exists('Plan 2025.html')).toBe(true);
  await store.createFile('', 'Plan.html', { content: 'new' });
  // Plain writes, not only the making of the page, come while the old links are open and again
  // after they are done. None of them may bring the renamed page's comment back to Plan.html.
  await store.write('Plan.html', 'newer');
  links.resolve();
  await renaming;
  await store.settle('Plan.html');
  await store.write('Plan.html', 'newest');
  await store.settle('Plan.html');
  expect((await found('Plan 2025.html'))[0]).toBe('about Plan.html');
  expect((await comments.list('Plan.html')).comments).toEqual([]);
});

test('a page that comes back has its own again, whatever has been in its place since', async () => {
  const bring = (from: string) => renameSync(join(root, '..', from), join(root, 'Plan.html'));
  // Empties the one place in the trash, so that the next deleted page doesn't overwrite this one.
  // `bring` later puts either of them back without telling the store.
  const hide = (as: string) => renameSync(trash, join(root, '..', as));
  const opened = async (page: string) => {
    await store.settle(page);
    return found(page);
  };
  await make('Plan.html');
  await store.trash('Plan.html');
  hide('first');
  // The program's own new page, with the same words at first.
  await store.createFile('', 'Plan.html', { content: 'second' });
  // The same words don't make it the deleted page, because the program itself made this one as
  // new. Where another program writes them, they do count, as the next test shows.
  expect(await opened('Plan.html')).toEqual([]);
  await store.write('Plan.html', 'other');
  await comments.create('Plan.html', { body: 'about the other' });
  await store.trash('Plan.html');
  hide('other');
  bring('first');
  // After the program has been started anew.
  store = new LocalStore(root, { moveToTrash: async (path) => renameSync(path, trash) });
  comments = new LocalComments({ store, viewer: () => ({ id: 'ann', name: 'Ann' }) });
  store.belongings.add(comments.belonging);
  expect(await opened('Plan.html')).toEqual(['about Plan.html', 'first Plan.html']);
  await store.rename('Plan.html', 'Old plan.html');
  bring('other');
  // This page began as 'second' and was then written as 'other', so 'second' is its one earlier
  // text. It must not be taken for the first page, whose last text was 'second' too.
  expect(await opened('Plan.html')).toEqual(['about the other', 'second']);
  expect(await opened('Old plan.html')).toEqual(['about Plan.html', 'first Plan.html']);
});

test('what another program puts in the place of a deleted page has nothing of it, unless it is that page', async () => {
  // After `make` a page says 'second' and has 'first …' as its version. A file with either of
  // these texts counts as the page come back, and one with any other text as new.
  const put = [
    { folder: 'New', text: 'new', isBack: false },
    { folder: 'Same', text: 'second', isBack: true },
    { folder: 'Earlier', text: 'first Earlier/Plan.html', isBack: true },
  ];
  for (const { folder, text, isBack } of put) {
    const page = `${folder}/Plan.html`;
    await make(page);
    await store.trash(folder);
    // The next round deletes a folder as well, and a folder can't be renamed onto one that has
    // something in it.
    rmSync(trash, { recursive: true });
    mkdirSync(join(root, folder));
    writeFileSync(join(root, page), text);
    await store.settle(page);
    expect(await found(page)).toEqual(isBack ? [`about ${page}`, `first ${page}`] : []);
  }
  // A late save makes a deleted page again: it is still the same one.
  await make('Late.html');
  await store.trash('Late.html');
  await store.write('Late.html', 'typed on');
  await store.settle('Late.html');
  expect(await found('Late.html')).toContain('about Late.html');
});

test('a new page goes to nobody because an earlier one of its name did', async () => {
  const records = new ShareRecords(store);
  store.belongings.add(records.belonging);
  const about = { shareId: crypto.randomUUID(), side: 'sent', itemRel: 'Plan.html', title: 'Plan' } as const;
  const nothing = { root: '', owner: { userId: 'ann', name: 'Ann' }, recipients: [], base: {} };
  await records.save({ v: 1, ...about, ...nothing, createdAt: '', updatedAt: '' });
  await make('Plan.html');
  await store.trash('Plan.html');
  expect(await records.forItem('Plan.html')).toHaveLength(1);
  await store.createFile('', 'Plan.html');
  // The new page has no share, yet the record still exists: it went aside with the deleted page
  // and wasn't removed.
  expect([await records.forItem('Plan.html'), (await records.all()).length]).toEqual([[], 1]);
});

test('what can’t follow a page holds up nothing else, and follows it later', async () => {
  const heard: string[] = [];
  let isFull = true;
  store.belongings.add(
    {
      name: 'late',
      moved(from, to) {
        if (isFull) throw Object.assign(new Error('full'), { code: 'ENOSPC' });
        heard.push(`late ${from} ${to}`);
      },
      // Empty, so that making 'A/a.html' doesn't fall back to `moved` and add lines to `heard`.
      replaced() {},
    },
    { name: 'next', moved: (from, to) => void heard.push(`next ${from} ${to}`), replaced() {} },
  );
  await store.createFile('A', 'a.html');
  await store.rename('A', 'B');
  isFull = false;
  await store.rename('B', 'C');
  // 'late' fails at A to B and keeps that move. When B becomes C, the target of the kept move is
  // changed too, so it hears A to C first and then B to C. 'next' misses nothing meanwhile.
  expect(heard).toEqual(['next A B', 'late A C', 'late B C', 'next B C']);
});

test('comments follow a page although their file can’t be written', async () => {
  await store.createFolder('', 'Trips');
  await make('Plan.html');
  const folder = join(root, '.lumivex/comments');
  const [file] = readdirSync(folder);
  await store.rename('Plan.html', 'Budget.html');
  // As after a move on a full disk: the file has its new name, and still says the old one.
  const [moved] = readdirSync(folder);
  const text = readFileSync(join(folder, moved!), 'utf8');
  writeFileSync(join(folder, moved!), text.replace('"page":"Budget.html"', '"page":"Plan.html"'));
  expect(moved).not.toBe(file);
  // By its text the file is still about Plan.html, so removing that page's comments could take
  // those of Budget.html with them.
  await comments.removed('Plan.html');
  expect(await found('Budget.html')).toContain('about Plan.html');
  await store.relocate('Budget.html', 'Trips/Costs.html');
  const [again] = readdirSync(folder);
  const late = readFileSync(join(folder, again!), 'utf8').replace('Trips/Costs.html', 'Budget.html');
  writeFileSync(join(folder, again!), late);
  // The file now says Budget.html, which isn't in Trips. Whoever looked for the folder's pages by
  // that text alone would leave this one behind.
  await store.rename('Trips', 'Journeys');
  expect(await found('Journeys/Costs.html')).toContain('about Plan.html');
});

// Where letter case doesn't count in file names, this file is also found under its name in
// capitals. Both pages would be one there, so the test is left out.
test.runIf(!existsSync(import.meta.filename.toUpperCase()))(
  'pages whose names differ in letter case have a history each',
  async () => {
    await make('Plan.html');
    await store.write('plan.html', 'first plan.html');
    await store.write('plan.html', 'second');
    expect(await found('plan.html')).toEqual(['first plan.html']);
    expect(await found('Plan.html')).toEqual(['about Plan.html', 'first Plan.html']);
  },
);

test('what is replaced by somebody who hasn’t looked stays, and a program that saves every second pushes nothing out', async () => {
  const revision = await store.write('a.html', 'one');
  await store.write('a.html', 'typed by a person', revision);
  for (const text of ['blind 1', 'blind 2', 'blind 3']) await store.write('a.html', text);
  writeFileSync(join(root, 'a.html'), 'by another program');
  await store.write('a.html', 'blind 4');
  // 'typed by a person' stays when 'blind 1' replaces it. 'blind 1' and 'blind 2' were the
  // program's own blind saves and aren't kept. The text of another program is kept again, when
  // 'blind 4' replaces it.
  expect(await found('a.html')).toEqual(['one', 'typed by a person', 'by another program']);
});

test('of names that differ only in how an accent is stored, one is shown: the one that is opened', async () => {
  mkdirSync(join(root, 'Mac'));
  // Each file holds its own name, and the separate accents take more bytes: 15 against 13. So the
  // size in the list tells which of the two is shown.
  for (const name of ['re\u0301sume\u0301.html', 'résumé.html']) writeFileSync(join(root, 'Mac', name), name);
  const listed = await store.list('Mac');
  expect(listed.map(({ size }) => size)).toEqual([Buffer.byteLength(await store.read('Mac/résumé.html'))]);
  expect((await store.copy('Mac', 'Copy')).leftOut).toBe(1);
});

test('a copy says how many names it had to leave out, and one that fails leaves nothing', async () => {
  mkdirSync(join(root, 'Notes/deep'), { recursive: true });
  for (const name of ['a.html', 'Meeting: notes 12:30.html', 'con.html', '.hidden', 'deep/b?.html'])
    writeFileSync(join(root, 'Notes', name), name);
  expect((await store.copy('Notes', 'Copy')).leftOut).toBe(3);
  // 'deep' holds only 'b?.html', so that is the one left out here.
  expect((await store.copy('Notes/deep', 'Deep')).leftOut).toBe(1);
  const deep = join(root, 'Notes/deep');
  chmodSync(deep, 0);
  // An administrator may read everything.
  const isAdministrator = process.getuid?.() === 0;
  if (isAdministrator) {
    // The other user must be able to enter and write here, as `mkdtempSync` makes a folder for its
    // owner alone. 'deep' isn't handed over, so it stays closed.
    for (const path of [join(root, '..'), root, join(root, 'Notes')]) chownSync(path, NOBODY, NOBODY);
    process.seteuid!(NOBODY);
  }
  // The error's code becomes the value, so a failure doesn't end the test before the user and the
  // mode are put back. `afterEach` needs both to remove the folder.
  const copied = await store.copy('Notes', 'Half').catch(({ code }) => code);
  if (isAdministrator) process.seteuid!(0);
  chmodSync(deep, 0o755);
  expect([copied, existsSync(join(root, 'Half'))]).toEqual(['EACCES', false]);
});

test('where something can’t follow for long, thousands of moved items are soon done, and all follow once they can', async () => {
  const belongings = new Belongings(() => {});
  const places = new Set(Array.from({ length: 1000 }, (_, at) => `${at}.html`));
  let [tries, canFollow] = [0, false];
  belongings.add({
    name: 'marks',
    moved(from, to) {
      tries++;
      if (!canFollow) throw new Error('full');
      if (places.delete(from)) places.add(to);
    },
  });
  for (const place of [...places]) await belongings.moved(place, `Old/${place}`, true);
  // Each move tries at most 20 that wait, and then itself: 1 + 2 + … + 20 for the first twenty and
  // 21 for each of the other 980, which is 20,790. Without the limit it would be 500,500.
  expect(tries).toBeLessThan(25_000);
  // Still nothing can follow, but the targets of all that wait change: 5.html is now to go to
  // 'Older/5.html' and not to 'Old/5.html'.
  await belongings.moved('Old', 'Older', false);
  canFollow = true;
  // An unrelated move is enough. As no try fails any more, the limit is never reached and all that
  // waited is done in this one call.
  await belongings.moved('other', 'another', false);
  expect([...places].every((place) => place.startsWith('Older/'))).toBe(true);
  expect(belongings.isLate).toBe(false);
});
