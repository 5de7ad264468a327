// Folders at the top of a workspace that are for their makers alone, and for those whom they share them with. All others are
// open to everybody who belongs there.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { isInTrash, placeBeforeTrash, placeInTrash, trashedAt } from '#shared/files/trash-wrapper.ts';
import { findInside } from '../../desktop/main/files/inside-folder.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keepOnly, keptRecord } from '../workspaces/kept-record.ts';
import { whereLastGone } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { followOpened } from './opened-folders.ts';
import { whoLooks } from './seen-store.ts';
import { sharesIn } from './stored-shares.ts';

export interface PrivateFolder {
  /** Its path below the workspace. */
  rel: string;
  /** Who made it, by their id. */
  by: string;
  since: number;
  /** When it came to where it is, if it was elsewhere before. */
  here?: number;
  /** Where it was before. Of some, only the path is known. */
  was: (string | Stay)[];
}

interface Stay {
  rel: string;
  from: number;
  until: number;
}

const folders = keptRecord<PrivateFolder[]>('private-folders.json', () => []);

export function keepPrivate(workspace: Workspace, rel: string, by: string): PrivateFolder {
  const folder = { rel, by, since: Date.now(), was: [] };
  // The latest of a name counts first.
  folders.of(workspace).unshift(folder);
  folders.keep(workspace);
  return folder;
}

/** `make` makes the folder, which is private before anything is in it. */
export async function makePrivate<T>(
  workspace: Workspace,
  rel: string,
  by: string,
  make: () => Promise<T>,
): Promise<T> {
  const key = workspace.store.keyOf(rel);
  // What is known of a folder that has just had this name leaves with that.
  await workspace.store.followed(rel);
  const own = keepPrivate(workspace, rel, by);
  beingMade.add(key);
  try {
    return await make();
  } catch (error) {
    // Somebody else may have been quicker with the name.
    const isTheirs = error instanceof LocalPathError || !findInside(workspace.store.root, rel).facts;
    if (isTheirs) {
      const others = folders.of(workspace).filter((folder) => folder !== own);
      keepOnly(folders, workspace, others);
    }
    throw error;
  } finally {
    beingMade.delete(key);
  }
}

/** Drive paths of folders that are known to be private and aren't there yet. */
const beingMade = new Set<string>();

/** All private folders of the workspace, by their paths. */
export function closedFolders(workspace: Workspace): string[] {
  return folders.of(workspace).map(({ rel }) => rel);
}

/** The private folder that a place lies in, or lay in before it was deleted; undefined for an open place. */
export function privateFolderAt(workspace: Workspace, item: string): PrivateFolder | undefined {
  const all = folders.of(workspace);
  if (all.length === 0) return undefined;
  // A folder that is being renamed is never open in between.
  const rel = workspace.store.placeBefore(item) ?? item;
  // Each item of a list is asked about, and everybody may have folders of their own.
  if (!isInTrash(rel)) return all.find((folder) => rel.startsWith(folder.rel) && isInside(rel, folder.rel));
  const [place, time] = [placeBeforeTrash(rel), timeInTrash(rel)];
  // Before it came and after it had gone, another folder had its name.
  const hasHeld = ({ rel: now, since, here = since, was }: PrivateFolder) =>
    (isInside(place, now) && time >= here) ||
    was.some((stay) => {
      if (typeof stay !== 'string') return isInside(place, stay.rel) && time >= stay.from && time <= stay.until;
      return isInside(place, stay) && time >= since && (!isInTrash(now) || time <= timeInTrash(now));
    });
  return all.find((folder) => isInside(rel, folder.rel) || hasHeld(folder));
}

function timeInTrash(rel: string): number {
  return trashedAt(rel.split('/')[1] ?? '');
}

/** Whose a private folder is. That of somebody who has left the workspace is its owner's. */
export function keeperOf({ roles }: Workspace, { by }: PrivateFolder): string | undefined {
  return roles[by] ? by : Object.keys(roles).find((id) => roles[id] === 'OWNER');
}

