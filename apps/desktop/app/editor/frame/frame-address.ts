// The addresses of document frames: where a page is loaded from, and where an address that a page names leads to.
import { isDocumentHost, WAITING_HOST_PARAM } from '#shared/shell/local-hosts.ts';
import { presentedSlideNumber } from '../preview/presented-slide.ts';

const PREVIEW_PATH = '/api/v1/preview/';

/** Where the frame of a page is loaded from. A local page is sent on from there to an origin of its own. */
export function previewAddress(filePath: string, previewMode: boolean, more = ''): string {
  const path = filePath.split('/').map(encodeURIComponent).join('/');
  return `${PREVIEW_PATH}${path}?mode=${previewMode ? 'preview' : 'edit'}${more}`;
}

/** The slide to begin with, as text to add to the frame's address. A reader's deck leaves hidden slides out. */
export function slideQuery(previewMode: boolean, content: string): string {
  try {
    const asked = new URLSearchParams(location.search).get('slide') ?? '';
    const slide = /^\d+$/.test(asked) ? Number(asked) : 1;
    const shown = previewMode && slide > 1 ? presentedSlideNumber(content, slide) : slide;
    return shown > 1 ? `&slide=${shown}` : '';
  } catch {
    return '';
  }
}

/** What a page has asked itself for, as text to add to the frame's address. The program's own words in there are none of a page's. */
export function queryOf(address: string): string {
  const query = new URL(address, location.href).searchParams;
  for (const word of ['mode', 'capture', WAITING_HOST_PARAM]) query.delete(word);
  return query.size ? `&${query}` : '';
}

/** The id of the place that an address names in its page; empty for the page itself. */
export function placeOf(address: string): string {
  const written = new URL(address, location.href).hash.slice(1);
  try {
    return decodeURIComponent(written);
  } catch {
    return written;
  }
}

/** The address when it leads into the application itself, else null. */
export function rootAppShell(address: string): string | null {
  if (!address.startsWith('/') || address.startsWith('//')) return null;
  const path = address.split(/[?#]/)[0]!;
  return path === '/' || path === '/app' || path.startsWith('/app/') ? address : null;
}

/** The drive path of the page that a preview address shows, or null for every other address. */
export function previewUrlToFilePath(address: string): string | null {
  try {
    const url = new URL(address, location.href);
    if (url.origin !== location.origin || !url.pathname.startsWith(PREVIEW_PATH)) return null;
    const path = decodeURIComponent(url.pathname.slice(PREVIEW_PATH.length)).replace(/^\/+/, '');
    return path || null;
  } catch {
    return null;
  }
}

/**
 * An address as a page writes it, read as an address of the shell's origin: the page's own host stands beside the
 * application and serves the same paths.
 */
export function addressFromPage(address: string, pagePath: string): URL | null {
  const base = new URL(previewAddress(pagePath, true), location.href);
  if (!URL.canParse(address, base.href)) return null;
  const url = new URL(address, base);
  if (isDocumentHost(url.host) && url.port === location.port)
    return new URL(url.pathname + url.search + url.hash, base);
  return url;
}

/** May a document frame have this origin? Its messages are taken from there and sent there, and from nowhere else. */
export function isFrameOrigin(origin: string): boolean {
  if (origin === location.origin) return true;
  if (!URL.canParse(origin)) return false;
  const { host, port } = new URL(origin);
  return isDocumentHost(host) && port === location.port;
}
