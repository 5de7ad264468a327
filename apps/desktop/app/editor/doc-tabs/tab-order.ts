// How the tabs of a document stand to each other. Others may move and delete them at any time, so each is remembered by its
// key, and looked up when something is done with it.
import { endOfFamily } from '#shared/documents/document-tabs.ts';
import type { DocTabEntry } from './tab-outline.ts';

type Tabs = readonly DocTabEntry[];

/** A tab without an id is known by its place. */
export function tabKey(tabs: Tabs, index: number): string {
  return tabs[index]?.id || `#${index}`;
}

/** -1 once it is gone. */
export function tabWithKey(tabs: Tabs, key: string): number {
  return tabs.findIndex((_, index) => tabKey(tabs, index) === key);
}

/** The outermost folded tab that hides this one; -1 where none does. */
export function foldedAbove(tabs: Tabs, folded: ReadonlySet<string>, index: number): number {
  const levels = tabs.map(({ level }) => level);
  return tabs.findIndex(
    (_, above) => above < index && folded.has(tabKey(tabs, above)) && index < endOfFamily(levels, above),
  );
}

/** Where a tab goes when it changes places with its neighbour of the same level; null at the end. */
export function placeBeside(levels: readonly number[], index: number, by: 1 | -1): number | null {
  const level = levels[index]!;
  const end = endOfFamily(levels, index);
  if (by > 0) return levels[end] === level ? endOfFamily(levels, end) : null;
  for (let at = index - 1; at >= 0 && levels[at]! >= level; at--) if (levels[at] === level) return at;
  return null;
}

/** Where a tab of this level lands when it is dropped at a place: it never comes between another one and its sub-tabs, and takes them over. */
export function placeToDrop(levels: readonly number[], place: number, level: number): number {
  let at = place;
  while (at < levels.length && levels[at]! > level) at++;
  return at;
}
