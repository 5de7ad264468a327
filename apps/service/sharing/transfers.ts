// Items on their way to another workspace.
import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName, childRel } from '#shared/files/local-key.ts';
import { whenFollowed, whereItIs } from '../../desktop/main/local-api/when-followed.ts';
import { digestOfFile, noteKeptCopy } from '../../desktop/main/private-share/kept-copies.ts';
import { carryReferences } from '../../desktop/main/workspace/carried-references.ts';
import { type CopyAside, copyAside } from '../../desktop/main/workspace/import-items.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Person } from '../accounts/people.ts';
import { settleCopy } from '../datasets/copied-items.ts';
import { HOLDS_CLOSED_ANSWERS, readsAllAt } from '../datasets/dataset-book.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { type Place, takeAlong } from '../workspaces/belongings.ts';
import { bytesBelow, roomProblem } from '../workspaces/disk-room.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { toTakeBack } from '../workspaces/take-back.ts';
import { expectArrival, hasOtherWriters, noteArrived } from './arrived-pages.ts';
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
    let bytes = 0;
    for (const { workspace, rel } of sources) bytes += await bytesBelow(await workspace.store.resolve(rel));
    const problem = await roomProblem(to, world.people.find('id', person), bytes);
    if (problem) return refusal(507, problem);
    const came = new Map<Place, string[]>();
    const late = new Map<Place, LateFiles>();
    const left = sources.map(({ workspace, rel }) => workspace.store.following(rel));
    for (const source of isMove ? sources : [])
      late.set(source, await LateFiles.after(await source.workspace.store.resolve(source.rel)));
    const expect = async (source: Place, copy: string, folder: string): Promise<void> => {
      const name = await to.store.uniqueName(folder, baseName(source.rel), 'paren');
      const place = { workspace: to, rel: childRel(folder, name, to.store.rules) };
      came.set(source, await expectArrival(source, place, () => digestsBelow(copy)));
    };
    const arrived = await copyOver(world, sources, to, { parent, isWhole: isMove, expect });
    if (arrived instanceof Response) return arrived;
    for (const files of late.values()) files.arrived();
    const places = arrived.paths.map((path) => to.store.following(to.store.relOf(path)));
    for (const [at, source] of sources.entries()) {
      const { store } = source.workspace;
      // Both may get other names at any moment.
      const place = async () => ({ workspace: to, rel: await whenFollowed(to.store, places[at]!()) });
      const from = async () => ({ ...source, rel: await whenFollowed(store, left[at]!()) });
      /** Nobody opens a stranger's page as one of their own, not even for a moment. */
      const expectLate = async (copy: string): Promise<void> => {
        if (!hasOtherWriters(await from(), await place())) return;
        const digest = await digestOfFile(copy);
        came.get(source)?.push(digest);
        await noteKeptCopy(to.store, [], [digest]);
      };
      const bringLate = async (path: string, isWanted?: (name: string) => boolean): Promise<void> => {
        const brought = (await late.get(source)?.bring(path, await place(), expectLate, isWanted)) ?? [];
        for (const rel of brought) changed(to, { type: 'written', filePath: to.store.keyOf(rel) });
      };
      if (isMove) {
        await takeAlong(await from(), await place());
        await whereItIs(store, left[at]!, async (rel) => bringLate(await store.resolve(rel)));
      } else await settleCopy(source.workspace, await place(), person);
      await whereItIs(to.store, places[at]!, async (rel) => {
        // What it shows is named in it as it was when it was copied.
        await carryReferences({ ...source, store }, { store: to.store, rel });
        await noteArrived(await from(), { workspace: to, rel }, came.get(source) ?? []);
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
 * Copies the items, and with `isWhole` all that is in them, or else nothing. Nobody sees one before all are there, and before `expect` has
 * heard of each, with the path of its copy and the folder that it comes into. Open pages have been stored before.
 */
export async function copyOver(
  { changed }: World,
  sources: readonly Place[],
  to: Workspace,
  {
    parent,
    isWhole,
    expect,
  }: {
    parent: string;
    isWhole: boolean;
    expect(source: Place, copy: string, folder: string): Promise<void>;
  },
): Promise<Arrived | Response> {
  const { store } = to;
  const parentNow = store.following(parent);
  const copies: CopyAside[] = [];
  const landed: (() => string)[] = [];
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
    for (const [at, { path }] of copies.entries()) await expect(sources[at]!, path, parentNow());
    for (const [at, { path }] of copies.entries())
      landed.push(store.following(await store.takeIn(path, parentNow(), baseName(sources[at]!.rel))));
  } catch (error) {
    for (const [at, placeNow] of landed.entries()) {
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
  const paths = landed.map((placeNow) => store.keyOf(placeNow()));
  for (const filePath of paths) changed(to, { type: 'created', filePath });
  return { paths, leftOut };
}

/** Of a file, or of all in a folder. */
async function digestsBelow(path: string): Promise<string[]> {
  const isFolder = (await lstat(path)).isDirectory();
  const entries = isFolder ? await readdir(path, { recursive: true, withFileTypes: true }) : [];
  const files = entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
  const digests: string[] = [];
  for (const file of isFolder ? files : [path]) digests.push(await digestOfFile(file));
  return digests;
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
