/*
 * Puts LocalStore to work on real folders and compares its answers with what then lies on the
 * disk. A fresh temporary folder holds the workspace and, beside it, what belongs to the world
 * outside; tests write past the store when they play another program. The store, its root and the
 * clock are shared variables set anew before each test, and the clock stands still until a test
 * moves it, which decides when a version is kept. Some tests put another store in place of the
 * first, to start without its memory or to let it expect changes by others.
 */
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { followedReferences } from './followed-references.ts';
import { LocalStore } from './local-store.ts';
import { VERSION_EVERY_MS, VERSIONS_KEPT } from './page-versions.ts';
import { RevisionConflict } from './write-fence.ts';

// vi.hoisted lifts this above the imports, so the helper is loaded before the modules of the
// store.
await vi.hoisted(() => import('../files/test-quick-disk.ts'));

/** Whether the disk takes "a" and "A" for two files. */
const LETTER_CASE_COUNTS = !existsSync(import.meta.filename.toUpperCase());

let outside: string;
let root: string;
let store: LocalStore;
let time: number;

beforeEach(() => {
  outside = mkdtempSync(join(tmpdir(), 'lumivex-'));
  // The folder isn't made here: the store has to cope without it, and one test puts a link in its
  // place.
  root = join(outside, 'workspace');
  time = 1_800_000_000_000;
  store = new LocalStore(root, {
    moveToTrash: async (path) => rmSync(path, { recursive: true }),
    now: () => time,
  });
});
afterEach(() => rmSync(outside, { recursive: true }));

/** Puts files into the workspace, or beside it with "../": each path holds its own name. */
function put(...paths: string[]): void {
  for (const path of paths) {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), path);
  }
}

/** All that a person sees: "Notes/ Notes/a.html". */
async function shown(): Promise<string> {
  const lines = (nodes: TreeNode[]): string[] =>
    nodes.flatMap(({ path, children }) => {
      const rel = path!.slice('~local/'.length);
      return children ? [`${rel}/`, ...lines(children)] : [rel];
    });
  return lines(await store.list('', 9)).join(' ');
}

describe('links lead nowhere', () => {
  test.each(['linked', 'linked/secret.html', 'Notes/file-link.html'])('%s', async (rel) => {
    put('../secrets/secret.html', 'Notes/a.html');
    symlinkSync(join(outside, 'secrets'), join(root, 'linked'));
    // Its target lies inside the workspace, and yet it is refused: what counts is that it is a
    // link, not where it leads.
    symlinkSync(join(root, 'Notes/a.html'), join(root, 'Notes/file-link.html'));
    const refusal = { message: 'links are not followed in the workspace folder', code: 'outside' };
    await expect(store.read(rel)).rejects.toMatchObject(refusal);
    await expect(store.write(rel, 'x')).rejects.toMatchObject(refusal);
    await expect(store.rename(rel, 'b')).rejects.toMatchObject(refusal);
    await expect(store.createFile(rel, 'new.html')).rejects.toMatchObject(refusal);
    expect(await shown()).toBe('Notes/ Notes/a.html');
    expect(readdirSync(join(outside, 'secrets'))).toEqual(['secret.html']);
  });

  test('the workspace folder itself may be one', async () => {
    mkdirSync(join(outside, 'disk'));
    symlinkSync(join(outside, 'disk'), root);
    await store.write('a.html', 'x');
    // A first save keeps no version, so the page stands alone, without the program's own folder.
    expect(readdirSync(join(outside, 'disk'))).toEqual(['a.html']);
  });
});

