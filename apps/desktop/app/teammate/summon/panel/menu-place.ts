/** Where the menu of found files opens, what it was opened from, and for which files. */
export interface MenuPlace {
  at: { x: number; y: number };
  from: Element | null;
  refs: string[];
}
