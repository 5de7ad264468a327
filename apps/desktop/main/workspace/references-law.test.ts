// Whoever renames and moves files and folders, several of them at once and without a pause, finds all pages leading where they led.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, posix } from 'node:path';
import { expect, test } from 'vitest';
import { isInside } from '#shared/files/drive-path.ts';
import { followedReferences } from './followed-references.ts';
import { LocalStore } from './local-store.ts';

/**
 * The title shows it, so a failing series can be drawn again by setting VITE_SEED to it; run n
 * starts from SEED + n.
 */
const SEED = Number(process.env.VITE_SEED ?? Date.now() % 1_000_000);
const RUNS = 25;
const PLACES = ['A', 'A/B', 'C', 'C/D'];
/** Most of the time the disk would be waited for: one in memory is quicker. */
const DISK = existsSync('/dev/shm') ? '/dev/shm' : tmpdir();

/**
 * The mask keeps the state from going negative, and with it the index. The lowest bits of such a
 * generator repeat soon, hence the shift: seed 0 gives 12345, then 48, and of four entries the
 * first.
 */
function draws(seed: number): <T>(from: readonly T[]) => T {
  let state = seed;
  return (from) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return from[(state >>> 8) % from.length]!;
  };
}

/** By their relative paths, without what is hidden. */
function itemsIn(root: string): { files: string[]; folders: string[] } {
  const all = readdirSync(root, { recursive: true, withFileTypes: true }).map((entry) => ({
    rel: posix.relative(root, join(entry.parentPath, entry.name)),
    isFolder: entry.isDirectory(),
  }));
  // What lies in a hidden folder is left out as well. Sorting keeps the disk's own order out of
  // the draws.
  const shown = all.filter(({ rel }) => !/(?:^|\/)\./.test(rel)).sort((a, b) => a.rel.localeCompare(b.rel));
  return {
    files: shown.flatMap(({ rel, isFolder }) => (isFolder ? [] : [rel])),
    folders: shown.flatMap(({ rel, isFolder }) => (isFolder ? [rel] : [])),
  };
}

test(`pages lead where they led, whatever moves at once (seed ${SEED})`, { timeout: 120_000 }, async () => {
  for (let run = 0; run < RUNS; run++) {
    const draw = draws(SEED + run);
    const root = mkdtempSync(join(DISK, 'lx-law-'));
    const store = new LocalStore(root, { moveToTrash: async () => {} });
    store.belongings.add(followedReferences(store));
    const pictures = PLACES.map((place, at) => `${place}/sea${at}.png`);
    for (const [at, place] of PLACES.entries()) {
      const shown = pictures.map((picture) => `<img src="${posix.relative(place, picture)}">`).join('');
      mkdirSync(join(root, place), { recursive: true });
      // The content is the picture's number, which tells it apart under any later name.
      writeFileSync(join(root, pictures[at]!), `${at}`);
      writeFileSync(join(root, `${place}/page${at}.html`), shown);
    }
    const steps: string[] = [];
    const step = async () => {
      const { files, folders } = itemsIn(root);
      // Folders count twice: at the start, eight files stand against four folders, so half of the
      // chances fall on a folder.
      const item = draw([...files, ...folders, ...folders]);
      // No await comes before the push below, so steps that run at once get different numbers and
      // can't claim one name. The ending stays, as pages are found by it afterwards.
      const name = `${steps.length}${posix.extname(item)}`;
      // Whoever moves a page alone has the pictures beside it copied.
      const folder = item.endsWith('.html') ? dirname(item) : draw(['', ...folders]);
      if (isInside(folder, item)) return;
      steps.push(`${item} -> ${folder}/${name}`);
      // What has just moved isn't there any more.
      await store.relocate(item, posix.join(folder, name)).catch(() => {});
    };
    // Eight steps in four batches: those of one batch overlap and may draw the same item, and the
    // next batch waits for them.
    for (const atOnce of [2, 1, 3, 2]) await Promise.all(Array.from({ length: atOnce }, step));
    const { files } = itemsIn(root);
    expect(files, steps.join('\n')).toHaveLength(2 * PLACES.length);
    for (const page of files.filter((file) => file.endsWith('.html'))) {
      const addresses = readFileSync(join(root, page), 'utf8').matchAll(/src="([^"]*)"/g);
      const shown = [...addresses].map(([, address]) => join(root, dirname(page), address!));
      const found = shown.map((path) => (existsSync(path) ? readFileSync(path, 'utf8') : 'nothing'));
      // The order counts: two addresses that were swapped fail, too, and a lost picture shows up
      // as 'nothing' in its position.
      expect(found, `${page}, seed ${SEED + run}\n${steps.join('\n')}`).toEqual(['0', '1', '2', '3']);
    }
    rmSync(root, { recursive: true });
  }
});