describe('saving', () => {
  test('is refused when someone else has written since', async () => {
    const first = await store.write('a.html', 'one');
    writeFileSync(join(root, 'a.html'), 'theirs');
    const refused = await store.write('a.html', 'mine', first).catch((error) => error);
    expect(refused).toBeInstanceOf(RevisionConflict);
    // The refusal carries the revision that lies there now. Whoever has dealt with the other text
    // can save again with it, as happens below.
    expect(refused.revision).toBe(await store.revision('a.html'));
    expect(await store.read('a.html')).toBe('theirs');
    expect(await store.write('a.html', 'both', refused.revision)).toBe(
      (await store.readWithRevision('a.html')).revision,
    );
  });

  test('is refused however soon someone else writes, and however alike', async () => {
    // “mine 100” and “hers 100” are equally long and follow each other at once, so neither the
    // size nor a coarse time of change tells them apart. Fifty rounds give an unlucky moment its
    // chance.
    for (let n = 100; n < 150; n++) {
      const revision = await store.write('a.html', `mine ${n}`);
      writeFileSync(join(root, 'a.html'), `hers ${n}`);
      await expect(store.write('a.html', `next ${n}`, revision)).rejects.toThrow(RevisionConflict);
    }
  });

  test('is refused when someone else writes while the save is on its way', async () => {
    const revision = await store.write('a.html', 'one');
    // The guard runs inside the save, and until then `revision` still fits. The conflict is
    // noticed all the same, so the file has to be compared after the guard has run.
    const guard = () => writeFileSync(join(root, 'a.html'), 'theirs');
    await expect(store.write('a.html', 'mine', revision, { guard })).rejects.toThrow(RevisionConflict);
    expect(await store.read('a.html')).toBe('theirs');
  });

  test.runIf(LETTER_CASE_COUNTS)(
    'happens one after the other for names that differ in letter case only',
    async () => {
      const revision = await store.write('a.html', 'one');
      // None is waited for, so all three are under way together. The first and the last start from
      // the same revision: if they didn't queue, both could find “one” in the file, and the later
      // would wipe out the earlier.
      const saves = [
        store.write('a.html', 'two', revision),
        store.write('A.html', 'other'),
        store.write('a.html', 'three', revision),
      ];
      const [second, , third] = await Promise.allSettled(saves);
      expect(second).toMatchObject({ status: 'fulfilled' });
      expect(third).toMatchObject({ reason: { revision: (second as PromiseFulfilledResult<string>).value } });
      expect(await store.read('a.html')).toBe('two');
    },
  );

  test('makes a page again that has disappeared', async () => {
    const revision = await store.write('Notes/a.html', 'one');
    rmSync(join(root, 'Notes'), { recursive: true });
    // The revision belongs to a file that is gone. There is nothing to overwrite, so this is no
    // conflict, and the folder is made again as well.
    await store.write('Notes/a.html', 'two', revision);
    expect(await store.read('Notes/a.html')).toBe('two');
  });

  test('under a fence lands on exactly the text that it was made from', async () => {
    const expectedSha = createHash('sha256').update('café').digest('hex');
    // With a fence a missing page is a conflict, unlike with the plain revision above: an edit
    // made from a text needs that text.
    await expect(store.write('a.html', 'edited', '', { expectedSha })).rejects.toThrow(RevisionConflict);
    await store.write('a.html', 'changed by hand');
    await expect(store.write('a.html', 'edited', '', { expectedSha })).rejects.toThrow(RevisionConflict);
    await store.write('a.html', 'café');
    const guard = () => {
      throw new Error('stopped');
    };
    await expect(store.write('a.html', 'edited', '', { expectedSha, guard })).rejects.toThrow('stopped');
    expect(await store.read('a.html')).toBe('<meta charset="utf-8">café');
    // The file now begins with a declaration that “café” lacks, yet the hash of the bare word
    // still fits: what the store itself has put in doesn't count against the edit.
    await store.write('a.html', 'edited', '', { expectedSha });
    expect(await store.read('a.html')).toBe('edited');
  });
});

test('a page with its pictures in it opens again however large it has become, and has its versions', async () => {
  const page = (words: string) => `<p>${words}<img src="data:image/png;base64,${'A'.repeat(40 * 2 ** 20)}">`;
  const first = await store.write('album.html', page('one'));
  await store.write('album.html', page('two'), first);
  // The texts are compared first and expect gets the answer alone, so a failure doesn't print
  // forty megabytes.
  expect((await store.readWithRevision('album.html')).text === page('two')).toBe(true);
  expect(await store.versions.times('album.html')).toHaveLength(1);
});

