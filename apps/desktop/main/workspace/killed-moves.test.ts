// Whenever the program is killed while an item moves, the next start finds the item with all that belongs to it: where it was, or where
// it was going.
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { LocalComments } from '../comments/local-comments.ts';
import { followedReferences } from './followed-references.ts';
import { itemsBelow } from './items-below.ts';
import { killedAfter, watchFiles } from './killed-program.ts';
import { LocalStore } from './local-store.ts';

const PAGES = ['Plan.html', 'Trips/index.html', 'Trips/Sea/index.html'];

/** Most of the time the disk would be waited for: one in memory is quicker. */
const DISK = existsSync('/dev/shm') ? '/dev/shm' : tmpdir();
/**
 * Each step works in a root of its own, and its changes are counted in its own async context, so
 * ten can be killed side by side without disturbing one another.
 */
const AT_ONCE = 10;

let folder: string;
let forgetFiles: () => void;

beforeAll(() => {
  forgetFiles = watchFiles();
});
afterAll(() => forgetFiles());
beforeEach(() => {
  folder = mkdtempSync(join(DISK, 'lx-killed-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** A start of the program on this computer. */
async function start(root: string) {
  const store = new LocalStore(root, {
    moveToTrash: async () => {},
    isOpenToOthers: true,
    begunMoves: `${root}-settings/begun-moves.json`,
  });
  const comments = new LocalComments({ store, viewer: () => ({ id: 'ann', name: 'Ann' }) });
  // Registered before takeUp, so that a move which is taken up again can bring the comments along
  // and mend the links.
  store.belongings.add(comments.belonging, followedReferences(store));
  await store.takeUp();
  return { store, comments };
}

async function fill(root: string): Promise<void> {
  const { store, comments } = await start(root);
  mkdirSync(join(root, 'Old/Sea'), { recursive: true });
  writeFileSync(join(root, 'sea.png'), 'waves');
  // The links run into Trips, out of it and within it. When the whole folder moves, the one from
  // Trips/Sea up to ../index.html stays right; when that index.html moves alone, it doesn't.
  const links = {
    'Plan.html': '<a href="Trips/index.html">Trips</a><img src="sea.png">',
    'Trips/index.html': '<a href="../Plan.html">Plan</a><img src="../sea.png"><a href="#top">Top</a>',
    'Trips/Sea/index.html': '<a href="../index.html">Up</a><img src="../../sea.png">',
  };
  for (const [page, html] of Object.entries(links)) {
    await store.write(page, `first ${page}`);
    // A second save, made from the first one's revision, leaves “first …” among the versions,
    // where found() reads it back as `began`.
    await store.write(page, html, (await store.revision(page))!);
    await comments.create(page, { body: `about ${page}` });
  }
  // Somebody has deleted a page that was called as one of these will be.
  await comments.create('Old/Trips/index.html', { body: 'about another one' });
}

/** What each page says and has, by its place. */
async function found(root: string): Promise<Record<string, unknown>> {
  // Looking begins with a start of its own, so what a killed run left half done is taken up before
  // anything is read.
  const { store, comments } = await start(root);
  const all: Record<string, unknown> = {};
  for (const page of [...PAGES, ...PAGES.map((page) => `Old/${page}`), 'Old/Sea/index.html']) {
    if (!(await store.exists(page))) continue;
    await store.settle(page);
    const [oldest] = await store.versions.times(page);
    all[page] = {
      html: readFileSync(join(root, page), 'utf8'),
      comments: (await comments.list(page)).comments.map(({ body }) => body),
      began: oldest && Buffer.from(await store.versions.read(page, oldest)).toString(),
    };
  }
  return all;
}

test.each([
  ['a folder goes where an earlier one was', (store: LocalStore) => store.relocate('Trips', 'Old/Trips')],
  [
    'a page goes into another folder',
    (store: LocalStore) => store.relocate('Trips/index.html', 'Old/Sea/index.html'),
  ],
])('%s', { timeout: 60_000 }, async (_what, move) => {
  const before = join(folder, 'before');
  await fill(before);
  const unmoved = await found(before);
  const whole = join(folder, 'whole');
  await fill(whole);
  await move((await start(whole)).store);
  const moved = await found(whole);
  // Both outcomes are allowed below, so they have to differ, or the check would prove nothing.
  expect(moved).not.toEqual(unmoved);

  const killed = async (step: number): Promise<boolean> => {
    const root = join(folder, `killed-${step}`);
    // The settings beside the workspace are not copied, so no begun move comes along.
    cpSync(before, root, { recursive: true });
    const { store } = await start(root);
    // The copies are other files.
    for (const page of PAGES) await store.settle(page);
    const hasEnded = await killedAfter(step, () => move(store));
    // The next one is in a hurry as well.
    await killedAfter((step * 7) % 40, () => start(root));
    // At step 6 the hurried start had 42 % 40 = 2 changes left. A recovery that was itself broken
    // off must still be finished by the start in found().
    const now = await found(root);
    const isUnmoved = JSON.stringify(now) === JSON.stringify(unmoved);
    expect(now, `killed before change ${step}`).toEqual(isUnmoved ? unmoved : moved);
    return hasEnded;
  };
  let steps = 0;
  // Rounds of ten go on until some run comes to its end, for from that step on there is nothing
  // left to interrupt.
  for (let hasEnded = false; !hasEnded; steps += AT_ONCE) {
    const runs = Array.from({ length: AT_ONCE }, (_, at) => killed(steps + at));
    hasEnded = (await Promise.all(runs)).includes(true);
  }
  // After two rounds `steps` is 20, so this asks for a third: a move of 19 changes or fewer would
  // have ended within steps 0 to 19.
  expect(steps).toBeGreaterThan(20);
});

test('a folder is copied whole, or nobody sees anything of it', { timeout: 60_000 }, async () => {
  const killed = async (step: number): Promise<boolean> => {
    const root = join(folder, `copied-${step}`);
    for (const page of ['a.html', 'b/c.html', 'b/d.png']) {
      mkdirSync(dirname(join(root, 'Trips', page)), { recursive: true });
      writeFileSync(join(root, 'Trips', page), page);
    }
    const { store } = await start(root);
    const hasEnded = await killedAfter(step, () => store.copy('Trips', 'Copy'));
    const copied = (await itemsBelow(store, 'Copy')).map(({ rel }) => rel);
    // The four are a.html, b, b/c.html and b/d.png; Copy itself isn't among them. Another number
    // would be a half-made copy in plain sight.
    expect(copied.length, `killed before change ${step}`).toBe((await store.exists('Copy')) ? 4 : 0);
    return hasEnded;
  };
  const ended = await Promise.all(Array.from({ length: 30 }, (_, step) => killed(step)));
  // Both answers must turn up, which shows that the thirty steps reach from a killed copy to a
  // finished one.
  expect(new Set(ended)).toEqual(new Set([false, true]));
});
