// Everybody has a workspace to themselves. A guest's becomes the account's, or is moved into the one that the account has.
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { deriveHandleSlug } from '#shared/text/display-name.ts';
import type { World } from '../serving/area.ts';
import { carry } from '../sharing/transfers.ts';
import { addWorkspace } from '../workspaces/belongings.ts';
import {
  giveAddress,
  openOwnWorkspace,
  ownWorkspaceName,
  type Workspace,
} from '../workspaces/sample-workspaces.ts';
import type { Person } from './people.ts';

export function ownWorkspaceOf(workspaces: readonly Workspace[], { id }: Person): Workspace | undefined {
  return workspaces.find(({ kind, roles }) => kind === 'PERSONAL' && roles[id] === 'OWNER');
}

/** Gives the person a workspace of their own, or calls theirs by their new name. */
export async function welcome({ workspaces, places }: World, person: Person): Promise<void> {
  const own = ownWorkspaceOf(workspaces, person);
  if (own) own.name = ownWorkspaceName(person);
  else addWorkspace(workspaces, await openOwnWorkspace(places, person));
}

/** The person's own workspace gets the address of their name, or the closest free one. */
export function nameAddress({ workspaces }: World, person: Person): { oldSlug: string; newSlug: string }[] {
  const own = ownWorkspaceOf(workspaces, person);
  if (!own) return [];
  const oldSlug = own.slug;
  const isTaken = (slug: string) => workspaces.some((one) => one !== own && one.slug === slug);
  let newSlug = deriveHandleSlug(person.displayName);
  for (let number = 2; isTaken(newSlug); number++)
    newSlug = deriveHandleSlug(`${person.displayName} ${number}`);
  if (newSlug === oldSlug) return [];
  giveAddress(own, newSlug);
  return [{ oldSlug, newSlug }];
}

export interface AdoptedGuest {
  foldersMoved: number;
  /** Drive paths: what is below one has moved along. */
  renames: { oldSlug: string; newSlug: string }[];
}

/** All that a guest made belongs to this account from now on. */
export async function adoptGuest(world: World, guest: Person, person: Person): Promise<AdoptedGuest> {
  const { workspaces } = world;
  await welcome(world, person);
  const [from, to] = [ownWorkspaceOf(workspaces, guest), ownWorkspaceOf(workspaces, person)!];
  const adopted: AdoptedGuest = { foldersMoved: 0, renames: [] };
  for (const node of from ? await from.store.list('') : []) {
    if (node.name.startsWith('.') || node.name === 'index.html') continue;
    const rel = from!.store.relOf(node.path);
    const newSlug = await carry(world, { workspace: from!, rel }, to, '', false);
    adopted.renames.push({ oldSlug: from!.store.keyOf(rel), newSlug });
    if (node.type === 'folder') adopted.foldersMoved++;
  }
  // The answers to forms, and the chats.
  for (const hidden of from ? ['.data', '.chat'] : []) {
    const options = { recursive: true, force: false };
    await cp(join(from!.store.root, hidden), join(to.store.root, hidden), options).catch(() => {});
  }
  // The guest's window is still open: nothing is taken away under it.
  if (from) workspaces.splice(workspaces.indexOf(from), 1);
  for (const { kind, roles } of workspaces) {
    if (kind === 'STANDARD' && roles[guest.id]) roles[person.id] ??= roles[guest.id];
  }
  return adopted;
}
