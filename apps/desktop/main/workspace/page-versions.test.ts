/*
 * Drives a PageVersions on a real temporary shelf, then compares what its methods report, or what
 * lies on the disk, with what each page should have. Every test gets a new shelf and instance, and
 * a shared clock that starts at 1. Most tests put versions there through one helper and read the
 * whole shelf back as text through another, so a move shows in the page name while the words still
 * tell the old one.
 */
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { placeInTrash } from '#shared/files/trash-wrapper.ts';
import { PageVersions } from './page-versions.ts';

let shelf: string;
let versions: PageVersions;
let time: number;

beforeEach(() => {
  shelf = join(mkdtempSync(join(tmpdir(), 'lx-versions-')), 'versions');
  versions = new PageVersions(async () => shelf);
  time = 1;
});
afterEach(() => rmSync(dirname(shelf), { recursive: true }));

/**
 * The content of each version is the path it was kept under. The times count up across pages, so
 * versions of two pages that are joined later can't have the same file name.
 */
async function keep(...pages: string[]): Promise<void> {
  for (const page of pages) await versions.keepAlways(page, Buffer.from(page), time++);
}

/** What has been kept of each page: "B/b: A/b" was kept under another name. */
async function all(): Promise<string[]> {
  const read = async (page: string) => {
    const texts = (await versions.times(page)).map((one) => versions.read(page, one));
    return `${page}: ${(await Promise.all(texts)).join(' ')}`;
  };
  // Sorted, as the order in which the disk lists folders must not matter.
  return (await Promise.all((await versions.pages()).map(read))).sort();
}

// Moves run from left to right, each written "from>to". In the case with an earlier save, A/a is
// kept at 1 and B/a at 3, so the joined B/a reads "A/a B/a". With A>A/B the deeper page must go
// first: A/B/a leaves for A/B/B/a before A/a takes its place.
test.each<[what: string, kept: string, moves: string, left: string[]]>([
  ['a page', 'A/a A/b', 'A/a>B/C/a', ['A/b: A/b', 'B/C/a: A/a']],
  [
    'a folder, and not what only begins like it',
    'A/a A/B/b Ab/a',
    'A>C',
    ['Ab/a: Ab/a', 'C/B/b: A/B/b', 'C/a: A/a'],
  ],
  ['folders that swap names', 'A/a B/a', 'A>C B>A C>B', ['A/a: B/a', 'B/a: A/a']],
  ['pages that swap names', 'a b', 'a>c b>a c>b', ['a: b', 'b: a']],
  ['a folder to which a save has come first', 'A/a A/b B/a', 'A>B', ['B/a: A/a B/a', 'B/b: A/b']],
  ['a page and a folder of one name', 'A A/a', 'A>B', ['B/a: A/a', 'B: A']],
  ['a folder into a new one of its old name', 'A/a A/B/a', 'A>A/B', ['A/B/B/a: A/B/a', 'A/B/a: A/a']],
  ['a folder out of one that has gone', 'A/A/a A/A/A/a', 'A/A>A', ['A/A/a: A/A/A/a', 'A/a: A/A/a']],
  ['a folder that gets other letters', 'Trip/a', 'Trip>TRIP', ['TRIP/a: Trip/a']],
])('what was kept of its pages goes with %s', async (_what, kept, moves, left) => {
  await keep(...kept.split(' '));
  for (const move of moves.split(' ')) await versions.moved(...(move.split('>') as [string, string]));
  expect(await all()).toEqual(left.sort());
});

test('a folder takes all of them along in one step, and each still says whose it is', async () => {
  await keep('Trips/Sea/a.html');
  // The same inode afterwards shows that the folder itself was renamed, not copied or filled page
  // by page.
  const before = statSync(join(shelf, 'Trips')).ino;
  await versions.moved('Trips', 'Journeys of 2026');
  expect(statSync(join(shelf, 'Journeys of 2026')).ino).toBe(before);
  const own = join(shelf, 'Journeys of 2026/Sea/..a.html');
  expect(readFileSync(join(own, 'path.txt'), 'utf8')).toBe('Journeys of 2026/Sea/a.html');
  await versions.moved('Journeys of 2026', 'Sea');
  expect(readFileSync(join(shelf, 'Sea/Sea/..a.html/path.txt'), 'utf8')).toBe('Sea/Sea/a.html');
});

