// Items on their way to another workspace of the same person.
import { baseName, childRel } from '#shared/files/local-key.ts';
import type { ExternalChange } from '#shared/service/sync-events.ts';
import { copyInto } from '../../desktop/main/workspace/import-items.ts';
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import type { PageRooms } from '../rooms/page-rooms.ts';
import type { Workspace } from './sample-workspaces.ts';
import { sharedWorkspaceAt } from './shared-folders.ts';

export interface Carrier {
  workspaces: readonly Workspace[];
  rooms: PageRooms;
  /** Tells everybody in the workspace. */
  changed(workspace: Workspace, change: ExternalChange): void;
}

/** An item that is there. */
export interface Source {
  workspace: Workspace;
  rel: string;
}

/** Null for a route that is about something else. */
export function transferRoutes(carrier: Carrier) {
  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    if (route !== 'POST /files/transfer-folder') return null;
    const { sourcePath, destWorkspaceSlug, destParentPath, mode } = (await request.json()) as Record<
      string,
      string
    >;
    const own = carrier.workspaces.filter(({ roles }) => roles[person.id]);
    const sharedIn = sharedWorkspaceAt(String(sourcePath), person, carrier.workspaces);
    const source = await sourceAt(sharedIn ? [sharedIn] : own, sourcePath);
    const to = own.find(({ slug }) => slug === destWorkspaceSlug);
    const parent = to && destParentPath ? (await sourceAt([to], destParentPath))?.rel : '';
    if (!source || !to || parent === undefined) return refusal(404, 'Not Found');
    if (source.workspace === to) return refusal(400, 'It is in that workspace already');
    const isMove = mode === 'move';
    if (!mayWrite(person, to) || (isMove && !mayWrite(person, source.workspace))) {
      return refusal(403, 'You can only read here');
    }
    return Response.json({ success: true, destPath: await carry(carrier, source, to, parent, isMove) });
  };
}

/** Answers where it has landed. What is moved goes to its old workspace's trash, once all of it has arrived. */
export async function carry(
  { rooms, changed }: Carrier,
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
