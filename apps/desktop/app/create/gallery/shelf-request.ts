// The requests of the design gallery: for the designs that are popular, and for those that a search finds.
import type { KitShelf } from '#shared/service/designs.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { SelectedFacets } from './gallery-state.ts';

export const SHELF_PAGE = 12;
const MOST_LETTERS = 80;

/** What a shelf lists: the popular designs, or those that fit a request. */
export interface ShelfSource {
  kind: 'popular' | 'search';
  language?: string;
  uiLanguage?: string;
  visualFormat?: string;
  manual?: boolean;
  /** Of a search only: the person's request, and how it was read. */
  prompt?: string;
  searchText?: string;
}

export interface ShelfRequest {
  method: 'GET' | 'POST';
  path: string;
  body?: Record<string, unknown>;
}

/** `typed` narrows the shelf to designs whose names hold it. */
export function shelfRequest(
  source: ShelfSource,
  facets: SelectedFacets,
  typed: string,
  offset: number,
  limit: number,
): ShelfRequest {
  const { kind, language, uiLanguage, visualFormat, manual, prompt = '', searchText } = source;
  const q = typed.trim().slice(0, MOST_LETTERS);
  const about = {
    ...(language && { language }),
    ...(uiLanguage && { uiLanguage }),
    ...(visualFormat && { visualFormat }),
  };
  if (kind === 'search') {
    const more = { ...about, ...(manual && { manual }), ...(searchText && { searchText }), ...(q && { q }) };
    return { method: 'POST', path: '/templates/search', body: { prompt, limit, offset, facets, ...more } };
  }
  const query = new URLSearchParams({ limit: String(limit), offset: String(offset), ...about });
  if (manual) query.set('manual', '1');
  if (q) query.set('q', q);
  for (const [axis, values] of Object.entries(facets)) if (values.length > 0) query.set(axis, values.join());
  return { method: 'GET', path: `/templates/popular?${query}` };
}

/** The popular designs are the same for everybody: nobody says who they are. */
export async function sendShelfRequest(
  { method, path, body }: ShelfRequest,
  signal?: AbortSignal,
): Promise<Response> {
  const isSearch = method === 'POST';
  return fetch(apiBase() + path, {
    method,
    signal,
    credentials: 'include',
    ...(isSearch && {
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify(body),
    }),
  });
}

/** Fails when the answer is no success. */
export async function readShelf(answer: Response): Promise<Partial<KitShelf>> {
  if (!answer.ok) throw new Error(`shelf ${answer.status}`);
  return ((await answer.json()) as Partial<KitShelf> | null) ?? {};
}
