// Which folders of a workspace are tied to which repository. A folder keeps its tie when it is renamed or moved.

import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { folderOfId, idsInside } from '../workspaces/folder-ids.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface FolderTie {
  repo: string;
  branch: string;
  /** The commit that the folder was last the same as. */
  sha: string;
}

export function tieOf(workspace: Workspace, folderId: string): FolderTie | undefined {
  const held = ties.of(workspace);
  return Object.hasOwn(held, folderId) ? held[folderId] : undefined;
}

export function tieFolder(workspace: Workspace, folderId: string, tie: FolderTie): void {
  ties.of(workspace)[folderId] = tie;
  ties.keep(workspace);
}

/** What the drive says of a tied folder, by its path below the workspace; null for any other. */
export function gitHubOf(workspace: Workspace, rel: string): Pick<FolderTie, 'repo' | 'branch'> | null {
  const held = Object.entries(ties.of(workspace));
  const tie = held.find(([id]) => folderOfId([workspace], id)?.rel === rel)?.[1];
  return tie ? { repo: tie.repo, branch: tie.branch } : null;
}

/** A tie is known by its folder's id, which follows the folder within the workspace by itself. */
export function followedTies(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'ties to GitHub',
    moved() {},
    carried(from, { workspace: other }) {
      for (const [id] of idsInside(workspace, from)) {
        const tie = tieOf(workspace, id);
        if (!tie) continue;
        tieFolder(other, id, tie);
        delete ties.of(workspace)[id];
        ties.keep(workspace);
      }
    },
  };
}

/** By the folders' ids. */
const ties = keptRecord<Record<string, FolderTie>>('github.json', () => ({}));
