// Everything in a folder, however deep and however much: for work that must leave nothing out.
import { readdir } from 'node:fs/promises';
import { setImmediate } from 'node:timers/promises';
import { findInside } from '../files/inside-folder.ts';
import { noneIfClosed } from './folder-listing.ts';
import type { LocalStore } from './local-store.ts';
import { fileOf, numberOf } from './same-file.ts';

export interface ItemBelow {
  rel: string;
  isFolder: boolean;
  size: number;
  /** In milliseconds. */
  changedAt: number;
}

/**
 * A folder stands before what it holds. What is hidden, the trash among it, is left out. So is what can't be shown here, because
 * of its name, because it is a link or because it may not be read: `onLeftOut` hears how many these are.
 */
export async function itemsBelow(
  store: LocalStore,
  folder: string,
  onLeftOut?: (count: number) => void,
): Promise<ItemBelow[]> {
  const items: ItemBelow[] = [];
  const walk = async (place: string): Promise<void> => {
    const nodes = (await store.list(place, 1, Number.POSITIVE_INFINITY)).filter(({ name }) => isVisible(name));
    if (onLeftOut) {
      const stored = (await readdir(await store.resolve(place))).filter(isVisible);
      if (stored.length > nodes.length) onLeftOut(stored.length - nodes.length);
    }
    for (const { type, path, size = 0, updatedAt = 0 } of nodes) {
      const rel = store.relOf(path);
      items.push({ rel, isFolder: type === 'folder', size, changedAt: new Date(updatedAt).getTime() });
      if (type !== 'folder') continue;
      await walk(rel).catch((error) => {
        noneIfClosed(error);
        onLeftOut?.(1);
      });
    }
  };
  await walk(folder);
  return items;
}

/** Who looks for many files asks once. */
export type AllFiles = () => Promise<ReadonlyMap<string, readonly string[]>>;

/** By `numberOf` each file in the workspace, where it lies: most often one place. Empty where that can't be listed. */
export async function filesByNumber(store: LocalStore): ReturnType<AllFiles> {
  const files = new Map<string, string[]>();
  for (const [index, { rel, isFolder }] of (await itemsBelow(store, '').catch(() => [])).entries()) {
    // Others are answered in between.
    if (index % 500 === 0) await setImmediate();
    const number = isFolder ? '' : numberOf(fileAt(store, rel));
    files.set(number, [...(files.get(number) ?? []), rel]);
  }
  return files;
}

function fileAt(store: LocalStore, rel: string): string {
  try {
    return fileOf(findInside(store.root, rel).facts) ?? '';
  } catch {
    return '';
  }
}

function isVisible(name: string): boolean {
  return !name.startsWith('.');
}
