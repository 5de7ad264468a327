// Which folders of a workspace are tied to which repository. A folder keeps its tie when it is renamed or moved.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { folderOfId } from '../workspaces/folder-ids.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface FolderTie {
  repo: string;
  branch: string;
  /** The commit that the folder was last the same as. */
  sha: string;
}

export function tieOf(workspace: Workspace, folderId: string): FolderTie | undefined {
  const ties = tiesIn(workspace);
  return Object.hasOwn(ties, folderId) ? ties[folderId] : undefined;
}

export function tieFolder(workspace: Workspace, folderId: string, tie: FolderTie): void {
  const ties = { ...tiesIn(workspace), [folderId]: tie };
  mkdirSync(join(workspace.store.root, APP_DIR), { recursive: true });
  writeFileSync(placeOf(workspace), JSON.stringify(ties));
}

/** What the drive says of a tied folder, by its path below the workspace; null for any other. */
export function gitHubOf(workspace: Workspace, rel: string): Pick<FolderTie, 'repo' | 'branch'> | null {
  const ties = Object.entries(tiesIn(workspace));
  const tie = ties.find(([id]) => folderOfId([workspace], id)?.rel === rel)?.[1];
  return tie ? { repo: tie.repo, branch: tie.branch } : null;
}

/** By the folders' ids. */
export function tiesIn(workspace: Workspace): Record<string, FolderTie> {
  try {
    return JSON.parse(readFileSync(placeOf(workspace), 'utf8'));
  } catch {
    return {};
  }
}

function placeOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'github.json');
}
