// Folders at the top of a workspace that are for their makers alone, and for those whom they share them with. All others are
// open to everybody who belongs there.
import { isInside } from '#shared/files/drive-path.ts';
import { isInTrash, placeBeforeTrash, trashedAt } from '#shared/files/trash-wrapper.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface PrivateFolder {
  /** Its path below the workspace. */
  rel: string;
  /** Who made it, by their id. */
  by: string;
  since: number;
  /** Where it was before. */
  was: string[];
}

const folders = keptRecord<PrivateFolder[]>('private-folders.json', () => []);

export function keepPrivate(workspace: Workspace, rel: string, by: string): void {
  folders.of(workspace).push({ rel, by, since: Date.now(), was: [] });
  folders.keep(workspace);
}

/** All private folders of the workspace, by their paths. */
export function closedFolders(workspace: Workspace): string[] {
  return folders.of(workspace).map(({ rel }) => rel);
}

/** The private folder that a place lies in, or lay in before it was deleted; undefined for an open place. */
export function privateFolderAt(workspace: Workspace, rel: string): PrivateFolder | undefined {
  const all = folders.of(workspace);
  if (all.length === 0) return undefined;
  const place = placeBeforeTrash(rel);
  const hasHeld = ({ rel: now, was, since }: PrivateFolder) =>
    trashedAt(rel.split('/')[1] ?? '') >= since &&
    [placeBeforeTrash(now), ...was].some((one) => isInside(place, one));
  return all.find((folder) => isInside(rel, folder.rel) || (isInTrash(rel) && hasHeld(folder)));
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

/** In another folder, or another workspace, a private folder is as open as what is around it. */
export function followedPrivacy(workspace: Workspace): WorkspaceBelonging {
  const keep = (left: readonly PrivateFolder[]): void => {
    const all = folders.of(workspace);
    all.splice(0, all.length, ...left);
    folders.keep(workspace);
  };
  return {
    name: 'private folders',
    moved(from, to) {
      const all = folders.of(workspace);
      if (!all.some(({ rel }) => isInside(rel, from))) return;
      const moved = all.map((folder) => {
        if (!isInside(folder.rel, from)) return folder;
        const was = isInTrash(folder.rel) ? folder.was : [...folder.was, folder.rel];
        return { ...folder, rel: to + folder.rel.slice(from.length), was };
      });
      keep(moved.filter(({ rel }) => isInTrash(rel) || !rel.includes('/')));
    },
    dropped(rel) {
      const left = folders.of(workspace).filter((folder) => !isInside(folder.rel, rel));
      if (left.length < folders.of(workspace).length) keep(left);
    },
  };
}
