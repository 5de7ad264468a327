// Every file below a folder of the workspace.
import { itemsBelow } from '../workspace/items-below.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/** `onLeftOut` hears of how many files and folders the workspace doesn't show, because of their names or as links. */
export async function walkFiles(
  store: LocalStore,
  folder: string,
  onLeftOut?: (count: number) => void,
): Promise<string[]> {
  const items = await itemsBelow(store, folder, onLeftOut);
  return items.filter(({ isFolder }) => !isFolder).map(({ rel }) => rel);
}
