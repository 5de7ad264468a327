// Writes the page head's description and sharing texts in the person's language.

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

function descriptionKeyFor(path: string): string {
  return DESCRIPTIONS[path.split('/')[1] ?? ''] ?? 'seo.description';
}
