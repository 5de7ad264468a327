// Everybody has a workspace to themselves. A guest's becomes the account's, or is moved into the one that the account has.
import { DATA_FOLDER } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { takeOff } from '#shared/values/take-off.ts';
import { keepOrigin } from '../../desktop/main/private-share/followed-writers.ts';
import { carryAllReferences } from '../../desktop/main/workspace/carried-references.ts';
import type { World } from '../serving/area.ts';
import { LateFiles } from '../sharing/late-files.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import { copyOver } from '../sharing/transfers.ts';
import { addressFor } from '../workspaces/address-problem.ts';
import { addWorkspace, takeAlong } from '../workspaces/belongings.ts';
import { moveToAddress } from '../workspaces/new-address.ts';
import {
  isOwnWorkspaceName,
  openOwnWorkspace,
  ownWorkspaceName,
  type Workspace,
} from '../workspaces/sample-workspaces.ts';
import type { Person } from './people.ts';

export function ownWorkspaceOf(workspaces: readonly Workspace[], { id }: Person): Workspace | undefined {
  return workspaces.find(({ kind, roles }) => kind === 'PERSONAL' && roles[id] === 'OWNER');
}

/** Gives the person a workspace of their own, or calls theirs by their new name, unless they have named it themselves. */
export async function welcome({ workspaces, places }: World, person: Person): Promise<void> {
  const own = ownWorkspaceOf(workspaces, person);
  if (!own) addWorkspace(workspaces, await openOwnWorkspace(places, person));
  else if (isOwnWorkspaceName(own.name)) own.name = ownWorkspaceName(person);
}

/** The person's own workspace gets the address of their name, or the closest free one. */
export async function nameAddress(
  world: World,
  person: Person,
): Promise<{ oldSlug: string; newSlug: string }[]> {
  const { workspaces } = world;
  const own = ownWorkspaceOf(workspaces, person);
  if (!own) return [];
  const oldSlug = own.slug;
  const newSlug = addressFor(workspaces, person.displayName, own.id);
  if (newSlug === oldSlug) return [];
  await moveToAddress(world, own, newSlug);
  return [{ oldSlug, newSlug }];
}

export interface AdoptedGuest {
  foldersMoved: number;
  /** Drive paths: what is below one has moved along. */
  renames: { oldSlug: string; newSlug: string }[];
}

/**
 * All that a guest made belongs to this account from now on, with what has come to it: answers, comments, chats. Undefined when no
 * guest asks for it.
 */
export async function adoptGuest(
  world: World,
  guest: Person | null,
  person: Person,
): Promise<AdoptedGuest | undefined> {
  if (!guest?.isGuest) return undefined;
  const before = underWay.get(guest);
  if (before) return before;
  const moving = moveGuest(world, guest, person).finally(() => underWay.delete(guest));
  underWay.set(guest, moving);
  return moving;
}

/** By the guest: whoever logs in again while their pages are on the way has them once. */
const underWay = new WeakMap<Person, Promise<AdoptedGuest>>();

async function moveGuest(world: World, guest: Person, person: Person): Promise<AdoptedGuest> {
  const { workspaces } = world;
  await welcome(world, person);
  const [from, to] = [ownWorkspaceOf(workspaces, guest), ownWorkspaceOf(workspaces, person)!];
  const adopted: AdoptedGuest = { foldersMoved: 0, renames: [] };
  // The guest's window is still open: nothing is taken away under it.
  if (from) await seeingAll(() => bringAll(world, from, to, [guest, person], adopted));
  // They find both workspaces.
  for (const pass of world.adopted) pass(guest, person);
  if (from) takeOff(workspaces, from);
  for (const { kind, roles } of workspaces) {
    if (kind !== 'STANDARD' || !roles[guest.id]) continue;
    roles[person.id] ??= roles[guest.id];
    delete roles[guest.id];
  }
  return adopted;
}

async function bringAll(
  world: World,
  from: Workspace,
  to: Workspace,
  [guest, person]: [Person, Person],
  adopted: AdoptedGuest,
): Promise<void> {
  const here = new Map<string, { placeNow: () => string; late: LateFiles }>();
  const bring = async (folder: string, parent: string): Promise<void> => {
    for (const { path, name, type } of await from.store.list(folder)) {
      if (!folder && name.startsWith('.')) continue;
      const source = { workspace: from, rel: from.store.relOf(path) };
      const place = await from.store.resolve(source.rel);
      const known = here.get(source.rel);
      if (known) {
        await known.late.bring(place, { workspace: to, rel: known.placeNow() });
        continue;
      }
      const late = await LateFiles.after(place);
      // What others have sent stays theirs, in the trash, too: it may come back.
      const keep = (_: unknown, rel: string) =>
        keepOrigin({ store: from.store, rel: source.rel }, { store: to.store, rel }).catch(() => {});
      const arrived = await copyOver(world, [source], to, { parent, isWhole: true, landed: keep });
      if (arrived instanceof Response) throw new Error(`A guest's “${name}” can't come along`);
      const [landed] = arrived.paths;
      late.arrived();
      here.set(source.rel, { placeNow: to.store.following(to.store.relOf(landed)), late });
      await takeAlong(source, { workspace: to, rel: to.store.relOf(landed) });
      if (folder) continue;
      adopted.renames.push({ oldSlug: path!, newSlug: landed! });
      if (type === 'folder') adopted.foldersMoved++;
    }
  };
  await world.rooms.stored({ workspace: from, rel: '' });
  await bring('', '');
  for (const hidden of [DATA_FOLDER, TRASH_FOLDER]) await bring(hidden, hidden);
  const chats = [`.chat/${guest.id}`, `.chat/${person.id}`] as const;
  await bring(...chats);
  await takeAlong({ workspace: from, rel: chats[0] }, { workspace: to, rel: chats[1] });
  // What they have written in another window meanwhile comes after it.
  await world.rooms.stored({ workspace: from, rel: '' });
  await bring('', '');
  const items = adopted.renames.map(
    ({ oldSlug, newSlug }) => [from.store.relOf(oldSlug), to.store.relOf(newSlug)] as const,
  );
  await carryAllReferences(from.store, to.store, items);
}
