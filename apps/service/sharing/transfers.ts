// Items on their way to another workspace.
import { rm } from 'node:fs/promises';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName } from '#shared/files/local-key.ts';
import { whenFollowed, whereItIs } from '../../desktop/main/local-api/when-followed.ts';
import { carryReferences } from '../../desktop/main/workspace/carried-references.ts';
import { type CopyAside, copyAside } from '../../desktop/main/workspace/import-items.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Person } from '../accounts/people.ts';
import { settleCopy } from '../datasets/copied-items.ts';
import { HOLDS_CLOSED_ANSWERS, readsAllAt } from '../datasets/dataset-book.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { type Place, takeAlong } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { toTakeBack } from '../workspaces/take-back.ts';
import { markArrived, noteArrived } from './arrived-pages.ts';
import { LateFiles } from './late-files.ts';
import { isKeptFrom } from './private-folders.ts';
import { isServicesOwn, seeingAll, whoLooks } from './seen-store.ts';
import { roleAt, sharedWorkspaceAt } from './shared-folders.ts';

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
      const isTheirs =
        mayWrite(person, source.workspace) && !isKeptFrom(person.id, source.workspace, source.rel);
      // Somebody else's private folder may be theirs to read alone.
      const mayArrive = mayWrite(person, to) && roleAt(to, to.store.keyOf(parent), person) !== 'VIEWER';
      if (!mayArrive || (isMove && !isTheirs)) {
        return refusal(403, 'You can only read here');
      }
      if (isMove && !(await readsAllAt(person.id, source))) return refusal(403, HOLDS_CLOSED_ANSWERS);
      const arrived = await carry(world, [source], to, { parent, isMove });
      if (arrived instanceof Response) return arrived;
      const { paths, leftOut } = arrived;
      return { success: true, destPath: paths[0], ...(leftOut && { leftOut }) };
    }),
  };
}

export interface Arrived {
  /** The drive path of each item now. */
  paths: string[];
  /** So many files and folders couldn't be copied: they are links, or have names that don't work everywhere. */
  leftOut: number;
}

/**
 * What is moved takes all along that belongs to it, and goes to its old workspace's trash once everything has arrived. If
 * something can't go along, nothing moves, and the answer says so.
 */
export function carry(
  world: World,
  sources: readonly Place[],
  to: Workspace,
  { parent = '', isMove }: { parent?: string; isMove: boolean },
): Promise<Arrived | Response> {
  const { rooms, changed } = world;
  const person = whoLooks();
  const run = async (): Promise<Arrived | Response> => {
    const late = new Map<Place, LateFiles>();
    const left = sources.map(({ workspace, rel }) => workspace.store.following(rel));
    for (const source of isMove ? sources : [])
      late.set(source, await LateFiles.after(await source.workspace.store.resolve(source.rel)));
    const landed = (source: Place, rel: string) => markArrived(source, { workspace: to, rel });
    const arrived = await copyOver(world, sources, to, { parent, isWhole: isMove, landed });
    if (arrived instanceof Response) return arrived;
    for (const files of late.values()) files.arrived();
    const places = arrived.paths.map((path) => to.store.following(to.store.relOf(path)));
    for (const [at, source] of sources.entries()) {
      const { store } = source.workspace;
      // Both may get other names at any moment.
      const place = async () => ({ workspace: to, rel: await whenFollowed(to.store, places[at]!()) });
      const from = async () => ({ ...source, rel: await whenFollowed(store, left[at]!()) });
      const bringLate = async (path: string, isWanted?: (name: string) => boolean): Promise<void> => {
        const here = await place();
        const brought = (await late.get(source)?.bring(path, here, isWanted)) ?? [];
        for (const rel of brought) {
          const was = (await from()).rel + rel.slice(here.rel.length);
          await markArrived({ ...source, rel: was }, { workspace: to, rel });
          changed(to, { type: 'written', filePath: to.store.keyOf(rel) });
        }
      };
      if (isMove) {
        await takeAlong(await from(), await place());
        await whereItIs(store, left[at]!, async (rel) => bringLate(await store.resolve(rel)));
      } else await settleCopy(source.workspace, await place(), person);
      await whereItIs(to.store, places[at]!, async (rel) => {
        // What it shows is named in it as it was when it was copied.
        await carryReferences({ ...source, store }, { store: to.store, rel });
        await noteArrived(await from(), { workspace: to, rel });
      });
      let trashed: string | null = null;
      const leave = async (rel: string) => {
        trashed ??= await store.trash(rel);
        return trashed;
      };
      // Once it has gone, a folder around it may get another name.
      const gone = isMove && (await whereItIs(store, left[at]!, leave));
      // A page has its addresses by now, and is known to be whose it is.
      if (gone) await bringLate(await store.resolve(gone), (name) => !isHtmlName(name || source.rel));
    }
    return { ...arrived, paths: places.map((placeNow) => to.store.keyOf(placeNow())) };
  };
  // Nothing is written to a page's old place once it has been copied.
  const whole = isMove ? () => rooms.whileLeaving(sources, run) : () => rooms.stored(...sources).then(run);
  return seeingAll(whole);
}

