// The designs that the service's gallery offers for a kind of page, and the design of one of them for a document.
import { extractDocDesign } from '#shared/documents/design-styles.ts';
import type { DocDesign } from '#shared/frame/content-report.ts';
import type { KitThemeOptions } from '#shared/service/designs.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { API_ORIGIN } from '../../core/settings.ts';

export interface KitDesign {
  slug: string;
  name: string;
  /** Only when above 0. */
  revision?: number;
  previewUrl: string;
  /** What can be changed of it. */
  theme?: KitThemeOptions;
}

const MOST_LETTERS = 80;
const log = createLogger('doc-design');

/** Never fails: without an answer there are none. */
export async function fetchKitDesigns(
  visualFormat: string,
  uiLanguage: string,
  search = '',
): Promise<KitDesign[]> {
  try {
    const query = new URLSearchParams({ limit: '40', visualFormat, manual: '1', uiLanguage });
    const typed = search.trim().slice(0, MOST_LETTERS);
    if (typed) query.set('q', typed);
    const answer = await fetch(`${apiBase()}/templates/popular?${query}`, { credentials: 'include' });
    const found = answer.ok ? ((await answer.json()) as { results?: unknown })?.results : null;
    return Array.isArray(found) ? found.flatMap(designOf) : [];
  } catch (error) {
    log.warn('[doc-design] designs unavailable', visualFormat, String(error).slice(0, 120));
    return [];
  }
}

/** Null when the design can't be had. */
export async function loadDocDesign(option: KitDesign): Promise<DocDesign | null> {
  const { slug, name, previewUrl } = option;
  try {
    const answer = await fetch(previewUrl, { credentials: 'include' });
    if (!answer.ok) throw new Error(`preview ${answer.status}`);
    const { css, fonts } = extractDocDesign(await answer.text());
    if (!css.trim()) throw new Error('no design css');
    return { slug, name, css, fonts };
  } catch (error) {
    log.warn('[doc-design] could not load a design', slug.slice(0, 40), String(error).slice(0, 120));
    return null;
  }
}

function designOf(result: Record<string, unknown> | null): KitDesign[] {
  const { slug, previewUrl, displayName, revision, theme } = result ?? {};
  if (typeof slug !== 'string' || typeof previewUrl !== 'string') return [];
  return [
    {
      slug,
      name: typeof displayName === 'string' && displayName ? displayName : slug,
      ...(typeof revision === 'number' && revision > 0 ? { revision } : {}),
      previewUrl: previewUrl.startsWith('/') ? API_ORIGIN + previewUrl : previewUrl,
      ...(theme ? { theme: theme as KitThemeOptions } : {}),
    },
  ];
}
