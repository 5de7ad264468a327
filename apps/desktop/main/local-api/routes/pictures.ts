// Saves the adjustments of a picture: over its file, or as a copy beside it. The picture keeps its format.
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { type AdjustRecipe, editableTypeOf, IMAGE_ROUTES } from '#shared/service/image-routes.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { replaceKept, replaceSeen } from '../../workspace/replace-seen.ts';
import { errorAnswer, json } from '../answers.ts';
import type { RouteTable } from '../api-call.ts';

/** The bytes of the adjusted picture, in the same media type. */
export type PaintRecipe = (
  bytes: Uint8Array<ArrayBuffer>,
  type: string,
  recipe: AdjustRecipe,
) => Promise<Uint8Array>;

export function pictureRoutes(store: LocalStore, paint: PaintRecipe): RouteTable {
  return {
    async [`POST ${IMAGE_ROUTES.adjust}`](call) {
      // Its library would slow the program's start.
      const { ADJUST_REQUEST } = await import('./adjust-request.ts');
      const wish = ADJUST_REQUEST.safeParse(call.json());
      if (!wish.success) return errorAnswer(400, "These adjustments can't be read.");
      const { key, recipe, saveAs, keepVersion } = wish.data;
      const rel = store.relOf(key);
      const type = editableTypeOf(rel);
      if (!type) return errorAnswer(400, 'Only PNG, JPEG and WebP pictures can be adjusted.');

      // Drawing takes a while: the file may have another place by then, and what somebody changes meanwhile is not written over.
      const placeNow = store.following(rel);
      const revision = await store.revision(rel);
      const painted = await paint(await store.readBytes(rel), type, recipe);
      if (saveAs === 'copy') return json(200, { key: await writeBeside(store, placeNow(), painted) });
      const place = placeNow();
      await (keepVersion ? replaceKept : replaceSeen)(store, place, painted, revision ?? '');
      return json(200, { key: store.keyOf(place) });
    },
  };
}

/** Writes a new file beside a picture, under its name and the next free number, and gives its key. */
export async function writeBeside(store: LocalStore, rel: string, content: Uint8Array): Promise<string> {
  const name = baseName(rel).replace(/ \(\d{1,3}\)(?=\.\w+$)/, '');
  const made = await store.createFile(parentRel(rel), name, {
    ensureUnique: true,
    uniqueStyle: 'paren',
    content,
  });
  return store.keyOf(made.rel);
}
