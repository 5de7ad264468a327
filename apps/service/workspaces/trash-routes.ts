// Bringing things back from a workspace's trash, and emptying it.
import { mkdir, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

export function trashRoutes(store: LocalStore): RouteTable {
  return {
    async 'POST /media/trash/restore'(call) {
      const { trashKey, originalPath } = call.json();
      const place = store.relOf(originalPath);
      const folder = parentRel(place);
      const name = await store.uniqueName(folder, baseName(place), 'paren');
      const rel = folder ? `${folder}/${name}` : name;
      const target = await store.resolve(rel);
      await mkdir(dirname(target), { recursive: true });
      await rename(await store.resolve(store.relOf(trashKey)), target);
      return json(200, { restoredTo: store.keyOf(rel) });
    },

    async 'POST /trash/empty/*'() {
      await rm(await store.resolve(TRASH_FOLDER), { recursive: true, force: true });
      return json(200, { success: true });
    },
  };
}
