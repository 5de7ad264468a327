// Everything in a folder, however deep and however much: for work that must leave nothing out.
import { noneIfClosed } from './folder-listing.ts';
import type { LocalStore } from './local-store.ts';

export interface ItemBelow {
  rel: string;
  isFolder: boolean;
  size: number;
  /** In milliseconds. */
  changedAt: number;
}

/**
 * A folder stands before what it holds. What is hidden, the trash among it, is left out, and what may not be read:
 * `onClosed` hears of each such folder.
 */
export async function itemsBelow(
  store: LocalStore,
  folder: string,
  onClosed: (rel: string) => void = () => {},
): Promise<ItemBelow[]> {
  const items: ItemBelow[] = [];
  const walk = async (place: string): Promise<void> => {
    for (const node of await store.list(place, 1, Number.POSITIVE_INFINITY)) {
      const { name, type, path, size = 0, updatedAt = 0 } = node;
      if (name.startsWith('.')) continue;
      const rel = store.relOf(path);
      items.push({ rel, isFolder: type === 'folder', size, changedAt: new Date(updatedAt).getTime() });
      if (type !== 'folder') continue;
      await walk(rel).catch((error) => {
        noneIfClosed(error);
        onClosed(rel);
      });
    }
  };
  await walk(folder);
  return items;
}
