// Earlier states of a folder's pages: which there are, what a page was like at one of them, and going back to it. What
// is there now is always kept first, so that going back can be undone in the same way. A state may be kept under a name.
import { isHtmlName, isMainPageName, leafOf } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { FolderSnapshot, VersionAuthor, VersionRoutes } from '#shared/service/versions.ts';
import { codeOf } from '../../files/atomic-write.ts';
import { staysWhoseItWas } from '../../private-share/followed-writers.ts';
import { revisionOfBytes } from '../../workspace/file-revision.ts';
import { textOf } from '../../workspace/file-text.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import {
  keepNamedVersion,
  type NamedVersion,
  namedVersions,
  readNamedPage,
} from '../../workspace/named-versions.ts';
import { withPresentAddresses } from '../../workspace/past-moves.ts';
import { RevisionConflict } from '../../workspace/write-fence.ts';
import { json, type LocalApiAnswer, LocalHttpError, notFound } from '../answers.ts';
import { byNames, type RouteTable } from '../api-call.ts';
import { whenFollowed, whereItIs } from '../when-followed.ts';

/** A moment at which pages of the folder had a state of their own. Its id is that moment. */
type Snapshot = FolderSnapshot &
  Required<Pick<FolderSnapshot, 'changedFiles' | 'changedFileCount'>> & { createdAt: number };

const TRIES = 3;
const LONGEST_LABEL = 200;

/**
 * `isShown` tells whether a page is there for whoever asks. `bringBack` takes a deleted page out of a trash that lies in the workspace, with
 * all that belongs to it. `authorOf` names whoever has written a version, where there are several people. `since` says from when on whoever asks
 * has had a page: what it said before that isn't for them.
 */
