// Where items are by now that somebody knows by an old path, as by a star or a link: another program may have renamed them.
import { setImmediate } from 'node:timers/promises';
import type { PlaceRoutes } from '#shared/service/files.ts';
import { type AllFiles, filesByNumber } from '../../workspace/items-below.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json } from '../answers.ts';
import type { TableFor } from '../api-call.ts';

const MOST_PLACES = 500;

export function placeRoutes(store: LocalStore): TableFor<PlaceRoutes> {
  return {
    async 'POST /items/places'(call) {
      const { paths } = call.json();
      const places: Record<string, string> = {};
      let listed: ReturnType<AllFiles> | undefined;
      const allFiles = () => (listed ??= filesByNumber(store));
      for (const path of (Array.isArray(paths) ? paths : []).slice(0, MOST_PLACES).map(String)) {
        const now = await placeNow(path, allFiles).catch(() => null);
        if (now !== null) places[path] = store.keyOf(now);
        // Others are answered in between.
        await setImmediate();
      }
      return json(200, { places });
    },
  };

  async function placeNow(path: string, allFiles: AllFiles): Promise<string | null> {
    const rel = store.relOf(path);
    return (await store.exists(rel)) ? null : store.placeNow(rel, allFiles);
  }
}
