// Folders that were for their makers alone until they moved into another one. Others have seen them since: back at the top of the
// workspace they stay open, and whoever moves them there is told.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { keepOnly, keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** By where they are now. */
const opened = keptRecord<string[]>('opened-folders.json', () => []);

/** Whether a folder was private before it moved into the one that it is in. */
export function wasOpened(workspace: Workspace, rel: string): boolean {
  return opened.of(workspace).includes(rel);
}

/** To be called after each move. `now` are the private folders that it has opened, by their new places. */
export function followOpened(workspace: Workspace, from: string, to: string, now: readonly string[]): void {
  const before = opened.of(workspace);
  if (now.length === 0 && !before.some((rel) => isInside(rel, from))) return;
  const moved = before.map((rel) => afterMove(rel, from, to)).filter((rel) => rel.includes('/'));
  keepOnly(opened, workspace, [...moved, ...now]);
}