test('pages that another program has renamed, or whose folder it has, keep their versions', async () => {
  const open = () => new LocalStore(root, { moveToTrash: async () => {}, isOpenToOthers: true });
  const disk = open();
  for (const [rel, words] of Object.entries({ 'Clients/plan.html': 'p', 'one.html': 'o', 'two.html': 't' })) {
    const first = await disk.write(rel, words);
    await disk.write(rel, `${words} again`, first);
  }
  renameSync(join(root, 'Clients'), join(root, 'Customers'));
  // The two pages change names by way of a third: one.html now holds “t again” and two.html “o
  // again”. Both names are still taken, so a store that went by names would notice nothing.
  for (const [from, to] of [
    ['one', 'aside'],
    ['two', 'one'],
    ['aside', 'two'],
  ])
    renameSync(join(root, `${from}.html`), join(root, `${to}.html`));

  // This store has seen none of the renaming and must find it out from what the disk holds.
  const later = open();
  const followed: string[] = [];
  const moved = async (from: string, to: string) => {
    // The pause lets a second settle arrive while the first is still following the move.
    await setImmediate();
    followed.push(`${from} > ${to}`);
  };
  later.belongings.add({ name: 'comments', moved, replaced() {} });
  const versionsAt = async (rel: string) => {
    // Whoever opens a page asks for its words, its comments and its versions at once.
    await Promise.all([later.settle(rel), setImmediate().then(() => later.settle(rel))]);
    const times = await later.versions.times(rel);
    return Promise.all(times.map(async (time) => Buffer.from(await later.versions.read(rel, time)).toString()));
  };
  expect(await versionsAt('Customers')).toEqual([]);
  expect(await later.versions.times('Clients/plan.html')).toEqual([]);
  expect(await versionsAt('Customers/plan.html')).toEqual(['p']);
  expect([await versionsAt('one.html'), await versionsAt('two.html')]).toEqual([['t'], ['o']]);
  // Three pages have moved. Each was settled twice at once, and the second call must not report
  // the move again.
  expect(followed).toHaveLength(3);
});

test('whoever waits for a folder that has just got another name finds all that belongs to its pages', async () => {
  put('Club/plan.html', 'Other/plan.html');
  // Holds back the belonging, so that the file is already in its new place while what belongs to
  // it isn't.
  const { promise: arrival, resolve: arrive } = Promise.withResolvers<void>();
  const followed: string[] = [];
  const moved = async (_from: string, to: string) => {
    await arrival;
    followed.push(to);
  };
  store.belongings.add({ name: 'comments', moved, replaced() {} });
  const renamed = store.rename('Club', 'Team');
  await expect.poll(() => existsSync(join(root, 'Team/plan.html'))).toBe(true);
  // A page outside the renamed folder isn't kept waiting; if it were, the test would hang here,
  // since `arrive` is called later.
  await store.followed('Other/plan.html');
  const waits = ['Team/plan.html', 'Club/plan.html', 'Team'].map((rel) =>
    store.followed(rel).then(() => followed.length),
  );
  // Five turns let a wait that ends too soon write down 0 before the belonging has arrived.
  for (let turns = 0; turns < 5; turns++) await setImmediate();
  arrive();
  expect(await Promise.all(waits)).toEqual([1, 1, 1]);
  await renamed;
  await store.followed('Team');
});

test('pages whose folder another program has renamed keep their versions, also when one of their links is written first', async () => {
  store = new LocalStore(root, { moveToTrash: async () => {}, isOpenToOthers: true });
  store.belongings.add(followedReferences(store));
  put('sea.png');
  const first = await store.write('Clients/plan.html', '<p>one');
  await store.write('Clients/plan.html', '<img src="../sea.png">', first);
  renameSync(join(root, 'Clients'), join(root, 'Customers'));
  // Renaming the picture rewrites the link, and a save puts a new file in the page's place. If the
  // folder's new name weren't noticed before that, the file by which the page can be known again
  // would be gone, and its versions would stay behind at Clients.
  await store.rename('sea.png', 'bay.png');
  expect(await store.read('Customers/plan.html')).toBe('<img src="../bay.png">');
  await store.settle('Customers/plan.html');
  const [oldest] = await store.versions.times('Customers/plan.html');
  expect(Buffer.from(await store.versions.read('Customers/plan.html', oldest!)).toString()).toBe('<p>one');
});

test('pages that another program has replaced are opened without a look at all files for each', async () => {
  store = new LocalStore(root, { moveToTrash: async () => {}, isOpenToOthers: true });
  const pages = Array.from({ length: 30 }, (_, n) => `${n}.html`);
  for (const page of pages) await store.write(page, 'one');
  for (const page of pages) {
    put('next');
    renameSync(join(root, 'next'), join(root, page));
  }
  const list = vi.spyOn(store, 'list');
  for (const page of pages) await store.settle(page);
  // A look of its own for each of the thirty pages would call list at least thirty times; the
  // pages have to share it.
  expect(list.mock.calls.length).toBeLessThan(10);
});