test('a page whose versions are forgotten is somebody else’s all the while', async () => {
  await keep('Plan.html');
  await versions.noteOrigin('Plan.html', ['from others']);
  const forgotten = versions.forgotten('Plan.html');
  let isOver = false;
  void forgotten.then(() => (isOver = true));
  // Reading the origin doesn't wait in the queue of changes, so this loop looks in between the
  // deletions.
  while (!isOver) expect(await versions.origin('Plan.html')).toEqual(['from others']);
  expect([await versions.times('Plan.html'), await versions.origin('Plan.html')]).toEqual([
    [],
    ['from others'],
  ]);
});

test('a page in which somebody else writes as soon as it has moved is theirs once all has followed', async () => {
  await versions.noteOrigin('A/Plan.html', ['with pictures']);
  await versions.noteOrigin('B/Plan.html', ['from others']);
  await versions.moved('A', 'B');
  expect(await versions.origin('B/Plan.html')).toEqual(['with pictures', 'from others']);
});

test('who has written each version stays known where a save has come first', async () => {
  // There is no folder yet, so the name is only held in memory until the first version writes it
  // down.
  await versions.written('A/Plan.html', 'Ada');
  await keep('A/Plan.html');
  await versions.written('B/Plan.html', 'Ben');
  await keep('B/Plan.html');
  await versions.moved('A', 'B');
  expect(await versions.authors('B/Plan.html')).toEqual({ 1: 'Ada', 2: 'Ben', now: 'Ben' });
});

test('the longest name keeps its versions, also in the trash', async () => {
  // 65 letters of three bytes and ".html" make 200 bytes, before the trash and the versions' mark
  // add theirs.
  const page = `${'ễ'.repeat(65)}.html`;
  const place = placeInTrash(page, crypto.randomUUID(), Date.now());
  await keep(page);
  await versions.moved(page, place);
  expect(await all()).toEqual([`${place}: ${page}`]);
});

test('what older programs have left under other names is found', async () => {
  const old = (name: string, page: string) => {
    const folder = join(shelf, name.repeat(32));
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'path.txt'), page);
    writeFileSync(join(folder, '1.html'), `old ${page}`);
  };
  // Old names are taken over once, at the first call that needs the shelf, so these folders must
  // be there before it.
  old('a', 'Plan.html');
  old('b', 'Trips/Plan.html');
  old('c', '../../out.html');
  // By a newer program, before it was an older one again.
  time = 5;
  mkdirSync(join(shelf, '..Plan.html'));
  writeFileSync(join(shelf, '..Plan.html/5.html'), 'new');
  await keep(`${'d'.repeat(32)}/a.html`);
  await versions.moved('Trips', 'Sea');
  expect(await all()).toEqual([
    'Plan.html: old Plan.html new',
    'Sea/Plan.html: old Trips/Plan.html',
    `${'d'.repeat(32)}/a.html: ${'d'.repeat(32)}/a.html`,
  ]);
  // This throws if the folder has gone: one whose note leads out of the shelf must stay where it
  // is.
  renameSync(join(shelf, 'c'.repeat(32)), join(shelf, 'left'));
});

test('what an older program has left is found again after it was joined only in part', async () => {
  const [old, now] = [join(shelf, 'a'.repeat(32)), join(shelf, '..Plan.html')];
  // The second one can't be joined yet.
  for (const folder of [old, join(now, 'since.txt')]) mkdirSync(folder, { recursive: true });
  // The folder in the way stops since.txt from being joined. path.txt goes last, so the old folder
  // still says whose it is.
  for (const [name, text] of Object.entries({ '1.html': 'old', 'path.txt': 'Plan.html', 'since.txt': '1' }))
    writeFileSync(join(old, name), text);
  expect(await all()).toEqual(['Plan.html: old']);
  rmSync(join(now, 'since.txt'), { recursive: true });
  // An instance looks for old names once, so a new one stands for the next start.
  versions = new PageVersions(async () => shelf);
  expect(await versions.since('Plan.html')).toBe(1);
});