/**
 * Copies the items, and with `isWhole` all that is in them, or else nothing. Nobody hears of one before all are there, and before `landed` has
 * heard of each, with its place. Open pages have been stored before.
 */
export async function copyOver(
  { changed }: World,
  sources: readonly Place[],
  to: Workspace,
  {
    parent,
    isWhole,
    landed,
  }: {
    parent: string;
    isWhole: boolean;
    landed(source: Place, rel: string): Promise<void>;
  },
): Promise<Arrived | Response> {
  const { store } = to;
  const parentNow = store.following(parent);
  const copies: CopyAside[] = [];
  const places: (() => string)[] = [];
  let leftOut = 0;
  try {
    for (const { workspace, rel } of sources) {
      const name = baseName(rel);
      const copy = await copyAside(store, await workspace.store.resolve(rel), name, { isWhole });
      copies.push(copy);
      leftOut += copy.leftOut;
      if (!isWhole || !leftOut) continue;
      const which = `${leftOut} of the files and folders in “${name}”`;
      return refusal(409, `${which} can’t go along: they are links, or their names don’t work everywhere`);
    }
    for (const [at, { path }] of copies.entries()) {
      const source = sources[at]!;
      places.push(store.following(await store.takeIn(path, parentNow(), baseName(source.rel))));
      await landed(source, places.at(-1)!());
    }
  } catch (error) {
    for (const [at, placeNow] of places.entries()) {
      const { workspace, rel } = sources[at]!;
      const isFolder = (await workspace.store.stat(rel))?.type === 'folder';
      const copied = isFolder ? await itemsBelow(workspace.store, rel) : [];
      const own = copied.map((item) => placeNow() + item.rel.slice(rel.length));
      const gone = isFolder ? await toTakeBack(store, placeNow(), own) : [placeNow()];
      for (const path of gone) await rm(await store.resolve(path), { recursive: true, force: true });
    }
    throw error;
  } finally {
    for (const copy of copies) await copy.end();
  }
  const paths = places.map((placeNow) => store.keyOf(placeNow()));
  for (const filePath of paths) changed(to, { type: 'created', filePath });
  return { paths, leftOut };
}

/** Null when a drive path names nothing in these workspaces, or nothing that goes anywhere, as a workspace itself. */
export async function sourceAt(workspaces: readonly Workspace[], path: unknown): Promise<Place | null> {
  const workspace = workspaces.find(({ slug }) => String(path).startsWith(`${slug}/`));
  try {
    const rel = workspace?.store.relOf(path);
    return workspace && rel && !isServicesOwn(rel) && (await workspace.store.exists(rel))
      ? { workspace, rel }
      : null;
  } catch {
    return null;
  }
}

export function mayWrite({ id }: Person, { roles }: Workspace): boolean {
  return roles[id] !== undefined && roles[id] !== 'VIEWER';
}