test('a page that is opened the moment it has moved leads where it led', async () => {
  store = new LocalStore(root, { moveToTrash: async () => {}, isOpenToOthers: true });
  store.belongings.add(followedReferences(store));
  put('Team/Old/a.txt', 'index.html');
  await store.write('Clients/plan.html', '<a href="../index.html">Home</a>');
  let isMoving = true;
  const opening = (async () => {
    // Asks for the page at its new place on each turn while the move runs, so calls can fall
    // between the file's arrival and the mending of its links.
    for (; isMoving; await setImmediate()) await store.settle('Team/Old/plan.html');
  })();
  await store.relocate('Clients/plan.html', 'Team/Old/plan.html');
  isMoving = false;
  await opening;
  // The page lies one folder deeper than before, hence one more “../”. Mending it twice or not at
  // all would lead elsewhere.
  expect(await store.read('Team/Old/plan.html')).toBe('<a href="../../index.html">Home</a>');
});

test('a page that another part of the program has moved keeps its versions', async () => {
  const first = await store.write('Clients/plan.html', '<p>one');
  await store.write('Clients/plan.html', '<p>two', first);
  mkdirSync(join(root, 'Team'));
  renameSync(join(root, 'Clients/plan.html'), join(root, 'Team/plan.html'));
  await store.followPlaced('Clients/plan.html', 'Team/plan.html', 'move');
  const times = await Promise.all(
    ['Clients', 'Team'].map((folder) => store.versions.times(`${folder}/plan.html`)),
  );
  expect(times.map(({ length }) => length)).toEqual([0, 1]);
});

test('a file that takes the place of a page leaves all its words among the versions', async () => {
  // The clock stands still: saving “second” keeps “first”, but “third” comes too soon after that
  // to keep “second”.
  for (const words of ['first', 'second', 'third']) await store.write('page.html', words);
  const brought = join(outside, 'brought.html');
  writeFileSync(brought, 'other');
  await store.takeIn(brought, '', 'page.html', { replace: true });
  expect(readFileSync(join(root, 'page.html'), 'utf8')).toBe('other');
  const kept = join(root, '.lumivex/versions', readdirSync(join(root, '.lumivex/versions'))[0]!);
  // By the clock “third” would be too soon for a version as well. A file that takes the page's
  // place keeps it regardless of the interval.
  expect(readdirSync(kept).map((name) => readFileSync(join(kept, name), 'utf8'))).toContain('third');
});

test.each([null, '!comments\n'])(
  'git passes over what the program keeps; a list of its person stays: %j',
  async (own) => {
    put('page.html');
    if (own) put('.lumivex/.gitignore');
    if (own) writeFileSync(join(root, '.lumivex/.gitignore'), own);
    await store.appPath('comments', 'a.json');
    expect(readFileSync(join(root, '.lumivex/.gitignore'), 'utf8')).toBe(own ?? '*\n');
  },
);

test('versions hold what a page was, one in a while and the newest only', async () => {
  const versions = (): string[] => {
    // The versions of a page lie under its own folder's name, with dots before the page's name,
    // and path.txt says which page they belong to.
    const path = join(root, '.lumivex/versions/Notes/..a.html');
    expect(readFileSync(join(path, 'path.txt'), 'utf8')).toBe('Notes/a.html');
    return readdirSync(path)
      .filter((name) => name.endsWith('.html'))
      .sort()
      .map((name) => readFileSync(join(path, name), 'utf8'));
  };
  await store.write('Notes/a.html', '');
  // Saving over an empty page keeps nothing, so the app folder isn't even made.
  await store.write('Notes/a.html', 'first');
  expect(existsSync(join(root, '.lumivex'))).toBe(false);
  await store.write('Notes/a.html', 'second');
  // One millisecond short of the interval since “first” was kept, so “second” is passed over.
  time += VERSION_EVERY_MS - 1;
  await store.write('Notes/a.html', 'third');
  expect(versions()).toEqual(['first']);
  for (let n = 0; n < VERSIONS_KEPT; n++) {
    time += VERSION_EVERY_MS;
    await store.versions.keepVersion('Notes/a.html', Buffer.from(`state ${n}`), time);
  }
  expect(versions()).toHaveLength(VERSIONS_KEPT);
  // With “first” there was one more than may be kept, and “state 0” had to go: the very first
  // version stays, and the oldest after it makes room.
  expect(versions().slice(0, 2)).toEqual(['first', 'state 1']);
});

