// Gathers designs for whoever waits for a search, page after page, as long as the search goes on.
import type { KitSample } from '#shared/service/designs.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { KitSearchState } from './gallery-state.ts';

export const SAMPLE_PAGE = 6;
export const MOST_SAMPLED = 240;

export interface SampleWish {
  /** For whom it is, when that is known. */
  audience?: string;
  visualFormat?: string;
  language?: string;
  uiLanguage?: string;
}

/** `change` is given the newest state; answering null says that the search is over. Settles when no more is to come. */
export async function gatherSamples(
  wish: SampleWish,
  change: (add: (now: KitSearchState) => KitSearchState) => KitSearchState | null,
  signal: AbortSignal,
): Promise<void> {
  const { audience, visualFormat, language: lang, uiLanguage: ui } = wish;
  const about = { ...(audience && { audience }), ...(visualFormat && { visualFormat }) };
  for (let offset = 0; offset < MOST_SAMPLED && !signal.aborted; offset += SAMPLE_PAGE) {
    const page = { limit: SAMPLE_PAGE, offset, ...about, ...(lang && { lang }), ...(ui && { ui }) };
    const answer = await readSample(page, signal).catch(() => null);
    if (!answer || signal.aborted) return;
    const { results = [], total, matched, hasMore } = answer;
    const state = change((now) => {
      const known = new Set(now.samples.map(({ slug }) => slug));
      const added = results.filter(({ slug }) => !known.has(slug));
      return { ...now, samples: [...now.samples, ...added], total, matched, facetLabel: audience };
    });
    if (!state || !hasMore) return;
  }
}

/** Null when the answer is no success. */
export async function readSample(
  query: Record<string, string | number>,
  signal?: AbortSignal,
): Promise<Partial<KitSample> | null> {
  const words = new URLSearchParams(Object.entries(query).map(([name, value]) => [name, String(value)]));
  const answer = await fetch(`${apiBase()}/templates/sample?${words}`, {
    signal,
    credentials: 'include',
    headers: credentialHeaders(),
  });
  return answer.ok ? ((await answer.json()) as Partial<KitSample>) : null;
}
