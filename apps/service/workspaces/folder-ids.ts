// A folder of a workspace has an id that stays with it when it is renamed or moved. It gets one when it is first asked for.
import { randomUUID } from 'node:crypto';
import { isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { isSeen } from '../sharing/seen-store.ts';
import type { WorkspaceBelonging } from './belongings.ts';
import { keepOnly, keptRecord } from './kept-record.ts';
import type { Workspace } from './sample-workspaces.ts';

export interface FoundFolder {
  workspace: Workspace;
  /** Its path below the workspace. */
  rel: string;
}

/** Of the folder at this path below the workspace. */
export function folderIdOf(workspace: Workspace, rel: string): string {
  return ids.of(workspace).find(([, path]) => path === rel)?.[0] ?? folderIdsOf(workspace, [rel]).get(rel)!;
}

/** Of many folders, by their paths. Those that have none yet get theirs together: each time, the whole list is written. */
export function folderIdsOf(workspace: Workspace, places: readonly string[]): ReadonlyMap<string, string> {
  const all = ids.of(workspace);
  const known = new Map(all.toReversed().map(([id, rel]) => [rel, id]));
  const missing = [...new Set(places)].filter((rel) => !known.has(rel));
  for (const rel of missing) {
    const id = randomUUID();
    all.push([id, rel]);
    known.set(rel, id);
  }
  if (missing.length) ids.keep(workspace);
  return known;
}

/** A folder in the trash isn't there, nor one that is closed to whoever has asked. */
export function folderOfId(workspaces: readonly Workspace[], id: string): FoundFolder | null {
  for (const workspace of workspaces) {
    const rel = ids.of(workspace).find(([known]) => known === id)?.[1];
    if (rel !== undefined && !isInTrash(rel) && isSeen(workspace.store, rel)) return { workspace, rel };
  }
  return null;
}

/** The ids of a folder, and of all in it, each with its path below the workspace. */
export function idsInside(workspace: Workspace, place: string): FolderId[] {
  return ids.of(workspace).filter(([, rel]) => isInside(rel, place));
}

/** Of all folders of the workspace that have one, each with its path. */
export function allFolderIds(workspace: Workspace): readonly Readonly<FolderId>[] {
  return ids.of(workspace);
}

export function followedFolderIds(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'folder ids',
    // Whoever has the folder open asks for it by its id.
    turn: 'first',
    moved(from, to) {
      const moved = idsInside(workspace, from);
      for (const folder of moved) folder[1] = to + folder[1].slice(from.length);
      if (moved.length) ids.keep(workspace);
    },
    dropped: (rel) => forget(workspace, rel),
    carried(from, { workspace: other, rel }) {
      for (const [id, path] of idsInside(workspace, from)) {
        ids.of(other).push([id, rel + path.slice(from.length)]);
      }
      ids.keep(other);
      forget(workspace, from);
    },
  };
}

type FolderId = [id: string, rel: string];

const ids = keptRecord<FolderId[]>('folder-ids.json', () => []);

function forget(workspace: Workspace, place: string): void {
  const gone = new Set(idsInside(workspace, place));
  if (gone.size === 0) return;
  const left = ids.of(workspace).filter((one) => !gone.has(one));
  keepOnly(ids, workspace, left);
}
