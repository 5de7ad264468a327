// The shelf of a gallery that the person browses: it follows what they choose and type, and grows as they go on.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { FacetCounts, KitPickerState, SelectedFacets } from '../gallery/gallery-state.ts';
import {
  readShelf,
  SHELF_PAGE,
  type ShelfSource,
  sendShelfRequest,
  shelfRequest,
} from '../gallery/shelf-request.ts';

export interface ShelfFilters {
  facets: SelectedFacets;
  /** What the person types. */
  q: string;
}

/**
 * `results` are the designs of this one answer when it comes from `askShelf`, but everything
 * gathered so far once it is held by `useShelf`.
 */
export interface ShelfAnswer {
  results: DesignKit[];
  facets: FacetCounts;
  matchCount: number;
  /** Only when the service told it. */
  total?: number;
  hasMore: boolean;
}

const REST_MS = 250;
const log = createLogger('template-kit');

/** Null when no designs are offered at all. Fails when the answer is no success. */
export async function askShelf(
  source: ShelfSource,
  { facets, q }: ShelfFilters,
  offset: number,
  limit: number,
  signal?: AbortSignal,
): Promise<ShelfAnswer | null> {
  const request = shelfRequest(source, facets, q, offset, limit);
  const found = await readShelf(await sendShelfRequest(request, signal));
  // Only an explicit false means that nothing is offered; an answer without `enabled` is read as
  // usual.
  if (found.enabled === false) return null;
  const { results, total } = found;
  return {
    results: Array.isArray(results) ? results : [],
    facets: found.facets ?? {},
    matchCount: found.matchCount ?? 0,
    ...(typeof total === 'number' && { total }),
    hasMore: found.hasMore === true,
  };
}

export interface Shelf extends ShelfAnswer {
  filters: ShelfFilters;
  busy: boolean;
  setFilters(filters: ShelfFilters): void;
  loadMore(): void;
}

/** Begins with what the picker was opened on. */
export function useShelf(state: KitPickerState, uiLanguage: string): Shelf {
  const { popular, language, visualFormat, manual, prompt, searchText } = state;
  const [filters, setFilters] = useState<ShelfFilters>({ facets: state.selectedFacets, q: '' });
  // Taken from `state` once. Designs that `state` brings in a later render do not replace what is
  // on the shelf.
  const [shelf, setShelf] = useState<ShelfAnswer>(state);
  const [busy, setBusy] = useState(false);
  const asking = useRef<AbortController>(null);
  // Renewed at each render, so that `ask` can stay the same function and still send the current
  // language and prompt. Were `ask` to change, the effect below would fetch the shelf anew.
  const source = useRef<ShelfSource>(null);
  source.current = {
    kind: popular ? 'popular' : 'search',
    language,
    uiLanguage,
    visualFormat,
    manual,
    prompt,
    searchText,
  };
  const isFirst = useRef(true);

  // `shown` decides what happens: an empty list replaces the shelf, the present designs make it
  // grow, and their number is the offset.
  const ask = useCallback(async (wanted: ShelfFilters, shown: readonly DesignKit[]) => {
    asking.current?.abort();
    const stop = new AbortController();
    asking.current = stop;
    setBusy(true);
    try {
      const found = await askShelf(source.current!, wanted, shown.length, SHELF_PAGE, stop.signal);
      // A newer request has taken over, or the gallery is gone. `busy` is left alone, because it
      // now belongs to that newer request.
      if (stop.signal.aborted) return;
      if (!found) throw new Error('no designs are offered');
      const known = new Set(shown.map(({ slug }) => slug));
      const added = found.results.filter(({ slug }) => !known.has(slug));
      // Pages can overlap, so known slugs are dropped. If a page brings nothing new, the offset
      // would stay the same and the same page would be asked for again and again; this ends it.
      const hasMore = found.hasMore && added.length > 0;
      setShelf((now) => ({ ...now, ...found, results: [...shown, ...added], hasMore }));
    } catch (error) {
      if (stop.signal.aborted) return;
      log.warn('[template-kit] shelf unavailable', String(error).slice(0, 120));
    }
    setBusy(false);
  }, []);

  useEffect(() => {
    // The shelf already holds what the picker was opened on, so the first run asks for nothing.
    if (isFirst.current) {
      isFirst.current = false;
      return;
    }
    // The timer hands `filters` and an empty list to `ask`. Typing waits 250 ms after the last
    // change; with no words, a chip acts at once.
    const rest = setTimeout(ask, filters.q ? REST_MS : 0, filters, []);
    return () => clearTimeout(rest);
  }, [filters, ask]);
  useEffect(() => () => asking.current?.abort(), []);

  const loadMore = useCallback(() => {
    // Without the check on `busy`, each further call would abort the request under way and start
    // it over.
    if (!busy && shelf.hasMore) void ask(filters, shelf.results);
  }, [busy, shelf, filters, ask]);
  return { ...shelf, filters, busy, setFilters, loadMore };
}
