// How the menus over a page are written down: parts of commands that belong together, each between two lines.
import type { MenuThing } from './at-hand.ts';
import type { MenuRun } from './menu-item.ts';

export const MENUS = ['file', 'edit', 'view', 'insert', 'format', 'tools', 'help'] as const;
export type MenuName = (typeof MENUS)[number];

/** The pages that have a use for a command. */
export type MenuPage = 'doc' | 'paged' | 'hosted' | 'sheet' | 'slides' | 'page';

export interface MenuPart {
  menu: MenuName;
  /** The row that opens them; `menus.menu.NAME` is its text. */
  under?: string;
  on?: readonly MenuPage[];
  /** Whether somebody can answer this row here. */
  when?(name: string): boolean;
  /** What all of its commands act on, or the named ones. */
  needs?: MenuThing | Readonly<Record<string, MenuThing>>;
  rows: readonly MenuRow[];
}

/** `menus.NAME` is its text and `menus.NAME.words` finds it too. */
export type MenuRow = readonly [name: string, run: MenuRun, chord?: string];

export const WITH_TEXT: readonly MenuPage[] = ['doc', 'slides', 'page'];
