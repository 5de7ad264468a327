// The design that a page gets without being chosen: the first that a search for the person's request finds.
import type { DesignKit } from '#shared/service/designs.ts';

export interface CowriteRequest {
  /** The person's own words. */
  request: string;
  /** A type of document or deck. */
  outputType: string;
  title?: string;
}

/** What is sent to "/templates/search". The folder's other pages may suggest a design. */
export function cowriteKitSearch(
  { request, outputType, title = '' }: CowriteRequest,
  folderPath: string,
  locale: string,
): Record<string, unknown> {
  const visualFormat = outputType === 'presentation' ? 'presentation' : 'doc';
  return {
    prompt: request,
    searchText: title,
    folderPath,
    limit: 1,
    language: locale,
    uiLanguage: locale,
    visualFormat,
  };
}

export function topKit(answer: unknown): DesignKit | null {
  const { enabled, results } = (answer ?? {}) as { enabled?: boolean; results?: unknown };
  const first = Array.isArray(results) ? (results[0] as DesignKit | undefined) : undefined;
  return enabled !== false && typeof first?.slug === 'string' ? first : null;
}

/** The page still has the places of its design that are to be filled; a page that was made from one has none. */
export function isKitSeed(html: string): boolean {
  return /<[a-z][^>]*\sdata-lx-sk(?!-css\b)[\w-]*(?=[\s=/>])/i.test(html);
}
