// The files of the workspace that a page names: those it shows, and the pages it links to.
import { decoded } from '../../text/decoded.ts';
import { addressesIn, mediaUrlToRel, normalizeRel, rewriteAddresses } from './package-addresses.ts';

export interface PageReference {
  /** As written. */
  url: string;
  /** Relative to the workspace. */
  rel: string;
  kind: 'media' | 'link';
}

/**
 * `page` is the page's own path, relative to the workspace. Files may stand here more than once. `slug` is the workspace's, if not that on
 * this computer.
 */
export function pageReferences(html: string, page: string, slug?: string): PageReference[] {
  return addressesIn(html).flatMap(
    ({ address, attribute }) => referenceOf(address, attribute, page, slug) ?? [],
  );
}

/** Gives files outside of `folder` another address; null leaves one as it is. `slug` is as for `pageReferences`. */
export function rewriteOutside(
  html: string,
  page: string,
  folder: string,
  newAddress: (reference: PageReference) => string | null,
  slug?: string,
): string {
  return rewriteAddresses(html, (written, attribute) => {
    const reference = referenceOf(written, attribute, page, slug);
    const isOutside = reference && folder && !reference.rel.startsWith(`${folder}/`);
    return isOutside ? newAddress(reference) : null;
  });
}

/** It has a scheme or a host of its own, or begins at the top of its server. */
export function isExternal(url: string): boolean {
  return url.startsWith('/') || /^[a-z][a-z0-9+.-]*:/i.test(url);
}

function referenceOf(address: string, attribute: string, page: string, slug?: string): PageReference | null {
  const url = address.trim().replaceAll('&amp;', '&');
  const media = mediaUrlToRel(url, slug);
  if (media !== null) return { url, rel: media, kind: 'media' };
  const [path = ''] = url.split(/[?#]/, 1);
  if (!path || isExternal(url)) return null;
  const rel = normalizeRel(page.slice(0, page.lastIndexOf('/') + 1) + decoded(path));
  if (rel === null) return null;
  // What a form is sent to may be no page, and is shown in none.
  const isLink =
    /action$/i.test(attribute) || (/^(?:data-)?href$|-redirect$/i.test(attribute) && /\.html?$/i.test(rel));
  return { url, rel, kind: isLink ? 'link' : 'media' };
}
