// What a search field finds in the loaded workspace while a person types, however large that is.
import { useCallback, useDeferredValue } from 'react';
import { isSystemPath } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { WorkspaceFolders } from '../model/folders-cache.ts';
import { inParts, useSliced, type Work } from '../model/in-slices.ts';
import { contentsIn, onlyPageIn } from '../model/page-folder.ts';
import { type RankedItem, rankItems } from './fuzzy-score.ts';
import { collectSearchableItems, type SearchableItem } from './searchable-items.ts';

export interface Found {
  /** The best first. */
  found: readonly RankedItem[];
  /** They are still those of an earlier query. */
  isStale: boolean;
}

const NOTHING: RankedItem[] = [];
/** Whoever doesn't see theirs among so many types on. */
const MOST_FOUND = 20;
const RANKED_AT_ONCE = 1024;

/** The items are collected as soon as the field is entered, so that the first letter finds them ready. */
export function useFound(collect: () => Work<SearchableItem[]>, isEntered: boolean, query: string): Found {
  const isWanted = isEntered || query.trim() !== '';
  const pool = useSliced(isWanted ? collect : nothing);
  const items = pool.value ?? NOTHING;
  // The letter shows first.
  const asked = useDeferredValue(query);
  const ranked = useSliced(useCallback(() => ranking(items, asked), [items, asked]));
  const found = ranked.value ?? NOTHING;
  return { found, isStale: pool.isStale || ranked.isStale || asked !== query };
}

/** Every folder and file that people would look for. A folder that is there for one page is found as that page. */
export function* workspaceItems(
  { folders, workspaceRootFiles }: WorkspaceFolders,
  t: Translate,
): Work<SearchableItem[]> {
  const contents = contentsIn({ folders });
  const tops = folders.map(({ name, path }) => ({ name, path, type: 'folder' as const }));
  const items = yield* collectSearchableItems(folders, [...tops, ...workspaceRootFiles], false, t);
  const isFound = ({ path, name, type }: SearchableItem): boolean =>
    name !== TRASH_FOLDER && !isSystemPath(path, name) && !(type === 'folder' && onlyPageIn(contents(path)));
  return yield* inParts(items, (part) => part.filter(isFound));
}

/** The best of all are among the best of their part. */
function* ranking(items: readonly SearchableItem[], query: string): Work<RankedItem[]> {
  let best = NOTHING;
  for (let from = 0; from < items.length && query.trim(); from += RANKED_AT_ONCE) {
    if (from > 0) yield;
    best = rankItems([...best, ...items.slice(from, from + RANKED_AT_ONCE)], query, MOST_FOUND);
  }
  return best;
}

function nothing(): Work<SearchableItem[]> {
  return inParts(NOTHING, (part) => part);
}
