// What goes again when a new folder can't be whole. It is there for everybody from its first moment: others may have put something
// into it by then, which stays.
import { isInside } from '#shared/files/drive-path.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

/** The folder itself, or those of its files that are `own`, by their paths below the workspace. */
export async function toTakeBack(store: LocalStore, folder: string, own: readonly string[]): Promise<string[]> {
  const known = new Set(own);
  const items = await itemsBelow(store, folder);
  const isOwn = ({ rel, isFolder }: (typeof items)[number]) =>
    known.has(rel) || (isFolder && own.some((path) => isInside(path, rel)));
  return items.every(isOwn)
    ? [folder]
    : items.filter(({ rel, isFolder }) => !isFolder && known.has(rel)).map(({ rel }) => rel);
}