test('versions are kept also after the clock was ahead for a while', async () => {
  const save = async (text: string, later: number) => {
    time += later;
    await store.write('a.html', text);
  };
  const held = async () => {
    const times = await store.versions.times('a.html');
    return Promise.all(times.map(async (one) => `${Buffer.from(await store.versions.read('a.html', one))}`));
  };
  put('a.html', 'a');
  await save('b', 2 * 3600_000);
  // The clock falls back by two hours. Waiting until it has caught up would leave that time
  // without versions, so “b” is kept all the same.
  await save('c', -2 * 3600_000);
  expect(await held()).toEqual(['a.html', 'b']);
  // This comes one second after “b” was kept, so “c” is left out.
  await save('d', 1000);
  store = new LocalStore(root, { now: () => time, moveToTrash: async () => {} });
  // Saving “e” keeps “d”; “f” comes half an interval later and passes “e” by; “g” completes the
  // interval and keeps “f”.
  for (const text of 'efg') await save(text, VERSION_EVERY_MS / 2);
  expect(await held()).toEqual(['a.html', 'b', 'd', 'f']);
});

test('versions with large pictures in them don’t fill the disk', async () => {
  const keep = (bytes: number) => store.versions.keepAlways('a.html', Buffer.alloc(bytes, 'a'), time++);
  for (let n = 0; n < 60; n++) await keep(1);
  const [folder] = readdirSync(join(root, '.lumivex/versions'));
  // truncateSync lengthens files too, so each counts as 200 million bytes without anybody writing
  // them.
  for (const kept of await store.versions.times('a.html'))
    truncateSync(join(root, '.lumivex/versions', folder!, `${kept}.html`), 200_000_000);
  await keep(6_000_000);
  // The newest fifty, the first one, and a gigabyte of others.
  expect(await store.versions.times('a.html')).toHaveLength(56);
});

describe('old pages', () => {
  // The declaration is 25 bytes long, so latin.subarray(25) below is the same page without it.
  const latin = Buffer.from('<meta charset=iso-8859-1><p>caf\xe9', 'latin1');
  const xhtml = Buffer.from('<?xml version="1.0" encoding="ISO-8859-1"?><p>caf\xe9', 'latin1');
  const hex = (bytes: string) => Buffer.from(bytes.replaceAll(' ', ''), 'hex');
  // By the measure of likelyEncoding, “café” has one run of one byte beyond ASCII, and 1 < 1 × 2
  // means western Europe. “Привет, как дела” has 13 such bytes in three runs, which is not below
  // 6, so the letters are weighed: 12 of 13 are common ones, all but the capital П, far above the
  // 0.4 that is asked for.
  test.each([
    ['in another encoding say what they will be written in', latin, '<meta charset=utf-8><p>café'],
    ['without a declaration are read as browsers read them', latin.subarray(25), '<p>café'],
    ['with a byte order mark begin with their text', Buffer.from('\uFEFF<!doctype html>'), '<!doctype html>'],
    ['in UTF-16 are pages too', Buffer.from('\uFEFF<p>é', 'utf16le'), '<p>é'],
    ['in XHTML may name it in their first line', xhtml, '<?xml version="1.0" encoding="UTF-8"?><p>café'],
    // "Привет, как дела" in windows-1251 and KOI8-R, and "これはペンです" in Shift JIS.
    ['in Russian are known by their letters', hex('cff0e8e2e5f2 2c20 eae0ea 20 e4e5ebe0'), 'Привет, как дела'],
    ['in older Russian too', hex('f0d2c9d7c5d4 2c20 cbc1cb 20 c4c5ccc1'), 'Привет, как дела'],
    ['in Japanese as well', hex('82b182ea82cd83798393 82c582b7'), 'これはペンです'],
  ])('%s', async (_what, bytes, text) => {
    put('a.html');
    writeFileSync(join(root, 'a.html'), bytes);
    expect(await store.read('a.html')).toBe(text);
    expect(readFileSync(join(root, 'a.html'))).toEqual(bytes);
  });
});

