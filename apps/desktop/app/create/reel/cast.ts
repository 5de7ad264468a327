// Gathers designs for the reel: some of those that speak as the request does, from all over the library.
import type { DesignKit } from '#shared/service/designs.ts';
import { createLogger } from '../../core/log/logger.ts';
import { detectLocale } from '../../core/words/translate.ts';
import type { SelectedFacets } from '../gallery/gallery-state.ts';
import { readShelf, sendShelfRequest, shelfRequest } from '../gallery/shelf-request.ts';
import { REEL_PER_SLOT, REEL_SLOTS } from './deal.ts';
import { reelFeed } from './feed.ts';
import { planReelPages, REEL_PAGE_SIZE } from './plan.ts';
import { type ReelQuery, type ReelReading, reelQueries } from './queries.ts';

const log = createLogger('design-reel');

/** Never fails. `kind` says what is known by now: designs of one kind are gathered once in a run. */
export async function castReel(
  run: number,
  reading: ReelReading,
  kind = 'open',
  visualFormat?: string,
): Promise<void> {
  if (!reelFeed.cast(run, kind)) return;
  try {
    reelFeed.setFaces(run, await gather(reelQueries(reading), visualFormat), kind);
  } catch (error) {
    log.warn('[design-reel] no designs for the reel', String(error).slice(0, 120));
  }
}

async function gather(queries: readonly ReelQuery[], visualFormat?: string): Promise<DesignKit[]> {
  const ask = async (query: ReelQuery, offset: number) => {
    const facets: SelectedFacets = Object.fromEntries(
      Object.entries(query).map(([axis, value]) => [axis, [value]]),
    );
    const source = { kind: 'popular', uiLanguage: detectLocale(), visualFormat } as const;
    const { results = [], matchCount = 0 } = await readShelf(
      await sendShelfRequest(shelfRequest(source, facets, '', offset, REEL_PAGE_SIZE)),
    );
    return { results, matchCount };
  };
  const firstPages = await Promise.all(queries.map((query) => ask(query, 0)));
  const plan = planReelPages(firstPages.map(({ matchCount }) => matchCount));
  const pages = await Promise.all(
    plan.map(({ query, offset }) => (offset === 0 ? firstPages[query]! : ask(queries[query]!, offset))),
  );
  const faces = new Map(pages.flatMap(({ results }) => results).map((kit) => [kit.slug, kit]));
  // A small library has little of everything: the sheets still have something to show.
  if (faces.size < REEL_SLOTS * REEL_PER_SLOT) {
    for (const kit of (await ask({}, 0)).results) if (!faces.has(kit.slug)) faces.set(kit.slug, kit);
  }
  return [...faces.values()];
}
