// How the drive is sorted, remembered on this device.

import type { SortKey } from '../model/listings.ts';

export interface SortChoice {
  key: SortKey;
  /** 1: ascending. */
  direction: 1 | -1;
  /** The person picked it on this screen; until then a destination may keep an order of its own. */
  picked: boolean;
}

export const SORT_KEY_STORAGE = 'lx_drive_sort';
export const SORT_DIR_STORAGE = 'lx_drive_dir';

const KEYS: SortKey[] = ['updated', 'name', 'created'];

/** Picking the same key again turns the order round; a new key starts with A to Z, or with the newest. */
export function flip(current: SortChoice, key: SortKey): SortChoice {
  const direction = key === current.key ? (-current.direction as 1 | -1) : key === 'name' ? 1 : -1;
  return { key, direction, picked: true };
}

export function readSort(): SortChoice {
  const fresh: SortChoice = { key: 'updated', direction: -1, picked: false };
  try {
    const key = localStorage.getItem(SORT_KEY_STORAGE) as SortKey | null;
    if (!key || !KEYS.includes(key)) return fresh;
    return { key, direction: localStorage.getItem(SORT_DIR_STORAGE) === '1' ? 1 : -1, picked: false };
  } catch {
    return fresh;
  }
}

/** Storage that refuses leaves the choice to this screen. */
export function keepSort(choice: SortChoice): void {
  try {
    localStorage.setItem(SORT_KEY_STORAGE, choice.key);
    localStorage.setItem(SORT_DIR_STORAGE, String(choice.direction));
  } catch {
    // It is in effect all the same.
  }
}
