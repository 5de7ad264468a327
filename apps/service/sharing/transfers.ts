// Items on their way to another workspace.
import { rm } from 'node:fs/promises';
import { baseName, childRel } from '#shared/files/local-key.ts';
import { copyInto } from '../../desktop/main/workspace/import-items.ts';
import type { Person } from '../accounts/people.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { type Place, takeAlong } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { seeingAll } from './seen-store.ts';
import { sharedWorkspaceAt } from './shared-folders.ts';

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
      const landed = await carry(world, [source], to, { parent, isMove });
      return landed instanceof Response ? landed : { success: true, destPath: landed[0] };
    }),
  };
}

/**
 * Answers where each item has landed. What is moved takes all along that belongs to it, and goes to its old workspace's trash
 * once everything has arrived. If something can't go along, nothing moves, and the answer says so.
 */
export function carry(
  world: World,
  sources: readonly Place[],
  to: Workspace,
  { parent = '', isMove }: { parent?: string; isMove: boolean },
): Promise<string[] | Response> {
  return seeingAll(async () => {
    const landed = await copyOver(world, sources, to, parent, isMove);
    if (landed instanceof Response || !isMove) return landed;
    for (const [at, source] of sources.entries()) {
      await takeAlong(source, { workspace: to, rel: to.store.relOf(landed[at]) });
      await source.workspace.store.trash(source.rel);
    }
    return landed;
  });
}

/** Copies the items, and with `isWhole` all that is in them, or else nothing. */
export async function copyOver(
  { rooms, changed }: World,
  sources: readonly Place[],
  to: Workspace,
  parent: string,
  isWhole: boolean,
): Promise<string[] | Response> {
  const { store } = to;
  await rooms.allStored();
  const landed: string[] = [];
  const takeBack = async (): Promise<void> => {
    for (const rel of landed) await rm(await store.resolve(rel), { recursive: true, force: true });
  };
  for (const { workspace, rel } of sources) {
    const name = baseName(rel);
    const place = childRel(parent, await store.uniqueName(parent, name, 'paren'), store.rules);
    const copy = copyInto(store, await workspace.store.resolve(rel), place, { isWhole });
    const leftOut = await copy.catch(async (error) => {
      await takeBack();
      throw error;
    });
    landed.push(place);
    if (isWhole && leftOut) {
      await takeBack();
      const which = `${leftOut} of the files and folders in “${name}”`;
      return refusal(409, `${which} can’t go along: they are links, or their names don’t work everywhere`);
    }
  }
  const keys = landed.map((rel) => store.keyOf(rel));
  for (const filePath of keys) changed(to, { type: 'created', filePath });
  return keys;
}

/** Null when a drive path names nothing in these workspaces, or a workspace itself. */
export async function sourceAt(workspaces: readonly Workspace[], path: unknown): Promise<Place | null> {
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
