// Writes the page head's description and sharing texts in the person's language, and where the other languages are.

import { LOCALES, toBcp47 } from './locales.ts';
import { translateStandalone } from './translate.ts';

const SHARED_TEXTS = [
  ['meta[property="og:title"]', 'seo.ogTitle'],
  ['meta[property="og:description"]', 'seo.ogDescription'],
  ['meta[name="twitter:title"]', 'seo.ogTitle'],
  ['meta[name="twitter:description"]', 'seo.ogDescription'],
] as const;

/** The first part of a path decides which description stands in the page head. */
const DESCRIPTIONS: Record<string, string> = { feed: 'seo.feedDescription', support: 'seo.supportDescription' };

/** A key that no dictionary has leaves the page's own English text in place. */
export function applySeoMeta(): void {
  if (typeof document === 'undefined') return;
  const texts = [['meta[name="description"]', descriptionKeyFor(location.pathname)] as const, ...SHARED_TEXTS];
  for (const [selector, key] of texts) {
    const text = translateStandalone(key);
    if (text && text !== key) document.querySelector(selector)?.setAttribute('content', text);
  }
}

/** Tells search engines under which address the app speaks each language. Once per page. */
export function announceLanguages(): void {
  if (document.querySelector('link[rel="alternate"][hreflang]')) return;
  const variants = LOCALES.map((code) => ({ hreflang: toBcp47(code), query: `?lang=${code}` }));
  for (const { hreflang, query } of [...variants, { hreflang: 'x-default', query: '' }]) {
    const link = document.createElement('link');
    document.head.append(
      Object.assign(link, { rel: 'alternate', hreflang, href: `${location.origin}/${query}` }),
    );
  }
}

function descriptionKeyFor(path: string): string {
  return DESCRIPTIONS[path.split('/')[1] ?? ''] ?? 'seo.description';
}