/** Whether a place lies in somebody else's private folder: what the person may do there comes from shares alone. */
export function isKeptFrom(person: string, workspace: Workspace, rel: string): boolean {
  const folder = privateFolderAt(workspace, rel);
  return folder !== undefined && keeperOf(workspace, folder) !== person;
}

/**
 * Whether a link still counts. In a private folder those of its keeper alone do: one that a colleague had made before an item was put
 * there leads nobody in.
 */
export function isGoodLink(workspace: Workspace, { rel, by }: { rel: string; by: string }): boolean {
  const folder = privateFolderAt(workspace, rel);
  return folder === undefined || folder.by === by || keeperOf(workspace, folder) === by;
}

/**
 * Whether a place was somebody else's private folder until that went, and is nothing by now. Versions of what is around it still
 * have its pages.
 */
export function wasKeptFrom(person: string | null, workspace: Workspace, rel: string): boolean {
  const [top = ''] = rel.split('/');
  const own = findInside(workspace.store.root, top).facts ? undefined : lastPrivateAt(workspace, top);
  return own !== undefined && person !== null && keeperOf(workspace, own) !== person;
}

/** Whether a private folder, which may have gone since, is the person's, or all or a part of it was shared with them. */
function hasKnown(person: string, workspace: Workspace, own: PrivateFolder): boolean {
  const { people, waiting } = sharesIn(workspace);
  const theirs = [...people, ...(waiting?.people ?? [])].filter((share) => share.person === person);
  return (
    keeperOf(workspace, own) === person ||
    theirs.some(({ rel }) => isInside(rel, own.rel) || isInside(own.rel, rel))
  );
}

function lastPrivateAt(workspace: Workspace, rel: string): PrivateFolder | undefined {
  const last = whereLastGone(workspace, rel);
  return last === null ? undefined : privateFolderAt(workspace, last);
}

/**
 * In another folder, or another workspace, a private folder is as open as what is around it. One that is gone for good stays
 * known: what arrives for it late opens to nobody.
 */
export function followedPrivacy(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'private folders',
    // Before anybody can look into a folder under its new name.
    turn: 'first',
    moved(from, to) {
      const all = folders.of(workspace);
      if (!all.some(({ rel }) => isInside(rel, from))) return followOpened(workspace, from, to, []);
      const moved = all.map((folder) => {
        if (!isInside(folder.rel, from)) return folder;
        const [rel, now] = [afterMove(folder.rel, from, to), Date.now()];
        if (isInTrash(folder.rel)) return { ...folder, rel, here: now };
        const stay = { rel: folder.rel, from: folder.here ?? folder.since, until: now };
        return { ...folder, rel, here: now, was: [...folder.was, stay] };
      });
      const opens = ({ rel }: PrivateFolder) => !isInTrash(rel) && rel.includes('/');
      const openedNow = moved.filter(opens).map(({ rel }) => rel);
      followOpened(workspace, from, to, openedNow);
      // It counts as gone from here on: what was deleted of it before opens to nobody.
      const gone = ({ rel, by }: PrivateFolder) => placeInTrash(rel, by, Date.now());
      const closed = moved.map((folder) => (opens(folder) ? { ...folder, rel: gone(folder) } : folder));
      keepOnly(folders, workspace, closed);
    },
    replaced(rel, aside, isFile) {
      return beingMade.has(workspace.store.keyOf(rel)) ? undefined : this.moved(rel, aside, isFile);
    },
    madeAnew(rel) {
      const own = privateFolderAt(workspace, rel) ? undefined : lastPrivateAt(workspace, rel);
      const person = whoLooks();
      // A colleague who had it by a share keeps what they have sent. Whoever never had it brings a folder of their own.
      if (own && (!person || hasKnown(person, workspace, own))) keepPrivate(workspace, rel, person ?? own.by);
    },
  };
}
