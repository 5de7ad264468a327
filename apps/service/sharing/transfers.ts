// Items on their way to another workspace of the same person.
import { baseName, childRel } from '#shared/files/local-key.ts';
import { copyInto } from '../../desktop/main/workspace/import-items.ts';
import type { Person } from '../accounts/people.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sharedWorkspaceAt } from './shared-folders.ts';

/** An item that is there. */
export interface Source {
  workspace: Workspace;
  rel: string;
}

export function transferRoutes(world: World): Routes {
  const { workspaces } = world;
  return {
    'POST /files/transfer-folder': signedIn(async ({ person, json }) => {
      const { sourcePath, destWorkspaceSlug, destParentPath, mode } = await json();
      const own = workspaces.filter(({ roles }) => roles[person.id]);
      const sharedIn = sharedWorkspaceAt(String(sourcePath), person, workspaces);
      const source = await sourceAt(sharedIn ? [sharedIn] : own, sourcePath);
      const to = own.find(({ slug }) => slug === destWorkspaceSlug);
      const parent = to && destParentPath ? (await sourceAt([to], destParentPath))?.rel : '';
      if (!source || !to || parent === undefined) return refusal(404, 'Not Found');
      if (source.workspace === to) return refusal(400, 'It is in that workspace already');
      const isMove = mode === 'move';
      if (!mayWrite(person, to) || (isMove && !mayWrite(person, source.workspace))) {
        return refusal(403, 'You can only read here');
      }
      return { success: true, destPath: await carry(world, source, to, parent, isMove) };
    }),
  };
}

/** Answers where it has landed. What is moved goes to its old workspace's trash, once all of it has arrived. */
export async function carry(
  { rooms, changed }: World,
  { workspace: from, rel }: Source,
  to: Workspace,
  parent: string,
  isMove: boolean,
): Promise<string> {
  await rooms.allStored();
  const landed = childRel(parent, await to.store.uniqueName(parent, baseName(rel), 'paren'), to.store.rules);
  await copyInto(to.store, await from.store.resolve(rel), landed);
  changed(to, { type: 'created', filePath: to.store.keyOf(landed) });
  if (isMove) {
    await rooms.follow(from, rel, null);
    await from.store.trash(rel);
    changed(from, { type: 'deleted', filePath: from.store.keyOf(rel) });
  }
  return to.store.keyOf(landed);
}

/** Null when a drive path names nothing in these workspaces, or a workspace itself. */
export async function sourceAt(workspaces: readonly Workspace[], path: unknown): Promise<Source | null> {
  const workspace = workspaces.find(({ slug }) => String(path).startsWith(`${slug}/`));
  try {
    const rel = workspace?.store.relOf(path);
    return workspace && rel && (await workspace.store.exists(rel)) ? { workspace, rel } : null;
  } catch {
    return null;
  }
}

export function mayWrite({ id }: Person, { roles }: Workspace): boolean {
  return roles[id] !== undefined && roles[id] !== 'VIEWER';
}
