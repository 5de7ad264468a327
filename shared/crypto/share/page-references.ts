// The files of the workspace that a page names: those it shows, and the pages it links to.
import { addressesIn, mediaUrlToRel, normalizeRel } from './package-addresses.ts';

export interface PageReference {
  /** As written. */
  url: string;
  /** Relative to the workspace. */
  rel: string;
  kind: 'media' | 'link';
}

/** `page` is the page's own path, relative to the workspace. Files may stand here more than once. */
export function pageReferences(html: string, page: string): PageReference[] {
  const folder = page.slice(0, page.lastIndexOf('/') + 1);
  return addressesIn(html).flatMap(({ address, attribute }): PageReference[] => {
    const url = address.trim().replaceAll('&amp;', '&');
    const media = mediaUrlToRel(url);
    if (media !== null) return [{ url, rel: media, kind: 'media' }];
    const [path = ''] = url.split(/[?#]/, 1);
    if (!path || isExternal(url)) return [];
    const rel = normalizeRel(folder + decodedOr(path));
    if (rel === null) return [];
    const isLink = /^(?:data-)?href$/i.test(attribute) && /\.html?$/i.test(rel);
    return [{ url, rel, kind: isLink ? 'link' : 'media' }];
  });
}

/** It has a scheme or a host of its own, or begins at the top of its server. */
export function isExternal(url: string): boolean {
  return url.startsWith('/') || /^[a-z][a-z0-9+.-]*:/i.test(url);
}

function decodedOr(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}
