// The commands of the page that is open, for every door that shows them: the menus over the page, and the search in them.
import { createStore } from '../../core/store.ts';
import type { MenuDeps, MenuItem } from './menu-item.ts';

export interface OpenMenus extends MenuDeps {
  items: readonly MenuItem[];
  /** Opens the search. */
  search(): void;
}

/** Null while no page is open, or while it is only looked at. */
export const openMenus = createStore<OpenMenus | null>(null);