// Pure ASCII such as “tea” reads alike in both encodings, so the old declaration stays. In “café”
// the é turns the page to UTF-8, and the declaration has to follow. A page that was UTF-8 already,
// by its mark or its bytes, gets none.
test.each([
  // What was there, what is saved, and what the file holds then.
  ['<meta charset="iso-8859-1"><p>cafe', '<meta charset="iso-8859-1"><p>café', '<meta charset="utf-8"><p>café'],
  [
    '<meta charset="iso-8859-1"><p>cafe',
    '<meta charset="iso-8859-1"><p>tea',
    '<meta charset="iso-8859-1"><p>tea',
  ],
  ['<head></head><p>caf\xe9', '<head></head><p>café жу', '<head><meta charset="utf-8"></head><p>café жу'],
  ['<!doctype html><p>cafe', '<!doctype html><p>café', '<!doctype html><meta charset="utf-8"><p>café'],
  ['\xef\xbb\xbf<p>caf\xc3\xa9', '<p>café!', '\uFEFF<p>café!'],
  ['<p>caf\xc3\xa9', '<p>café!', '<p>café!'],
  [
    '<?xml version="1.0" encoding="latin1"?><html><head></head>',
    '<?xml version="1.0" encoding="latin1"?><html><head></head>é',
    '<?xml version="1.0" encoding="UTF-8"?><html><head></head>é',
  ],
])('a page says what it is written in: %j saved as %j', async (before, text, after) => {
  put('a.html');
  // latin1 writes one byte for each character, so “\xc3\xa9” becomes the two bytes of é in UTF-8.
  writeFileSync(join(root, 'a.html'), before, 'latin1');
  // The second save is made from the same text, which doesn't know of the declaration.
  for (let save = 0; save < 2; save++) {
    const revision = await store.write('a.html', text);
    expect(readFileSync(join(root, 'a.html'), 'utf8')).toBe(after);
    expect(revision).toBe((await store.readWithRevision('a.html')).revision);
  }
});

test('a page in UTF-16 stays one', async () => {
  for (const isBig of [false, true]) {
    const bytes = (text: string) => {
      const little = Buffer.from(`\uFEFF${text}`, 'utf16le');
      return isBig ? little.swap16() : little;
    };
    put('a.html');
    writeFileSync(join(root, 'a.html'), bytes('<p>café'));
    await store.write('a.html', '<p>café au lait');
    expect(readFileSync(join(root, 'a.html'))).toEqual(bytes('<p>café au lait'));
  }
});

test('an old page that names no encoding keeps it, and differs by the words that were typed', async () => {
  put('a.html');
  // \x93 and \x94 are the curly quotes of windows-1252; in strict Latin-1 they would be control
  // characters.
  writeFileSync(join(root, 'a.html'), '<p>caf\xe9 \x93x\x94', 'latin1');
  const { text, revision } = await store.readWithRevision('a.html');
  expect(text).toBe('<p>café “x”');
  const next = await store.write('a.html', text.replace('x', 'naïve'), revision);
  // Every letter of “naïve” exists in the old encoding, so the file needs neither UTF-8 nor a
  // declaration.
  expect(readFileSync(join(root, 'a.html'), 'latin1')).toBe('<p>caf\xe9 \x93na\xefve\x94');
  expect(next).toBe((await store.readWithRevision('a.html')).revision);
});

test.each([
  ['an old encoding', Buffer.from('caf\xe9 \x93x\x94\r\n', 'latin1'), 'café “x”\r\n'],
  ['a mark at its beginning', Buffer.from('\uFEFFcafé x'), 'café x'],
  ['two bytes for each letter', Buffer.from('\uFEFFcafé x', 'utf16le'), 'café x'],
  ['the same, the other way round', Buffer.from('\uFEFFcafé x', 'utf16le').swap16(), 'café x'],
])('a text file with %s keeps it, and differs by the words that were typed', async (_, before, words) => {
  put('a.txt');
  const path = join(root, 'a.txt');
  writeFileSync(path, before);
  const { text, revision } = await store.readWithRevision('a.txt');
  expect(text).toBe(words);
  const next = await store.write('a.txt', text.replace('x', 'naïve'), revision);
  expect(await store.readWithRevision('a.txt')).toEqual({ text: words.replace('x', 'naïve'), revision: next });
  // Back to the first words, and the file is the same byte for byte, with its mark or its line
  // ending.
  await store.write('a.txt', words, next);
  expect(readFileSync(path)).toEqual(before);
  // windows-1252 has no Cyrillic, so the file in the old encoding can't stay in it; no letter may
  // be lost over that.
  await store.write('a.txt', 'жу');
  expect(await store.read('a.txt')).toBe('жу');
});

