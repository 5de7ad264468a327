// Where a deleted item lies in its workspace's trash, bringing it back, and emptying the trash.
import { mkdir, rename, rm, rmdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { stripTrashWrapper, TRASH_FOLDER, trashedAt } from '#shared/files/trash-wrapper.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

const DELETE = 'DELETE /items/*';

/** `files` are the routes that delete. */
export function trashRoutes(store: LocalStore, files: RouteTable): RouteTable {
  return {
    async [DELETE](call, key) {
      await files[DELETE]!(call, key);
      return json(200, { success: true, trashKey: await newestInTrash(store, store.relOf(key)) });
    },

    async 'POST /media/trash/restore'(call) {
      const { trashKey, originalPath } = call.json();
      const place = store.relOf(originalPath);
      const folder = parentRel(place);
      const name = await store.uniqueName(folder, baseName(place), 'paren');
      const rel = folder ? `${folder}/${name}` : name;
      const target = await store.resolve(rel);
      await mkdir(dirname(target), { recursive: true });
      await rename(await store.resolve(store.relOf(trashKey)), target);
      await dropEmptyAbove(store, store.relOf(trashKey));
      return json(200, { restoredTo: store.keyOf(rel) });
    },

    async 'POST /trash/empty/*'() {
      await rm(await store.resolve(TRASH_FOLDER), { recursive: true, force: true });
      return json(200, { success: true });
    },
  };
}

async function newestInTrash(store: LocalStore, rel: string): Promise<string | undefined> {
  const [first, ...rest] = rel.split('/');
  const wrappers = (await store.list(TRASH_FOLDER))
    .map(({ name }) => name)
    .filter((name) => stripTrashWrapper(name) === first)
    .sort((a, b) => trashedAt(b) - trashedAt(a));
  for (const wrapper of wrappers) {
    const place = [TRASH_FOLDER, wrapper, ...rest].join('/');
    if (await store.exists(place)) return store.keyOf(place);
  }
  return undefined;
}

/** The folders that were in the trash only to say where an item came from. */
async function dropEmptyAbove(store: LocalStore, rel: string): Promise<void> {
  for (let folder = parentRel(rel); folder.startsWith(`${TRASH_FOLDER}/`); folder = parentRel(folder)) {
    await rmdir(await store.resolve(folder)).catch(() => {});
  }
}
