// A folder of a workspace has an id that stays with it when it is renamed or moved. It gets one when it is first asked for.
import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import type { Workspace } from './sample-workspaces.ts';

export interface FoundFolder {
  workspace: Workspace;
  /** Its path below the workspace. */
  rel: string;
}

/** Of the folder at this path below the workspace. */
export function folderIdOf(workspace: Workspace, rel: string): string {
  const ids = idsOf(workspace);
  const known = [...ids].find(([, path]) => path === rel)?.[0];
  if (known) return known;
  const id = randomUUID();
  ids.set(id, rel);
  keep(workspace);
  return id;
}

export function folderOfId(workspaces: readonly Workspace[], id: string): FoundFolder | null {
  for (const workspace of workspaces) {
    const rel = idsOf(workspace).get(id);
    if (rel !== undefined) return { workspace, rel };
  }
  return null;
}

/** To be called when an item has moved; what lies in a folder moves with it. */
export function folderIdsMoved(workspace: Workspace, from: string, to: string): void {
  const ids = idsOf(workspace);
  const moved = [...ids].filter(([, path]) => isInside(path, from));
  for (const [id, path] of moved) ids.set(id, to + path.slice(from.length));
  if (moved.length) keep(workspace);
}

const opened = new WeakMap<Workspace, Map<string, string>>();

function idsOf(workspace: Workspace): Map<string, string> {
  const known = opened.get(workspace) ?? new Map(read(fileOf(workspace)));
  opened.set(workspace, known);
  return known;
}

function fileOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'folder-ids.json');
}

function read(file: string): [string, string][] {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return [];
  }
}

function keep(workspace: Workspace): void {
  mkdirSync(join(workspace.store.root, APP_DIR), { recursive: true });
  writeFileSync(fileOf(workspace), JSON.stringify([...idsOf(workspace)]));
}
