// The folders in which the person of the demo lets their search look, and how far it has read them.

import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { HOME } from '../world/cast.ts';
import { mockRefusal } from '../world/refusals.ts';
import type { World } from '../world/world.ts';

/**
 * The order matters: the first two, Documents and Pictures, are chosen from the start, and the
 * second also stands in when a path to add isn't one of these.
 */
const PLACES = ['Documents', 'Pictures', 'Desktop', 'Downloads'].map((name) => ({
  path: `${HOME}/${name}`,
  name,
  place: name.toLowerCase(),
}));
/** How many files lie there. */
const SIZES: Readonly<Record<string, number>> = {
  documents: 1240,
  pictures: 2210,
  desktop: 43,
  downloads: 310,
};
const SOME = 400;
const READ = 120;
const PICKED = 64;
const PICK_MS = 120;
/** All is read so long after the clock of `mockEarly`. */
const EARLY_MS = 8000;

/**
 * The search calls look() after it has taken its rows, so the progress made there shows in the
 * next search.
 */
export interface DemoFolders {
  /** Reads on, where the demo shows that. */
  look(): void;
  isReading(): boolean;
  /** The share of its folder that has been read; 0 for a place that isn't searched. */
  readShare(folder: string): number;
  verbs: Required<Pick<MineHost, 'folders' | 'suggestions' | 'add' | 'remove'>>;
}

/**
 * The chosen folders live in this closure, and look() changes them in place. What goes out to
 * callers is therefore a copy.
 */
export function ownFolders(world: World): DemoFolders {
  const { fresh, early, first, pick } = world.settings;
  const isFresh = fresh || first;
  // The clock starts `early` milliseconds before the world does. With 2000, a quarter of EARLY_MS
  // has already passed at t0. Zero is a valid value, so only null means that there is no clock.
  const earlyAt = early === null ? null : world.t0 - early;
  const nowIso = () => new Date(world.now()).toISOString();
  let chosen: OwnFolder[] = [];
  const choose = (folder: OwnFolder): OwnFolder => {
    // A folder with the same path is replaced and moves to the end, so no path stands in the list
    // twice.
    chosen = [...chosen.filter(({ path }) => path !== folder.path), folder];
    return { ...folder };
  };
  const placed = ({ path, name, place }: (typeof PLACES)[number]): OwnFolder => {
    // Fresh folders start at 0 of their listed size, and the others are already read in full, at
    // 120 of 120.
    const total = isFresh ? (SIZES[place] ?? SOME) : READ;
    const state = {
      indexed: isFresh ? 0 : total,
      total,
      indexing: isFresh,
      lastIndexedAt: nowIso(),
      error: null,
    };
    return { path, name, place, ...state };
  };
  // With `first`, nothing is chosen until a folder is added, so readShare gives 0 everywhere and a
  // search of the sample rows finds nothing.
  if (!first) for (const place of PLACES.slice(0, 2)) choose(placed(place));

  function look(): void {
    if (!isFresh) return;
    // Capped at 1, since the time goes on after all is read. With `early` at 2000 and two seconds
    // after t0, this is 4000 / 8000, or half.
    const share = earlyAt === null ? null : Math.min(1, (world.now() - earlyAt) / EARLY_MS);
    for (const folder of chosen.filter(({ indexing }) => indexing)) {
      const { total } = folder;
      if (share === null) {
        // Without the clock, progress counts calls and not time. Rounding up ends it at the
        // seventh: Documents gains 178 a call, has 1068 after six, and is then held at 1240.
        folder.indexed = Math.min(total, folder.indexed + Math.ceil(total / 7));
        folder.indexing = folder.indexed < total;
      } else {
        folder.indexed = Math.round(total * share);
        folder.indexing = share < 1;
        if (!folder.indexing) folder.lastIndexedAt = nowIso();
      }
    }
  }

  return {
    look,
    isReading: () => chosen.some(({ indexing }) => indexing),
    readShare(folder) {
      // A row's folder is relative to the home folder and may lie deeper, as Pictures/Camera does
      // in Pictures. The slash in the comparison keeps a folder whose name merely begins alike
      // from counting.
      const path = `${HOME}/${folder}`;
      const around = chosen.filter((one) => path === one.path || path.startsWith(`${one.path}/`));
      // The leading 0 is the answer when no chosen folder holds this one, as Math.max of nothing
      // is -Infinity. A folder without files counts as read, which also avoids dividing by zero.
      // Where chosen folders lie in each other, the larger share counts.
      return Math.max(0, ...around.map(({ indexed, total }) => (total > 0 ? indexed / total : 1)));
    },
    verbs: {
      async folders() {
        // Asking for the list moves the reading on too, so a screen that asks again and again sees
        // it advance.
        look();
        return structuredClone(chosen);
      },
      async suggestions() {
        return PLACES.filter(({ path }) => chosen.every((folder) => folder.path !== path));
      },
      async add(path) {
        // The picker is played only when no path is given and the scenario names an outcome.
        // Otherwise the place is added at once.
        if (path !== undefined || !pick)
          return choose(placed(PLACES.find((one) => one.path === path) ?? PLACES[1]!));
        await world.wait(PICK_MS);
        // The outcome is 'cancel', 'fail' or else the name of the folder picked. The first two
        // leave the list as it was.
        if (pick === 'cancel') return null;
        if (pick === 'fail') throw mockRefusal('TOO_BROAD', { code: 'TOO_BROAD' });
        const state = { indexed: 0, total: PICKED, indexing: isFresh, lastIndexedAt: null, error: null };
        return choose({ path: `${HOME}/${pick}`, name: pick, ...state });
      },
      async remove(path) {
        chosen = chosen.filter((folder) => folder.path !== path);
      },
    },
  };
}