export function versionRoutes(
  store: LocalStore,
  isShown: (rel: string) => boolean = () => true,
  bringBack?: (rel: string) => Promise<void>,
  authorOf: (id: string) => VersionAuthor | null = () => null,
  since: (rel: string) => number = () => 0,
): RouteTable {
  const { versions } = store;
  const isIn = (folder: string, rel: string) => isBelow(folder, rel) && isShown(rel);

  function pageIn(folder: string, key: unknown): string {
    const rel = store.relOf(key);
    if (!isHtmlName(rel) || !isIn(folder, rel)) throw new LocalHttpError(404, 'Not Found');
    return rel;
  }

  /** The pages in a folder that are still there, and of which something is kept. */
  async function pagesIn(folder: string): Promise<string[]> {
    const inside = (await versions.pages()).filter((rel) => isIn(folder, rel));
    const there = await Promise.all(inside.map((rel) => store.exists(rel)));
    return inside.filter((_rel, place) => there[place]);
  }

  /** Those of them that there were at a moment. One that was begun later has no state to go back to. */
  async function pagesOf(folder: string, moment: number): Promise<string[]> {
    const pages = await pagesIn(folder);
    const begun = await Promise.all(
      pages.map(async (rel) => {
        // Of some, only where they came from is known.
        if (!(await versions.times(rel)).length) return Infinity;
        return (await versions.since(rel)) ?? 0;
      }),
    );
    return pages.filter((_rel, place) => begun[place]! <= moment);
  }

  async function snapshots(folder: string): Promise<Snapshot[]> {
    const found = new Map<number, Snapshot>();
    const add = (rel: string, time: number, isFirst: boolean, isCurrent: boolean, by?: string | null): void => {
      const at = found.get(time) ?? {
        id: String(time),
        createdAt: time,
        changedFiles: [],
        changedFileCount: 0,
        isCurrent: true,
      };
      if (at.changedFiles.some(({ path }) => path === store.keyOf(rel))) return;
      at.changedFiles.push({ path: store.keyOf(rel), status: isFirst ? 'added' : 'modified' });
      at.changedFileCount++;
      at.isCurrent &&= isCurrent;
      const author = by && authorOf(by);
      if (author) at.author ??= author;
      found.set(time, at);
    };
    for (const rel of await pagesIn(folder)) {
      const [times, authors] = await Promise.all([versions.times(rel), versions.authors(rel)]);
      // Only where it came from is known.
      if (times.length === 0) continue;
      const first = since(rel);
      times.forEach((time, place) => {
        if (time >= first) add(rel, time, place === 0, false, authors[time]);
      });
      // The state of now began after the last one that was kept, whatever the file's own time says.
      const { facts } = await store.fileAt(rel);
      add(rel, Math.max(Math.floor(facts.mtimeMs), times.at(-1)! + 1), false, true, authors.now);
    }
    for (const named of await namedVersions(store)) {
      for (const rel of named.pages.filter((page) => isIn(folder, page) && named.time >= since(page))) {
        const then = revisionOfBytes(await pageAt(rel, named.time, named));
        add(rel, named.time, false, then === (await store.revision(rel)));
        found.get(named.time)!.label = named.label;
      }
    }
    return [...found.values()].sort((a, b) => b.createdAt - a.createdAt);
  }

  const namedAt = async (moment: number) => (await namedVersions(store)).find(({ time }) => time === moment);

  /** A page as it was at a moment: as it was named then, the first state kept from then on, or else the one of now. */
  async function pageAt(rel: string, moment: number, named?: NamedVersion): Promise<Uint8Array<ArrayBuffer>> {
    const version = named ?? (await namedAt(moment));
    if (version?.pages.includes(rel))
      return withPresentAddresses(store, rel, await readNamedPage(store, version, rel), moment);
    const time = (await versions.times(rel)).find((kept) => kept >= moment);
    if (time === undefined) return store.readBytes(rel);
    return withPresentAddresses(store, rel, await versions.read(rel, time), time);
  }

  /** Wherever the page is by then: its folder may get another name at any moment. */
  function restore(placeNow: () => string, moment: number): Promise<void> {
    return whereItIs(store, placeNow, (rel) => restoreAt(rel, moment, () => placeNow() === rel));
  }

  async function restoreAt(rel: string, moment: number, isHere: () => boolean): Promise<void> {
    const wanted = await pageAt(rel, moment);
    await bringBack?.(rel);
    for (let tries = 1; ; tries++) {
      const now = await store.readBytes(rel).catch((error) => {
        if (codeOf(error) === 'ENOENT') return null;
        throw error;
      });
      if (now && Buffer.compare(now, wanted) === 0) return;
      if (!isHere()) return;
      try {
        // One that was there is never made anew in a folder of the old name.
        const fence = { keepsVersion: true, isUpkeep: now !== null };
        await store.write(rel, wanted, now ? revisionOfBytes(now) : '', fence);
        if (now) await store.versions.written(rel, store.whoWrites()).catch(() => {});
        else {
          await staysWhoseItWas(store, rel);
          const named = await namedAt(moment);
          await versions.noteOrigin(rel, named?.origins?.[named.pages.indexOf(rel)] ?? []);
        }
        return;
      } catch (error) {
        // Someone saved the page meanwhile: their words are kept, too.
        if (!(error instanceof RevisionConflict) || tries === TRIES) throw error;
      }
    }
  }

  async function keepNamed(placeNow: () => string, name: unknown): Promise<LocalApiAnswer> {
    const label = typeof name === 'string' ? name.trim().slice(0, LONGEST_LABEL) : '';
    if (!label) throw new LocalHttpError(400, 'A version needs a name');
    for (let tries = 1; tries <= TRIES; tries++) {
      const folder = await whenFollowed(store, placeNow());
      if ((await store.stat(folder))?.type !== 'folder') break;
      const kept = await keepNamedVersion(store, folder, label);
      if (kept) return json(201, { id: String(kept.time), createdAt: kept.time, label });
    }
    return notFound();
  }

  return byNames<VersionRoutes>({
    async 'GET /workspaces/_/folders/:folder/snapshots'(_call, { folder }) {
      const at = await whenFollowed(store, store.relOf(folder));
      return json(200, { snapshots: await snapshots(at) });
    },
    'POST /workspaces/_/folders/:folder/snapshots': async (call, { folder }) =>
      keepNamed(store.following(store.relOf(folder)), call.json().label),

    async 'GET /workspaces/_/folders/:folder/snapshots/:snapshot/file'(call, { folder, snapshot }) {
      const rel = await whenFollowed(store, pageIn(store.relOf(folder), call.query.get('path')));
      const content = textOf(await pageAt(rel, Math.max(momentOf(snapshot), since(rel))), rel);
      return json(200, { path: store.keyOf(rel), content });
    },
    async 'POST /workspaces/_/folders/:folder/snapshots/:snapshot/restore-file'(call, { folder, snapshot }) {
      const page = pageIn(store.relOf(folder), call.json().filePath);
      await restore(store.following(page), momentOf(snapshot));
      return json(200, { success: true, restored: 1 });
    },
    async 'POST /workspaces/_/folders/:folder/snapshots/:snapshot/restore'(call, { folder, snapshot }) {
      const moment = momentOf(snapshot);
      if (call.json().confirmed !== true) throw new LocalHttpError(400, 'Going back needs to be confirmed');
      const placeNow = store.following(store.relOf(folder));
      let [at, pages]: [string, string[]] = ['', []];
      do {
        at = await whenFollowed(store, placeNow());
        // A named version also brings back the pages that were deleted since.
        const named = (await namedAt(moment))?.pages.filter((rel) => isIn(at, rel));
        pages = named ?? (await pagesOf(at, moment));
      } while (placeNow() !== at);
      // Whoever comes with an old name is told that nothing has gone back.
      if (pages.length === 0 && !(await store.exists(at))) return notFound();
      // A folder's main page brings the folder back with all that is in it: it comes before whatever else lies there.
      const turnOf = (rel: string) => 2 * rel.split('/').length - Number(isMainPageName(leafOf(rel)));
      const inTurn = pages.toSorted((one, other) => turnOf(one) - turnOf(other));
      for (const placeNow of inTurn.map((rel) => store.following(rel))) await restore(placeNow, moment);
      return json(200, { success: true, restored: pages.length });
    },
  });
}

/** Nothing is kept under another id. */
function momentOf(snapshot: string): number {
  if (!/^\d{1,15}$/.test(snapshot)) throw new LocalHttpError(404, 'Not Found');
  return Number(snapshot);
}

/** What lies in the trash is in no folder but those there. */
function isBelow(folder: string, rel: string): boolean {
  return folder ? rel.startsWith(`${folder}/`) : !isInTrash(rel);
}
