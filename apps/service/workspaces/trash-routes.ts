// Where a deleted item lies in its workspace's trash, bringing it back, and emptying the trash.
import { mkdir, rm, rmdir } from 'node:fs/promises';
import { isMainPageName } from '#shared/files/drive-path.ts';
import { baseName, childRel, parentRel } from '#shared/files/local-key.ts';
import { isInTrash, placeBeforeTrash, TRASH_FOLDER, trashedAt } from '#shared/files/trash-wrapper.ts';
import { json, notFound } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { refuseUnseenIn } from '../../desktop/main/local-api/seen-file.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { keeperOf, keepPrivate, privateFolderAt } from '../sharing/private-folders.ts';
import { isSeen, seeingAll } from '../sharing/seen-store.ts';
import { isOnlyAWay, placeSince, whereInTrash } from './renamed-items.ts';
import type { Workspace } from './sample-workspaces.ts';

export function trashRoutes(workspace: Workspace): RouteTable {
  const { store } = workspace;

  /** The folder around the item may have got another name or place since it was deleted: its pictures are there. */
  async function placeFor(trashed: string, place: string): Promise<string> {
    const since = (rel: string) => placeSince(workspace, rel, trashedAt(trashed.split('/')[1] ?? ''));
    const around = isOnlyAWay(workspace, trashed) ? place : parentRel(place);
    if (await store.exists(around)) return place;
    const now = since(around);
    const isThere = !isInTrash(now) && (await store.exists(around === place ? parentRel(now) : now));
    return isThere ? now + place.slice(around.length) : place;
  }

  /**
   * What was for one person alone is so again, and what was for everybody, too. Where its folder has gone, or another one has that name
   * by now, it gets a folder of its own.
   */
  async function placeApart(trashed: string, place: string): Promise<string> {
    const [own, there] = [trashed, place].map((rel) => privateFolderAt(workspace, rel));
    if ((own && keeperOf(workspace, own)) === (there && keeperOf(workspace, there))) return place;
    if (own && !isInTrash(own.rel)) return [own.rel, ...place.split('/').slice(1)].join('/');
    // Its folder may lie in another one by now, which others see.
    const [top = '', ...below] = (own ? placeBeforeTrash(trashed) : place).split('/');
    const kind = below.length ? 'folder' : (await store.stat(trashed))?.type;
    const name = await store.uniqueName('', top, 'paren', kind);
    if (own && own.rel !== trashed) {
      await store.createFolder('', name);
      keepPrivate(workspace, name, own.by);
    }
    return [name, ...below].join('/');
  }

  return {
    async 'DELETE /items/*'({ query }, key) {
      const rel = store.relOf(key);
      const place = await store.trash(rel, () => refuseUnseenIn(store, rel, query));
      return json(200, { success: true, ...(place && { trashKey: store.keyOf(place) }) });
    },

    async 'POST /media/trash/restore'(call) {
      const { trashKey, originalPath } = call.json();
      const trashed = store.relOf(trashKey);
      // Somebody else's private folder may have its name.
      const before = seeingAll(() => store.relOf(originalPath));
      const place = await placeApart(trashed, await placeFor(trashed, before));
      if (!isSeen(store, place)) return notFound();
      const [item, back] = await putBack(workspace, trashed, place);
      await dropEmptyAbove(store, trashed);
      return json(200, { itemPath: store.keyOf(placeBeforeTrash(item)), restoredTo: store.keyOf(back) });
    },

    /** What was deleted after `until` stays: whoever empties the trash hasn't seen it. */
    async 'POST /trash/empty/*'(call) {
      const until = Number(call.query.get('until') ?? Number.POSITIVE_INFINITY);
      // What somebody has deleted of a private folder isn't there for the others.
      for (const { path, name } of await store.list(TRASH_FOLDER)) {
        if (trashedAt(name) > until) continue;
        const rel = store.relOf(path);
        await rm(await store.resolve(rel), { recursive: true, force: true });
        await store.belongings.dropped(rel);
      }
      const isEmpty = (await seeingAll(() => store.list(TRASH_FOLDER))).length === 0;
      if (isEmpty) await store.belongings.dropped(TRASH_FOLDER);
      return json(200, { success: true });
    },
  };
}

/**
 * Answers which item has come back, by its place in the trash, and where it is now. It comes as itself, under a free name where
 * something else has its own: a folder never goes into another one.
 */
async function putBack(workspace: Workspace, trashed: string, place: string): Promise<[string, string]> {
  const { store } = workspace;
  const { type } = (await store.stat(trashed)) ?? {};
  if (type === 'folder' && isOnlyAWay(workspace, trashed)) {
    const held = await seeingAll(() => store.list(trashed));
    let only: [string, string] = [trashed, place];
    for (const { name } of held) only = await putBack(workspace, `${trashed}/${name}`, `${place}/${name}`);
    await rmdir(await store.resolve(trashed)).catch(() => {});
    return held.length === 1 ? only : [trashed, place];
  }
  const folder = parentRel(place);
  const name = await store.uniqueName(folder, baseName(place), 'paren', type);
  const rel = childRel(folder, name, store.rules);
  await mkdir(await store.resolve(folder), { recursive: true });
  return [trashed, await store.relocate(trashed, rel)];
}

/**
 * To be called before a page is written again that may have been deleted: it comes back with all that belongs to it, and with its
 * folder where that is the page's own. A page that isn't in the trash stays away.
 */
export async function bringBackPage(workspace: Workspace, rel: string): Promise<void> {
  const { store } = workspace;
  const trashed = (await store.exists(rel)) ? null : await whereInTrash(workspace, rel);
  if (!trashed || !isSeen(store, trashed)) return;
  const [folder, trashedFolder] = [parentRel(rel), parentRel(trashed)];
  const hasOwnFolder =
    isMainPageName(baseName(rel)) && !(await store.exists(folder)) && !isOnlyAWay(workspace, trashedFolder);
  const [from, to] = hasOwnFolder ? [trashedFolder, folder] : [trashed, rel];
  await store.makeFoldersAbove(to);
  await store.relocate(from, to);
  await dropEmptyAbove(store, from);
}

/** The folders that were in the trash only to say where an item came from. */
async function dropEmptyAbove(store: LocalStore, rel: string): Promise<void> {
  for (let folder = parentRel(rel); folder.startsWith(`${TRASH_FOLDER}/`); folder = parentRel(folder)) {
    await rmdir(await store.resolve(folder)).catch(() => {});
  }
}
