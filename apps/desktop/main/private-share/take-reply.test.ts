/*
 * Runs `takeReply` against a real `LocalStore` in a temporary folder and checks what then lies on
 * disk, in the trash and among the versions. Each test writes a shared folder `Trip`, builds by
 * hand the reply that came back for it, and hands over the revisions its own writes returned,
 * since these tell whether a file has changed since it was looked at. A `moveToTrash` of the
 * test's own takes the place of the system's trash, and the folder is removed in `finally`,
 * whether or not the expectations hold.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import type { PackedItem } from './pack-item.ts';
import { takeReply } from './take-reply.ts';
import { takingAlong } from './taking-along.ts';

test('what a returned copy replaces can be had back: pages among their versions, other files from the trash', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-reply-'));
  const trash: string[][] = [];
  // Read before it is removed, as the bytes are gone afterwards.
  const moveToTrash = async (path: string) => {
    trash.push([basename(path), await readFile(path, 'utf8')]);
    await rm(path);
  };
  try {
    const store = new LocalStore(folder, { moveToTrash });
    const page = await store.write('Trip/Trip.html', '<p>First</p>');
    // A version has just been kept: none is due.
    const now = await store.write('Trip/Trip.html', '<p>Mine</p>', page, { keepsVersion: true });
    const budget = await store.write('Trip/Budget.xlsx', 'my figures');
    const paths = ['Trip.html', 'Budget.xlsx'];
    // Only `folder` and `places` are needed: no shared file moves to another name here, so
    // `takeReply` never looks into `entries`.
    const packed = {
      folder: 'Trip',
      places: new Map(paths.map((path) => [path, `Trip/${path}`])),
    } as unknown as PackedItem;
    // `takeReply` asks only whether a path is in these, so any text does for a digest.
    // `Budget.xlsx` is in `base` and lies in `Trip`: it is replaced where it is, not put under a
    // free name.
    const base = Object.fromEntries(paths.map((path) => [path, 'before']));
    const reply = {
      packed,
      itemRel: 'Trip',
      itemNow: () => 'Trip',
      base,
      theirs: base,
      files: new Map([['Budget.xlsx', new TextEncoder().encode('their figures')]]),
      revisions: new Map([
        ['Trip/Trip.html', now],
        ['Trip/Budget.xlsx', budget],
      ]),
    };
    await takeReply(store, reply, { 'Trip.html': '<p>Theirs</p>' }, ['Budget.xlsx']);
    expect(await store.read('Trip/Budget.xlsx')).toBe('their figures');
    expect(trash).toEqual([[expect.stringMatching(/^Budget.*\.xlsx$/), 'my figures']]);
    const times = await store.versions.times('Trip/Trip.html');
    const kept = await Promise.all(times.map((time) => store.versions.read('Trip/Trip.html', time)));
    expect(kept.map((bytes) => new TextDecoder().decode(bytes)).join()).toContain('Mine');
    // No second copy such as another `Budget` is left beside them.
    expect((await store.list('Trip')).map(({ name }) => name)).toEqual(['Budget.xlsx', 'Trip.html']);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});

test('a reply that fails takes back what it has made, and nothing that somebody else has put there meanwhile', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-reply-'));
  const trashed: string[] = [];
  const moveToTrash = async (path: string) => {
    trashed.push(basename(path));
    await rm(path);
  };
  try {
    const store = new LocalStore(folder, { moveToTrash });
    const page = await store.write('Trip/Trip.html', '<p>First</p>');
    const files = new Map(
      ['map.png', 'tent.png', 'lake.png'].map((name) => [name, new TextEncoder().encode(name)]),
    );
    const reply = {
      packed: { folder: 'Trip', places: new Map([['Trip.html', 'Trip/Trip.html']]) } as unknown as PackedItem,
      itemRel: 'Trip',
      itemNow: () => 'Trip',
      base: { 'Trip.html': 'before' },
      theirs: Object.fromEntries(['Trip.html', ...files.keys()].map((path) => [path, 'theirs'])),
      files,
      revisions: new Map([['Trip/Trip.html', page]]),
    };
    // Bound to the store and kept, so that the writes below don't come back into the replacement.
    const write = store.write.bind(store);
    store.write = async (rel, ...more) => {
      // The write of `tent.png` is done first, then the other two happen before `takeReply` goes
      // on: `map.png` has been made and changed, `lake.png` is there before its turn.
      const revision = await write(rel, ...more);
      // Its person draws on in the first one, and brings in a picture that is called as the last one.
      if (rel === 'Trip/tent.png') {
        await write('Trip/map.png', 'with my way');
        await write('Trip/lake.png', 'my own lake');
      }
      return revision;
    };
    const taking = takeReply(store, reply, { 'Trip.html': '<p>Theirs</p>' }, [...files.keys()]);
    await expect(taking).rejects.toThrow('changed');
    // `map.png` has another revision than the one noted, so it stays; `lake.png` was never made by
    // the reply. Only `tent.png` is still as it was written, and goes.
    expect(trashed).toEqual(['tent.png']);
    expect(await store.read('Trip/map.png')).toBe('with my way');
    expect(await store.read('Trip/lake.png')).toBe('my own lake');
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});

test('a reply makes no folder of the old name where the item has just got another one', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-reply-'));
  try {
    const store = new LocalStore(folder, { moveToTrash: (path) => rm(path) });
    const page = await store.write('Trip/Trip.html', '<p>First</p>');
    const reply = {
      packed: { folder: 'Trip', places: new Map([['Trip.html', 'Trip/Trip.html']]) } as unknown as PackedItem,
      itemRel: 'Trip',
      itemNow: store.following('Trip'),
      base: { 'Trip.html': 'before' },
      theirs: { 'Trip.html': 'before', 'Way.html': 'theirs' },
      files: new Map(),
      revisions: new Map([['Trip/Trip.html', page]]),
    };
    // Only after `following` was called: `itemNow` now answers `Tour` while `itemRel` is still
    // `Trip`, and `takeReply` stops before `Trip/Way.html` is written.
    await store.rename('Trip', 'Tour');
    await expect(takeReply(store, reply, { 'Way.html': '<p>New</p>' }, [])).rejects.toThrow('changed');
    expect((await store.list('')).map(({ name }) => name)).toEqual(['Tour']);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});

test('what a friend has sent back runs in their name: the page keeps what it has shown, and takes nothing more along', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-reply-'));
  try {
    const store = new LocalStore(folder, { moveToTrash: (path) => rm(path) });
    for (const name of ['Brand/logo.png', 'Papers/passport.png']) await store.write(name, name);
    const mine = '<img src="../Brand/logo.png">';
    const page = await store.write('Trip/Trip.html', mine);
    const map = new TextEncoder().encode('map');
    const reply = {
      packed: { folder: 'Trip', places: new Map([['Trip.html', 'Trip/Trip.html']]) } as unknown as PackedItem,
      itemRel: 'Trip',
      itemNow: () => 'Trip',
      base: { 'Trip.html': 'before' },
      theirs: { 'Trip.html': 'theirs', 'New.html': 'theirs', 'map.png': 'theirs' },
      files: new Map([['map.png', map]]),
      revisions: new Map([['Trip/Trip.html', page]]),
    };
    // Neither text names the passport, and `New.html` names no picture at all.
    const wanted = { 'Trip.html': `${mine}<script src="x.js"></script>`, 'New.html': '<p>New</p>' };
    await takeReply(store, reply, wanted, ['map.png']);
    const taken: Record<string, boolean[]> = {};
    for (const name of ['Trip.html', 'New.html']) {
      // As the script does, once it runs.
      await store.write(`Trip/${name}`, `${mine}<img src="../Papers/passport.png"><img src="map.png">`);
      const mayTake = takingAlong(store);
      const files = ['Brand/logo.png', 'Trip/map.png', 'Papers/passport.png'];
      taken[name] = await Promise.all(files.map((file) => mayTake(`Trip/${name}`, file)));
    }
    // In the order logo, map, passport. `Trip.html` showed the logo before the reply came;
    // `New.html` is new and has only `map.png`, which came with it. The passport is named by both
    // texts by now, and that gives neither a right to it.
    expect(taken).toEqual({ 'Trip.html': [true, true, false], 'New.html': [false, true, false] });
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});