test('a listing leaves out what is hidden and stops at its budget, over all levels', async () => {
  put('b.html', 'Z/one', 'Z/two', 'a.html', '.hidden', '.lumivex/x', 'cafe\u0301/e\u0301.html');
  // Folders come before files, and the order isn't that of the character codes: “café” stands
  // before “Z”, though Z has the smaller code.
  expect(await shown()).toBe('café/ café/é.html Z/ Z/one Z/two a.html b.html');
  // On the disk the accent is a character of its own after the e; the name with é as one letter
  // still finds the file.
  expect(await store.read('café/é.html')).toBe('cafe\u0301/e\u0301.html');
  const count = (nodes: TreeNode[]): number =>
    nodes.reduce((sum, node) => sum + 1 + count(node.children ?? []), 0);
  // Seven items could be listed; the budget counts folders and what they hold together.
  expect(count(await store.list('', 9, 5))).toBe(5);
  expect(await store.list('nowhere')).toEqual([]);
});

test.each([
  ['paren', ['plan.html'], 'plan.html', 'plan (2).html'],
  ['paren', ['a.b.html', 'a.b (2).html'], 'a.b.html', 'a.b (3).html'],
  ['plain', ['plan.html'], 'plan.html', 'plan-2.html'],
  ['plain', ['plan'], 'plan', 'plan-2'],
  ['plain', [], 'plan', 'plan'],
] as const)('a free name in the style %s beside %j for %s: %s', async (style, taken, wanted, free) => {
  put(...taken);
  expect(await store.uniqueName('', wanted, style)).toBe(free);
});

test('what stands behind the dot in a folder’s name is no ending: its number comes last', async () => {
  put('2. Quarter/a', '15.01.2026/a', '../15.01.2026/b');
  const wishes = { ensureUnique: true, uniqueStyle: 'paren' } as const;
  // Were the dot taken for the start of an ending, this would be “2 (2). Quarter”.
  expect(await store.createFolder('', '2. Quarter', wishes)).toBe('2. Quarter (2)');
  expect(await store.importFrom([join(outside, '15.01.2026')], '')).toEqual(['15.01.2026 (2)']);
});

test('two new files that want one name at once both get their own', async () => {
  const make = () => store.createFile('Notes', 'New.html', { ensureUnique: true, content: 'x' });
  const made = await Promise.all([make(), make(), make()]);
  expect(made.map(({ rel }) => rel).sort()).toEqual(['Notes/New-2.html', 'Notes/New-3.html', 'Notes/New.html']);
  // Without ensureUnique the file that is there is the answer: `created` is false, and its text
  // stays “x”.
  expect(await store.createFile('Notes', 'New.html', { content: 'y' })).toEqual({
    rel: 'Notes/New.html',
    created: false,
  });
  expect(await store.read('Notes/New.html')).toBe('x');
});

test('two copies of one folder that are made at once are two whole ones', async () => {
  put('Notes/a.html', 'Notes/b/c.html');
  const copy = () => store.copy('Notes', 'Copy', { ensureUnique: true });
  const copies = await Promise.all([copy(), copy(), copy()]);
  expect(new Set(copies.map(({ rel, leftOut }) => `${rel}: ${leftOut}`))).toEqual(
    new Set(['Copy: 0', 'Copy (2): 0', 'Copy (3): 0']),
  );
  for (const { rel } of copies) expect(readdirSync(join(root, rel)).sort()).toEqual(['a.html', 'b']);
});

