// The page whose commands the menus show, for every door that leads to them: the menus over the page, and the search.
import { createStore } from '../../core/store.ts';
import type { MenuDoors } from './document-menus.ts';
import type { MenuDeps } from './menu-item.ts';

export interface OpenMenus {
  doors: MenuDoors;
  canEdit: boolean;
  deps: MenuDeps;
}

/** Null while no page is open, or while it is only looked at. */
export const openMenus = createStore<OpenMenus | null>(null);