describe('renaming and moving', () => {
  const taken = 'An item with that name already exists';
  test.each<[string, (s: LocalStore) => Promise<unknown>, string]>([
    ['rename', (s) => s.rename('Notes', 'Ideas'), 'Ideas/ Ideas/a.html Old/ Old/a.html'],
    ['rename in letter case', (s) => s.rename('Notes/a.html', 'A.html'), 'Notes/ Notes/A.html Old/ Old/a.html'],
    ['rename to the same name', (s) => s.rename('Notes', 'Notes'), 'Notes/ Notes/a.html Old/ Old/a.html'],
    ['rename onto another', (s) => s.rename('Notes', 'Old'), taken],
    ['rename what is gone', (s) => s.rename('None', 'New'), 'Nothing is there'],
    ['rename the workspace', (s) => s.rename('', 'New'), 'cannot write the workspace itself'],
    ['move', (s) => s.move('Notes', 'Old'), 'Old/ Old/Notes/ Old/Notes/a.html Old/a.html'],
    ['move to where it is', (s) => s.move('Old/a.html', 'Old'), 'Notes/ Notes/a.html Old/ Old/a.html'],
    ['move onto another', (s) => s.move('Notes/a.html', 'Old'), taken],
    ['move into itself', (s) => s.move('Notes', 'Notes'), 'cannot move a folder into itself'],
    ['move into a file', (s) => s.move('Notes', 'Old/a.html'), 'destination is not a folder'],
    ['throw away', (s) => s.trash('Notes'), 'Old/ Old/a.html'],
    ['throw the workspace away', (s) => s.trash(''), 'cannot write the workspace itself'],
    ['copy', (s) => s.copy('Notes', 'Old/N'), 'Notes/ Notes/a.html Old/ Old/N/ Old/N/a.html Old/a.html'],
    [
      'copy into itself',
      (s) => s.copy('Notes', 'Notes/N'),
      'Notes/ Notes/N/ Notes/N/a.html Notes/a.html Old/ Old/a.html',
    ],
  ])('%s', async (_what, step, outcome) => {
    put('Notes/a.html', 'Old/a.html');
    // Turns a refusal into its message and success into null, so that one column can hold either
    // the message or the tree that remains.
    const refusal = await step(store).then(
      () => null,
      (error) => error.message,
    );
    expect(refusal ?? (await shown())).toBe(outcome);
  });

  test.runIf(LETTER_CASE_COUNTS)('a change of letter case never overwrites another file', async () => {
    // A new name that differs in case alone would on many disks mean the item itself; here it is
    // another file, so the name is taken.
    put('plan.html', 'Plan.html');
    await expect(store.rename('plan.html', 'Plan.html')).rejects.toThrow(taken);
    expect(await store.read('Plan.html')).toBe('Plan.html');
  });

  test('a save on its way to the new name is not lost', async () => {
    put('a.html');
    const save = store.write('b.html', 'saved');
    // The save has begun but hasn't been waited for, so b.html may not be on the disk yet. The
    // rename has to queue behind it, or it could find the name free.
    await expect(store.rename('a.html', 'b.html')).rejects.toThrow(taken);
    await save;
    expect(await store.read('b.html')).toBe('saved');
  });
});

describe('importing', () => {
  test('copies what is visible and takes free names', async () => {
    put('Site/x', '../Site/index.html', '../Site/.git/config', '../Site/media/a.png', '../b.html');
    symlinkSync(join(outside, 'b.html'), join(outside, 'Site/link.html'));
    const sources = ['Site', 'missing', 'b.html', '.hidden'].map((name) => join(outside, name));
    // Left out are .git, the link and the sources that aren't there; the names answered keep the
    // order of the sources.
    expect(await store.importFrom(sources, '')).toEqual(['Site (2)', 'b.html']);
    expect(await shown()).toBe(
      'Site/ Site/x Site (2)/ Site (2)/media/ Site (2)/media/a.png Site (2)/index.html b.html',
    );
  });

  test('a folder that holds the workspace comes without it', async () => {
    put('../b.html', 'a.html');
    // The copy goes into a folder inside its own source, so it would meet itself again if the
    // workspace weren't left out.
    const [copy] = await store.importFrom([outside], '');
    expect(await shown()).toBe(`${copy}/ ${copy}/b.html a.html`);
  });

  test('stops at its limits and names only what is there', async () => {
    put('../one', '../two', '../three');
    const sources = ['one', 'two', 'three'].map((name) => join(outside, name));
    expect(await store.importFrom(sources, 'New', { maxFiles: 2 })).toEqual(['New/one', 'New/two']);
    // “../one” and “../two” are six bytes each, so the second would make 12, over the limit of 7.
    expect(await store.importFrom(sources, 'Small', { maxBytes: 7 })).toEqual(['Small/one']);
  });
});

test('the app folder takes only plain names', async () => {
  expect(await store.appPath('attachments', '.text')).toBe(join(root, '.lumivex/attachments/.text'));
  // An empty name would mean the folder itself and “..” the one above it; both kinds of slash are
  // refused, whatever the system.
  for (const segment of ['', '..', 'a/b', 'a\\b', 'a\0'])
    await expect(store.appPath('data', segment)).rejects.toThrow('bad app path');
});
